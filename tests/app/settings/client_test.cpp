/*
 * Starts controls on short configuration texts and checks what arrives in the client and its
 * scheduler client, then how dates, colours and errors are converted and shown. Dates pass through
 * unsigned seconds counted from a time base, where 0 also answers for a date that can't be held.
 * Colours pass through indexes into a palette that grows while it is used, so the order of calls
 * within a test matters. The last tests, on layouts, texts, fonts and renumbering, need no
 * control.
 */
#include "app/settings/client.h"

#include <gtest/gtest.h>

#include <cmath>

#include "app/base/elements/named_list.h"
#include "app/settings/configured.h"
#include "app/settings/tools.h"
#include "vocabulary/drawing.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/project.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

using RyTool::Seconds;

// The clocks go forward on the last Sunday of March, and back on that of October.
constexpr TextView kSummerTime =
    u"[Settings]\nDSTAutomatism=NO\nDSTStartDateAndTime=3,5,7,2,0\nDSTEndDateAndTime=10,5,7,3,0\n";
constexpr TextView kNoSummerTime = u"[Settings]\nObserveDST=NO\nErrorHandler=1\n";

TEST(Client, TakesTheSettingsOfTheConfiguration) {
  // The appended keys belong to [Settings] because kSummerTime ends inside that section.
  Configured control(Text(kSummerTime) +
                     u"TimeZoneBias=-120\nFirstDayOfWeek=YC_SUNDAY\nDateOutputFormat=YYYY/MM\n"
                     u"FirstWeekOfYear=YC_WEEK_CONTAINING_JANUARY_FIRST\nRoundingRadiusWdOrDv=70\n"
                     u"[GraphicAttributes]\nCLIConnectionType=YC_ROUNDED_ORTHOGONAL\n"
                     u"FontAntiAliasing=NO\n[RylixSettings]\nOutputLanguage=YC_GERMAN");
  const RyClient& client = control.client();
  EXPECT_EQ(client.get(ClientAttr::firstDayOfWeek), 7);
  EXPECT_EQ(client.get(ClientAttr::firstWeek), FirstWeek::withFirstDay);
  EXPECT_EQ(client.get(ClientAttr::shownDateFormat), u"YYYY/MM");
  EXPECT_EQ(client.get(ClientAttr::cornerRadius), 70);
  EXPECT_EQ(client.get(ClientAttr::linkCorners), LinkCorners::rounded);
  EXPECT_FALSE(client.get(ClientAttr::antialiasedTexts));
  EXPECT_EQ(client.get(ClientAttr::language), DateLanguage::german);
  EXPECT_EQ(client.get(ClientAttr::timeZoneBias), -120);
  EXPECT_EQ(client.getSchedulerClient()->get(GsClientAttr::timeZoneBias), -120);
  EXPECT_EQ(client.getSchedulerClient()->get(GsClientAttr::daylightEndMonth), 10);
  EXPECT_EQ(control.view.errors, std::vector<std::string>());

  EXPECT_EQ(Configured(u"[Settings]\nTimeSchedulingEnabled=NO").client().getSchedulerClient(),
            nullptr);
}

TEST(Client, DaylightSavingCanBeGivenYearByYear) {
  Configured control(Text(kSummerTime) + u"DSTStartDate1=01.06.2024;02:00:00;\n");
  const auto offsetOn = [&](TextView date) {
    const uint32_t seconds = RyTool::dateStringToULong(control.client(), date);
    return RyTool::convertFromDateSeconds(control.client(), seconds) - seconds;
  };
  EXPECT_EQ(offsetOn(u"01.05.2023;12:00:00;"), 3600u);
  // 1 May 2024 lies after the general start in March but before the 1 June given for 2024, so no
  // hour is added. 2023 has no entry of its own and keeps the general rule.
  EXPECT_EQ(offsetOn(u"01.05.2024;12:00:00;"), 0u);
  EXPECT_EQ(control.client().getSchedulerClient()->get(GsClientAttr::daylightStart, 2024),
            u"01.06.2024;02:00:00;");
}

