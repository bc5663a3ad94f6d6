/*
 * Draws one layer of a bar: its body, its label, its marking and the symbols that tell that it
 * goes on outside the shown times. YcLayerObj::draw sorts out what is not printed and what the
 * application draws itself, then makes one LayerDrawing. A bar is split at non-work time into
 * pieces and each piece into parts, one for each stretch of the time scale it covers. The object
 * remembers the whole bar, its first pixel and the origin of its label between these steps, so it
 * serves for a single drawing, with the marking last.
 */
#include <optional>

#include "canvas/graphics_system.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/time_off.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/field.h"
#include "engine/graph/mark_drawing.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/drawing/layer_painter.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/symbol_layer.h"
#include "engine/raster/areas/area_object.h"

namespace engine {
namespace {

// The colour with which a node that is marked by a halo tints this layer.
std::optional<KlColor> tintOf(const YcView& view, const YcLayerDef& layer,
                              const YcGraphObject& node) {
  const YcChart& chart = *view.getChart();
  const bool spared = layer.noColourMarking && chart.settings.marksInside;
  // Layers without colour marking are spared only when the chart marks inside.
  if (node.getMarkType() != MarkType::halo || spared || !view.showsMarkings) return std::nullopt;
  return view.getPainter().graphicsSystem().getColorAtIndex(chart.getMarkColorIndex());
}

// Of what lies outside of them, a name would reach into the printed times. Where periods lie on top
// of each other, all of them are printed.
bool isInPrintedTimes(const YcChart& chart, const YcTimeBand& band, LayerDates dates) {
  if (!chart.isOutputActive()) return true;
  const PageSettings& page = chart.output().settings();
  // For a page from 100 to 200, a bar from 50 to 100 is left out, but one of no length at 100 or
  // at 200 stays. An end time of 0 sets no limit.
  const bool isBefore = dates.end <= page.startTime && dates.start < page.startTime;
  const bool isAfter = page.endTime != 0 && dates.start >= page.endTime && dates.end > page.endTime;
  return !(isBefore || isAfter) || band.getTimeAxis()->isFoldedAt(dates.start);
}

// One drawing of one layer of a bar.
class LayerDrawing {
 public:
  LayerDrawing(YcView& view, const BarSite& site, const YcLayerObj& layer, const YcHilite& hilite)
      : view_(view),
        painter_(view.getPainter()),
        site_(site),
        layer_(layer),
        definition_(layer.getLayerDef()),
        hilite_(hilite),
        body_(painter_, definition_, &site.data.record, tintOf(view, definition_, *site.node)) {}

  void drawSymbol() {
    const std::optional<PointWd> anchor = findSymbolAnchor(layer_, site_);
    if (!anchor) return;
    body_.drawSymbol(hilite_, *anchor, definition_.getHeight());
    if (definition_.getLabelFormat()) {
      drawLabelOn(symbolRectAt(definition_, *anchor, definition_.getHeight()));
    }
  }

  void drawBar(bool interrupt) {
    const LayerDates dates = layer_.getDates(site_.data);
    // A date of 0 stands for none, and such a layer gets no continuation symbols either.
    if (dates.start == 0 || dates.end == 0) return;
    const LayerDates bar = withInsets(dates);
    // Insets can turn a short bar round. With a calendar its body and label are then left out, but
    // the continuation symbols below still follow the dates without insets.
    const bool reversed = bar.end < bar.start && site_.data.calendar;
    if (!reversed && (bar.start != bar.end || definition_.drawZeroLength)) {
      const std::optional<Seconds> start = drawPieces(bar, interrupt);
      // The label starts with the first piece, so it moves along when non-work time is trimmed
      // from the start.
      if (start && definition_.getLabelFormat()) drawLabelOnBar({*start, bar.end});
    }
    drawContinuationSymbols(dates);
  }

  void drawMarking() {
    const YcFmtField* const field = layer_.getMarkedField();
    if (!view_.showsMarkings || (layer_.getMarkType() == MarkType::none && !field)) return;
    const std::optional<RectWd> rect = layer_.getRectangle(site_);
    if (!rect) return;
    const YcHilite* const hilite = view_.getChart()->hilites().marking.get();
    if (layer_.getMarkType() != MarkType::halo) {
      drawMarkFigure(painter_, *rect, layer_.getMarkType(), {.hilite = hilite});
    }
    // The origin is set while the label is drawn, so this must run after drawBar or drawSymbol on
    // the same object.
    if (field && labelOrigin_) {
      field->drawMark(layer_.getFieldMarkType(), painter_, *labelOrigin_, hilite);
    }
  }

