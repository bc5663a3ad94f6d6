/*
 * Converts between world and device coordinates and keeps what this depends on: origin, zoom,
 * scale, size and offset for each axis, and the borders and page margins around the drawing area.
 * Changes of zoom and of most border settings end in recomputeExtentWd, which derives the visible
 * part of the world from the device size. Changes of the area call saveGeometry first, so that
 * finishGeometryChange can compare old and new. Margins are remembered during a drawing pass,
 * which beginDrawing opens and setGraphics supplies with a surface.
 */
#include "canvas/canvas.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "canvas/graphics_system.h"
#include "canvas/print/printer_properties.h"
#include "platform/graphics/graphics.h"
#include "platform/ui/system_settings.h"

namespace canvas {

using foundation::truncToInt32;

KlCanvas::KlCanvas(foundation::KlSystem* system, std::int32_t outputType)
    : system_(system),
      graphicsSystem_(KlTGISystem::of(system)),
      flags_(isotropicZoom | enhancedDrawing | drawsFrame | stored1168) {
  // outputType_ still has its default, printerOutput, so setOutputType first takes back the flags
  // of a printer and then sets those of the real type.
  setOutputType(outputType);
}

KlCanvas::~KlCanvas() noexcept = default;

// Output type

void KlCanvas::setOutputType(std::int32_t type) {
  const auto isSimpleMetafile = [](std::int32_t code) {
    return code == placeableWmfOutput || code == clipboardOutput || code == wmfOutput;
  };
  // First the flags that the old type brought are taken back, then the new type sets its own. The
  // other order would wipe out flags that both types share.
  if (outputType_ == printerOutput || isBitmapOutput(outputType_)) set(hasMargins, false);
  if (isSimpleMetafile(outputType_)) set(enhancedDrawing, true);

  // This has to precede the bitmap case below, which reads usesPageMode to decide on margins. The
  // flag is not cleared here again.
  if (type & pageMode) set(usesPageMode, true);
  outputType_ = type;

  if (type == printerOutput) set(hasMargins, true);
  if (isBitmapOutput(type)) set(hasMargins, has(usesPageMode));
  if (isSimpleMetafile(type)) set(enhancedDrawing, false);
}

void KlCanvas::setPrinterProperties(KlPrinterProperties* properties) {
  properties_ = properties;
  // Without properties the present type is applied once more. hasMargins may stay on then, but
  // getMarginWd answers 0.
  setOutputType(properties ? properties->getOutputType() : outputType_);
}

bool KlCanvas::isMonochrome() const {
  return properties_ && !has(preview) && properties_->isMonochrome();
}

// Between world and device

std::int32_t KlCanvas::getMarginWd(Side side, bool mirrored) const {
  if (!properties_) return 0;
  // Outside of a drawing pass nothing is remembered, so changed properties take effect at once. In
  // a pass -1 marks a side that has not been asked for.
  if (!graphics_) return pageMarginWd(side, mirrored);
  std::int32_t& margin = margins_[side];
  if (margin == -1) margin = pageMarginWd(side, mirrored);
  return margin;
}

std::int32_t KlCanvas::pageMarginWd(Side side, bool mirrored) const {
  return properties_->getCanvasMarginWd(side, mirrored);
}

double KlCanvas::activeMarginWd(Side side) const {
  if (!has(hasMargins)) return 0;
  // Only left and right can change places in a mirrored layout; top and bottom are asked for as
  // they are.
  const bool horizontal = side == Side::left || side == Side::right;
  return getMarginWd(side, horizontal && isRightToLeft());
}

PointDv KlCanvas::wdToDvWithMargins(PointWd point) const {
  // With y upwards, world 0 lies at the lower end, so y counts back from the extent.
  const double y = has(yUpwards) ? double(y_.extent) - point.y : point.y;
  // Margins are measured on paper and do not grow with the zoom. Dividing by it cancels the factor
  // applied in toDv: a margin of 1000 at zoom 0.5 becomes 2000 world units, which are 1000 on
  // paper again.
  const double worldX = point.x + std::ceil(activeMarginWd(Side::left) / x_.zoom);
  const double worldY = y + std::ceil(activeMarginWd(Side::top) / y_.zoom);
  return {toDv(x_, worldX, worldX == 0, Side::left), toDv(y_, worldY, point.y == 0, Side::top)};
}

PointWd KlCanvas::dvToWd(PointDv point) const {
  const auto toWd = [this](const Axis& axis, std::int32_t device, Side side) {
    // Reverses toDv. At a factor of 0.3 and without any offsets, pixel 2 gives ceil(6.67) = 7, the
    // first world unit that toDv puts there; 6 still lands on pixel 1.
    const double world =
        std::ceil((axis.basePixel() - startDv(axis, device == 0, side) + device) / axis.factor()) +
        axis.origin - axis.roundingBase();
    return world - std::trunc(activeMarginWd(side) / axis.zoom + 0.5);
  };
  const double y = toWd(y_, point.y, Side::top);
  return {truncToInt32(toWd(x_, point.x, Side::left)),
          truncToInt32(has(yUpwards) ? y_.extent - y : y)};
}

// The corners are converted one by one and not sorted. With yUpwards, y1 < y2 in the world can
// come out as y1 > y2 on the device.
RectDv KlCanvas::rectWdToDv(const RectWd& rect) const {
  const PointDv first = wdToDv({rect.x1, rect.y1});
  const PointDv second = wdToDv({rect.x2, rect.y2});
  return {first.x, first.y, second.x, second.y};
}

RectWd KlCanvas::rectDvToWd(const RectDv& rect) const {
  const PointWd first = dvToWd({rect.x1, rect.y1});
  const PointWd second = dvToWd({rect.x2, rect.y2});
  return {first.x, first.y, second.x, second.y};
}

// Scrolling and zoom

void KlCanvas::setOrigin(int level, PointWd position) {
  const auto move = [level](Axis& axis, std::int32_t to) {
    // Level -1 is stored at index 0. A level outside of -1 to 4 makes at() throw before anything
    // has changed.
    axis.levels.at(static_cast<std::size_t>(level + 1)) = to;
    // The start value 0.0 makes this a sum of doubles, so six large levels cannot overflow before
    // the result is brought into 32 bits.
    axis.origin = truncToInt32(std::accumulate(axis.levels.begin(), axis.levels.end(), 0.0));
  };
  move(x_, position.x);
  move(y_, position.y);
}

PointWd KlCanvas::getOrigin(int level) const {
  const auto index = static_cast<std::size_t>(level + 1);
  return {x_.levels.at(index), y_.levels.at(index)};
}

RectWd KlCanvas::getRectWd() const {
  const auto end = [](const Axis& axis) { return truncToInt32(double(axis.origin) + axis.extent); };
  return {x_.origin, y_.origin, end(x_), end(y_)};
}

SizeWd KlCanvas::getExtentWd() const {
  const auto extent = [this](const Axis& axis, Side first, Side second) {
    const double margins = activeMarginWd(first) + activeMarginWd(second);
    // The margins are added up first and rounded once, to the nearest unit: 1000 and 1000 at zoom
    // 2 take 1000 from the extent.
    return truncToInt32(axis.extent - std::trunc(margins / axis.zoom + 0.5));
  };
  return {extent(x_, Side::left, Side::right), extent(y_, Side::top, Side::bottom)};
}

// Holds only until the next recomputeExtentWd, which a new zoom or border brings about.
void KlCanvas::setExtentWd(SizeWd extent) {
  x_.extent = extent.width;
  y_.extent = extent.height;
}

SizeDv KlCanvas::innerSize() const {
  // Can fall below 0 when the borders need more than the area has.
  return {x_.size - borderDv(Side::left) - borderDv(Side::right),
          y_.size - borderDv(Side::top) - borderDv(Side::bottom)};
}

void KlCanvas::recomputeExtentWd() {
  const SizeDv size = innerSize();
  // Gives the last world unit that still falls on the device coordinate `size`. For 100 and a
  // factor of 0.5 this is 101 / 0.5 - 1 = 201: toDv puts 201 on 100, but 202 on 101.
  x_.extent = truncToInt32(std::trunc((size.width + 1.0) / x_.factor()) - 1);
  y_.extent = truncToInt32(std::trunc((size.height + 1.0) / y_.factor()) - 1);
}

double KlCanvas::getFinestDistanceWdX() const {
  constexpr double dotInPrint = 2540 / 300.0;
  const double pixel = 1 / x_.factor();
  // 2540 / 300 is about 8.47 hundredths of a millimetre on paper; at zoom 2 this is 4.23 world
  // units. A printer with finer dots still gets this distance.
  return isPrinterCanvas() ? std::max(pixel, dotInPrint / x_.zoom) : pixel;
}

void KlCanvas::setZoom(double zoom) {
  if (zoom == zoom_) return;
  zoom_ = zoom;
  // Without isotropicZoom only the common zoom changes here, and the axes keep their own.
  if (has(isotropicZoom)) x_.zoom = y_.zoom = zoom;
  recomputeExtentWd();
}

void KlCanvas::setZooms(Factors zooms) {
  x_.zoom = zooms.x;
  y_.zoom = zooms.y;
  zoom_ = std::min(zooms.x, zooms.y);
  recomputeExtentWd();
}

void KlCanvas::zoomTo(double zoom) {
  // Written as a negation so that NaN is refused as well.
  if (zoom == zoom_ || !(zoom > 0)) return;
  for (Axis* const axis : {&x_, &y_}) {
    // An axis at the common zoom takes the new value itself, free of rounding, so that later
    // comparisons still find them equal. Others keep their ratio: 2 and 3 with a common zoom of 2
    // become 4 and 6 for 4. zoom_ must stay old until the loop ends.
    axis->zoom = axis->zoom == zoom_ ? zoom : axis->zoom * (zoom / zoom_);
  }
  zoom_ = zoom;
  recomputeExtentWd();
}

bool KlCanvas::fitZoom(bool atMostOne, SizeWd size) {
  constexpr double unlimited = 0;
  const auto fitted = [atMostOne](const Axis& axis, std::int32_t device, std::int32_t world) {
    // A size below 1 stands for the present extent, so this has to be read before the zoom
    // changes.
    if (world < 1) world = axis.extent;
    if (device <= 0 || world <= 0) return unlimited;
    // 500 pixels for 10000 world units at a scale of 0.05 give zoom 1; 250 pixels give 0.5. The
    // common zoom is then 0.5.
    const double zoom = device / double(world) / axis.scale;
    return atMostOne ? std::min(zoom, 1.0) : zoom;
  };
  const SizeDv inner = innerSize();
  const double x = fitted(x_, inner.width, size.width);
  const double y = fitted(y_, inner.height, size.height);
  // unlimited is 0, so a plain minimum would choose the direction that sets no limit.
  const double smaller = x == unlimited ? y : y == unlimited ? x : std::min(x, y);

  const double before = zoom_;
  zoom_ = smaller == unlimited ? 1.0 : smaller;
  x_.zoom = has(isotropicZoom) ? zoom_ : x == unlimited ? 1.0 : x;
  y_.zoom = has(isotropicZoom) ? zoom_ : y == unlimited ? 1.0 : y;
  if (zoom_ == before) return false;
  recomputeExtentWd();
  return true;
}

void KlCanvas::setIsotropicZoom(bool on) {
  if (has(isotropicZoom) == on) return;
  set(isotropicZoom, on);
  // Also when it is switched off, both axes start out from the common zoom.
  x_.zoom = y_.zoom = zoom_;
  recomputeExtentWd();
}

// The drawing area on the device

AreaDv KlCanvas::getRectDv(unsigned parts) const {
  AreaDv area{x_.deviceOrigin + x_.offset, y_.deviceOrigin + y_.offset, x_.size, y_.size};
  if ((parts & withoutBorders) && has(hasBorders)) {
    const SizeDv size = innerSize();
    return {area.x + borderDv(Side::left), area.y + borderDv(Side::top), size.width, size.height};
  }
  if ((parts & withoutMargins) && has(hasMargins)) {
    // Margins are on paper, so the scale alone applies, not the zoom. Right and bottom are rounded
    // up, left and top down: 50.5 pixels take 51 on the right and 50 on the left.
    const int right = truncToInt32(std::ceil(activeMarginWd(Side::right) * x_.scale));
    const int bottom = truncToInt32(std::ceil(activeMarginWd(Side::bottom) * y_.scale));
    const int left = truncToInt32(activeMarginWd(Side::left) * x_.scale);
    const int top = truncToInt32(activeMarginWd(Side::top) * y_.scale);
    return {area.x + left, area.y + top, area.width - left - right, area.height - top - bottom};
  }
  return area;
}

bool KlCanvas::containsPointDv(PointDv point) const {
  const AreaDv inner = getRectDv(withoutBorders);
  // The right and lower ends are excluded, so neighbouring areas do not share a point.
  return point.x >= inner.x && point.x < inner.right() && point.y >= inner.y &&
         point.y < inner.bottom();
}

void KlCanvas::setDeviceSize(SizeDv size) {
  // Works on a copy of the axis, so that old and new can be compared before anything is changed.
  const auto resized = [this](Axis axis, std::int32_t device) {
    const std::int32_t offset = axis.offset;
    if (device >= 0) axis.offset = std::min(offset, device);
    axis.size = device;
    if (device != 0 && isScreenCanvas()) {
      // A limit counts only where it fits behind the offset. Offset 100 and limit 300 give 300 on
      // a device of 500, but on one of 350 the remaining 250.
      const bool limitFits = device < 0 || offset + axis.sizeLimit <= device;
      axis.size = axis.sizeLimit != 0 && limitFits ? axis.sizeLimit : std::max(device - offset, 0);
    }
    return axis;
  };
  const auto sameArea = [](const Axis& a, const Axis& b) {
    return a.offset == b.offset && a.size == b.size;
  };
  const Axis x = resized(x_, size.width);
  const Axis y = resized(y_, size.height);
  if (sameArea(x, x_) && sameArea(y, y_)) return;

  // If the geometry is saved already, as by setArea, whoever did so also has to finish the change.
  // Saving again would lose the area from before it.
  const bool alone = !savedGeometry_.saved;
  if (alone) saveGeometry();
  x_ = x;
  y_ = y;
  if (alone) finishGeometryChange();
}

void KlCanvas::setArea(const AreaDv& area) {
  // Has to come first: getRectDv reads the offsets that change below.
  saveGeometry();
  if (area.x != unchanged) x_.offset = area.x;
  if (area.y != unchanged) y_.offset = area.y;
  if (area.width != unchanged) x_.sizeLimit = area.width;
  if (area.height != unchanged) y_.sizeLimit = area.height;
  if (x_.sizeLimit > 0 || y_.sizeLimit > 0) setDeviceRect({-1, -1, -1, -1});
}

void KlCanvas::setDeviceOrigin(PointDv origin) {
  x_.deviceOrigin = origin.x;
  y_.deviceOrigin = origin.y;
}

// The extent keeps its old value until recomputeExtentWd runs.
void KlCanvas::setScale(Factors scale) {
  x_.scale = scale.x;
  y_.scale = scale.y;
}

void KlCanvas::saveGeometry() { savedGeometry_ = {true, getRectDv(withoutBorders), getRectDv()}; }

// Frame lines and borders

template <class T>
void KlCanvas::changeBorder(T& value, const T& newValue, bool changesExtent) {
  if (value == newValue) return;
  saveGeometry();
  value = newValue;
  for (const Side side : allSides) {
    // Border 4, distance 2 and a frame line of 1 make 7. The sum has to fit into 16 bits with a
    // sign.
    int extent = getBorderWidth(side) + frameDistance_[side];
    if (frameLines_.shown[side]) extent += frameLines_.width;
    borderExtent_[side] = static_cast<std::int16_t>(extent);
  }
  // The two setters for border widths pass false and leave the extent as it is.
  if (changesExtent) recomputeExtentWd();
  finishGeometryChange();
}

void KlCanvas::setFrameLines(const FrameLines& lines) { changeBorder(frameLines_, lines, true); }

void KlCanvas::setBorderShown(Side side, std::uint8_t kind) {
  changeBorder(borders_.shown[side], kind, true);
}

void KlCanvas::setBorderWidth(Side side, std::uint16_t width) {
  changeBorder(borders_.width[side], width, false);
}

void KlCanvas::setDefaultBorderWidth(std::uint16_t width) {
  changeBorder(borders_.widthByDefault, width, false);
}

void KlCanvas::setFrameDistance(Side side, std::uint16_t distance) {
  changeBorder(frameDistance_[side], distance, true);
}

std::uint16_t KlCanvas::getBorderWidth(Side side) const {
  if (!borders_.shown[side]) return 0;
  const std::uint16_t width = borders_.width[side];
  // 65535 is taken as the mark for the default and cannot be used as a real width.
  return width == defaultWidth ? borders_.widthByDefault : width;
}

// Background

void KlCanvas::fillBackgroundDv(const AreaDv& area) {
  if (!graphics_) return;
  constexpr int activeBorderColor = 10;
  constexpr int windowColor = 5;
  std::uint32_t color;
  // Index 0 means a colour of the system in windows, but colour 1 on pages, in files and in
  // previews.
  if (backgroundColor_ == 0 && isWindow()) {
    color = platform::systemColor(has(parentCanvas) ? activeBorderColor : windowColor);
  } else {
    color = graphicsSystem_.getColorAtIndex(backgroundColor_ ? backgroundColor_ : 1).getARGBValue();
  }
  graphics_->fillRectangle(
      color, {double(area.x), double(area.y), double(area.width), double(area.height)});
}

void KlCanvas::eraseRectDv(const RectDv& rect, bool fillsBackground) {
  const AreaDv inner = getRectDv(withoutBorders);
  AreaDv area{std::max(rect.x1, inner.x), std::max(rect.y1, inner.y), 0, 0};
  // x2 and y2 belong to the rectangle, hence the 1: from 90 to 120 in an area that ends at 99, 10
  // pixels remain. A rectangle wholly outside gives a size of 0 or less, which is passed on as it
  // is.
  area.width = std::min(rect.x2, inner.right() - 1) - area.x + 1;
  area.height = std::min(rect.y2, inner.bottom() - 1) - area.y + 1;
  if (fillsBackground) fillBackgroundDv(area);
  // Called without a fill as well, so that a derived canvas can note what has to be drawn again.
  areaErased(area);
}

// Drawing passes

bool KlCanvas::isRightToLeft() const { return graphicsSystem_.isRightToLeft(); }

void KlCanvas::setGraphics(platform::Graphics* graphics) {
  if (graphics && isRightToLeft()) {
    // Only x and width matter for mirroring. Each call with a surface mirrors it, so a surface is
    // handed over once for each pass.
    const AreaDv area = mirroredArea();
    graphics->mirror({double(area.x), 0, double(area.width), 0});
  }
  graphics_ = graphics;
}

int KlCanvas::beginDrawing() {
  // Forgets the margins of the last pass, since the properties or the page may have changed.
  margins_ = {-1, -1, -1, -1};
  const bool onScreen = !properties_ && isScreenCanvas();
  set(supportsAlpha, properties_ ? properties_->supportsAlpha() : onScreen);
  set(supportsGradients, properties_ ? properties_->supportsGradients() : onScreen);
  return 0;
}

int KlCanvas::endDrawing() {
  // The bands hold for one pass; a stale value would restrict the next.
  visibleBands = noBands;
  return 0;
}

void KlCanvas::setError(std::int32_t code, const foundation::KlString& message) {
  // A later error replaces an earlier one.
  errorCode_ = code;
  errorMessage_ = message;
}

}  // namespace canvas
