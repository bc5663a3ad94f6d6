#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/time_unit.h"
#include "vocabulary/tree.h"

namespace vocabulary {

enum class NodeKind : int32_t {
  standard = 1,
  inTree = 115,  // a standard node in the project's tree
  inNet = 116,   // a standard node in the project's net
  legend = 117,  // drawn on request only, never in a chart's bands
  cluster = 141,
  pile = 160,
  bundle = 1256,  // made by tying links
};

// Where a node goes in the project's tree, seen from another one.
enum class TreePlace : int32_t {
  firstChild = 3,
  lastChild = 4,
  before = 31,
  after = 32,
  leftChild = 33,  // a first child that tree charts draw beside its parent
  rightChild = 34,
};

// The type of the one extra value that a node may carry.
enum class ExtraValueType : int32_t { none = 1, time = 144, number = 1083, text = 1084 };

// Kept with a node for the caller.
enum class NodeState : int32_t { none = 0, first = 1, second = 1466 };

enum class Expansion : int32_t { expanded = 1, collapsed = 2 };

// What is asked of the box of a node, link or box.
enum class BoxMeasure : int32_t { topLeft = 21, center = 25, bottomRight = 29, size = 1050 };

// As the time unit or calendar of a bar: that of its node.
inline constexpr int32_t kAsNode = -9999;
// What ChartNodeAttr::hasLayer answers.
inline constexpr char16_t kLayerAssigned[] = u"YCRS_LAYER_ASSIGNED";
inline constexpr char16_t kLayerNotAssigned[] = u"YCRS_LAYER_NOT_ASSIGNED";

// What a node has in all charts. Node 0 is the template of new nodes; given a project in the place
// of the chart, it stands for the root of that project's tree.
struct NodeAttr : Names<NodeAttr, ObjectAttr> {
  static constexpr Get<NodeKind> kind{20};
  static constexpr Both<DataContainerAttr> dataContainer{1788, 3};
  static constexpr Set<int> dataContainerIndex{1429};  // which of them that one means

  // Given a bar chart, these three are the bar's own. A unit like the node's reads as kAsNode.
  static constexpr Both<TimeUnit> timeUnit{41};
  static constexpr Both<CalendarAttr> calendar{139};
  static constexpr Both<bool> interruptible{44};  // by non-work time; read only with the chart
  static constexpr Both<BandMarking> bandMarking{1903};

  static constexpr Both<NodeState> state{1465};
  static constexpr Both<ExtraValueType> extraValueType{1086};
  static constexpr Both<int> extraValue{1085};     // or its text, or the handle of a time
  static constexpr Both<int> fixedPosition{1070};  // across the flow of nets; 0: none

  // 0 is the project's net. A node that is removed loses its links there.
  static constexpr Set<StructureAttr> addToStructure{27};
  static constexpr Set<StructureAttr> removeFromStructure{28};

  // In the project's tree.
  static constexpr Get<NodeAttr> parent{6};
  static constexpr Get<NodeAttr> previousSibling{21};
  static constexpr Get<NodeAttr> nextSibling{22};
  static constexpr Get<int> level{23};  // 1 at the top
  static constexpr Get<int> subtreeDepth{24};
  static constexpr Get<int> levelInCollection{26};  // see CollectionAttr::orderByHierarchy
  static constexpr Get<int> childCount{1522};
  static constexpr Get<NodeAttr> child{-2000000, Through{-4001}};
  // In the project's net, or in the structure that is given in the place of the chart.
  static constexpr Get<int> predecessorCount{1520};
  static constexpr Get<int> successorCount{1521};
  static constexpr Get<NodeAttr> predecessor{-4000000, Through{-3000001}};
  static constexpr Get<NodeAttr> successor{-3000000, Through{-2000001}};
  // The same for the first ones only.
  static constexpr Get<NodeAttr> nearChild{-2000, Through{-1}};
  static constexpr Get<NodeAttr> nearSuccessor{-3000, Through{-2001}};
  static constexpr Get<NodeAttr> nearPredecessor{-4000, Through{-3001}};

  // A node that may have no bar of its own, while this one has: then its links are drawn here.
  static constexpr Set<NodeAttr> standsFor{2001};

  // Cluster nodes: their cells in the cluster around them.
  static constexpr Both<int> clusterStartRow{36};
  static constexpr Both<int> clusterStartColumn{37};
  static constexpr Both<int> clusterRowSpan{39};
  static constexpr Both<int> clusterColumnSpan{40};
  static constexpr Both<NinePoint> collapseAnchor{1178};
  static constexpr Set<NinePoint> oldCollapseAnchor{142};

