#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/core/geometry.h"
#include "vocabulary/layer.h"

namespace engine {

// The sides at which a piece of a bar ends for good. At the others the bar goes on.
struct ClosedEnds {
  bool left = true;
  bool right = true;
};

// Which part of the whole bar a piece is, in any measure. A triangle keeps one slope over all.
struct BarShare {
  int64_t from = 0;
  int64_t to = 1;
  int64_t whole = 1;  // 0: the piece counts as the whole bar
};

// A closed polygon, and which of its edges get a line.
class Outline {
 public:
  // `lined` is about the edge that leaves this point.
  void add(PointWd point, bool lined = true);
  void close(bool lined);  // about the edge back to the first point

  std::span<const PointWd> points() const { return {points_.data(), size_}; }
  std::span<const bool> edges() const { return {edges_.data(), size_ - 1}; }

 private:
  static constexpr std::size_t mostPoints = 9;

  std::array<PointWd, mostPoints> points_;
  std::array<bool, mostPoints> edges_{};
  std::size_t size_ = 0;
};

// How far a bar of that height reaches beyond its dates at each end.
int32_t reachOf(LayerShape shape, int32_t height);

// Of a triangle or a summary bar.
Outline outlineOf(LayerShape shape, const RectWd& rect, ClosedEnds ends = {}, BarShare share = {});

}  // namespace engine
