/*
 * Schedules a project by building a net of activities and relations from the records of its nodes
 * and links, running the scheduler on it and writing the results back. ScheduleRecord stands
 * between the two sides: it looks up which entry holds a field and treats fields without one as
 * absent. Scheduling::run leads through the steps, and returns before the first write if the
 * scheduler reports an error.
 */
#include "engine/core/project/scheduling.h"

#include <unordered_map>

#include "calendar/scheduling/scheduler.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/stored_forms.h"
#include "engine/core/structure/structure.h"
#include "foundation/core/error.h"

namespace engine {
namespace {

using calendar::GsLink;
using calendar::GsNode;
using calendar::GsProject;
using calendar::GsScheduler;
using calendar::GsSchedulObject;
using enum ScheduleField;

// The fields of one node or link. Those without an entry have no value.
class ScheduleRecord {
 public:
  // An item may have no data container or one that is not stored. Both are allowed: stored_ is
  // then null, reads give 0 and differs is false.
  ScheduleRecord(const Scheduling& scheduling, const ProjectItem& item)
      : scheduling_(scheduling),
        hasData_(item.getDC()),
        stored_(dynamic_cast<YcStoredDC*>(item.getDC())) {}

  bool isStored() const { return stored_; }
  // True for a container of any class, so it does not promise that a value can be read; number and
  // time also look at stored_.
  bool has(ScheduleField field) const { return hasData_ && scheduling_.entryOf(field) > 0; }
  int32_t number(ScheduleField field) const {
    return stored_ && has(field) ? stored_->getLongValue(scheduling_.entryOf(field)) : 0;
  }
  Seconds time(ScheduleField field) const {
    return stored_ && has(field) ? stored_->getTimeValue(scheduling_.entryOf(field)) : 0;
  }

  // False also where nothing can be written, which makes it the guard for write.
  bool differs(ScheduleField field, int32_t value) const {
    return stored_ && has(field) && number(field) != value;
  }
  bool differs(ScheduleField field, Seconds value) const {
    return stored_ && has(field) && time(field) != value;
  }
  // Needs a stored container and an entry for the field, and checks neither: call it only after
  // differs has answered true.
  void write(ScheduleField field, int32_t value) const {
    stored_->setLongValue(scheduling_.entryOf(field), value);
  }
  void write(ScheduleField field, Seconds value) const {
    stored_->setTimeValue(scheduling_.entryOf(field), value);
  }

