/*
 * Keeps a set of pixels as rectangles and leaves the arithmetic to Cairo's regions, converting to
 * them and back in combine. bounds_ is around the whole set, and parts_ exists only when more than
 * one rectangle is needed. Copies of a region share that list, so it is replaced and never changed
 * in place.
 */
#include "platform/graphics/region.h"

#include <cairo.h>

#include <algorithm>
#include <new>

namespace platform {
namespace {

struct Destroy {
  void operator()(cairo_region_t* region) const { cairo_region_destroy(region); }
};
using CairoRegion = std::unique_ptr<cairo_region_t, Destroy>;

// It can fail for no other reason, and would be empty then.
void check(cairo_status_t status) {
  if (status != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
}

CairoRegion toCairo(const Region& region) {
  std::vector<cairo_rectangle_int_t> rectangles;
  for (const Rect& rect : region.rectangles()) {
    rectangles.push_back({rect.x, rect.y, rect.width, rect.height});
  }
  CairoRegion whole(
      cairo_region_create_rectangles(rectangles.data(), static_cast<int>(rectangles.size())));
  // Cairo returns a region in an error state instead of a null pointer, so it has to be asked.
  check(cairo_region_status(whole.get()));
  return whole;
}

Rect boundsOf(const std::vector<Rect>& rectangles) {
  if (rectangles.empty()) return {};
  Rect bounds = rectangles.front();
  for (const Rect& rect : rectangles) {
    // The far edges are taken before x moves, since they depend on it.
    const int right = std::max(bounds.right(), rect.right());
    const int bottom = std::max(bounds.bottom(), rect.bottom());
    bounds.x = std::min(bounds.x, rect.x);
    bounds.width = right - bounds.x;
    bounds.height = bottom - bounds.y;
  }
  return bounds;
}

}  // namespace

void Region::combine(const Rect& rect, Combine how) {
  // Two rectangles meet in one rectangle at most, so this common case needs no Cairo.
  if (how == Combine::intersect && isRectangle()) {
    bounds_ = intersection(bounds_, rect);
  } else {
    combine(Region(rect), how);
  }
}

void Region::combine(const Region& region, Combine how) {
  if (how == Combine::replace) {
    *this = region;
    return;
  }
  // The work is done on copies, so a failure in Cairo leaves this region as it was.
  const CairoRegion result = toCairo(*this);
  const CairoRegion other = toCairo(region);
  if (how == Combine::intersect) check(cairo_region_intersect(result.get(), other.get()));
  if (how == Combine::unite) check(cairo_region_union(result.get(), other.get()));
  if (how == Combine::exclude) check(cairo_region_subtract(result.get(), other.get()));

  std::vector<Rect> parts;
  for (int i = 0; i < cairo_region_num_rectangles(result.get()); ++i) {
    cairo_rectangle_int_t rect;
    cairo_region_get_rectangle(result.get(), i, &rect);
    parts.push_back({rect.x, rect.y, rect.width, rect.height});
  }
  // Must come before the parts are moved away. An empty result gets empty bounds and no list.
  bounds_ = boundsOf(parts);
  parts_ = parts.size() > 1 ? std::make_shared<const std::vector<Rect>>(std::move(parts)) : nullptr;
}

void Region::translate(int dx, int dy) {
  // A region without bounds stays so wherever it is moved.
  if (isRectangle() && bounds_ == everything) return;
  bounds_.x += dx;
  bounds_.y += dy;
  if (isRectangle()) return;
  std::vector<Rect> moved = *parts_;
  for (Rect& rect : moved) {
    rect.x += dx;
    rect.y += dy;
  }
  parts_ = std::make_shared<const std::vector<Rect>>(std::move(moved));
}

bool Region::contains(Point point) const {
  return std::ranges::any_of(rectangles(), [&](const Rect& rect) { return rect.contains(point); });
}

// Compares rectangles rather than bounds, so all empty regions are equal, wherever their bounds
// lie.
bool Region::operator==(const Region& other) const {
  return std::ranges::equal(rectangles(), other.rectangles());
}

}  // namespace platform
