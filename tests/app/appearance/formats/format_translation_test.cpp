/*
 * Checks how a format's settings turn into attributes of the engine's fields. ShownFormat builds a
 * chart with one format, creates its engine counterpart and applies all slots; the tests then read
 * attributes back, or change a setting and apply only that slot. A copy made for one node's data
 * has to follow such changes too. The last tests check a project's node appearances and whether a
 * map is found in use.
 */
#include "app/appearance/formats/format_translation.h"

#include <gtest/gtest.h>

#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/settings/client.h"
#include "platform/graphics/bitmap.h"
#include "support/app/chart_fixture.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

using F = RyFormat;

// A box format with these keys, in the engine.
struct ShownFormat {
  explicit ShownFormat(const Text& keys, FormatKind kind = FormatKind::box)
      : plan(u"[Settings]\nErrorHandler=1\n[BOX_OC_FORMAT_1]\nFormatName=F\n" + keys) {
    plan.holder.defineImageResource(u"dot", &picture);
    format.getOrCreateGfFormat(plan.chart().getGfChart(), kind);
    apply(kAllSlots);
  }
  ~ShownFormat() { EXPECT_EQ(plan.view.errors, std::vector<std::string>()); }

  void apply(int change) {
    modifyGfFormat(plan.chart().context(), format.engine(), format, change);
  }
  auto of(int field, const auto& attribute) const {
    return format.getGfFormat()->field(getFieldNameByIndex(field)).get(attribute);
  }
  // The engine holds colours as indexes, so an expected colour has to come from the same client.
  int color(TextView text) { return plan.holder.getGfClient().getColorIndex(text); }

  // Declared before the plan and so destroyed after it, since the holder is given a pointer to the
  // picture.
  platform::Bitmap picture{4, 4};
  support::ChartFixture plan;
  RyFormat& format = *plan.project().getFormatsHighlights().boxFormats().at(0);
};

TEST(FormatTranslation, GapsInAListSkipOneField) {
  // An empty entry keeps its place, so the fourth entry still reaches field 03, with the filler 01
  // counted. Where a list says nothing, the common value applies: 40 for the margins, blue for the
  // text. A font size of 0 gives 10.
  ShownFormat shown(
      u"LayoutString=[[$00/%01/$02/$03]]\nFieldFontsSizes=0,7,,12\nFieldNoOfLines=-1,,2,3\n"
      u"MinFieldWidth=700,,-1,YC_OPTIMIZED\nAllFieldMargins=40\nLeftFieldMargin=10,,-1,30\n"
      u"AllForegroundColor=RGB(0,0,255)\nForegroundColor=,,RGB(9,9,9)\nFieldPriority=-1");
  EXPECT_EQ(shown.of(0, FieldAttr::fontSize), 10);
  EXPECT_EQ(shown.of(3, FieldAttr::fontSize), 12);
  EXPECT_EQ(shown.of(3, FieldAttr::lineCount), 3);
  EXPECT_EQ(shown.of(0, FieldAttr::width), 700);
  EXPECT_EQ(shown.of(3, FieldAttr::width), vocabulary::FieldValue::widthOfContent);
  EXPECT_EQ(shown.of(3, FieldAttr::leftMargin), 30);
  EXPECT_EQ(shown.of(3, FieldAttr::rightMargin), 40);
  EXPECT_EQ(shown.of(0, FieldAttr::fontColor), shown.color(u"RGB(0,0,255)"));
  EXPECT_EQ(shown.of(2, FieldAttr::fontColor), shown.color(u"RGB(9,9,9)"));
  EXPECT_EQ(shown.of(0, FieldAttr::priority), -1);
}

TEST(FormatTranslation, FieldsHaveASmallestFontAndACommonFill) {
  // Only field 00 has a smallest size, 6; field 01 falls back on its own size of 12. Its own
  // colour likewise goes before the common one.
  ShownFormat shown(
      u"LayoutString=[[$00/$01]]\nFieldFontsSizes=12,12\nFieldFontsMinSizes=6\n"
      u"AllFieldColor=RGB(0,0,255)\nFieldColors=,RGB(9,9,9)");
  const int blue = shown.color(u"RGB(0,0,255)"), dark = shown.color(u"RGB(9,9,9)");
  const auto check = [&](int first) {
    EXPECT_EQ(shown.of(0, FieldAttr::smallestFontSize), 6);
    EXPECT_EQ(shown.of(1, FieldAttr::smallestFontSize), 12);
    EXPECT_EQ(shown.of(0, FieldAttr::patternBackgroundColor), first);
    EXPECT_EQ(shown.of(1, FieldAttr::patternBackgroundColor), dark);
  };
  check(blue);
  shown.format.setString(F::kAllFieldColor, u"YC_RED");
  shown.apply(F::kAllFieldColor);
  // Applied after the colour, the font sizes must not undo the red or the smallest sizes.
  shown.apply(F::kFieldFontsSizes);
  check(shown.color(u"YC_RED"));
}

