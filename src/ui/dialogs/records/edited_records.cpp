/*
 * Keeps what a user enters for a set of chart records apart from those records until it is
 * applied. set() puts a value into the entry of the current record, check() tries the entries on
 * loose copies, and apply() hands them to the record writer. check() belongs right before apply(),
 * which doesn't compare keys or link ends itself. A record can leave the chart in the meantime, so
 * its pointer is fetched afresh through whileInChart(). index_ and modified_ describe the list of
 * entries, and dropGone() brings both back in line with it.
 */
#include "ui/dialogs/records/edited_records.h"

#include <algorithm>
#include <unordered_set>

#include "app/appearance/visitor_pictures.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/event_list.h"
#include "app/data/field_dates.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_names.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace ui {
namespace {

using app::FieldValue;
using app::RefusalText;
using app::RyNode;

// Null when the record has gone, or its node or link.
RyNode* whileInChart(const app::Watched<RyNode>& record) {
  return record.get() && record.get()->getGfDCUser() ? record.get() : nullptr;
}

// A record may have no logic node, so callers test for null before they use the group.
const app::RyBarGroup* groupHeadedBy(const RyNode& record) {
  return record.getLogicNode() ? record.getLogicNode()->getHeadedGroup() : nullptr;
}

// Goes through the interface as copyWith() does in the other direction, so that set() can compare
// the answer with an entered value.
FieldValue storedValue(const RyNode& record, int field) {
  const app::RyDataTable& table = record.getDataTable();
  return table.getInterface().copyDataContainerToOCXData(table.getInterfaceTableIndex(), record,
                                                         field);
}

// A copy with these values; null when one of them doesn't fit its field.
std::unique_ptr<RyNode> copyWith(const RyNode& record, const std::map<int, FieldValue>& values) {
  const app::RyDataTable& table = record.getDataTable();
  std::unique_ptr<RyNode> copy = record.makeLooseCopy();
  // Stops at the first value that is refused. Only the loose copy has been written by then, and it
  // is thrown away, so the record stays as it was.
  const bool fits = std::ranges::all_of(values, [&](const auto& each) {
    return table.getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(), *copy,
                                                           each.first, each.second);
  });
  return fits ? std::move(copy) : nullptr;
}

// `taken` has the new IDs of the records that were checked before.
std::optional<Text> checkNewKey(const RyNode& record, const RyNode& changed,
                                std::unordered_set<Text>& taken) {
  const app::RyDataRecordCollection& table = record.getDataRecordCollection();
  const auto [id, error] = table.examineID(changed, &record);
  // An ID that stays the same needs no test and isn't put into `taken`.
  if (id == table.examineID(record, &record).id) return std::nullopt;
  const app::RyGlobalDataHolder& holder =
      record.getDataTable().getInterface().getGlobalDataHolder();
  if (error == app::DataError::keyEmpty) return holder.getText(RefusalText::idEmpty);
  // `taken` finds clashes among IDs that are still waiting. When two records are both to become
  // "7", the first insert succeeds and the second answers false, which leads to the refusal below;
  // so does any other error of the table.
  if (error == app::DataError::none && taken.insert(id).second) return std::nullopt;
  return app::formatText(holder.getText(RefusalText::idInUse), {id});
}

}  // namespace

EditedRecords::EditedRecords(app::RyBarChart& chart, RecordMode mode,
                             const std::vector<RyNode*>& records, Age age)
    : chart_(chart), mode_(mode), age_(age) {
  for (RyNode* const record : records) entries_.push_back({record});
  // Records that aren't in the chart to begin with are left out at once, so size() may be less
  // than the number passed in.
  dropGone();
}

RyNode* EditedRecords::current() const {
  // The first test covers an empty list, where index_ is 0. moveTo() takes its index unchecked, so
  // callers keep it from 0 to size() - 1.
  return index_ < size() ? whileInChart(entries_[index_].record) : nullptr;
}

std::vector<std::pair<int, FieldValue>> EditedRecords::dropGone() {
  const auto isGone = [](const Entry& entry) { return !whileInChart(entry.record); };
  std::vector<std::pair<int, FieldValue>> lost;
  for (const Entry& entry : entries_) {
    if (isGone(entry)) lost.insert(lost.end(), entry.values.begin(), entry.values.end());
  }
  // Counts the gone entries before the current one while they are still in the list, so that
  // index_ follows its record. With five entries, index 3, and entries 1 and 3 gone, it drops to
  // 2, which after the erasure is the former entry 4.
  index_ -= std::count_if(entries_.begin(), entries_.begin() + index_, isGone);
  std::erase_if(entries_, isGone);
  // If the tail has gone, the last entry left becomes the current one. An empty list gives min(0,
  // -1), which is raised to 0.
  index_ = std::max(std::min(index_, size() - 1), 0);
  // Counted anew, because erased entries may have held values, and set() doesn't count those it
  // takes for a record that has gone.
  modified_ = std::ranges::count_if(entries_, [](const Entry& e) { return !e.values.empty(); });
  return lost;
}

