/*
 * Checks how typed dates are understood in the light of a format. read() takes a text by itself
 * and gives no value if it is incomplete, contradictory or ambiguous. readChange() also takes the
 * present time and fills in from it what the text leaves out. form() tells whether a text is
 * divided like the format. The tests are tables of formats, texts and results, many of them around
 * one day.
 */
#include "app/base/dates/date_reader.h"

#include <gtest/gtest.h>

#include "app/base/dates/date_time.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Time = DateReader::Time;
using Unit = foundation::DateField;

// A Friday, which the cases with weekdays rely on. As 24 can't be a month, mistaking the day for
// the month can't yield a valid date unnoticed.
const Time kEve = std::chrono::local_days(2027y / 12 / 24);

TEST(DateReader, ReadsWhatPeopleWriteOrRefusesIt) {
  // 24:00 on the 23rd is the start of the 24th, but 24:01 is refused. The year 27 becomes 2027 and
  // 60 becomes 1960. "Ju" fits June as well as July and is refused. Under YYYY-MM-DD, 03/04/2027
  // is refused because nothing tells the day from the month. A month with a year gives its first
  // day, whereas a week with a year gives no date.
  const struct {
    TextView format;
    // An empty optional means that the text must be refused, not read as some other date.
    std::vector<std::pair<TextView, std::optional<Time>>> texts;
  } cases[] = {
      {u"DD.MM.YY",
       {{u"24.12.27", kEve},
        {u"24.12.2027", kEve},
        {u" 24/12/27 ", kEve},
        {u"24-12-2027 08:30", kEve + 8h + 30min},
        {u"24.12.2027 8", kEve + 8h},
        {u"2027-12-24", kEve},
        {u"2027-12-24T08:30:15", kEve + 8h + 30min + 15s},
        {u"2027-12-24 08:30:15.000000", kEve + 8h + 30min + 15s},
        {u"2027-12-24-08.30.15", kEve + 8h + 30min + 15s},
        {u"24-DEC-27 08.30.00 PM", kEve + 20h + 30min},
        {u"08.10 24.12.27", {}},
        {u"08.30 14 Dec 27", {}},
        {u"24 Dec-14.05", {}},
        {u"2027-12-24 08:30.5", {}},
        {u"23.12.27 24:00", kEve},
        {u"24. Dezember 27", kEve},
        {u"Dec 24, 2027", kEve},
        {u"24DEC27", kEve},
        {u"241227", kEve},
        {u"\uFF12\uFF14\uFF0E\uFF11\uFF12\uFF0E\uFF12\uFF17", kEve},
        {u"24122027", kEve},
        {u"1.2.60", std::chrono::local_days(1960y / 2 / 1)},
        {u"12/24/2027", {}},
        {u"29.02.2027", {}},
        {u"24.12.2", {}},
        {u"24.12.20277", {}},
        {u"24.12.27d", {}},
        {u"24.12.", {}},
        {u"-24.12.27", {}},
        {u"24.12.-27", {}},
        {u"24.12.27 25:00", {}},
        {u"24.12.27 24:01", {}},
        {u"24.12.27 8:61", {}},
        {u"24. Ju 27", {}},
        {u"24. Dec Nov 27", {}},
        {u"24.12.27 soon", {}},
        {u"2027-W09-1", {}},
        {u"Friday", {}},
        {u"", {}}}},
      {u"DD.MM.YYYY;hh:mm:ss;", {{u"24.12.2027;08:30:00;", kEve + 8h + 30min}}},
      {u"MM/DD/YYYY hh:mm",
       {{u"12/24/2027", kEve}, {u"12.24.27 7:05", kEve + 7h + 5min}, {u"24.12.2027", {}}}},
      {u"YYYY-MM-DD",
       {{u"2027-12-24", kEve},
        {u"20271224", kEve},
        {u"20271224-083000", kEve + 8h + 30min},
        {u"24.12.2027", kEve},
        {u"24.12.27", kEve},
        {u"24 Dec 27", kEve},
        {u"03/04/2027", {}},
        {u"10/3/27", {}}}},
      {u"YY.MM.DD", {{u"27.12.24", kEve}, {u"24.12.2027", kEve}}},
      {u"DDMMYY hhmm", {{u"241227 0830", kEve + 8h + 30min}, {u"2412270830", kEve + 8h + 30min}}},
      {u"HH:mm TH, DD MMM YY", {{u"08:30 pm, 24 Dec 27", kEve + 20h + 30min}}},
      {u"MM/DD",
       {{u"12/24/27", kEve}, {u"12/24/2027", kEve}, {u"24.12.2027", kEve}, {u"24/12/27", {}}}},
      {u"DD.MM. hh:mm",
       {{u"24.12.2027", kEve},
        {u"24.12.2027 08:30", kEve + 8h + 30min},
        {u"24.12.27 08:30", kEve + 8h + 30min},
        {u"24.12.27", kEve},
        {u"24 Dec 27", kEve},
        {u"24/12/2027", kEve}}},
      {u"hh:mm DD MMM", {{u"24 Dec 27", kEve}, {u"8:30 24.12.27", kEve + 8h + 30min}}},
      {u"TD, DD. TM YYYY", {{u"Freitag, 24. Dezember 2027", kEve}, {u"Fri 24.12.2027", kEve}}},
      {u"TL", {{u"Friday, December 24, 2027", kEve}, {u"24.12.2027", kEve}}},
      {u"TW WW: DD.MM.YYYY", {{u"Week 51: 24.12.2027", kEve}, {u"24.12.2027", kEve}}},
      {u"\\u\\m hh.mm \\a\\m DD.MM.JJJJ", {{u"um 08.30 am 24.12.2027", kEve + 8h + 30min}}},
      {u"DD.MM.YYYY/e", {{u"23.12.2027", kEve}, {u"24.12.2027 00:00", kEve}}},
      {u"TM YYYY", {{u"March 2027", std::chrono::local_days(2027y / 3 / 1)}, {u"March", {}}}},
      {u"D-MMM-YY", {{u"24-Dec-27", kEve}, {u"Dec-27", std::chrono::local_days(2027y / 12 / 1)}}},
      {u"WW/YYYY", {{u"51/2027", {}}}},
      {u"TQ YYYY", {{u"2027", {}}}},
  };
  for (const auto& c : cases) {
    // One reader serves all texts of its format, so a refused text must not affect the next one.
    // With /e the day typed is the last one included: 23.12.2027 gives midnight at the start of
    // the 24th, while a written 00:00 is taken as it stands.
    const DateReader reader(c.format);
    for (const auto& [text, date] : c.texts)
      EXPECT_EQ(reader.read(text), date) << toUtf8(text) << " as " << toUtf8(c.format);
  }
}

