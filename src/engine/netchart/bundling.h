#pragma once

#include <span>
#include <vector>

#include "engine/core/structure/chart_structure.h"
#include "engine/links/link_end.h"

// Where several nodes (the members) are linked alike to the same neighbours, a net chart can draw
// one bundle instead: a link from each member to a bundle node, and one from there to each
// neighbour. `shared` is the end of the links at which those neighbours stand.
//
// The chart says how many nodes a bundle takes, and what makes links alike. A new bundle node is
// not placed; that is the layout's business.
namespace engine {

// Ties those of the links that are alike and not tied yet. Null, and no change, when too few are.
YcBundleNode* tieBundle(YcChartStructure& net, std::span<YcProjectLink* const> links,
                        LinkEnd shared);

// Finds and ties the bundles among these nodes that have two members and two neighbours at least.
// With `clusters`, all nodes of a bundle have the same main predecessor there.
std::vector<YcBundleNode*> formBundles(YcChartStructure& net, std::span<YcProjectNode* const> nodes,
                                       LinkEnd shared, const YcStructure* clusters = nullptr);
// Ends the bundles that join none but these nodes, and answers the handles that went with them.
std::vector<int32_t> dissolveBundles(YcChartStructure& net, std::span<YcProjectNode* const> nodes);

// Whether two links may run as one in a chart, where they meet a node with this end.
bool linksAlike(const YcChart& chart, const YcProjectLink& first, const YcProjectLink& second,
                LinkEnd end);

// A link that stands for those of the hidden members of a collapsed node. Null unless the two nodes
// differ, one is collapsed in the chart, and no such link joins them yet.
YcProjectLink* createGeneratedLink(YcStructure& structure, YcProjectNode& from, YcProjectNode& to,
                                   YcChart& chart);

}  // namespace engine
