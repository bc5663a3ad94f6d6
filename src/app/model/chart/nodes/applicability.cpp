/*
 * Decides whether an object passes the filter entry of an attribute or appearance, and gathers
 * from such decisions the status of a node. An entry is either one of a few fixed words or the
 * name of a filter; FilterEntry sorts this out once and can then test many objects. Nodes that
 * stand for groups are kept apart throughout, because ordinary filters are not meant for them.
 */
#include "app/model/chart/nodes/applicability.h"

#include "app/appearance/node_status.h"
#include "app/appearance/tables/table.h"
#include "app/base/elements/named_list.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/elements/attribute.h"
#include "app/elements/highlight.h"
#include "app/elements/references.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/filter_entry.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

// The node of a group's title row, or its summary bar.
bool standsForGroup(const GfDCUser& object) {
  // Objects that are no nodes, such as links, end here. A node without a record counts as an
  // ordinary one, unless the engine calls it a cluster node.
  const auto* const node = foundation::kindCast<const GfNode>(&object);
  if (!node) return false;
  const RyNode* const record = recordOf(object);
  const DRObjectType kind = record ? record->getDRObjectType() : DRObjectType::node;
  return node->isClusterNode() || kind == DRObjectType::groupNode ||
         kind == DRObjectType::levelNode;
}

}  // namespace

FilterEntry::Kind FilterEntry::kindOf(TextView entry) {
  if (entry.empty()) return Kind::empty;
  // The fixed words are compared before a name is assumed, so a filter that bears one of them
  // can't be reached by an entry.
  if (entry == kAlways) return Kind::always;
  if (entry == kNever) return Kind::never;
  if (entry == kAutomatically) return Kind::automatically;
  return entry == kInterfaceCollapsed ? Kind::collapsedInterface : Kind::filter;
}

FilterEntry::FilterEntry(RyBarChart& chart, TextView entry) : chart_(chart), kind_(kindOf(entry)) {
  // A name that isn't found leaves filter_ null, and then nothing passes.
  if (kind_ == Kind::filter) filter_ = chart.getProject().getFilterHandler().find(entry);
}

bool FilterEntry::passesFilter(const FilteredObject& filtered) const {
  if (!filter_) return false;
  const GfDCUser& object = filtered.get();
  // An ordinary filter refuses nodes of groups even when its conditions hold for them.
  if (!filter_->isSummaryBarFilter()) return filter_->passes(filtered) && !standsForGroup(object);
  if (standsForGroup(object)) {
    // The field counts levels from 1 and the groups from 0, so 3 means level 2. A missing value is
    // read as 0 and gives -1.
    const int level = getAdditionalFieldValue(chart_, object) - 1;
    return getSummaryBarsVisible(chart_.getGroupHandler(), level) &&
           filter_->evaluateForSummaryBar(level, &object);
  }
  // A summary bar filter refuses ordinary nodes, but still tests objects of other types.
  return object.getObjectType() != ObjectType::node && filter_->passes(filtered);
}

bool FilterEntry::passes(const FilteredObject& filtered, bool ifEmpty) const {
  const GfDCUser& object = filtered.get();
  switch (kind_) {
    case Kind::empty:
      // The caller decides what an empty entry means, yet even then it doesn't let nodes of groups
      // through.
      return ifEmpty && !standsForGroup(object);
    case Kind::always:
      return true;
    case Kind::never:
      return false;
    case Kind::automatically:
      return !standsForGroup(object) && !chart_.getGroupHandler().isHierarchySummaryNode(&object);
    case Kind::collapsedInterface:
      return chart_.nodes().isInterfaceLink(object);
    case Kind::filter:
      break;
  }
  return passesFilter(filtered);
}

bool isAttributeApplicable(RyBarChart& chart, const RyAttribute& element, const GfDCUser& object,
                           bool ifEmpty) {
  return passesFilterEntry(chart, element.getRefElementName(ElementType::filter), object, ifEmpty);
}

bool passesFilterEntry(RyBarChart& chart, TextView entry, const FilteredObject& filtered,
                       bool ifEmpty) {
  return FilterEntry(chart, entry).passes(filtered, ifEmpty);
}

NodeStatus getVisibilityMask(RyBarChart& chart, const GfDCUser& node,
                             const KlBAListItemObList& list) {
  NodeStatus status;
  // The entry at index 0 is not tested. The others are recorded by their index in ascending order,
  // so the status depends on the order of the list.
  for (int index = 1; index < std::ssize(list); ++index) {
    const auto& appearance = static_cast<const RyHighlight&>(*list.getObjectByIndex(index));
    if (isAppearanceOfGroups(appearance)) continue;
    const Text& filter = appearance.getString(RyHighlight::kFilterName);
    // An appearance without a filter is left out here, as an empty entry would not pass with false
    // either.
    if (!filter.empty() && passesFilterEntry(chart, filter, node, false))
      status.applying.push_back(index);
  }
  if (const RyBarGroup* const group = chart.placement().getHeadedGroup(node)) {
    // An outline notes whether the group has entries, so an empty one is no parent. Otherwise the
    // level is kept counting from 1: level 0 becomes 1.
    if (chart.isOutline()) {
      status.hierarchyParent = !group->entries().empty();
    } else {
      status.groupLevel = group->getLevel() + 1;
    }
    status.collapsed = group->isCollapsed();
  }
  return status;
}

int getAdditionalFieldValue(const RyBarChart& chart, const GfDCUser& node) {
  return node
      .readNumberEntry(chart.getInterface().getAdditionalFieldIndex(AdditionalField::groupingLevel))
      .value_or(0);
}

}  // namespace app
