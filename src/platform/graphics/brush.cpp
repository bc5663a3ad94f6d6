/*
 * Holds the hatch patterns as bits, builds gradients and reduces a brush to one mean colour. For
 * that, meanColor() hands a ColorSum the colours with their shares of the area, which add up to 1
 * for a hatch and for valid gradient stops. The sum of the weights is then the mean alpha itself,
 * and dividing by it gives the other channels.
 */
#include "platform/graphics/brush.h"

#include <bit>
#include <cassert>
#include <cmath>

namespace platform {
namespace {

// Sums up colours by their shares of an area. Translucent ones count less.
class ColorSum {
 public:
  void add(Argb color, double share) {
    // Half opaque red and half transparent black give alpha 128 and still a pure red, since the
    // black has no weight.
    const double weight = share * alphaOf(color);
    alpha_ += weight;
    red_ += weight * redOf(color);
    green_ += weight * greenOf(color);
    blue_ += weight * blueOf(color);
  }
  Argb color() const {
    const auto whole = [](double value) { return static_cast<int>(std::lround(value)); };
    // This also keeps a sum without any weight from being a divisor.
    if (whole(alpha_) == 0) return 0;
    return argb(whole(alpha_), whole(red_ / alpha_), whole(green_ / alpha_), whole(blue_ / alpha_));
  }

 private:
  double alpha_ = 0;
  double red_ = 0;
  double green_ = 0;
  double blue_ = 0;
};

}  // namespace

std::uint64_t hatchRows(int style) {
  static constexpr std::uint64_t rows[hatchStyles] = {
      0xff00000000000000, 0x8080808080808080, 0x8040201008040201, 0x0102040810204080,
      0xff80808080808080, 0x8041221408142241, 0x8000000008000000, 0x8000080080000800,
      0x8800220088002200, 0x8822882288228822, 0xaa44aa11aa44aa11, 0xaa55aa51aa55aa15,
      0xaa55aa55aa55aa55, 0xee55bb55ee55bb55, 0x77dd77dd77dd77dd, 0x77ffddff77ffddff,
      0xeffffeffeffffeff, 0x7ffffffff7ffffff, 0x8844221188442211, 0x1122448811224488,
      0xcc663399cc663399, 0x3366cc993366cc99, 0xc1e070381c0e0783, 0xc183070e1c3870e0,
      0x8888888888888888, 0xff000000ff000000, 0xaaaaaaaaaaaaaaaa, 0xff00ff00ff00ff00,
      0xcccccccccccccccc, 0xffff0000ffff0000, 0x0000884422110000, 0x0000112244880000,
      0xf00000000f000000, 0x8080808008080808, 0x8008400210012004, 0xb130031bd8c00c8d,
      0x8142241881422418, 0x001825c0001825c0, 0x0102040818244281, 0xff808080ff080808,
      0x8854224588142251, 0xaa55aa55f0f0f0f0, 0x0010081000800180, 0xaa00800080008000,
      0x8000220008002200, 0x038448300c020101, 0xff66ff99ff66ff99, 0x77898f8f7798f8f8,
      0xff888888ff888888, 0x9966669999666699, 0xf0f0f0f00f0f0f0f, 0x8244281028448201,
      0x10387cfe7c381000,
  };
  // The check vanishes in builds with NDEBUG, so callers have to rule out other styles first, as
  // meanColor() does.
  assert(style >= 0 && style < hatchStyles);
  return rows[style];
}

Gradient::Gradient(const RectF& rect, Direction direction, std::span<const Stop> stops)
    : rect_(rect), direction_(direction) {
  assert(stops.size() >= 2 && stops.size() <= stops_.size());
  // Unused places keep their default values, so the defaulted comparison of two gradients isn't
  // disturbed by them.
  for (const Stop& stop : stops) stops_[count_++] = stop;
}

Argb meanColor(const Brush& brush) {
  ColorSum sum;
  if (const Hatch* const hatch = std::get_if<Hatch>(&brush)) {
    if (hatch->style < 0 || hatch->style >= hatchStyles) return 0;
    // A pattern with 16 of its 64 bits set has a foreground share of 0.25.
    const double share = std::popcount(hatchRows(hatch->style)) / 64.0;
    sum.add(hatch->foreground, share);
    sum.add(hatch->background, 1 - share);
  } else if (const Gradient* const gradient = std::get_if<Gradient>(&brush)) {
    const std::span<const Gradient::Stop> stops = gradient->stops();
    for (std::size_t i = 1; i < stops.size(); ++i) {
      // Between two stops the colour changes evenly, so each end counts for half of the distance.
      // Stops at 0, 0.5 and 1 get 0.25, 0.5 and 0.25.
      const double half = (stops[i].position - stops[i - 1].position) / 2;
      sum.add(stops[i - 1].color, half);
      sum.add(stops[i].color, half);
    }
  } else {
    return std::get<Argb>(brush);
  }
  return sum.color();
}

}  // namespace platform
