/*
 * Checks a date format in both directions: a time written as text through a pattern, and a text
 * read back into a time. The fixture's base system supplies the clock, the language and the
 * patterns that a format draws on, so a test changes those and builds a new format to see the
 * effect. Times are seconds counted by that clock, and 0 stands for no time. Later tests cover
 * refused formats, archives in both forms, and a derived format that puts its own words into the
 * fields.
 */
#include "foundation/time/date_format.h"

#include <gtest/gtest.h>

#include "foundation/core/code_page.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"
#include "foundation/time/date.h"
#include "foundation/time/time.h"

namespace foundation {
namespace {

// Any other locale would decide what "TS" is, for this whole program.
[[maybe_unused]] const int plainLocale = ::setenv("LC_ALL", "C.UTF-8", 1);

class DateFormat : public testing::Test {
 protected:
  // julianDayFromDate() takes the month first, so day and month swap places here. The result
  // follows the clock's origin at the moment of the call.
  Seconds at(int day, int month, int year, int hour = 0, int minute = 0, int second = 0) const {
    return base_.clock.secondsAt(julianDayFromDate(month, day, year), hour, minute, second);
  }
  // A new format for each call picks up the language set just before. The false makes it good for
  // output only; reading needs true, as in read().
  std::string written(std::u16string_view format, Seconds time) {
    return KlDateFormat(&base_, format, false).formatTime(time).toUtf8();
  }
  Seconds read(std::u16string_view format, std::u16string_view text) {
    return KlDateFormat(&base_, format, true).stringToTime(text);
  }

