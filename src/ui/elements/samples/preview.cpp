/*
 * Draws each preview anew on every paint: the derived class's draw makes a picture, which goes
 * inside a thin frame, with the selected part outlined on top. The part rectangles of the latest
 * drawing stay in parts_, which hit testing, the cursor and the outline read, so a drawing has to
 * come before them.
 */
#include "ui/elements/samples/preview.h"

#include <algorithm>

#include "app/base/message_boxes.h"
#include "app/elements/engine_context.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/client.h"
#include "ui/controls/samples/sample_chart.h"

namespace ui {
namespace {

constexpr int kFrame = 1;

}  // namespace

Size RyPreview::naturalSize() const { return {theme().scaled(360), theme().scaled(110)}; }

void RyPreview::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), true, false);
  // Set before the drawing, since draw sizes its bitmap by it; update() reuses the ratio of the
  // last paint.
  pixelRatio_ = graphics.pixelRatio();
  const std::optional<Picture> picture = drawQuietly();
  if (picture) graphics.drawImage(picture->bitmap, {kFrame, kFrame});
  const Rect place = selected ? placeOf(selected()) : Rect();
  if (!place.empty()) graphics.drawRectangle({Theme::kAccent, 2}, toRectF(place));
}

// While a window is painted no message may open.
std::optional<RyPreview::Picture> RyPreview::drawQuietly() {
  // Emptied first, so that an empty area or picture leaves no old parts to be hit.
  parts_.clear();
  const Rect inside = inset(area(), kFrame, kFrame);
  if (inside.empty()) return {};
  const app::HiddenErrorMessages quiet(chart_.getClient());
  // Both guards last until the return and so cover draw; a question is answered with no.
  const app::MessageBoxScope silent(
      {.show = [](TextView, TextView) {}, .ask = [](TextView) { return false; }});
  std::optional<Picture> picture = draw({inside.width, inside.height});
  if (picture) parts_ = picture->parts;
  return picture;
}

void RyPreview::update() { drawQuietly(); }

Rect RyPreview::placeOf(int part) const {
  if (part < 0 || part >= std::ssize(parts_)) return {};
  const Rect& place = parts_[part];
  return {place.x + kFrame, place.y + kFrame, place.width, place.height};
}

int RyPreview::partAt(Point point) const {
  // Where parts overlap, the one with the lowest index wins.
  for (int part = 0; part < std::ssize(parts_); ++part) {
    if (placeOf(part).contains(point)) return part;
  }
  return -1;
}

void RyPreview::press(const Input& input) {
  update();
  const int part = partAt(input.at);
  if (part >= 0 && onSelect) onSelect(part);
}

const char* RyPreview::cursorAt(Point point) const {
  return onSelect && partAt(point) >= 0 ? "pointer" : "default";
}

app::EngineContext contextOf(SampleChart& sample, app::RyBarChart& chart) {
  const app::EngineContext real = chart.context();
  return {real.holder,     real.client, sample.project(), sample.chart(),
          real.translator, real.maps,   real.model};
}

}  // namespace ui
