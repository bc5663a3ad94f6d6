#pragma once

#include <span>

namespace engine {

class YcChart;
class YcProjectNode;
class YcStructure;

// Adds a chart to the project that shows some nodes of a net or tree chart, and the links that the
// structure has between them; null stands for the one that the source shows. The nodes keep their
// order in rows and columns. Those that lie in no bands of the source are left out. What else is
// copied, the source's `subChartCopy` says. Null, and no change, for other kinds of chart.
YcChart* generateSubChart(YcChart& source, std::span<YcProjectNode* const> nodes,
                          const YcStructure* structure);

}  // namespace engine
