/*
 * Paints the figure of a mark around, over or inside a rectangle, chosen by the mark type. A
 * highlight, where given, supplies line and fill in place of the plain values in the look; the
 * overlays ignore both. The painter's attributes are saved before the choice, so the helpers may
 * change them freely.
 */
#include "engine/graph/mark_drawing.h"

#include "canvas/painter.h"
#include "engine/formats/highlight.h"
#include "vocabulary/drawing.h"

namespace engine {
namespace {

constexpr KlLineAttributes kNoMarkLine{
    .width = 0, .type = LineType::none, .color = Color::standard};

void drawMarkFrame(KlPainter& painter, const RectWd& rect, int distance, const MarkLook& look) {
  painter.setLineAttributes(look.hilite
                                ? look.hilite->getLineStyle()
                                : KlLineAttributes{.width = static_cast<int16_t>(look.lineWidth)});
  painter.drawMarkingFrameWd(rect, frameGrowth(distance));
}

// A highlight gives the handles their fill but not its line: they stay without an outline.
void drawHandles(KlPainter& painter, const RectWd& rect, HandleFlag where, const MarkLook& look) {
  painter.setLineAttributes(kNoMarkLine);
  painter.setFillAttributes(look.hilite ? look.hilite->getFillStyle() : KlFillAttributes{});
  painter.drawMarkingHandlesWd(rect, where);
}

void drawHalo(KlPainter& painter, const RectWd& rect, const MarkLook& look) {
  painter.setLineAttributes(look.hilite ? look.hilite->getLineStyle() : kNoMarkLine);
  painter.setFillAttributes(look.hilite ? look.hilite->getFillStyle()
                                        : KlFillAttributes{.color1 = look.haloColor});
  // The distance is in device units and the rectangle in world units, and each axis has its own
  // scale. If 2 device units are 10 world units across, x from 100 to 200 becomes 90 to 210.
  const int32_t x = painter.getCanvas().lengthDvToWdX(look.distance);
  const int32_t y = painter.getCanvas().lengthDvToWdY(look.distance);
  painter.drawRectWd({rect.x1 - x, rect.y1 - y, rect.x2 + x, rect.y2 + y}, allEdges);
}

}  // namespace

void drawMarkFigure(KlPainter& painter, const RectWd& rect, MarkType type, const MarkLook& look) {
  const auto saved = painter.saveAttributes();
  switch (type) {
    case MarkType::frame:
      return drawMarkFrame(painter, rect, look.distance, look);
    case MarkType::frameInside:
      // The negated distance turns the growth of the frame into a shrinking, here by 2 for the
      // default look.
      return drawMarkFrame(painter, rect, -look.distance, look);
    case MarkType::inverted:
    case MarkType::darkened:
    case MarkType::brightened:
    case MarkType::brightenedMore:
      // The number of the enumerator itself selects the overlay, so renumbering these types
      // changes what is painted.
      return painter.drawMarkingOverlayWd(rect, 0, static_cast<int>(type));
    case MarkType::handles:
      return drawHandles(painter, rect, handlesOutside, look);
    case MarkType::handlesInside:
      return drawHandles(painter, rect, handlesInside, look);
    case MarkType::halo:
      return drawHalo(painter, rect, look);
    default:
      return;
  }
}

}  // namespace engine
