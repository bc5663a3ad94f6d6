#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "app/interaction/editing/shown_field.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/views/bar_view.h"

namespace app {
class RyBarGroup;
class RyLink;
class SameNodes;
}  // namespace app

namespace gantt::detail {

using namespace app;

// All that a visitor has marked in a chart. Several can do so in turn.
class Marks {
 public:
  Marks() = default;  // nothing
  static Marks of(RyBarChart& chart);

  void showIn(RyBarChart& chart) const;      // and nothing else
  Marks among(const SameNodes& same) const;  // in a chart that replaces its own
  // A program has marked these, or taken their marks away, while the chart had the marks `latest`.
  void takeOver(const Marks& latest, const std::set<RyBarView::MarkedObject>& objects);

 private:
  std::vector<Watched<RyLogicNode>> nodes_;
  std::vector<Watched<RyBarGroup>> groups_;
  std::vector<Watched<RyLink>> links_;
  SelectedRange range_;
  std::optional<ShownField> field_;
  std::vector<std::pair<Text, Text>> notes_;   // their names, and those of the marked fields
  std::vector<std::pair<Text, Text>> curves_;  // the names of the histogram and the curve
  MarkedField::Column column_;
};

}  // namespace gantt::detail
