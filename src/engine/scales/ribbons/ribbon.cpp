/*
 * Holds what ribbons of all kinds share: height and font, the stretches that ticks take,
 * background and frame, copying and archiving. Height and font depend on each other, so the order
 * of calls matters. Changes to text position, tick side or font size raise a height that has
 * become too small, while setHeight without force shrinks the font instead. fontHeight_ is kept
 * beside the font for these sums.
 */
#include "engine/scales/ribbons/ribbon.h"

#include <cmath>

#include "canvas/painter.h"
#include "engine/formats/format_system.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

constexpr int32_t kTextRoom = 100;  // beside the font's height, in a ribbon without short ticks

// Ribbons whose scale runs vertically, so that their ends are at the top and the bottom.
bool standsUpright(RibbonKind kind) {
  return kind == RibbonKind::grid || kind == RibbonKind::numeric ||
         kind == RibbonKind::numericAnnotation;
}

}  // namespace

YcRibbon::YcRibbon(RibbonKind ribbonKind, KlSystem* system)
    : KlRObj(system), kind(ribbonKind), font_(make<KlFont>(system, Color::black, 10, u"Arial")) {
  // Sets the size that counts and fills fontHeight_, which the minimum height is reckoned from.
  takeFontSize(8);
}

YcHilite* YcRibbon::getHilite() const { return &hilite.orDefault(getSystem()); }

KlString YcRibbon::getText(int entry) const {
  return texts ? KlString(texts->getSubString(entry)) : KlString();
}

// Height and font

int32_t YcRibbon::getMinimumHeight() const {
  // For a font height of 280 the minimum is 380 with full lines, 510 with ticks above or below the
  // texts, and 230 with ticks beside them.
  if (separation_ == UnitSeparation::none || separation_ == UnitSeparation::fullLines) {
    return kTextRoom + (kind == RibbonKind::calendar ? 0 : fontHeight_);
  }
  const bool textsBeside = tickSide_ == TickSide::left || tickSide_ == TickSide::right;
  return kTickRoom + (textsBeside ? 0 : fontHeight_);
}

bool YcRibbon::raiseToMinimumHeight() {
  // Only ever raises the height; a larger one stays.
  const int32_t before = std::exchange(height_, std::max(height_, getMinimumHeight()));
  return height_ != before;
}

bool YcRibbon::setTextPosition(UnitSeparation separation) {
  separation_ = separation;
  return raiseToMinimumHeight();
}

bool YcRibbon::setTickPosition(TickSide side) {
  tickSide_ = side;
  return raiseToMinimumHeight();
}

void YcRibbon::takeFontSize(int points) {
  font_->setPointSize(points);
  // Read back from the font, which may have rounded it. The ribbon's height is left alone, for
  // callers that must keep it.
  fontHeight_ = font_->getHeightWd();
}

void YcRibbon::setFontSize(int points, bool force) {
  takeFontSize(points);
  // From 0 the next call raises it to exactly the minimum.
  if (force) height_ = 0;
  raiseToMinimumHeight();
}

void YcRibbon::setHeight(int32_t height, bool force) {
  if (!force && height < getMinimumHeight()) {
    // The font gives up what the height lacks: 280 with a minimum of 380 and a height of 300
    // becomes 200. Computed in 64 bits against overflow, and never below 1.
    fontHeight_ = std::max(limited(int64_t{fontHeight_} - getMinimumHeight() + height), 1);
    font_->setHeightWd(fontHeight_);
  }
  height_ = height;
}

void YcRibbon::copyTo(YcRibbon& target) const {
  // Taken before the assignment below overwrites it; an interval that isn't positive leaves the
  // target its own.
  const int32_t minor = minorInterval > 0 ? minorInterval : target.minorInterval;
  // Assigns the settings part alone, so that kind and title of the target stay.
  static_cast<RibbonSettings&>(target) = *this;
  target.minorInterval = minor;

  // Copied property by property, so that the target keeps a font object of its own.
  target.font_->setFaceName(font_->getFaceName());
  target.font_->setHeightWd(font_->getHeightWd(), true);
  target.font_->setStyle(font_->getStyle());
  target.font_->setColorIndex(font_->getColorIndex());
  target.fontHeight_ = fontHeight_;
  target.height_ = height_;
  target.separation_ = separation_;
  // Last, because it checks the minimum height against the font height and separation just copied.
  target.setTickPosition(tickSide_);
}

// Drawing

