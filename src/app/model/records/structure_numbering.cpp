/*
 * Fills the structure fields of node records during a walk that the caller drives: a code made of
 * counters, or the parent's ID, and beside it the level. Writing and checking both take their
 * values from valuesFor, and for codes that call moves the counters on. So each node must come
 * once per object, parents before their children, and a check followed by writing needs a fresh
 * object.
 */
#include "app/model/records/structure_numbering.h"

#include <algorithm>
#include <utility>

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

constexpr int kProjectSummaryField = 20;

constexpr PseudoField kStructureData[] = {PseudoField::structureCode, PseudoField::wbsParent,
                                          PseudoField::level};

}  // namespace

bool isStructureDataShown(const RyMultiProject& project) {
  const RyBarChart* const chart = project.getRyBarChart();
  return std::ranges::any_of(kStructureData, [&](PseudoField role) {
    const int field = project.getParameterData().getEncryptedYcDCEntry(role);
    return field >= 0 && (project.getGlobalDataHolder().isFieldReferredTo(field) ||
                          (chart && chart->nodes().isFilterField(field)));
  });
}

// startLevel_ becomes the level of the start node itself: 1 at the top, 0 without a start. The
// braces give numbers_ one counter, not that many: with childrenBefore 3, the first child gets 4.
StructureNumbering::StructureNumbering(RyMultiProject& project, RyLogicNode* start,
                                       int childrenBefore)
    : project_(project),
      pattern_(project.getParameterData().getStructureCodeDelimiters()),
      numbers_{childrenBefore} {
  if (!start) return;
  for (const RyLogicNode* above = start; above; above = parentOf(*above)) ++startLevel_;
  prefix_ = start->readEntry(entryOf(PseudoField::structureCode)).value_or(Text());
}

const RyLogicNode* StructureNumbering::parentOf(const RyLogicNode& node) const {
  const RyBarChart* const chart = project_.getRyBarChart();
  return chart ? chart->getGroupHandler().getParentOf(node) : nullptr;
}

int StructureNumbering::entryOf(PseudoField role) const {
  return project_.getParameterData().getEncryptedYcDCEntry(role);
}

bool StructureNumbering::computeStructureCode(RyLogicNode& node, int level) {
  bool changed = false;
  const std::array<Value, 2> values = valuesFor(node, level);
  for (const Value& value : values) changed |= write(node, value);
  changed |= writeSummaryFlag(node);

  HierarchyPlacement& hierarchy = project_.getLogicModule().hierarchy();
  const Value& code = values.front();
  // False with parent IDs, and for a level at or above the start, where nextCode gives a value
  // without a field.
  const bool isCode = code.field >= 0 && code.field == entryOf(PseudoField::structureCode);
  isCode ? hierarchy.updateCodeMapEntry(node, code.text) : hierarchy.updateCodeMapEntry(node);
  return changed;
}

// The summary flag is not compared, so with a project sub-kind the answer is false at once and the
// counters stay. Otherwise they advance even if the node differs.
bool StructureNumbering::hasStructureCode(const RyLogicNode& node, int level) {
  return !project_.getInterface().hasProjectSubKind() &&
         std::ranges::all_of(valuesFor(node, level),
                             [&](const Value& value) { return isWritten(node, value); });
}

void StructureNumbering::writeStructureCode(RyLogicNode& node, Text code) {
  write(node, {entryOf(PseudoField::structureCode), std::move(code)});
}

std::array<StructureNumbering::Value, 2> StructureNumbering::valuesFor(const RyLogicNode& node,
                                                                       int level) {
  const bool byParent =
      project_.getParameterData().getStructureType() == StructureType::parentChild;
  return {byParent ? Value{entryOf(PseudoField::wbsParent), parentIDOf(node)} : nextCode(level),
          Value{entryOf(PseudoField::level), toText(level)}};
}

Text StructureNumbering::parentIDOf(const RyLogicNode& node) const {
  const RyLogicNode* const parent = parentOf(node);
  return parent ? parent->readEntry(entryOf(PseudoField::wbsChild)).value_or(Text()) : Text();
}

// Resizing drops the counters of deeper levels and starts new ones at 0. Without a start and with
// childrenBefore 0, the levels 1, 2, 2, 1 give the counters 1; then 1, 1; then 1, 2; then 2.
StructureNumbering::Value StructureNumbering::nextCode(int level) {
  if (level <= startLevel_) return {};
  numbers_.resize(level - startLevel_);
  ++numbers_.back();
  Text code = prefix_;
  for (int depth = 0; depth < std::ssize(numbers_); ++depth) {
    // The pattern is told the depth from the top of the hierarchy, not from the start: below a
    // start on level 2, the first part has depth 2.
    pattern_.appendPart(code, startLevel_ + depth, numbers_[depth]);
  }
  return {entryOf(PseudoField::structureCode), std::move(code)};
}

bool StructureNumbering::writeSummaryFlag(RyLogicNode& node) {
  RyNode* const record = node.getRecord();
  if (!record || !project_.getInterface().hasProjectSubKind()) return false;
  const TextView flag = node.getHeadedGroup() ? u"1" : u"0";
  return record->getText(kProjectSummaryField) != flag &&
         record->writeEntry(kProjectSummaryField, flag);
}

// Without a record or a field there is nothing to write, which counts as done: write then reports
// no change, and hasStructureCode does not fail over it.
bool StructureNumbering::isWritten(const RyLogicNode& node, const Value& value) {
  return !node.getRecord() || value.field < 0 || node.readEntry(value.field) == value.text;
}

bool StructureNumbering::write(RyLogicNode& node, const Value& value) {
  RyNode* const record = node.getRecord();
  if (isWritten(node, value) || !node.writeEntry(value.field, value.text)) {
    return false;
  }
  record->setNodeFlag(NodeFlag::modified, true);
  ChartView* const view = project_.getView();
  // The value has changed even when no event tells of it, so the answer stays true.
  if (!view || project_.getLogicModule().hierarchy().takeIgnoredModifyNodeID(node)) return true;

  RyEventInfoHandler& events = view->getEventInfoHandler();
  RyEventInfo& modified = events.getEventInfo(EventType::nodeModified);
  if (modified.addObject(*record, Modification::hierarchy) && modified.size() == 1) {
    modified.setInitialObject(record);
  }
  events.getEventInfo(EventType::dataRecordModified).addObject(*record, Modification::hierarchy);
  return true;
}

}  // namespace app
