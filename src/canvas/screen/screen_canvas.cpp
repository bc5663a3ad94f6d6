/*
 * Draws a view into a window or a target of the caller, and keeps the window's invalid parts in
 * step with geometry and scrolling. A pass runs from beginDrawing, which picks the target and may
 * put a buffer before it, through areaErased, which gathers what changed, to endDrawing, which
 * copies that part of the buffer. Pass owns what the current graphics depend on, so the graphics
 * pointer is dropped before the pass ends. Geometry changes are compared with the saved geometry,
 * and just the differing parts are invalidated where the corners stay.
 */
#include "canvas/screen/screen_canvas.h"

#include <algorithm>
#include <new>
#include <optional>
#include <stdexcept>

#include "canvas/graphics_system.h"
#include "canvas/print/printer_properties.h"
#include "canvas/screen/device_geometry.h"
#include "platform/graphics/raster_graphics.h"
#include "platform/ui/window.h"

namespace canvas {
namespace {

platform::Dashes flippedDashesOf(std::uint8_t lineType) {
  switch (lineType) {
    case LineType::solid:
      return {};
    case LineType::dashed:
      return {18, 6};
    case LineType::dotted:
      return {3, 3};
    default:
      return {9, 6, 3, 6};
  }
}

}  // namespace

struct KlScreenCanvas::Pass {
  platform::Graphics* outside = nullptr;  // of the caller
  std::optional<platform::SavedState> outsideState;
  std::optional<platform::WindowPaint> paint;
  std::unique_ptr<platform::DeviceContext> windowContext;
  platform::Bitmap buffer;
  std::unique_ptr<platform::RasterGraphics> bufferGraphics;
  std::optional<RectDv> changed;  // around everything that was erased, and one pixel more

