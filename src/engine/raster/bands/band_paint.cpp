/*
 * Paints what a band shows besides its objects: background, separators, page break, marking and a
 * debug frame. The first four combine the band's own span with that of its cross bands of certain
 * types, and draw nothing when there are no such cross bands. Highlights of the band come before
 * those of the chart, and some cases end in a fixed colour or line. Marking and debug frame
 * restore the painter's attributes; the others leave theirs set, so a later drawing step has to
 * set its own.
 */
#include "engine/raster/bands/band_paint.h"

#include "canvas/graphics_system.h"
#include "canvas/output_type.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/views/view.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Set before plain fills, which would otherwise be outlined with whatever line was used last.
constexpr KlLineAttributes noLine{.type = LineType::none};

KlFillAttributes solidFill(int32_t color) { return {.color1 = color}; }

// Background and marking both pass this, so that they leave out the same edge of a band.
uint32_t insetOf(const YcBand& band) { return band.isRow() ? insetVisibleTop : insetVisibleRight; }

// The band from the first to the last cross band of those types. A printed net chart reaches into
// the padding before its diagram.
std::optional<RectWd> rectAcross(const YcBand& band, BandType types) {
  const YcChart& chart = *band.getChart();
  const Axis crossAxis = across(band.getOrientation());
  std::optional<Span> cross = chart.getRaster().getSpanOf(crossAxis, types);
  if (!cross) return std::nullopt;
  if (chart.isNetChart() && chart.isOutputActive()) {
    // The span found above implies that this axis has a first band, so only its sub-band is tested
    // for null. A padding that holds objects leaves the span alone; an empty one from -300 turns 0
    // to 5000 into -300 to 5000.
    const YcBand* const padding = chart.getRaster().bands(crossAxis).first()->getLastSubBand();
    if (padding && padding->isEmpty()) cross->from = padding->from();
  }
  return rectOf(band.getOrientation(), band.span(), *cross);
}

// How far lines and markings reach.
std::optional<RectWd> linedRect(const YcBand& band) {
  // Net charts add the adjust bands to these types, bar charts do not.
  const BandType types = BandType::rowContent | BandType::columnContent | BandType::clusterBorder;
  return rectAcross(band, band.getChart()->isBarChart() ? types : types | BandType::adjust);
}

// Table columns at the edge of a diagram keep their own background.
std::optional<RectWd> filledRect(const YcView& view, const YcBand& band) {
  if (band.isRow() && view.getCanvas().getOutputKind() == zmfOutput) {
    return rectAcross(band, BandType::time);
  }
  const YcChart& chart = *band.getChart();
  const BandType types = BandType::rowContent | BandType::time;
  return rectAcross(band,
                    chart.isBarChart() && chart.isOutputActive() ? types : types | BandType::fixed);
}

bool hasFill(const YcHilite* hilite) {
  return hilite &&
         hilite->values.fill[hilite->getFillPattern() == FillPattern::solidSecondColor].index > 0;
}

std::optional<KlFillAttributes> backgroundOf(const YcBand& band, bool alternate) {
  if (band.getBackgroundColor() > 0) return solidFill(band.getBackgroundColor());
  const YcHilite* hilite = band.getHilite(alternate);
  // A highlight of the band that has no fill gives way to the chart's. The plain default steps in
  // only if there is no highlight at all for alternate rows; one that exists but has no fill
  // leaves the band without background.
  if (!hasFill(hilite)) hilite = band.getDefaultHilite(alternate);
  if (!hilite) hilite = band.getDefaultHilite(false);
  return hasFill(hilite) ? std::optional(hilite->getFillStyle()) : std::nullopt;
}

// A white row has no colour of its own, and shows the stripes of its chart.
bool hidesStripes(const KlFillAttributes& overlay, const KlPainter& painter) {
  constexpr KlColor white(255, 255, 255);
  return overlay.pattern != FillPattern::solidSecondColor ||
         painter.graphicsSystem().getColorAtIndex(overlay.color2) != white;
}

void drawLineAt(KlPainter& painter, const YcBand& band, Edge edge, const RectWd& rect) {
  const Axis axis = band.getOrientation();
  const int32_t at = edge == Edge::start ? band.from() : band.to();
  const Span cross = along(rect, across(axis));
  painter.drawLineWd(pointOf(axis, at, cross.from), pointOf(axis, at, cross.to));
}

bool isShownMarked(const YcBand& band) {
  // Counted marks show by themselves. The other two show only on a band of their own orientation,
  // and only while it has marked objects.
  const MarkType type = band.getMarkType();
  return type == MarkType::counted ||
         (type == (band.isRow() ? MarkType::markedRow : MarkType::markedColumn) &&
          band.hasMarkedObjects());
}

}  // namespace

void drawBackground(YcView& view, const YcBand& band, bool alternate) {
  if (band.extent() <= widestUnfilledBand) return;
  const std::optional<KlFillAttributes> fill = backgroundOf(band, alternate);
  const YcHilite* const overlay = band.getOwnHilite(BandPart::overlay);
  // The rectangle is worked out only if there is something to fill it with.
  const std::optional<RectWd> rect = fill || overlay ? filledRect(view, band) : std::nullopt;
  if (!rect) return;

  KlPainter& painter = view.getPainter();
  const auto paint = [&](const KlFillAttributes& style) {
    painter.setLineAttributes(noLine);
    painter.setFillAttributes(style);
    painter.drawRectWd(*rect, insetOf(band));
  };
  if (fill) paint(*fill);
  if (!overlay) return;
  // Being an alternate row is not enough: without a highlight for such rows the chart has no
  // stripes, and a white overlay is painted as usual.
  const bool isStripe = alternate && band.getChart()->hilites().alternateRow;
  const KlFillAttributes above = overlay->getFillStyle();
  if (!isStripe || hidesStripes(above, painter)) paint(above);
}

