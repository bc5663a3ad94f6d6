#pragma once

#include <algorithm>
#include <array>
#include <span>

#include "engine/core/geometry.h"

// The ways of links that join the ports of two bars without bands of their own.
namespace engine {

class YcPort;

// A few points; none for a link of which nothing is to be seen.
class Route {
 public:
  void add(PointWd point) { points_.at(size_++) = point; }
  std::span<const PointWd> points() const { return {points_.data(), size_}; }
  bool empty() const { return size_ == 0; }
  bool operator==(const Route&) const = default;

 private:
  std::array<PointWd, 6> points_{};
  uint8_t size_ = 0;
};

// What both ways start from. The stub of each port reaches `stubLength` beyond its symbol.
struct Connection {
  const YcPort& start;
  const YcPort& end;
  int32_t stubLength;
};

// From stub to stub in a straight line.
Route directRoute(const Connection& connection);

// At right angles, through one horizontal corridor: at the height of the start if no third node is
// in the way there, else at that of the end, else along the edge of the start's row.
Route corridorRoute(const Connection& connection);
// The same with the corridor always at the height of the start: no other node is asked.
Route shortRoute(const Connection& connection);

}  // namespace engine
