/*
 * Finds, changes and evaluates the filters of a chart through handles that callers hold. A handle
 * leads to a binding, which is either an element of the project's filter handler or the marker for
 * the marked nodes, and each member first settles which of the two it has. Edits to sub-conditions
 * go through `editFilter`, which works on a copy of the values and tells the chart only after a
 * real change that was accepted. Handles to sub-conditions share a list of positions with their
 * filter, so whoever inserts or removes one has to update that list before the values.
 */
#include "gantt/filter.h"

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/filters/filter_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "control/data/record_binding.h"
#include "control/dialogs/filter_editing.h"
#include "control/filters/filter_binding.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

constexpr int kAtTheEnd = -1;

// Stands for the selection, and has no element.
class MarkedNodesBinding : public Binding {
 public:
  using Binding::Binding;
  const void* identity() const override { return &chart().selection(); }
};

// An empty handle answers false here, so it goes on to `readElement` or `call` like that of an
// ordinary filter.
bool isMarkedNodesFilter(const YcFilter& filter) {
  return filter && dynamic_cast<const MarkedNodesBinding*>(Access::of(filter).get());
}

// For the members of YcFilter: that of the marked nodes gives the neutral answer.
template <class Value, class Read>
Value readFilter(const YcFilter& filter, Value neutral, const Read& read) {
  return isMarkedNodesFilter(filter) ? neutral : readElement(filter, neutral, read);
}

// For the marked nodes the change doesn't run, and the caller gets a default-constructed answer:
// false from `Edit`, an empty handle from `AddSubCondition`, nothing from the setters. The return
// type of `change` therefore has to be default-constructible or void.
template <class Change>
auto changeFilter(const YcFilter& filter, const Change& change) {
  using Answer = std::invoke_result_t<Change, ElementBinding&>;
  return isMarkedNodesFilter(filter) ? Answer() : call(filter, change);
}

// The collection and `DataFilter` both build their list here, so they look names up in the same
// handler.
std::shared_ptr<ElementList> filterListOf(ActXBaseControl& control) {
  return std::make_shared<ElementList>(control, control.project().getFilterHandler());
}

// One that nothing uses, as while it gets its conditions, shows nowhere.
void showFilterChange(const ElementBinding& filter) {
  if (!filter.isUsed()) return filter.project().getFilterHandler().noteChange();
  filter.chart().nodes().handleFilterChanged(filterOf(filter).getName());
}

int countSubConditions(const ElementBinding& filter) {
  return filterOf(filter).getEditedValues().getNoOfSubconditions();
}

// The filter's own check isn't enough, as it is asked separately from the check of its
// sub-conditions. Both have to hold before a specification is given out.
bool isValidFilter(const ElementBinding& filter) {
  return filterOf(filter).isValid() && filterOf(filter).getEditedValues().areAllValid();
}

// The binding takes its shared position from the filter's list when it is made, so the list must
// already have a place for `index`.
YcFilterSubCondition subConditionAt(const ElementBinding& filter, int index) {
  return handleFor<YcFilterSubCondition>(std::make_shared<SubConditionBinding>(filter, index));
}

// `one` is taken by value because `CopySubCondition` passes an element of the very values that the
// edit replaces.
YcFilterSubCondition insertSubCondition(const ElementBinding& filter, int index, Subcondition one) {
  // With three sub-conditions, -1 to 3 are allowed. Both -1 and 3 append, since -1 is turned into
  // the count, and 0 puts the new one first.
  checkRange(index, kAtTheEnd, countSubConditions(filter));
  if (index == kAtTheEnd) index = countSubConditions(filter);
  // The position list grows first: the handle made next needs the new place, and the handles
  // behind it have to move on before the edit makes the chart look at the filter.
  subConditionsOf(filter).inserted(index);
  const YcFilterSubCondition inserted = subConditionAt(filter, index);
  editFilter(filter, [&](RyFilterValueArr& values) { values.insertSubcondition(index, one); });
  return inserted;
}

// A record that the chart doesn't show is lent to a carrier, which fetches the related ones.
bool passesFilter(RyMultiProject& project, const RyFilter& filter, RyNode& record) {
  // A record on show already has an object that the filter can judge, so no carrier has to be
  // filled for it.
  if (const GfDCUser* const shown = record.getGfDCUser()) {
    return filter.evaluateFilterForDCUser(shown);
  }
  // The carrier lives only for this one evaluation. It needs its context and the record before the
  // relationships are resolved, because the related records are found starting from that record.
  RyDCCarrier carrier(project);
  carrier.setContextYcDCIndex(record.getYcDCIndex());
  carrier.setDataContainer(&record, record.getYcDCIndex());
  project.getDataTableHandler().relationships().connectDataRecordsByResolvingRelationships(
      carrier, record.getYcDCIndex(), {.reset = false, .report = false});
  return filter.evaluateFilterForDCUser(&carrier);
}

}  // namespace