YcRibbon::ShownFont YcRibbon::selectFont(KlPainter& painter) {
  font_->adaptToCanvas(painter.getCanvas());
  painter.setFont(font_.get());
  // Rounded up to whole pixels first. The height for layout is derived from that, so both describe
  // the same line of text.
  const int32_t heightDv = truncToInt32(std::ceil(font_->getHeightDv()));
  return {heightDv, truncToInt32(heightDv / painter.getCanvas().getFactors().y),
          heightDv > YcFormatSystem::of(getSystem()).getMinTextHeight()};
}

uint32_t YcRibbon::getTextFitFlag() const {
  return textFit == RibbonTextFit::cut ? textFitted : textWhole;
}

Span YcRibbon::tickSpan(Span across, int32_t length) const {
  // Ticks grow inwards from their edge: 90 long across 0 to 1000, they take 0 to 90 or 910 to
  // 1000.
  return ticksAtStart() ? Span{across.from, across.from + length}
                        : Span{across.to - length, across.to};
}

Span YcRibbon::majorTickSpan(Span across) const {
  return hasShortTicks() ? tickSpan(across, kLongTick) : across;
}

uint32_t YcRibbon::getFrameEdges() const {
  const bool upright = standsUpright(kind);
  const uint32_t ends = upright ? edgeTop | edgeBottom : edgeLeft | edgeRight;
  switch (frame) {
    case RibbonFrame::none:
      return 0;
    case RibbonFrame::ends:
      return ends;
    case RibbonFrame::endsAndBefore:
      return ends | (upright ? edgeLeft : edgeTop);
    case RibbonFrame::endsAndAfter:
      return ends | (upright ? edgeRight : edgeBottom);
    default:
      break;
  }
  if (frame < RibbonFrame::firstByDigits || frame > RibbonFrame::lastByDigits) return allEdges;
  uint32_t edges = 0;
  auto digits = static_cast<int32_t>(frame);
  // Each decimal digit stands for an edge, beginning with the last: 1010 gives right and left,
  // 0001 only the bottom.
  for (const uint32_t edge : {edgeBottom, edgeRight, edgeTop, edgeLeft}) {
    if (digits % 10 != 0) edges |= edge;
    digits /= 10;
  }
  return edges;
}

void YcRibbon::drawFlatBackground(KlPainter& painter, const RectWd& rect, Background parts) const {
  painter.setLineAttributes(getHilite()->getLineStyle());
  painter.setFillAttributes(getHilite()->getFillStyle());
  const uint32_t edges = parts == Background::fill ? 0 : getFrameEdges();
  painter.drawRectWd(rect, edges | (parts == Background::frame ? noFill : 0u));
}

void YcRibbon::drawBackground(KlPainter& painter, const RectWd& rect, Background parts) const {
  if (!frame3D) return drawFlatBackground(painter, rect, parts);
  if (parts != Background::frame) drawFlatBackground(painter, rect, Background::fill);
  if (parts == Background::fill) return;
  painter.setLineAttributes(getHilite()->getLineStyle());
  // Shifts the edge flags to the inset flags by one factor. This needs both sets in the same order
  // and spacing, with edgeLeft as the lowest edge.
  const uint32_t insets = getFrameEdges() / edgeLeft * insetLeft;
  painter.draw3DFrameWd(rect, insets | raisedFrame);
  drawFlatBackground(painter, rect, Background::frame);
}

void YcRibbon::fields(Fields& f) {
  if (f.loading()) setSystem(f.archive().getSystem());
  // Asked once, as three places below depend on it.
  const bool withoutTickSides = f.since(22, 8, 1996).absent();
  hilite.fields(f);
  if (withoutTickSides) {
    // Read and dropped to keep the position in the archive; the frame stays as it was.
    f.archive().readShort();
  } else {
    f.i32(frame);
  }
  int32_t lastPlace = 0;  // every drawing finds it anew
  // Two places in the archive that must remain, though their values aren't used.
  f.i32(lastPlace).i32(lastPlace);
  f.since(8, 6, 1994).i32(height_);
  f.since(23, 7, 1994).i32(frame3D);
  if (Fields named = f.since(15, 4, 1999); !named.absent()) KlRObj::fields(named);
  f.required(font_).i16(separation_).i32(majorInterval);
  f.since(8, 6, 1994).i32(fontHeight_);
  f.since(27, 9, 1994).i32(minorInterval);
  f.since(16, 11, 1994).i16(textFormat);
  f.since(23, 2, 1995).i32(minimumTickDistance);
  f.since(18, 10, 1995).ref(texts);
  f.since(22, 8, 1996).i32(tickSide_).i32(alignment);
  // Time ribbons counted the ticks between two texts then.
  if (withoutTickSides && !standsUpright(kind)) ++majorInterval;
  f.since(9, 12, 1997).i16(textFit);
}

}  // namespace engine
