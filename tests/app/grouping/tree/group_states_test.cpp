/*
 * Checks how a group's flags change when it is collapsed and expanded, and how the states of
 * groups are written to text and read back. The flag tests send a start value through
 * afterCollapse and afterExpand, and the text tests rely on parseGroupStatesText undoing
 * getGroupStatesText.
 */
#include <gtest/gtest.h>

#include "app/grouping/tree/group_flags.h"
#include "app/grouping/tree/saved_states.h"

namespace app {
namespace {

using enum Arrangement;

// Without keepArrangement an overlaid group comes back as optimized, because both collapse to the
// same state. With it the two stay apart.
TEST(GroupFlags, CollapsingAndExpandingLeadBackWhereTheArrangementIsKept) {
  const GroupFlags packed{.nodesBelow = false};
  const GroupFlags stacked{.nodesBelow = false, .nodesOverlaid = true};
  const struct {
    GroupFlags start;
    bool keeps;
    Arrangement collapsed, expandedAgain;
  } cases[] = {
      {{}, false, belowCollapsed, below},
      {packed, false, overlaidCollapsed, optimized},
      {packed, true, optimizedCollapsed, optimized},
      {stacked, false, overlaidCollapsed, optimized},
      {stacked, true, overlaidCollapsed, overlaid},
  };
  for (const auto& c : cases) {
    const GroupFlags flags = afterCollapse(c.start, {.keepArrangement = c.keeps});
    EXPECT_EQ(flags.arrangement(), c.collapsed);
    EXPECT_EQ(afterExpand(flags, {.keepArrangement = c.keeps}).arrangement(), c.expandedAgain);
  }
}

TEST(GroupFlags, AForcedStateHidesThePlainOne) {
  const GroupFlags forced = afterCollapse({}, {.forced = true});
  EXPECT_TRUE(forced.isCollapsed());
  // The forced state is kept beside the plain flag, which stays as it was.
  EXPECT_FALSE(forced.collapsed);
  EXPECT_FALSE(afterExpand(afterCollapse({}), {.forced = true}).isCollapsed());
}

TEST(GroupStatesText, KeepsKeysAndIDsWithSeparatorsAndQuotes) {
  const GroupStates states = {
      {u"", {.flags = {.nodesBelow = false, .nodesOverlaid = true}}},
      {u"A|x", {.flags = {.collapsed = true}, .index = 2}},
      {u"a,b;\"c\"", {.rowNumbersActive = true, .rowNumbers = {{u"1;2", 1}, {u"\"q", 0}}}},
  };
  const Text text = getGroupStatesText(states);
  // An entry starts with its key, four digits and the index. The digits are collapsed, nodesBelow,
  // nodesOverlaid and rowNumbersActive, so 1100 is a collapsed group with its nodes below. A key
  // with separators is quoted and its own quotes are doubled.
  EXPECT_TRUE(text.starts_with(u",0010,0;A|x,1100,2;\"a,b;\"\"c\"\"\",0101,0,"));
  EXPECT_EQ(parseGroupStatesText(text), states);
}

TEST(GroupStatesText, EndsAtAnIncompleteEntry) {
  // The short digits of B end the reading, so C behind it is not taken either. The open quote
  // swallows the separators that should follow the key.
  for (const TextView rest : {u"B", u"B,1100", u"B,1100,", u"B,11,0;C,1100,1", u"\"B,1100,0"}) {
    EXPECT_EQ(parseGroupStatesText(u"A,1100,0;" + Text(rest)).size(), 1u) << toUtf8(rest);
  }
}

}  // namespace
}  // namespace app
