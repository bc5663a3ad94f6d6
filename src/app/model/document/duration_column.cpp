#include "app/model/document/duration_column.h"

#include <algorithm>
#include <utility>

#include "app/appearance/layers/layer_handler.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/interface/data_file_form.h"
#include "app/data/record_values.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/records.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"

namespace app {
namespace {

// Between the blanks that stand for other signs, as in "Planned_duration" and "Gesamtdauer". Days
// may also be those of many people, or a delay.
constexpr TextView kWordsForDurations[] = {u" DURA", u" DURÉE", u" DUR ", u"DAUER "};

bool isTitleOfDurations(TextView title, const GqDefinitionField& field) {
  const auto isSign = [](char16_t unit) { return unit < u'A' || (unit > u'Z' && unit < 0x80); };
  Text words = u' ' + inCapitals(title) + u' ';
  std::ranges::replace_if(words, isSign, u' ');
  const auto isIn = [&](TextView word) { return words.find(word) != words.npos; };
  return (!title.empty() && isNameOf(title, field)) ||
         std::ranges::any_of(kWordsForDurations, isIn);
}

// Those of the task, where the project counts them. A "Day" can also be a date or a number.
bool isUnitOfWork(TextView title, TimeUnit unit) {
  static constexpr std::pair<TimeUnit, TextView> kTitles[] = {
      {TimeUnit::day, u"days"},     {TimeUnit::day, u"work days"},
      {TimeUnit::day, u"workdays"}, {TimeUnit::day, u"working days"},
      {TimeUnit::day, u"tage"},     {TimeUnit::day, u"arbeitstage"},
      {TimeUnit::hour, u"hours"},   {TimeUnit::hour, u"stunden"},
  };
  return std::ranges::any_of(kTitles, [&](const auto& known) {
    return known.first == unit && equalIgnoringCase(title, known.second);
  });
}

// The application has said what is there.
bool areBarsDrawnBy(RyBarChart& chart, int field) {
  return std::ranges::any_of(chart.getLayerHandler(), [&](const RyLayerBase& layer) {
    return layer.getDurationDCEntry() == field;
  });
}

// Whether the duration of a task may be the work between its dates. The calendar may still get a
// day off in each week, or more work days, and the end may name the last day of work.
bool mayBeWork(const TaskWork& work, const TaskDates& task) {
  const uint32_t oneUnit = RyTool::secondsOf(work.unit());
  if (!work.hasRoomForDuration({task.start, task.end + oneUnit, task.duration})) return false;
  const bool areDays = work.unit() == TimeUnit::day;  // shifts leave less of other units
  return areDays ? 5 * *task.duration >= 4 * work.unitsBetween(task.start, task.end)
                 : *task.duration > 0;
}

// Hardly any work takes more than half a year.
bool isTooLong(const TaskWork& work, int duration) {
  constexpr int kMostDays = 130;
  return int64_t{RyTool::secondsOf(work.unit())} * duration >
         kMostDays * RyTool::secondsOf(TimeUnit::day);
}

// The dates beside a cell can tell, unless they are missing or only fill their place. A few cells,
// such as those of phases, don't speak for all others that could say nothing yet.
bool isOfSomethingElse(const RyMultiProject& project, int field) {
  const RyInterface& interface = project.getInterface();
  int confirming = 0, denying = 0, tooLong = 0, silent = 0, undated = 0, unreadable = 0;
  for (const RyLogicNode* const task : project.records().getAllNodes()) {
    if (task->readEntry(field).value_or(Text()).empty()) continue;
    const auto dateOf = [&](PseudoField role) {
      return task->readSecondsEntry(interface.getEncryptedYcDCEntry(role)).value_or(0);
    };
    const TaskWork work(project, project.nodeCalendars().getCalendarOfTask(*task));
    const TaskDates told{dateOf(PseudoField::start), dateOf(PseudoField::finish),
                         durationIn(*task, field, work.unit())};
    const bool isDated = told.start != 0 && told.end != 0;
    if (!told.duration || told.duration < 0) {
      ++unreadable;
    } else if (isDated && told.end > told.start + RyTool::secondsOf(work.unit())) {
      ++(mayBeWork(work, told) ? confirming : denying);
    } else {
      ++(isTooLong(work, *told.duration) ? tooLong : silent);
      undated += !isDated;
    }
  }
  const bool isDeniedByDates = denying > 0 && 2 * denying >= undated;
  const bool isDeniedByLength = tooLong > 0 && 2 * tooLong >= silent;
  return unreadable > confirming + denying + tooLong + silent ||
         (denying + tooLong > confirming && (isDeniedByDates || isDeniedByLength));
}

}  // namespace

void examineDurationColumn(RyBarChart& chart) {
  RyMultiProject& project = chart.getProject();
  const RyInterface& interface = project.getInterface();
  const GqTableInfo* const table = interface.getTableInfo(TableKind::mainData);
  const auto column = table ? columnOf(interface, *table, PseudoField::duration) : std::nullopt;
  const CsvRow& titles = interface.getModule().getTitles();
  if (!column || titles.empty()) return;
  const TextView title = *column < titles.size() ? trim(titles[*column]) : TextView();
  const GqDefinitionField& field = table->fields()[*column];
  const int entry = interface.getEncryptedYcDCEntry(PseudoField::duration);
  const QuietErrors mayBeNoDates(project.getGlobalDataHolder().getGfClient());
  if (isTitleOfDurations(title, field) ||
      isUnitOfWork(title, project.getProjectData().getTimeUnit()) || areBarsDrawnBy(chart, entry) ||
      !isOfSomethingElse(project, entry))
    return;
  project.getParameterData().setLeavesDurationsOut(true);
  KlBAMessenger::showError(formatText(
      u"Loading \"%1\": the column \"%2\" is in the place of the field \"%3\", but most of it "
      u"can't be the work between the dates. It stays as it is, and no bar follows it. If it has "
      u"durations, call it \"%3\".",
      {interface.getModule().getDataFileName(), title, field.name}));
}

}  // namespace app
