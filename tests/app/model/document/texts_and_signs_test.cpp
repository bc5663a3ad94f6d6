/*
 * Checks what becomes of texts and symbol points when the configuration is incomplete or unusable,
 * or when the application supplies its own. Date texts fall back to defaults one by one, while a
 * list of points ends at the first value that cannot be used.
 */
#include <gtest/gtest.h>

#include "app/appearance/tables/symbol_shapes.h"
#include "app/base/configuration/ini_file.h"
#include "app/settings/tools.h"
#include "support/app/chart_fixture.h"
#include "wrapper/data.h"

namespace app {
namespace {

TEST(DateTexts, EnglishOnesFillTheGapsOfTheConfiguration) {
  support::ChartFixture plan(
      u"[RibbonTextEntry]\nMonthNames=Jan,,Mrz\nAmPmNames=vorm.\nHourName=Uhr, genau\n"
      u"NumeralSystemRadixes=16,-2");
  // A name that is empty and one that is past the end of the list both become English, as February
  // and April show. The hour name is a single text and keeps its comma. The radix 16 is taken
  // over, but -2 gives way to 10.
  const std::pair<int, TextView> expected[] = {
      {0, u"Jan"},          {1, u"February"}, {2, u"Mrz"},         {3, u"April"},  {18, u"Sunday"},
      {22, u"4th quarter"}, {23, u"CW"},      {24, u"Uhr, genau"}, {25, u"vorm."}, {26, u"p.m."},
      {27, u"16"},          {28, u"10"},      {36, u"10"}};
  for (const auto& [entry, text] : expected) {
    EXPECT_EQ(plan.project().getDateStringDisplayDC().readEntry(entry), text) << entry;
  }
}

TEST(DateTexts, TheApplicationMayReplaceThemForTheEngine) {
  support::ChartFixture plan(u"[RibbonTextEntry]\nMonthNames=Jan,Feb,Mrz");
  const auto shown = [&] {
    return RyTool::dateULongToShownString(plan.project(), plan.seconds(1), u"TD TM");
  };
  EXPECT_EQ(shown(), u"Monday Mrz");

  constexpr int kMondayIndex = 2212;
  // The text is written whatever the index, but true is returned for Monday alone. A text that
  // comes with false must therefore be ignored, or the month would change too.
  plan.view.onTextEntryNeeded = [](int index, Text& text) {
    text = u"Montag";
    return index == kMondayIndex;
  };
  plan.holder.getTextEntryHandler()->setEnableSupplyTextEventFlag(true);
  // Collects the texts again. The flag is set before this, so that the application is asked.
  plan.project().updateDateStringDisplaySettings();
  EXPECT_EQ(shown(), u"Montag Mrz");
}

TEST(SymbolShapes, PointsComeFromTheSettingsOrMakeABox) {
  // In the last two cases reading stops at 10000 and at x, and the 7 behind them is dropped. CP in
  // a list gives kClosePolygon, and a space before a number does no harm.
  const struct {
    TextView keys;
    SymbolShape shape;
    std::vector<int> points;
  } cases[] = {
      {u"", SymbolShape::plus, {-101, 9901, 9999, 199, 101, -2550, 7550, -5025, 5075}},
      {u"BGColorOnUserSymbols=YES",
       SymbolShape::minus,
       {-101, 9901, 9999, 199, kClosePolygon, -2550, 7550}},
      {u"PlusSymbolPoints=-101, 5050,CP,10000,7", SymbolShape::plus, {-101, 5050, kClosePolygon}},
      {u"MinusSymbolPoints=-101,x,7", SymbolShape::minus, {-101}},
  };
  for (const auto& c : cases) {
    KlBAIniFile ini = KlBAIniFile::scratch(u"[Settings]\n" + Text(c.keys));
    EXPECT_EQ(readSymbolPoints(ini, c.shape), c.points) << toUtf8(c.keys);
  }
}

}  // namespace
}  // namespace app
