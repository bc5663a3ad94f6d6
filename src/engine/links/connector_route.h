#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/core/geometry.h"

// The ways of links that join the ports of two bars without bands of their own.
namespace engine {

class YcBand;
class YcPort;

// A few points; none for a link of which nothing is to be seen.
class Route {
 public:
  void add(PointWd point) { points_.at(size_++) = point; }
  std::span<const PointWd> points() const { return {points_.data(), size_}; }
  bool empty() const { return size_ == 0; }
  bool operator==(const Route&) const = default;
  Route movedBy(PointWd distance) const;

  // Where it begins and stops to pass the rows between its own, by LinkEnd.
  std::array<PointWd, 2> passage{};

 private:
  std::array<PointWd, 10> points_{};
  uint8_t size_ = 0;
};

// Two ports, and the stubs with which a link leaves them.
struct Connection {
  struct End {
    const YcPort* port;
    PointWd point;
    PointWd stub;  // its end, beyond the port's symbol
    YcBand* row;   // null for a freely placed node
    bool rowHidden;
  };
  End start;
  End end;
};

// Nothing when one of the two lies nowhere. The stubs reach `stubLength` beyond the symbols.
std::optional<Connection> connect(const YcPort& start, const YcPort& end, int32_t stubLength);

// From stub to stub in a straight line.
Route directRoute(Connection connection);

// At right angles, through one horizontal corridor: at the height of the start if no third node is
// in the way there, else at that of the end, else along the edge of the start's row. Where it would
// strike the names of bars in the rows that it passes, it passes them beside those.
Route corridorRoute(Connection connection);
// Holds that route wherever its corridor lies, but not where names lead it aside. It asks no other
// node. Nothing without a route.
std::optional<RectWd> corridorReach(Connection connection);

// The height at which links run along the upper or lower edge of a row, clear of its nodes.
int32_t corridorAtEdge(const YcBand& row, Side edge);

}  // namespace engine
