#include "foundation/time/base_system.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>

#include "foundation/core/boxes.h"
#include "foundation/core/code_page.h"
#include "foundation/time/date.h"
#include "foundation/time/date_format.h"
#include "foundation/time/number_format.h"
#include "foundation/time/time.h"
#include "scratch_folder.h"

namespace foundation {
namespace {

std::string reported;

std::int32_t remember(std::int32_t code, char16_t* text) {
  reported = toUtf8(text);
  text[255] = u'!';  // it may write into all of the buffer
  return code + 1;
}

TEST(KlBaseSystem, ReportsErrors) {
  Local<KlBaseSystem> base;
  const KlInteger origin;
  EXPECT_EQ(base.reportError(3, KlError(1050, &origin, "no file")), 1050);

  base.setErrorCallback(remember);
  EXPECT_EQ(base.reportError(3, KlError(1050, &origin, "no file")), 1051);
  EXPECT_EQ(reported, "Class 12: no file (Client #3)");

  reported.clear();
  base.reportAllErrors = false;
  EXPECT_EQ(base.reportError(3, KlError(1050, "no file")), 1050);
  EXPECT_EQ(reported, "");
  EXPECT_EQ(base.reportError(3, KlError(604, "no memory")), 605);
  EXPECT_EQ(reported, "Class 109: no memory (Client #3)");
}

TEST(KlBaseSystem, TakesTheTimeZoneOfTheMachineOnce) {
  const ScratchFolder folder;
  folder.write("zone", "TZif2 and bytes\n\nCET-1CEST,M4.5.0,M10.5.0/3\n");
  const char* const variable = std::getenv("TZ");
  const std::string before = variable ? variable : "";
  ::setenv("TZ", (folder / "zone").c_str(), 1);

  Local<KlBaseSystem> base;
  base.setUseSystemTimeZone(true);
  EXPECT_EQ(base.clock.daylightStart().month, 4);
  base.clock.daylightBias = -30;
  base.setUseSystemTimeZone(true);
  EXPECT_EQ(base.clock.daylightBias, -30);
  base.setUseSystemTimeZone(false);
  base.setUseSystemTimeZone(true);
  EXPECT_EQ(base.clock.daylightBias, -60);

  variable ? ::setenv("TZ", before.c_str(), 1) : ::unsetenv("TZ");
}

TEST(KlBaseSystem, SharesDateFormats) {
  Local<KlBaseSystem> base;
  EXPECT_EQ(base.getDateFormatText(), u"DD.MM.YYYY;hh:mm:ss;");
  base.setDateFormatMode(2);
  EXPECT_EQ(base.getDateFormatText(), u"DDMMMYY");
  const KlDateFormat* first = base.getDateFormat();
  base.setDateFormatMode(3);
  EXPECT_EQ(base.getDateFormatText(), u"YY/MM/DD");

  // German from now on, also for formats that were made before.
  base.setStandardDateFormat(u"TS");
  base.setLanguage(2);
  EXPECT_EQ(base.getStandardDateFormat()->timeToString(3571430400), u"05.03.2014");
  base.setDateFormat(u"DDMMMYY");
  EXPECT_EQ(base.getDateFormat(), first);
  EXPECT_EQ(KlTime(&base, u"05Mrz14").value(), 3571430400u);
  EXPECT_EQ(base.findFormat(KlDateFormat::classId, u"DDMMMYY", false), nullptr);
  EXPECT_EQ(base.findFormat(KlDateFormat::classId, u"DDMMMYY", true), first);

  EXPECT_THROW(base.setLanguage(3), KlError);
  EXPECT_EQ(base.language(), Language::german);
  EXPECT_NO_THROW(base.setDateFormat(u"YYYY"));
}

TEST(KlBaseSystem, CountsCommandsUntilStopped) {
  Local<KlBaseSystem> base;
  base.countCommand();
  EXPECT_EQ(base.commandCount, 1);
  base.commandCount = INT32_MAX;
  base.countCommand();
  EXPECT_EQ(base.commandCount, 0);
  base.commandCount = -1;
  base.countCommand();
  EXPECT_EQ(base.commandCount, -1);
}

TEST(KlTime, IsAnObjectOfItsClient) {
  Local<KlBaseSystem> base;
  const KlDate date(&base, 24, u"Dezember", 2014);
  KlTime time(date, 13, 5, 9);
  EXPECT_EQ(time.value(), 3596879109u);
  EXPECT_EQ(KlDate(time), date);
  EXPECT_EQ(KlDate(&base, 358, 2014), date);
  EXPECT_EQ(date.getOwnDayName(), u"Wednesday");
  time.advanceToNext5Minutes();
  EXPECT_EQ(time.value(), KlTime(date, 13, 10, 0).value());
  time.advanceToNextHour();
  time.advanceToNextHour();
  EXPECT_EQ(time.value(), KlTime(date, 15, 0, 0).value());

  const KlTime late(&base, 4000000000), early(&base, 5);
  EXPECT_EQ(late.compare(&early), 1);
  EXPECT_TRUE(late.minus(3999999995).isEqual(&early));
  EXPECT_FALSE(early.isEqual(&date));
  std::ostringstream out;
  late.printOn(out);
  EXPECT_EQ(out.str(), "4000000000");

  EXPECT_EQ(KlTime(nullptr).value(), 0u);
  EXPECT_THROW(early.plus(1).plus(2).compare(nullptr), KlError);
  EXPECT_THROW(KlTime(nullptr, 7).getHour(), KlError);
}

TEST(KlTime, ReadsTheClockOfTheMachine) {
  Local<KlBaseSystem> base;
  base.clock.daylightSaving = false;  // no hour is skipped
  const KlTime first(&base);
  EXPECT_GT(first, KlTime(KlDate(&base, 1, 1, 2024), 0, 0, 0));
  EXPECT_LE(KlDate(first), KlDate(&base));
}

}  // namespace
}  // namespace foundation
