/*
 * Checks dates and the formats that describe them. KlBADateTime reads, writes and converts
 * strictly by a format; a reading error has a number and may still leave usable fields, which is
 * why convertDateString accepts some dates that parseDateString faults. Other tests convert to and
 * from day counts, and judge, adapt or guess formats. Expected times are local and mostly built
 * with at().
 */
#include "app/base/dates/date_time.h"

#include <gtest/gtest.h>

#include <cmath>

#include "app/base/dates/date_format.h"
#include "app/base/dates/guessed_format.h"
#include "app/base/dates/ole_date.h"

namespace app {
namespace {

using namespace std::chrono_literals;

constexpr TextView kStored = u"DD.MM.YYYY;hh:mm:ss;";

std::chrono::local_seconds at(int year, unsigned month, unsigned day) {
  return std::chrono::local_days(std::chrono::year(year) / month / day);
}

TEST(DateTime, ReadsDatesAndNamesTheirFaults) {
  constexpr int kNone = -1;
  const struct {
    TextView text;
    TextView format;
    // A two-digit year falls into the hundred years from the base year: with 1950, 60 is 1960 and
    // 30 is 2030; with 2010, 05 is 2105. With kNone, 40 becomes 1940 and is faulted.
    int baseYear;
    // What is absent has its own number: "01" lacks month and year and gives 21, "01.02" lacks
    // only the year and gives 20. Surplus text gives 40, even under an empty format.
    int error;
    int year;  // where it matters
  } cases[] = {
      {u"05.03.24", u"DD.MM.YY", kNone, 0, 2024},
      {u"05.03.40", u"DD.MM.YY", kNone, 2, 1940},
      {u"05.03.60", u"DD.MM.YY", 1950, 0, 1960},
      {u"05.03.30", u"DD.MM.YY", 1950, 0, 2030},
      {u"05.03.24", u"DD.MM.YY", 2000, 0, 2024},
      {u"05.03.05", u"DD.MM.YY", 2010, 0, 2105},
      {u"05.03.24", u"DD.MM.YY", 1900, 0, 1924},
      {u"5.3.2024", u"DD.MM.YYYY", kNone, 0, 2024},
      {u"050324", u"DDMMYY", kNone, 0, 2024},
      {u"15mar24", u"DDMMMYY", kNone, 0, 2024},
      {u"15XYZ24", u"DDMMMYY", kNone, 31, 0},
      {u"MAR05'24", u"MMMDD'YY", kNone, 0, 2024},
      {u"31.04.2024", u"DD.MM.YYYY", kNone, 6, 0},
      {u"29.02.1900", u"DD.MM.YYYY", 1900, 6, 0},
      {u"01.13.2024", u"DD.MM.YYYY", kNone, 4, 0},
      {u"01.01.2036", u"DD.MM.YYYY", kNone, 3, 0},
      {u"01.02.2024 x", u"DD.MM.YYYY", kNone, 40, 0},
      {u"01-02-2024", u"DD.MM.YYYY", kNone, 30, 0},
      {u"99999.02.2024", u"DD.MM.YYYY", kNone, 30, 0},
      {u"10:30", u"hh:mm", kNone, 2, 1899},
      {u"10:30", u"hh:mm", 1900, 0, 1899},
      {u"01.02.2024 24:00", u"DD.MM.YYYY hh:mm", kNone, 8, 0},
      {u"01.02.2024 103099", u"DD.MM.YYYY hhmmss", kNone, 12, 0},
      {u"01.02.03", u"DD.MM.DD", kNone, 50, 0},
      {u"01", u"DD.MM.YY", kNone, 21, 0},
      {u"01.02", u"DD.MM.YY", kNone, 20, 0},
      {u"2024", u"YYYY", kNone, 22, 0},
      {u"2024", u"", kNone, 40, 0},
  };
  for (const auto& c : cases) {
    KlBADateTime date(c.baseYear);
    EXPECT_EQ(static_cast<int>(date.parseDateString(c.text, c.format)), c.error) << toUtf8(c.text);
    // tm_year counts from 1900; a year of 0 in the table skips the comparison.
    EXPECT_TRUE(c.year == 0 || date.fields().tm_year + 1900 == c.year) << toUtf8(c.text);
  }
}

TEST(DateTime, WritesDates) {
  KlBADateTime date;
  date.setLocalTime(at(2024, 3, 5) + 9h + 7min + 3s);
  const struct {
    TextView format;
    TextView text;
    // The expected result of formatDateString, which isn't about success: DD alone writes its text
    // and still gives false, and so does TL, though it shows a whole date.
    bool whole;
  } cases[] = {
      {kStored, u"05.03.2024;09:07:03;", true},
      {u"D. MMM YY", u"5. Mar 24", true},
      {u"\\D\\D DD", u"DD 05", false},
      {u"DD/DD", u"05/DD", false},
      {u"Y TX TS TT", u"124 TX 03/05/24 09:07:03", false},
      {u"TL", u"Tuesday, 05 March 2024", false},
  };
  // A fixed locale keeps month names and the forms of TS and TL the same on every machine. The
  // checks below don't leave the loop on failure, so the locale is freed after it.
  const locale_t plain = ::newlocale(LC_ALL_MASK, "C", nullptr);
  for (const auto& c : cases) {
    Text text;
    EXPECT_EQ(date.formatDateString(text, c.format, plain), c.whole);
    EXPECT_EQ(text, c.text);
  }
  ::freelocale(plain);
}

TEST(DateTime, ConvertsAllButUnreadableDates) {
  // An impossible day such as 31.04. is carried over and surplus text is dropped, but day 32,
  // month 00 or a missing year gives no result.
  const struct {
    TextView text;
    TextView format;
    TextView stored;
  } cases[] = {
      {u"10:30", u"hh:mm", u"30.12.1899;10:30:00;"},
      {u"31.04.2024", u"DD.MM.YYYY", u"31.04.2024;00:00:00;"},
      {u"01.01.1950 x", u"DD.MM.YYYY", u"01.01.1950;00:00:00;"},
      {u"05.03.2024;24:00:00;", kStored, u"05.03.2024;24:00:00;"},
      {u"garbage", u"DD.MM.YYYY", u""},
      {u"05.03", u"DD.MM.YYYY", u""},
      {u"05.03.x", u"DD.MM.YYYY", u""},
      {u"32.03.2024", u"DD.MM.YYYY", u""},
      {u"05.00.2024", u"DD.MM.YYYY", u""},
  };
  for (const auto& c : cases) {
    // Filled beforehand, so that a failed conversion must be seen to empty it.
    Text stored = u"before";
    EXPECT_EQ(KlBADateTime::convertDateString(stored, kStored, c.text, c.format),
              !c.stored.empty());
    EXPECT_EQ(stored, c.stored) << toUtf8(c.text);
  }
  Text unchanged;
  // With an empty target format the text passes through unread, even without a year.
  EXPECT_TRUE(KlBADateTime::convertDateString(unchanged, u"", u"1.2.", u"DD.MM."));
  EXPECT_EQ(unchanged, u"1.2.");
}

TEST(DateTime, CountsYearsAndDays) {
  KlBADateTime date(u"29.02.2024", u"DD.MM.YYYY");
  // 31 days of January and 29 of February.
  EXPECT_EQ(date.getDayOfYear(), 60);
  // 2025 has no 29 February, so the day moves back to the 28th instead of on to March.
  date.addYears(1);
  EXPECT_EQ(date.getLocalTime(), at(2025, 2, 28));
  EXPECT_EQ(KlBADateTime().getLocalTime(), std::nullopt);
}

TEST(DateTime, TellsTheTimeToTheSecond) {
  // The largest unit comes first and all have fixed widths, so comparing the texts compares the
  // times. Taking one before and one after leaves room for the clock to tick.
  const Text before = KlBADateTime::getTimenowString(u"YYYY-MM-DD hh:mm:ss");
  KlBADateTime now;
  now.setToNow();
  Text text;
  now.formatDateString(text, u"YYYY-MM-DD hh:mm:ss");
  const Text after = KlBADateTime::getTimenowString(u"YYYY-MM-DD hh:mm:ss");
  EXPECT_LE(before, text);
  EXPECT_LE(text, after);
  EXPECT_EQ(KlBADateTime::getDatenowString(u"hh:mm:ss"), u"00:00:00");
}

TEST(OleDate, CountsDaysFrom1899) {
  // The whole part counts days from 30 December 1899 and the fraction runs forward even in
  // negative dates: -1.75 is one day back, then 18 hours on.
  const struct {
    double date;
    std::chrono::local_seconds time;
  } cases[] = {
      {0, at(1899, 12, 30)},
      {45356.25, at(2024, 3, 5) + 6h},
      {-1.75, at(1899, 12, 29) + 18h},
      {-657434, at(100, 1, 1)},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(fromOleDate(c.date), c.time);
    EXPECT_EQ(toOleDate(c.time), c.date);
  }
  // Dates out of range and NaN give no value.
  EXPECT_EQ(fromOleDate(1e9), std::nullopt);
  EXPECT_EQ(fromOleDate(std::nan("")), std::nullopt);
}

TEST(DateFormat, ChecksWhatUsersType) {
  using Mode = KlBATool::KlBACheckDateFormatEnum;
  const struct {
    TextView format;
    // A whole date needs day, month and year, while any part is content with one. The modes in
    // words also refuse TL. Letters that look like misplaced date parts, as in yyyy-MM-dd, fail in
    // all four, while ordinary words such as "added" pass.
    bool wholeDate, wholeDateInWords, anyPart, anyPartInWords;
  } cases[] = {
      {u"DD.MM.YYYY", true, true, true, true},
      {u"DD.MM", false, false, true, true},
      {u"YYY", false, false, false, false},
      {u"DDDD", false, false, false, false},
      {u"T", false, false, false, false},
      {u"hhh", false, false, false, false},
      {u"TS", true, true, true, true},
      {u"TL", true, false, true, false},
      {u"TW WW", false, false, true, true},
      {u"C1 \\DDDD", false, false, true, true},
      {u"C", false, false, false, false},
      {u"", false, false, false, false},
      {u"TD, DD. TM YYYY", true, true, true, true},
      // As other systems write them. It would show "yyyy-03-dd", or the minutes as the month.
      {u"yyyy-MM-dd", false, false, false, false},
      {u"ddMMYY", false, false, false, false},
      {u"DD.mm.YYYY", false, false, false, false},
      {u"yyyy年MM月DD日", false, false, false, false},
      {u"DD.MM.yyyyг.", false, false, false, false},
      {u"DD.MM.JJJJ", false, false, false, false},
      {u"ДД.MM.YYYY", false, false, false, false},
      {u"TT.MM.YYYY", false, false, false, false},
      {u"DD.MM.YYYY TT", true, true, true, true},
      {u"TD, TM TT", false, false, true, true},
      {u"II / DD.MM.YYYY", true, true, true, true},
      {u"MMM YYYY, Россия", false, false, true, true},
      {u"added DD.MM.YYYY hh:mm", true, true, true, true},
      {u"född DD.MM.YYYY", true, true, true, true},
      {u"\\syy\\skuu YYYY", false, false, true, true},
      {u"YYYY. aa\\sta", false, false, true, true},
      {u"\\d\\d mm", false, false, true, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(KlBATool::checkDateFormat(c.format, Mode::wholeDate), c.wholeDate);
    EXPECT_EQ(KlBATool::checkDateFormat(c.format, Mode::wholeDateInWords), c.wholeDateInWords);
    EXPECT_EQ(KlBATool::checkDateFormat(c.format, Mode::anyPart), c.anyPart) << toUtf8(c.format);
    EXPECT_EQ(KlBATool::checkDateFormat(c.format, Mode::anyPartInWords), c.anyPartInWords);
  }
}

TEST(DateFormat, WordsOfDurationsArePlain) {
  // Letters of words get a backslash so that they aren't taken for parts of a date. An escaped \h
  // stays as it is, and hh:mm remains a time.
  const std::pair<TextView, TextView> cases[] = {
      {u"C3 days C2 \\h", u"C3 \\d\\a\\y\\s C2 \\h"},
      {u"XC3 d hh:mm", u"XC3 \\d hh:mm"},
      {u"C33min", u"C33\\m\\i\\n"},
  };
  for (const auto& [format, plain] : cases)
    EXPECT_EQ(KlBATool::withPlainWords(format), plain) << toUtf8(format);
}

TEST(DateFormat, IsGuessedFromAText) {
  // The hint tells which part comes first: 01-02-2024 gives MM-DD-YYYY with M. Without a hint, or
  // with single digits as in 1.2.24, nothing is guessed.
  const struct {
    TextView text;
    TextView hint;
    TextView format;
  } cases[] = {
      {u" 01.02.2024 ", u"DD", u"DD.MM.YYYY"},
      {u"01.02.24 10:30", u"D", u"DD.MM.YY hh:mm"},
      {u"010224", u"D", u"DDMMYY"},
      {u"01-02-2024", u"M", u"MM-DD-YYYY"},
      {u"1.2.24", u"D", u""},
      {u"01.02.2024", u"", u""},
  };
  for (const auto& c : cases) EXPECT_EQ(KlBATool::guessDateFormat(c.text, c.hint), c.format);
}

}  // namespace
}  // namespace app