// `edit` gets a copy, so the filter keeps its old values if `edit` throws. An edit that leaves the
// values equal ends early and costs no update of the chart. Otherwise the answer of
// `setEditedValues` decides whether the chart is told.
void detail::editFilter(const ElementBinding& filter,
                        const std::function<void(RyFilterValueArr&)>& edit) {
  RyFilterValueArr values = filterOf(filter).getEditedValues();
  edit(values);
  if (values == filterOf(filter).getEditedValues()) return;
  if (filterOf(filter).setEditedValues(std::move(values))) showFilterChange(filter);
}

// The control

YcFilterCollection YcGantt::FilterCollection() const {
  return handleFor<YcFilterCollection>(call(*this, filterListOf));
}

YcFilter YcGantt::DataFilter() const {
  // The return type is spelled out because the two branches yield pointers to different bindings,
  // which a lambda can't deduce. A chart that is filtered but has no filter name is showing the
  // marked nodes, which is the state `SetDataFilter` sets up for them.
  return handleFor<YcFilter>(call(*this, [](ActXBaseControl& control) -> std::shared_ptr<Binding> {
    const NodeCollections& nodes = control.chart().nodes();
    if (nodes.isFiltered() && nodes.getDataFilterName().empty()) {
      return std::make_shared<MarkedNodesBinding>(control);
    }
    return filterListOf(control)->byName(nodes.getDataFilterName());
  }));
}

// An empty handle takes the filter off. The marked nodes are set with an empty name plus manual
// selection, and only a named filter goes through the checks and questions below. The marker has
// to be tried before `ElementBinding`, since it is no element and would be refused there.
void YcGantt::SetDataFilter(const YcFilter& filter) {
  call(*this, [&](ActXBaseControl& control) {
    if (isNone(filter)) return control.chart().setDataFilter({});
    if (argumentOf<MarkedNodesBinding>(filter, control)) {
      return control.chart().setDataFilter({}, ManualSelection::on);
    }
    const auto named = argumentOf<ElementBinding>(filter, control);
    if (!named) refuse<YcElementDoesNotExistException>();
    // Only a filter for the main data table may filter the chart, so one that is defined for
    // another table is stopped here.
    checkReferenceElement(control, named->object().getName(), ElementType::filter,
                          static_cast<int>(TableKind::mainData));
    const Text name = named->object().getName();
    // Answers given to input boxes belong to one use of the filter. Setting the filter that is
    // already active keeps them, while changing to another one clears them, so that the user is
    // asked anew. The asking has to come before the chart applies the filter, which needs the
    // values.
    if (control.chart().nodes().getDataFilterName() != name) filterOf(*named).resetInputBoxValues();
    askForFilterInput(*named);
    control.chart().setDataFilter(name);
  });
}

// The collection

GANTT_ELEMENTS(YcFilterCollection, YcFilter, Filter)
GANTT_ADMIN(YcFilterCollection)
GANTT_ADD_AND_COPY(YcFilterCollection, YcFilter)
GANTT_REMOVE(YcFilterCollection)

YcFilter YcFilterCollection::MarkedNodesFilter() const {
  return handleFor<YcFilter>(call(*this, [](ElementList& list) {
    return std::make_shared<MarkedNodesBinding>(list.control());
  }));
}

// The filter has to be in the list before it can be checked. If it proves invalid, it is still the
// last one, so `deleteLastFilter` takes away just that filter, and the caller gets an empty
// handle. Nothing may add another filter between the two steps.
YcFilter YcFilterCollection::AddBySpecification(const std::string& specification) const {
  return handleFor<YcFilter>(call(*this, [&](ElementList& list) -> ElementList::Element {
    ElementList::Element added = list.addBySpecification(fromUtf8(specification));
    if (filterOf(*added).isValid()) return added;
    list.project().getFilterHandler().deleteLastFilter();
    return nullptr;
  }));
}

// One filter

std::string YcFilter::Name() const {
  return isMarkedNodesFilter(*this) ? std::string() : getElementName(*this);
}

void YcFilter::SetName(const std::string& name) const {
  changeFilter(*this, [&](ElementBinding& filter) { filter.rename(fromUtf8(name)); });
}

std::string YcFilter::Specification() const {
  return toUtf8(readFilter(*this, Text(), [](ElementBinding& filter) {
    if (!isValidFilter(filter)) refuse<YcFilterInvalidException>();
    return filter.getSpecification();
  }));
}

bool YcFilter::IsValid() const {
  return isMarkedNodesFilter(*this) ||
         readElement(*this, false, [](ElementBinding& filter) { return isValidFilter(filter); });
}

