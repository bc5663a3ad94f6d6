#pragma once

#include <optional>

#include "app/chart_types.h"

// Whether a row takes what is dragged onto it. These rules know no chart.
namespace app {

enum class RowSide {
  above,
  below,
  within,  // the row is that of a group, which the node joins
};

struct GroupShape {
  int firstRow = 0;  // its own
  int rows = 1;
  bool nodesBelow = true;
  bool collapsed = false;
  bool takesNodes = true;
};

// What the group under the pointer is to the one that the dragged node is in, or that it heads.
enum class Kinship { unrelated, same, descendant, previousSibling, nextSibling, otherSibling };

struct RowQuestion {
  RyBarGroupingState grouping = RyBarGroupingState::none;
  std::optional<int> fromRow = {};  // nothing for a node that is new
  int toRow = 0;
  RowSide half = RowSide::above;  // of that row, in which the pointer is
  bool headsGroup = false;        // the whole group goes along
  std::optional<GroupShape> from = {};
  // For a group of a level: that of its own level which holds the row.
  std::optional<GroupShape> to = {};
  Kinship kinship = Kinship::unrelated;
};

// Nothing where the node may not go, and where it would stay as it is.
std::optional<RowSide> checkVerticalTarget(const RowQuestion& question);

}  // namespace app
