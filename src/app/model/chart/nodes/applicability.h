#pragma once

#include "app/base/texts/text.h"
#include "app/engine_names.h"
#include "app/filters/filter.h"

// Which layers, formats and appearances belong to a node or link.
namespace app {

class KlBAListItemObList;
class RyAttribute;
class RyBarChart;
struct NodeStatus;

// What the filter entry of an element says of an object; `ifEmpty` where it has none. Rows of
// groups take only the elements that have a filter for groups, and other nodes only the others.
bool isAttributeApplicable(RyBarChart& chart, const RyAttribute& element, const GfDCUser& object,
                           bool ifEmpty);
bool passesFilterEntry(RyBarChart& chart, TextView entry, const FilteredObject& object,
                       bool ifEmpty);

// Which appearances of a list apply to a node, and what kind of group it heads. The first one
// always applies.
NodeStatus getVisibilityMask(RyBarChart& chart, const GfDCUser& node,
                             const KlBAListItemObList& list);

// The level of a node in its tree as the chart has noted it, 1 at the top; 0 without one.
int getAdditionalFieldValue(const RyBarChart& chart, const GfDCUser& node);

}  // namespace app
