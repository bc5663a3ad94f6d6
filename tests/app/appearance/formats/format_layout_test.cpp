/*
 * Checks how the text of a format layout is parsed, changed and written back. The tests parse a
 * text, change or query the layout and compare the result. In the notation $, @ and % start a
 * field, / sets fields side by side, - stacks them, and the brackets part the inner region from
 * the outer ones.
 */
#include "app/appearance/formats/format_layout.h"

#include <gtest/gtest.h>

namespace app {
namespace {

FormatLayout layoutOf(const char* text) { return FormatLayout::parse(fromUtf8(text)).value(); }

TEST(FormatLayout, InsertsAFieldAtEachPosition) {
  using enum FieldPosition;
  // Appended numbering gives the new field the next free number, while inOrder renumbers the
  // fields as they are read. Above field 01 of $00/$01/$02 the new field covers the whole row, as
  // @03-($00/$01/$02), whereas splitBelow divides only the place of 01, as ($01-@02).
  const struct {
    const char* before;
    FieldPosition position;
    int reference;
    const char* after;
    Numbering numbering = Numbering::appended;
  } cases[] = {
      {"[[$00]]", right, 0, "[[$00/@01]]"},
      {"[[ $00 - $01 ]]", left, 0, "[[(@02/$00)-$01]]"},
      {"[[$00--$01]]", left, 0, "[[(@00/$01)-$02]]", Numbering::inOrder},
      {"[[$00-$01]]", right, 1, "[[$00-($01/@02)]]"},
      {"[[$00/$01/$02]]", above, 1, "[[@03-($00/$01/$02)]]"},
      {"[[$00-($01/$02)]]", below, 1, "[[$00-($01/$02)-@03]]"},
      {"[[$00/($01-$02)]]", below, 1, "[[$00/($01-@03-$02)]]"},
      {"[[$00/$01/$02]]", splitBelow, 1, "[[$00/($01-@02)/$03]]", Numbering::inOrder},
      {"[[$00/($01-$02)]]", splitAbove, 2, "[[$00/($01-@03-$02)]]"},
      {"[[$00/($01-$02)]]", lineAbove, 2, "[[@03-($00/($01-$02))]]"},
      {"[[($00/$01)-$02]]", lineBelow, 0, "[[($00/$01)-@03-$02]]"},
      {"[[$00/$01]]", endOfRegion, 0, "[[$00/$01/@02]]"},
      {"[[$00]]", outsideAbove, 0, "[@01[$00]]"},
      {"[$01[$00]]", outsideAbove, 0, "[$01-@02[$00]]"},
      {"[[$00]]$01", outsideRight, 0, "[[$00]]@02/$01"},
      {"[[$00]]", outsideLeft, 0, "@00[[$01]]", Numbering::inOrder},
      {"[[$00]$01]", outsideLeft, 1, "[[$00]@02/$01]"},
  };
  for (const auto& c : cases) {
    FormatLayout layout = layoutOf(c.before);
    const std::optional<int> added =
        layout.insert(c.position, c.reference, FormatFieldType::symbol, c.numbering);
    EXPECT_EQ(toUtf8(layout.toText(false)), c.after);
    EXPECT_EQ(getFieldType(fromUtf8(c.after), added.value_or(-1)), FormatFieldType::symbol);
  }
}

TEST(FormatLayout, RemovesAFieldWithItsSeparatorAndIdleParentheses) {
  // The field asked for and the one that goes can differ: in @00/%01/$02 a request for 00 takes
  // the filler 01 after it. The last field within the inner brackets is refused, and later numbers
  // close the gap.
  const struct {
    const char* before;
    int field;
    std::optional<int> gone;
    const char* after;
  } cases[] = {
      {"[[$00/$01/$02]]", 1, 1, "[[$00/$01]]"},
      {"[[$00/($01-$02)/$03]]", 1, 1, "[[$00/$01/$02]]"},
      {"[[$00-($01/($02-$03))]]", 1, 1, "[[$00-$01-$02]]"},
      {"[[$00/($01)/$02]]", 1, 1, "[[$00/$01]]"},
      {"[[@00/%01/$02]]", 0, 1, "[[@00/$01]]"},
      {"$00[[$01]]", 0, 0, "[[$00]]"},
      {"$00[[$01]]", 1, {}, "$00[[$01]]"},
      {"[[$00/$01]]", 2, {}, "[[$00/$01]]"},
  };
  for (const auto& c : cases) {
    FormatLayout layout = layoutOf(c.before);
    EXPECT_EQ(layout.remove(c.field), c.gone) << c.before;
    EXPECT_EQ(toUtf8(layout.toText(false)), c.after);
  }
}

TEST(FormatLayout, RefusesWhatBreaksTheGrammar) {
  // These lack a bracket, a parenthesis, a separator, a field or a two-digit number; the last one
  // uses 00 twice.
  for (const TextView text : {u"", u"[$00]", u"[[$00]", u"]][[", u"[[($00]]", u"[[$00)]]",
                              u"[[$00/]]", u"[[$00$01]]", u"[[$0]]", u"[[$a]]", u"[[$00/$00]]"}) {
    EXPECT_FALSE(FormatLayout::parse(text)) << toUtf8(text);
  }
}

TEST(FormatLayout, KnowsTheGridOfATableRow) {
  const FormatLayout layout = layoutOf("[[((($00/$01)-($02/$03))/(($04/$05)-($06/$07))/$08)-$09]]");
  // Field 06 is in the second line of its cell but still in row 0; only the outermost - starts row
  // 1, where 09 stands. Four columns come before 08, or eight when each field spans two.
  EXPECT_EQ(layout.getGridPosition(6), (GridPosition{2, 0}));
  EXPECT_EQ(layout.getGridPosition(8), (GridPosition{4, 0}));
  EXPECT_EQ(layout.getGridPosition(8, [](int) { return 2; }), (GridPosition{8, 0}));
  EXPECT_EQ(layout.getGridPosition(9), (GridPosition{0, 1}));
  EXPECT_EQ(layout.getNeighbours(8, FieldPosition::left), (std::vector{5, 7}));
  EXPECT_EQ(layout.getNeighbours(8, FieldPosition::right), std::vector<int>());
  EXPECT_EQ(layout.getFieldRegionAndSeparator(9)->separator, Separator::sideBySide);
  EXPECT_EQ(layout.getRegionSeparator(LayoutRegion::left), Separator::none);
}

TEST(LayoutString, IsCompletedCountedAndRenumbered) {
  EXPECT_EQ(completeBrackets(u"[$00]"), u"[[$00]]");
  EXPECT_EQ(countFields(u"[[$00/@01/%02/&03/$a]]"), 3);
  // One symbolic name is enough to renumber the whole layout in reading order, 07 included. A
  // layout of plain numbers stays as it is, even out of order.
  EXPECT_EQ(renumberSymbolicFieldNames(u"@pic[[$name//$07]]"), u"@00[[$01//$02]]");
  EXPECT_EQ(renumberSymbolicFieldNames(u"[[$01//$00]]"), u"[[$01//$00]]");
  EXPECT_EQ(makeFieldSeparatorsVisible(u"[[$00//($01-$02)]]"), u"[[$00//($01--$02)]]");
}

}  // namespace
}  // namespace app
