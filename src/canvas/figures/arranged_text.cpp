/*
 * Lays out a text in a rectangle or from a point and then measures or draws it. The layout is made
 * in the text's own frame, where lines run level, and frame_ carries it to the device, so turned
 * text needs no separate layout. Either arrange or arrangeAt must come first, since usedRect and
 * draw read the layout, frame and padding that these leave behind.
 */
#include "canvas/figures/arranged_text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "canvas/graphics_system.h"
#include "canvas/screen/device_geometry.h"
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

constexpr std::uint32_t framed = textInFrame | textOutsideFrame;

// Whether the text goes on beyond the end of its rectangle.
bool runsOver(const TextOptions& options) {
  // Turned text never runs over, whatever its flags. Level text does if it is unclipped, or if it
  // is framed and aligned to one end; it is then neither wrapped, trimmed nor clipped.
  const std::uint32_t flags = options.flags;
  return !isTurned(options) &&
         (flags & textUnclipped || (flags & framed && horizontalOf(flags) != Align::center));
}

bool wraps(const TextOptions& options) {
  return !runsOver(options) && !(options.flags & textUnwrapped);
}

// Where several trim flags are set, the first match in this table wins.
Trim trimOf(std::uint32_t flags) {
  constexpr std::pair<std::uint32_t, Trim> kinds[] = {
      {textTrimPath, Trim::ellipsisPath},
      {textTrimWordEllipsis, Trim::ellipsisWord},
      {textTrimCharacterEllipsis, Trim::ellipsisCharacter},
      {textTrimWord, Trim::word},
      {textTrimCharacter, Trim::character},
  };
  for (const auto& [flag, trim] : kinds) {
    if (flags & flag) return trim;
  }
  return Trim::none;
}

platform::TextFormat formatOf(std::u16string_view text, const TextOptions& options) {
  const std::uint32_t flags = options.flags;
  // What runs over at the right starts at the left.
  const bool fromLeft = flags & framed && flags & textRight;
  return {.horizontal = fromLeft ? Align::near : horizontalOf(flags),
          .vertical = verticalOf(flags),
          .trim = runsOver(options) ? Trim::none : trimOf(flags),
          .wrap = wraps(options),
          .wholeLines = !(flags & textUnclipped),
          .maxLines = options.maximumLines,
          .trailingBlanks = text.ends_with(u' ') && flags & (textRight | textReportsRect)};
}

// From the frame of a text to the rectangle in which it is turned.
Matrix frameIn(const RectF& rect, int rotation) {
  // The origin moves to the corner where the turned text begins. For a rectangle at 10, 20 that is
  // 30 wide and 100 high, this is 10, 120 at a rotation of 90 and 40, 20 at 270. Other rotations
  // are treated as level, as in isTurned.
  switch (rotation) {
    case 90:
      return Matrix::translation(rect.x, rect.bottom()) * Matrix::rotation(-90);
    case 270:
      return Matrix::translation(rect.right(), rect.y) * Matrix::rotation(90);
    default:
      return Matrix::translation(rect.x, rect.y);
  }
}

}  // namespace

// Where it is below 0 the text stands out of its rectangle.
ArrangedText::Padding ArrangedText::paddingOf(const platform::Font& font, double zoom,
                                              const TextOptions& options) const {
  const auto pixels = [zoom](double pixel) { return static_cast<int>(pixel * zoom + tiny); };
  const Factors pixel = system_.getPixelSizeWd();
  if (isTurned(options)) return {pixels(pixel.y), pixels(pixel.y)};

  const std::uint32_t flags = options.flags;
  const bool padded = system_.antialiasedTexts && !(flags & textUnpadded);
  Padding padding;
  if (padded) padding = {pixels(pixel.x), pixels(pixel.x)};
  if (!(flags & framed)) return padding;

  const Align align = horizontalOf(flags);
  if (align == Align::center) return {};
  if (font.face->italic()) {
    padding.before = 0;
  } else if (flags & textUnpadded) {
    // With textInFrame only the end to which the text is aligned moves out by 2, before for near
    // and after for far; without it both ends do.
    if (!(flags & textInFrame) || align != Align::near) padding.after = -2;
    if (!(flags & textInFrame) || align != Align::far) padding.before = -2;
  }
  return padding;
}