void drawSeparators(YcView& view, const YcBand& band) {
  // Asks for the resolved kind, as the one in `look` may still refer to the chart.
  if (band.getSeparatorKind() == SeparatorKind::none) return;
  const bool inTimeArea = band.isRow() && band.look.separatorsInTimeArea;
  // Rows that want their separators in the time area get none at all outside bar charts. Columns
  // ignore that setting.
  if (inTimeArea && !band.getChart()->isBarChart()) return;
  const std::optional<RectWd> rect =
      inTimeArea ? rectAcross(band, BandType::time) : linedRect(band);
  const Axis crossAxis = across(band.getOrientation());
  if (!rect || !overlaps(along(*rect, crossAxis), along(view.getCanvas().getRectWd(), crossAxis))) {
    return;
  }
  for (const Edge edge : {Edge::start, Edge::end}) {
    if (!band.hasSeparatorAt(edge)) continue;
    const YcHilite* const own = band.getSeparatorHilite(edge);
    // Set anew for each edge, because the two separators can have different highlights.
    view.getPainter().setLineAttributes((own ? *own : band.getLineHilite()).getLineStyle());
    drawLineAt(view.getPainter(), band, edge, *rect);
  }
}

void drawPageBreak(YcView& view, const YcBand& band) {
  if (band.look.pageBreak == PageBreak::none) return;
  const std::optional<RectWd> rect = linedRect(band);
  if (!rect) return;
  const ChartHilites& hilites = band.getChart()->hilites();
  // Any kind other than forced is drawn as an optional break. If the chart has no highlight for
  // it, the dotted blue line below takes its place.
  const HiliteSlot& hilite =
      band.look.pageBreak == PageBreak::forced ? hilites.pageBreak : hilites.optionalPageBreak;
  constexpr KlLineAttributes dottedBlue{.type = LineType::dotted, .color = Color::blue};
  view.getPainter().setLineAttributes(hilite ? hilite->getLineStyle() : dottedBlue);
  drawLineAt(view.getPainter(), band, Edge::end, *rect);
}

void drawMarking(YcView& view, const YcBand& band) {
  const MarkType type = band.getMarkType();
  const std::optional<RectWd> rect = type != MarkType::none ? linedRect(band) : std::nullopt;
  if (!rect) return;
  const YcChart& chart = *band.getChart();
  const HiliteSlot& marking = chart.hilites().marking;
  const uint32_t inset = insetOf(band);
  KlPainter& painter = view.getPainter();
  const SavedAttributes saved(painter);

  switch (type) {
    case MarkType::frame:
    case MarkType::frameInside:
      painter.setLineAttributes(marking ? marking->getLineStyle() : KlLineAttributes{});
      // The sign tells the two frames apart: 2 for the plain one, -2 for the one inside. The
      // growth shares one word with the inset flags.
      painter.drawMarkingFrameWd(*rect, inset | frameGrowth(type == MarkType::frame ? 2 : -2));
      break;
    case MarkType::inverted:
    case MarkType::darkened:
    case MarkType::brightened:
      // The painter gets the number of the mark type, so renumbering the enum would change what is
      // drawn here.
      painter.drawMarkingOverlayWd(*rect, inset, static_cast<int>(type));
      break;
    case MarkType::handles:
    case MarkType::handlesInside:
      painter.setLineAttributes(noLine);
      painter.setFillAttributes(marking ? marking->getFillStyle() : solidFill(Color::black));
      painter.drawMarkingHandlesWd(
          *rect, inset | (type == MarkType::handles ? handlesOutside : handlesInside));
      break;
    case MarkType::color:
      painter.setLineAttributes(noLine);
      painter.setFillAttributes(solidFill(chart.getMarkColorIndex()));
      painter.drawRectWd(*rect, inset);
      break;
    default:
      // The counted, markedRow and markedColumn types end up here, and nothing is drawn unless the
      // chart has a highlight for marked bands.
      if (const HiliteSlot& hilite = chart.hilites().bandMarking; hilite && isShownMarked(band)) {
        painter.setLineAttributes(hilite->getLineStyle());
        painter.setFillAttributes(hilite->getFillStyle());
        painter.drawRectWd(*rect, inset);
      }
  }
}

// Neighbours start at different places before the chart, so that they can be told apart.
void drawDebugFrame(YcView& view, const YcBand& band) {
  const Axis axis = band.getOrientation();
  // The start repeats after ten bands: index 0 gives -10, index 3 gives -310, and so does index
  // 13.
  const Span cross{-10 - 100 * (band.getRaster().getBandIndex(band) % 10),
                   along(view.getCanvas().getRectWd(), across(axis)).to};
  const int32_t color = band.is(BandType::center) ? Color::red
                        : band.getOverlap() > 0   ? Color::green
                                                  : Color::cyan;
  KlPainter& painter = view.getPainter();
  const SavedAttributes saved(painter);
  painter.setLineAttributes({.color = color});
  // The margins are filled first. For a band from 100 to 200 with margins of 10 and 5, cyan covers
  // 101 to 111 and magenta 195 to 200.
  const Span inner = band.getInnerRange();
  painter.setFillAttributes(solidFill(Color::cyan));
  painter.drawRectWd(rectOf(axis, {band.from() + 1, inner.from + 1}, cross), allEdges);
  painter.setFillAttributes(solidFill(Color::magenta));
  painter.drawRectWd(rectOf(axis, {inner.to, band.to()}, cross), allEdges);
  // Without noFill this last frame, which runs around the whole band, would paint over both
  // margins.
  painter.drawRectWd(rectOf(axis, {band.from() + 1, band.to()}, cross), allEdges | noFill);
}

}  // namespace engine
