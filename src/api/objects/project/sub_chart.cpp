/*
 * Makes a sub chart from a collection of nodes in an existing chart, optionally along the links of
 * a given structure, and hands back its handle.
 */
#include "engine/netchart/sub_chart.h"
#include "api/commands/command.h"
#include "api/objects/project/items.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/collections.h"
#include "engine/core/structure/structure.h"

using namespace api;

// Neither a bar chart nor a parent chart has sub charts.
int ycGenerateSubChart(YcClientId clientId, YcHandle chart, YcHandle nodes, YcHandle structure,
                       YcHandle* subChart) {
  return command(__func__, clientId, {chart, nodes, structure, subChart}, [&](YcClient& client) {
    // Cleared before any lookup can fail, so after an error the caller finds 0 instead of an old
    // handle.
    put(subChart, 0);
    YcChart& source = client.find<YcChart>(chart);
    const YcStructure* const links = client.findOrNull<YcStructure>(structure);
    // The structure may be left out, but one that is given must belong to the project of the
    // chart.
    if (links && links->getProject() != source.getProject()) return Result::foreignObject;
    std::vector<YcProjectNode*> chosen;
    for (YcProjectNode& node : YcDispatcher<YcProjectNode>(
             client.system(), handlesOf<YcProjectNode>(client.find<YcUserCltn>(nodes)))) {
      chosen.push_back(&node);
    }
    const YcChart* const made = generateSubChart(source, chosen, links);
    if (!made) return Result::unknownChartKind;
    put(subChart, made->getHandle());
    return Result::ok;
  });
}
