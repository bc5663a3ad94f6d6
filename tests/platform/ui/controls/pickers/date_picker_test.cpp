/*
 * Checks how dates are typed, picked from a calendar and kept within a range. The first test feeds
 * characters straight into a DateEntry; the others work on two pickers in MeetingDialog, one with
 * a date and one with a time alone that may be empty. Their scripted steps run inside run(), or
 * through play() where the dialog is merely shown.
 */
#include "platform/ui/controls/pickers/date_picker.h"

#include <gtest/gtest.h>

#include <random>

#include "platform/ui/controls/dialog.h"
#include "support/controls/gallery.h"
#include "support/controls/script.h"

namespace controls {
namespace {

using namespace std::chrono_literals;
using enum DatePart::Kind;

const DatePart kPoint{literal, u"."}, kBlank{literal, u" "}, kColon{literal, u":"};
const DateFormat kToTheMinute{{day},  kPoint, {month}, kPoint,  {year},
                              kBlank, {hour}, kColon,  {minute}};
const DateFormat kTwelveHours{{hourOfTwelve}, kColon, {minute},   kColon,
                              {second},       kBlank, {halfOfDay}};
const DateTime kStart = Day(2027y / 2 / 15) + 8h + 30min + 45s;

TEST(DateEntry, TakesWhatIsTyped) {
  // Typing into a format without seconds sets them to zero, while typing nothing keeps the 45. A
  // 31 typed while the month is still February has to wait for the month that follows, but 30 with
  // no month after it ends as the 28th. A day 00 or month 13 is not taken, and a year past the
  // range gives its latest date.
  const struct {
    const char* what;
    DateFormat format;
    TextView typed;
    DateTime date;
  } cases[] = {
      {"nothing keeps the seconds", kToTheMinute, u"", kStart},
      {"the 31st before its month", kToTheMinute, u"31.03.2028 09:05",
       Day(2028y / 3 / 31) + 9h + 5min},
      {"single digits", kToTheMinute, u"1.1.28 7:5", Day(2028y / 1 / 1) + 7h + 5min},
      {"beyond the month", kToTheMinute, u"30", Day(2027y / 2 / 28) + 8h + 30min},
      {"no such day or month", kToTheMinute, u"0013", kStart - 45s},
      {"beyond the range", kToTheMinute, u"01019999", Day(2035y / 12 / 31)},
      {"a year of the last century", {{shortYear}}, u"71", Day(1971y / 2 / 15)},
      {"noon", kTwelveHours, u"120000p", Day(2027y / 2 / 15) + 12h},
      {"midnight", kTwelveHours, u"120000a", Day(2027y / 2 / 15)},
      {"nothing to change", {kPoint}, u"12", kStart},
  };
  for (const auto& c : cases) {
    DateEntry entry;
    entry.range = {Day(1970y / 1 / 2), Day(2035y / 12 / 31)};
    entry.setFormat(c.format);
    entry.set(kStart);
    for (const char16_t character : c.typed) entry.type(character);
    EXPECT_EQ(entry.get(), c.date) << c.what;
  }
}

// The pickers are members rather than made in content(), so tests can reach them and their
// calendar. They bind to the two dates, which are therefore declared first.
class MeetingDialog : public Dialog {
 public:
  explicit MeetingDialog(Desktop& desktop) : Dialog(desktop, u"Meeting") {
    start.setFormat(kToTheMinute);
    start.range().latest = Day(2027y / 4 / 20) + 23h;
    lunch.setFormat(kTwelveHours);
    lunch.mayBeEmpty = true;
  }

  std::optional<DateTime> startsAt = kStart, lunchAt = kStart;
  DatePicker start{value(startsAt)}, lunch{value(lunchAt)};

 private:
  Layout content() override { return form({{u"Start:", place(start)}, {u"Lunch:", place(lunch)}}); }
};

struct DatePickers : testing::Test {
  Desktop desktop;
  MeetingDialog dialog{desktop};
  support::Script user{desktop};

  void clickIn(Control& control, std::function<Rect()> part) {
    // Turns a rectangle inside the control into a point on the desktop when the step is played,
    // near its upper right corner.
    user.clickAt([&control, part] {
      const Rect all = control.boundsOnDesktop();
      return Point{all.x + part().right() - 5, all.y + part().y + 5};
    });
  }
};

TEST_F(DatePickers, WorkWithTheMouse) {
  MonthCalendar& calendar = dialog.start.calendar();
  clickIn(dialog.start, [&] { return dialog.start.area(); });
  // From February the third turn has no effect, since the range ends in April. The 21st lies past
  // its last day, the 20th, so that click changes nothing and the calendar stays open for the 2nd.
  for (int turn = 0; turn < 3; ++turn) clickIn(calendar, [&] { return calendar.turnButton(true); });
  user.look([&] { support::writeGalleryPicture(dialog, "date_picker"); });
  for (const int one : {21, 2})
    clickIn(calendar, [&, one] { return calendar.rectOf(Day(2027y / 4 / one)); });
  clickIn(dialog.lunch, [&] { return dialog.lunch.area(); });
  user.click(u"OK");
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.startsAt, Day(2027y / 4 / 2) + 8h + 30min);
  EXPECT_EQ(dialog.lunchAt, kStart + 1h);
  EXPECT_EQ(dialog.lunch.shownText(), u"09:30:45 AM");
}

TEST_F(DatePickers, WorkWithKeys) {
  user.key(Key::f4).key(Key::down).key(Key::escape).key(Key::remove).look([&] {
    EXPECT_EQ(dialog.startsAt, kStart);
  });
  // Page Down and End lead from 15 February to 31 March, and Up then takes the day round to 1
  // within the same month. Later End goes to the minutes, where 5 replaces 30.
  user.key(Key::f4).key(Key::pageDown).key(Key::end).key(Key::enter).key(Key::up);
  user.key(Key::tab).key(Key::remove).key(Key::tab, {.shift = true});
  user.key(Key::end).type(u"5").key(Key::enter);
  EXPECT_TRUE(dialog.run());
  EXPECT_EQ(dialog.startsAt, Day(2027y / 3 / 1) + 8h + 5min);
  EXPECT_EQ(dialog.lunchAt, std::nullopt);
}

TEST_F(DatePickers, KeepToTheirRangeWhateverIsPressed) {
  constexpr Key kKeys[] = {Key::left,   Key::right,    Key::up, Key::down,  Key::home,   Key::end,
                           Key::pageUp, Key::pageDown, Key::f4, Key::space, Key::remove, Key::tab};
  constexpr TextView kCharacters = u"00012345789.ap";
  // A fixed seed makes a failing round repeatable.
  std::mt19937 random(1);
  dialog.show();
  for (int round = 0; round < 1500; ++round) {
    user.key(kKeys[random() % std::size(kKeys)], {.control = random() % 2 == 0});
    user.type(kCharacters.substr(random() % kCharacters.size(), random() % 4)).play();
    // Tab and Space can reach a button that closes the dialog, so it is opened again for the next
    // round.
    if (!dialog.isOpen()) dialog.show();
    ASSERT_GE(dialog.start.getDate(), Day(1y / 1 / 1));
    ASSERT_LE(dialog.start.getDate(), dialog.start.range().latest);
  }
}

}  // namespace
}  // namespace controls
