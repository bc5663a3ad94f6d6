#include "platform/graphics/underlay.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

namespace platform {
namespace {

constexpr Argb paper = 0xFFFFFFFF;

bool touch(const RectF& a, const RectF& b) {
  return a.x <= b.right() && b.x <= a.right() && a.y <= b.bottom() && b.y <= a.bottom();
}

RectF commonPart(const RectF& a, const RectF& b) {
  const double left = std::max(a.x, b.x), top = std::max(a.y, b.y);
  return {left, top, std::min(a.right(), b.right()) - left, std::min(a.bottom(), b.bottom()) - top};
}

bool contains(const RectF& outer, const RectF& inner) {
  return outer.x <= inner.x && inner.right() <= outer.right() && outer.y <= inner.y &&
         inner.bottom() <= outer.bottom();
}

// Edges are rounded, and bars have frames.
bool coversMost(const RectF& below, const RectF& area) {
  constexpr double most = 0.9;
  const RectF covered = commonPart(below, area);
  return covered.width >= most * area.width && covered.height >= most * area.height;
}

// The colour that two make together; translucent when both are.
Argb mixed(Argb above, Argb below) {
  const int alpha = alphaOf(above), rest = alphaOf(below) * (255 - alpha) / 255;
  if (alpha + rest == 0) return 0;
  const auto part = [&](int upper, int lower) {
    return (upper * alpha + lower * rest) / (alpha + rest);
  };
  return argb(alpha + rest, part(redOf(above), redOf(below)), part(greenOf(above), greenOf(below)),
              part(blueOf(above), blueOf(below)));
}

std::span<std::uint32_t> pixelsOf(Bitmap& picture) {
  return {picture.row(0), static_cast<std::size_t>(picture.width()) * picture.height()};
}

struct Range {
  int first;
  int last;
};
Range stripesOf(double start, double length) {
  constexpr double width = 256;
  const auto stripeAt = [](double place) { return clampedToInt(std::floor(place / width)); };
  return {stripeAt(start), stripeAt(start + length)};
}

}  // namespace

Argb Underlay::shown(Argb color) const { return mixed(above_, mixed(color, paper)); }

Bitmap Underlay::shown(Bitmap picture) const {
  if (alphaOf(above_) == 0) return picture;
  for (std::uint32_t& pixel : pixelsOf(picture)) {
    const Argb color = straight(pixel);
    pixel = premultiplied((mixed(above_, color | 0xFF000000) & 0xFFFFFF) | (color & 0xFF000000));
  }
  return picture;
}

Bitmap Underlay::onGround(const Bitmap& picture, const RectF& box) const {
  if (picture.format() == Bitmap::Format::rgb) return picture;
  Bitmap result(picture.width(), picture.height(), Bitmap::Format::rgb);
  result.clear(paper);
  const Matrix toPixels = Matrix::between(box, {0, 0, 1.0 * result.width(), 1.0 * result.height()});
  for (const Number number : shapesBelow(box)) {
    const Shape& shape = shapes_[number];
    if (shape.color != 0) result.fill(nearest(toPixels.map(shape.box)), shape.color);
  }
  const std::span<std::uint32_t> pixels = pixelsOf(result);
  std::transform(
      pixels.begin(), pixels.end(), picture.row(0), pixels.begin(),
      [](std::uint32_t ground, std::uint32_t pixel) { return mixed(straight(pixel), ground); });
  return result;
}

Underlay::Number Underlay::add(Shape shape) {
  constexpr int many = 64;
  const auto number = static_cast<Number>(shapes_.size());
  const RectF& box = shape.box;
  const bool wide = box.width > box.height;
  const Range range = wide ? stripesOf(box.y, box.height) : stripesOf(box.x, box.width);
  if (range.last - range.first > many) {
    large_.push_back(number);
  } else {
    Stripes& stripes = wide ? rows_ : columns_;
    for (int stripe = range.first; stripe <= range.last; ++stripe) {
      stripes[stripe].push_back(number);
    }
  }
  shapes_.push_back(std::move(shape));
  return number;
}

void Underlay::addArea(const RectF& box, Argb color, Draw draw) {
  add({box, mixed(color, paper), std::move(draw)});
}

void Underlay::addLine(const RectF& box, Draw draw) { add({box, 0, std::move(draw)}); }

void Underlay::addDetail(const RectF& box, Draw draw) {
  constexpr std::size_t most = 1024;
  const Number number = add({box, 0, std::move(draw)});
  if (details_.size() < most) return details_.push_back(number);
  shapes_[std::exchange(details_[nextDetail_], number)].draw = nullptr;
  nextDetail_ = (nextDetail_ + 1) % most;
}

std::vector<Underlay::Number> Underlay::shapesBelow(const RectF& box) const {
  std::vector<Number> found;
  const auto look = [&](const std::vector<Number>& numbers) {
    std::ranges::copy_if(numbers, std::back_inserter(found), [&](Number number) {
      return shapes_[number].draw && touch(shapes_[number].box, box);
    });
  };
  const auto lookIn = [&](const Stripes& stripes, Range range) {
    for (int stripe = range.first; stripe <= range.last; ++stripe) {
      if (const auto place = stripes.find(stripe); place != stripes.end()) look(place->second);
    }
  };
  look(large_);
  lookIn(rows_, stripesOf(box.y, box.height));
  lookIn(columns_, stripesOf(box.x, box.width));
  std::ranges::sort(found);
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

void Underlay::drawBelow(Argb color, const Draw& draw) {
  const Argb before = std::exchange(above_, mixed(above_, color));
  draw();
  above_ = before;
}

// Else each further area that overlaps the others would double the file.
void Underlay::leaveOutHidden(std::vector<Shape>& shapes, const RectF& area) {
  constexpr std::ptrdiff_t most = 1000;  // so that a sheet over a whole chart takes no square
  const auto latest = shapes.end() - std::min(std::ssize(shapes), most);
  const auto isHidden = [&](const Shape& shape) { return contains(area, shape.box); };
  shapes.erase(std::remove_if(latest, shapes.end(), isHidden), shapes.end());
}

void Underlay::cover(const RectF& box, Argb color, const Fill& fill, const Within& within) {
  constexpr int mostCovers = 6;  // hardly anything is seen through more
  const std::vector<Number> below = shapesBelow(box);
  const auto ground = std::find_if(below.rbegin(), below.rend(), [&](Number number) {
    return shapes_[number].color != 0 && coversMost(shapes_[number].box, box);
  });
  std::vector<Shape> covered;
  for (auto number = ground.base(); number != below.end(); ++number) {
    const Shape& shape = shapes_[*number];
    if (shape.covers == mostCovers) continue;
    const RectF part = commonPart(shape.box, box);
    if (shape.color != 0) leaveOutHidden(covered, part);
    covered.push_back({part, shape.color, shape.draw, shape.covers + 1});
  }
  const Argb opaque = mixed(color, ground == below.rend() ? paper : shapes_[*ground].color);
  fill(opaque);
  addArea(box, opaque, [fill, opaque] { fill(opaque); });
  if (covered.empty()) return;

  within(box, [&] {
    for (const Shape& shape : covered) drawBelow(color, shape.draw);
  });
  for (Shape& shape : covered) {
    if (shape.color != 0) shape.color = mixed(color, shape.color);
    shape.draw = [this, box, color, within, draw = std::move(shape.draw)] {
      within(box, [&] { drawBelow(color, draw); });
    };
    add(std::move(shape));
  }
}

}  // namespace platform
