/*
 * Carries the project's data into the scheduler's net and the results back into the records.
 * Before a run, explainUnreadableValue looks for values that can't be used, transferOptions passes
 * on the settings, and transferNet the links and tasks. After it, writeScheduleResults stores
 * dates and floats and returns edits with the former records. ScheduleFields leads from schedule
 * entries to table fields in these steps. A phase has no activity of its own: its limits are
 * handed down to its tasks, and its results are gathered from them.
 */
#include "app/model/document/schedule_transfer.h"

#include <algorithm>
#include <array>
#include <unordered_set>
#include <utility>
#include <vector>

#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar.h"
#include "app/calendars/calendar_handler.h"
#include "app/data/data_table.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/phases.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

constexpr std::pair<ScheduleFlag, GsSchedulerAttr::Both<bool>> kSchedulerOptions[] = {
    {ScheduleFlag::earlyDatesExtendable, GsSchedulerAttr::elasticForward},
    {ScheduleFlag::lateDatesExtendable, GsSchedulerAttr::elasticBackward},
    {ScheduleFlag::startNodesALAP, GsSchedulerAttr::startNodesLate},
    {ScheduleFlag::endNodesALAP, GsSchedulerAttr::endNodesEarly},
    {ScheduleFlag::independentFloat, GsSchedulerAttr::independentFloats},
    {ScheduleFlag::freeBackFloat, GsSchedulerAttr::freeBackwardFloats},
    {ScheduleFlag::freeFloat, GsSchedulerAttr::freeFloats},
    {ScheduleFlag::totalFloat, GsSchedulerAttr::totalFloats},
    {ScheduleFlag::calculateLinkDates, GsSchedulerAttr::linkDates},
};

// Pointers to members let one loop compare and write all of them. readsItsResults also uses this
// table to find given dates that share a field with a result.
constexpr std::pair<ScheduleEntry, uint32_t ActivityResults::*> kScheduledDates[] = {
    {ScheduleEntry::earlyStart, &ActivityResults::earlyStart},
    {ScheduleEntry::earlyEnd, &ActivityResults::earlyEnd},
    {ScheduleEntry::lateStart, &ActivityResults::lateStart},
    {ScheduleEntry::lateEnd, &ActivityResults::lateEnd},
};
constexpr std::pair<ScheduleEntry, int32_t ActivityResults::*> kScheduledFloats[] = {
    {ScheduleEntry::totalFloat, &ActivityResults::totalFloat},
    {ScheduleEntry::freeFloat, &ActivityResults::freeFloat},
};

constexpr ScheduleEntry kValuesOfNodes[] = {
    ScheduleEntry::duration,  ScheduleEntry::earlyStart,   ScheduleEntry::earlyEnd,
    ScheduleEntry::lateStart, ScheduleEntry::lateEnd,      ScheduleEntry::actualStart,
    ScheduleEntry::actualEnd, ScheduleEntry::plannedStart, ScheduleEntry::plannedEnd,
};
// What counts of a phase: transferNet hands these limits down to each task in it.
constexpr ScheduleEntry kLimits[] = {ScheduleEntry::plannedStart, ScheduleEntry::plannedEnd};
// transferNet reads these for a task. Where one shares a field with a result, a run changes its
// own input.
constexpr ScheduleEntry kGivenDates[] = {ScheduleEntry::actualStart, ScheduleEntry::actualEnd,
                                         ScheduleEntry::plannedStart, ScheduleEntry::plannedEnd};
// What only a run can tell, so that whoever changes it gets it again, also of a phase.
constexpr ScheduleEntry kResults[] = {ScheduleEntry::totalFloat, ScheduleEntry::freeFloat,
                                      ScheduleEntry::lateStart, ScheduleEntry::lateEnd};

GsLinkType linkTypeNamed(TextView relation) {
  if (relation == u"SS") return GsLinkType::startStart;
  if (relation == u"SF") return GsLinkType::startFinish;
  // Any other text, also an empty one, counts as finish-start.
  return relation == u"FF" ? GsLinkType::finishFinish : GsLinkType::finishStart;
}

// Reads and writes the fields that scheduling works on. One that isn't mapped reads as empty.
class ScheduleFields {
 public:
  explicit ScheduleFields(const RyMultiProject& project) : project_(project) {
    for (int entry = 0; entry < kScheduleEntries; ++entry) {
      const int field = project.getScheduleData().getFieldIndex(ScheduleEntry{entry});
      const bool holdsDates =
          project.getDataTableHandler().getDataTableFieldDataTypeByEncryptedYcDCEntry(field) ==
          DataFieldType::dateTime;
      fields_[entry] = {field, holdsDates};
    }
  }

