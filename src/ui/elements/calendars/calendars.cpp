/*
 * Tells the shared element editor how calendars are listed, changed, removed and marked as
 * current. calendars() gathers the functions above it into one ElementKind, and the editor calls
 * them back with the list that is being edited. Editing opens the interval dialog with the same
 * calendar in both roles, as the source of profiles and as the owner of the intervals. The current
 * calendar is kept by the chart's calendar handler, and a change to it is also written to the ini
 * file.
 */
#include "ui/elements/calendars/calendars.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "ui/elements/calendars/interval_dialog.h"
#include "ui/elements/calendars/texts.h"

namespace ui {
namespace {

using app::RyCalendar;

app::RyCalendarHandler& calendarsOf(app::RyBarChart& chart) {
  return chart.getProject().getCalendarHandler();
}

Columns<RyCalendar> calendarColumns(RyEditorHelper& list) {
  return {typeColumn(list, numberChoices(kCalendarTypes), startAnew()),
          Column<RyCalendar>::spin(u"Seconds per workday", number(RyCalendar::kSecondsPerDay),
                                   {.minimum = 1, .maximum = 86400})
              .enabledIf([](RyCalendar& calendar) {
                // Only a calendar of the plain type lets the user edit this number; for other
                // types the cell is disabled.
                return calendar.getType() == app::CalendarType::plain;
              })
              .width(140)};
}

// Those that merge it can lose it. All others that use it count first.
bool mayRemoveCalendar(RyEditorHelper& list, int row) {
  app::RyAttribute& calendar = *list.getElement(row);
  std::vector<app::RyAttribute*> merging;
  for (int other = 0; other < list.size(); ++other) {
    app::RyAttribute* const user = list.getElement(other);
    if (user->getString(RyCalendar::kMergeCalendarName) == calendar.getName()) {
      merging.push_back(user);
    }
  }
  if (merging.empty()) return true;
  const auto setMerged = [&merging](const Text& name) {
    for (app::RyAttribute* const user : merging) {
      user->setString(RyCalendar::kMergeCalendarName, name);
    }
  };
  // The references are cleared for the moment so that findUser reports only uses of another sort.
  // If B and C both merge A, neither names A while the search runs.
  setMerged({});
  const bool isOtherwiseUsed = !list.context().findUser(calendar).empty();
  // The question is asked only if nothing else uses the calendar. It names the first of the
  // merging calendars, even if there are several.
  const bool mayGo =
      !isOtherwiseUsed && list.context().ask(kRemoveBaseCalendar, app::ElementType::calendar,
                                             {calendar.getName(), merging.front()->getName()});
  // After a no, or when there is another use, each merging calendar gets its reference back. Only
  // an agreed removal leaves them cleared.
  if (!mayGo) setMerged(calendar.getName());
  return mayGo || isOtherwiseUsed;  // which the user is told next
}

const ElementMark kCurrentCalendar = {
    .read = [](app::RyBarChart& chart) { return calendarsOf(chart).getCurrCalendarName(); },
    .write =
        [](app::RyBarChart& chart, app::KlBAIniFile& ini, TextView name) {
          // The name is set first, because writeCurrentCalendar gets no name and has to take it
          // from the handler.
          calendarsOf(chart).setCurrCalendar(name);
          calendarsOf(chart).writeCurrentCalendar(ini);
        },
    .isRequired = true};

}  // namespace

ElementKind calendars() {
  return {.type = app::ElementType::calendar,
          .subType = int(app::CalendarType::plain),
          .columns = columnsOf<RyCalendar>(calendarColumns),
          .leastCount = 1,
          .renamesUsers = true,
          .mayRemove = mayRemoveCalendar,
          .edit =
              [](RyEditorHelper& list, app::RyAttribute& calendar) {
                return RyIntervalAssignmentDialog(list.context(),
                                                  static_cast<RyCalendar&>(calendar),
                                                  static_cast<RyCalendar&>(calendar))
                    .doModalWithFont();
              },
          .marks = {kCurrentCalendar}};
}

}  // namespace ui
