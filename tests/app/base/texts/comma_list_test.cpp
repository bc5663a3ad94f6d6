/*
 * Checks lists of items separated by commas, where quotes protect a comma inside an item.
 * getNextSubString walks a list by a position that the caller keeps, and the other functions
 * address items by a zero-based index.
 */
#include "app/base/texts/comma_list.h"

#include <gtest/gtest.h>

namespace app::KlBATool {
namespace {

TEST(CommaList, ReadsItemsWithTheirPositions) {
  using Steps = std::vector<std::pair<TextView, int>>;
  // The position moves past the comma, or to one beyond the size after the last item. In "a,b," it
  // is 4 after b, which equals the size and still yields the empty item behind the last comma;
  // then 5, and -1 once nothing is left. An empty item is therefore told from the end by the
  // position alone.
  const struct {
    Text list;
    Steps steps;
  } cases[] = {
      {u"a,b,", {{u"a", 2}, {u"b", 4}, {u"", 5}, {u"", -1}, {u"", -1}}},
      {u"\"x,y\",z", {{u"x,y", 6}, {u"z", 8}, {u"", -1}}},
      {u"\"x\"y,z", {{u"\"x\"y", 5}, {u"z", 7}, {u"", -1}}},
      {u"\"", {{u"\"", 2}, {u"", -1}}},
      {u"", {{u"", -1}}},
  };
  for (const auto& c : cases) {
    int position = 0;
    for (const auto& [item, next] : c.steps) {
      EXPECT_EQ(getNextSubString(c.list, position), item) << toUtf8(c.list);
      EXPECT_EQ(position, next) << toUtf8(c.list);
    }
  }
}

TEST(CommaList, FindsItemsByIndex) {
  EXPECT_EQ(getSubString(u"a,b", 1), u"b");
  EXPECT_EQ(getSubString(u"a,", 1), u"");
  EXPECT_EQ(getSubString(u"a,b", 2), std::nullopt);
  EXPECT_EQ(getSubStringWithDefault(u"a,b", 2, u"x"), u"x");
}

TEST(CommaList, ReplacesInsertsAndRemoves) {
  // An index beyond the end pads the list with empty items when replacing or inserting, so X at 3
  // turns "a" into "a,,,X". Removing there succeeds and changes nothing. An item with a comma is
  // quoted when written.
  const struct {
    Text list;
    TextView item;
    int index;
    Text replaced;
    Text inserted;
    Text removed;
  } cases[] = {
      {u"a,b,c", u"X", 1, u"a,X,c", u"a,X,b,c", u"a,c"},
      {u"a", u"X", 3, u"a,,,X", u"a,,,X", u"a"},
      {u"", u"X", 0, u"X", u"X", u""},
      {u"a,", u"X", 0, u"X,", u"X,a,", u""},
      {u"\"p,q\",b", u"x,y", 1, u"\"p,q\",\"x,y\"", u"\"p,q\",\"x,y\",b", u"\"p,q\""},
  };
  for (const auto& c : cases) {
    Text replaced = c.list, inserted = c.list, removed = c.list;
    EXPECT_TRUE(replaceSubString(replaced, c.item, c.index));
    EXPECT_TRUE(insertSubStringAt(inserted, c.item, c.index));
    EXPECT_TRUE(removeSubStringAt(removed, c.index));
    EXPECT_EQ(replaced, c.replaced);
    EXPECT_EQ(inserted, c.inserted);
    EXPECT_EQ(removed, c.removed);
  }
  Text list = u"a";
  EXPECT_FALSE(replaceSubString(list, u"X", -1));
  EXPECT_EQ(list, u"a");
}

}  // namespace
}  // namespace app::KlBATool
