/*
 * Checks the path from a layout definition to a tree of partitions, and the edits made on the
 * definition text itself. A definition is normalised, then built into a tree that comes back with
 * either a root or an error code. The tests compare trees as short strings, feed in malformed and
 * random text, and compare edited definitions character by character.
 */
#include "engine/formats/layout_definition.h"

#include <gtest/gtest.h>

#include <random>

namespace engine {
namespace {

// H side by side, V stacked, F the frame; the digit is the region, "|" a line behind.
std::string describe(const YcFmtPartition& partition) {
  const std::string line = partition.separationLine ? "|" : "";
  if (const auto* const leaf = dynamic_cast<const YcFmtLeaf*>(&partition)) {
    return leaf->getName().toUtf8() + line;
  }
  std::string text = partition.isA() == YcFramePartition::classId ? "F" : "";
  text += (partition.orientation == Axis::x ? "H" : "V") + std::to_string(int(partition.region));
  text += line + "(";
  for (const auto& child : partition.getChildren()) text += describe(*child) + " ";
  // Each child leaves a space behind it, so the last one goes; without children the text ends in
  // "(" and stays as it is.
  if (text.back() == ' ') text.pop_back();
  return text + ")";
}

TEST(LayoutDefinition, GivesTheTreeOfItsFields) {
  // A doubled separator puts a line behind the field before it, and four strokes still make one
  // line. Parentheses turn the axis: in ($00--$01) the dashes stand inside a stacked frame, yet
  // the group becomes H. In the last row the fields before the inner frame get region 1, those
  // after it 3.
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"$00", "V2(FV2(00))"},
      {u"[$a]", "V2(FV2(a))"},
      {u"", "V2(FV2())"},
      {u"[[ $00 // @01 / %02 ]]", "H2(FH2(00| 01 02))"},
      {u"[[$00////$01]]", "H2(FH2(00| 01))"},
      {u"[[($00//$01)--$02]]", "V2(FV2(H2|(00| 01) 02))"},
      {u"[[($00--$01)]]", "V2(FV2(H2(00| 01)))"},
      {u"[[($)]]", "V2(FV2(H2()))"},
      {u"[[$00--]]", "V2(FV2(00|))"},
      {u"$00[[$d]]", "H5(00 FV2(d))"},
      {u"[[$d]$00]", "V1(FV2(d) 00)"},
      {u"$a/$b[[$c]]", "H5(a b FV2(c))"},
      {u"$a[$b/$x[$c]$d/$e]$f-$g", "H5(a V1(H1(b x) FV2(c) H3(d e)) V4(f g))"},
  };
  for (const auto& [definition, expected] : cases) {
    const LayoutTree tree = buildLayoutTree(normalizeLayoutDef(definition), false);
    ASSERT_EQ(tree.result, Result::ok) << expected;
    EXPECT_EQ(describe(*tree.root), expected);
  }
}

TEST(LayoutDefinition, RefusesWhatIsOutsideTheGrammar) {
  EXPECT_EQ(buildLayoutTree(u"[[($00]]", false).result, Result::unbalancedParentheses);
  // A parser that descended without a limit would go 100,000 levels deep here; the definition must
  // come back with a code instead.
  const std::u16string deep = std::u16string(100'000, u'(') + u"$a" + std::u16string(100'000, u')');
  for (const std::u16string& definition : std::initializer_list<std::u16string>{
           u"[[$00)--($01]]", u"[[$a//%a]]", u"[[$//$]]", u"[[$a$b]]", u"[[($a)$b]]", u"[[($a//)]]",
           u"[[()]]", u"[[$a b]]", u"[[00]]", u"[[$a\t]]", u"[[$00", u"[[$00]", u"[[[$00]]]",
           u"[[$a]][$b]", u"[[$a--$b)--($c]]", u"[[&a]]", u"x[[$a]]", u"$a[[$a]]", deep}) {
    EXPECT_EQ(buildLayoutTree(normalizeLayoutDef(definition), false).result,
              Result::badLayoutDefinition)
        << KlString(definition.substr(0, 40).c_str()).toUtf8();
  }
  // The flag decides about this sigil: the same definition is refused in the list above, where it
  // is false.
  EXPECT_EQ(buildLayoutTree(u"[[&a]]", true).result, Result::ok);
}

TEST(LayoutDefinition, AnyTextGivesATreeWithAllItsFieldsOrACode) {
  const std::u16string pieces[] = {u"[", u"]", u"(", u")", u"/", u"--", u"//", u" ", u"$", u"x"};
  std::mt19937 random(7);
  int accepted = 0;
  for (int run = 0; run < 30'000; ++run) {
    std::u16string text;
    for (auto count = random() % 10; count > 0; --count) {
      // Two pieces in three come from the list, the others are named fields. The count falls from
      // at most 9 to 1, so these names run from j down to b and never repeat within a text.
      text +=
          random() % 3 ? pieces[random() % 10] : u"$" + std::u16string(1, char16_t(u'a' + count));
    }
    const LayoutTree tree = buildLayoutTree(normalizeLayoutDef(text), true);
    ASSERT_EQ(tree.result == Result::ok, static_cast<bool>(tree.root));
    if (!tree.root) continue;
    ++accepted;
    // No other sigil is among the pieces, so the number of $ signs is the number of leaves
    // expected.
    ASSERT_EQ(std::ssize(leavesOf(*tree.root)), std::ranges::count(text, u'$'));
  }
  // Keeps the loop from passing merely because nearly every text was refused.
  EXPECT_GT(accepted, 1000);
}

TEST(LayoutDefinition, EditsFindWholeNames) {
  // The name 00 also ends 100, so a plain text search would change the wrong field.
  EXPECT_EQ(withFieldSigil(u"[[$100//$00]]", u"00", FieldKind::symbol), u"[[$100//@00]]");
  EXPECT_EQ(withoutColumn(u"[[$10//$0]]", u"0"), u"[[$10]]");
  EXPECT_EQ(withoutColumn(u"[[$00/$01/$02]]", u"01"), u"[[$00/$02]]");
  EXPECT_EQ(withoutColumn(u"[[$01//$02]]", u"01"), u"[[$02]]");
  EXPECT_EQ(withoutColumn(u"[[$01//$02]]", u"0"), u"[[$01//$02]]");
  EXPECT_EQ(withColumn(u"[[$00/$01]]", u"05", FieldKind::text, nullptr), u"[[$05/$00/$01]]");
  EXPECT_EQ(withColumn(u"[[]]", u"05", FieldKind::symbol, nullptr), u"[[@05]]");
}

TEST(LayoutDefinition, SeparatorsAreDoubledTwiceAtMost) {
  EXPECT_EQ(withSeparationLines(u"[[$0/$1--$2////$3]]", true), u"[[$0//$1----$2////$3]]");
  // Each second stroke becomes a space, which keeps the length: "////" turns into "/ / ".
  EXPECT_EQ(withSeparationLines(u"[[$0//$1--$2////$3]]", false), u"[[$0/ $1- $2/ / $3]]");
}

}  // namespace
}  // namespace engine
