/*
 * Types dates into dialogs and checks what is shown and stored. The first three tests queue their
 * steps, including looks at the grid, and then open the dialog, which plays them. The last test
 * needs no dialog: it gives texts straight to the reader of typed dates, along with the date that
 * stood there before, and compares the results with a table. That former date supplies what a text
 * leaves out, such as the year, the day or the time.
 */
#include <gtest/gtest.h>

#include "app/settings/date_texts.h"
#include "control/dialogs/dialog_host.h"
#include "support/control/plans.h"
#include "support/controls/script.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace std::chrono;
using namespace support;
using controls::Key;

// Formats a date independently of the code under test. The date's count is taken as seconds, and
// gmtime_r keeps the time zone of the machine out of it. Names of months and weekdays come from
// the C locale unless the program sets another. A text that did not fit the buffer would come back
// empty.
std::string written(DateTime date, const char* pattern) {
  const std::time_t seconds = date.time_since_epoch().count();
  std::tm fields{};
  gmtime_r(&seconds, &fields);
  char text[100];
  return {text, std::strftime(text, sizeof text, pattern, &fields)};
}

YcConfigurationStorage withDates(const std::string& format) {
  return testLookWith("[Settings]\nDateOutputFormat=" + format +
                      "\n[RylixSettings]\nDateInputFormat=" + format);
}

// A dialog with a cell for a date, under this heading.
struct Place {
  const char* name;
  controls::TextView heading;
  int row;
  // Runs last for each place, because it shows the dialog and plays the steps queued until then.
  std::function<void(YcGantt&)> open;
  controls::TextView innerDialog = {};  // the button that leads on to the one with the cell
};

const Place kPlaces[] = {
    {"a record", u"Values", kEnd, [](YcGantt& chart) { chart.EditNode(chart.NodeByID("2")); }},
    {"a date line", u"Date", 0,
     [](YcGantt& chart) {
       chart.DateLineCollection().FirstDateLine().SetAlwaysAtCurrentDate(false);
       chart.DateLineCollection().AdminElements();
     }},
    {"a holiday", u"Start", 0,
     [](YcGantt& chart) {
       // Gives the list a calendar with one interval, so that row 0 of the inner dialog has a
       // start to type over.
       chart.CalendarCollection().Add("Site").IntervalCollection().Add("May");
       chart.CalendarCollection().AdminElements();
     },
     u"Edit calendar"},
};

// In each format that a chart may show, a date is stored as it was typed, however people write it.
TEST(TypedDates, AreStoredAsTheyWereTyped) {
  const std::pair<const char*, std::string> formats[] = {
      {"DD.MM.YY", "%d.%m.%y"},         {"DD.MM.YYYY", "%d.%m.%Y"},
      {"MM/DD/YY", "%m/%d/%y"},         {"MM/DD/YYYY", "%m/%d/%Y"},
      {"YYYY-MM-DD", "%Y-%m-%d"},       {"YY.MM.DD", "%y.%m.%d"},
      {"DD/MMM/YYYY", "%d/%b/%Y"},      {"DD MMM YY", "%d %b %y"},
      {"MMM DD, YYYY", "%b %d, %Y"},    {"TD, DD MMM YYYY", "%A, %d %b %Y"},
      {"DDD DD-MMM-YY", "%a %d-%b-%y"}, {"DD.MM.YY hh:mm", "%d.%m.%y %H:%M"},
      {"DD. TM YYYY", "%d. %B %Y"},
  };
  for (const auto& [format, pattern] : formats) {
    // The format itself with a four-digit year: %d.%m.%y becomes %d.%m.%Y, and a pattern that has
    // %Y already stays the same.
    std::string longYear = pattern;
    std::ranges::replace(longYear, 'y', 'Y');
    const std::string ways[] = {pattern, longYear, "%Y-%m-%d", "%d %B %Y"};
    for (const Place& place : kPlaces) {
      SCOPED_TRACE(std::string(place.name) + " shows " + format);
      YcGantt chart = smallPlan(withDates(format));
      controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
      Script user(desktop);
      const LatePoint cell = cellUnder(desktop, place.heading, place.row);
      if (!place.innerDialog.empty()) user.cell(1, 1).click(place.innerDialog);
      // Ten days, 35 apart, so that both the day of the month and the month change: 2 March, 6
      // April and so on until 11 January of the next year.
      for (int day = 2; day <= 320; day += 35) {
        for (const std::string& way : ways) {
          const std::string text = written(march(day), way.c_str());
          user.clickAt(cell).key(controls::keyOf('A'), {.control = true});
          // The text and the day are captured by value, since their variables are gone when the
          // step is played. The pattern and the desktop are captured by reference and live until
          // the dialog has closed.
          user.type(app::fromUtf8(text)).key(Key::enter).look([&, text, day] {
            desktop.update();
            const ui::KlBAGridCtrl& grid = findGrid(desktop);
            // Whatever way was typed, the cell has to show the chart's own format: 2027-03-02
            // comes back as 02.03.27 under DD.MM.YY.
            EXPECT_EQ(app::toUtf8(grid.getText(grid.getCurrentCell())),
                      written(march(day), pattern.c_str()))
                << text;
          });
        }
      }
      if (!place.innerDialog.empty()) user.click(u"OK");
      user.click(u"OK");
      place.open(chart);
    }
  }
}