  // Pile nodes.
  static constexpr Get<NodeAttr> pileTop{1018};
  static constexpr Get<int> pileMemberCount{1025};
  static constexpr Both<int> pileMaxDepth{1029};
  static constexpr Set<int> rotatePile{1014};
};

// What a node has in one chart. The text of a call names a field where one is meant. A layer that
// is no value comes through the functions that end in Ex; for hasLayer and layerWidth as the input.
struct ChartNodeAttr : Names<ChartNodeAttr, NodeAttr> {
  static constexpr Get<bool> isInChart{17};  // it has a chart node
  static constexpr Get<bool> isShown{1902};  // and that is placed
  static constexpr Set<> removeFromChart{1540, 49};
  static constexpr Set<PositionAttr> placeAt{123};  // 0: nowhere
  static constexpr Get<Filled<PositionAttr>> position{123};
  static constexpr Both<bool> liesInCell{1194};  // else it is placed freely
  static constexpr Get<Filled<RectAttr>> rect{112};

  static constexpr Both<FormatAttr> format{4};
  static constexpr Set<> refitFormat{1789};  // to the data
  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleWithoutRepaint{1842};
  static constexpr Both<bool> suppressed{42};
  static constexpr Both<int> drawingPriority{60};  // −999 to 1000
  static constexpr Both<Expansion> expansion{8};   // set in tree charts only

  static constexpr Set<HighlightAttr> addHilite{1174};
  static constexpr Set<HighlightAttr> removeHilite{1175};
  static constexpr Get<HighlightAttr> firstHilite{1176, 18};
  static constexpr Get<HighlightAttr> nextHilite{1177, 19};
  static constexpr Both<HighlightAttr> blinkHilite{1448};

  static constexpr Both<MarkType> markType{1182, 5};
  static constexpr Set<MarkType> markWithLinks{1305};
  // One field alone; reading it answers the name too.
  static constexpr Both<MarkType> markedField{1192, 7};
  static constexpr Both<MarkType> fieldMarkType{1447};
  static constexpr Set<bool> editField{1811};
  static constexpr Set<Pointer> editWindow{1560};
  static constexpr Both<int> fieldColor{30};      // 0: none
  static constexpr Get<int> firstFieldColor{31};  // with the name; that is empty at the end
  static constexpr Get<int> nextFieldColor{32};
  static constexpr Get<Filled<RectAttr>> fieldRect{43};

  static constexpr Set<ContainerAttr> attach{1063};
  static constexpr Set<ContainerAttr> detach{1066};
  static constexpr Set<> detachAll{1067};
  static constexpr Get<ContainerAttr> firstAttached{1064};
  static constexpr Get<ContainerAttr> nextAttached{1065};

  // Bar charts.
  static constexpr Set<LayerAttr> addLayer{31};  // or a collection of them
  static constexpr Set<LayerAttr> removeLayer{32};
  static constexpr Set<> removeAllLayers{50};
  static constexpr Set<> removeAllLayersWithoutLayout{1935};
  static constexpr Set<CollectionAttr> layers{1936};
  static constexpr Get<LayerAttr> firstLayer{33};
  static constexpr Get<LayerAttr> nextLayer{34};
  static constexpr Get<Chars, LayerAttr> hasLayer{1613};
  static constexpr Get<int, LayerAttr> layerWidth{1791};  // −1 when nothing is to be seen
  static constexpr Set<LayerAttr> markLayer{1368};
  static constexpr Set<LayerAttr> unmarkLayer{1369};
  static constexpr Set<LayerAttr> markLayerField{1373};
  static constexpr Set<LayerAttr> unmarkLayerField{1374};
  static constexpr Set<MarkType, LayerAttr> layerFieldMarkType{1375};
  static constexpr Set<bool, LayerAttr> editLayerField{1812};
  static constexpr Set<Pointer, LayerAttr> layerEditWindow{1778};
  static constexpr Get<Filled<RectAttr>, LayerAttr> layerFieldRect{1777};
  static constexpr Both<bool> layersBlink{1473};
  static constexpr Both<BoxAttr> box{35};
  static constexpr Set<int> hotRegionMargin{56};
  static constexpr Both<int> rowKey{51};        // larger ones are packed first
  static constexpr Both<int> subRowCode{1286};  // see SubRowCode
  static constexpr Get<int> subRowIndex{1877};
  static constexpr Both<bool> excludedFromOverlapBar{1856};

  // Tree charts.
  static constexpr Both<ParentAlignment> parentAlignment{1};
  static constexpr Both<TreeArrangement> arrangement{2};
  static constexpr Get<TreeNodeType> treeNodeType{9};
  static constexpr Set<int> changeRowOffset{11};  // by so many rows; in a list, columns
  static constexpr Get<int> rowOffset{11};
  static constexpr Get<ParentLevel> parentLevel{45};
  static constexpr Both<NodeAttr> pile{160};
  static constexpr Set<NodeAttr> bringToPileTop{1015};

  // Net charts.
  static constexpr Get<FrameAttr> clusterFrame{142};
  static constexpr Set<StructureAttr> collapseCluster{46};  // the structure that holds its members
  static constexpr Set<StructureAttr> expandCluster{47};
};

}  // namespace vocabulary