TEST(DateReader, KnowsTheWordsOfItsUsers) {
  // "mar" begins both mars and mardi, so its place must decide: in "mar 16 mar 27" the first is
  // the weekday and the second the month. 2月 is also the end of 12月 and must not be found inside
  // it.
  const auto words = std::make_shared<const DateWords>(DateWords{{u"mars", Unit::month, 3},
                                                                 {u"juin", Unit::month, 6},
                                                                 {u"juillet", Unit::month, 7},
                                                                 {u"12月", Unit::month, 12},
                                                                 {u"2月", Unit::month, 2},
                                                                 {u"mardi", Unit::day}});
  const DateReader reader(u"DDD DD MMM YY", 1950, words);
  const auto day = [](auto month, unsigned day) {
    return std::chrono::local_days(2027y / month / day);
  };
  const std::pair<TextView, std::optional<Time>> cases[] = {
      {u"mar 16 mar 27", day(3, 16)}, {u"mar 15 juin 27", day(6, 15)}, {u"15 jui 27", {}},
      {u"15 JUIL. 27", day(7, 15)},   {u"2027 12月 24", kEve},
  };
  for (const auto& [text, date] : cases) EXPECT_EQ(reader.read(text), date) << toUtf8(text);

  EXPECT_EQ(reader.readChange(day(7, 15), u"16 jui 27"), day(7, 16)) << "it was July";
  // With March as the present month, nothing decides between juin and juillet.
  EXPECT_EQ(reader.readChange(day(3, 15), u"16 jui 27"), std::nullopt);
}