 private:
  LayerDates withInsets(LayerDates dates) const {
    const auto shifted = [this](Seconds time, int32_t distance) {
      const TimeSpot spot = spotOf(site_, time);
      // An end outside the time band stays where it is. Inside, the distance is one on the canvas:
      // an inset of 50 moves the start 50 units to the right, and one at the end moves that 50 to
      // the left.
      if (distance == 0 || spot.place != TimePlace::inside) return time;
      return site_.timeBand.worldToTime(spot.x + distance, spot.gridRow).time;
    };
    if (definition_.startInset <= 0 && definition_.endInset <= 0) return dates;
    return {shifted(dates.start, definition_.startInset),
            shifted(dates.end, -definition_.endInset)};
  }

  // Answers where the first piece begins, in view or not; nothing when the bar has none.
  std::optional<Seconds> drawPieces(LayerDates bar, bool interrupt) {
    const NonWorkShape gaps = definition_.nonWorkShape;
    calendar::GsCalendar* const calendar = site_.data.calendar;
    // Must be set before the first piece, since besideBorder and shareOf measure against it. It
    // keeps the untrimmed bar, so a triangle has the same slope whether or not its ends are
    // trimmed.
    whole_ = bar;
    // Where nothing is completed, only the label shows: a line would stand out of round bars.
    if (bar.start == bar.end && definition_.completionField.entry >= 0) return bar.start;
    if (!calendar || !interrupt || gaps == NonWorkShape::uninterrupted) {
      drawPiece({bar});
      return bar.start;
    }
    const std::optional<LayerDates> drawn =
        gaps == NonWorkShape::empty ? trimmedToWork(*calendar, bar) : bar;
    // Without anything left after trimming there are no pieces, and the empty answer also
    // suppresses the label.
    if (!drawn) return std::nullopt;
    for (const BarPiece& piece : getVisiblePieces(*calendar, *drawn)) {
      if (piece.work || gaps != NonWorkShape::empty) drawPiece(piece);
    }
    return drawn->start;
  }

  // A gap that is too narrow to be seen is not cut out.
  std::vector<BarPiece> getVisiblePieces(calendar::GsCalendar& calendar, LayerDates bar) const {
    // Only the times in view are split, so a long bar does not cost more than what is seen of it.
    std::vector<BarPiece> pieces = splitAtNonWork(calendar, bar, visibleTimes());
    if (withGridRows(site_.row)) return pieces;
    std::vector<BarPiece> seen;
    for (const BarPiece& piece : pieces) {
      // A piece joins the last one if that is work and the new piece is work too or a gap too
      // narrow to be seen. Work, narrow gap, work thus becomes one piece, while a visible gap
      // starts a new one.
      const bool goesOn =
          !seen.empty() && seen.back().work && (piece.work || !isVisibleGap(piece.dates));
      if (!goesOn) {
        seen.push_back(piece);
        continue;
      }
      seen.back().dates.end = piece.dates.end;
      // The joined piece ends as its last member does, closed or open.
      seen.back().ends.right = piece.ends.right;
    }
    return seen;
  }

  bool isVisibleGap(LayerDates gap) const {
    const KlTimeSection* const section = site_.timeBand.getTimeAxis()->getSection(gap.start);
    return !section || VisibleTimeOff(painter_, *section).includes(gap.end - gap.start);
  }

  // With a rim, so that no cut shows where a wide line or a slanted end reaches into the view.
  LayerDates visibleTimes() const {
    const YcTimeBand& band = site_.timeBand;
    const RectWd shown = view_.getCanvas().getRectWd();
    const int32_t rim = definition_.getHeight();
    const KlTimeAxis& axis = *band.getTimeAxis();
    LayerDates times{band.worldToTime(shown.x1 - rim).time, band.worldToTime(shown.x2 + rim).time};
    // Where the axis is folded, one place stands for several times. The range grows to the whole
    // fold, or periods lying on top of each other would be missing.
    if (axis.isFoldedAt(times.start)) times.start = axis.getStartOfRange(times.start);
    if (axis.isFoldedAt(times.end)) times.end = axis.getEndOfRange(times.end) + 1;
    return times;
  }

  void drawPiece(const BarPiece& piece) {
    const bool asLine = piece.work ? definition_.layerType == LayerKind::line
                                   : definition_.nonWorkShape == NonWorkShape::line;
    const YcHilite& hilite = piece.work ? hilite_ : nonWorkHilite();
    // Grid rows can break a piece into many parts, so there only those in the visible times are
    // asked for.
    BarParts parts(site_, piece, withGridRows(site_.row) ? visibleTimes() : BarParts::always);
    while (const std::optional<BarPart> part = parts.next()) {
      const std::optional<uint32_t> flags = flagsOf(*part, piece.work);
      if (!flags) continue;
      const RectWd rect = besideBorder(layer_.getRectOf(site_, *part));
      body_.drawBar(hilite, rect, *flags, asLine, shareOf(*part));
      if (!asLine && rect.x1 != rect.x2 && hasRaisedEdges(definition_)) {
        // Division and multiplication move the edge bits to the inset bits, so each side with an
        // edge gets its inset as well. This needs both groups of flags in the same order,
        // beginning with the left.
        painter_.draw3DFrameWd(rect, *flags | (*flags & allEdges) / edgeLeft * insetLeft);
      }
    }
  }

