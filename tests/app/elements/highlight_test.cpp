#include "app/elements/highlight.h"

#include <gtest/gtest.h>

#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "sample.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/project.h"

namespace app::sample {
namespace {

RyHighlight highlightOf(TextView section, TextView keys) {
  KlBAIniFile ini =
      KlBAIniFile::scratch(u"[" + Text(section) + u"]\nHighlightName=H\n" + Text(keys));
  RyHighlight highlight;
  highlight.readSettings(ini, section);
  return highlight;
}

TEST(Highlight, OlderFillsAreConverted) {
  constexpr TextView kTwoColors = u"BackgroundColor=1,2,3\nPatternBackground=4,5,6\n";
  const Text solid = u"FillPattern=YC_SOLID_PATTERN\n";
  const struct {
    TextView section;
    Text keys;
    TextView pattern, patternColor, areaColor;
  } cases[] = {
      {u"BAR_1", Text(kTwoColors), u"YC_NO_PATTERN", u"RGB(1,2,3)", u"RGB(4,5,6)"},
      {u"BAR_1", solid + Text(kTwoColors), u"YC_NO_PATTERN", u"", u"RGB(1,2,3)"},
      {u"BAR_1", solid + u"HighlightID=RY_STANDARD", u"YC_NO_PATTERN", u"", u"YC_WHITE"},
      {u"NET_2", Text(kTwoColors), u"YC_NIL", u"RGB(1,2,3)", u"RGB(4,5,6)"},
      {u"LINK_1", Text(kTwoColors), u"YC_NO_PATTERN", u"", u"RGB(1,2,3)"},
      {u"TimeScale_1Ribbon_1", Text(kTwoColors), u"YC_NO_PATTERN", u"RGB(1,2,3)", u"RGB(1,2,3)"},
      {u"TimeScale_1Ribbon_1", u"FillPattern=YC_CROSS_PATTERN\n" + Text(kTwoColors),
       u"YC_CROSS_PATTERN", u"RGB(1,2,3)", u"RGB(4,5,6)"},
      // Where black would hide what lies on it
      {u"HISTOGRAM_1Ribbon_1", u"", u"YC_NO_PATTERN", u"", u"RGB(192,192,192)"},
      {u"TimeScale_1CalendarGrid_1", u"", u"YC_NO_PATTERN", u"", u"RGB(240,240,240)"},
      {u"TimeScale_1CalendarGrid_1", u"PatternBackground=4,5,6", u"YC_NO_PATTERN", u"",
       u"RGB(4,5,6)"},
      {u"BAR_1", u"", u"YC_NO_PATTERN", u"", u""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(toUtf8(Text(c.section) + c.keys));
    const RyHighlight highlight = highlightOf(c.section, c.keys);
    EXPECT_EQ(highlight.getString(RyHighlight::kFillPattern), c.pattern);
    EXPECT_EQ(highlight.getString(RyHighlight::kBackgroundColor), c.patternColor);
    EXPECT_EQ(highlight.getString(RyHighlight::kPatternBackground), c.areaColor);
  }

  const auto lineOf = [](const Text& keys) {
    return highlightOf(u"TimeScale_1CalendarGrid_1", keys).getString(RyHighlight::kLineType);
  };
  EXPECT_EQ(lineOf(u""), u"YC_NONE");
  EXPECT_EQ(lineOf(u"LineColor=1,2,3"), u"");

  const RyHighlight mapped =
      highlightOf(u"BAR_1", solid + u"BackgroundColorField=3\nBackgroundColorFieldMap=M");
  EXPECT_EQ(mapped.getString(RyHighlight::kPatternBackgroundField), u"3");
  EXPECT_EQ(mapped.getString(RyHighlight::kPatternBackgroundFieldMap), u"M");
}

TEST(Highlight, ItsKindDecidesWhichKeysAreWritten) {
  const struct {
    HighlightKind kind;
    TextView keys;
  } cases[] = {
      {HighlightKind::histogram, u"FillPattern=YC_NO_PATTERN\n"},
      {HighlightKind::box, u"LineThickness=2\nVisibleInLegend=YC_YES\n"},
      {HighlightKind::grid, u"LineThickness=2\n3DEffect=YC_ON\nFillPattern=YC_NO_PATTERN\n"},
  };
  for (const auto& c : cases) {
    RyHighlight highlight = highlightOf(u"H", u"LineThickness=2\n3DEffect=YC_ON\nShadow=YES");
    highlight.setKind(c.kind);
    KlBAIniFile ini = KlBAIniFile::scratch();
    highlight.writeSettings(ini, u"H", true);
    EXPECT_EQ(toUtf8(ini.getContents()), "[H]\nHighlightName=H\n" + toUtf8(c.keys));
  }
}

TEST(Highlight, ANewStandardAppearanceTakesWhatItLacks) {
  RyHighlight former = highlightOf(u"H", u"HighlightID=RY_STANDARD\nShadow=YES\nPileDepth=2");
  RyHighlight next = highlightOf(u"H", u"PileDepth=5\nFilterName=Late");
  next.completeFromElement(former);
  EXPECT_EQ(next.getIDString(), kStandardId);
  EXPECT_EQ(next.getString(RyHighlight::kShadow), u"YES");
  EXPECT_EQ(next.getInt(RyHighlight::kPileDepth), 5);
  EXPECT_EQ(next.getString(RyHighlight::kFilterName), kAlways);
  EXPECT_EQ(former.getString(RyHighlight::kFilterName), kNever);
  EXPECT_EQ(former.getIDString(), u"");
}

TEST(Highlight, OnlyWhatItHasReachesTheEngine) {
  RyGlobalDataHolder holder;
  RyClient& client = holder.getGfClient();
  GfProject project(client);
  GfBarChart chart(project);

  const auto look = makeGfHighlight(
      client, chart, highlightOf(u"H", u"LineColor=YC_RED\nLineType=YC_DASHED\nLineThickness=3"));
  const RyHighlight over = highlightOf(u"H", u"LineColor=YC_NIL\nPatternBackground=RGB(1,2,3)");
  modifyGfHighlight(client, *look, over);
  EXPECT_EQ(client.getGFCOLOR(look->get(HighlightAttr::lineColor)), 0xFFFF0000);
  EXPECT_EQ(look->get(HighlightAttr::lineType), LineType::dashed);
  EXPECT_EQ(look->get(HighlightAttr::lineThickness), 3);
  EXPECT_EQ(client.getGFCOLOR(look->get(HighlightAttr::patternBackgroundColor)), 0xFF010203);

  modifyGfHighlight(client, *look, highlightOf(u"H", u"LineThickness=3"), kAllSlots,
                    LineValues::legacy);
  EXPECT_EQ(look->get(HighlightAttr::lineType), LineType::firstNumbered);
  EXPECT_EQ(look->get(HighlightAttr::lineThickness), 3) << "pixels";
}

}  // namespace
}  // namespace app::sample
