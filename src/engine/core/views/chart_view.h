#pragma once

#include <optional>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/views/view.h"
#include "engine/formats/highlight.h"

namespace engine {

class YcParentView;
class YcPosition;

// The levels of a canvas's origin, which add up.
struct OriginLevel {
  static constexpr int scroll = -1;  // from the corner of the start bands
  static constexpr int startBands = 0;
  static constexpr int page = 2;
  static constexpr int alignment = 3;  // of the chart on its pages
  static constexpr int subChart = 4;
};

// A part of a chart in a window or a picture. Its place is the corner of two bands and a distance
// from there, so that it moves with those bands. Places and lengths are world units, unless they
// are said to be pixels or percent.
class YcChartView : public YcView {
  KL_CLASS(394, 394, YcView::classId)

 public:
  explicit YcChartView(YcChart& chart, KlCanvas* canvas = nullptr);
  ~YcChartView() noexcept override;
  ViewKind getKind() const override { return ViewKind::chart; }
  YcParentView* getParentView() const { return parent_; }
  void setWindowHandle(int64_t window) override;
  void detach() override;

  // What is kept in sight. The functions that set a mode leave the rest to refit().
  FitMode getFitMode() const { return fitMode_; }
  void fitWholeRaster() { startAtCorner(FitMode::wholeChart); }
  void fitUsedBands() { startAtCorner(FitMode::usedBands); }
  // Result::noBand for a position without both bands.
  void positionAtBands(YcPosition& position, bool resetScroll);
  void centerOnPosition(YcPosition& position);
  // Zooms and scrolls so that the rectangle fills the view; false when it did so already.
  bool fitRectWd(const RectWd& rect);
  void fitInView() override;
  void refit() { chartChanged({}, 0, false); }  // and repaints everything
  void resize(const AreaDv& area) override;

  // The fills of bands and the chart's prioritized objects are shown only between these.
  void setStartBands(const PerAxis<YcBand*>& bands);
  void setEndBands(const PerAxis<YcBand*>& bands);
  bool hasStartBands() const { return startBands_.row && startBands_.column; }
  RectWd getVisibleBandRange() const;  // KlCanvas::noBands without such limits
  void updateCanvasOrigin() override;

  // Zoom, of one axis or of both. Result::viewIsFitted while the whole chart is shown.
  void applyZoom(double factor, std::optional<Axis> axis = {});
  void setZoomFactor(double zoom, std::optional<Axis> axis = {});
  // With ZoomAnchor::rememberedPoint that point stays in its place; without one, the centre.
  ZoomAnchor zoomAnchor = ZoomAnchor::topLeft;
  void rememberPoint(std::optional<PointWd> point);
  std::optional<PointWd> getRememberedPoint() const;

  // The edges of what is shown. An edge that was asked for reads back as it was given for as long
  // as the view shows it on the same pixel.
  int32_t getStart(Axis axis);
  int32_t getEnd(Axis axis);
  int32_t getStartPercent(Axis axis);  // of the chart's length
  int32_t getEndPercent(Axis axis);

  EdgeMode edgeMode = EdgeMode::zooms;
  ScrollMethod scrollMethod = ScrollMethod::movesPixels;
  void scrollTo(PointWd corner);
  void scrollStartTo(Axis axis, int32_t place);
  void scrollEndTo(Axis axis, int32_t place);  // or zooms, see edgeMode
  int32_t placeAtPercent(Axis axis, int32_t percent) const;
  // These do nothing while the whole chart is shown. Percent are those of the view; only bands with
  // contents count, and the view stays where it is when there are too few.
  void scrollByPixels(const PerAxis<int32_t>& pixels);
  void scrollByPercent(const PerAxis<int32_t>& percent);
  void scrollByBands(const PerAxis<int32_t>& bands);
  // What so many percent of the chart are in those three units.
  int32_t scrollPercentToPixels(Axis axis, int32_t percent);
  int32_t scrollPercentToPercent(Axis axis, int32_t percent);
  int32_t scrollPercentToBands(Axis axis, int32_t percent);

  // The chart's news of a change; a rectangle of zeros is everything.
  void chartChanged(const RectWd& rect, int lineWidth, bool marked);
  // All is painted next time, so changes add nothing.
  bool awaitsWholePicture() const { return isWholeInvalid_ && followsStartBands(); }
  void invalidateRectWd(const RectWd& rect, int lineWidth = 0, bool marked = false) override;
  RectDv getUpdtRegionDv() override;
  void repaint(const RectDv& rect, bool finish) override;
  bool deferMarking(YcGraphObject& object, const RectWd& rect, MarkType type) override;

  // In place of the chart's graphic. Without a rectangle (a corner below 0) it fills the view.
  Ref<KlInclGraphic> backgroundGraphic;
  RectWd backgroundRect{-1, -1, -1, -1};
  HiliteSlot hilite;  // only callers know it

  KlObject* identify(PointDv point) override;
  bool identifiesOnBorders = true;
  HotRegion identifyHotRegion(PointDv point);  // of the view itself
  YcChart::Click processClick(PointDv point);

  // Callers work out zoom factors in these; see ViewAttr::registerA.
  struct Registers {
    PerAxis<int32_t> value;
    PerAxis<int32_t> length;
    ZoomDirections directions = ZoomDirections::none;
  } registers;

 private:
  friend class ChartPainting;
  friend class YcParentView;
  struct Marking {
    Ref<YcGraphObject> object;
    RectWd rect;
    MarkType type;
  };
  struct RememberedPoint {
    PointWd point;
    SizeWd chartSize;  // at that time
  };

  void startAtCorner(FitMode mode);
  void leaveFitting(FitMode mode);
  bool followsStartBands() const;
  bool hasBandLimits() const;
  PointWd startCorner() const;
  bool fitWholeChartZoom();
  bool fitUsedRange();
  void invalidateCanvas() { getCanvas().invalidateRectDv({}); }
  void keepZoomAnchor(SizeWd extentBefore);
  void scrollContents(PointDv by);
  bool isOnSamePixel(Axis axis, int32_t a, int32_t b) const;
  int32_t visiblePercent(Axis axis);
  int32_t shownLength(Axis axis) const;
  void zoomEndTo(Axis axis, int32_t place);
  RectWd worldOfPixels(const RectDv& pixels) const;
  void addToUpdateRegion(const RectWd& rect);
  void drawPendingMarkings();

  FitMode fitMode_ = FitMode::wholeChart;
  PerAxis<Ref<YcBand>> startBands_;
  PerAxis<Ref<YcBand>> endBands_;
  PerAxis<std::optional<int32_t>> requested_;
  std::optional<RememberedPoint> remembered_;
  std::optional<RectWd> updateRegion_;
  bool isWholeInvalid_ = false;  // until the next painting
  std::vector<Marking> markings_;
  YcParentView* parent_ = nullptr;
};

// The start of a band, but of a row of hardly any height its end.
int32_t visibleStartOf(const YcBand& band);
// Its end, but of such a row its start.
int32_t visibleEndOf(const YcBand& band);

// Device units for each world unit.
inline double factorOf(const KlCanvas& canvas, Axis axis) {
  return axis == Axis::x ? canvas.getFactors().x : canvas.getFactors().y;
}

}  // namespace engine