  // The border of the diagram would hide the edge of a bar that begins with the time scale.
  RectWd besideBorder(RectWd rect) const {
    const bool beginsWithScale = whole_.start == site_.timeBand.getStartTime();
    if (beginsWithScale && rect.x1 == spotOf(site_, whole_.start).x) {
      const double line = painter_.getUnitLineWidthDv() / painter_.getCanvas().getFactors().x;
      // Rounded up, so the line is fully cleared: width 1 at a factor of 0.03 gives 34 units. The
      // limit keeps a very short bar from turning round.
      rect.x1 = std::min(rect.x1 + truncToInt32(std::ceil(line)), rect.x2);
    }
    return rect;
  }

  const YcHilite& nonWorkHilite() const {
    const YcHilite* const alternative = definition_.getAlternativeNonWorkHilite();
    return layer_.alternativeFlag && alternative ? *alternative : definition_.getNonWorkHilite();
  }

  // An open right end leaves its last pixel to the next part, and no later part covers the left
  // border of the bar. Nothing for a sliver of work that would only blot the line through the gaps.
  std::optional<uint32_t> flagsOf(const BarPart& part, bool work) {
    uint32_t flags =
        edgeTop | edgeBottom | pixelInsets | (part.ends.right ? edgeRight | keepThin : insetRight);
    if (part.ends.left) flags |= edgeLeft;

    const KlCanvas& canvas = painter_.getCanvas();
    int32_t left = canvas.wdToDv({part.x.from, 0}).x, right = canvas.wdToDv({part.x.to, 0}).x;
    // A part that is already without width is not shortened further.
    if (!part.ends.right && right > left) --right;
    // Kept over all pieces of the bar. A later part that starts in that same pixel begins one
    // pixel further right and loses keepThin, so it may vanish rather than cover the border.
    if (!firstPixel_) {
      firstPixel_ = left;
    } else if (left == *firstPixel_ && !withGridRows(site_.row)) {
      flags = (flags & ~uint32_t{keepThin}) | insetLeft;
      ++left;
    }
    // A part from pixel 10 to 11 with both ends open shrinks to 10 and 10 and is a sliver. A
    // closed end prevents that, so the true ends of a bar are not dropped here.
    const bool sliver = right <= left && !part.ends.left && !part.ends.right;
    if (sliver && work && definition_.nonWorkShape == NonWorkShape::line) return std::nullopt;
    return flags;
  }

  BarShare shareOf(const BarPart& part) const {
    if (definition_.shape == LayerShape::rectangle) return {};
    // In grid rows x starts anew in each row, so the share is measured in time there. Elsewhere it
    // is measured in x: a part from 200 to 300 of a bar from 100 to 500 gives 100, 200 and 400.
    if (withGridRows(site_.row)) {
      const int64_t start = whole_.start;
      return {part.dates.start - start, part.dates.end - start, whole_.end - start};
    }
    const int64_t start = spotOf(site_, whole_.start).x;
    return {part.x.from - start, part.x.to - start, spotOf(site_, whole_.end).x - start};
  }

  // Of a wrapped bar the first two parts compete for the label.
  void drawLabelOnBar(LayerDates dates) {
    BarParts parts(site_, {dates});
    const std::optional<BarPart> first = parts.next();
    if (!first) return;
    const RectWd rect = layer_.getRectOf(site_, *first);
    const std::optional<BarPart> second = parts.next();
    // keepsLabel comes last because it may have to lay out the label. The second part wins only if
    // it is longer and the first does not keep the label.
    const bool moves = second && second->x.length() > first->x.length() && !keepsLabel(rect);
    drawLabelOn(moves ? layer_.getRectOf(site_, *second) : rect);
  }

  bool keepsLabel(const RectWd& firstPart) const {
    const auto& chart = static_cast<const YcBarChart&>(*view_.getChart());
    const LabelPlacement placement = chart.barSettings.labelPlacement;
    // The label is measured only for firstThatFits. firstPart stays without a look, and other
    // placements let the longer part win.
    if (placement != LabelPlacement::firstThatFits) return placement == LabelPlacement::firstPart;
    return definition_.getLabelFormat()->measure(layOutLabel(firstPart)) != TextCut::textLost;
  }

