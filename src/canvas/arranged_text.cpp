/*
 * Lays out one text for a rectangle or a point and draws it there. arrange and arrangeAt measure
 * the text in its own unturned frame; setFrame then keeps the matrix that carries this frame to
 * the device, and the box in device units. usedRect and draw only read what the last arrangement
 * left behind, so one of the two has to come first. fits works in the same layout_, so a text that
 * is to be drawn has to be arranged after it.
 */
#include "canvas/arranged_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "canvas/device_geometry.h"
#include "canvas/graphics_system.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

using platform::Align;
using platform::Matrix;
using platform::RectF;
using platform::Trim;

constexpr double tiny = 1e-6;  // what calculations may take from a whole number, or add to it

bool isTurned(const TextOptions& options) {
  return options.rotation == 90 || options.rotation == 270;
}

Align horizontalOf(std::uint32_t flags) {
  return flags & textRight ? Align::far : flags & textCentered ? Align::center : Align::near;
}

Align verticalOf(std::uint32_t flags) {
  return flags & textBottom ? Align::far : flags & textMiddle ? Align::center : Align::near;
}

// Whether the text goes on beyond the end of its rectangle.
bool runsOver(const TextOptions& options) {
  const bool framed = options.flags & (textInFrame | textOutsideFrame);
  return !isTurned(options) && (options.flags & textUnclipped ||
                                (framed && horizontalOf(options.flags) != Align::center));
}

Trim trimOf(std::uint32_t flags) {
  constexpr std::pair<std::uint32_t, Trim> kinds[] = {
      {textTrimPath, Trim::ellipsisPath},
      {textTrimWordEllipsis, Trim::ellipsisWord},
      {textTrimCharacterEllipsis, Trim::ellipsisCharacter},
      {textTrimWord, Trim::word},
      {textTrimCharacter, Trim::character},
  };
  // The first kind whose flag is set wins, so the order of the table decides between several: path
  // and word together give the path ellipsis.
  for (const auto& [flag, trim] : kinds) {
    if (flags & flag) return trim;
  }
  return Trim::none;
}

// From the frame of a text to the rectangle in which it is turned.
Matrix frameIn(const RectF& rect, int rotation) {
  switch (rotation) {
    case 90:
      // The text starts in the bottom left corner and runs upwards. At 270 it starts in the top
      // right corner and runs down.
      return Matrix::translation(rect.x, rect.bottom()) * Matrix::rotation(-90);
    case 270:
      return Matrix::translation(rect.right(), rect.y) * Matrix::rotation(90);
    default:
      return Matrix::translation(rect.x, rect.y);
  }
}

}  // namespace

ArrangedText::Room ArrangedText::roomFor(const platform::Font& font, double zoom,
                                         const RectDv& rect, const TextOptions& options) const {
  const std::uint32_t flags = options.flags;
  const Align horizontal = horizontalOf(flags), vertical = verticalOf(flags);
  const Factors pixel = system_.getPixelSizeWd();
  const RectF outside = toRectF(rect);
  Room room;
  double length = outside.width, depth = outside.height;
  if (isTurned(options)) {
    // Turned text runs along the height: a rectangle 100 wide and 20 high gives a length of 20 and
    // a depth of 100.
    std::swap(length, depth);
    // The cast cuts off decimals; tiny makes a product of 2.9999999 count as 3 and not as 2.
    room.before = room.after = static_cast<int>(pixel.y * zoom + tiny);
  } else {
    if (system_.antialiasedTexts && !(flags & textUnpadded)) {
      room.before = room.after = static_cast<int>(pixel.x * zoom + tiny);
    }
    if (flags & (textInFrame | textOutsideFrame)) {
      // Below 0 the text stands out of its rectangle.
      if (horizontal == Align::center) {
        room.before = room.after = 0;
      } else if (font.face->italic()) {
        room.before = 0;
      } else if (flags & textUnpadded) {
        // Both values are still 0 here, so a side becomes -2 and the box grows by 2. In a frame
        // this is the side that the text is aligned to, outside of one it is both: a length of 100
        // becomes 102 or 104.
        if (!(flags & textInFrame) || horizontal != Align::near) room.after -= 2;
        if (!(flags & textInFrame) || horizontal != Align::far) room.before -= 2;
      }
    }
  }
  // At a depth of 20 the box reaches from 0 to 21 for text at the top, from -1 to 21 in the middle
  // and from -1 to 20 at the bottom.
  room.box = {double(room.before), vertical == Align::near ? 0.0 : -1.0,
              length - room.before - room.after, depth + (vertical == Align::center ? 2 : 1)};
  return room;
}

