/*
 * Shows a view in a window and repaints just the area that the window reports as invalid.
 * Comparing the pixels after such an update with those of a full repaint tells whether painting in
 * parts left something wrong.
 */
#include "support/pane.h"

namespace support {

Pane::Pane(const Object<ViewAttr>& view, int width, int height)
    : window({0, 0, width, height}), view(view) {
  check(ycSetViewPtrAttr(view.client, view, ViewAttr::window, window.handle()));
  check(ycResizeViewDefault(view.client, view));
  window.show(true);
}

platform::Rect Pane::update() {
  const platform::Rect invalid = window.invalidRegion().bounds();
  if (!invalid.empty()) {
    // The last pixel inside is passed, not the one after it: x = 10 with a width of 5 gives 14.
    check(ycRepaintView(view.client, view, invalid.x, invalid.y, invalid.right() - 1,
                        invalid.bottom() - 1));
  }
  return invalid;
}

void Pane::repaint(const platform::Rect& part) {
  window.invalidate(part, false);
  update();
}

std::vector<uint32_t> Pane::pixels() const {
  const platform::Bitmap& bitmap = window.pixels();
  if (bitmap.empty()) return {};  // nothing was painted yet
  std::vector<uint32_t> all(bitmap.row(0), bitmap.row(bitmap.height()));
  // Drops the top byte, so that only the colours count.
  for (uint32_t& pixel : all) pixel &= 0xFFFFFF;
  return all;
}

bool Pane::hasNoTraces() {
  update();
  const std::vector<uint32_t> shown = pixels();
  repaint({0, 0, window.bounds().width, window.bounds().height});
  return shown == pixels();
}

}  // namespace support
