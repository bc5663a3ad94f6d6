#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "vocabulary/layer.h"

namespace vocabulary {

// All that a layer can be drawn as, in the order in which the dialogs offer it. Configurations,
// dialogs and public properties go by this list. A new shape of bars also needs its outline in
// engine/layers/drawing/bar_shapes.cpp, and its place in the files of the engine.
struct LayerFigure {
  LayerKind kind;
  int32_t number;                 // of a bar its LayerShape with the corners, or a symbol
  int32_t last = number;          // of a run of symbols
  std::u16string_view name = {};  // that a configuration has for the shape of a bar
  bool isOffered = true;
};

constexpr LayerFigure barFigure(LayerShape shape, std::u16string_view name, bool isOffered = true) {
  return {
      .kind = LayerKind::rectangle, .number = int32_t(shape), .name = name, .isOffered = isOffered};
}
constexpr LayerFigure roundedFigure(RoundCorners corners, std::u16string_view name) {
  return barFigure(withCorners(LayerShape::rectangle, corners), name);
}

inline constexpr int32_t kGraphicsSymbol = 103007;  // shows a picture
inline constexpr int32_t kInvisibleSymbol = 101000;

inline constexpr LayerFigure kLayerFigures[] = {
    barFigure(LayerShape::rectangle, u"YC_RECTANGLE"),
    roundedFigure(RoundCorners{1}, u"YC_RECTANGLE_NW"),
    roundedFigure(RoundCorners{2}, u"YC_RECTANGLE_NE"),
    roundedFigure(RoundCorners{3}, u"YC_RECTANGLE_NW_NE"),
    roundedFigure(RoundCorners{4}, u"YC_RECTANGLE_SW"),
    roundedFigure(RoundCorners{5}, u"YC_RECTANGLE_NW_SW"),
    roundedFigure(RoundCorners{6}, u"YC_RECTANGLE_NE_SW"),
    roundedFigure(RoundCorners{7}, u"YC_RECTANGLE_NW_NE_SW"),
    roundedFigure(RoundCorners{8}, u"YC_RECTANGLE_SE"),
    roundedFigure(RoundCorners{9}, u"YC_RECTANGLE_NW_SE"),
    roundedFigure(RoundCorners{10}, u"YC_RECTANGLE_NE_SE"),
    roundedFigure(RoundCorners{11}, u"YC_RECTANGLE_NW_NE_SE"),
    roundedFigure(RoundCorners{12}, u"YC_RECTANGLE_SW_SE"),
    roundedFigure(RoundCorners{13}, u"YC_RECTANGLE_NW_SW_SE"),
    roundedFigure(RoundCorners{14}, u"YC_RECTANGLE_NE_SW_SE"),
    roundedFigure(RoundCorners{15}, u"YC_RECTANGLE_NW_NE_SW_SE"),
    barFigure(LayerShape::triangleBottomLeft, u"YC_TRIANGLE_BOTTOM_LEFT"),
    barFigure(LayerShape::triangleBottomRight, u"YC_TRIANGLE_BOTTOM_RIGHT"),
    barFigure(LayerShape::summaryBar1, u"YC_SUMMARY_BAR_1"),
    barFigure(LayerShape::summaryBar2, u"YC_SUMMARY_BAR_2"),
    barFigure(LayerShape::summaryBar3, u"YC_SUMMARY_BAR_3"),
    barFigure(LayerShape::summaryBar4, u"YC_SUMMARY_BAR_4"),
    barFigure(LayerShape::triangleLeft, u"YC_TRIANGLE_LEFT", false),
    barFigure(LayerShape::triangleRight, u"YC_TRIANGLE_RIGHT", false),
    barFigure(LayerShape::triangleTopLeft, u"YC_TRIANGLE_TOP_LEFT", false),
    barFigure(LayerShape::triangleTopRight, u"YC_TRIANGLE_TOP_RIGHT", false),
    {LayerKind::line, 0},
    {LayerKind::symbol, kGraphicsSymbol},
    {LayerKind::symbol, kInvisibleSymbol},
    {LayerKind::symbol, 101001, 101010},
    {LayerKind::symbol, 101032, 101042},
    {LayerKind::symbol, 103001},
    {LayerKind::symbol, 102018},
    {LayerKind::symbol, 102031},
    {LayerKind::symbol, 102034},
    {LayerKind::symbol, 102016},
    {LayerKind::symbol, 102051},
    {LayerKind::symbol, 102054},
    {.kind = LayerKind::symbol, .number = 102000, .last = 102099, .isOffered = false},
    {.kind = LayerKind::symbol, .number = 103001, .last = 103038, .isOffered = false},
};

constexpr bool isLayerFigure(LayerKind kind, int32_t number) {
  return std::ranges::any_of(kLayerFigures, [=](const LayerFigure& figure) {
    return figure.kind == kind && number >= figure.number && number <= figure.last;
  });
}

}  // namespace vocabulary
