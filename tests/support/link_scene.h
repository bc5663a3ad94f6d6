#pragma once

#include <iosfwd>
#include <vector>

#include "canvas/geometry.h"
#include "support/gantt.h"

namespace engine {
class YcChartLink;
}

namespace support {

using Path = std::vector<canvas::PointWd>;
Path pathOfLink(YcClientId client, Handle chart, Handle link);  // as callers walk it

// A bar chart for talking about links in world units. Its lanes lie at y = 1000, 1700, 2400 and so
// on, and count from 1; their bars are 300 high, in the middle.
class LinkScene : public Gantt {
 public:
  explicit LinkScene(int lanes = 3, int days = 40);

  static constexpr int32_t arrow = 40;  // filled, and 240 long
  // The decimal codes of the middle ports.
  static constexpr int32_t top = 1, right = 2, bottom = 3, left = 4;
  static constexpr canvas::PointWd corner{2, 4};  // behind the raster's own, empty bands
  static double dayAt(int32_t x) { return (x + 0.25 - corner.x - tableWidth) / dayWidth; }

  Object<NodeAttr> bar(int lane, int32_t x1, int32_t x2) const;
  void moveBar(const Object<NodeAttr>& bar, int32_t x1, int32_t x2) const;
  // With an arrow at its end; routed.
  Object<LinkAttr> link(Handle from, Handle to, RoutingKind kind = RoutingKind::byChart,
                        int32_t startPort = right, int32_t endPort = left) const;

  Path pathOf(Handle link) const;
  engine::YcChartLink& chartLinkOf(Handle link) const;
  int countLinkBands() const;  // tracks and port bands

 private:
  const Object<HighlightAttr> line_;
};

}  // namespace support
