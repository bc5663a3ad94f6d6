#include "api/commands/command.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/collections.h"
#include "engine/netchart/structure.h"

using namespace api;

// Neither a bar chart nor a parent chart has sub charts.
int ycGenerateSubChart(YcClientId clientId, YcHandle chart, YcHandle nodes, YcHandle structure,
                       YcHandle* subChart) {
  return query(__func__, clientId, {chart, nodes, structure, subChart}, [&](YcClient& client) {
    put(subChart, 0);
    client.find<YcChart>(chart);
    client.findOrNull<YcStructure>(structure);
    client.find<YcUserCltn>(nodes);
    return Result::unknownChartKind;
  });
}
