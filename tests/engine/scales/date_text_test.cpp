/*
 * Checks how format strings turn a time into text. The fixture fills a table with German words,
 * and write builds a new YcDateFormat for each call and hands it that table, so a test can change
 * an entry and see the effect in its next write. The tests cover words from the table, shortened
 * month names, distances from a reference time, and the time 0.
 */
#include "engine/scales/date_text.h"

#include <gtest/gtest.h>

#include "engine/core/command_system.h"
#include "engine/core/data/data_container.h"

namespace engine {
namespace {

struct DateText : testing::Test {
  DateText() { fillDefaultDateTexts(*table, Language::german); }

  std::string write(std::u16string_view format, Seconds time, Seconds reference = 0) {
    return make<YcDateFormat>(system.get(), format, nullptr)
        ->timeToString(time, table.get(), reference)
        .toUtf8();
  }

  const Ref<YcCmdSystem> system = make<YcCmdSystem>();
  const Ref<YcStoredDC> table = make<YcStoredDC>(system.get());
  const Seconds friday =
      KlBaseSystem::of(system.get()).clock.secondsAt(julianDayFromDate(8, 15, 2014), 14);
};

TEST_F(DateText, TakesItsWordsFromTheTable) {
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"Q", "3"},          {u"TQ", "3. Quartal"}, {u"WW", "33"},   {u"TW WW", "KW 33"},
      {u"DDD", "Fre"},      {u"TD", "Freitag"},    {u"MMM", "Aug"}, {u"TM YYYY", "August 2014"},
      {u"hh Th", "14 Uhr"}, {u"HH TH", "02 pm"},
  };
  for (const auto& [format, text] : cases) EXPECT_EQ(write(format, friday), text);
  // There is no hour 0 here: noon, two hours before friday's 14:00, and midnight both give 12.
  EXPECT_EQ(write(u"HH TH", friday - 2 * 3600), "12 pm");
  EXPECT_EQ(write(u"HH TH", friday - 14 * 3600), "12 am");

  fillDefaultDateTexts(*table, Language::english);
  EXPECT_EQ(write(u"TQ, TW WW", friday), "3rd Quarter, Week 33");
  table->setStringValue(DateTextEntry::quarter(3), u"");
  EXPECT_EQ(write(u"TQ", friday), "3");
}

TEST_F(DateText, TellsMonthsApartThatBeginAlike) {
  const auto shortNames = [this](std::initializer_list<const char16_t*> firstMonths) {
    std::string names;
    // Later months keep the names they had, but the loop below reads back just the months set
    // here.
    for (int month = 0; const char16_t* const name : firstMonths)
      table->setStringValue(DateTextEntry::month(++month), name);
    for (int month = 1; month <= int(firstMonths.size()); ++month) {
      const Seconds time =
          KlBaseSystem::of(system.get()).clock.secondsAt(julianDayFromDate(month, 7, 2027));
      names += (names.empty() ? "" : " ") + write(u"MMM", time);
    }
    return names;
  };
  // Three letters tell mars from mai, but juin and juillet share "jui" and need a fourth.
  EXPECT_EQ(shortNames({u"janvier", u"mars", u"mai", u"juin", u"juillet"}),
            "jan mar mai juin juil");
  // One name begins with the whole of the other, so no shortening tells them apart and three
  // letters remain.
  EXPECT_EQ(shortNames({u"leden", u"červen", u"červenec"}), "led čer čer");
  EXPECT_EQ(shortNames({u"1月", u"10月", u"11月"}), "1月 10月 11月");
}

TEST_F(DateText, WritesTheDistanceFromAReference) {
  for (const auto& [part, divisor] : {std::pair{0, 60}, {1, 60}, {2, 24}}) {
    table->setLongValue(DateTextEntry::divisor(part), divisor);
  }
  // 93784 s are 1 day (86400), 2 hours (7200), 3 minutes (180) and 4 seconds.
  EXPECT_EQ(write(u"X C3 C22:C11:C00", friday - 93784, friday), "- 1 02:03:04");
  EXPECT_EQ(write(u"X|x|C00", friday + 5, friday), "+||05");
  EXPECT_EQ(write(u"X|x|C00", friday, friday), "||00");
  const LocalClock& clock = KlBaseSystem::of(system.get()).clock;
  const Seconds before = clock.secondsAt(julianDayFromDate(3, 28, 2014));
  const Seconds after = clock.secondsAt(julianDayFromDate(4, 1, 2014));
  ASSERT_EQ(after - before, 4 * 86400 - 3600) << "a day of 23 hours lies between";
  // Division would give 3 days and 23 hours, but midnight to midnight counts as whole local days.
  EXPECT_EQ(write(u"X C3 C22", after, before), "+ 4 00");
}

TEST_F(DateText, IsEmptyOnlyWithoutATime) {
  EXPECT_EQ(write(u"YYYY", 0), "");
  EXPECT_EQ(write(u"YYYY", 3596879109), "2014");
}

}  // namespace
}  // namespace engine
