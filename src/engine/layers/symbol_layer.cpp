/*
 * Places and draws the symbol of a layer, which is a graphic object, a user symbol or a built-in
 * type, looked for in that order. A date gives an anchor, and the anchor with the height gives the
 * rectangle. Measuring and drawing both apply the layer's reference offsets, so a change to one
 * must be matched in the other.
 */
#include "engine/layers/symbol_layer.h"

#include "canvas/symbols/symbol_painter.h"
#include "engine/layers/bar_pieces.h"
#include "engine/layers/layer_dates.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/areas/free_objects.h"
#include "foundation/core/guards.h"
#include "vocabulary/container.h"

namespace engine {
namespace {

// The percentage is 64 bits wide, so the product is too. Division cuts towards zero: 50 percent of
// 15 is 7.
int32_t percentOf(int32_t length, int64_t percent) { return limited(length * percent / 100); }

int32_t symbolWidth(const YcLayerDef& layer, int32_t height) {
  KlFreeObject* const graphic = layer.getGraphicObject();
  // Without a graphic the symbol is square; a graphic settles its own width for the given height.
  if (!graphic) return height;
  const int rule = static_cast<int>(ExtentRule::widthByHeight);
  return graphic->adjustExtent(nullptr, nullptr, rule, {height, height}).width;
}

// The point that stands at the anchor, in percent left of and above the centre.
PointWd referencePointOf(const YcLayerDef& layer) {
  if (const KlFreeObject* const graphic = layer.getGraphicObject()) {
    const auto* const symbol = dynamic_cast<const KlUserSymbol*>(graphic);
    // A graphic that is no user symbol stands with its centre at the anchor, before the layer's
    // offsets.
    return symbol ? symbol->getReferenceOffset() : PointWd{};
  }
  const YcUserSymbol* const symbol = layer.getUserSymbol();
  return symbol ? symbol->getReferenceOffset()
                : KlSymbolPainter::getSymbolOffset(layer.getSymbolType());
}

}  // namespace

RectWd symbolRectAt(const YcLayerDef& layer, PointWd anchor, int32_t height) {
  const int32_t width = symbolWidth(layer, height);
  const PointWd reference = referencePointOf(layer);
  // With width 20, anchor 100 and no offsets, the rectangle runs from 90 to 110. A horizontal
  // offset of 25 percent moves it to 95 to 115.
  const int32_t x = anchor.x - percentOf(width, 50 - layer.horizontalRefOffset - reference.x);
  const int32_t y = anchor.y - percentOf(height, 50 - layer.verticalRefOffset - reference.y);
  return {x, y, x + width, y + height};
}

std::optional<PointWd> findSymbolAnchor(const YcLayerObj& layer, const BarSite& site) {
  const YcLayerDef& definition = layer.getLayerDef();
  const YcTimeBand& band = site.timeBand;
  const Seconds date = timeAt(site.data.record, definition.startDateField);
  if (date == 0) return std::nullopt;
  if (date >= band.getStartTime() && date <= band.getEndTime()) {
    const bool isHidden = band.isInNonWorkPeriod(date);
    // A date in non-work time has no symbol unless its section of the axis marks hidden time.
    if (isHidden && !band.getTimeAxis()->getSection(date)->marksHiddenTime) return std::nullopt;
    const TimeSpot spot = spotOf(site, date);
    return PointWd{spot.x, layer.getCenterLine(site.row, spot.gridRow)};
  }

  // It lies as far outside as its mirror image lies inside.
  const bool before = date < band.getStartTime();
  // For a band that starts at 1000, date 990 is mirrored to 1010. If that lies 5 to the right of
  // the edge, the anchor goes 5 to the left of it. The sum needs 64 bits, as twice a time may not
  // fit otherwise.
  const int64_t mirrored = 2 * int64_t{before ? band.getStartTime() : band.getEndTime()} - date;
  if (mirrored < band.getStartTime() || mirrored > band.getEndTime()) return std::nullopt;
  const TimeSpot image = spotOf(site, static_cast<Seconds>(mirrored));
  const int32_t edge = before ? band.getWholeSpan().from : band.getWholeSpan().to;
  const PointWd anchor{edge + (edge - image.x), layer.getCenterLine(site.row, image.gridRow)};
  const RectWd rect = symbolRectAt(definition, anchor, definition.getHeight());
  // An anchor outside counts only while its symbol still reaches into the band.
  return overlaps(along(rect, Axis::x), band.span()) ? std::optional(anchor) : std::nullopt;
}

void drawSymbolAt(KlPainter& painter, const YcLayerDef& layer, PointWd anchor, int32_t height) {
  if (KlFreeObject* const graphic = layer.getGraphicObject()) {
    // Stops endless recursion when drawing the graphic leads back to this same layer. The flag
    // returns to its old value on leaving the block.
    if (layer.drawsGraphic) return;
    const Restore drawing(layer.drawsGraphic, true);
    const RectWd rect = symbolRectAt(layer, anchor, height);
    graphic->drawYourself(nullptr, nullptr, painter, {rect.x1, rect.y1}, {widthOf(rect), height});
    return;
  }
  // Only the layer's offsets are added here, not the symbol's own reference point. Both are
  // percentages of the height, as these symbols are square.
  const PointWd at{anchor.x + percentOf(height, layer.horizontalRefOffset),
                   anchor.y + percentOf(height, layer.verticalRefOffset)};
  if (YcUserSymbol* const symbol = layer.getUserSymbol()) {
    symbol->draw(painter, at, {height, height});
  } else {
    KlSymbolPainter::drawSymbol(painter, layer.getSymbolType(), at, {height, height});
  }
}

}  // namespace engine
