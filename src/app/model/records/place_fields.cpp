/*
 * Reads and writes the fields that tell a node's place in the hierarchy: its structure code, its
 * parent's ID and its level. The structure type selects the one that decides, and a role without a
 * field has a negative entry, which most steps skip. For a node in the outline, valuesFor derives
 * the parent and level from its group; areWritten compares them with the record, and write stores
 * what differs and reports it to the view's events. For a record that has no group entry, an
 * OutlinePlace supplies the numbers instead.
 */
#include "app/model/records/place_fields.h"

#include <algorithm>

#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/structure_code.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Takes "1" for a node with a subgroup and "0" for one without, if the interface has the project
// sub kind.
constexpr int kProjectSummaryField = 20;

// The role wbsChild, by which children name a node, is left out, so copy doesn't pass on that
// role.
constexpr PseudoField kStructureData[] = {PseudoField::structureCode, PseudoField::wbsParent,
                                          PseudoField::level};
constexpr EventType kReports[] = {EventType::nodeModified, EventType::dataRecordModified};

bool namesParents(const RyMultiProject& project) {
  return project.getParameterData().getStructureType() == StructureType::parentChild;
}

}  // namespace

// Looked at means that the global data refers to one of these fields or that the chart filters by
// it; without a chart the first alone counts.
bool isStructureDataLookedAt(const RyMultiProject& project) {
  const RyBarChart* const chart = project.getRyBarChart();
  return std::ranges::any_of(kStructureData, [&](PseudoField role) {
    const int field = project.getParameterData().getEncryptedYcDCEntry(role);
    return field >= 0 && (project.getGlobalDataHolder().isFieldReferredTo(field) ||
                          (chart && chart->nodes().isFilterField(field)));
  });
}

int PlaceFields::entryOf(PseudoField role) const {
  return project_.getParameterData().getEncryptedYcDCEntry(role);
}

// With any other structure type no field decides, and kNoField is returned.
int PlaceFields::deciding() const {
  switch (project_.getParameterData().getStructureType()) {
    case StructureType::hierarchy:
      return entryOf(PseudoField::structureCode);
    case StructureType::level:
      return entryOf(PseudoField::level);
    case StructureType::parentChild:
      return entryOf(PseudoField::wbsParent);
    default:
      return kNoField;
  }
}

// An entry that can't be read gives the same empty text as an empty one.
Text PlaceFields::read(const GfDCUser& record) const {
  return record.readEntry(deciding()).value_or(Text());
}

Text PlaceFields::read(const GfDCUser& record, PseudoField role) const {
  return record.readEntry(entryOf(role)).value_or(Text());
}

// Without a parent the name to compare with is empty, so a record that names nobody counts as
// lying at the top. With structure types other than parentChild the answer is false.
bool PlaceFields::isBelow(const GfDCUser& record, const RyLogicNode* parent) const {
  return namesParents(project_) && read(record) == nameOf(parent).text;
}

std::optional<Text> PlaceFields::explainTyped(const RyNode& record, int field,
                                              TextView text) const {
  const RyParameterData& parameters = project_.getParameterData();
  const RyLogicNode* const node = record.getLogicNode();
  const RyBarChart* const chart = project_.getRyBarChart();
  // The typed field is encoded with the record's table index first, because deciding() returns an
  // encoded entry and not a plain field number.
  const bool isCode = node && chart && chart->isOutline() &&
                      parameters.getStructureType() == StructureType::hierarchy &&
                      encryptYcDCEntry(field, record.getYcDCIndex()) == deciding();
  if (!isCode || project_.getLogicModule().hierarchy().canBeCode(text, *node)) return {};
  Text example;
  const StructurePattern pattern(parameters.getStructureCodeDelimiters());
  // Builds a sample code for the message from number 1 on level 0 and number 2 on level 1, such as
  // 1.2 where the delimiter is a dot.
  for (const int level : {0, 1}) pattern.appendPart(example, level, level + 1);
  return formatText(project_.getGlobalDataHolder().getText(RefusalText::notNumber),
                    {record.getDataTable().getDataTableFieldByID(field)->getName(), text, example});
}

// The place has one number per level: 2, 1, 3 becomes a code of these three parts and a depth of
// 2, which is level 3 when the top level is 1. Where parents are named, the parent's ID is written
// instead of the code. Nothing is compared or reported here, unlike in the variant for a group
// entry.
void PlaceFields::write(GfDCUser& record, const OutlinePlace& place) const {
  const int levels = static_cast<int>(place.numbers.size());
  Text code;
  const StructurePattern pattern(project_.getParameterData().getStructureCodeDelimiters());
  for (int level = 0; level < levels; ++level)
    pattern.appendPart(code, level, place.numbers[level]);
  const Value told[] = {namesParents(project_)
                            ? nameOf(place.parent)
                            : Value{entryOf(PseudoField::structureCode), std::move(code)},
                        levelAt(levels - 1)};
  for (const Value& value : told) record.writeEntry(value.field, value.text);
}

