/*
 * Writes the place of a node in the structure into its data fields, either as the ID of its parent
 * or as a code built from counters. computeStructureCode is called for one node after another, and
 * the counters carry over between calls, so nodes must come from top to bottom with parents before
 * their children. Structure fields go through writeStructureField, which skips equal values and
 * notes the change for the view's events.
 */
#include "app/data/loading/structure_numbering.h"

#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/loading/hierarchy_placement.h"
#include "app/data/loading/logic_module.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart_view.h"
#include "app/model/document/project.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

constexpr int kProjectSummaryField = 20;

}  // namespace

// Numbering can begin below an existing node: its code becomes the prefix, and the first counter
// starts at the number of children it already has, so the next child continues the series.
StructureNumbering::StructureNumbering(RyMultiProject& project, RyLogicNode* start,
                                       int childrenBefore)
    : project_(project),
      pattern_(project.getParameterData().getStructureCodeDelimiters()),
      numbers_{childrenBefore} {
  if (!start) return;
  startLevel_ = start->get(NodeAttr::level);
  prefix_ = start->readEntry(entryOf(PseudoField::structureCode)).value_or(Text());
}

int StructureNumbering::entryOf(PseudoField role) const {
  return project_.getParameterData().getEncryptedYcDCEntry(role);
}

bool StructureNumbering::computeStructureCode(RyLogicNode& node, int level) {
  const bool byParent =
      project_.getParameterData().getStructureType() == StructureType::parentChild;
  bool changed = byParent ? writeParentID(node) : writeCode(node, level);
  // The compound assignment evaluates its right side even if something has changed already, so no
  // field is skipped.
  changed |= writeStructureField(node, entryOf(PseudoField::level), toText(level));
  changed |= writeSummaryFlag(node);

  project_.getLogicModule().hierarchy().updateCodeMapEntry(node);
  return changed;
}

bool StructureNumbering::writeParentID(RyLogicNode& node) {
  // A node on the first level gets an empty parent ID, which also clears one left from a deeper
  // place.
  const GfNode* const parent = node.get(NodeAttr::level) > 1 ? node.get(NodeAttr::parent) : nullptr;
  const Text id =
      parent ? parent->readEntry(entryOf(PseudoField::wbsChild)).value_or(Text()) : Text();
  return writeStructureField(node, entryOf(PseudoField::wbsParent), id);
}

bool StructureNumbering::writeCode(RyLogicNode& node, int level) {
  // Below this check there is at least one counter, which back() needs.
  if (level <= startLevel_) return false;
  numbers_.resize(level - startLevel_);
  ++numbers_.back();
  Text code = prefix_;
  for (int depth = 0; depth < std::ssize(numbers_); ++depth) {
    pattern_.appendPart(code, startLevel_ + depth, numbers_[depth]);
  }
  return writeStructureField(node, entryOf(PseudoField::structureCode), code);
}

bool StructureNumbering::writeSummaryFlag(RyLogicNode& node) {
  RyNode* const record = node.getRecord();
  if (!record || !project_.getInterface().hasProjectSubKind()) return false;
  const TextView flag = node.get(NodeAttr::childCount) > 0 ? u"1" : u"0";
  // Written straight to the record, so this step itself sets no modified flag and adds no event.
  return record->getText(kProjectSummaryField) != flag &&
         record->writeEntry(kProjectSummaryField, flag);
}

bool StructureNumbering::writeStructureField(RyLogicNode& node, int field, TextView text) {
  RyNode* const record = node.getRecord();
  // A negative field means that the role has none here. A missing entry differs from an empty
  // text, so it is written and counts as a change.
  if (!record || field < 0 || node.readEntry(field) == text || !node.writeEntry(field, text)) {
    return false;
  }
  record->setNodeFlag(NodeFlag::modified, true);
  ChartView* const view = project_.getView();
  if (!view || project_.getLogicModule().hierarchy().takeIgnoredModifyNodeID(node)) return true;

  RyEventInfoHandler& events = view->getEventInfoHandler();
  RyEventInfo& modified = events.getEventInfo(EventType::nodeModified);
  // Only the first record collected becomes the initial object of the event; later ones just join
  // it.
  if (modified.addObject(*record, Modification::hierarchy) && modified.size() == 1) {
    modified.setInitialObject(record);
  }
  events.getEventInfo(EventType::dataRecordModified).addObject(*record, Modification::hierarchy);
  return true;
}

}  // namespace app
