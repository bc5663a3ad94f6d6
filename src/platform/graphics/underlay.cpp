#include "platform/graphics/underlay.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {
namespace {

constexpr Argb paper = 0xFFFFFFFF;

bool touch(const RectF& a, const RectF& b) {
  return a.x <= b.right() && b.x <= a.right() && a.y <= b.bottom() && b.y <= a.bottom();
}

// Edges are rounded, and bars have frames.
bool coversMost(const RectF& below, const RectF& area) {
  constexpr double most = 0.9;
  const double width = std::min(below.right(), area.right()) - std::max(below.x, area.x);
  const double height = std::min(below.bottom(), area.bottom()) - std::max(below.y, area.y);
  return width >= most * area.width && height >= most * area.height;
}

Argb mixed(Argb color, Argb below) {
  const int alpha = alphaOf(color);
  const auto part = [alpha](int upper, int lower) {
    return (upper * alpha + lower * (255 - alpha)) / 255;
  };
  return argb(255, part(redOf(color), redOf(below)), part(greenOf(color), greenOf(below)),
              part(blueOf(color), blueOf(below)));
}

}  // namespace

void Underlay::add(Shape shape) {
  constexpr std::size_t most = 64;
  if (shapes_.size() == most) shapes_.pop_front();
  shapes_.push_back(std::move(shape));
}

void Underlay::addArea(const RectF& box, Argb color) { add({box, color}); }

void Underlay::addMark(const RectF& box, Draw draw) { add({box, 0, std::move(draw)}); }

void Underlay::cover(const RectF& box, Argb color, const std::function<void(Argb)>& fill,
                     const std::function<void(const Draw&)>& drawInArea) {
  const auto below = std::find_if(shapes_.rbegin(), shapes_.rend(), [&box](const Shape& shape) {
    return !shape.draw && coversMost(shape.box, box);
  });
  std::vector<Shape> hidden;
  for (auto shape = below.base(); shape != shapes_.end(); ++shape) {
    if (shape->draw && touch(shape->box, box)) hidden.push_back(*shape);
  }
  const Argb shown = mixed(color, below == shapes_.rend() ? paper : below->color);
  fill(shown);
  addArea(box, shown);
  if (hidden.empty()) return;
  drawInArea([&hidden] {
    for (const Shape& shape : hidden) shape.draw();
  });
  for (Shape& shape : hidden) add(std::move(shape));
}

}  // namespace platform