TEST(Client, ConvertsDatesWithinTheTimeBase) {
  Configured control(kSummerTime);
  const RyClient& client = control.client();
  // Day 367 is 1 January 1901, where the default time base starts, so 367.5 is half a day or 43200
  // seconds into it. Day 366 lies before the base; day 51136 lies 50769 days after it, while 32
  // bits of seconds end after about 49710 days.
  EXPECT_EQ(client.DATE2Seconds(367.5), 43200u);
  for (const double outside : {-1.0, 0.0, 366.0, 51136.0, std::nan("")}) {
    EXPECT_EQ(client.DATE2Seconds(outside), 0u) << outside;
  }
  EXPECT_EQ(client.seconds2DATE(0), 0);

  const double inSummer = *RyTool::convertYcTimeStringToDATE(u"01.07.2024;08:00:00;");
  EXPECT_EQ(RyTool::dateULongToString(client, client.DATE2Seconds(inSummer)),
            u"01.07.2024;08:00:00;");
  EXPECT_DOUBLE_EQ(client.seconds2DATE(client.DATE2Seconds(inSummer)), inSummer);
}

TEST(Client, ABaseYearMovesTheTimeBase) {
  Configured control(Text(kNoSummerTime) + u"BaseYear=2000");
  const uint32_t seconds = control.client().DATE2Seconds(51136);
  EXPECT_EQ(RyTool::dateULongToString(control.client(), seconds), u"01.01.2040;00:00:00;");
  EXPECT_EQ(control.client().getSchedulerClient()->get(GsClientAttr::timeOrigin), 1999);

  for (const TextView unusable : {u"1800", u"3000"}) {
    Configured control(u"[Settings]\nObserveDST=NO\nBaseYear=" + Text(unusable));
    EXPECT_EQ(control.client().DATE2Seconds(367.5), 43200u);
  }
}

TEST(Client, GivesEachColourOneIndex) {
  Configured control(u"A=ARGB(10,1,2,3)\nB=x,RGB(7,8,9),RGB(1\nC=RGB(4,5,6)");
  RyClient& client = control.client();
  // Colours outside the default palette get the indexes from 81 on in the order of these rows, so
  // keep that order. RGB(9,9,9) isn't in the configuration and takes the next free index when it
  // is asked for.
  const std::pair<TextView, int> cases[] = {
      {u"RGB(255,255,255)", 25},
      {u"RGB(0,128,0)", 80},
      {u"YC_RED", 43},
      {u"ARGB(10,1,2,3)", 81},
      {u"RGB(10,1,2)", 82},
      {u"7,8,9", 83},
      {u"RGB(4,5,6)", 84},
      {u"RGB(9,9,9)", 85},
      {u"YC_NIL", 0},
      {u"", -1},
      {u"sunset", -1},
  };
  for (const auto& [text, index] : cases)
    EXPECT_EQ(client.getColorIndex(text), index) << toUtf8(text);
  EXPECT_EQ(client.getColorString(81), u"ARGB(10,1,2,3)");
  EXPECT_EQ(client.getColorString(Color::unset), u"YC_NIL");
  EXPECT_EQ(client.getColorString(Color::none), u"ARGB(0,0,0,0)");

  // Overwriting index 85 removes RGB(9,9,9) from the palette, so the next request adds it again as
  // 86. The other colours keep their indexes.
  client.setGFCOLOR(85, 0xFF123456);
  EXPECT_EQ(client.getColorIndex(0xFF123456u), 85);
  EXPECT_EQ(client.getColorIndex(u"RGB(4,5,6)"), 84);
  EXPECT_EQ(client.getColorIndex(u"RGB(9,9,9)"), 86);
  EXPECT_EQ(client.getColorIndex(u"RGB(255,255,255)"), 25);
}

TEST(Client, AConfiguredPaletteTakesThePlaceOfTheDefaultOne) {
  // Entry 26 is quoted because its colour holds commas, which also part name and colour. Entry 3
  // has no name, and its green isn't taken over; entry 18 doesn't become red either.
  Configured control(
      u"[ColorMapping]\nNoOfColors=26\n2=Sky,YC_CYAN\n3=,YC_GREEN\n18=X,YC_RED\n"
      u"25=A,YC_BLUE\n26=B,\"RGB(1,1,1)\"");
  EXPECT_EQ(control.client().getColorString(2), u"RGB(0,255,255)");
  EXPECT_EQ(control.client().getColorString(3), u"RGB(255,0,0)");
  EXPECT_EQ(control.client().getColorString(18), u"RGB(253,254,255)");
  EXPECT_EQ(control.client().getColorIndex(u"RGB(1,1,1)"), 26);
}