  int indexOf(ScheduleEntry entry) const { return at(entry).index; }
  bool isMapped(ScheduleEntry entry) const { return indexOf(entry) >= 0; }
  Text text(const GfDCUser& object, ScheduleEntry entry) const {
    return object.readEntry(indexOf(entry)).value_or(Text());
  }
  int number(const GfDCUser& object, ScheduleEntry entry) const {
    return toInt(text(object, entry));
  }
  uint32_t date(const GfDCUser& object, ScheduleEntry entry) const {
    return object.readSecondsEntry(indexOf(entry)).value_or(0);
  }
  // Gives a reason only for a mapped entry that is kept as text and can't be used. Empty text
  // counts as no value, and digits alone are accepted, so "12" passes. A duration also passes when
  // durationIn can read it in the project's unit.
  std::optional<Text> explainUnreadable(const GfDCUser& object, ScheduleEntry entry) const {
    const int index = indexOf(entry);
    if (index < 0 ||
        EntryKind{object.readNumberEntry(index, EntryCode::kind).value_or(0)} != EntryKind::text) {
      return std::nullopt;
    }
    const Text text = object.readEntry(index).value_or(Text());
    const auto* const record =
        dynamic_cast<const RyNode*>(object.getDataContainer(tableOfEntry(index)));
    if (!record || text.empty() || std::ranges::all_of(text, isDigit)) return std::nullopt;
    const TimeUnit unit = project_.getProjectData().getTimeUnit();
    if (entry == ScheduleEntry::duration && durationIn(object, index, unit, text))
      return std::nullopt;
    const RyDataTable& table = record->getDataTable();
    return table.getInterface().explainUnreadable(table.getInterfaceTableIndex(), *record,
                                                  fieldOfEntry(index));
  }
  void writeDate(GfDCUser& object, ScheduleEntry entry, uint32_t date) const {
    const auto [index, holdsDates] = at(entry);
    holdsDates ? object.writeSecondsEntry(index, date)
               : object.writeEntry(index, RyTool::dateULongToString(project_, date));
  }

 private:
  struct Field {
    int index;
    bool holdsDates;
  };
  const Field& at(ScheduleEntry entry) const { return fields_[static_cast<int>(entry)]; }

  const RyMultiProject& project_;
  std::array<Field, kScheduleEntries> fields_;
};

void transferLinks(RyMultiProject& project, ScheduledPhases& phases, const ScheduleFields& fields,
                   std::span<RyLink* const> links) {
  const bool hasTypeField =
      project.getParameterData().getEncryptedYcDCEntry(PseudoField::linkType) >= 0;
  for (RyLink* const link : links) {
    if (fields.number(*link, ScheduleEntry::ignoreLink) == 1) {
      // A counterpart from an earlier transfer would go on binding the nodes.
      link->deleteGfgsLink();
      continue;
    }
    // The links' own type field goes first; the relation type of the schedule settings is asked
    // only when there is none.
    const Text text = hasTypeField ? project.records().getRelationTypeText(*link)
                                   : project.getInterface().normaliseRelationType(
                                         fields.text(*link, ScheduleEntry::relationType));
    const GsLinkType type = linkTypeNamed(text);
    if (GfgsLink* const scheduled = phases.provideLink(*link, type)) {
      scheduled->set(GsLinkAttr::type, type);
      scheduled->set(GsLinkAttr::lag, fields.number(*link, ScheduleEntry::linkDuration));
    }
  }
}

// Whether links move the task, or a phase in which it stands. What a phase may not end before moves
// no more than its last task.
bool isSuccessor(const RyMultiProject& project, const Phases& phases, const RyLogicNode& task,
                 bool alsoOfEnds) {
  // Climbs from the task to its outermost phase. Only links with a counterpart in the net count,
  // so they must have been transferred before. A link to the task itself counts whatever its type;
  // a finish-finish link to a phase counts only with alsoOfEnds.
  for (const RyLogicNode* node = &task; node; node = phases.phaseOf(*node)) {
    const auto leadsHere = [&](const RyLink* link) {
      const GfgsLink* const bond = link->getSuccessor() == node ? link->getGfgsLink() : nullptr;
      return bond && (alsoOfEnds || node == &task || reachesStart(bond->get(GsLinkAttr::type)));
    };
    if (std::ranges::any_of(project.records().getLinksOfNode(*node), leadsHere)) return true;
  }
  return false;
}