Text EditedRecords::name() const {
  const RyNode* const record = current();
  if (!record || mode_ == RecordMode::links) return {};
  if (mode_ == RecordMode::nodes) {
    return chart_.getProject().getInterface().getMainDataIDString(*record);
  }
  return groupHeadedBy(*record) ? getGroupString(*groupHeadedBy(*record)) : Text();
}

FieldKind EditedRecords::kindOf(const RyNode& record, int id) const {
  const app::RyMultiProject& project = chart_.getProject();
  const app::RyDataTableField& field = *record.getDataTable().getDataTableFieldByID(id);
  const int entry = field.getEncryptedYcDCEntry();
  // The special entries are tested before the data type, or a calendar or link type would be
  // treated as plain data of its field's type.
  if (mode_ == RecordMode::links) {
    if (entry == project.getParameterData().getEncryptedYcDCEntry(app::PseudoField::linkType))
      return FieldKind::linkType;
  } else if (mode_ == RecordMode::nodes) {
    if (entry == project.getParameterData().getEncryptedYcDCEntry(app::PseudoField::calendar))
      return FieldKind::calendar;
  } else if (const app::RyBarGroup* const group = groupHeadedBy(record)) {
    // The calendar field is looked up by the level of the group, so one field can be a calendar
    // for one record and plain data for another.
    if (entry == chart_.getGroupHandler().getCalendarFieldOfLevel(group->getLevel())) {
      return FieldKind::calendar;
    }
  }
  switch (field.getType()) {
    using enum app::DataFieldType;
    case integer:
    case smallInteger:
      return FieldKind::integer;
    case fixedPoint:
    case decimal:
      return FieldKind::decimal;
    case floatingPoint:
      return FieldKind::floatingPoint;
    case dateTime:
      return FieldKind::date;
    // Binary fields land here too; mayEdit() keeps them from being changed.
    default:
      return FieldKind::text;
  }
}

bool EditedRecords::mayEdit(const RyNode& record, int id) const {
  const app::RyDataTableField& field = *record.getDataTable().getDataTableFieldByID(id);
  if (!field.isEditable() || field.getType() == app::DataFieldType::binary ||
      isDateOfSummaryBar(chart_, record, id)) {
    return false;
  }
  // A node is closed as a whole by its flag, whatever the field. Groups are asked field by field,
  // and links have no further condition.
  if (mode_ == RecordMode::nodes) {
    return !chart_.getProject().records().isNodeFlagFieldSet(*record.getGfDCUser());
  }
  return mode_ == RecordMode::links || mayDataFieldBeModified(chart_, record, id);
}

std::vector<RecordField> EditedRecords::fields() const {
  std::vector<RecordField> fields;
  const RyNode* const record = current();
  // With `record` in the condition, a record that has gone yields no fields. `i` also counts
  // hidden fields, so the position stored below is the one in the table, not in this list.
  for (int i = 0; record && i < record->getDataTable().getDataTableFieldCount(); ++i) {
    const app::RyDataTableField& field = *record->getDataTable().getDataTableField(i);
    if (field.isHidden()) continue;
    const int id = field.getId();
    fields.push_back({id, i, Text(field.getName()), kindOf(*record, id), mayEdit(*record, id),
                      Text(app::formatOfDates(field.getDateFormat()))});
  }
  return fields;
}

FieldValue EditedRecords::get(int field) const {
  if (!current()) return {};
  const Values& values = entries_[index_].values;
  // A held value wins even when it is empty: that is a field the user has cleared, whereas a field
  // missing from the map is unchanged.
  return values.contains(field) ? values.at(field) : storedValue(*current(), field);
}

bool EditedRecords::set(int field, const FieldValue& value) {
  if (index_ >= size()) return true;
  const RyNode* const record = current();
  Values& held = entries_[index_].values;
  // Works on a copy, so that a refusal below leaves the held values untouched.
  Values values = held;
  values[field] = value;
  // There is no record left to compare with. The value is kept as it is, so that dropGone() can
  // hand it back.
  if (!record) return held = std::move(values), true;
  if (mode_ == RecordMode::links && !namesNodes(*record, values, field)) return false;
  // Entering the stored value again takes the change back.
  if (value == storedValue(*record, field)) values.erase(field);
  // Must come before `held` is replaced. The first value of an entry gives 1 - 0 = 1, the removal
  // of its last one 0 - 1 = -1, and anything else 0.
  modified_ += held.empty() - values.empty();
  held = std::move(values);
  return true;
}