void ArrangedText::arrange(std::u16string_view text, const platform::Font& font, double zoom,
                           const RectDv& rect, const TextOptions& options) {
  const std::uint32_t flags = options.flags;
  const bool right = flags & textRight, framed = flags & (textInFrame | textOutsideFrame);
  // A text of nothing but blanks finds npos; the minimum turns this into its size, and the text
  // becomes empty.
  if (right) text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
  const platform::TextFormat format{
      .horizontal = right && framed ? Align::near : horizontalOf(flags),
      .vertical = verticalOf(flags),
      .trim = runsOver(options) ? Trim::none : trimOf(flags),
      .wrap = !runsOver(options) && !(flags & textUnwrapped),
      .wholeLines = !(flags & textUnclipped),
      .maxLines = options.maximumLines,
      .trailingBlanks = text.ends_with(u' ') && flags & (textRight | textReportsRect),
      .rightToLeft = system_.isRightToLeft(),
  };

  // box refers into room_, so the changes below also stay there. usedRect later takes the padding
  // from the same place.
  room_ = roomFor(font, zoom, rect, options);
  RectF& box = room_.box;
  // One line is shown even where it is too high.
  if (options.maximumLines > 0) box.height = std::max(box.height, font.lineSpacing());
  if (right && framed && room_.before != 0) box.x += 2;
  if (flags & textNotDrawn) {
    // Where only the measure is wanted, a direction without extent gets exactly 0, whatever the
    // padding made of it. In turned text the width of the rectangle is the height of the box.
    if (rect.x1 == rect.x2) (isTurned(options) ? box.height : box.width) = 0;
    if (rect.y1 == rect.y2) (isTurned(options) ? box.width : box.height) = 0;
  } else if (box.width <= 0 || box.height <= 0) {
    // The padding may use up a small rectangle. The empty text is still laid out, so that layout_
    // does not keep the previous one.
    text = {};
  }
  layout_.arrange(text, font, box, format);
  // This needs the finished layout. Only text wider than its box is clipped, and text that may run
  // over is not.
  clipped_ = !runsOver(options) && box.width > 0 && layout_.bounds().width > box.width;
  setFrame(frameIn(toRectF(rect), options.rotation), box);
}

void ArrangedText::arrangeAt(std::u16string_view text, const platform::Font& font, PointDv corner,
                             int angle) {
  layout_.arrange(text, font);
  // Without this, usedRect would add the padding of an earlier arrange.
  room_ = {};
  clipped_ = false;
  const RectF& bounds = layout_.bounds();
  // A positive angle turns the text as the rotation of 90 does in frameIn, hence the minus.
  setFrame(Matrix::translation(corner.x, corner.y) * Matrix::rotation(-angle),
           {0, 0, std::ceil(bounds.width), std::ceil(bounds.height)});
}

// Where everything is mirrored, texts are mirrored back within their box.
void ArrangedText::setFrame(const Matrix& frame, const RectF& box) {
  box_ = frame.map(box);
  frame_ = frame;
  if (system_.isRightToLeft()) {
    // This maps x to 2 * box_.x + width - x. A box from 10 to 40 swaps its two edges, so box_
    // itself stays right for the clip.
    frame_ = Matrix::translation(2 * box_.x + box_.width, 0) * Matrix::scaling(-1, 1) * frame;
  }
}

// Judges lines and width, not the height. It replaces the content of layout_ but leaves room_,
// frame_ and clipped_ alone, so usedRect and draw do not match it.
bool ArrangedText::fits(std::u16string_view text, const platform::Font& font, double zoom,
                        const RectDv& rect, const TextOptions& options) {
  const double width = roomFor(font, zoom, rect, options).box.width;
  if (width <= 0) return false;
  const bool wraps = !runsOver(options) && !(options.flags & textUnwrapped);
  layout_.arrange(text, font, {0, 0, width, 0}, {.wrap = wraps});
  return layout_.lineCount() <= options.maximumLines && layout_.bounds().width <= width + tiny;
}

RectDv ArrangedText::usedRect() const {
  RectF used = layout_.bounds();
  // The padding counts as used. It has to be added before the mapping, while x still runs along
  // the text.
  used.x -= room_.before;
  used.width += room_.before + room_.after;
  used = frame_.map(used);
  // Edges are rounded outwards, but a trace of calculation error must not cost a whole unit: an
  // end at 12.0000001 stays 12 and does not become 13.
  const auto down = [](double edge) { return foundation::truncToInt32(std::floor(edge + tiny)); };
  const auto up = [](double edge) { return foundation::truncToInt32(std::ceil(edge - tiny)); };
  return {down(used.x), down(used.y), up(used.right()), up(used.bottom())};
}

void ArrangedText::draw(platform::Graphics& graphics, platform::Argb color) const {
  const platform::SavedState saved(graphics);
  // box_ is in the units of the caller's transform, so the clip has to be set before frame_ and
  // the shift by a pixel come in.
  if (clipped_) graphics.clipTo(box_);
  // Texts count from the edges of pixels, the mirrored drawing around them from the centres.
  if (system_.isRightToLeft()) graphics.translate(-1, 0);
  // frame_ is put behind the transform that is already there, which keeps a scrolled or mirrored
  // surface as it is.
  graphics.setTransform(graphics.transform() * frame_);
  graphics.drawText(layout_, color);
}

}  // namespace canvas
