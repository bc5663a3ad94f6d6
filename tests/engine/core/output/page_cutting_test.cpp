/*
 * Checks how a list of units with lengths is cut into pages, and how a text list of columns turns
 * into flags. The page tests feed units to cutIntoPages and compare the page starts, written out
 * by startsOf, with a short string. That string ends with one entry more than there are pages, so
 * three units on two pages read "0 2 3".
 */
#include "engine/core/output/page_cutting.h"

#include <gtest/gtest.h>

#include "engine/core/output/table_columns.h"

namespace engine {
namespace {

using enum PageBreak;

// "0 2.1 3": the unit, and the part where it is not the first, at which each page starts and all
// end.
std::string startsOf(const PageCuts& cuts) {
  std::string text;
  for (const auto [unit, part] : cuts.starts) {
    text += (text.empty() ? "" : " ") + std::to_string(unit);
    if (part > 0) text += "." + std::to_string(part);
  }
  return text;
}

TEST(PageCutting, FillsPagesOfAHundred) {
  // The length 130 is 10 plus three sub-rows of 40. On an empty page of 100, 10 + 40 + 40 = 90
  // fits, so the next page starts at part 2. After a unit of 45, one sub-row still goes on the
  // page. After one of 50 the whole row moves on, though 10 + 40 would just fit.
  const PageUnit packedRow{{130}, {{40}, {40}, {40}}, 10, 50};
  const struct {
    const char* what;
    std::vector<PageUnit> units;
    const char* starts;
    int breaks = 0;
  } cases[] = {
      {"nothing", {}, "0"},
      {"as many as fit", {{{40}}, {{40}}, {{40}}}, "0 2 3"},
      {"exactly full", {{{50}}, {{50}}, {{1}}}, "0 2 3"},
      {"a forced break", {{{40, forced}}, {{40}}, {{40}}}, "0 1 3", 1},
      {"an allowed break that is needed", {{{40, allowed}}, {{40}}, {{40}}}, "0 1 3", 1},
      {"one that is not", {{{40, allowed}}, {{40}}}, "0 2"},
      {"the last allowed one", {{{30, allowed}}, {{30, allowed}}, {{30}}, {{30}}}, "0 2 4", 1},
      {"a break after the last unit", {{{40}}, {{40, forced}}}, "0 2"},
      {"a row is cut between its sub-rows", {packedRow}, "0 0.2 1"},
      {"it fills the page before it", {{{45}}, packedRow}, "0 1.1 2"},
      {"unless too little is left", {{{50}}, packedRow}, "0 1 1.2 2"},
  };
  for (const auto& c : cases) {
    const PageCuts cuts = cutIntoPages(c.units, 100, true);
    EXPECT_EQ(startsOf(cuts), c.starts) << c.what;
    // Counts only breaks that shaped a page: an allowed one that was not needed, or a forced one
    // after the last unit, adds nothing.
    EXPECT_EQ(cuts.breaks, c.breaks) << c.what;
    EXPECT_FALSE(cuts.tooLong) << c.what;
  }
}

TEST(PageCutting, CanIgnoreBreaks) {
  const std::vector<PageUnit> units{{{40, forced}}, {{40}}, {{40}}};
  EXPECT_EQ(startsOf(cutIntoPages(units, 100, false)), "0 2 3");
}

// The longest offender is reported, 150 rather than 120. A negative page length still ends, with
// one unit to a page.
TEST(PageCutting, GivesWhatIsTooLongAPageOfItsOwn) {
  const std::vector<PageUnit> units{{{10}}, {{150}}, {{120}}, {{10}}};
  const PageCuts cuts = cutIntoPages(units, 100, true);
  EXPECT_EQ(startsOf(cuts), "0 1 2 3 4");
  EXPECT_EQ(cuts.tooLong, 150);
  EXPECT_EQ(cutIntoPages(units, -5, true).pages(), 4);
}

TEST(ColumnLists, NameColumnsAndRanges) {
  // An empty list or a lone dash names all six columns. A reversed range, a number outside 1 to 6
  // or a letter names none, and a range that runs too far stops at the last column.
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"", "xxxxxx"},    {u"1-3;5", "xxx.x."}, {u"-2,5-", "xx..xx"}, {u" 4", "...x.."},
      {u"5-2", "......"}, {u"0;7;a", "......"}, {u"-", "xxxxxx"},     {u"6-2000000000", ".....x"},
  };
  for (const auto& [list, expected] : cases) {
    std::string named;
    for (const bool shown : parseColumnList(list, 6)) named += shown ? 'x' : '.';
    EXPECT_EQ(named, expected);
  }
}

}  // namespace
}  // namespace engine