TEST(Client, TellsLightColoursFromDarkOnes) {
  // Pure red fits the mean of the largest and smallest channel, (255 + 0) / 2 rounded down; an
  // average of all three would be 85.
  EXPECT_EQ(RyClient::getLightness(0xFFFF0000), 127);
  EXPECT_EQ(RyClient::getLightness(0xFFFFFFFF), 255);
}

TEST(Client, ShowsErrorsUnlessTheyAreHidden) {
  Configured control(kNoSummerTime);
  RyClient& client = control.client();
  // Code 5 shows the part in angle brackets, or all that follows an opening one that isn't closed.
  // Code 9999 shows its number and the whole text, brackets included.
  client.setLastError(5, u"at x <Out of range> y");
  client.setLastError(5, u"<open");
  client.setLastError(9999, u"<odd>");
  client.setLastError(9999, u"");
  {
    // Hiding ends with this object, hence the block. The error is still recorded, as the code 6
    // below shows.
    const HiddenErrorMessages hidden(client);
    client.setLastError(6, u"<hidden>");
  }
  EXPECT_EQ(client.getLastErrorCode(), 6);
  EXPECT_EQ(control.view.errors,
            (std::vector<std::string>{"Out of range", "open", "Error 9999 (<odd>)", "Error 9999"}));

  EXPECT_EQ(RyTool::dateStringToULong(client, u"<today>"), 0u);
  EXPECT_EQ(control.view.errors.size(), 5u);
  Configured silent;
  RyTool::dateStringToULong(silent.client(), u"<today>");
  EXPECT_TRUE(silent.view.errors.empty());
}

TEST(Tools, ReadAndWriteDatesInOtherFormats) {
  Configured control(kSummerTime);
  RyClient& client = control.client();
  const GfProject project(client);
  client.set(ClientAttr::dateFormat, u"MM/DD/YYYY");
  const uint32_t seconds = RyTool::dateStringToULong(project, u"2024-07-01", u"YYYY-MM-DD");
  // Reading with a format of its own leaves the client on the default format, not on the one set
  // before the call.
  EXPECT_EQ(client.get(ClientAttr::dateFormat), kDefaultDateFormat);
  EXPECT_EQ(RyTool::dateULongToString(control.holder.getGfSystem(), seconds, u"DD/MM hh"),
            u"01/07 00");
  EXPECT_EQ(RyTool::dateULongToShownString(project, seconds, u"TM YYYY"), u"July 2024");
  // The date lies in summer time, so leaving out the clock change gives a value one hour higher.
  EXPECT_EQ(RyTool::dateStringToULong(client, u"01.07.2024;00:00:00;", kDefaultDateFormat,
                                      Seconds::withoutDST),
            seconds + 3600);
  EXPECT_EQ(RyTool::convertDateString(client, u"2024-07-01", u"YYYY-MM-DD", u"DD.MM.YY"),
            u"01.07.24");
  EXPECT_GT(RyTool::dateStringToULong(client, kToday), seconds);
  EXPECT_EQ(RyTool::dateULongToString(client, 0), u"");

  EXPECT_EQ(RyTool::convertYcTimeStringToDATE(u"01.01.1901;12:00:00;"), 367.5);
  EXPECT_EQ(RyTool::convertYcTimeStringToDATE(u"31.02.2024;00:00:00;"), std::nullopt);
  EXPECT_EQ(RyTool::convertYcTimeStringToDATE(u""), std::nullopt);
  EXPECT_EQ(RyTool::convertDATEToYcTimeString(51136.25), u"01.01.2040;06:00:00;");
}

