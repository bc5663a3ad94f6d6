#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/graphics/geometry.h"

namespace platform {

// How a new area joins one that is there. The numbers are those of callers and files.
enum class Combine { replace = 0, intersect = 1, unite = 2, exclude = 4 };

// A set of pixels made of rectangles. Starts without bounds; copying one is cheap.
class Region {
 public:
  // "Without bounds" is this rectangle.
  static constexpr Rect everything{-4194304, -4194304, 8388608, 8388608};

  Region() = default;
  explicit Region(const Rect& rect) : bounds_(intersection(rect, everything)) {}

  void combine(const Rect& rect, Combine how);
  void combine(const Region& region, Combine how);
  void translate(int dx, int dy);

  bool empty() const { return bounds_.empty(); }
  bool isRectangle() const { return parts_ == nullptr; }
  const Rect& bounds() const { return bounds_; }
  bool contains(Point point) const;

  // Do not overlap; from top to bottom, and from left to right. Valid until the region changes.
  std::span<const Rect> rectangles() const {
    if (parts_ != nullptr) return *parts_;
    return {&bounds_, empty() ? 0u : 1u};
  }

  bool operator==(const Region& other) const;

 private:
  Rect bounds_ = everything;
  std::shared_ptr<const std::vector<Rect>> parts_;  // none when the region is all of its bounds
};

}  // namespace platform