  FormatPaint layOutLabel(const RectWd& rect) const {
    const DataRecord* const record = &site_.data.record;
    // The label has to be fitted before it is measured or drawn. drawLabelOn fits it again, as
    // keepsLabel may have fitted it to another rectangle.
    layer_.fitLabel(site_, rect);
    return {painter_, {rect.x1, rect.y1}, hilite_, record, site_.node};
  }

  void drawLabelOn(const RectWd& rect) {
    FormatPaint paint = layOutLabel(rect);
    // The label may reach beyond its bar sideways, up to the ends of the time band, but not above
    // or below the rectangle. The paint only points to this clip.
    const RectWd clip = rectOf(Axis::x, site_.timeBand.getWholeSpan(), along(rect, Axis::y));
    paint.clip = &clip;
    labelOrigin_ = paint.origin;

    YcFmtField* const field = layer_.getMarkedField();
    const MarkType type = layer_.getFieldMarkType();
    FieldColor marked{field, 0};
    if (field && view_.showsMarkings) {
      // Colour 0 leaves the field as it is, and no field colour is passed on.
      marked.color = type == MarkType::color ? view_.getChart()->getMarkColorIndex()
                                             : shadedFieldColor(*field, paint);
      if (marked.color != 0) paint.fieldColors = {&marked, 1};
    }
    drawLabel(definition_, paint, hasRaisedEdges(definition_) && !site_.data.calendar);
    // The field being edited is drawn once more over the finished label, with the value in the
    // editor. These two types need a marked field.
    if (type == MarkType::editing || type == MarkType::editingLabel) {
      paint.editor = layer_.getEditValue();
      field->drawContents(paint);
    }
  }

  void drawContinuationSymbols(LayerDates dates) {
    const YcTimeBand::Times shown = site_.timeBand.getShownTimes();
    const auto sideOf = [shown](Seconds time) {
      return time < shown.start ? -1 : time > shown.end ? 1 : 0;
    };
    const int start = sideOf(dates.start), end = sideOf(dates.end);
    // Equal sides mean that the bar is wholly in view or wholly off on one side, and neither gets
    // a symbol. Sides -1 and 0 give the left symbol alone, -1 and 1 give both.
    if (start == end || !definition_.showsContinuation()) return;
    if (start != 0) drawContinuationSymbol(BarEnd::left, shown.start);
    // One second before the end, so that the symbol still belongs to the shown times.
    if (end != 0) drawContinuationSymbol(BarEnd::right, shown.end - 1);
  }

  void drawContinuationSymbol(BarEnd end, Seconds time) {
    const YcLayerDef* const symbol = definition_.getContinuationLayer(end);
    if (!symbol) return;
    const TimeSpot spot = spotOf(site_, time);
    const PointWd anchor{spot.x, layer_.getCenterLine(site_.row, spot.gridRow)};
    // The symbol takes its look from its own layer but its height from the bar that it continues.
    LayerPainter(painter_, *symbol)
        .drawSymbol(symbol->getHilite(), anchor, definition_.getHeight());
  }

  YcView& view_;
  KlPainter& painter_;
  const BarSite& site_;
  const YcLayerObj& layer_;
  const YcLayerDef& definition_;
  const YcHilite& hilite_;
  // Members are initialised in the order of their declaration, and this one is built from the
  // painter, the site and the definition above.
  LayerPainter body_;
  LayerDates whole_;
  std::optional<int32_t> firstPixel_;
  std::optional<PointWd> labelOrigin_;  // once the label is drawn
};

}  // namespace

void YcLayerObj::draw(YcView& view, const BarSite& site, const YcHilite& hilite, bool interrupt) {
  if (!isInPrintedTimes(*view.getChart(), site.timeBand, getDates(site.data))) return;
  std::optional<OwnerDraw> offer;
  if (definition_->applicationDrawing) {
    const std::optional<RectWd> rect = getRectangle(site);
    if (!rect) return;
    offer.emplace(view.getPainter(), site.node->getOwner(), *definition_, *rect);
    // When the application has drawn the layer itself, the engine adds neither label nor marking.
    // Otherwise the offer stays alive until the engine has finished.
    if (!offer->leftToEngine()) return;
  }
  LayerDrawing drawing(view, site, *this, hilite);
  switch (definition_->layerType) {
    case LayerKind::rectangle:
    case LayerKind::line:
      drawing.drawBar(interrupt);
      return drawing.drawMarking();
    case LayerKind::symbol:
      drawing.drawSymbol();
      return drawing.drawMarking();
  }
}

}  // namespace engine
