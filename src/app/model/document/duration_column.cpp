#include "app/model/document/duration_column.h"

#include <algorithm>
#include <map>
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

// Between the blanks that stand for other signs, as in "Work days" and "Gesamtdauer".
constexpr TextView kWordsForDurations[] = {
    u" DURATION",    u" DUR ",   u" DAYS ",  u"WORKDAYS ",  u"DAUER ", u" TAGE ",
    u"ARBEITSTAGE ", u" DURÉE ", u" JOURS ", u" DURACIÓN ", u" DÍAS "};

bool isTitleOfDurations(TextView title, const GqDefinitionField& field) {
  const auto isSign = [](char16_t unit) { return unit < u'A' || (unit > u'Z' && unit < 0x80); };
  Text words = u' ' + inCapitals(title) + u' ';
  std::ranges::replace_if(words, isSign, u' ');
  const auto isIn = [&](TextView word) { return words.find(word) != words.npos; };
  return title.empty() || isNameOf(title, field) || std::ranges::any_of(kWordsForDurations, isIn);
}

// The application has said what is there.
bool areBarsDrawnBy(RyBarChart& chart, int field) {
  return std::ranges::any_of(chart.getLayerHandler(), [&](const RyLayerBase& layer) {
    return layer.getDurationDCEntry() == field;
  });
}

// Whether a duration may be the work between the dates. The calendar may still get a day off in
// each week, or more work days, and the end may name the last day of work.
bool mayBeWork(const TaskWork& work, TaskDates task) {
  const uint32_t oneUnit = RyTool::secondsOf(work.unit());
  if (!work.hasRoomForDuration({task.start, task.end + oneUnit, task.duration})) return false;
  const bool areDays = work.unit() == TimeUnit::day;  // shifts leave less of other units
  return areDays ? 5 * *task.duration >= 4 * work.unitsBetween(task.start, task.end)
                 : *task.duration > 0;
}

// Whether the dates deny that a column is the work of the tasks. No task takes more than a year.
// Dates that several of them have may only fill their place, or be those of the whole plan: they
// say nothing, and a few others don't decide for many such tasks.
bool isOfSomethingElse(const RyMultiProject& project, int field) {
  const RyInterface& interface = project.getInterface();
  const TimeUnit unit = project.getProjectData().getTimeUnit();
  const auto datesOf = [&](const RyLogicNode& task) {
    const auto date = [&](PseudoField role) {
      return task.readSecondsEntry(interface.getEncryptedYcDCEntry(role)).value_or(0);
    };
    return std::pair(date(PseudoField::start), date(PseudoField::finish));
  };
  std::vector<RyLogicNode*> tasks = project.records().getAllNodes();
  std::erase_if(tasks, [&](const RyLogicNode* task) {
    return task->readEntry(field).value_or(Text()).empty();
  });
  std::map<std::pair<uint32_t, uint32_t>, int> tasksWithDates;
  for (const RyLogicNode* const task : tasks) ++tasksWithDates[datesOf(*task)];

  const int oneYear = 365 * (RyTool::secondsOf(TimeUnit::day) / RyTool::secondsOf(unit));
  int confirming = 0, denying = 0, silent = 0;
  for (const RyLogicNode* const task : tasks) {
    const std::optional<int> duration = durationIn(*task, field, unit);
    const auto [start, end] = datesOf(*task);
    if (!duration || *duration < 0 || *duration > oneYear) {
      ++denying;
    } else if (start == 0 || end < start || tasksWithDates[{start, end}] > 1) {
      ++silent;
    } else {
      const TaskWork work(project, project.nodeCalendars().getCalendarOfTask(*task));
      ++(mayBeWork(work, {start, end, duration}) ? confirming : denying);
    }
  }
  return denying > confirming && 2 * denying > silent;
}

}  // namespace

void examineDurationColumn(RyBarChart& chart) {
  RyMultiProject& project = chart.getProject();
  const RyInterface& interface = project.getInterface();
  const GqTableInfo* const table = interface.getTableInfo(TableKind::mainData);
  const auto column = table ? columnOf(interface, *table, PseudoField::duration) : std::nullopt;
  const CsvRow& titles = interface.getModule().getTitles();
  if (!column || *column >= titles.size()) return;
  const TextView title = trim(titles[*column]);
  const GqDefinitionField& field = table->fields()[*column];
  const int entry = interface.getEncryptedYcDCEntry(PseudoField::duration);
  const QuietErrors mayBeNoDates(project.getGlobalDataHolder().getGfClient());
  if (isTitleOfDurations(title, field) || areBarsDrawnBy(chart, entry) ||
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
