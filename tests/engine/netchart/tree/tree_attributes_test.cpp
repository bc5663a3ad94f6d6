/*
 * Checks what a tree chart and its nodes answer when their attributes are read and written by
 * number, with result codes for refused values. Small trees are built from outlines; tables of
 * numbers then go to expectReadings, which compares readings, or to expectAttributes, which writes
 * values and compares the outcome. The entries of a table build on one another, and so do the
 * tables of one scene, so their order matters. The later tests use the typed attributes to look at
 * node types, hot regions and the width of the chart.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/tree_scene.h"
#include "vocabulary/highlight.h"
#include "vocabulary/symbol.h"

namespace support {
namespace {

TEST(TreeAttributes, OfTheChart) {
  // In an outline, parentheses hold the children, a star puts them into a vertical list, and < or
  // > marks a left or right child.
  const TreeScene scene("R*(A(B))");
  const Handle look = scene.chart.create<HighlightAttr>();
  const Handle symbol = scene.project.create<SymbolAttr>();
  // These are the values of a fresh chart, so they have to be read before the next table changes
  // them: trunkOffset starts at -100 and is 50 later.
  expectReadings(scene.chart, {{/*listColumnsOverlap*/ 19, 1},
                               {/*treeRowAlignment*/ 25, 1},
                               {/*listAlignment*/ 26, 2},
                               {/*shownTreeRowAlignment*/ 27, 1},
                               {/*shownListAlignment*/ 28, 2},
                               {/*hasOwnStructure*/ 29, 0},
                               {/*kind*/ 33, 1},
                               {/*treeRebuildOn*/ 50, 1},
                               {/*isolatedNodes*/ 1047, 1},
                               {/*wrapsLists*/ 1382, 0},
                               {/*showsExpandButtons*/ 1523, 0},
                               {/*trunkOffset*/ 1537, -100}});
  // A third number is the expected result code; without it the write must succeed. Refused values
  // next to accepted ones pin the ranges: isolatedNodes takes 5 but neither 0 nor 6, and
  // trunkOffset takes 50 but not 101.
  expectAttributes(scene.chart, {{/*listColumnsOverlap*/ 19, 0},
                                 {/*listColumnsOverlap*/ 19, 2, 5},
                                 {/*treeRowAlignment*/ 25, 5},
                                 {/*treeRowAlignment*/ 25, 2, 5},
                                 {/*listAlignment*/ 26, 3},
                                 {/*listAlignment*/ 26, 4, 5},
                                 {/*isolatedNodes*/ 1047, 5},
                                 {/*isolatedNodes*/ 1047, 0, 5},
                                 {/*isolatedNodes*/ 1047, 6, 5},
                                 {/*wrapsLists*/ 1382, 1},
                                 {/*wrapsLists*/ 1382, 2, 5},
                                 {/*showsExpandButtons*/ 1523, 1},
                                 {/*showsExpandButtons*/ 1523, 2, 5},
                                 {/*expandButtonHilite*/ 1528, look},
                                 {/*parentRowDistance*/ 1529, 11},
                                 {/*listRowDistance*/ 1530, 12},
                                 {/*treeColumnDistance*/ 1531, 13},
                                 {/*listIndent*/ 1532, 14},
                                 {/*trunkOffset*/ 1537, 50},
                                 {/*trunkOffset*/ 1537, 101, 5},
                                 {/*collapsedSymbol*/ 1932, symbol},
                                 {/*expandedSymbol*/ 1933, symbol},
                                 {/*expandedSymbol*/ 1933, look, 2},
                                 {/*collapsedSymbol*/ 1932, 0},
                                 {/*treeRebuildOn*/ 50, 0}});
  // The shown alignments follow the last accepted writes, 5 and 3; the refused 2 and 4 that came
  // after them have left no mark.
  expectReadings(scene.chart, {{/*shownTreeRowAlignment*/ 27, 5}, {/*shownListAlignment*/ 28, 3}});
  // A bar chart has no tree attributes: it answers 0 with code 82, not a default such as -100.
  expectReadings(scene.project.create<ChartAttr>(ChartKind::bar),
                 {{/*listColumnsOverlap*/ 19, 0, 82}, {/*trunkOffset*/ 1537, 0, 82}});
}

