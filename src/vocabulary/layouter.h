#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/routing.h"

namespace vocabulary {

enum class LayouterKind : int32_t {
  netNodes = 1,
  linkOptimizer = 2,
  treeNodes = 3,  // refused: tree charts place their nodes themselves
  linkType = 13,
  rightDownLinks = 1288,
};

// Where nodes without links go: among the others, or into a matrix at one side of them.
enum class MatrixPlace : int32_t {
  none = 1,
  firstColumn = 2,
  lastColumn = 3,
  firstRow = 4,
  lastRow = 5,
};

// Which neighbours the members of a bundle have in common.
enum class BundleSide : int32_t { none = 0, successors = 1274, predecessors = 1275 };

// For ycInsertGraphicNode: in the rank of those neighbours of the reference node, before or after
// them. Without a reference node these are corners of the chart: top right, bottom right, top left
// and bottom left.
enum class NetPlace : int32_t {
  beforeSuccessors = 1,
  afterSuccessors = 2,
  beforePredecessors = 3,
  afterPredecessors = 4,
};

// For LinkTypeAttr::turnTo, which counts as the sides of a node do.
enum class MainFlow : int32_t { leftToRight = 1, topToBottom = 3 };

struct LayouterAttr : Names<LayouterAttr, ObjectAttr> {
  static constexpr Get<LayouterKind> kind{13};
};

// The values of the settings that are only stored.
enum class Stored1098 : int32_t { off = 1157, on = 1158 };
enum class Stored1103 : int32_t { off = 1155, on = 1156 };
enum class Stored1148 : int32_t { on = 1149, off = 1150 };

// Layouter 0 is the template of new ones. It has the settings only.
struct NodeLayouterAttr : Names<NodeLayouterAttr, LayouterAttr> {
  static constexpr Both<StructureAttr> structure{16};  // with a chart, setting it runs the layout
  static constexpr Both<StructureAttr> clusterStructure{130};
  static constexpr Both<ChartAttr> chart{113};
  static constexpr Set<CollectionAttr> nodes{19};  // all others stay; 0 lays out all
  static constexpr Get<Filled<CollectionAttr>> chosenNodes{19};
  static constexpr Set<> layOut{47};
  static constexpr Set<> prepareRanks{48};

  // Once it is set, it turns the chart; until then the chart's own holds.
  static constexpr Both<MainFlow> flow{1162, 43};
  static constexpr Both<bool> usesFixedPositions{1073};
  static constexpr Both<bool> compactsFixedPositions{1074};
  static constexpr Both<MatrixPlace> matrixPlace{1047};  // also sets `stored1179`
  static constexpr Both<BundleSide> bundleSide{1253};    // `none` reads as `predecessors`
  // Else frames are placed first, by the cells of their cluster nodes.
  static constexpr Both<bool> ignoresClusterCells{1399};
  static constexpr Both<bool> usesClusterCells{1404};

  // Two lists that are kept for the caller. Walks end with 0.
  static constexpr Set<LinkAttr> addLink{20};
  static constexpr Set<LinkAttr> removeLink{21};
  static constexpr Get<LinkAttr> firstLink{20};
  static constexpr Get<LinkAttr> nextLink{21};
  static constexpr Set<NodeAttr> addNode{49};
  static constexpr Set<NodeAttr> removeNode{50};
  static constexpr Get<NodeAttr> firstNode{51};
  static constexpr Get<NodeAttr> nextNode{52};

  static constexpr Get<Filled<CollectionAttr>> emptyResults{1105, 1108, 1277, 1278};
  static constexpr Set<int> ignored{1091, 1092};
  static constexpr Both<bool> stored15{15};
  static constexpr Both<bool> stored18{18};
  static constexpr Both<bool> stored23{23};
  static constexpr Both<bool> stored44{44};
  static constexpr Both<bool> stored46{46};
  static constexpr Both<bool> stored53{53};
  static constexpr Both<bool> stored54{54};
  static constexpr Both<bool> stored1075{1075};
  static constexpr Both<bool> stored1079{1079};
  static constexpr Both<bool> stored1081{1081};
  static constexpr Both<bool> stored1104{1104};
  static constexpr Both<bool> stored1131{1131};
  static constexpr Both<bool> stored1132{1132};
  static constexpr Both<bool> stored1204{1204};
  static constexpr Both<bool> stored1393{1393};
  static constexpr Both<bool> stored1472{1472};
  static constexpr Both<int> stored17{17, 1167};
  static constexpr Both<int> stored1086{1086};
  static constexpr Both<int> stored1087{1087};
  static constexpr Both<int> stored1111{1111};
  static constexpr Both<int> stored1179{1179};
  static constexpr Both<int> stored1247{1247};
  static constexpr Both<Stored1098> stored1098{1098};
  static constexpr Both<Stored1103> stored1103{1103};
  static constexpr Both<Stored1148> stored1148{1148};
};

// A port is ±(10000 × tolerance + 10 × |offset| + side). The sides count 1 to 4 clockwise from the
// top; the offset from the middle of the side is −100 to 100, and gives the sign. Walks end with 0.
struct LinkTypeAttr : Names<LinkTypeAttr, LayouterAttr> {
  static constexpr Set<int> addStartPort{5};
  static constexpr Set<int> addEndPort{6};
  static constexpr Set<int> removeStartPort{7};
  static constexpr Set<int> removeEndPort{8};
  static constexpr Get<int> firstStartPort{9};
  static constexpr Get<int> nextStartPort{10};
  static constexpr Get<int> firstEndPort{11};
  static constexpr Get<int> nextEndPort{12};

  static constexpr Both<LinkFlow> flow{45};
  static constexpr Set<MainFlow> turnTo{1162};  // the flow, with the two middle ports that suit it
  static constexpr Both<int> stored14{14};      // −3, −2 or −1
};

}  // namespace vocabulary