TEST(TypedDates, AreShownInARecordAsInTheChart) {
  // The first two formats name no year and are still used as they are; the third is replaced by a
  // full date.
  for (const auto& [format, shown] : {std::pair{"DD MMM hh:mm", "20 Mar 00:00"},
                                      {"DDD hh:mm", "Sat 00:00"},
                                      {"TW WW", "20.03.2027"}}) {
    YcGantt chart = smallPlan(withDates(format));
    controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
    Script user(desktop);
    user.look([&desktop, shown = shown] {
      desktop.update();
      EXPECT_EQ(app::toUtf8(findGrid(desktop).getText({1, kEnd})), shown);
    });
    user.click(u"OK");
    chart.EditNode(chart.NodeByID("2"));
  }
}

// The format has none.
TEST(TypedDates, HaveTheirTimeOfDayInARecord) {
  YcGantt chart = smallPlan(withDates("DD MMM YY"));
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script user(desktop);
  const LatePoint cell = cellUnder(desktop, u"Values", kEnd);
  // Each entry starts from the result of the one before. A time alone keeps the day, so 06:30:15
  // stays on 25 March; a day alone keeps the time, so 24 March still has 06:30:15. Typing 0:00
  // clears it, and midnight is not shown.
  for (const auto& [typed, shown] : {std::pair{u"14:00", "20 Mar 27 14:00"},
                                     {u"25 Mar 27 14:00", "25 Mar 27 14:00"},
                                     {u"06:30:15", "25 Mar 27 06:30:15"},
                                     {u"24 Mar 27", "24 Mar 27 06:30:15"},
                                     {u"24 Mar 27 0:00", "24 Mar 27"},
                                     {u"24 Mar 27 7:45", "24 Mar 27 07:45"}}) {
    user.clickAt(cell).key(controls::keyOf('A'), {.control = true});
    user.type(typed).key(Key::enter).look([&desktop, shown] {
      desktop.update();
      const ui::KlBAGridCtrl& grid = findGrid(desktop);
      EXPECT_EQ(app::toUtf8(grid.getText(grid.getCurrentCell())), shown);
    });
  }
  user.click(u"OK");
  chart.EditNode(chart.NodeByID("2"));
  EXPECT_EQ(chart.NodeByID("2").DataField(kEnd), FieldValue(march(24) + 7h + 45min));
}