 private:
  const Scheduling& scheduling_;
  bool hasData_;
  YcStoredDC* stored_;
};

void takeWorkTime(GsSchedulObject& object, const ProjectItem& item) {
  object.set(&GsSchedulObject::calendar, item.getCalendar());
  object.set(&GsSchedulObject::timeUnit, item.getTimeUnit());
}

Ref<GsNode> makeActivity(const YcProjectNode& node, const ScheduleRecord& record) {
  const auto activity = make<GsNode>();
  takeWorkTime(*activity, node);
  activity->set(&GsNode::duration, static_cast<uint32_t>(record.number(duration)));
  activity->set(&GsNode::maximumDuration, static_cast<uint32_t>(record.number(maximumDuration)));
  activity->set(&GsNode::actualStart, record.time(actualStart));
  activity->set(&GsNode::actualEnd, record.time(actualEnd));
  activity->set(&GsNode::statusDate, record.time(statusDate));
  activity->set(&GsNode::startNotEarlierThan, record.time(startNotEarlierThan));
  activity->set(&GsNode::endNotLaterThan, record.time(endNotLaterThan));
  // Set only if the project has an entry for it, since the 0 that number gives for a missing field
  // would count as a real value. The same holds for the percentage below.
  if (record.has(remainingDuration)) {
    activity->setRemainingDuration(record.number(remainingDuration));
  }
  if (record.has(percentComplete)) activity->setPercentComplete(record.number(percentComplete));
  return activity;
}

Ref<GsLink> makeRelation(const YcProjectLink& link, const ScheduleRecord& record) {
  // has alone is not enough: for a container that is not stored, number would answer 0, and that
  // would be taken for the type instead of finishStart.
  const bool hasType = record.isStored() && record.has(relationType);
  const auto relation = make<GsLink>(
      hasType ? static_cast<GsLink::Type>(record.number(relationType)) : GsLink::Type::finishStart);
  takeWorkTime(*relation, link);
  relation->set(&GsLink::lag, record.number(lag));
  return relation;
}

// Each float is asked for only if there is an entry to write it to. The other options come
// straight from the settings.
void setOptions(GsScheduler& scheduler, const Scheduling& scheduling) {
  const std::pair<bool, GsScheduler::Option> options[] = {
      {scheduling.entryOf(totalFloat) > 0, GsScheduler::totalFloats},
      {scheduling.entryOf(freeFloat) > 0, GsScheduler::freeFloats},
      {scheduling.entryOf(independentFloat) > 0, GsScheduler::independentFloats},
      {scheduling.entryOf(freeBackwardFloat) > 0, GsScheduler::freeBackwardFloats},
      {scheduling.elasticForward, GsScheduler::elasticForward},
      {scheduling.elasticBackward, GsScheduler::elasticBackward},
      {scheduling.startNodesLate, GsScheduler::startNodesLate},
      {scheduling.endNodesEarly, GsScheduler::endNodesEarly},
  };
  for (const auto& [on, option] : options) {
    // Options that are off are removed explicitly, so the outcome does not depend on what a new
    // scheduler starts with.
    on ? scheduler.addOptions(option) : scheduler.removeOptions(option);
  }
}

int runScheduler(GsProject& net, const Scheduling& scheduling) {
  Local<GsScheduler> scheduler;
  setOptions(scheduler, scheduling);
  int result;
  try {
    result = scheduler.schedule(net);
  } catch (const KlError& error) {
    result = error.getErrorCode();
  }
  if (result == Result::noProjectStart) return Result::scheduleHasNoStart;
  return result == Result::netHasCycle ? Result::scheduleHasCycle : result;
}

// Tells whether the record has changed.
bool writeResults(YcProjectNode& node, const ScheduleRecord& record,
                  const GsSchedulObject::Results& results) {
  bool changed = false;
  // Writes one result if it differs. The node is invalidated before the first write only, because
  // after that its old place can no longer be told from the data. If the early start and early end
  // both change, the second write finds `changed` set and skips this.
  const auto update = [&](ScheduleField field, auto value) {
    if (!record.differs(field, value)) return;
    if (!std::exchange(changed, true)) invalidateNodeInCharts(node);  // where it was
    record.write(field, value);
  };
  update(earlyStart, results.early.start);
  update(earlyEnd, results.early.end);
  update(lateStart, results.late.start);
  update(lateEnd, results.late.end);
  update(totalFloat, results.totalFloat);
  update(freeFloat, results.freeFloat);
  update(independentFloat, results.independentFloat);
  update(freeBackwardFloat, results.freeBackwardFloat);
  if (!changed) return false;
  // The charts have to take over the new data first; only then does invalidating cover the new
  // place.
  node.showData();
  invalidateNodeInCharts(node);
  return true;
}

}  // namespace

Scheduling::Scheduling(YcProject& project) : project_(project) {
  // Every value below 1 means that a field has no entry, so the -1 here and the 0 for the relation
  // type have the same effect until the caller sets them.
  entries_.fill(-1);
  entryOf(relationType) = 0;
}

// Each run builds the scheduler's net anew. It has to read every record anyway, and so nodes and
// links need not keep a second self up to date between the runs.
int Scheduling::run(YcStructure* given, std::vector<YcProjectNode*>* changed) {
  // Without a node table there is nothing to schedule. This counts as success and leaves the
  // scheduled start and end as they were.
  if (!project_.findTable(ProjectTable::nodes)) return Result::ok;
  const YcStructure& structure = given ? *given : project_.getMainNet();
  NodeList nodes = project_.getNodes();
  // Nodes of bundles are no activities. With a given structure, nodes outside its graph drop out
  // too; without one, nodes that have no link in the main net still take part.
  std::erase_if(nodes, [&](const YcProjectNode* node) {
    return node->isA() == YcBundleNode::classId || (given && !given->graph().contains(*node));
  });

  Local<GsProject> net(project_.getSystem());
  net.given = {start, end};
  net.setStatusDate(statusDate);
  net.setProjectCalendar(calendar.get());
  net.setTimeUnit(timeUnit);
  // Plain pointers: the net has to keep the activities alive until their results are read at the
  // end.
  std::unordered_map<const YcProjectNode*, GsNode*> activities(nodes.size());
  for (const YcProjectNode* node : nodes) {
    const Ref<GsNode> activity = makeActivity(*node, {*this, *node});
    net.addNode(activity.get());
    activities[node] = activity.get();
  }
  for (const YcProjectLink* link : structure.getLinks()) {
    const auto from = activities.find(link->getPredecessor());
    const auto to = activities.find(link->getSuccessor());
    // A link takes part only if both its ends do. One that leads to a node left out above has no
    // activity there and is skipped.
    if (from == activities.end() || to == activities.end()) continue;
    net.addLink(from->second, to->second, makeRelation(*link, {*this, *link}).get());
  }

  // Leaves before anything is stored, so after a failure the records and the scheduled dates are
  // still those from before.
  if (const int result = runScheduler(net, *this)) return result;
  scheduledStart = net.scheduled.start;
  scheduledEnd = net.scheduled.end;
  for (YcProjectNode* node : nodes) {
    const bool differs = writeResults(*node, {*this, *node}, activities[node]->results());
    // Appends to the caller's list without clearing it.
    if (differs && changed) changed->push_back(node);
  }
  return Result::ok;
}

void Scheduling::fields(Fields& f) {
  // The order is that of the archive and must stay: the first 18 entries, the three dates, and
  // only then the entry of the relation type, which is the last in the array. A new field in the
  // enumeration would shift all that follows. The scheduled start and end are not saved.
  for (int8_t& entry : std::span(entries_).first(entries_.size() - 1)) f.i8(entry);
  f.u32(start).u32(end).u32(statusDate).i8(entries_.back()).ref(calendar);
  timeUnitField(f, timeUnit);
  f.i32(elasticForward).i32(elasticBackward).i32(startNodesLate).i32(endNodesEarly);
}

}  // namespace engine
