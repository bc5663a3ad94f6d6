/*
 * Writes the outcome of a run into the records of operations and their assignments. For an
 * operation that is assigned to a group, the chosen member gets an assignment of its own, if
 * possible the one from an earlier run, and the group's assignment is hidden. write() comes first
 * and empties each entry of `leftOver_` that is used again or kept; dropEarlierResults() then
 * removes or hides what remains. groupResults() is complete only after write().
 */
#include "app/calendars/calendar_handler.h"
#include "app/data/record.h"
#include "app/model/document/project.h"
#include "app/planning/results/record_changes.h"
#include "app/planning/results/write_back.h"

namespace app::RyResourceScheduler {

OperationResults::OperationResults(const Context& context, const Problem& problem,
                                   RecordChanges& changes)
    : context_(context), problem_(problem), changes_(changes), leftOver_(problem.earlierResults) {
  // The map points into `leftOver_`, which therefore must not grow or shrink. If an operation has
  // two earlier assignments, the last is the one to use again, and the other stays a leftover.
  for (auto& [assignment, operation] : leftOver_) reusable_[operation] = &assignment;
}

void OperationResults::write(const Outcome& outcome) {
  // All given assignments are shown again first, since an earlier run may have hidden them. The
  // loop below hides those that this outcome replaces.
  for (const Watched<RyNode>& assignment : problem_.givenAssignments) {
    if (assignment.get()) {
      context_.fieldsOf(*assignment.get()).writeInteger(Field::assignmentIsVisible, 1);
    }
  }
  for (const OperationOutcome& each : outcome.operations) {
    if (!each.record.get()) continue;
    const bool hasGroup = each.operation && each.operation->isAssignedToGroup;
    // The first case that fits decides. An operation that is done thus keeps its member and
    // doesn't reach the last case, even with the status notNeeded.
    if (each.status == OperationStatus::booked && hasGroup && each.resource) {
      assignMember(*each.operation, *each.resource);
    } else if (each.operation && each.operation->progress == Progress::done) {
      keepMember(*each.operation);
    } else if (each.status == OperationStatus::notNeeded && !hasGroup && each.operation) {
      hide(each.operation->assignment);
    }
    changes_.change(each.record, RecordChanges::Kind::operation,
                    [&](RyNode& record) { writeOperation(each, context_.fieldsOf(record)); });
  }
}

void OperationResults::writeOperation(const OperationOutcome& outcome, const Fields& fields) const {
  fields.writeInteger(Field::operationResultStatus, static_cast<int>(outcome.status));
  if (outcome.status == OperationStatus::booked && outcome.resource) {
    writeResource(*outcome.resource, fields);
  }
  if (!outcome.dates) return;

  const OperationDates& dates = *outcome.dates;
  fields.writeDate(Field::operationResultStart, dates.start);
  fields.writeDate(Field::operationResultPreparationStart, dates.preparationStart);
  fields.writeDate(Field::operationResultEnd, dates.end);
  fields.writeDate(Field::operationResultPostEnd, dates.postEnd);
  fields.writeDate(Field::operationResultSupplementEnd, dates.supplementEnd);
  // Without a field for it, the duration needn't be calculated.
  if (!fields.has(Field::operationResultProcessingTime)) return;

  RyCalendarHandler& calendars = context_.project.getCalendarHandler();
  // The time counts by the calendar of the resource, or by the current one where it has none.
  const RyCalendar* const own = outcome.resource ? outcome.resource->calendar.get() : nullptr;
  fields.writeInteger(
      Field::operationResultProcessingTime,
      calendars.calcDuration(own ? *own : calendars.getCurrCalendar(), dates.start, dates.end));
}

void OperationResults::writeResource(const Resource& resource, const Fields& fields) const {
  const RyNode* const record = resource.record.get();
  // With tables, the resources that only keep time have no record, and so no ID to write.
  if (context_.usesTables() && !record) return;
  fields.writeText(Field::operationResultResourceID,
                   context_.usesTables() ? record->getIDString() : resource.name);
  if (context_.settings[TypeField::name][resource.type] >= 0) {
    fields.writeText(Field::operationResultResourceName, resource.name);
  }
}

void OperationResults::assignMember(const Operation& operation, const Resource& member) {
  if (!member.record.get()) return;
  const auto nameMember = [&, id = member.record.get()->getIDString()](RyNode& assignment) {
    // The fields of all types are emptied first. Otherwise an assignment that named a member of
    // type 0 and now gets one of type 1 would name both.
    for (int type = 0; type < context_.tables.resourceTypeCount(); ++type) {
      context_.fieldsOf(assignment, type).writeText(TypeField::assignmentResource, {});
    }
    const Fields fields = context_.fieldsOf(assignment, member.type);
    fields.writeText(TypeField::assignmentResource, id);
    fields.writeInteger(Field::assignmentIsResult, 1);
    fields.writeInteger(Field::assignmentIsVisible, 1);
  };
  hide(operation.assignment);

  Watched<RyNode> result;
  // The swap leaves an empty entry in `leftOver_`, so that dropEarlierResults() doesn't remove the
  // record that is in use again.
  if (Watched<RyNode>* const earlier = lookUp(reusable_, &operation)) std::swap(result, *earlier);
  if (result.get()) {
    changes_.change(result, RecordChanges::Kind::assignment, nameMember);
  } else if (const RyNode* const pattern = operation.assignment.get()) {
    result = changes_.create(*pattern, nameMember);
  }
  // The result is empty if there was neither an earlier record nor a pattern.
  groupResults_.push_back({&operation, result});
}

// Who has done the work stays assigned to it.
void OperationResults::keepMember(const Operation& operation) {
  Watched<RyNode>* const earlier = lookUp(reusable_, &operation);
  if (!earlier || !earlier->get()) return;
  // The member's assignment stands for the group's here too. Emptying the entry afterwards keeps
  // it from being dropped.
  hide(operation.assignment);
  *earlier = {};
}

void OperationResults::hide(const Watched<RyNode>& assignment) {
  if (!context_.has(Field::assignmentIsVisible)) return;
  changes_.change(assignment, RecordChanges::Kind::assignment, [&](RyNode& record) {
    context_.fieldsOf(record).writeInteger(Field::assignmentIsVisible, 0);
  });
}

void OperationResults::dropEarlierResults() {
  for (const Problem::EarlierResult& earlier : leftOver_) {
    // Without the field that marks results, the assignments are only hidden and not removed.
    if (context_.has(Field::assignmentIsResult)) {
      changes_.remove(earlier.assignment);
    } else {
      hide(earlier.assignment);
    }
  }
}

}  // namespace app::RyResourceScheduler
