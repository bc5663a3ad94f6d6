/*
 * Carries out drawing commands in logical coordinates on a Graphics. Selections and mapping only
 * change the current state; each drawing call sets the transform from the mapping first, so a
 * change counts from the next call on. Shapes gather in one path, which finishShape() draws and
 * empties at once, unless a path is being recorded: then it grows until drawPath() or clipToPath()
 * takes it. Counts that come from the file are checked against limits on the way.
 */
#include "platform/graphics/metafile/gdi_player.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "platform/graphics/metafile/gdi_values.h"
#include "platform/graphics/metafile/record_loop.h"
#include "platform/graphics/metafile/symbol_font.h"

namespace platform {
namespace {

// The mask leaves two bits for the cap, so the index is 0 to 3 and fits the table: a style of
// 0x100 gives 1, a square cap. Both ends get the same one.
Pen toPen(const GdiPen& pen) {
  constexpr Cap caps[] = {Cap::round, Cap::square, Cap::flat, Cap::flat};
  const Cap cap = caps[(pen.style & GdiPen::capMask) >> GdiPen::capShift];
  return {.color = pen.color,
          .width = pen.width,
          .startCap = cap,
          .endCap = cap,
          .dashes = dashesOf(pen.style & GdiPen::dashMask)};
}

bool isVisible(const GdiPen& pen) { return (pen.style & GdiPen::dashMask) != GdiPen::invisible; }

// Only a plain colour of value 0 is invisible. A brush that holds no plain colour counts as
// visible.
bool isVisible(const Brush& brush) {
  const Argb* const color = std::get_if<Argb>(&brush);
  return !color || *color != 0;
}

// The empty path needs its own answer, as minmax must have at least one point.
RectF boundsOf(const Path& path) {
  if (path.empty()) return {};
  const auto [left, right] = std::ranges::minmax(path.points(), {}, &PointF::x);
  const auto [top, bottom] = std::ranges::minmax(path.points(), {}, &PointF::y);
  return {left.x, top.y, right.x - left.x, bottom.y - top.y};
}

// Weighting each distance with the other side of the box treats the ellipse as a circle. In a box
// of 200 by 100, a point 100 to the right of the center and 50 below it gives atan2(10000, 10000),
// which is 45 degrees.
void addArc(Path& path, const RectF& box, PointF from, PointF to) {
  const PointF center{box.x + box.width / 2, box.y + box.height / 2};
  const auto angle = [&](PointF point) {
    return std::atan2((point.y - center.y) * box.width, (point.x - center.x) * box.height) * 180 /
           std::numbers::pi;
  };
  const double start = angle(from);
  double sweep = angle(to) - start;
  // Angles grow with the clock, since y points down, so an arc against the clock needs a negative
  // sweep: from 0 to 90 degrees it is 90 - 360 = -270. Equal directions give -360, the whole
  // ellipse.
  if (sweep >= 0) sweep -= 360;
  path.addArc(box, start, sweep);
}

// `corner` is the size of the whole ellipse of which each corner shows a quarter: 20 by 20 rounds
// with a radius of 10. It is limited to the box, so that the arcs stay within it. They go round
// the box in order, and drawBox() closes the figure.
void addRoundRectangle(Path& path, const RectF& box, PointF corner) {
  const double w = std::min(corner.x, box.width);
  const double h = std::min(corner.y, box.height);
  path.addArc({box.x, box.y, w, h}, 180, 90);
  path.addArc({box.right() - w, box.y, w, h}, 270, 90);
  path.addArc({box.right() - w, box.bottom() - h, w, h}, 0, 90);
  path.addArc({box.x, box.bottom() - h, w, h}, 90, 90);
}

// Scales the colours along with the alpha, as they are multiplied by it. With an alpha of 128,
// opaque white goes from 255 to 128 in all four channels.
Bitmap faded(const Bitmap& image, int alpha) {
  Bitmap result(image.width(), image.height());
  for (int y = 0; y < image.height(); ++y) {
    std::transform(image.row(y), image.row(y) + image.width(), result.row(y),
                   [alpha](std::uint32_t pixel) {
                     return argb(alphaOf(pixel) * alpha / 255, redOf(pixel) * alpha / 255,
                                 greenOf(pixel) * alpha / 255, blueOf(pixel) * alpha / 255);
                   });
  }
  return result;
}

}  // namespace

Matrix GdiMapping::matrix() const {
  // An extent of 0 counts as a factor of 1 instead of a division by zero.
  double x = windowExtent.x == 0 ? 1 : viewportExtent.x / windowExtent.x;
  double y = windowExtent.y == 0 ? 1 : viewportExtent.y / windowExtent.y;
  // The smaller factor serves both axes, and each keeps its sign, so that a mirrored axis stays
  // mirrored: 2 and -3 become 2 and -2.
  if (mode == isotropic) {
    const double scale = std::min(std::abs(x), std::abs(y));
    x = std::copysign(scale, x);
    y = std::copysign(scale, y);
  }
  // Works on a point from right to left: world, window origin, scale, viewport origin. With
  // origins of 0, a window extent of 100 and a viewport extent of 200, x = 10 leads to 20.
  return Matrix::translation(viewportOrigin.x, viewportOrigin.y) * Matrix::scaling(x, y) *
         Matrix::translation(-windowOrigin.x, -windowOrigin.y) * world;
}

// useMapping() replaces the transform of `graphics`, so the one found here is made part of
// `toTarget_`. The clip found here is what resetClip() goes back to. Only a reference is kept, so
// `graphics` must outlive the player.
GdiPlayer::GdiPlayer(Graphics& graphics, const Matrix& toTarget, const RectF& target)
    : graphics_(graphics),
      saved_(graphics),
      toTarget_(graphics.transform() * toTarget),
      area_(graphics.transform().map(target)),
      wholeClip_(graphics.clip()) {}

void GdiPlayer::useMapping() { graphics_.setTransform(toTarget_ * state_.mapping.matrix()); }

// The new reach is the box around the old one and `box`. Before the first call there is none, so
// that no empty box at the origin is counted in.
void GdiPlayer::noteReach(const RectF& box) {
  Path both;
  both.addRectangle(box);
  if (reach_) both.addRectangle(*reach_);
  reach_ = boundsOf(both);
}

void GdiPlayer::save() {
  // Must be noted before the copy, so that the saved entry knows which state of the Graphics
  // belongs to it.
  state_.graphicsState = graphics_.save();
  states_.push_back(state_);
  refuseAbove(deepestState, states_.size());
}

void GdiPlayer::restore(int which) {
  const int count = static_cast<int>(states_.size());
  // With three saved states, -1 leads to index 2, the newest, and 1 to index 0, the oldest.
  // Numbers without a state, 0 among them, change nothing.
  const int index = which < 0 ? count + which : which - 1;
  if (index < 0 || index >= count) return;
  state_ = std::move(states_[static_cast<std::size_t>(index)]);
  // Drops the restored state and all that were saved after it. It has to be moved out before.
  states_.resize(static_cast<std::size_t>(index));
  graphics_.restore(state_.graphicsState);
}

void GdiPlayer::clipTo(const RectF& rect, Combine how) {
  useMapping();
  graphics_.clipTo(rect, how);
}

void GdiPlayer::resetClip() {
  graphics_.setClip(wholeClip_);
  // Else blendImage() would still fill a path that no longer clips.
  state_.clipPath = nullptr;
}

void GdiPlayer::define(std::uint32_t number, GdiObject object) {
  objects_[number] = std::move(object);
  // Counted after the assignment, so that a new object under a used number doesn't count twice.
  refuseAbove(mostObjects, objects_.size());
}

void GdiPlayer::select(std::uint32_t number) {
  if (const auto found = objects_.find(number); found != objects_.end()) select(found->second);
}

// Copies the object into the state, so define() or forget() for its number later leaves the
// selection as it is. An empty object changes nothing.
void GdiPlayer::select(const GdiObject& object) {
  if (const auto* pen = std::get_if<GdiPen>(&object)) state_.pen = *pen;
  if (const auto* brush = std::get_if<Brush>(&object)) state_.brush = *brush;
  if (const auto* font = std::get_if<GdiFont>(&object)) state_.font = *font;
}

void GdiPlayer::moveTo(PointF to) {
  state_.position = to;
  // Outside a recorded path nothing has to start here: drawLines() and drawCurves() take the
  // position from the state.
  if (recording_) path_.startFigure();
}

void GdiPlayer::drawLines(std::span<const PointF> points, bool onwards) {
  if (points.empty()) return;
  if (onwards) {
    // Uses the old position, so this must come before the position moves to the last point. From
    // (0, 0), the points (5, 0) and (5, 5) make two lines and leave the position at (5, 5).
    path_.addLine(state_.position, points.front());
    state_.position = points.back();
  } else {
    path_.startFigure();
  }
  path_.addLines(points);
  finishShape(false);
}

void GdiPlayer::drawCurves(std::span<const PointF> points, bool onwards) {
  if (points.empty()) return;
  if (onwards) {
    // The position becomes the first point of the list, so three given points are passed on as
    // four.
    std::vector<PointF> all{state_.position};
    all.insert(all.end(), points.begin(), points.end());
    state_.position = points.back();
    path_.addCurves(all);
  } else {
    path_.startFigure();
    path_.addCurves(points);
  }
  finishShape(false);
}

// All polygons enter the path before it is drawn, so they are filled as one shape and not one over
// the other.
void GdiPlayer::drawPolygons(std::span<const std::vector<PointF>> polygons) {
  for (const std::vector<PointF>& polygon : polygons) path_.addPolygon(polygon);
  finishShape(true);
}

void GdiPlayer::drawBox(GdiBox shape, const RectF& box, PointF from, PointF to) {
  path_.startFigure();
  if (shape == GdiBox::ellipse) {
    path_.addEllipse(box);
  } else if (shape == GdiBox::rectangle) {
    path_.addRectangle(box);
  } else if (shape == GdiBox::roundRectangle) {
    addRoundRectangle(path_, box, from);
  } else {
    addArc(path_, box, from, to);
  }
  // The way to the center and the closing line make the two straight sides of a pie. A chord is
  // only closed, from the end of its arc to the start. An arc stays open and isn't filled.
  if (shape == GdiBox::pie) {
    const PointF center{box.x + box.width / 2, box.y + box.height / 2};
    path_.addLines({&center, 1});
  }
  if (shape != GdiBox::arc) path_.closeFigure();
  finishShape(shape != GdiBox::arc);
}

void GdiPlayer::finishShape(bool filled) {
  // Checked while recording too, since the path then grows over many calls.
  refuseAbove(longestShape, path_.points().size());
  if (!recording_) drawPath(filled, true);
}

void GdiPlayer::beginPath() {
  path_.clear();
  recording_ = true;
}

// Also ends each shape that isn't recorded. The check comes before any drawing, the outline after
// the filling so that it lies on top. The path is emptied even if pen and brush are invisible, or
// the next shape would contain this one.
void GdiPlayer::drawPath(bool filled, bool outlined) {
  useMapping();
  refuseTangle(path_, outlined ? state_.pen.width : 0, graphics_.transform(), area_);
  if (filled && isVisible(state_.brush)) graphics_.fillPath(state_.brush, path_);
  if (outlined && isVisible(state_.pen)) graphics_.drawPath(toPen(state_.pen), path_);
  if (!path_.empty()) noteReach(boundsOf(path_));
  path_.clear();
}

// Clips of a Graphics are made of rectangles. The path itself is kept for what fills all of it.
void GdiPlayer::clipToPath() {
  // Needs the path as it is, so it comes before the exchange that empties it.
  clipTo(boundsOf(path_), Combine::intersect);
  state_.clipPath = std::make_shared<Path>(std::exchange(path_, {}));
}

// Lays the text out at its size on the target, then places it with a transform that only moves and
// turns. Widths on the target are divided by `scaleX` where they go back into logical coordinates.
void GdiPlayer::drawText(std::u16string text, PointF at, std::vector<double> advances,
                         const RectF* clip, bool rightToLeft) {
  enum Align { updatePosition = 1, right = 2, center = 6, bottom = 8, baseline = 24 };
  refuseAbove(longestShape, text.size());
  const GdiFont& wanted = state_.font;
  const int align = state_.text.align;
  if ((align & updatePosition) != 0) at = state_.position;

  // Texts are never mirrored, whatever the mapping: it only gives their place, size and direction.
  useMapping();
  const SavedState saved(graphics_);
  // The box is logical, so it has to be set before the transform changes to that of the text.
  if (clip != nullptr) graphics_.clipTo(*clip);
  const Matrix mapping = graphics_.transform();
  const PointF place = mapping.map(at);
  // The lengths of the mapped unit vectors, which turning and mirroring don't change: with xx = 0
  // and yx = 2, a quarter turn at double size, `scaleX` is 2.
  const double scaleX = std::hypot(mapping.xx, mapping.yx);
  const double scaleY = std::hypot(mapping.xy, mapping.yy);
  // The angle of the font runs against the clock, that of the transform with it, hence the minus.
  const double turn = std::atan2(mapping.yx, mapping.xx) * 180 / std::numbers::pi - wanted.angle;
  const bool symbols = isSymbolFont(wanted.family);
  if (symbols) std::ranges::transform(text, text.begin(), fromSymbolFont);
  Font font = Font::make(symbols ? u"Times New Roman" : wanted.family,
                         std::abs(wanted.height) * scaleY, wanted.style);
  // A positive height is that of the line. If a font of size 20 has lines of 23, its size becomes
  // 20 * 20 / 23, about 17.4.
  if (wanted.height > 0) font.size *= font.size / (font.ascent() + font.descent());
  TextLayout layout(text, font, {}, fromLeft(rightToLeft));
  // Nothing to show, and the divisions by `scaleX` below need it not to be 0.
  if (layout.bounds().width <= 0 || scaleX == 0) return;
  // Advances count only if there is one for each unit and their sum is positive; else the widths
  // of the font stay.
  if (advances.size() == text.size() && std::reduce(advances.begin(), advances.end()) > 0) {
    for (double& advance : advances) advance *= scaleX;
    layout.setAdvances(advances);
  }

  const double width = layout.bounds().width;
  // `center` contains the bit of `right`, so it is compared as a whole and first: 6 gives 0.5, 2
  // gives 1. `baseline` contains `bottom` in the same way.
  const double before = (align & center) == center ? 0.5 : (align & right) != 0 ? 1 : 0;
  const double height = font.ascent() + font.descent();
  const double above = (align & baseline) == baseline ? font.ascent()
                       : (align & bottom) != 0        ? height
                                                      : 0;
  // From right to left: brings the point of alignment to the origin, turns around it, and moves it
  // to its place. There is no scaling, as the font has its final size.
  graphics_.setTransform(Matrix::translation(place.x, place.y) * Matrix::rotation(turn) *
                         Matrix::translation(-before * width, -above));
  if (state_.text.opaque) {
    graphics_.fillRectangle(state_.text.background, {0, 0, width, height});
  }
  graphics_.drawText(layout, state_.text.color);
  if ((align & updatePosition) != 0) state_.position.x += width / scaleX;
  noteReach(
      {at.x - before * width / scaleX, at.y - above / scaleX, width / scaleX, height / scaleX});
}

void GdiPlayer::drawImage(const Bitmap& image, const RectF& target, const RectF& source,
                          RasterOperation operation) {
  // The operations aren't computed pixel by pixel. The colour that would leave what is there
  // becomes transparent, and the other pixels replace it.
  ImageOptions options;
  if (operation == RasterOperation::keepDark) options.transparent = 0xFFFFFFFF;
  if (operation == RasterOperation::keepBright || operation == RasterOperation::invert) {
    options.transparent = 0xFF000000;
  }
  useMapping();
  graphics_.drawImage(image, target, source, options);
  noteReach(target);
}

void GdiPlayer::blendImage(const Bitmap& image, const RectF& target, const RectF& source,
                           int alpha) {
  useMapping();
  // An image of a single pixel is a plain colour, and is filled as one below.
  if (image.size() != Size{1, 1}) {
    graphics_.drawImage(faded(image, alpha), target, source);
    return;
  }
  const Brush color = faded(image, alpha).pixel(0, 0);
  if (state_.clipPath) {  // the colour is meant to fill the path
    graphics_.fillPath(color, *state_.clipPath);
  } else {
    graphics_.fillRectangle(color, target);
  }
}

void GdiPlayer::fillRectangle(const RectF& rect, const Brush& brush) {
  useMapping();
  if (isVisible(brush)) graphics_.fillRectangle(brush, rect);
  noteReach(rect);
}

// Operations other than these three draw nothing.
void GdiPlayer::fillRectangle(const RectF& rect, RasterOperation operation) {
  if (operation == RasterOperation::brush) fillRectangle(rect, state_.brush);
  if (operation == RasterOperation::black) fillRectangle(rect, Argb{0xFF000000});
  if (operation == RasterOperation::white) fillRectangle(rect, Argb{0xFFFFFFFF});
}

}  // namespace platform
