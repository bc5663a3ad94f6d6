/*
 * Words the warnings of a planning run, keeps them, and later tells the project's view of them.
 * add and addReason build the finished text at once and append it to entries_. raise walks on from
 * raised_, the number of entries already dealt with, so that repeated calls go on where the last
 * one ended.
 */
#include "app/planning/warnings.h"

#include <iterator>

#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/model/document/project.h"

namespace app::RyResourceScheduler {

namespace {

// In the order of their numbers.
constexpr TextView kTexts[] = {
    u"No operation has an assignment.",
    u"It names no resource.",
    u"The resource that it names doesn't exist.",
    u"It names no operation.",
    u"The operation that it names doesn't exist.",
    u"Its operation has another timing resource already.",
    u"It names no task.",
    u"The task that it names doesn't exist.",
    u"Its quantity is 0.",
    u"It has no time between its release and its due date.",
    u"The group that it names doesn't exist.",
    u"It has no curve for its capacity, and so no capacity.",
    u"The curve for its capacity is 0 throughout.",
    u"It has no curve that could show the result. The plan doesn't need one.",
    u"The curve that would show the result is no curve of points that are set.",
    u"Its start is locked outside of the time that is planned.",
    u"Its release date lies outside of the time that is planned.",
    u"Its due date lies outside of the time that is planned.",
    u"It has a single time step between its release and its due date.",
    u"It overlaps by more items than there are.",
    u"Its work in process is out of range.",
    u"There is no histogram of its name.",
    u"The calendar that it names doesn't exist.",
    u"Its load per item is 0.",
    u"Its load per item is 0.",
    u"It needs more capacity than can be planned.",
};
// Compares the count alone: with 26 texts the last warning must have the number 25. Two texts in
// the wrong order would still compile.
static_assert(std::size(kTexts) == static_cast<std::size_t>(Warning::demandBeyondLimit) + 1);

Text textOf(const RyNode& record, TextView text) {
  return formatText(u"%1 \"%2\": %3",
                    {record.getDataTable().getName(), record.getIDString(), Text(text)});
}

// A resource wins over the record; without either, the bare sentence is left.
Text textOf(Warning warning, const RyNode* record, TextView resource) {
  const Text text(kTexts[static_cast<int>(warning)]);
  if (!resource.empty()) return formatText(u"\"%1\": %2", {resource, text});
  return record ? textOf(*record, text) : text;
}

}  // namespace

void Warnings::add(Warning warning, RyNode* record, TextView resource) {
  entries_.push_back({warning, record, textOf(warning, record, resource)});
}

void Warnings::addReason(Warning warning, RyNode& record, TextView reason) {
  entries_.push_back({warning, &record, textOf(record, reason)});
}

bool Warnings::raise() {
  while (raised_ < entries_.size()) {
    // Counted before the view is called, so that a handler that throws doesn't get the same entry
    // again with the next raise.
    const Entry& entry = entries_[raised_++];
    // Without a view the entry counts as raised all the same.
    ChartView* const view = project_.getView();
    if (view &&
        view->eventResourceSchedulingWarning(entry.warning, entry.record.get(), entry.text)) {
      // With five entries and a stop at the second, raised_ is 2: two stay in all(), and three go.
      entries_.resize(raised_);
      return false;
    }
  }
  return true;
}

}  // namespace app::RyResourceScheduler