// A task without a duration stays as long as it is.
WorkLength lengthOf(const RyMultiProject& project, const ScheduleFields& fields,
                    const RyLogicNode& node, const GfCalendar& calendar) {
  // A readable duration goes first, else the work between the early dates is measured by the
  // node's calendar. That length brings its own unit, which may differ from the project's;
  // resultsOf allows for it with the floats.
  const TimeUnit unit = project.getProjectData().getTimeUnit();
  if (const auto duration = durationIn(node, fields.indexOf(ScheduleEntry::duration), unit))
    return {unit, *duration};
  const uint32_t start = fields.date(node, ScheduleEntry::earlyStart);
  if (start == 0) return {unit};
  return TaskWork(project, calendar).between(start, fields.date(node, ScheduleEntry::earlyEnd));
}

// In which phases show the dates of their tasks, beside those that they keep for themselves.
std::unordered_set<int> fieldsOfGroupDates(RyMultiProject& project) {
  std::unordered_set<int> fields;
  if (RyBarChart* const chart = project.getRyBarChart()) {
    for (const SummaryLayer& layer : findGroupDates(*chart))
      fields.insert({layer.start, layer.end});
  }
  return fields;
}

// Floats count in the unit of the project, also where the duration doesn't.
ActivityResults resultsOf(const RyMultiProject& project, const RyLogicNode& task) {
  ActivityResults results = task.getGfgsNode()->getResults();
  if (results.timeUnit != TimeUnit::second) return results;
  const NodeCalendars& calendars = project.nodeCalendars();
  for (int32_t* const amount : {&results.totalFloat, &results.freeFloat}) {
    // The float is added to the early end by the calendar, and the work up to that date is counted
    // again in the project's unit. So 7200 seconds become 2 where that unit is an hour. Plain
    // division would miss that the length of a work day depends on the calendar.
    if (*amount == 0) continue;
    *amount = calendars.calculateDuration(
        results.earlyEnd, calendars.addDuration(results.earlyEnd, *amount, &task, TimeUnit::second),
        &task);
  }
  return results;
}

// A phase has the outermost dates and the smallest floats of all in it.
ActivityResults resultsOf(const RyMultiProject& project, const Phases& phases, RyLogicNode& node) {
  ActivityResults all;
  // This serves a task as well, since allIn then gives the task alone. The floats compared here
  // are already in the project's unit.
  for (const RyLogicNode* const each : phases.allIn(node)) {
    const ActivityResults own = each->getGfgsNode() ? resultsOf(project, *each) : ActivityResults();
    // A start of 0 means no results; taken along, it would win the minimum.
    if (own.earlyStart == 0) continue;
    // The first results are taken whole, because the zeros of a new object would win each minimum.
    // Tasks from 100 to 300 with float 5 and from 200 to 250 with float 2 give 100 to 300 with
    // float 2.
    if (all.earlyStart == 0) all = own;
    all = {.earlyStart = std::min(all.earlyStart, own.earlyStart),
           .earlyEnd = std::max(all.earlyEnd, own.earlyEnd),
           .lateStart = std::min(all.lateStart, own.lateStart),
           .lateEnd = std::max(all.lateEnd, own.lateEnd),
           .totalFloat = std::min(all.totalFloat, own.totalFloat),
           .freeFloat = std::min(all.freeFloat, own.freeFloat)};
  }
  return all;
}

}  // namespace

// Gathers by value the settings on which a schedule depends, apart from the records. Fields are
// noted by index, so mapping an entry to another field changes the terms too.
ScheduleTerms termsOf(RyMultiProject& project) {
  RyScheduleData& settings = project.getScheduleData();
  ScheduleTerms terms{
      .order = settings.getCalculationOrder(),
      .startNodesStay = settings.getLinkedNodeGroupFixStartFlag(),
      .zeroLagsByCalendar = settings.getForceRoundingDatesFlag(),
      .start = settings.getScheduleStart(),
      .end = settings.getScheduleEnd(),
      .unit = project.getProjectData().getTimeUnit(),
      .calendar = project.getCalendarHandler().getCurrCalendar().getGfCalendar(),
      .haveNodesCalendars = project.getLayoutAttributesData().getAssignCalendarToNodeFlag(),
  };
  for (int entry = 0; entry < kScheduleEntries; ++entry)
    terms.fields[entry] = settings.getFieldIndex(ScheduleEntry{entry});
  for (int flag = 0; flag < kScheduleFlags; ++flag)
    terms.options[flag] = settings.getFlag(ScheduleFlag{flag});
  return terms;
}