// The call takes a plain `Binding`, so that the marked nodes get here too. For them each record
// passes, without a look at the selection. An empty handle or one that isn't a record is refused
// first, before the user is asked for any input.
bool YcFilter::Evaluate(const Handle& object) const {
  return call(*this, [&](Binding& bound) {
    const auto record =
        !isEmpty(object) ? argumentOf<RecordBinding>(object, bound.control()) : nullptr;
    if (!record) refuse<YcInvalidObjectForFilterEvaluationException>();
    const auto* const filter = dynamic_cast<const ElementBinding*>(&bound);
    if (filter) askForFilterInput(*filter);
    return !filter || passesFilter(bound.project(), filterOf(*filter), record->object());
  });
}

YcDataTableType YcFilter::DataDefinitionTable() const {
  return readFilter(*this, YcDataTableType::ycMaindata, [](ElementBinding& filter) {
    return static_cast<YcDataTableType>(filterOf(filter).getTableType());
  });
}

// The table can change only while there are no sub-conditions, because their field codes were
// worked out for the present table. With two tables, 0 and 1 are in range.
void YcFilter::SetDataDefinitionTable(YcDataTableType table) const {
  changeFilter(*this, [&](ElementBinding& filter) {
    const int kind = static_cast<int>(table);
    checkRange(kind >= 0 && kind < filter.project().getInterface().getNoOfTables());
    if (countSubConditions(filter) > 0) refuse<YcFilterDataDefTableNotChangeableException>();
    filterOf(filter).setTableType(static_cast<TableKind>(kind));
  });
}

bool YcFilter::StringsCaseSensitive() const {
  return readFilter(*this, false,
                    [](ElementBinding& filter) { return filterOf(filter).isCaseSensitive(); });
}

// False means that the dialog brought no change to take over, and then the chart isn't told.
bool YcFilter::Edit() const {
  return changeFilter(*this, [](ElementBinding& filter) {
    if (!editInFilterDialog(filter)) return false;
    showFilterChange(filter);
    return true;
  });
}

void YcFilter::SetStringsCaseSensitive(bool sensitive) const {
  changeFilter(*this, [&](ElementBinding& filter) {
    if (sensitive == filterOf(filter).isCaseSensitive()) return;
    filterOf(filter).setCaseSensitive(sensitive);
    showFilterChange(filter);
  });
}

bool YcFilter::DatesWithHourAndMinute() const {
  return readFilter(*this, false, [](ElementBinding& filter) {
    return comparesHourAndMinute(filterOf(filter).getEditedValues());
  });
}

void YcFilter::SetDatesWithHourAndMinute(bool exact) const {
  changeFilter(*this, [&](ElementBinding& filter) {
    editFilter(filter, [&](RyFilterValueArr& values) { compareHourAndMinute(values, exact); });
  });
}

// Its sub-conditions

int YcFilter::SubConditionCount() const {
  return readFilter(*this, 0, [](ElementBinding& filter) { return countSubConditions(filter); });
}

// An index out of range gives an empty handle here, whereas `CopySubCondition` and
// `RemoveSubCondition` refuse it.
YcFilterSubCondition YcFilter::SubCondition(int index) const {
  return readFilter(*this, YcFilterSubCondition(), [&](ElementBinding& filter) {
    const bool exists = index >= 0 && index < countSubConditions(filter);
    return exists ? subConditionAt(filter, index) : YcFilterSubCondition();
  });
}

// All bindings are gathered before the walk starts, so a sub-condition that the loop body adds
// isn't visited. The marked nodes give `end()`, an empty walk.
Iterator<YcFilterSubCondition> YcFilter::begin() const {
  return readFilter(*this, end(), [](ElementBinding& filter) {
    std::vector<std::shared_ptr<Binding>> all;
    for (int index = 0; index < countSubConditions(filter); ++index) {
      all.push_back(std::make_shared<SubConditionBinding>(filter, index));
    }
    return Iterator<YcFilterSubCondition>(walkOver(filter.control(), std::move(all)));
  });
}

Iterator<YcFilterSubCondition> YcFilter::end() const { return {}; }

YcFilterSubCondition YcFilter::AddSubCondition(int index) const {
  return changeFilter(
      *this, [&](ElementBinding& filter) { return insertSubCondition(filter, index, {}); });
}

YcFilterSubCondition YcFilter::CopySubCondition(int source, int target) const {
  return changeFilter(*this, [&](ElementBinding& filter) {
    // For a filter without sub-conditions the range is 0 to -1, so no source passes. `target` is
    // checked later, by `insertSubCondition`.
    checkRange(source, 0, countSubConditions(filter) - 1);
    return insertSubCondition(filter, target,
                              filterOf(filter).getEditedValues().subconditions[source]);
  });
}

void YcFilter::RemoveSubCondition(int index) const {
  changeFilter(*this, [&](ElementBinding& filter) {
    checkRange(index, 0, countSubConditions(filter) - 1);
    // The positions change before the values. When the second of three is removed, its handles
    // count as gone and those of the third move from 2 to 1, before the edit can lead anyone to
    // look through them.
    subConditionsOf(filter).removed(index);
    editFilter(filter, [&](RyFilterValueArr& values) { values.deleteSubconditionAt(index); });
  });
}

}  // namespace gantt
