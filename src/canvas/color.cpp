/*
 * Turns a palette number into a colour by looking it up in a fixed table of opaque values.
 */
#include "canvas/color.h"

#include "canvas/geometry.h"
#include "foundation/core/error.h"

namespace canvas {

KlColor KlColor::standard(int number) {
  static constexpr std::uint32_t colors[] = {
      0xFF000000, 0xFFFFFFFF, 0xFF0000FF, 0xFFFF0000, 0xFFFF00FF, 0xFF00FF00,
      0xFF00FFFF, 0xFFFFFF00, 0xFF000000, 0xFF808080, 0xFF000080, 0xFF800000,
      0xFF800080, 0xFF008000, 0xFF008080, 0xFF808000, 0xFFC0C0C0,
  };
  // Color::none is answered before the table is consulted and gives the default colour, whose
  // alpha is 0.
  if (number == Color::none) return {};
  if (number < 0 || number >= static_cast<int>(std::size(colors))) {
    throw foundation::KlError(Result::noSuchColor, "KlColor::KlColor: undefined color");
  }
  return KlColor(colors[number]);
}

}  // namespace canvas
