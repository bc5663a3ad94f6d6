/*
 * Lets callers read and change a chart view: which part of the chart it shows, its zoom, its area
 * on the device, and how its frame, borders and background are painted. No row runs unless the
 * view has a chart, so the functions here use getChart() without a check. Changes that need a
 * refit or a repaint add a pending update, either through their row or by hand, and
 * updateChartView carries out what is due afterwards. A few rows work as a small calculator on the
 * view's registers: callers fill these, start a calculation and read the results from the same
 * registers.
 */
#include <cmath>

#include "api/objects/charts/view_attributes.h"
#include "canvas/pictures/included_graphic.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/symbols/user_symbol.h"
#include "engine/core/views/other_views.h"
#include "engine/feedback/phantom.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "vocabulary/view.h"

namespace api {
namespace {

// What a change leaves to do. It waits while the view's updates are suspended.
enum ViewUpdate : uint32_t { kRefitsView = 1, kRepaintsAllViews = 2 };

// The row's effect joins whatever the setter has added by itself, and both are taken together. The
// effect must be added before the take, or it would wait for the next call.
void updateChartView(Call& call, uint32_t effect) {
  auto& view = static_cast<YcChartView&>(*call.object);
  view.addPendingUpdate(effect);
  const uint32_t due = view.takePendingUpdates();
  // Repainting all views wins over refitting: with both bits set, only invalidateAll runs.
  if (due & kRepaintsAllViews) {
    view.getChart()->invalidateAll();
  } else if (due & kRefitsView) {
    view.refit();
  }
}

// Runs ahead of the rows, which dereference the view's chart without looking. The cast goes no
// further than YcView, which is all that getChart needs.
int requireChartOfView(Call& call, uint32_t /*needs*/) {
  return static_cast<YcView&>(*call.object).getChart() ? Result::ok : Result::noChart;
}

// ---- What is kept in sight

YcPosition& ownPosition(const YcView& view, YcPosition& position) {
  // A position that belongs to another chart, or to none, is refused, because its bands mean
  // nothing in this view. The position is handed back so that callers can check and use it in one
  // expression.
  if (position.getChart() != view.getChart()) refuse(Result::noBand);
  return position;
}

template <FitMode mode, void (YcChartView::*fit)()>
void switchToFitting(YcChartView& view) {
  // Choosing the current mode again does nothing. The refit is added by hand below, and not by the
  // row, so that it is due only after a real switch.
  if (view.getFitMode() == mode) return;
  (view.*fit)();
  view.addPendingUpdate(kRefitsView);
}

template <bool resetsScrolling>
void startViewAt(YcChartView& view, YcPosition& position) {
  // Both variants place the view at the position's bands; they differ in whether scrolling is
  // reset, and only the row of the resetting one asks for a refit.
  view.positionAtBands(ownPosition(view, position), resetsScrolling);
}

void endViewAt(YcChartView& view, YcPosition* position) {
  const YcRaster& raster = view.getChart()->getRaster();
  // A null position sets an empty Crossing as the end bands. Any other is translated into bands by
  // the raster of the view's own chart, which is why ownPosition has to come first.
  view.setEndBands(position ? ownPosition(view, *position).getRasterPosition(raster) : Crossing{});
}

void tellBandLimits(YcChartView& view, Call& call) {
  // The caller's buffer must have room for four numbers, written in the order left, top, right,
  // bottom.
  if (!call.outputs.value) refuse(Result::outOfRange);
  // Brings the origin up to date before the visible range is read from it.
  view.updateCanvasOrigin();
  const auto [left, top, right, bottom] = view.getVisibleBandRange();
  std::ranges::copy(std::array{left, top, right, bottom}, call.outputs.value);
}

template <Edge edge>
void scrollEdgeTo(YcChartView& view, Axis axis, int32_t place) {
  // The edge is known at compile time but the axis is not, since scrollEdgeToPosition goes through
  // both axes in a loop.
  edge == Edge::start ? view.scrollStartTo(axis, place) : view.scrollEndTo(axis, place);
}

// Reads and writes one edge in chart coordinates; shownPercent does the same in percent.
template <Edge edge, Axis axis>
constexpr Attribute shownEdge(const auto& name) {
  return value(
      name, [](YcChartView& view, int32_t place) { scrollEdgeTo<edge>(view, axis, place); },
      [](YcChartView& view) {
        return edge == Edge::start ? view.getStart(axis) : view.getEnd(axis);
      });
}

template <Edge edge, Axis axis>
constexpr Attribute shownPercent(const auto& name) {
  return value(
      name,
      [](YcChartView& view, int32_t percent) {
        // The percentage is first turned into a place along the axis, so scrolling then follows
        // the same path as for shownEdge.
        scrollEdgeTo<edge>(view, axis, view.placeAtPercent(axis, percent));
      },
      [](YcChartView& view) {
        return edge == Edge::start ? view.getStartPercent(axis) : view.getEndPercent(axis);
      });
}

template <Edge edge>
void scrollEdgeToPosition(YcChartView& view, YcPosition& position) {
  PointWd point = position.getWorldPosition();
  const auto* const cell = dynamic_cast<YcCellPosition*>(&position);
  // Only cell positions with a row can be adjusted; for others the world position is used as it
  // is.
  if (const YcBand* const row = cell ? cell->getBands().row : nullptr) {
    // A point exactly on the row's border moves to where the row visibly starts or ends. With a
    // row from 500 to 800, scrolling the start to y = 500 is adjusted, while y = 650 stays.
    if (edge == Edge::start && point.y == row->from()) point.y = visibleStartOf(*row);
    if (edge == Edge::end && point.y == row->to()) point.y = visibleEndOf(*row);
  }
  for (const Axis axis : {Axis::x, Axis::y}) {
    // A position may address just one axis; the view then keeps its place along the other.
    if (position.addresses(axis)) scrollEdgeTo<edge>(view, axis, along(point, axis));
  }
}

void putPoint(const YcView& view, YcPosition& position, PointWd point) {
  // Answers by changing the position object that the caller passed in, with the raster of the
  // view's chart turning the world point into a position.
  position.setPositionViaWd(view.getChart()->getRaster(), point);
}

// ---- Zoom

template <Axis axis>
void zoomAlong(YcChartView& view, int32_t steps) {
  // Callers give zoom in steps, which zoomOf converts into the factor that the view works with.
  view.setZoomFactor(zoomOf(steps), axis);
}

// Common to all zoom rows: negative steps are refused and a refit follows.
constexpr Attribute zooming(const Attribute& row) { return row.atLeast<0>().then(kRefitsView); }

template <auto... path>
constexpr Attribute viewRegister(const auto& name) {
  return member<&YcChartView::registers, path...>(name);
}

template <Axis axis>
void registerToPixels(YcChartView& view) {
  // Without start bands there is no origin to measure from, and the register keeps its value.
  if (!view.hasStartBands()) return;
  // The origin is used two lines below and has to match the current scroll position first.
  view.updateCanvasOrigin();
  // Both axes use this one register, registerA: yToPixels also expects its input there and leaves
  // its result there.
  int32_t& place = view.registers.value.column;
  // Computed in double, so that the difference of two distant places cannot overflow 32 bits.
  const double distance = double(place) - along(view.getCanvas().getOriginWd(), axis);
  // With place 5000, origin 2000 and a factor of 0.1 the result is 300 pixels. Rounding comes
  // first because the truncation alone would turn 299.6 into 299.
  place = truncToInt32(std::round(distance * factorOf(view.getCanvas(), axis)));
}

// An axis takes part if the directions register names it or both axes, and if the view has start
// bands.
bool isWorkedOut(const YcChartView& view, Axis axis) {
  const ZoomDirections own =
      axis == Axis::x ? ZoomDirections::horizontal : ZoomDirections::vertical;
  const ZoomDirections wanted = view.registers.directions;
  return view.hasStartBands() && (wanted == own || wanted == ZoomDirections::both);
}

bool worksOutAny(const YcChartView& view) {
  return isWorkedOut(view, Axis::x) || isWorkedOut(view, Axis::y);
}

// Each value becomes its length's share of it, which `units` scale; all other registers −1.
void divideRegisters(YcChartView& view, const PerAxis<double>& units) {
  // If no axis takes part, all registers stay untouched instead of becoming −1.
  if (!worksOutAny(view)) return;
  // Bound by reference, so the assignments below change the view's registers. The directions are
  // only read, which keeps isWorkedOut stable during the loop.
  auto& [values, lengths, directions] = view.registers;
  for (const Axis axis : bothAxes) {
    const double whole = values[axis] * units[axis];
    // With value 2000, length 500 and unit 1 the result is a quarter of kFullZoom. A whole of 0
    // gives 0 and avoids the division; an axis that takes no part gets −1.
    values[axis] = !isWorkedOut(view, axis) ? -1
                   : whole != 0             ? truncToInt32(lengths[axis] / whole * kFullZoom)
                                            : 0;
    // Cleared only after the division above has used it, and for both axes.
    lengths[axis] = -1;
  }
}

void workOutShownShare(YcChartView& view) {
  // Needed here as well as in divideRegisters, because the lengths are overwritten before that
  // function can check.
  if (!worksOutAny(view)) return;
  for (const Axis axis : bothAxes) {
    // The caller supplies only the values; the lengths come from what the view shows. Subtracting
    // in 64 bits avoids an overflow before the result is limited.
    view.registers.length[axis] = limited(int64_t{view.getEnd(axis)} - view.getStart(axis));
  }
  divideRegisters(view, {1, 1});
}

void workOutZoom(YcChartView& view) {
  // The factors turn the values from world units into pixels, as in registerToPixels, so here the
  // length registers hold pixels. A value that makes 400 pixels with a length of 800 gives twice
  // kFullZoom.
  divideRegisters(view, {factorOf(view.getCanvas(), Axis::y), factorOf(view.getCanvas(), Axis::x)});
}

// ---- Its part of the device

template <int32_t AreaDv::*part>
constexpr Attribute partOfArea(const auto& name) {
  const Attribute row = sets(name, [](YcView& view, int32_t value) {
    // setArea takes all four parts at once; the three that this row does not concern are marked as
    // unchanged.
    AreaDv area{KlCanvas::unchanged, KlCanvas::unchanged, KlCanvas::unchanged, KlCanvas::unchanged};
    area.*part = value;
    view.getCanvas().setArea(area);
  });
  return row.then(kRefitsView);
}

// The index is used as it comes, so it must lie within allSides. Every row that takes a side goes
// through here and thus shares one numbering.
Side sideAt(RangeIndex index) { return allSides[index.value]; }

template <auto part>
constexpr Attribute partOfFrameLines(const auto& name) {
  return value(
      name,
      [](YcView& view, int32_t value) {
        // The canvas takes frame lines only as a whole, so a copy is changed and put back, which
        // keeps the other parts.
        KlCanvas::FrameLines lines = view.getCanvas().getFrameLines();
        lines.*part = value;
        view.getCanvas().setFrameLines(lines);
      },
      [](YcView& view) { return view.getCanvas().getFrameLines().*part; });
}

void showFrameLine(YcView& view, RangeIndex side, bool shown) {
  KlCanvas::FrameLines lines = view.getCanvas().getFrameLines();
  // Switches one side and leaves the other sides, the colour and the width as they were.
  lines.shown[sideAt(side)] = shown;
  view.getCanvas().setFrameLines(lines);
}

const KlCanvas::Borders& bordersOf(const YcView& view) { return view.getCanvas().getBorders(); }

void setSplitBarSymbol(YcView& view, RangeIndex slot, KlObject* symbol) {
  // Null is let through. The cast below relies on this check, as it is sound only for classes
  // derived from KlFreeObject.
  if (symbol && !is<KlInclGraphic, KlUserSymbol>(*symbol)) refuse(Result::wrongObject);
  view.getPainter().setSplitBarSymbol(slot.value, static_cast<KlFreeObject*>(symbol));
}

// ---- Painting

void setViewBackground(YcView& view, int32_t color) {
  view.getCanvas().setBackgroundColorIndex(color);
  // Without a window the colour is stored and no refit is requested. This condition is why the row
  // itself carries no effect.
  if (view.getWindowHandle() != 0) view.addPendingUpdate(kRefitsView);
}

constexpr AttributeRows kChartViewRows = attributes({
    gets<&YcView::getChart>(ViewAttr::chart),
    gets<&YcChartView::getParentView>(ViewAttr::parent),
    value(
        ViewAttr::deviceContext,
        [](YcView& view, int64_t context) {
          // Replaces the whole outside target: members other than the context go back to their
          // defaults.
          view.getScreenCanvas()->setOutsideTarget({.context = context});
        },
        [](YcView& view) { return view.getScreenCanvas()->getOutsideTarget().context; }),
    sets(ViewAttr::updatesSuspended, [](YcView& view, bool on) { view.suspendUpdates(on); }),

    gets<&YcChartView::getFitMode>(ViewAttr::fitMode),
    sets<switchToFitting<FitMode::wholeChart, &YcChartView::fitWholeRaster>>(
        ViewAttr::fitWholeChart),
    sets<switchToFitting<FitMode::usedBands, &YcChartView::fitUsedBands>>(ViewAttr::fitUsedBands),
    sets<startViewAt<true>>(ViewAttr::startAt).then(kRefitsView),
    sets<startViewAt<false>>(ViewAttr::startBands),
    sets(ViewAttr::centerOn,
         [](YcChartView& view, YcPosition& at) { view.centerOnPosition(ownPosition(view, at)); })
        .then(kRefitsView),
    sets<endViewAt>(ViewAttr::endBands),
    gets<tellBandLimits>(ViewAttr::bandLimits),

    zooming(sets(ViewAttr::zoomBy,
                 [](YcChartView& view, int32_t steps) { view.applyZoom(zoomOf(steps)); })),
    zooming(sets(ViewAttr::zoomTo,
                 [](YcChartView& view, int32_t steps) { view.setZoomFactor(zoomOf(steps)); })),
    zooming(sets<zoomAlong<Axis::x>>(ViewAttr::horizontalZoom)),
    zooming(sets<zoomAlong<Axis::y>>(ViewAttr::verticalZoom)),
    value(
        ViewAttr::isotropicZoom,
        [](YcView& view, bool on) { view.getCanvas().setIsotropicZoom(on); },
        [](YcView& view) { return view.getCanvas().has(KlCanvas::isotropicZoom); })
        .onOff()
        .othersIgnored(),
    value<&YcChartView::zoomAnchor>(ViewAttr::zoomAnchor)
        .oneOf<ZoomAnchor::rememberedPoint, ZoomAnchor::topLeft>(),
    sets(ViewAttr::rememberPoint,
         [](YcChartView& view, YcPosition* at) {
           // Null makes the view forget its point; any other position must belong to the view's
           // chart.
           view.rememberPoint(at ? std::optional(ownPosition(view, *at).getWorldPosition())
                                 : std::nullopt);
         }),
    gets(ViewAttr::rememberedPoint,
         [](YcChartView& view, YcPosition& position) {
           // Without a remembered point the answer is a default PointWd, which could also be a
           // real place. remembersNoPoint tells the two cases apart.
           putPoint(view, position, view.getRememberedPoint().value_or(PointWd{}));
         }),
    gets(ViewAttr::remembersNoPoint, [](YcChartView& view) { return !view.getRememberedPoint(); }),

    shownEdge<Edge::start, Axis::x>(ViewAttr::left),
    shownEdge<Edge::start, Axis::y>(ViewAttr::top),
    shownEdge<Edge::end, Axis::x>(ViewAttr::right),
    shownEdge<Edge::end, Axis::y>(ViewAttr::bottom),
    shownPercent<Edge::start, Axis::x>(ViewAttr::leftPercent),
    shownPercent<Edge::start, Axis::y>(ViewAttr::topPercent),
    shownPercent<Edge::end, Axis::x>(ViewAttr::rightPercent),
    shownPercent<Edge::end, Axis::y>(ViewAttr::bottomPercent),
    sets<scrollEdgeToPosition<Edge::start>>(ViewAttr::scrollStartTo),
    sets<scrollEdgeToPosition<Edge::end>>(ViewAttr::scrollEndTo),
    gets(ViewAttr::start,
         [](YcChartView& view, YcPosition& position) {
           putPoint(view, position, {view.getStart(Axis::x), view.getStart(Axis::y)});
         }),
    gets(ViewAttr::end,
         [](YcChartView& view, YcPosition& position) {
           putPoint(view, position, {view.getEnd(Axis::x), view.getEnd(Axis::y)});
         }),
    value<&YcChartView::edgeMode>(ViewAttr::edgeMode).oneOf<EdgeMode::scrolls, EdgeMode::zooms>(),
    value<&YcChartView::scrollMethod>(ViewAttr::scrollMethod)
        .oneOf<ScrollMethod::movesPixels, ScrollMethod::repaints>(),

    partOfArea<&AreaDv::x>(ViewAttr::areaX),
    partOfArea<&AreaDv::y>(ViewAttr::areaY),
    partOfArea<&AreaDv::width>(ViewAttr::areaWidth),
    partOfArea<&AreaDv::height>(ViewAttr::areaHeight),
    gets(ViewAttr::areaX, [](YcView& view) { return view.getCanvas().getRectDv().x; }),
    gets(ViewAttr::areaY, [](YcView& view) { return view.getCanvas().getRectDv().y; }),
    gets(ViewAttr::areaWidth,
         [](YcView& view) { return view.getCanvas().getSizeLimit().width - 1LL; }),
    gets(ViewAttr::areaHeight,
         [](YcView& view) { return view.getCanvas().getSizeLimit().height - 1LL; }),

    sets<showFrameLine>(ViewAttr::frameLineShown),
    gets(ViewAttr::frameLineShown,
         [](YcView& view, RangeIndex side) {
           return view.getCanvas().getFrameLines().shown[sideAt(side)];
         }),
    partOfFrameLines<&KlCanvas::FrameLines::color>(ViewAttr::frameLineColor),
    partOfFrameLines<&KlCanvas::FrameLines::width>(ViewAttr::frameLineWidth),
    value(
        ViewAttr::margin,
        [](YcView& view, RangeIndex side, uint16_t margin) {
          view.getCanvas().setFrameDistance(sideAt(side), margin);
        },
        [](YcView& view, RangeIndex side) {
          return view.getCanvas().getFrameDistance(sideAt(side));
        }),
    value(
        ViewAttr::borderShown,
        [](YcView& view, RangeIndex side, uint8_t kind) {
          view.getCanvas().setBorderShown(sideAt(side), kind);
        },
        [](YcView& view, RangeIndex side) { return bordersOf(view).shown[sideAt(side)]; }),
    value(
        ViewAttr::borderWidth,
        [](YcView& view, RangeIndex side, uint16_t width) {
          // The width goes in as uint16_t but is read back as int16_t, so a stored 65535 reads as
          // −1.
          view.getCanvas().setBorderWidth(sideAt(side), width);
        },
        [](YcView& view, RangeIndex side) { return int16_t(bordersOf(view).width[sideAt(side)]); }),
    value(
        ViewAttr::defaultBorderWidth,
        [](YcView& view, uint16_t width) { view.getCanvas().setDefaultBorderWidth(width); },
        [](YcView& view) { return bordersOf(view).widthByDefault; }),
    value(
        ViewAttr::borderColor,
        [](YcView& view, int32_t color) { view.getCanvas().setBorderColor(color); },
        [](YcView& view) { return bordersOf(view).color; }),
    canvasFlag<KlCanvas::bordersCrossMargins>(ViewAttr::bordersCrossMargins),
    canvasFlag<KlCanvas::drawsFrame>(ViewAttr::drawsFrame).onOff(),
    value(
        ViewAttr::identifiesOnBorders,
        [](YcChartView& view, int on) { view.identifiesOnBorders = on == 1; },
        [](YcChartView& view) { return view.identifiesOnBorders; }),
    sets<setSplitBarSymbol>(ViewAttr::splitBarSymbol).then(kRepaintsAllViews),
    gets(ViewAttr::splitBarSymbol,
         [](YcView& view, RangeIndex slot) {
           return view.getPainter().getSplitBarSymbol(slot.value);
         }),

    sets<setViewBackground>(ViewAttr::backgroundColor),
    value<&YcChartView::backgroundGraphic>(ViewAttr::backgroundGraphic),
    sets(ViewAttr::backgroundRect,
         [](YcChartView& view, YcRect& rect) { view.backgroundRect = rect.getRect(); }),
    gets(ViewAttr::getBackgroundRect,
         [](YcChartView& view, YcRect& rect) { rect.setRect(view.backgroundRect); }),
    sets<&YcView::showsOutlines>(ViewAttr::showsOutlines).then(kRefitsView),
    member<&YcView::getCanvas, &KlCanvas::bufferedDrawing>(ViewAttr::bufferedDrawing),
    canvasFlag<KlCanvas::directInvalidation>(ViewAttr::directInvalidation).onOff(),
    sets(ViewAttr::showPhantom,
         [](YcView& view, YcPhantom& phantom) {
           // Hidden everywhere first, so that the phantom ends up in this view alone.
           phantom.hideInAllViews();
           phantom.showInView(view, true);
         }),
    sets(ViewAttr::erasePhantom, [](YcView&, YcPhantom& phantom) { phantom.hideInAllViews(); }),

    viewRegister<&YcChartView::Registers::value, &PerAxis<int32_t>::column>(ViewAttr::registerA),
    viewRegister<&YcChartView::Registers::value, &PerAxis<int32_t>::row>(ViewAttr::registerB),
    viewRegister<&YcChartView::Registers::length, &PerAxis<int32_t>::column>(ViewAttr::registerC),
    viewRegister<&YcChartView::Registers::length, &PerAxis<int32_t>::row>(ViewAttr::registerD),
    viewRegister<&YcChartView::Registers::directions>(ViewAttr::registerDirections),
    sets<registerToPixels<Axis::x>>(ViewAttr::xToPixels),
    sets<registerToPixels<Axis::y>>(ViewAttr::yToPixels),
    sets<workOutShownShare>(ViewAttr::shownShareOfLengths),
    sets<workOutZoom>(ViewAttr::zoomForPixels),

    value<&YcChartView::hilite>(ViewAttr::storedHilite).then(kRefitsView),
    canvasFlag<KlCanvas::stored1168>(ViewAttr::stored1168),
    answers<Result::notSupported>(ViewAttr::unsupported9),
    readsAs<ViewKind::chart>(ViewAttr::one46),
    readsAs<0>(ViewAttr::zero22),
    answers<Result::ok>(ViewAttr::ignored22),
    answers<Result::ok>(ViewAttr::ignored31),
    answers<Result::ok>(ViewAttr::ignored1580),
});

}  // namespace

// `before` guarantees the chart that the rows and updateChartView rely on. Names without a row
// here lead on to the attributes of window views.
constexpr Attributes kChartViewAttributes{.rows = kChartViewRows,
                                          .base = &kWindowViewAttributes,
                                          .before = requireChartOfView,
                                          .after = updateChartView};

}  // namespace api
