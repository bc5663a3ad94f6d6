#pragma once

#include <optional>

#include "app/appearance/appearance.h"

namespace app {

class RyBarChart;
class RyHighlight;
class RyLogicNode;
class RyTable;

// What a row's box shows.
struct RowAppearance {
  RyAppearance& shared;  // by all rows of the same status
  GfFormat* format;      // that one's, or a copy of it for the row's data
};

// The engine's formats and highlights for the rows of one table, each made when the first row needs
// it. They show the table as it was then.
class RowAppearances {
 public:
  RowAppearances(RyTable& table, RyBarChart& chart) : table_(table), chart_(chart) {}

  RowAppearance provideFor(RyLogicNode& node);
  // What the node's row needs whatever its data are; nothing where that depends on them.
  std::optional<int> fixedHeightFor(RyLogicNode& node);
  void releaseUnusedCopies() { looks_.releaseUnusedCopies(); }

 private:
  struct Look;
  std::unique_ptr<Look> makeLook(const NodeStatus& status, const RyLogicNode& node) const;

  RyTable& table_;
  RyBarChart& chart_;
  RyAppearanceMap looks_;
};

// The highlight of the table that gives a row its format.
RyHighlight* getEntryOfRow(RyBarChart& chart, const RyTable& table, RyLogicNode& node);

// With the background that rows and captions have unless they are given one.
void clearTableHighlight(GfHighlight& highlight);

}  // namespace app
