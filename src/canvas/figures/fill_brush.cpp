/*
 * Chooses the brush for a fill pattern and mixes the colours that the attributes don't hold
 * themselves. brushOf gets its colours through colorAt, derives lighter, darker or whitened ones
 * from the first, and returns a plain colour, a gradient over the rectangle or a hatch. Codes
 * without a case of their own end as hatches, with a style number from hatchStyleOf. isGradient
 * judges a code alone, without building a brush.
 */
#include "canvas/figures/fill_brush.h"

#include <iterator>

#include "canvas/color.h"
#include "canvas/graphics_system.h"

namespace canvas {
namespace {

using platform::Gradient;

// −1 for patterns that are no hatches.
int hatchStyleOf(int pattern) {
  // The first two styles are swapped against the order of the codes: vertical gives 1 and the code
  // after it 0.
  constexpr int styles[] = {1, 0, 2, 3, 4, 5};
  if (pattern >= FillPattern::vertical && pattern <= FillPattern::diagonalCross) {
    return styles[pattern - FillPattern::vertical];
  }
  if (pattern < FillPattern::firstHatchStyle || pattern > FillPattern::lastHatchStyle) return -1;
  // Numbered on from the six styles above: firstHatchStyle gives 6, the code two after it 8.
  return pattern - FillPattern::firstHatchStyle + static_cast<int>(std::size(styles));
}

// With so many fifths of white.
platform::Argb whitened(KlColor color, int fifths) {
  // With 3 fifths a channel of 100 becomes (765 + 200) / 5 = 193, and 255 stays 255.
  const auto channel = [fifths](int value) { return (255 * fifths + value * (5 - fifths)) / 5; };
  return KlColor(color.alpha(), channel(color.red()), channel(color.green()), channel(color.blue()))
      .getARGBValue();
}

}  // namespace

bool isGradient(int pattern) {
  // A code added between concave and glass counts as a gradient here at once, but brushOf makes a
  // hatch of it until it gets a case there.
  return (pattern >= FillPattern::concave && pattern <= FillPattern::glass) ||
         pattern == FillPattern::horizontalGradient || pattern == FillPattern::verticalGradient ||
         pattern == FillPattern::threeColorGradient;
}

platform::Brush brushOf(const KlFillAttributes& fill, const platform::RectF& rect,
                        const KlTGISystem& system,
                        const std::function<platform::Argb(std::int32_t index)>& colorAt) {
  const auto vertical = [&rect](std::initializer_list<Gradient::Stop> stops) {
    return Gradient(rect, Gradient::Direction::vertical, stops);
  };
  // Looked up on demand, so colorAt is not asked for a colour that the pattern doesn't use.
  const auto second = [&] { return colorAt(fill.color2); };
  if (fill.pattern == FillPattern::solidSecondColor) return second();
  const platform::Argb first = colorAt(fill.color1);
  const KlColor color1(first);
  const auto shifted = [&](int amount) {
    return color1.shifted(amount, amount, amount).getARGBValue();
  };
  const platform::Argb light = shifted(system.gradientLightening);
  const platform::Argb dark = shifted(-system.gradientDarkening);
  switch (fill.pattern) {
    case FillPattern::solid:
      return first;
    case FillPattern::concave:
      return vertical({{0, light}, {0.5, first}, {1, light}});
    case FillPattern::convex:
      return vertical({{0, dark}, {0.5, first}, {1, dark}});
    case FillPattern::litFromTop:
      return vertical({{0, light}, {0.5, first}, {1, dark}});
    case FillPattern::litFromBottom:
      return vertical({{0, dark}, {0.5, first}, {1, light}});
    case FillPattern::glass:  // the upper half shines
      // The stops at 0.5 and 0.5001 nearly coincide, which makes a hard edge in the middle instead
      // of a blend.
      return vertical(
          {{0, whitened(color1, 3)}, {0.5, whitened(color1, 1)}, {0.5001, first}, {1, first}});
    case FillPattern::horizontalGradient:
      return Gradient(rect, Gradient::Direction::horizontal, {{0, first}, {1, second()}});
    case FillPattern::verticalGradient:
      return vertical({{0, first}, {1, second()}});
    case FillPattern::threeColorGradient:
      return vertical({{0, first}, {0.5, second()}, {1, colorAt(fill.color3)}});
    default:
      return platform::Hatch{hatchStyleOf(fill.pattern), first, second()};
  }
}

}  // namespace canvas
