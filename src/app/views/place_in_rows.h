#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "app/base/watched.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/raster/chart_areas.h"

namespace app {

class RyBarChart;
class SameNodes;

// How far down a view has scrolled, in world units below the diagram's top.
//
// Once the view has been laid out there, its rows stay where they are in it while others above them
// come, go or are folded. The first row in view decides; when it has gone, or was moved or sorted
// away, the next one that stayed does. A view at the very top stays there.
class PlaceInRows {
 public:
  PlaceInRows(int32_t distance = 0) : distance_(distance) {}

  int32_t distance() const { return distance_; }

  // Only this row counts. It goes from `top` to `bottom` below the view's top, as soon as it is
  // where it belongs.
  void noteRow(RyBarChart& chart, RyLogicNode& node, int32_t top, int32_t bottom);
  // Remembers the rows in a view of that height.
  void noteRows(RyBarChart& chart, int32_t height);
  // Goes where these rows are now.
  void followRows(RyBarChart& chart);
  // Whether the first one in view is hidden now, by a filter or in a folded group.
  bool isFirstRowHidden(RyBarChart& chart) const;
  // Of the groups in view, the first one that has been folded or unfolded since; null without any.
  const RyLogicNode* findToggledGroup(RyBarChart& chart) const;
  // Whether a view of that height has the node's whole row in sight.
  bool shows(RyBarChart& chart, const RyLogicNode& node, int32_t height) const;
  // The same rows of a chart that replaces theirs.
  PlaceInRows among(const SameNodes& same) const;

 private:
  // Nobody looks at a row of which less is to be seen.
  static constexpr int32_t kLeastVisible = 100;
  struct Row {
    Watched<RyLogicNode> node;
    int32_t top;  // both below the top of the view
    int32_t bottom;
    bool isFolded;
    bool isInView() const { return bottom > kLeastVisible; }
  };
  std::optional<int> findFoldedGroup(RyBarChart& chart) const;

  int32_t distance_;
  bool staysAtTop_ = false;  // whatever happens to the rows
  std::vector<Row> rows_;    // from some above the view on
};

WorldArea areaOfRow(RyBarChart& chart, int row);

}  // namespace app
