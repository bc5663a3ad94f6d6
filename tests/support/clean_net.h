#pragma once

#include <string>

namespace engine {
class YcChart;
}

namespace support {

// What keeps a net or tree chart from being clean, a line for each; empty when it is. It asks the
// geometry alone, in O(n²):
//
// - one node lies in a cell, and annotations lie on no node and not on each other;
// - each link of the chart's structure between two shown nodes is drawn, unless it is tied;
// - its pieces are horizontal or vertical, hang together, and cross no node;
// - two links lie on each other only when they share a port, and no track is left without one;
// - the frame of a cluster encloses its members and no other node, and crosses no frame.
//
// Nodes are named by the first entry of their data.
std::string faultsOfNet(const engine::YcChart& chart);

}  // namespace support