  Local<KlBaseSystem> base_;
};

TEST_F(DateFormat, WritesTimes) {
  const Seconds christmas = at(24, 12, 2014, 13, 5, 9), march = at(5, 3, 2014, 0, 15);
  const Seconds monday = at(3, 3, 2014, 13), weekOne = at(29, 12, 2014);
  // The number of letters decides: DDDDDDDD is the weekday padded to eight places, while DDD stays
  // as it is. WW turns YYYY into the year of the week, so 29 December 2014 gives 01/2015, unless
  // MM stands there too. At 0:15 hh gives 00 and HH gives 12. Time 0 gives an empty text.
  const struct {
    const char16_t* format;
    Seconds time;
    const char* english;
    const char* german;
  } cases[] = {
      {u"DD.MM.YYYY;hh:mm:ss;", christmas, "24.12.2014;13:05:09;", "24.12.2014;13:05:09;"},
      {u"DDMMMYY", march, "05Mar14", "05Mrz14"},
      {u"YY/MM/DD", march, "14/03/05", "14/03/05"},
      {u"DDD|D|DDDDDDDD", monday, "DDD|D|Monday  ", "DDD|D|Montag  "},
      {u"DDD DD", monday, "DDD 03", "DDD 03"},
      {u"MMMMM|", march, "Mar  |", "Mrz  |"},
      {u"Q W", march, "1 1", "1 1"},
      {u"WW/YYYY", weekOne, "01/2015", "01/2015"},
      {u"WW/YYYY", at(1, 1, 2010), "53/2009", "53/2009"},
      {u"WW/MM/YYYY", weekOne, "01/12/2014", "01/12/2014"},
      {u"hh HH", march, "00 12", "00 12"},
      {u"hh HH", monday, "13 01", "13 01"},
      {u"\\DD \\\\ TM C11", monday, "DM \\ TM C11", "DM \\ TM C11"},
      {u"TL!", christmas, "Wednesday, December 24, 2014!", "Mittwoch, 24. Dezember 2014!"},
      {u"TS TT", christmas, "12/24/2014 13:05:09", "24.12.2014 13:05:09"},
      {u"DD.MM.YYYY", 0, "", ""},
      // Midnight as the end of a day; half an hour later the new one has begun.
      {u"DD.MM.YYYY hh:mm/e", at(1, 1, 2015), "31.12.2014 24:00", "31.12.2014 24:00"},
      {u"DD.MM.YYYY hh:mm/e", at(1, 7, 2015), "30.06.2015 24:00", "30.06.2015 24:00"},
      {u"DD.MM.YYYY hh:mm/e", at(1, 1, 2015, 0, 30), "01.01.2015 00:30", "01.01.2015 00:30"},
  };
  for (const auto& c : cases) {
    const std::string format = toUtf8(c.format);
    base_.setLanguage(1);
    EXPECT_EQ(written(c.format, c.time), c.english) << format;
    base_.setLanguage(2);
    EXPECT_EQ(written(c.format, c.time), c.german) << format;
  }
  // The loop ends with language 2, hence Dez. The new patterns replace the usual ones behind TS
  // and TT; here hh counts to twelve, so 13:05 becomes 01h05, and the quoted h stands for itself.
  base_.setDatePatterns({u"d. MMM yy", u"hh'h'mm tt"});
  EXPECT_EQ(written(u"TS TT", christmas), "24. Dez 14 01h05 TH");
}

TEST_F(DateFormat, ReadsTextsByPlace) {
  // A missing time of day means midnight, but a missing year or an impossible date gives 0.
  // Two-digit years split at 50: 50 is 1950, while 49 is 2049, which lies beyond the 32-bit count
  // and ends up on its last day, 5 February 2037. With /e the result is the start of the next
  // period, so 02.2015 gives 1 March.
  const struct {
    const char16_t* format;
    const char16_t* text;
    Seconds time;
  } cases[] = {
      {u"DD.MM.YYYY;hh:mm:ss;", u"24.12.2014;13:05:09;", 3596879109},
      {u"DD.MM.YYYY;hh:mm:ss;", u"5.3.2014", 3571430400},
      {u"DD.MM.YYYY;hh:mm:ss;", u"5.3.14", 3571430400},
      {u"DD.MM.YYYY;hh:mm:ss;", u"31.04.2014", 0},
      {u"DD.MM.YYYY;hh:mm:ss;", u"24.12", 0},
      {u"DD.MM.YYYY;hh:mm:ss;", u"", 0},
      {u"DDMMMYY", u"05mar14", 3571430400},
      {u"YY/MM/DD", u"49/01/01", at(5, 2, 2037)},
      {u"YY/MM/DD", u"50/01/01", at(1, 1, 1950)},
      {u"HH:mm DD.MM.YY", u"17:30 05.03.14", 3571430400 + 17 * 3600 + 1800},
      // The end of the period that the text names.
      {u"MM.YYYY/e", u"02.2015", at(1, 3, 2015)},
      {u"YYYY/e", u"2014", at(1, 1, 2015)},
      {u"MM.YYYY/e", u"13.2015", 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(read(c.format, c.text), c.time) << toUtf8(c.format) << " of " << toUtf8(c.text);
  }

  // Counted from 1950, the year 2049 fits and is no longer cut to 2037. at() uses the same clock,
  // so both sides move to the new origin together.
  base_.clock.setTimeOrigin(1950);
  EXPECT_EQ(read(u"YY/MM/DD", u"49/01/01"), at(1, 1, 2049));
  EXPECT_EQ(read(u"YY/MM/DD", u"50/01/02"), at(2, 1, 1950));
}

TEST_F(DateFormat, CompletesTextsFromToday) {
  // Midnight may pass while the test runs, so the day that was read has to lie between two
  // readings of today.
  const KlDate before(&base_);
  // The new variable hides the fixture's function of the same name even in its own initializer, so
  // this-> is needed.
  const KlDate read(KlTime(&base_, this->read(u"hh:mm", u"12:00")));
  const KlDate after(&base_);
  EXPECT_TRUE(before <= read && read <= after);
  // The year comes from today, so only the month can be compared with a fixed number.
  const Seconds april = this->read(u"DD.MM", u"01.04");
  EXPECT_EQ(dateFromJulianDay(base_.clock.dayOf(april)).month, 4);
}

TEST_F(DateFormat, ReadsTextsByLetters) {
  base_.setVariableParsing(true);
  // Here the first DD counts and the second is passed over: 05 and not 17. A format without a day
  // gives no time at all.
  const struct {
    const char16_t* format;
    const char16_t* text;
    Seconds time;
  } cases[] = {
      {u"DD.MM.YYYY hh:mm:ss", u"24.12.2014 13:05:09", 3596879109},
      {u"DD.MM.YYYY", u"01.01.1945", at(1, 1, 1945)},
      {u"DD.MM.YY", u"01.01.45", at(5, 2, 2037)},
      {u"DD MMM YYYY DD", u"05 Mar 2014 17", 3571430400},
      {u"MM.YYYY", u"03.2014", 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(read(c.format, c.text), c.time) << toUtf8(c.format) << " of " << toUtf8(c.text);
  }
}

TEST_F(DateFormat, RefusesWhatItCannotDo) {
  // The month name has to fit the language of the base system, which is still the initial one
  // here; the German Mrz is refused.
  EXPECT_EQ(errorOf([&] { read(u"DDMMMYY", u"05Mrz14"); }), 522);
  EXPECT_EQ(errorOf([&] { written(u"YYY", at(1, 1, 2014)); }), 522);
  // An empty text gives 0 with a good format, so the error can only come from the format itself.
  for (const char16_t* format : {u"D.MM.YY", u"DD.M.YY", u"DD.MM.YYY"}) {
    EXPECT_EQ(errorOf([&] { read(format, u""); }), 522) << toUtf8(format);
  }
  const Local<KlDateFormat> outputOnly(&base_, u"DD.MM.YYYY", false);
  EXPECT_EQ(errorOf([&] { outputOnly.constStringToTime(u"01.01.2014"); }), 522);
  EXPECT_EQ(errorOf([&] { outputOnly.variableStringToTime(u"01.01.2014"); }), 522);

  // A format that is refused leaves the old one at work.
  Local<KlDateFormat> format(&base_, u"DD.MM.YYYY", true);
  // setup() has to check the new format before it gives up the old one; otherwise the object would
  // be left half changed and the two checks below would fail.
  EXPECT_EQ(errorOf([&] { format.setup(u"D/M/Y/e", true); }), 522);
  EXPECT_EQ(format.getFormat(), u"DD.MM.YYYY");
  EXPECT_EQ(format.stringToTime(u"05.03.2014"), 3571430400u);
}

TEST_F(DateFormat, ComesBackFromArchives) {
  const Ref<KlDateFormat> format = make<KlDateFormat>(&base_, u"DD.MM.YY", true);
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlDateFormat> loaded = roundTrip(format.get(), form, &base_);
    EXPECT_EQ(loaded->getFormat(), u"DD.MM.YY");
    // Reading works only if the flag for input has come back as well as the pattern.
    EXPECT_EQ(loaded->stringToTime(u"05.03.14"), 3571430400u);
    EXPECT_EQ(loaded->formatTime(3571430400), u"05.03.14");
  }
}

// A date format as archives held it before 2004.
struct OldDateFormat : KlObject {
  // The number under which startLoad() below finds a KlDateFormat in the archive.
  KL_CLASS(1021)
  void fields(Fields& f) override {
    f.archive().writeLong(1);
    f.archive().writeLong(9);
    // Nine characters and the closing zero make ten bytes; the 9 written before is the length
    // without the zero. The byte 0xFC is ü in the Western Windows code page and is no valid UTF-8.
    f.archive().writeChars({"DD.MM.YY\xFC", 10});
  }
};

TEST_F(DateFormat, IsReadFromOldArchives) {
  const ScratchFolder folder;
  const KlString name((folder / "old").c_str());
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const auto archiver = makeArchiver(form, &base_);
    // The date has to be set before the store is opened, so that the archive passes for one
    // written before 2004 and is loaded by the old layout.
    archiver->setVersionDate("31.12.2003\n");
    archiver->openStore(name);
    archiver->startStore(make<OldDateFormat>().get());
    archiver->finishStore();
    archiver->openLoad(name);
    EXPECT_EQ(archiver->startLoad<KlDateFormat>()->formatTime(3571430400), u"05.03.14ü");
  }
}

// Writes what the engine's formats do: words of its own, signs and counters.
struct WordyFormat : KlDateFormat {
  using KlDateFormat::KlDateFormat;
  std::u16string words;
  KlString formatTime(Seconds time) const override {
    FlowingText text = beginFlowingText(time, true);
    // Each round stops at the next field and leaves its text to the caller; the loop ends when no
    // field is left. Plain text between the fields gets into the result without help, as "no
    // field" shows.
    while (const auto field = getTokenKind(text)) {
      appendTokenText(text, *field == DateField::quarter ? u"3rd Quarter"
                            : *field == DateField::month ? words
                            : *field == DateField::sign  ? u"+"
                                                         : u"");
    }
    return KlString(text.text);
  }
};

TEST_F(DateFormat, LeavesFieldsToDerivedFormats) {
  // A word is cut to the number of letters, so MMMM makes Harv of Harvest, while TM takes it
  // whole. For an empty word the format falls back on its own name, Aug or Tu, but a counter such
  // as C1 stays empty.
  const struct {
    const char16_t* format;
    const char16_t* monthWord;
    const char* text;
  } cases[] = {
      {u"<TQ, MMM DD>", u"August", "<3rd Quarter, Aug 05>"},
      {u"TM YYYY", u"Harvest", "Harvest 2014"},
      {u"MMMM TD", u"Harvest", "Harv Tu"},
      {u"MMM", u"", "Aug"},
      {u"X hh:mm C1", u"", "+ 24:00 "},
      {u"no field", u"", "no field"},
  };
  for (const auto& c : cases) {
    // With /e the midnight that begins 6 August is written as 24:00 of 5 August, a Tuesday, which
    // explains 05 and Tu in the expected texts.
    Local<WordyFormat> format(&base_, std::u16string(c.format) + u"/e", false);
    format.words = c.monthWord;
    EXPECT_EQ(format.formatTime(at(6, 8, 2014)).toUtf8(), c.text) << toUtf8(c.format);
  }
}

}  // namespace
}  // namespace foundation
