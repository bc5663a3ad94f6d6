#pragma once

namespace engine {

class YcWBSChart;
class YcWBSNode;
struct ShownTree;
struct TreeLayout;

// Makes the chart show a layout: moves the nodes that lie elsewhere, and routes the links of every
// family in which something has changed. A node that is placed freely stays where it is.
void placeTree(YcWBSChart& chart, const ShownTree& tree, const TreeLayout& layout);

// Takes a node out of the picture, with all links of its parent. Its bands stay for the next
// layout.
void takeOutOfPicture(YcWBSNode& node);

}  // namespace engine