bool isTask(const Phases& phases, const RyLogicNode& node) {
  const RyNode* const record = node.getRecord();
  // With the outline off, contains is false for each node, so a parent is then scheduled like any
  // other task.
  return record && record->getDRObjectType() == DRObjectType::node && !phases.contains(node);
}

bool isScheduleConcerned(const RyMultiProject& project, const RyLogicNode& node,
                         const GfDCUser& before) {
  const auto differs = [&](int field) {
    // An entry that isn't mapped has no value that could differ.
    return field >= 0 && node.readEntry(field) != before.readEntry(field);
  };
  const auto isEntryOther = [&](ScheduleEntry entry) {
    return differs(project.getScheduleData().getFieldIndex(entry));
  };
  if (std::ranges::any_of(kResults, isEntryOther)) return true;
  // A phase enters the net by its limits alone, so a change of its duration or its actual dates
  // doesn't count.
  if (!isTask(Phases(project), node)) return std::ranges::any_of(kLimits, isEntryOther);
  return std::ranges::any_of(kValuesOfNodes, isEntryOther) ||
         differs(project.getParameterData().getEncryptedYcDCEntry(PseudoField::calendar));
}

bool readsItsResults(const RyMultiProject& project, const RyLogicNode& node) {
  RyScheduleData& settings = project.getScheduleData();
  // Looks for results that the next run would take as input. If the planned start has the same
  // field as the early start, the date that one run writes is a limit for the next.
  const auto isResult = [&](ScheduleEntry given) {
    const int field = settings.getFieldIndex(given);
    return field >= 0 && std::ranges::any_of(kScheduledDates, [&](const auto& result) {
             return settings.getFieldIndex(result.first) == field;
           });
  };
  if (!isTask(Phases(project), node)) return std::ranges::any_of(kLimits, isResult);
  // Two more ways lead back to the early dates: transferNet reads the start when start nodes stay,
  // and lengthOf measures between them when there is no readable duration.
  return settings.getLinkedNodeGroupFixStartFlag() || std::ranges::any_of(kGivenDates, isResult) ||
         !durationIn(node, settings.getFieldIndex(ScheduleEntry::duration),
                     project.getProjectData().getTimeUnit());
}

std::optional<Text> explainUnreadableValue(RyMultiProject& project, const Phases& phases,
                                           PartOfNet part) {
  const ScheduleFields fields(project);
  const RyInterface& interface = project.getInterface();
  // Ends at the first value that can't be used, nodes before links. A date that can't be read
  // would otherwise enter the net as 0, which is none.
  for (const RyLogicNode* const node : part.nodes) {
    using Entries = std::span<const ScheduleEntry>;
    for (const ScheduleEntry entry : isTask(phases, *node) ? Entries(kValuesOfNodes) : kLimits) {
      if (const std::optional<Text> reason = fields.explainUnreadable(*node, entry)) {
        return formatText(u"The activity \"%1\" cannot be scheduled. %2",
                          {interface.getMainDataIDString(*node), *reason});
      }
    }
  }
  for (const RyLink* const link : part.links) {
    if (const auto reason = fields.explainUnreadable(*link, ScheduleEntry::linkDuration)) {
      return formatText(u"The link \"%1\" cannot be scheduled. %2",
                        {interface.getLinkIDString(*link), *reason});
    }
  }
  return std::nullopt;
}

void transferOptions(const RyScheduleData& settings, GfgsScheduler& scheduler) {
  for (const auto& [flag, option] : kSchedulerOptions) {
    scheduler.set(option, settings.getFlag(flag));
  }
  scheduler.set(GsSchedulerAttr::mode, settings.getCalculationOrder());
  scheduler.set(GsSchedulerAttr::zeroLagsByCalendar, settings.getForceRoundingDatesFlag());
}