// Over a date that a place shows in this format, and whose field has the other one. Nothing where a
// text could mean two dates.
TEST(TypedDates, AreTheOnesThatPeopleMean) {
  using enum YcTextEntryIndex;
  // With /e a date is shown as the last day of a period, so 20.5. typed there is stored as 21 May
  // 00:00. Only the shown format counts: the same suffix on the field leaves 20 May as it is.
  constexpr app::TextView kPoints = u"DD.MM.YYYY", kLastDay = u"DD.MM.YYYY/e";
  struct Typed {
    // The format that the place shows, that of the field behind it, the date there before, the
    // text typed over it and the date expected. An empty expectation means that the text has to be
    // refused. For example 20.3. over 4 March 08:00, shown as hh:mm, keeps the time and gives 20
    // March 08:00, but 22/03 is refused.
    app::TextView shownAs, ofField, former, text, meant;
  };
  // Grouped by chart, because the words for months and weekdays belong to one. They decide what a
  // short text means: where March is marzo and Tuesday martes, mar 08:30 is a Tuesday, while 03
  // mar 27 is 3 March.
  const struct {
    // The numbers in the names of the entries start from 0, so ycTXERibMon2 is March and
    // ycTXERibDay0 Monday.
    std::vector<std::pair<YcTextEntryIndex, const char*>> words;
    // A missing year is not simply the former one: over 31 December 2027 20:00, 01 Jan 00:30 means
    // 2028. A weekday decides too: over 1 January 2027, Thu 31 Dec means 2026, while 31 Dec
    // without it stays in 2027.
    std::vector<Typed> dates;
  } charts[] = {
      {{},
       {// The time of day.
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"20.10", u"2027-03-04 20:10"},
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"20", u"2027-03-04 20:00"},
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"20.3.", u"2027-03-20 08:00"},
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"20.3. 15:00", u"2027-03-20 15:00"},
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"22/03", u""},
        {u"hh:mm", u"YYYY-MM-DD", u"2027-03-04 08:00", u"9-30", u""},
        {u"hh:mm", u"YYYY-MM-DD", u"2027-03-04 08:00", u"2027-09-30", u"2027-09-30 08:00"},
        {u"hh:mm", kPoints, u"2027-03-04 08:00", u"3 Apr 27", u"2027-04-03 08:00"},
        {u"DD hh:mm", kPoints, u"2027-03-04 08:00", u"5.4.27", u"2027-04-05 08:00"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"20.3.2027", u"2027-03-20 19:00"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"14 Uhr", u"2027-03-04 14:00"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"14 Uhr 30", u"2027-03-04 14:30"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"14 Uhr 06.04.", u"2027-04-06 14:00"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"2.30 pm", u"2027-03-04 14:30"},
        {u"DD MMM hh:mm", kPoints, u"2027-03-04 19:00", u"24 Dec 09", u""},
        {u"DD MMM YY", kPoints, u"2027-03-04 00:00", u"8.6. 14 Uhr", u"2027-06-08 14:00"},
        {u"DD MMM YY", kPoints, u"2027-03-04 00:00", u"8.6. 14 Uhr 30", u"2027-06-08 14:30"},
        {u"DD MMM YY", kPoints, u"2027-03-04 00:00", u"Week 24", u""},
        {u"DD.MM.YY hh:mm", kPoints, u"2027-03-04 19:00", u"8.6. 14.15", u"2027-06-08 14:15"},
        {u"DD.MM.YY hh:mm", kPoints, u"2027-03-04 19:00", u"8.6. 09", u"2027-06-08 09:00"},
        {u"mm:ss", kPoints, u"2027-03-04 14:39", u"39:06", u"2027-03-04 14:39:06"},
        // The order of day and month.
        {u"YYYY-MM-DD", kPoints, u"2027-03-04 00:00", u"4.5.", u"2027-05-04 00:00"},
        {u"YYYY-MM-DD", u"DD-MM-YYYY", u"2027-03-04 00:00", u"05-04", u"2027-05-04 00:00"},
        {u"YYYY.MM.DD.", kPoints, u"2027-03-04 00:00", u"4.5.", u"2027-04-05 00:00"},
        {u"YYYY/MM/DD", u"YYYY-MM-DD", u"2027-03-04 00:00", u"4.5.", u"2027-04-05 00:00"},
        {u"MM/DD/YYYY", u"YYYY-MM-DD", u"2027-03-04 00:00", u"8.10", u"2027-08-10 00:00"},
        {u"DD MMM YY", u"YYYY-MM-DD", u"2027-03-04 00:00", u"8-10", u"2027-10-08 00:00"},
        // The last day of a period.
        {u"DD MMM YY", kLastDay, u"2027-05-15 00:00", u"20.5.2027", u"2027-05-20 00:00"},
        {u"DD MMM YY/e", kPoints, u"2027-05-15 00:00", u"20.5.", u"2027-05-21 00:00"},
        // The year.
        {u"DD MMM hh:mm", kPoints, u"2027-12-31 20:00", u"01 Jan 00:30", u"2028-01-01 00:30"},
        {u"DD MMM hh:mm", kPoints, u"2028-01-01 00:30", u"31 Dec 20:00", u"2027-12-31 20:00"},
        {u"DD MMM", kPoints, u"2027-01-01 00:00", u"31 Dec", u"2027-12-31 00:00"},
        {u"DD MMM", kPoints, u"2027-12-20 00:00", u"1 May", u"2027-05-01 00:00"},
        {u"DDD DD MMM", kPoints, u"2027-12-31 00:00", u"Fri 01 Jan", u"2028-01-01 00:00"},
        {u"DDD DD MMM", kPoints, u"2027-01-01 00:00", u"Thu 31 Dec", u"2026-12-31 00:00"},
        {u"DDD DD MMM", kPoints, u"2027-01-01 00:00", u"Fri 25 Dec", u"2026-12-25 00:00"},
        {u"DDD DD MMM", kPoints, u"2027-12-24 00:00", u"Sat 20 Feb", u"2027-02-20 00:00"},
        {u"DD hh:mm", kPoints, u"2027-12-31 20:00", u"01 00:30", u"2028-01-01 00:30"},
        // The weekday.
        {u"DDD hh:mm", kPoints, u"2027-03-07 23:45", u"Mon 00:15", u"2027-03-08 00:15"},
        {u"DDD hh:mm", kPoints, u"2027-03-07 14:00", u"Mon 08:00", u"2027-03-01 08:00"},
        {u"DD.MM.YY", kPoints, u"2027-03-05 00:00", u"Fri 13.3.", u""}}},
      {{{ycTXERibMon2, "marzo"}, {ycTXERibDay1, "martes"}},
       {{u"DDD hh:mm", kPoints, u"2027-04-08 08:00", u"mar 08:30", u"2027-04-06 08:30"},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"mar 06/04/2027", u"2027-04-06 00:00"},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"mar 6 abr", u""},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"mar 6 Apr", u"2027-04-06 00:00"},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"03 mar 27", u"2027-03-03 00:00"},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"mar 16 2027", u"2027-03-16 00:00"},
        {u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"March 3", u"2027-03-03 00:00"}}},
      {{{ycTXERibMon2, "maaliskuu"}, {ycTXERibMon10, "marraskuu"}},
       {{u"DD MMM YY", kPoints, u"2027-04-08 00:00", u"09 mar 27", u"2027-11-09 00:00"}}},
      {{{ycTXERibDay0, "月曜日"}, {ycTXERibDay6, "日曜日"}},
       {{u"YYYY年MM月DD日", kPoints, u"2027-04-08 00:00", u"2027年04月06日", u"2027-04-06 00:00"},
        {u"YYYY年MM月DD日", kPoints, u"2027-04-08 00:00", u"4月6日", u"2027-04-06 00:00"},
        {u"MM/DD(D)", kPoints, u"2027-03-04 00:00", u"4月4日(日)", u"2027-04-04 00:00"},
        {u"YYYY/MM/DD", kPoints, u"2027-04-08 00:00", u"4月6日", u"2027-04-06 00:00"},
        {u"YYYY/MM/DD", kPoints, u"2027-04-08 00:00", u"6日 8.30", u""},
        {u"DD.MM.YY", kPoints, u"2027-04-08 00:00", u"4月6日", u""},
        {u"DDD DD MMM", kPoints, u"2027-03-14 00:00", u"03月04日", u""}}},
      {{{ycTXERibMon9, "10月"}},
       {{u"YYYY-MM-DD", u"YYYY-MM-DD", u"2027-10-22 00:00", u"10.8", u"2027-10-08 00:00"},
        {u"YYYY-MM-DD", u"YYYY-MM-DD", u"2027-10-22 00:00", u"25.11.", u"2027-11-25 00:00"},
        {u"hh:mm", u"YYYY-MM-DD", u"2027-10-22 08:00", u"10.8.", u"2027-10-08 08:00"},
        {u"DD MMM YY", u"YYYY-MM-DD", u"2027-10-22 00:00", u"10.8", u"2027-08-10 00:00"}}},
      {{{ycTXERibDay4, "Cuma"}, {ycTXERibDay5, "Cumartesi"}},
       {{u"DDD hh:mm", kPoints, u"2027-03-05 19:00", u"Cum 20:30", u"2027-03-05 20:30"},
        {u"DDD hh:mm", kPoints, u"2027-03-03 19:00", u"Cum 20:30", u""}}},
  };
  // Reads the two columns that are written in full. An empty text gives the same result as a
  // refused one, which is what the comparison relies on.
  const app::DateReader plain(u"YYYY-MM-DD hh:mm:ss");
  for (const auto& [words, dates] : charts) {
    YcGantt chart;
    // Set before the plan is loaded, so that the words are there from the start. They are captured
    // by reference and outlive the chart, which is made anew in each round.
    chart.YcTextEntrySupplying([&](YcTextEntrySupplyingEventArgs& entry) {
      for (const auto& [index, word] : words)
        if (entry.ControlIndex == index) entry.Text = word;
    });
    loadSmallPlan(chart);
    auto& holder = detail::DnSessionContent::of(chart)->control().holder();
    for (const Typed& typed : dates) {
      const app::TypedDates place(holder, typed.shownAs, typed.ofField);
      EXPECT_EQ(place.read(typed.text, plain.read(typed.former)), plain.read(typed.meant))
          << app::toUtf8(typed.text) << " in " << app::toUtf8(typed.shownAs);
    }
  }
}

}  // namespace
}  // namespace gantt