TEST(TreeAttributes, OfANode) {
  const TreeScene scene("R(<L A >S)");
  // 65535 is -1 in 16 bits and 257 is 1 in 8 bits, so a range check made after narrowing would
  // judge the wrong number. Writes to attribute 11 are relative: 2, then -1, reads back as 1, and
  // a further -2 would end below zero and gives 115.
  expectAttributes(scene["A"], {{/*parentAlignment*/ 1, -2},
                                {/*parentAlignment*/ 1, 0, 10},
                                {/*parentAlignment*/ 1, -4, 10},
                                {/*parentAlignment*/ 1, -5, 5},
                                {/*parentAlignment*/ 1, 65535, 10},
                                {/*arrangement*/ 2, 2},
                                {/*arrangement*/ 2, 3, 5},
                                {/*arrangement*/ 2, 257, 5},
                                {/*expansion*/ 8, 2},
                                {/*expansion*/ 8, 3, 5},
                                {/*changeRowOffset/rowOffset*/ 11, 2},
                                {/*changeRowOffset/rowOffset*/ 11, -1, 0, 1},
                                {/*changeRowOffset/rowOffset*/ 11, -2, 115}});
  // A root cannot be shifted, not even by a positive step.
  expectAttributes(scene["R"], {{/*changeRowOffset/rowOffset*/ 11, 1, 115, 1}});
  // For side children parentLevel holds a negative mark instead of a level, -3 on the left and -2
  // on the right.
  expectReadings(scene["L"], {{/*parentLevel*/ 45, -3}, {/*pile*/ 160, 0}});
  expectReadings(scene["S"], {{/*parentLevel*/ 45, -2}});
  expectReadings(scene["A"].in(scene.project.create<ChartAttr>(ChartKind::bar)),
                 {{/*arrangement*/ 2, 0, 82}});
  // Without a chart the code is 81, distinct from the 82 for a chart of the wrong kind.
  expectReadings(scene["A"].in(0), {{/*arrangement*/ 2, 0, 81}});
}

TEST(TreeAttributes, TellTheTypeOfANodeAndItsHotRegions) {
  // The type depends on the node's own children and on the list it stands in: A and C are both
  // collapsed, but C belongs to V's list and so has type 4 instead of 1.
  const TreeScene scene("R(A(X) B V*(C(Y) D(Z) E) W*)");
  for (const char* name : {"A", "C"})
    scene[name].set(ChartNodeAttr::expansion, Expansion::collapsed);
  const auto view = scene.makeView(scene.chart);
  const struct {
    const char* name;
    int type;
    int belowItsRightEnd;
  } cases[] = {{"A", 1, 0}, {"R", 2, 6}, {"B", 3, 5}, {"C", 4, 4},
               {"D", 5, 4}, {"E", 6, 4}, {"V", 7, 5}, {"W", 8, 5}};
  for (const auto& c : cases) {
    EXPECT_EQ(int(scene[c.name].get(ChartNodeAttr::treeNodeType)), c.type);
    const canvas::RectWd box = scene.boxOf(c.name);
    // No case expects -1, so a call that leaves the region unset cannot pass.
    int32_t region = -1;
    // Boxes are in chart units and the call takes pixels; the point lies 3 pixels inside the right
    // end and 3 below the bottom edge.
    check(ycIdentifyHotRegion(scene.client, view, box.x2 / TreeScene::pixel - 3,
                              box.y2 / TreeScene::pixel + 3, scene[c.name], &region));
    EXPECT_EQ(region, c.belowItsRightEnd) << c.name;
  }
}

TEST(TreeAttributes, LetTheBandsOfASuppressedNodeShrink) {
  const TreeScene scene("R(A B)");
  const int32_t width = scene.chart.get(ChartAttr::width);
  scene["B"].set(ChartNodeAttr::suppressed, true);
  EXPECT_LT(scene.chart.get(ChartAttr::width), width);
  scene["B"].set(ChartNodeAttr::suppressed, false);
  // The old width must come back exactly, so suppressing a node may not lose the size of its
  // bands.
  EXPECT_EQ(scene.chart.get(ChartAttr::width), width);
}

}  // namespace
}  // namespace support