bool EditedRecords::namesNodes(const RyNode& link, const Values& values, int changedField) const {
  const app::RyMultiProject& project = chart_.getProject();
  const app::RyInterface& interface = project.getInterface();
  const int entry = app::GfDCUser::encryptGxDCEntry(changedField, link.getYcDCIndex());
  const auto isPartOf = [&](app::LinkEnd end) {
    return std::ranges::count(interface.getLinkEndEntries(end), entry) > 0;
  };
  if (interface.getRelationType() != app::RelationType::pairs ||
      !(isPartOf(app::LinkEnd::predecessor) || isPartOf(app::LinkEnd::successor))) {
    return true;
  }
  // An end can consist of several entries, so its ID is read from a copy with all the waiting
  // values, not from the new one alone.
  const auto copy = copyWith(link, values);
  if (!copy) return false;
  return project.records().getNodeByID(isPartOf(app::LinkEnd::predecessor)
                                           ? interface.getPredecessorIDString(*copy)
                                           : interface.getSuccessorIDString(*copy));
}

std::optional<Text> EditedRecords::check() {
  const app::RyGlobalDataHolder& holder = chart_.getGlobalDataHolder();
  const app::RyInterface& interface = chart_.getProject().getInterface();
  const app::PlaceFields places(chart_.getProject());
  // Shared by all records of one check, so that new IDs are also compared with each other.
  std::unordered_set<Text> newKeys;
  const auto checkOne = [&](const RyNode& record, const Values& values) -> std::optional<Text> {
    const auto* const table =
        interface.getTableInfo(record.getDataTable().getInterfaceTableIndex());
    for (const auto& value : values) {
      if (const Text* const text = std::get_if<Text>(&value.second)) {
        if (!mayVisitorEnter(chart_, record, value.first, *text))
          return holder.getText(RefusalText::closedPicture);
        if (auto reason = places.explainTyped(record, value.first, *text)) return reason;
      }
      const auto* const field = table ? table->getFieldByID(value.first) : nullptr;
      if (field && interface.isNegativeDuration(*table, *field, value.second))
        return interface.explainMisfit(*field, value.second);
    }
    // From here on the record is judged as a whole. This copy serves the check alone; apply()
    // makes its own from the same values.
    const auto copy = copyWith(record, values);
    if (!copy) return holder.getText(RefusalText::invalidData);
    if (auto reason = app::RecordWriter(chart_).makeConsistent(record, *copy)) return reason;
    // set() looks up only the end that was changed, so a link from "3" to "3" gets past it when
    // node "3" exists.
    const bool leadsToItself =
        mode_ == RecordMode::links &&
        interface.getPredecessorIDString(*copy) == interface.getSuccessorIDString(*copy);
    return leadsToItself ? holder.getText(RefusalText::invalidData)
                         : checkNewKey(record, *copy, newKeys);
  };
  for (int i = 0; i < size(); ++i) {
    const RyNode* const record = whileInChart(entries_[i].record);
    if (!record || entries_[i].values.empty()) continue;
    if (std::optional<Text> reason = checkOne(*record, entries_[i].values)) {
      index_ = i;
      return reason;
    }
  }
  return std::nullopt;
}

bool EditedRecords::apply() {
  // Counted up again below, by the entries that are refused.
  modified_ = 0;
  const auto store = [this](RyNode& record, RyNode& changed) {
    app::RecordWriter writer(chart_);
    return areNew() ? writer.storeDirectly(record, changed)
                    : writer.updateObjectAtLast(record, &changed, app::RecordWriter::By::user);
  };
  const auto applyAll = [&] {
    for (int i = 0; i < size(); ++i) {
      Entry& entry = entries_[i];
      // The entry is emptied before the application is asked, and gets its values back only after
      // a refusal.
      Values values = std::exchange(entry.values, {});
      RyNode* const record = whileInChart(entry.record);
      const auto changed = record && !values.empty() ? copyWith(*record, values) : nullptr;
      // The record is looked up again because it may have left the chart while it was being
      // stored; its values then don't go back.
      if (!changed || store(*record, *changed) || !whileInChart(entry.record)) continue;
      entry.values = std::move(values);
      // The loop goes on after a refusal, so the last refused record ends up as the current one:
      // with entries 1 and 3 refused, index_ is 3 and modified_ is 2.
      index_ = i;
      ++modified_;
    }
    if (!areNew()) chart_.nodes().freezeUnlessFilterKept();
  };
  chart_.updates().whileChanging(entries_.size(), applyAll);
  // Events wait until the whole batch is through, and are held back while updates are still
  // suspended.
  if (app::ChartView* const view = chart_.getView(); view && !chart_.updates().isSuspended()) {
    view->getEventInfoHandler().throwEvents();
  }
  return !isModified();
}

}  // namespace ui