  // Without memory for the buffer, drawing goes straight to its target.
  void makeBuffer(platform::Size size, double pixelRatio) {
    // Either step can fail. What counts as success is bufferGraphics: openBuffer looks at that
    // pointer alone, so a bitmap without graphics is treated as no buffer.
    try {
      buffer = platform::Bitmap::ofUnits({size.width + 1, size.height + 1}, pixelRatio);
      bufferGraphics = std::make_unique<platform::RasterGraphics>(buffer);
    } catch (const std::length_error&) {
    } catch (const std::bad_alloc&) {
    }
  }
};

KlScreenCanvas::KlScreenCanvas(foundation::KlSystem* system, std::int64_t window, bool preview)
    : KlCanvas(system, printerOutput), window_(window) {
  set(KlCanvas::preview, preview);
  set(windowInvalidation, !preview);
  set(hasBorders, !preview);
  // The scale has to stand before setDeviceRect, which computes the extent from it. Four times −1
  // asks for the whole client area of the window.
  updateScale();
  setDeviceRect({-1, -1, -1, -1});
}

KlScreenCanvas::~KlScreenCanvas() noexcept = default;

platform::Window* KlScreenCanvas::window() const { return platform::Window::find(window_); }

// From the first edges to before the last ones. A mirrored window has them on the other side.
platform::Rect KlScreenCanvas::inWindow(int left, int top, int right, int bottom) const {
  // In a mirrored client area 800 wide, the edges 100 and 150 give x = 650 and a width of 50. The
  // mirrored case needs a living window, so callers check for one first.
  const int x = isRightToLeft() ? window()->clientSize().width - right : left;
  return {x, top, right - left, bottom - top};
}

void KlScreenCanvas::setOutsideTarget(const Target& target) {
  // Ending the old pass gives the former target its state back, which has to happen while that
  // target is still the current one.
  pass_.reset();  // one that an error has left open
  setGraphics(nullptr);
  target_ = target;
}

void KlScreenCanvas::updateScale() {
  const Factors pixel = graphicsSystem().getPixelSizeWd();
  // Factors are pixels per Wd unit: a pixel of 20 units gives 0.05.
  setScale({1 / pixel.x, 1 / pixel.y});
}

std::int32_t KlScreenCanvas::pageMarginWd(Side side, bool mirrored) const {
  if (has(preview) && getOutputType() == printerOutput) {
    return getPrinterProperties()->getTotalMarginWd(side, mirrored);
  }
  return KlCanvas::pageMarginWd(side, mirrored);
}

// The output type passed in counts only without properties. With them, a printer page takes its
// size from the sheet and the given size is ignored.
void KlScreenCanvas::setPreviewProperties(KlPrinterProperties* properties, std::int32_t outputType,
                                          SizeWd size) {
  setPrinterProperties(properties);
  if (!properties) {
    setOutputType(outputType);
    if (outputType != printerOutput) return;
    // Back from a preview to the scale of the screen; the scale set for a page would otherwise
    // remain.
    updateScale();
  } else {
    if (getOutputType() == printerOutput) {
      size = {properties->getSheetWidthWd(), properties->getSheetHeightWd()};
    }
    const AreaDv area = getRectDv();
    // The page is stretched over the device area: 400 pixels for a sheet of 20000 units give a
    // factor of 0.02. A size of 0 in either direction leaves the scale as it was, which also
    // avoids the division by zero.
    if (size.width != 0 && size.height != 0) {
      setScale({area.width / double(size.width), area.height / double(size.height)});
    }
  }
  recomputeExtentWd();
}

// Geometry and invalidation

void KlScreenCanvas::setDeviceRect(const AreaDv& area) {
  const bool alone = !savedGeometry().saved;
  // The old edges must be kept before origin and size change, because finishGeometryChange
  // compares them with the new ones. Geometry that is already saved is not overwritten.
  if (alone) saveGeometry();
  SizeDv size{area.width, area.height};
  const platform::Window* const shown = window();
  // A size of −1 by −1 means the client area, and then the origin is not touched. Otherwise −1 in
  // x or y keeps the present origin, so that a caller can change the size alone.
  if (shown && size == SizeDv{-1, -1}) {
    size = {shown->clientSize().width, shown->clientSize().height};
  } else if (area.x != -1 && area.y != -1) {
    setDeviceOrigin({area.x, area.y});
  }
  setDeviceSize(size);
  // In a preview of another output than the printer the extent belongs to the size given to
  // setPreviewProperties, not to the device rectangle.
  if (!has(preview) || getOutputType() == printerOutput) recomputeExtentWd();
  finishGeometryChange();
}

void KlScreenCanvas::finishGeometryChange() {
  // A copy, taken before the base class finishes the change, so that the comparison below still
  // has the old edges.
  const Geometry old = savedGeometry();
  KlCanvas::finishGeometryChange();
  platform::Window* const shown = window();
  if (!old.saved || has(preview) || !shown) return;

  const AreaDv outer = getRectDv();
  const AreaDv inner = getRectDv(withoutBorders);
  const auto sameCorner = [](const AreaDv& a, const AreaDv& b) { return a.x == b.x && a.y == b.y; };
  const bool sameSize = outer == old.outer && inner == old.inner;
  if (!sameCorner(outer, old.outer) || !sameCorner(inner, old.inner) ||
      (has(fitsWindow) && !sameSize)) {
    // Once a corner has moved, the contents are displaced throughout, so the box around the old
    // and new outer areas is painted again. The same goes for contents that fit the window when
    // its size changes.
    shown->invalidate(inWindow(std::min(outer.x, old.outer.x), std::min(outer.y, old.outer.y),
                               std::max(outer.right(), old.outer.right()),
                               std::max(outer.bottom(), old.outer.bottom())),
                      true);
    return;
  }
  // The corner stays: only what lies beyond the nearest of the old and new edges has changed.
  const int right = std::max(outer.right(), old.outer.right()) + 1;
  const int bottom = std::max(outer.bottom(), old.outer.bottom()) + 1;
  if (outer.width != old.outer.width || inner.width != old.inner.width) {
    // The inner edges count too, since the border between them and the outer ones moves along. If
    // the right edges go from 400 outside and 380 inside to 500 and 480, the strip runs from 380
    // to 501.
    const int from = std::min({outer.right(), old.outer.right(), inner.right(), old.inner.right()});
    shown->invalidate(inWindow(from, outer.y, right, bottom), true);
  }
  if (outer.height != old.outer.height || inner.height != old.inner.height) {
    const int from =
        std::min({outer.bottom(), old.outer.bottom(), inner.bottom(), old.inner.bottom()});
    shown->invalidate(inWindow(outer.x, from, right, bottom), true);
  }
}

void KlScreenCanvas::invalidateRectDv(const RectDv& rect) {
  platform::Window* const shown = window();
  if (has(preview) || !shown) return;
  const FrameLines& lines = getFrameLines();
  // What the frame line leaves of the distance that is kept free for it.
  const auto room = [&](Side side) {
    // An even line width is taken as the next odd one, and half of it is rounded up: 2 counts as 3
    // and gives 2. With a frame distance of 5, a room of 3 remains; a side without a line keeps
    // all 5.
    const int half = lines.shown[side] ? ((lines.width | 1) + 1) / 2 : 0;
    return std::max(0, getFrameDistance(side) - half);
  };
  const AreaDv area = getRectDv();
  const int right = area.right() - room(Side::right);
  const int bottom = area.bottom() - room(Side::bottom);
  // The rectangle is cut to the area inside the frame, so that the frame is not painted again. Its
  // far corner is included, hence the + 1, and 0 for x2 or y2 stands for the far edge of the area.
  const platform::Rect invalid = inWindow(std::max(rect.x1, area.x + room(Side::left)),
                                          std::max(rect.y1, area.y + room(Side::top)),
                                          rect.x2 == 0 ? right : std::min(rect.x2 + 1, right),
                                          rect.y2 == 0 ? bottom : std::min(rect.y2 + 1, bottom));
  // A rectangle beyond the area comes out negative: x1 = 500 with a right edge of 400 gives a
  // width of −100.
  if (invalid.width < 0 || invalid.height < 0) return;
  shown->invalidate(invalid, false);
}

void KlScreenCanvas::scrollWindowDv(int dx, int dy) {
  platform::Window* const shown = window();
  if (!shown) return;
  if (repaintOptions & wholeWindow) {
    shown->invalidate(false);
    return;
  }
  for (const UpdateArea& area : updateAreas_) {
    // An area of axis x is painted again when dx is not 0, one of axis y when dy is not 0;
    // movement along the other axis alone leaves it as it is.
    if ((dx == 0 || area.axis == 'y') && (dy == 0 || area.axis == 'x')) continue;
    const RectDv rect = rectWdToDv(area.rect);
    // These are the pixels that the scroll will bring to the area, in coordinates from before it,
    // so this comes before scroll(). With dx = −30, an area at x = 100 is invalidated at 130.
    shown->invalidate(inWindow(rect.x1 - dx, rect.y1 - dy, rect.x2 - dx, rect.y2 - dy), false);
  }
  const AreaDv inner = getRectDv(withoutBorders);
  // Only the part inside the borders moves. The sign of dx turns in a mirrored window because
  // inWindow counts x from the other side.
  shown->scroll(isRightToLeft() ? -dx : dx, dy,
                inWindow(inner.x, inner.y, inner.right(), inner.bottom()));
}

void KlScreenCanvas::setAdditionalUpdateArea(foundation::KlObject* key, char axis,
                                             const RectWd& rect) {
  // Keeps one area per key; setting it again replaces the former one.
  removeAdditionalUpdateArea(key);
  updateAreas_.push_back({key, axis, rect});
}

void KlScreenCanvas::removeAdditionalUpdateArea(foundation::KlObject* key) {
  std::erase_if(updateAreas_, [key](const UpdateArea& area) { return area.key == key; });
}

// Drawing passes

int KlScreenCanvas::beginDrawing() {
  const int result = KlCanvas::beginDrawing();
  if (result < 0) return result;

  pass_ = std::make_unique<Pass>();
  platform::Graphics* surface = openTarget(*pass_);
  if (surface && bufferedDrawing && !surface->isMirrored()) {
    // The buffer, not the target, becomes the surface. A mirrored surface is drawn on directly.
    surface = &openBuffer(*pass_, *surface);
  }
  setGraphics(surface);
  const AreaDv area = getRectDv();
  if (surface && area.width != 0 && area.height != 0) {
    surface->clipTo(toRectF(RectDv{area.x, area.y, area.right(), area.bottom()}));
  }
  return result;
}

// The caller's, or else the window. Null when that is gone.
platform::Graphics* KlScreenCanvas::openTarget(Pass& pass) const {
  platform::DeviceContext* const context = platform::DeviceContext::find(target_.context);
  // A context found by its handle goes before the graphics object.
  pass.outside = context ? context->graphics() : target_.graphics;
  if (pass.outside) {
    // Saved before the pass sets a clip, so that the caller's state can be restored in endDrawing.
    pass.outsideState.emplace(*pass.outside);
    return pass.outside;
  }
  platform::Window* const shown = window();
  if (!shown) return nullptr;
  if (has(paintsAtOnce)) {
    // The graphics belong to this context, so the pass has to keep it for as long as they are
    // drawn on.
    pass.windowContext = shown->context();
    return pass.windowContext->graphics();
  }
  pass.paint.emplace(*shown);
  return pass.paint->context().graphics();
}

// As large as what is drawn in the target, where that is known. Answers the target without memory
// for it.
platform::Graphics& KlScreenCanvas::openBuffer(Pass& pass, platform::Graphics& target) const {
  // The buffer starts at the origin of the target, so its size follows from the right and bottom
  // edges, not from the clip's width. A clip from 100 to 300 needs 300 units. A clip as wide as
  // everything tells nothing, and the canvas area is used.
  const platform::RectF clip = target.clipBounds();
  const double ratio = target.pixelRatio();
  if (!pass.outside) {
    pass.makeBuffer(window()->clientSize(), ratio);
  } else if (clip.width >= platform::Region::everything.width) {
    const AreaDv area = getRectDv();
    pass.makeBuffer({area.right(), area.bottom()}, ratio);
  } else {
    pass.makeBuffer({static_cast<int>(clip.right()), static_cast<int>(clip.bottom())}, ratio);
  }
  if (!pass.bufferGraphics) return target;
  const platform::Rect toPaint = pass.paint ? pass.paint->rect() : platform::Rect();
  if (!toPaint.empty()) pass.bufferGraphics->setClip(platform::Region(toPaint));
  return *pass.bufferGraphics;
}

AreaDv KlScreenCanvas::mirroredArea() const {
  // Valid only within a pass, as pass_ is read unchecked.
  if (pass_->outside) return getRectDv();
  const platform::Size size = window()->clientSize();
  return {0, 0, size.width, size.height};
}

int KlScreenCanvas::endDrawing() {
  if (!pass_) return KlCanvas::endDrawing();
  // Moved out first, so that no pass is open any more if something below throws.
  const std::unique_ptr<Pass> pass = std::move(pass_);
  setGraphics(nullptr);
  pass->outsideState.reset();
  // Painting ends before the copy, which goes through a new context of the window. Without an
  // erased area there is nothing to copy.
  pass->paint.reset();
  if (pass->bufferGraphics && pass->changed) copyBuffer(*pass);
  return KlCanvas::endDrawing();
}

void KlScreenCanvas::copyBuffer(const Pass& pass) const {
  platform::Graphics* target = pass.outside;
  std::unique_ptr<platform::DeviceContext> context;
  if (!target) {
    context = window()->context();
    target = context->graphics();
  }
  const platform::SavedState saved(*target);
  if (target_.graphics) target->setClip({});
  // It is as it has to be seen, mirrored or not, and only the clip tells where the change is in it.
  pass.bufferGraphics->clipTo(toRectF(*pass.changed));
  // The target's own clip is narrowed to the changed part, never replaced by it, so the copy stays
  // within both.
  platform::Region visible = target->clip();
  visible.combine(pass.bufferGraphics->clip().bounds(), platform::Combine::intersect);
  target->setClip(visible);
  target->drawImage(pass.buffer, {});
}

void KlScreenCanvas::areaErased(const AreaDv& area) {
  if (!pass_ || area.width <= 0 || area.height <= 0) return;
  const RectDv erased{area.x, area.y, area.right(), area.bottom()};
  // The first area starts the box and later ones widen it: corners 10,10 to 50,50 and then 40,0 to
  // 90,30 give 10,0 to 90,50.
  const RectDv before = pass_->changed.value_or(erased);
  pass_->changed = {std::min(before.x1, erased.x1), std::min(before.y1, erased.y1),
                    std::max(before.x2, erased.x2), std::max(before.y2, erased.y2)};
}

bool KlScreenCanvas::invertRectDv(const RectDv& rect) {
  return graphics() && graphics()->invert(toRectF(rect));
}

void KlScreenCanvas::flipLinesDv(std::span<const PointDv> points, std::int32_t color,
                                 std::uint8_t lineType) {
  if (!window() || points.empty()) return;
  std::vector<platform::Point> pixels;
  // A box of one pixel is mirrored rather than the bare x, which would land one pixel off: at a
  // width of 800, x = 100 becomes 699.
  for (const auto [x, y] : points) pixels.push_back({inWindow(x, y, x + 1, y + 1).x, y});
  pixels.push_back({pixels.back().x + 1, pixels.back().y + 1});  // the last point is left out
  window()->context()->flipLines(pixels, graphicsSystem().getColorAtIndex(color).getARGBValue(),
                                 flippedDashesOf(lineType));
}

void KlScreenCanvas::flipRectDv(const RectDv& rect, std::int32_t color, std::uint8_t lineType) {
  if (!window()) return;
  // inWindow wants the edges behind the last pixels, while x2 and y2 are the last pixels
  // themselves.
  window()->context()->flipRectangle(inWindow(rect.x1, rect.y1, rect.x2 + 1, rect.y2 + 1),
                                     graphicsSystem().getColorAtIndex(color).getARGBValue(),
                                     flippedDashesOf(lineType));
}

void KlScreenCanvas::updateWindow() {
  if (platform::Window* const shown = window()) shown->update();
}

// Empties the canvas: the size becomes 0 and the origin stays.
void KlScreenCanvas::endDocument() { setDeviceRect({-1, -1, 0, 0}); }

}  // namespace canvas
