/*
 * Asks checkVerticalTarget, without any chart, where a dragged node or group would go for a given
 * row under the pointer. A question gives the arrangement, the row it comes from, the target row
 * and its half, and for groups their shapes and kinship. The answer is a side of the target row,
 * or nothing where the drop would change nothing or is not allowed.
 */
#include "app/interaction/bars/rows/target_rows.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using enum RowSide;
using enum Kinship;
constexpr auto kPlain = RyBarGroupingState::none;
constexpr auto kLevels = RyBarGroupingState::grouping;
constexpr auto kOutline = RyBarGroupingState::hierarchy;
constexpr std::optional<RowSide> kNowhere;

TEST(TargetRows, TakeWhatWouldMoveAndMayGoThere) {
  // own covers rows 5 to 7, upper 1 to 4 and lower 8 to 10, each with its title first.
  constexpr GroupShape upper{1, 4}, own{5, 3}, lower{8, 3};
  constexpr GroupShape shared{.firstRow = 8, .nodesBelow = false};
  constexpr GroupShape closed{.firstRow = 8, .rows = 3, .takesNodes = false};
  // From row 5, the lower half of row 4 is the present place and gives nothing, while that of row
  // 3 leads past row 4. A new node has no row, so even row 5 is a change for it. Kinship alone can
  // decide: a group may go to row 9 in its next sibling, not in an unrelated group.
  const struct {
    const char* what;
    RowQuestion question;
    std::optional<RowSide> side;
  } cases[] = {
      {"its own row", {kPlain, 5, 5, below}, kNowhere},
      {"the near half of the next row", {kPlain, 5, 6, above}, kNowhere},
      {"its far half", {kPlain, 5, 6, below}, below},
      {"the near half of the row above", {kPlain, 5, 4, below}, kNowhere},
      {"two rows up", {kPlain, 5, 3, below}, below},
      {"a new node", {kPlain, {}, 5, above}, above},

      {"a member below all groups", {kLevels, 7, 12, above, false, own}, kNowhere},
      {"onto the next title", {kLevels, 7, 8, above, false, own, lower, nextSibling}, within},
      {"among other members", {kLevels, 7, 9, above, false, own, lower, nextSibling}, above},
      {"into a closed group", {kLevels, 7, 9, above, false, own, closed, nextSibling}, kNowhere},
      {"the first onto its title", {kLevels, 6, 5, above, false, own, own, same}, kNowhere},
      {"the second onto its title", {kLevels, 7, 5, above, false, own, own, same}, within},

      {"a group into itself", {kLevels, 5, 7, below, true, own, own, same}, kNowhere},
      {"before the next", {kLevels, 5, 8, above, true, own, lower, nextSibling}, kNowhere},
      {"inside the next", {kLevels, 5, 9, above, true, own, lower, nextSibling}, below},
      {"inside the previous", {kLevels, 5, 2, above, true, own, upper, previousSibling}, kNowhere},
      {"before the previous", {kLevels, 5, 1, above, true, own, upper, previousSibling}, above},
      {"into another parent", {kLevels, 5, 9, above, true, own, lower, unrelated}, kNowhere},

      {"a summary among its children", {kOutline, 5, 7, below, true, own, own, same}, kNowhere},
      {"further down in it", {kOutline, 5, 7, below, true, own, lower, descendant}, kNowhere},
      {"just behind its last child", {kOutline, 5, 8, above, true, own}, kNowhere},
      {"into the previous", {kOutline, 5, 2, above, true, own, upper, previousSibling}, kNowhere},
      {"into the next", {kOutline, 5, 9, above, true, own, lower, nextSibling}, above},
      {"a leaf beside itself", {kOutline, 7, 8, above, false, own, lower, nextSibling}, kNowhere},
      {"towards a shared row", {kOutline, 7, 8, above, false, own, shared, nextSibling}, above},
      {"out of a shared row", {kOutline, 8, 9, above, false, shared}, above},
  };
  for (const auto& c : cases) EXPECT_EQ(checkVerticalTarget(c.question), c.side) << c.what;
}

}  // namespace
}  // namespace app