TEST(DateReader, TellsWhetherATextIsDividedAsItsFormat) {
  // Order and separators count, not the number of digits: 3/5/27 is divided like MM/DD/YYYY,
  // 3.5.27 isn't. The time may be absent or set off by another sign, but a time alone isn't
  // enough.
  const struct {
    TextView format, text;
    bool isDividedLike;
  } cases[] = {
      {u"MM/DD/YYYY", u"3/5/27", true},        {u"MM/DD/YYYY", u"3.5.27", false},
      {u"MM/DD/YYYY", u"2027/3/5", false},     {u"DD MMM YY", u"5 Mar 2027", true},
      {u"hh:mm, DD.MM.YY", u"5.3.2027", true}, {u"DD.MM.YYYY;hh:mm", u"5.3.2027 8:30", true},
      {u"DD.MM.YYYY", u"8:30", false},
  };
  for (const auto& c : cases)
    EXPECT_EQ(DateReader(c.format).form().isDividedLike(c.text), c.isDividedLike) << toUtf8(c.text);
}

TEST(DateReader, KeepsWhatIsNotTypedAnew) {
  // All start from Friday, 24 December 2027, 08:30. A lone 7 changes just the day. Under "DD.MM.
  // hh" the minutes aren't shown: they stay 30 while the hour is still 08, but 09 gives 09:00. A
  // weekday moves within the week from Monday to Sunday, so "Mo" goes back four days and "Sun"
  // goes forward two. "Friday, 25.12.27" passes although the 25th is a Saturday, since Friday is
  // merely left over from the old date; Monday fits neither day and is refused.
  const struct {
    TextView format, text;
    std::optional<Time> date;
  } cases[] = {
      {u"DD.MM.YY hh:mm", u"7", std::chrono::local_days(2027y / 12 / 7) + 8h + 30min},
      {u"DD.MM.YY hh:mm", u"7.4.", std::chrono::local_days(2027y / 4 / 7) + 8h + 30min},
      {u"DD.MM.YY hh:mm", u"9:15", kEve + 9h + 15min},
      {u"YYYY-MM-DD", u"04-07", std::chrono::local_days(2027y / 4 / 7)},
      {u"DD.MM.YY", u"24.12.27 9:00", kEve + 9h},
      {u"hh:mm", u"0915", kEve + 9h + 15min},
      {u"hh:mm", u"25 Dec 09:15", kEve + std::chrono::days(1) + 9h + 15min},
      {u"DD MMM YY", u"31 Nov", {}},
      {u"DD.MM. hh:mm", u"24.12. 08:35", kEve + 8h + 35min},
      // The 24th is a Friday.
      {u"hh:mm YYYY-MM-DD", u"08:35 2027-12-25", kEve + std::chrono::days(1) + 8h + 35min},
      {u"DD.MM. hh", u"25.12. 08", kEve + std::chrono::days(1) + 8h + 30min},
      {u"DD.MM. hh", u"24.12. 09", kEve + 9h},
      {u"DD.MM. hh:mm", u"24.12. 09", kEve + 9h},
      {u"DD MMM hh:mm", u"24 Dec 9", kEve + 9h},
      {u"DD hh.mm", u"24 09.15", kEve + 9h + 15min},
      {u"DD", u"25 14:05", kEve + std::chrono::days(1) + 14h + 5min},
      {u"DDD hh:mm", u"Sun 01:00", kEve + std::chrono::days(2) + 1h},
      {u"DDD hh:mm", u"Mo", kEve - std::chrono::days(4) + 8h + 30min},
      {u"DDD hh:mm", u"T 09:00", {}},
      {u"TD, DD.MM.YY", u"Friday, 25.12.27", kEve + std::chrono::days(1)},
      {u"TD, DD.MM.YY", u"Saturday, 25.12.27", kEve + std::chrono::days(1)},
      {u"TD, DD.MM.YY", u"Monday, 25.12.27", {}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(DateReader(c.format).readChange(kEve + 8h + 30min, c.text), c.date) << toUtf8(c.text);
  // The time kEve shows as the 23rd here, as the end of that day. Typing 20 means the end of the
  // 20th, midnight on the 21st, three days before kEve.
  EXPECT_EQ(DateReader(u"DD.MM./e").readChange(kEve, u"20"), kEve - std::chrono::days(3));
}

}  // namespace
}  // namespace app
