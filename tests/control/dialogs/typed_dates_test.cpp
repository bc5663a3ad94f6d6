#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/control/plans.h"
#include "support/controls/script.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace std::chrono;
using namespace support;
using controls::Key;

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
      for (int day = 2; day <= 320; day += 35) {
        for (const std::string& way : ways) {
          const std::string text = written(march(day), way.c_str());
          user.clickAt(cell).key(controls::keyOf('A'), {.control = true});
          user.type(app::fromUtf8(text)).key(Key::enter).look([&, text, day] {
            desktop.update();
            const ui::KlBAGridCtrl& grid = findGrid(desktop);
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

}  // namespace
}  // namespace gantt