TEST(FormatTranslation, GivesFieldsTheirContents) {
  // Field 00 has both a data field and a file name, but as a text field it gets no graphic; the
  // symbol 04 does. YC_USE_DATE becomes the start date, shown in the format that follows all: in
  // the setting.
  ShownFormat shown(
      u"LayoutString=[[$00/$01/$02/$03/@04]]\nFields=3,-1,YC_USE_DATE,<GROUP_TITLE>\n"
      u"FieldTexts=,two\\nlines\nNewBitmapFilenames=dot,,,,dot\nDateOutputFormat=all:DD.MM");
  EXPECT_EQ(shown.of(0, FieldAttr::dataField), 3);
  EXPECT_EQ(shown.of(0, FieldAttr::graphic), nullptr);
  EXPECT_EQ(shown.of(1, FieldAttr::constantText), u"two\nlines");
  EXPECT_EQ(shown.of(2, FieldAttr::dataField), vocabulary::PseudoField::startDate);
  EXPECT_EQ(shown.of(2, FieldAttr::dateFormat), u"DD.MM");
  EXPECT_EQ(shown.of(3, FieldAttr::constantText), u"<Group title>");
  EXPECT_NE(shown.of(4, FieldAttr::graphic), nullptr);

  shown.format.setFieldSeparatorsVisible(true);
  shown.apply(F::kLayoutString);
  EXPECT_EQ(shown.of(0, FieldAttr::dataField), 3);
}

TEST(FormatTranslation, OnlyUprightTextsOfAFixedLabelKeepTheirWidth) {
  // Only the first field is turned by 90 degrees. It keeps 500, while the other gives up its 600
  // for the width of its content.
  ShownFormat shown(
      u"LayoutString=[[$00/$01]]\nTextLength=YC_FIXED_TO_BAR\n"
      u"MinFieldWidth=500,600\nFieldRotationAngles=90",
      FormatKind::layer);
  EXPECT_EQ(shown.of(0, FieldAttr::width), 500);
  EXPECT_EQ(shown.of(1, FieldAttr::width), vocabulary::FieldValue::widthOfContent);
}

TEST(FormatTranslation, LabelsStayLegibleWithoutSizes) {
  // The smallest font size of a label is 10 when no size is given, and otherwise the given size,
  // even a smaller one like 8.
  ShownFormat shown(u"LayoutString=[[$00/$01]]\nMinFieldWidth=,600\nFieldFontsSizes=,8",
                    FormatKind::layer);
  EXPECT_EQ(shown.of(0, FieldAttr::width), vocabulary::FieldValue::widthOfContent);
  EXPECT_EQ(shown.of(1, FieldAttr::width), 600);
  EXPECT_EQ(shown.of(0, FieldAttr::smallestFontSize), 10);
  EXPECT_EQ(shown.of(1, FieldAttr::smallestFontSize), 8);
}

TEST(FormatTranslation, AChangeReachesCopiesButNotWhatTheyTookFromData) {
  // The colour of 00 comes from the node's team through the map Teams, red for A, while 01 has no
  // such source and uses the common colour. The node therefore needs a copy of its own.
  ShownFormat shown(
      u"LayoutString=[[$00/$01]]\nForegroundColorFields=7\nForegroundColorFieldMaps=Teams\n"
      u"[Map_1]\nName=Teams\n1=red,RGB(255,0,0)");
  shown.plan.load({{.id = u"A", .team = u"red"}});
  const GfFormat* copy = modifyGfFormatDataDepending(shown.plan.chart().context(), shown.format,
                                                     shown.format.engine(), &shown.plan.node(u"A"));
  ASSERT_NE(copy, shown.format.getGfFormat());

  // Two settings change but only the colour is applied at first, so the copy must not show the new
  // font size until all slots are applied. Even then 00 stays red, not blue.
  shown.format.setString(F::kAllForegroundColor, u"RGB(0,0,255)");
  shown.format.setString(F::kFieldFontsSizes, u"20");
  shown.apply(F::kAllForegroundColor);
  EXPECT_EQ(copy->field(u"01").get(FieldAttr::fontColor), shown.color(u"RGB(0,0,255)"));
  EXPECT_NE(copy->field(u"00").get(FieldAttr::fontSize), 20);
  shown.apply(kAllSlots);
  EXPECT_EQ(copy->field(u"00").get(FieldAttr::fontSize), 20);
  EXPECT_EQ(copy->field(u"00").get(FieldAttr::fontColor), shown.color(u"RGB(255,0,0)"));
}

TEST(FormatsHighlights, TheFirstAppearanceIsTheStandardOne) {
  // The section is the only one given, yet its appearance comes second: a standard one with its
  // own ID and another name is put in front.
  support::ChartFixture plan(
      u"[BAR_NODE_HIGHLIGHT_1]\nHighlightName=Standard\nFormatName=Gone\nHighlightID=RY_COLLAPSED");
  const RyNodeAppearanceHandler& appearances =
      plan.project().getFormatsHighlights().nodeAppearances();
  ASSERT_EQ(appearances.size(), 2);
  EXPECT_EQ(appearances.at(0)->getIDString(), kStandardId);
  EXPECT_NE(appearances.at(0)->getName(), u"Standard");
  EXPECT_EQ(appearances.at(1)->getString(RyHighlight::kFilterName), kInterfaceCollapsed);
  EXPECT_EQ(appearances.at(1)->getString(RyHighlight::kFormatName), u"");
  EXPECT_EQ(plan.view.errors,
            std::vector<std::string>{
                "The highlight \"Standard\" uses the non-existent node annotation \"Gone\". The "
                "node annotation entry is corrected to \"<not specified>\"."});
}

TEST(FormatsHighlights, TheMapsOfLineFormatsAreInUse) {
  // The map stands in the second entry behind an empty one, so the search must not stop at the
  // first.
  support::ChartFixture plan(u"[LINE_FORMAT_1]\nFormatName=F\nFieldColorFieldMaps=,Teams");
  KlBAElementUsageCheckAndBreakDescriptor usage;
  usage.elementType = ElementType::map;
  usage.name = u"Teams";
  plan.holder.handleRefElementUsage(usage);
  EXPECT_TRUE(usage.hit);
}

}  // namespace
}  // namespace app
