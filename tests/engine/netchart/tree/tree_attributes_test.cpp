#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/tree_scene.h"
#include "vocabulary/highlight.h"
#include "vocabulary/symbol.h"

namespace support {
namespace {

TEST(TreeAttributes, OfTheChart) {
  const TreeScene scene("R*(A(B))");
  const Handle look = scene.chart.create<HighlightAttr>();
  const Handle symbol = scene.project.create<SymbolAttr>();
  expectReadings(scene.chart, {{19, 1},
                               {25, 1},
                               {26, 2},
                               {27, 1},
                               {28, 2},
                               {29, 0},
                               {33, 1},
                               {50, 1},
                               {1047, 1},
                               {1382, 0},
                               {1523, 0},
                               {1537, -100}});
  expectAttributes(scene.chart,
                   {{19, 0},        {19, 2, 5},     {25, 5},         {25, 2, 5},   {26, 3},
                    {26, 4, 5},     {1047, 5},      {1047, 0, 5},    {1047, 6, 5}, {1382, 1},
                    {1382, 2, 5},   {1523, 1},      {1523, 2, 5},    {1528, look}, {1529, 11},
                    {1530, 12},     {1531, 13},     {1532, 14},      {1537, 50},   {1537, 101, 5},
                    {1932, symbol}, {1933, symbol}, {1933, look, 2}, {1932, 0},    {50, 0}});
  expectReadings(scene.chart, {{27, 5}, {28, 3}});
  expectReadings(scene.project.create<ChartAttr>(ChartKind::bar), {{19, 0, 82}, {1537, 0, 82}});
}

TEST(TreeAttributes, OfANode) {
  const TreeScene scene("R(<L A >S)");
  expectAttributes(scene["A"], {{1, -2},
                                {1, 0, 10},
                                {1, -4, 10},
                                {1, -5, 5},
                                {1, 65535, 10},
                                {2, 2},
                                {2, 3, 5},
                                {2, 257, 5},
                                {8, 2},
                                {8, 3, 5},
                                {11, 2},
                                {11, -1, 0, 1},
                                {11, -2, 115}});
  expectAttributes(scene["R"], {{11, 1, 115, 1}});
  expectReadings(scene["L"], {{45, -3}, {160, 0}});
  expectReadings(scene["S"], {{45, -2}});
  expectReadings(scene["A"].in(scene.project.create<ChartAttr>(ChartKind::bar)), {{2, 0, 82}});
  expectReadings(scene["A"].in(0), {{2, 0, 81}});
}

TEST(TreeAttributes, TellTheTypeOfANodeAndItsHotRegions) {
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
    int32_t region = -1;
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
  EXPECT_EQ(scene.chart.get(ChartAttr::width), width);
}

}  // namespace
}  // namespace support
