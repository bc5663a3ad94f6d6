#include "app/model/document/schedule_transfer.h"

#include <array>
#include <unordered_set>
#include <utility>
#include <vector>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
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

constexpr std::pair<ScheduleEntry, GsNodeAttr::Both<Chars>> kGivenDates[] = {
    {ScheduleEntry::actualEnd, GsNodeAttr::actualEnd},
    {ScheduleEntry::plannedStart, GsNodeAttr::startNotEarlierThan},
    {ScheduleEntry::plannedEnd, GsNodeAttr::endNotLaterThan},
};
constexpr std::pair<ScheduleEntry, GsScheduledAttr::Get<Chars>> kScheduledDates[] = {
    {ScheduleEntry::earlyStart, GsScheduledAttr::earlyStart},
    {ScheduleEntry::earlyEnd, GsScheduledAttr::earlyEnd},
    {ScheduleEntry::lateStart, GsScheduledAttr::lateStart},
    {ScheduleEntry::lateEnd, GsScheduledAttr::lateEnd},
};
constexpr std::pair<ScheduleEntry, GsScheduledAttr::Get<int>> kScheduledFloats[] = {
    {ScheduleEntry::totalFloat, GsScheduledAttr::totalFloat},
    {ScheduleEntry::freeFloat, GsScheduledAttr::freeFloat},
};

GsLinkType linkTypeNamed(TextView relation) {
  if (relation == u"SS") return GsLinkType::startStart;
  if (relation == u"SF") return GsLinkType::startFinish;
  return relation == u"FF" ? GsLinkType::finishFinish : GsLinkType::finishStart;
}

// Reads and writes the fields that scheduling works on. One that isn't mapped reads as empty.
class ScheduleFields {
 public:
  explicit ScheduleFields(const RyMultiProject& project) {
    for (int entry = 0; entry < kScheduleEntries; ++entry) {
      const int field = project.getScheduleData().getFieldIndex(ScheduleEntry{entry});
      const bool holdsDates =
          project.getDataTableHandler().getDataTableFieldDataTypeByEncryptedYcDCEntry(field) ==
          DataFieldType::dateTime;
      fields_[entry] = {field, holdsDates ? EntryCode::dateText : EntryCode::text};
    }
  }

  int indexOf(ScheduleEntry entry) const { return at(entry).index; }
  bool isMapped(ScheduleEntry entry) const { return indexOf(entry) >= 0; }
  Text text(const GfDCUser& object, ScheduleEntry entry) const {
    return object.readEntry(at(entry).index, at(entry).code).value_or(Text());
  }
  int number(const GfDCUser& object, ScheduleEntry entry) const {
    return toInt(text(object, entry));
  }
  void write(GfDCUser& object, ScheduleEntry entry, TextView text) const {
    object.writeEntry(at(entry).index, text, at(entry).code);
  }

 private:
  struct Field {
    int index;
    EntryCode code;
  };
  const Field& at(ScheduleEntry entry) const { return fields_[static_cast<int>(entry)]; }

  std::array<Field, kScheduleEntries> fields_;
};

// Answers the nodes to which a link leads.
std::unordered_set<const RyLogicNode*> transferLinks(RyMultiProject& project, GfgsProject& net,
                                                     const ScheduleFields& fields) {
  std::unordered_set<const RyLogicNode*> successors;
  const bool needsSuccessors = project.getScheduleData().getLinkedNodeGroupFixStartFlag();
  const bool hasTypeField = project.getParameterData().getLinkTypeFieldID() >= 0;
  for (RyLink* const link : project.records().getAllLinks()) {
    if (needsSuccessors) successors.insert(link->getSuccessor());
    if (fields.number(*link, ScheduleEntry::ignoreLink) == 1) {
      link->deleteGfgsLink();
    } else if (GfgsLink* const scheduled = link->provideGfgsLink(net)) {
      const Text type = hasTypeField ? project.records().getRelationTypeText(*link)
                                     : project.getInterface().normaliseRelationType(
                                           fields.text(*link, ScheduleEntry::relationType));
      scheduled->set(GsLinkAttr::type, linkTypeNamed(type));
      scheduled->set(GsLinkAttr::lag, fields.number(*link, ScheduleEntry::linkDuration));
    }
  }
  return successors;
}