void ArrangedText::arrange(std::u16string_view text, const platform::Font& font, double zoom,
                           const RectDv& rect, const TextOptions& options, bool mirrored) {
  const std::uint32_t flags = options.flags;
  const bool right = flags & textRight, turned = isTurned(options);
  if (right) text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
  platform::TextFormat format = formatOf(text, options);
  format.rightToLeft = mirrored_ = mirrored;

  // In the frame of the text. A pixel more below, above or on both sides makes room for lines that
  // nearly fit.
  const RectF outside = toRectF(rect);
  const double length = turned ? outside.height : outside.width;
  const double depth = turned ? outside.width : outside.height;
  padding_ = paddingOf(font, zoom, options);
  // For a depth of 20 the box reaches from 0 to 21 with text at the top, from -1 to 20 at the
  // bottom and from -1 to 21 in the middle.
  RectF box{double(padding_.before), format.vertical == Align::near ? 0.0 : -1.0,
            length - padding_.before - padding_.after,
            depth + (format.vertical == Align::center ? 2 : 1)};
  if (options.maximumLines > 0 && box.height < font.lineSpacing()) {
    // One line is shown even where it is too high.
    format.wholeLines = false;
    format.maxLines = 1;
  }
  if (right && flags & framed && padding_.before != 0) box.x += 2;
  // A size of 0 means no limit to the layout. That is wanted when measuring, where a length or
  // depth of 1 stands for none given. When drawing, a box with no room left gets an empty text
  // instead, or the text would spread without limit.
  if (flags & textNotDrawn) {
    if (length == 1) box.width = 0;
    if (depth == 1) box.height = 0;
  } else if (box.width <= 0 || box.height <= 0) {
    text = {};
  }
  layout_.arrange(text, font, box, format);
  clipped_ = !runsOver(options) && box.width > 0 && layout_.bounds().width > box.width;
  frame_ = frameIn(outside, options.rotation);
  box_ = frame_.map(box);
}

// The angle is negated as in frameIn, so 90 turns the text the same way in both. Padding and flags
// are reset because the object may have arranged another text before.
void ArrangedText::arrangeAt(std::u16string_view text, const platform::Font& font, PointDv corner,
                             int angle) {
  layout_.arrange(text, font);
  padding_ = {};
  clipped_ = mirrored_ = false;
  frame_ = Matrix::translation(corner.x, corner.y) * Matrix::rotation(-angle);
  box_ = frame_.map(layout_.bounds());
}

bool ArrangedText::fits(std::u16string_view text, const platform::Font& font, double zoom,
                        const RectDv& rect, const TextOptions& options) {
  const Padding padding = paddingOf(font, zoom, options);
  const RectF outside = toRectF(rect);
  const double width =
      (isTurned(options) ? outside.height : outside.width) - padding.before - padding.after;
  if (width <= 0) return false;
  // Height 0 lets all lines be counted. This replaces the layout but not the frame, box and
  // padding, so arrange has to run again before draw or usedRect.
  layout_.arrange(text, font, {0, 0, width, 0}, {.wrap = wraps(options)});
  return layout_.lineCount() <= options.maximumLines && layout_.bounds().width <= width + tiny;
}

RectDv ArrangedText::usedRect() const {
  RectF used = layout_.bounds();
  used.x -= padding_.before;
  used.width += padding_.before + padding_.after;
  used = frame_.map(used);
  // Reflects the rectangle about the middle of the box: in a box from 10 to 110, a text from 10 to
  // 40 comes to lie from 80 to 110.
  if (mirrored_) used.x = 2 * box_.x + box_.width - used.right();
  // Rounds outwards, but tiny keeps an edge of 7.9999999 at 8 instead of widening the result by a
  // pixel.
  const auto down = [](double edge) { return foundation::truncToInt32(std::floor(edge + tiny)); };
  const auto up = [](double edge) { return foundation::truncToInt32(std::ceil(edge - tiny)); };
  return {down(used.x), down(used.y), up(used.right()), up(used.bottom())};
}

void ArrangedText::draw(platform::Graphics& graphics, platform::Argb color) const {
  const platform::SavedState saved(graphics);
  // box_ is already in device coordinates, so the clip must be set before frame_ joins the
  // transform.
  if (clipped_) graphics.clipTo(box_);
  graphics.setTransform(graphics.transform() * frame_);
  graphics.drawText(layout_, color);
}

}  // namespace canvas
