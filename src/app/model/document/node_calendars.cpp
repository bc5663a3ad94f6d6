/*
 * Decides which calendar counts for a node, calculates dates and durations with it, and passes
 * changes of calendars on to nodes, grids and time scale. The calculations all go through two
 * engine objects, one time and one interval, which are made once and overwritten by each call,
 * even in const methods; so two calculations must not run at the same time. When a calendar
 * changes, the affected nodes get new dates and the chart is told, with its updates held back
 * meanwhile.
 */
#include "app/model/document/node_calendars.h"

#include <algorithm>
#include <unordered_set>

#include "app/base/files/dir_manager.h"
#include "app/base/texts/path_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/grids.h"
#include "wrapper/scales.h"

namespace app {
namespace {

using EngineCalendars = std::unordered_set<const GfCalendar*>;

bool hasGridShowing(RyBarChart& chart, const EngineCalendars& calendars) {
  GfObjectSelector selector(chart.getGfProject());
  selector.setReferenceChart(chart.getGfChart());
  selector.select(Criterion::grids);
  return std::ranges::any_of(selector.items<GfGrid>(), [&](const GfGrid* grid) {
    return grid->get(GridAttr::kind) == GridKind::calendar &&
           calendars.contains(grid->get(GridAttr::calendar));
  });
}

// Lays out the time scale anew where it hides time by one of them. Else a section would keep its
// width, and cover the start of the next one.
bool layOutHiddenTime(RyBarChart& chart, const EngineCalendars& calendars) {
  bool any = false;
  for (GfSection* const section : chart.getTimeScaleHandler().getEngineSections()) {
    const GfCalendar* const hiding = section->get(SectionAttr::calendar);
    if (!hiding || !calendars.contains(hiding)) continue;
    // Sets the value that is already there: the calendar is the same object with other contents,
    // and setting it makes the section lay itself out again.
    section->set(SectionAttr::calendar, hiding);
    any = true;
  }
  return any;
}

}  // namespace

NodeCalendars::NodeCalendars(RyMultiProject& project)
    : project_(project),
      time_(std::make_unique<GfUniqueTime>(project)),
      interval_(std::make_unique<GfInterval>(project)) {}

NodeCalendars::~NodeCalendars() = default;

void NodeCalendars::readCalendars() {
  RyGlobalDataHolder& holder = project_.getGlobalDataHolder();
  const Text folder = holder.getMasterSettingsData().getStringValue(SettingId::calendarDirectory);
  const Text path = fromPath(toPath(folder) / "calendar.qdc");
  // Without a file of its own in the folder, the calendars come from the ini file that the holder
  // stands for.
  KlBAIniFile ini =
      KlBADirManager::checkFileExistence(path) ? KlBAIniFile(path) : KlBAIniFile(holder);
  project_.getCalendarHandler().readSettings(ini);
}

// Null leaves the choice of a substitute to the caller: ownOrCurrentCalendar takes the current
// calendar, while getEffectiveCalendar takes the one without profile for a summary node.
RyCalendar* NodeCalendars::getCalendarForNode(const GfDCUser& node, int field) const {
  const std::optional<Text> name = node.readEntry(
      field == kNoField ? project_.getParameterData().getEncryptedYcDCEntry(PseudoField::calendar)
                        : field);
  return name ? project_.getCalendarHandler().getCalendarByName(*name) : nullptr;
}

RyCalendar* NodeCalendars::getCalendarForGroupNode(const RyLogicNode& groupNode) const {
  const RyBarGroup* const group = groupNode.getHeadedGroup();
  const RyBarChart* const chart = project_.getRyBarChart();
  if (!group || !chart) return nullptr;
  // Each level of the grouping can name its own field for the calendar; a negative one means that
  // the level has none.
  const int field = chart->getGroupHandler().getCalendarFieldOfLevel(group->getLevel());
  return field < 0 ? nullptr : getCalendarForNode(groupNode, field);
}

// The order of the cases matters. A cluster node never gets a calendar from its record, and a
// summary node of a hierarchy goes by the field of its level, not by the usual calendar field. All
// others, and a null object, get their own or the current calendar. The result is never null,
// which getEngineCalendar relies on.
RyCalendar* NodeCalendars::getEffectiveCalendar(const GfDCUser* object) const {
  RyCalendar& withoutProfile = project_.getCalendarHandler().getCalendarWithoutProfile();
  const auto* const node = foundation::kindCast<const GfNode>(object);
  if (node && node->isClusterNode()) return &withoutProfile;
  const RyBarChart* const chart = project_.getRyBarChart();
  if (node && chart && chart->isGrouped() && areAssigned() &&
      chart->getGroupHandler().isHierarchySummaryNode(node)) {
    RyCalendar* const ofLevel = getCalendarForGroupNode(static_cast<const RyLogicNode&>(*node));
    return ofLevel ? ofLevel : &withoutProfile;
  }
  return &ownOrCurrentCalendar(object);
}

bool NodeCalendars::areAssigned() const {
  return project_.getLayoutAttributesData().getAssignCalendarToNodeFlag();
}

RyCalendar& NodeCalendars::ownOrCurrentCalendar(const GfDCUser* object) const {
  RyCalendarHandler& calendars = project_.getCalendarHandler();
  // While calendars aren't assigned to nodes, a name in the record has no effect, and the current
  // calendar has none either.
  if (!areAssigned()) return calendars.getCalendarWithoutProfile();
  RyCalendar* const own = object ? getCalendarForNode(*object) : nullptr;
  return own ? *own : calendars.getCurrCalendar();
}

const GfCalendar* NodeCalendars::getEngineCalendar(const GfDCUser* node) const {
  return getEffectiveCalendar(node)->getGfCalendar();
}

// Leaves out the special cases of getEffectiveCalendar, so a task that is also a summary node is
// still measured by its own or the current calendar.
const GfCalendar& NodeCalendars::getCalendarOfTask(const GfDCUser& task) const {
  return *ownOrCurrentCalendar(&task).getGfCalendar();
}

TimeUnit NodeCalendars::unitOrDefault(Unit unit) const {
  return unit.value_or(project_.getProjectData().getTimeUnit());
}

uint32_t NodeCalendars::move(Calculation how, uint32_t time, int duration,
                             const GfCalendar& calendar, Unit unit) const {
  time_->set(TimeAttr::seconds, time);
  const bool moved = calendar.calcWithTime(how, *time_, unitOrDefault(unit), duration).has_value();
  // 0 stands for a failed calculation, so callers must not take it for a date.
  return moved ? time_->get(TimeAttr::seconds) : 0;
}

uint32_t NodeCalendars::getStartOfWork(uint32_t time, const GfCalendar& calendar) const {
  time_->set(TimeAttr::seconds, time);
  // If the engine can't tell, the time counts as work time and stays as it is.
  if (calendar.calcWithTime(Calculation::isWorkTime, *time_).value_or(1)) return time;
  // A failed move gives 0, and the larger value is then the given time.
  return std::max(time, move(Calculation::startOfNextWorkTime, time, 0, calendar, {}));
}

uint32_t NodeCalendars::getEndOfWork(uint32_t time, const GfCalendar& calendar) const {
  // An end is the first second after the work, so the second before it is tested. With work from
  // 8:00 to 17:00, an end at 17:00 is tested at 16:59:59 and stays; one at 8:00 is tested at
  // 7:59:59 and goes back to 17:00 of the last work day.
  time_->set(TimeAttr::seconds, time - 1);
  if (calendar.calcWithTime(Calculation::isWorkTime, *time_).value_or(1)) return time;
  const uint32_t end = move(Calculation::endOfPreviousWorkTime, time, 0, calendar, {});
  // Here the smaller value would be the 0 of a failed move, so that case is sorted out first.
  return end ? std::min(time, end) : time;
}

uint32_t NodeCalendars::addDurationWithCalendar(uint32_t time, int duration,
                                                const GfCalendar& calendar, Unit unit) const {
  return move(Calculation::addDuration, time, duration, calendar, unit);
}

uint32_t NodeCalendars::subtractDurationWithCalendar(uint32_t time, int duration,
                                                     const GfCalendar& calendar, Unit unit) const {
  return move(Calculation::subtractDuration, time, duration, calendar, unit);
}

int NodeCalendars::calculateDurationWithCalendar(uint32_t start, uint32_t end,
                                                 const GfCalendar& calendar, Unit unit) const {
  // Dates in reverse order give a negative duration: from 5000 to 2000 is minus the duration from
  // 2000 to 5000. The swapped call can't come here again.
  if (end < start) return -calculateDurationWithCalendar(end, start, calendar, unit);
  interval_->set(IntervalAttr::startSeconds, start);
  interval_->set(IntervalAttr::endSeconds, end);
  // A failed calculation gives 0 as well, the same as an interval without work.
  return calendar.calcWithInterval(*interval_, unitOrDefault(unit)).value_or(0);
}

uint32_t NodeCalendars::addDuration(uint32_t time, int duration, const GfDCUser* node,
                                    Unit unit) const {
  return addDurationWithCalendar(time, duration, *getEngineCalendar(node), unit);
}

uint32_t NodeCalendars::subtractDuration(uint32_t time, int duration, const GfDCUser* node,
                                         Unit unit) const {
  return subtractDurationWithCalendar(time, duration, *getEngineCalendar(node), unit);
}

int NodeCalendars::calculateDuration(uint32_t start, uint32_t end, const GfDCUser* node,
                                     Unit unit) const {
  return calculateDurationWithCalendar(start, end, *getEngineCalendar(node), unit);
}

void NodeCalendars::followCalendar(RyLogicNode& node) {
  RyBarChart* const chart = project_.getRyBarChart();
  if (!chart) return;
  std::shared_ptr<GfDCUser> before;
  // The node is changed in place, so its former records have to be copied for the report to the
  // chart. redateForCalendar gets this as a callback; if it doesn't call it, `before` stays null
  // and is passed on like that.
  const auto keepRecords = [&] { before = copyRecords(project_, node); };
  if (chart->dates().redateForCalendar(node, keepRecords))
    chart->changes().nodeChanged(node, before.get());
}

bool NodeCalendars::calendarChanged(const RyCalendar& calendar) {
  return calendarsChanged({&calendar});
}

bool NodeCalendars::calendarsChanged(const std::vector<const RyCalendar*>& calendars) {
  EngineCalendars changed;
  // Nodes, grids and sections refer to the engine's calendars, so these are what is compared.
  for (const RyCalendar* const calendar : calendars) changed.insert(calendar->getGfCalendar());
  bool shown = false;
  if (RyBarChart* const chart = project_.getRyBarChart()) {
    if (hasGridShowing(*chart, changed)) {
      chart->getGfChart().update();
      // The result tells only of a grid that shows one of the calendars; new dates or a new time
      // scale don't make it true.
      shown = true;
    }
    chart->updates().whileSuspended([&] {
      const bool isScaleChanged = layOutHiddenTime(*chart, changed);
      chart->changes().allChanged(isScaleChanged ? Shared::calendars | Shared::zoom
                                                 : Shared::calendars);
      // Leaves only the suspended work; the result is still returned. Without assigned calendars
      // no node has to follow.
      if (!areAssigned()) return;
      for (RyLogicNode* const node : project_.records().getAllNodes()) {
        // One that the chart hasn't met yet gets its calendar then.
        if (changed.contains(node->get(NodeAttr::calendar))) followCalendar(*node);
      }
    });
  }
  return shown;
}

void NodeCalendars::changeNodeCalendar(RyLogicNode& node) {
  RyBarChart* const chart = project_.getRyBarChart();
  // A node without an engine calendar is passed over, and so is one for which nothing was renewed.
  // In calendarsChanged the node keeps the same calendar with other contents, so followCalendar is
  // called there without this test.
  if (!chart || !node.get(NodeAttr::calendar) || !chart->placement().renewCalendar(node)) return;
  followCalendar(node);
}

void NodeCalendars::followOtherCalendar(RyLogicNode& node, const GfDCUser& before) const {
  const RyBarChart* const chart = project_.getRyBarChart();
  // Compares what the two records name, not the calendars in effect. Two names without a calendar
  // both give null and count as equal.
  if (!chart || getCalendarForNode(before) == getCalendarForNode(node)) return;
  chart->placement().renewCalendar(node);
  // No copy is kept and the chart isn't told of a change here, unlike in followCalendar; that is
  // left to the caller, who has the former record.
  chart->dates().redateForCalendar(node);
}

void NodeCalendars::changeAllNodeCalendars() {
  RyBarChart* const chart = project_.getRyBarChart();
  if (!chart) return;
  // One suspension spans all nodes, so the updates they cause are held back until the last one has
  // its calendar.
  chart->updates().whileSuspended([&] {
    chart->changes().allChanged(Shared::calendars);
    for (RyLogicNode* const node : project_.records().getAllNodes()) changeNodeCalendar(*node);
  });
}

}  // namespace app
