#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/view_kinds.h"

namespace vocabulary {

// Of chart views, unless another kind is named. Places are 1/100 mm, zoom factors count in
// 1/kFullZoom, and ranges of four run left, top, right, bottom.
struct ViewAttr : Names<ViewAttr, ObjectAttr> {
  // All kinds.
  static constexpr Get<ViewKind> kind{2};
  static constexpr Both<Pointer> window{15};      // −9999: none
  static constexpr Both<int> hotRegionWidth{56};  // pixels
  static constexpr Both<bool> showsMarkings{57};
  static constexpr Both<bool> showsLinks{58};
  static constexpr Both<bool> painterOption{59};

  static constexpr Get<ChartAttr> chart{113};
  static constexpr Get<ViewAttr> parent{3};
  static constexpr Both<Pointer> deviceContext{1056};
  // Counted. The view is fitted and repainted once, with the last resume.
  static constexpr Set<bool> updatesSuspended{1937};

  // What is kept in sight.
  static constexpr Get<FitMode> fitMode{6};
  static constexpr Set<> fitWholeChart{1};
  static constexpr Set<> fitUsedBands{2};
  static constexpr Set<PositionAttr> startAt{3};
  static constexpr Set<PositionAttr> centerOn{4};
  static constexpr Set<PositionAttr> startBands{1639};  // like startAt; what was scrolled stays
  static constexpr Set<PositionAttr> endBands{1640};  // fills, grids and links end there; 0: never
  // Four numbers: the start of the start bands and the end of the end bands.
  static constexpr Get<int> bandLimits{1698};

  // Zoom; parent views have zoomBy, zoomTo and all that can be read.
  static constexpr Set<int> zoomBy{7};
  static constexpr Set<int> zoomTo{44};
  static constexpr Get<int> zoom{7};
  static constexpr Both<int> verticalZoom{72};
  static constexpr Both<int> horizontalZoom{73};
  static constexpr Both<bool> isotropicZoom{71};
  static constexpr Both<ZoomAnchor> zoomAnchor{20};
  static constexpr Set<PositionAttr> rememberPoint{1485};  // 0 forgets it
  static constexpr Get<Filled<PositionAttr>> rememberedPoint{1485};
  static constexpr Get<bool> remembersNoPoint{1486};
  static constexpr Get<int> horizontalScale{1794};  // pixels for each 1/100 mm, at 100 %
  static constexpr Get<int> verticalScale{1795};
  static constexpr Get<int> horizontalFactor{1796};  // the same at the view's zoom
  static constexpr Get<int> verticalFactor{1797};

  // The edges of what is shown.
  static constexpr Both<int> left{77};
  static constexpr Both<int> top{78};
  static constexpr Both<int> right{79};
  static constexpr Both<int> bottom{80};
  static constexpr Both<int> leftPercent{16};  // of the chart
  static constexpr Both<int> rightPercent{17};
  static constexpr Both<int> topPercent{18};
  static constexpr Both<int> bottomPercent{19};
  static constexpr Set<PositionAttr> scrollStartTo{52};
  static constexpr Set<PositionAttr> scrollEndTo{53};
  static constexpr Get<Filled<PositionAttr>> start{52};
  static constexpr Get<Filled<PositionAttr>> end{53};
  static constexpr Both<EdgeMode> edgeMode{54};
  static constexpr Both<ScrollMethod> scrollMethod{55};

  // Its part of the device, in pixels. A width or height reads as one less. Without a window
  // both must be given, or the view be resized afterwards.
  static constexpr Both<int> areaX{27};
  static constexpr Both<int> areaY{28};
  static constexpr Both<int> areaWidth{29};
  static constexpr Both<int> areaHeight{30};
  static constexpr Get<int> width{44};  // as it is shown; also of parent views
  static constexpr Get<int> height{45};
  // What is to be repainted; of previews, what was painted.
  static constexpr Get<int> updateTop{62};
  static constexpr Get<int> updateBottom{63};
  static constexpr Get<int> updateLeft{64};
  static constexpr Get<int> updateRight{65};