TEST(Tools, ExtendAnIntervalToWholeUnitsOfTheClock) {
  Configured control(kSummerTime);
  const RyClient& client = control.client();
  uint32_t start = RyTool::dateStringToULong(client, u"01.04.2024;10:00:00;");
  uint32_t end = RyTool::dateStringToULong(client, u"10.04.2024;10:00:00;");
  // The start goes down to midnight of 1 April and then two days back; the end goes up to midnight
  // of 11 April and then two days on. Both stay on midnight although the clocks change on 31
  // March.
  ASSERT_TRUE(RyTool::extendByTimeUnits(client, start, end, TimeUnit::day, 2));
  EXPECT_EQ(RyTool::dateULongToString(client, start), u"30.03.2024;00:00:00;");
  EXPECT_EQ(RyTool::dateULongToString(client, end), u"13.04.2024;00:00:00;");

  const auto before = std::pair(start, end);
  // 49711 days are 4295030400 seconds, more than 32 bits hold. The interval must then stay
  // untouched, and addTimeUnits answers 0.
  EXPECT_FALSE(RyTool::extendByTimeUnits(client, start, end, TimeUnit::day, 49711));
  EXPECT_EQ(std::pair(start, end), before);
  EXPECT_EQ(RyTool::addTimeUnits(end, TimeUnit::day, 49711), 0u);
  EXPECT_EQ(RyTool::addTimeUnits(7200, TimeUnit::hour, -1), 3600u);
  EXPECT_EQ(RyTool::getIntermediateDate(1000, 16000, 3, TimeUnit::hour), 3600u);
  EXPECT_EQ(RyTool::getIntermediateDate(1000, 16000, 1, TimeUnit::hour), 1000u);
}

TEST(Tools, SimplifyLayouts) {
  // Brackets go when they hold a single name or the same operator as around them, and stay where
  // operators mix. Text with an unclosed bracket comes back unchanged.
  const std::pair<TextView, TextView> cases[] = {
      {u"(a/b)/c", u"a/b/c"},
      {u"(a-b)/c", u"(a-b)/c"},
      {u"a--(b--c)", u"a--b--c"},
      {u"((a/b))", u"a/b"},
      {u"a / (b)", u"a/b"},
      {u"a/((b/c)-d)", u"a/((b/c)-d)"},
      {u"a-((b-c)/(d))", u"a-((b-c)/d)"},
      {u"a/(b", u"a/(b"},
  };
  for (const auto& [layout, simple] : cases) {
    EXPECT_EQ(toUtf8(RyTool::simplifyLayoutText(layout)), toUtf8(simple));
  }
}

TEST(Tools, TextsAndFonts) {
  EXPECT_EQ(RyTool::quoteString(u"a\\\"b"), u"\"a\\\\\\\"b\"");
  EXPECT_EQ(RyTool::getLanguage(), DateLanguage::english);
  EXPECT_EQ(RyTool::formatNumberForEditing(u"12.5 %", 3, 2), u"12.50 %");
  EXPECT_EQ(RyTool::formatNumberForEditing(u"007d", 2, 0), u"7d");
  EXPECT_EQ(RyTool::formatNumberForEditing(u"many", 2, 0), u"");

  const auto [name, size, style] = RyTool::inquireFontAttributesWithDefaults({}, u"0", u"YC_LEFT");
  EXPECT_EQ(std::tuple(name, size, style), std::tuple(u"Arial", 10, 1));
}

TEST(Tools, RenumberingKeepsReferencesOnTheirElements) {
  KlBAListItemObList list;
  for (const TextView name : {u"Section_2", u"Other", u"Section_1"}) {
    list.AddTail(std::make_unique<KlBAListItemObject>()).setName(name);
  }
  std::vector<Text> references = {u"section_1", u"Section_2", u"Stranger"};
  // Elements are numbered by position, so Section_2, Other and Section_1 become Section_1,
  // Section_2 and Section_3. References must be matched against the old names: replacing them step
  // by step could turn Section_2 into Section_1 and then into Section_3. Case is ignored in the
  // match.
  RyTool::renumberElements(u"Section", list, &references);
  EXPECT_EQ(list.getObjectByIndex(1)->getName(), u"Section_2");
  EXPECT_EQ(references, (std::vector<Text>{u"Section_3", u"Section_1", u"Stranger"}));
}

}  // namespace
}  // namespace app
