#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "canvas/geometry.h"
#include "support/client.h"
#include "support/picture.h"
#include "vocabulary/chart.h"
#include "vocabulary/format.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"
#include "vocabulary/view.h"

namespace engine {
class YcChart;
}

namespace support {

// A tree chart with a client of its own, made through the engine's interface. Its nodes have one
// format, and show their names.
class TreeScene {
 public:
  // An outline such as "R(A*(C D) B) S": children stand in brackets, and a star makes a node
  // vertical. "<" or ">" before a name puts the child beside its parent.
  explicit TreeScene(std::string_view outline = "");

  // With the chart, for the attributes that need it.
  Object<NodeAttr> operator[](const std::string& name) const { return nodes_.at(name); }
  Object<NodeAttr> make(const std::string& name);  // not in the tree yet
  // Without a reference node, the root is meant.
  int tryInsert(const std::string& name, TreePlace place, const std::string& reference = "");
  Object<LinkAttr> linkTo(const std::string& child) const;

  // The rows that hold nodes, from the top, with dots for empty cells before one: ". R / A B C".
  std::string cells() const { return cellsOf(chart); }
  std::string cellsOf(Handle anyChart) const;
  std::string faults() const;  // see clean_net.h
  Picture paint() const { return paint(chart); }
  Picture paint(Handle anyChart) const;  // whole, at 100 %
  Object<ViewAttr> makeView(Handle anyChart) const;

  canvas::RectWd boxOf(const std::string& name) const;                  // without its margins
  std::vector<canvas::PointWd> pathTo(const std::string& child) const;  // of its link

  static constexpr int32_t pixel = 22;  // world units
  const Client client;
  const Object<ProjectAttr> project;
  const Object<ChartAttr> chart;
  const Object<FormatAttr> format;

 private:
  const engine::YcChart& laidOut(Handle anyChart) const;

  std::map<std::string, Object<NodeAttr>> nodes_;
};

}  // namespace support