  // Around the drawing area, in pixels.
  static constexpr Both<bool> frameLineShown{36, Through{39}};
  static constexpr Both<int> frameLineColor{11};
  static constexpr Both<int> frameLineWidth{12};
  static constexpr Both<int> margin{40, Through{43}};
  static constexpr Both<int> borderShown{1487, Through{1490}};  // 1 raised, others flat
  static constexpr Both<int> borderWidth{1928, Through{1931}};  // −1: the default
  static constexpr Both<int> defaultBorderWidth{1492};
  static constexpr Both<int> borderColor{1491};
  static constexpr Both<bool> bordersCrossMargins{1494};
  static constexpr Both<bool> drawsFrame{75};
  static constexpr Both<bool> identifiesOnBorders{1598};
  static constexpr Both<ObjectAttr> splitBarSymbol{1912, Through{1919}};  // two for each side

  // Painting.
  static constexpr Both<int> backgroundColor{8, 1125};  // also of parent views
  static constexpr Both<GraphicAttr> backgroundGraphic{1057};
  static constexpr Set<RectAttr> backgroundRect{1055};
  static constexpr Get<Filled<RectAttr>> getBackgroundRect{1055};
  static constexpr Set<int> showsOutlines{14};
  static constexpr Both<bool> bufferedDrawing{100};
  static constexpr Both<bool> directInvalidation{81};
  static constexpr Set<int> repaintOptions{1304};  // for the next repaint; also of parent views
  static constexpr Set<ObjectAttr> showPhantom{23};
  static constexpr Set<ObjectAttr> erasePhantom{24};

  // Five registers, in which callers work out pixels and zoom factors. A and C are horizontal.
  static constexpr Both<int> registerA{24080001};
  static constexpr Both<int> registerB{24080002};
  static constexpr Both<int> registerC{24080003};
  static constexpr Both<int> registerD{24080004};
  static constexpr Both<ZoomDirections> registerDirections{24080005};
  static constexpr Set<> xToPixels{24080100};  // A, from the left edge
  static constexpr Set<> yToPixels{24080200};  // A too, from the top edge
  // A and B become the share of the lengths A and B that the view shows.
  static constexpr Set<> shownShareOfLengths{24080300};
  // A and B become the zoom by which the lengths A and B fill C and D pixels.
  static constexpr Set<> zoomForPixels{24080400};

  // Parent views.
  static constexpr Set<ViewAttr> addChild{25, 1784};
  static constexpr Set<ViewAttr> removeChild{26, 1785};
  static constexpr Get<ViewAttr> firstChild{22};
  static constexpr Get<ViewAttr> nextChild{23};
  static constexpr Both<bool> paintsBackground{76};

  // Previews. The page counts from 1; it reads as 0.
  static constexpr Both<int> pageRow{85};
  static constexpr Both<int> pageColumn{86};
  static constexpr Both<int> paperColor{88};
  static constexpr Get<int> previewZoom{84};
  static constexpr Get<int> pageRows{90, 92, 100};
  static constexpr Get<int> pageColumns{91, 93, 101};
  static constexpr Get<int> outputZoom{102};
  static constexpr Set<> endOutput{110};
  static constexpr Get<int> printableArea{1749, Through{1752}};
  // The bands between the repeated edges of the page: in the whole chart, and in pixels.
  static constexpr Get<int> pageArea{1799, Through{1802}};
  static constexpr Get<int> pageAreaPixels{1803, Through{1806}};

  // Without effect.
  static constexpr Both<HighlightAttr> storedHilite{74};
  static constexpr Both<bool> stored1168{1168};
  static constexpr Both<int> unsupported9{9};
  static constexpr Both<int> unavailable82{82};
  static constexpr Get<int> one46{46};
  static constexpr Get<int> zero22{22, 47, 68};
  static constexpr Get<int> zero66{66, 67};
  static constexpr Get<int> zero69{69, 70};
  static constexpr Get<int> zero20{20, 47, 83, 89};
  static constexpr Get<int> zero94{94, Through{99}};
  static constexpr Get<int> zero108{108, 109, 1012};
  static constexpr Set<int> ignored22{22, 46, 47, 68};
  static constexpr Set<int> ignored31{31, Through{35}};
  static constexpr Set<int> ignored66{66, 67, 69, 70};
  static constexpr Set<int> ignored1315{1315};
  static constexpr Set<int> ignored1580{1580};
};

}  // namespace vocabulary
