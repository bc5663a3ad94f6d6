#pragma once

#include <gantt/gantt.h>

#include <string>
#include <string_view>

#include "bench/control/plans.h"

namespace bench {

struct Place {
  int x;
  int y;
};

// Posts what the library's script does: each request tells which picture the visitor sees, and gets
// what has changed since.
class Page {
 public:
  explicit Page(gantt::YcGantt& chart) : chart_(chart) {}

  gantt::YcGantt& chart() { return chart_; }

  void post(gantt::YcRequest request) {
    request["gantt.seen"] = seen_;
    const std::string reply = chart_.HandleRequest(request);
    constexpr std::string_view key = "\"picture\":\"";
    const std::size_t found = reply.find(key);
    if (found == reply.npos) return;  // a tooltip changes nothing
    const std::size_t name = found + key.size();
    seen_ = reply.substr(name, reply.find('"', name) - name);
  }

  // What the visitor does there means what he sees there.
  void postAt(const char* command, int x, int y) {
    post({{"gantt.cmd", command},
          {"gantt.x", std::to_string(x)},
          {"gantt.y", std::to_string(y)},
          {"gantt.picture", seen_}});
  }

  void refresh() { post({{"gantt.cmd", "refresh"}}); }

 private:
  gantt::YcGantt& chart_;
  std::string seen_;
};

// In the picture, the middle of the bar of that number, which is scrolled into sight.
inline Place showBar(gantt::YcGantt& chart, int number) {
  scrollTo(chart, number);
  const gantt::YcRect diagram = chart.ComponentRect(gantt::YcComponentType::ycDiagramComponent);
  const auto bar = chart.NodeByID(std::to_string(number))
                       .GetPositionInView(gantt::YcViewReferencePoint::ycVRPTopLeft,
                                          gantt::YcNodeReferencePoint::ycNRPCenterCenter);
  return {diagram.Left + bar->X, diagram.Top + bar->Y};
}

// The same on a page, which then shows it.
inline Place showBar(Page& page, int number) {
  const Place bar = showBar(page.chart(), number);
  page.refresh();
  return bar;
}

}  // namespace bench
