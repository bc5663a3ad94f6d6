#include "app/model/records/place_fields.h"

#include <algorithm>

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/group.h"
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
constexpr EventType kReports[] = {EventType::nodeModified, EventType::dataRecordModified};

bool namesParents(const RyMultiProject& project) {
  return project.getParameterData().getStructureType() == StructureType::parentChild;
}

}  // namespace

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

bool PlaceFields::areAny() const {
  return namesParents(project_) || entryOf(PseudoField::level) >= 0 ||
         project_.getInterface().hasProjectSubKind();
}

std::array<PlaceFields::Value, 2> PlaceFields::valuesFor(const GroupEntry& entry) const {
  Value parent{kNoField, {}};
  if (namesParents(project_)) {
    parent.field = entryOf(PseudoField::wbsParent);
    if (const RyLogicNode* const node = entry.holder->getNode())
      parent.text = node->readEntry(entryOf(PseudoField::wbsChild)).value_or(Text());
  }
  return {std::move(parent), {entryOf(PseudoField::level), toText(entry.holder->getLevel() + 2)}};
}

bool PlaceFields::areWritten(const GroupEntry& entry) const {
  return !project_.getInterface().hasProjectSubKind() &&
         std::ranges::all_of(valuesFor(entry), [&](const Value& value) {
           return value.field < 0 || entry.node->readEntry(value.field) == value.text;
         });
}

bool PlaceFields::write(const GroupEntry& entry) const {
  RyLogicNode& node = *entry.node;
  bool isChanged = false;
  for (const auto& [field, text] : valuesFor(entry)) {
    if (field < 0 || node.readEntry(field) == text || !node.writeEntry(field, text)) continue;
    report(node);
    isChanged = true;
  }
  if (namesParents(project_)) project_.getLogicModule().hierarchy().updateCodeMapEntry(node);
  if (!project_.getInterface().hasProjectSubKind()) return isChanged;
  const TextView flag = entry.subgroup ? u"1" : u"0";
  RyNode& record = *node.getRecord();
  return (record.getText(kProjectSummaryField) != flag &&
          record.writeEntry(kProjectSummaryField, flag)) ||
         isChanged;
}

bool PlaceFields::isAnyoneListening() const {
  ChartView* const view = project_.getView();
  return view && std::ranges::any_of(kReports, [&](EventType type) {
           return view->getEventInfoHandler().getEventInfo(type).isActive();
         });
}

void PlaceFields::report(const RyLogicNode& node) const {
  ChartView* const view = project_.getView();
  if (!view || project_.getLogicModule().hierarchy().takeIgnoredModifyNodeID(node)) return;
  RyNode& record = *node.getRecord();
  for (const EventType type : kReports) {
    RyEventInfo& event = view->getEventInfoHandler().getEventInfo(type);
    if (event.addObject(record, Modification::hierarchy) && type == EventType::nodeModified &&
        event.size() == 1)
      event.setInitialObject(&record);
  }
}

}  // namespace app