void PlaceFields::copy(const GfDCUser& source, GfDCUser& target) const {
  for (const PseudoField role : kStructureData)
    if (entryOf(role) >= 0) copyFieldValue(project_, source, target, entryOf(role));
}

// With structure codes, no level field and no project sub kind this is false, as the code isn't
// among the values that are written for a group entry.
bool PlaceFields::areAny() const {
  return namesParents(project_) || entryOf(PseudoField::level) >= 0 ||
         project_.getInterface().hasProjectSubKind();
}

// Outside of parentChild the field is kNoField, which makes the later steps skip the value. A
// parent with an empty ID can't be told from no parent.
PlaceFields::Value PlaceFields::nameOf(const RyLogicNode* parent) const {
  return {namesParents(project_) ? entryOf(PseudoField::wbsParent) : kNoField,
          parent ? parent->readEntry(entryOf(PseudoField::wbsChild)).value_or(Text()) : Text()};
}

// Depth 0 is the top: with a top level of 0, depth 2 gives "2", with a top level of 1 it gives
// "3".
PlaceFields::Value PlaceFields::levelAt(int depth) const {
  return {entryOf(PseudoField::level),
          toText(project_.getLogicModule().hierarchy().getTopLevel() + depth)};
}

std::array<PlaceFields::Value, 2> PlaceFields::valuesFor(const GroupEntry& entry) const {
  Value parent = nameOf(entry.holder->getNode());
  // A node at the root whose parent isn't there keeps the ID that it names. Writing the empty name
  // over it would lose the link to a parent that may still come.
  if (entry.holder->isRoot() && project_.getLogicModule().hierarchy().waitsForParent(*entry.node))
    parent.field = kNoField;
  return {std::move(parent), levelAt(entry.holder->getLevel() - RyBarGroup::kRootLevel)};
}

// With the project sub kind the answer is false, since the summary flag isn't compared here and
// write has to see to it. Values without a field count as written.
bool PlaceFields::areWritten(const GroupEntry& entry) const {
  return !project_.getInterface().hasProjectSubKind() &&
         std::ranges::all_of(valuesFor(entry), [&](const Value& value) {
           return value.field < 0 || entry.node->readEntry(value.field) == value.text;
         });
}

bool PlaceFields::write(const GroupEntry& entry) const {
  bool isChanged = false;
  // The operator |= doesn't short-circuit, so the level is written even after the parent has
  // changed.
  for (const Value& value : valuesFor(entry)) isChanged |= write(entry, value);
  if (namesParents(project_)) project_.getLogicModule().hierarchy().updateCodeMapEntry(*entry.node);
  if (!project_.getInterface().hasProjectSubKind()) return isChanged;
  const TextView flag = entry.subgroup ? u"1" : u"0";
  RyNode& record = *entry.node->getRecord();
  // The flag is handled before isChanged is asked; in the other order, a change above would skip
  // writing it. This write goes directly to the record, without a report.
  return (record.getText(kProjectSummaryField) != flag &&
          record.writeEntry(kProjectSummaryField, flag)) ||
         isChanged;
}

// Makes no exception for a node that waits for its parent, unlike valuesFor: the field takes the
// holder's name in that case too.
bool PlaceFields::writeParent(const GroupEntry& entry) const {
  return write(entry, nameOf(entry.holder->getNode()));
}

bool PlaceFields::write(const GroupEntry& entry, const Value& value) const {
  RyLogicNode& node = *entry.node;
  // Comparing first keeps an unchanged value from raising an event; a refused write isn't reported
  // either.
  if (value.field < 0 || node.readEntry(value.field) == value.text ||
      !node.writeEntry(value.field, value.text))
    return false;
  report(node);
  return true;
}

bool PlaceFields::isAnyoneListening() const {
  ChartView* const view = project_.getView();
  return view && std::ranges::any_of(kReports, [&](EventType type) {
           return view->getEventInfoHandler().getEventInfo(type).isActive();
         });
}

void PlaceFields::report(const RyLogicNode& node) const {
  ChartView* const view = project_.getView();
  if (!view) return;
  RyNode& record = *node.getRecord();
  RyEventInfoHandler& events = view->getEventInfoHandler();
  for (const EventType type : kReports) {
    const bool isAdded = events.addModified(type, record, Modification::hierarchy);
    RyEventInfo& event = events.getEventInfo(type);
    // A size of 1 right after adding means that this record opened the event, so it becomes the
    // initial object and later ones don't replace it.
    if (isAdded && type == EventType::nodeModified && event.size() == 1)
      event.setInitialObject(&record);
  }
}

}  // namespace app
