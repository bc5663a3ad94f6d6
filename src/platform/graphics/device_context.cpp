/*
 * Gives each drawing context a handle for as long as it lives, and lets bitmap contexts answer for
 * the display and draw inverted lines. flipLines() walks each line pixel by pixel, but only over
 * the steps that can lie in the bitmap, and flipRectangle() builds its outline from it. Since
 * pixels are flipped, not set, both must take care to visit none twice along an outline.
 */
#include "platform/graphics/device_context.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "platform/graphics/display.h"

namespace platform {
namespace {

HandleTable<DeviceContext>& contexts() {
  // Never destroyed, so that contexts that die while the process exits can still remove
  // themselves.
  static auto& table = *new HandleTable<DeviceContext>;
  return table;
}

// Whether the pixel at this place of a line belongs to a dash.
bool inDash(const Dashes& dashes, std::int64_t place) {
  const std::span<const unsigned char> lengths = dashes.lengths();
  const int period = std::accumulate(lengths.begin(), lengths.end(), 0);
  if (period == 0) return true;
  std::int64_t rest = place % period;
  std::size_t part = 0;
  // Even parts are dashes, odd ones gaps. With lengths 3 and 1, place 5 leaves a rest of 1 in part
  // 0, a dash; place 7 leaves 3, which moves on to part 1, a gap. The place must not be negative.
  for (; rest >= lengths[part]; ++part) rest -= lengths[part];
  return part % 2 == 0;
}

// The steps of a line, one for each pixel, of which `start` and `way` tell the coordinate on the
// longer side, that lie in 0 to size - 1.
struct Steps {
  std::int64_t first;
  std::int64_t end;
};
// The end is exclusive. From 100 by -200 in a size of 50, the steps are 51 to 100, which are the
// coordinates 49 down to 0. A line without length has no steps, so its length is never divided by.
Steps visibleSteps(std::int64_t start, std::int64_t way, int size) {
  const std::int64_t length = std::abs(way);
  const std::int64_t first = way > 0 ? -start : start - size + 1;
  return {std::clamp<std::int64_t>(first, 0, length),
          std::clamp<std::int64_t>(first + size, 0, length)};
}

}  // namespace

DeviceContext::DeviceContext() : handle_(contexts().add(*this)) {}

DeviceContext::~DeviceContext() { contexts().remove(handle_); }

DeviceContext* DeviceContext::find(Handle handle) { return contexts().find(handle); }

int BitmapContext::capability(Capability what) const {
  switch (what) {
    case Capability::widthMillimetres:
      return display.millimetres.width;
    case Capability::heightMillimetres:
      return display.millimetres.height;
    case Capability::widthPixels:
      return display.pixels.width;
    case Capability::heightPixels:
      return display.pixels.height;
    case Capability::bitsPerPixel:
      return display.bitsPerPixel;
    case Capability::planes:
      return 1;
    case Capability::colors:
      return -1;
    case Capability::dpiX:
    case Capability::dpiY:
      return display.dpi;
    case Capability::blending:
      return blendsPixelAlpha | blendsGradients;
    default:
      return 0;
  }
}

void BitmapContext::flipLines(std::span<const Point> points, Argb color, const Dashes& dashes) {
  std::int64_t place = 0;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const Point from = points[i - 1], to = points[i];
    const std::int64_t dx = std::int64_t{to.x} - from.x, dy = std::int64_t{to.y} - from.y;
    const std::int64_t length = std::max(std::abs(dx), std::abs(dy));
    const Steps visible = std::abs(dx) >= std::abs(dy)
                              ? visibleSteps(from.x, dx, bitmap().width())
                              : visibleSteps(from.y, dy, bitmap().height());
    for (std::int64_t step = visible.first; step < visible.end; ++step) {
      const auto coordinate = [&](int start, std::int64_t way) {
        return static_cast<int>(start + std::llround(static_cast<double>(way * step) / length));
      };
      const Point pixel{coordinate(from.x, dx), coordinate(from.y, dy)};
      // The steps are limited on the longer side only; the other coordinate may still lie outside.
      if (bitmap().bounds().contains(pixel) && inDash(dashes, place + step)) {
        bitmap().row(pixel.y)[pixel.x] ^= color & 0x00FFFFFF;
      }
    }
    // Counts hidden pixels as well, so that dashes run on around corners and do not shift with
    // what is visible.
    place += length;
  }
}

void BitmapContext::flipRectangle(const Rect& rect, Argb color, const Dashes& dashes) {
  if (rect.empty()) return;
  const int right = rect.right() - 1, bottom = rect.bottom() - 1;
  // There and back over the same pixels would erase them: of a column of five, only the first and
  // last would stay. So a single line is drawn once, with its end one further because the last
  // point is left out.
  if (rect.width == 1) {
    flipLines(std::array{Point{rect.x, rect.y}, Point{rect.x, bottom + 1}}, color, dashes);
  } else if (rect.height == 1) {
    flipLines(std::array{Point{rect.x, rect.y}, Point{right + 1, rect.y}}, color, dashes);
  } else {
    flipLines(std::array{Point{rect.x, rect.y}, Point{right, rect.y}, Point{right, bottom},
                         Point{rect.x, bottom}, Point{rect.x, rect.y}},
              color, dashes);
  }
}

}  // namespace platform