bool isActivity(const RyLogicNode& node) {
  const RyNode* const record = node.getRecord();
  return record && record->getDRObjectType() == DRObjectType::node;
}

std::unordered_set<int> fieldsOfSummaryBars(RyMultiProject& project) {
  std::unordered_set<int> fields;
  if (RyBarChart* const chart = project.getRyBarChart()) {
    for (const SummaryLayer& layer : findSummaryLayers(*chart))
      fields.insert({layer.start, layer.end});
  }
  return fields;
}

}  // namespace

void transferOptions(const RyScheduleData& settings, GfgsScheduler& scheduler) {
  for (const auto& [flag, option] : kSchedulerOptions) {
    scheduler.set(option, settings.getFlag(flag));
  }
  scheduler.set(GsSchedulerAttr::mode, settings.getCalculationOrder());
  scheduler.set(GsSchedulerAttr::zeroLagsByCalendar, settings.getForceRoundingDatesFlag());
}

void transferNet(RyMultiProject& project, GfgsProject& net) {
  const ScheduleFields fields(project);
  std::vector<RyLogicNode*> nodes = project.records().getAllNodes();
  std::erase_if(nodes, [](const RyLogicNode* node) { return !isActivity(*node); });
  for (RyLogicNode* const node : nodes) node->provideGfgsNode(net);
  const auto successors = transferLinks(project, net, fields);
  const bool startNodesStay = project.getScheduleData().getLinkedNodeGroupFixStartFlag();

  for (const RyLogicNode* const node : nodes) {
    GfgsNode* const activity = node->getGfgsNode();
    activity->set(GsScheduledAttr::timeUnit, project.getProjectData().getTimeUnit());
    activity->set(GsScheduledAttr::calendar, project.nodeCalendars().getEngineCalendar(node));
    activity->set(GsNodeAttr::duration, fields.number(*node, ScheduleEntry::duration));
    for (const auto& [entry, date] : kGivenDates) activity->set(date, fields.text(*node, entry));

    Text start = fields.text(*node, ScheduleEntry::actualStart);
    if (start.empty() && startNodesStay && !successors.contains(node)) {
      start = fields.text(*node, ScheduleEntry::earlyStart);
    }
    activity->set(GsNodeAttr::actualStart, start);
  }
}

bool hasSummedDates(const RyLogicNode& node) {
  const RyBarGroup* const group = node.getHeadedGroup();
  return group && group->summaryBar().hasDates();
}

RyDCList<RyLogicNode> writeScheduleResults(RyMultiProject& project,
                                           std::span<RyLogicNode* const> nodes) {
  const ScheduleFields fields(project);
  const std::unordered_set<int> summed = fieldsOfSummaryBars(project);
  RyDCList<RyLogicNode> edits;
  for (RyLogicNode* const node : nodes) {
    const GfgsNode* const activity = node->getGfgsNode();
    if (!activity) continue;
    bool noted = false;
    const auto beforeWriting = [&] {
      if (!std::exchange(noted, true)) edits.add(*node, copyRecords(project, *node));
    };
    for (const auto& [entry, result] : kScheduledFloats) {
      if (!fields.isMapped(entry)) continue;
      const int amount = activity->get(result);
      if (const Text old = fields.text(*node, entry); !old.empty() && toInt(old) == amount)
        continue;
      beforeWriting();
      node->writeEntry(fields.indexOf(entry), amount);
    }
    for (const auto& [entry, result] : kScheduledDates) {
      if (!fields.isMapped(entry)) continue;
      if (hasSummedDates(*node) && summed.contains(fields.indexOf(entry))) continue;
      const Text date = activity->get(result);
      if (date.empty() || date == fields.text(*node, entry)) continue;
      beforeWriting();
      fields.write(*node, entry, date);
    }
  }
  return edits;
}

}  // namespace app