// The points that phases get here for their links are tied to the tasks by ScheduledPhases::join,
// which has to come afterwards.
void transferNet(RyMultiProject& project, ScheduledPhases& phases, PartOfNet part) {
  const ScheduleFields fields(project);
  // Links go first, because isSuccessor looks at their counterparts in the net and at the types of
  // those.
  transferLinks(project, phases, fields, part.links);
  const bool startNodesStay = project.getScheduleData().getLinkedNodeGroupFixStartFlag();
  for (const RyLogicNode* const node : part.nodes) {
    if (!isTask(phases, *node)) continue;
    uint32_t start = fields.date(*node, ScheduleEntry::actualStart);
    const GfCalendar& calendar = *project.nodeCalendars().getEngineCalendar(node);
    const WorkLength length = lengthOf(project, fields, *node, calendar);
    // The tightest limits of the task and the phases around it hold: planned starts of 100 and 200
    // give 200, planned ends of 900 and 800 give 800.
    DateLimits limits = phases.limit(*node, [&](const RyLogicNode& each) {
      return DateLimits{fields.date(each, ScheduleEntry::plannedStart),
                        fields.date(each, ScheduleEntry::plannedEnd)};
    });
    // A start node stays where it was. If no link can move it, its former early start goes in as
    // the actual start. If one reaches the end of a phase around it, the former start is only a
    // lower limit, so that the task can still move later: a former start of 500 and a planned one
    // of 300 give 500. Without a former start, neither way changes anything.
    if (start == 0 && startNodesStay && !isSuccessor(project, phases, *node, false)) {
      const uint32_t former = fields.date(*node, ScheduleEntry::earlyStart);
      const bool canMove = isSuccessor(project, phases, *node, true);
      canMove ? limits.narrow({.start = former}) : void(start = former);
    }
    node->getGfgsNode()->setUp({.calendar = &calendar,
                                .timeUnit = length.unit,
                                .duration = length.amount,
                                .actualStart = start,
                                .actualEnd = fields.date(*node, ScheduleEntry::actualEnd),
                                .startNotEarlierThan = limits.start,
                                .endNotLaterThan = limits.end});
  }
}

RyDCList<RyLogicNode> writeScheduleResults(RyMultiProject& project, const Phases& phases,
                                           std::span<RyLogicNode* const> nodes) {
  const ScheduleFields fields(project);
  const std::unordered_set<int> summed = fieldsOfGroupDates(project);
  const auto isWritten = [&](const auto& result) { return fields.isMapped(result.first); };
  const auto isWrittenToPhases = [&](const auto& result) {
    return isWritten(result) && !summed.contains(fields.indexOf(result.first));
  };
  // When no float is mapped and phases gather each mapped date anyway, there is nothing to write
  // to them, and working out their results is spared.
  const bool writesPhases = std::ranges::any_of(kScheduledFloats, isWritten) ||
                            std::ranges::any_of(kScheduledDates, isWrittenToPhases);
  RyDCList<RyLogicNode> edits;
  for (RyLogicNode* const node : nodes) {
    const bool isPhase = phases.contains(*node);
    if (isPhase && !writesPhases) continue;
    const ActivityResults results = resultsOf(project, phases, *node);
    // Nothing in the node was scheduled, so its former values stay.
    if (results.earlyStart == 0) continue;
    // What the node has shown is what the edit tells of.
    const bool isCovered = !isPhase && node->ownDates().areCoveredIn(*node);
    // Copied before reveal, so that it holds the values shown until now; a copy made at the first
    // write would come too late.
    const auto shown = isCovered ? copyRecords(project, *node) : nullptr;
    if (isCovered) node->ownDates().reveal(*node);
    bool noted = false;
    // Runs before each write but notes the node once, as its records have changed by the second. A
    // node without a write gives no edit.
    const auto beforeWriting = [&] {
      if (!std::exchange(noted, true))
        edits.add(*node, isCovered ? shown : copyRecords(project, *node));
    };
    for (const auto& [entry, result] : kScheduledFloats) {
      if (!fields.isMapped(entry)) continue;
      const int amount = results.*result;
      // An empty field differs from 0: a float of 0 is written there, but not over a 0.
      if (const Text old = fields.text(*node, entry); !old.empty() && toInt(old) == amount)
        continue;
      beforeWriting();
      node->writeEntry(fields.indexOf(entry), amount);
    }
    for (const auto& each : kScheduledDates) {
      const auto& [entry, result] = each;
      if (!(isPhase ? isWrittenToPhases(each) : isWritten(each))) continue;
      const uint32_t date = results.*result;
      // No date is no reason to clear a field, and an equal one would only make a needless edit.
      if (date == 0 || date == fields.date(*node, entry)) continue;
      beforeWriting();
      fields.writeDate(*node, entry, date);
    }
    // The node was revealed for comparing and writing only. As nothing was written, it may be
    // covered again.
    if (isCovered && !noted) node->ownDates().coverUnlessChanged(*node);
  }
  return edits;
}

}  // namespace app
