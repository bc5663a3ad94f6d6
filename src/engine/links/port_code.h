#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <utility>

#include "engine/core/geometry.h"
#include "engine/links/link_end.h"

namespace engine {

// The way that a line runs or an arrow points, clockwise. Also what KlPortSymbol calls orientation.
enum class Direction : uint8_t { none, up, right, down, left };

// By that many quarters clockwise.
constexpr Direction turned(Direction direction, int quarters) {
  if (direction == Direction::none) return direction;
  return Direction((int(direction) - 1 + quarters % 4 + 4) % 4 + 1);
}
constexpr Direction opposite(Direction direction) { return turned(direction, 2); }

// Where a link meets a node: a side of its box, and an offset from the middle of that side in
// percent of half its length (−100 is its top or left end). A link type may add a tolerance, by
// which the offset can differ.
class PortCode {
 public:
  static constexpr int maxOffset = 100;

  constexpr PortCode() = default;  // names no side
  constexpr explicit PortCode(Side side, int offset = 0, int tolerance = 0)
      : packed_(bitOf(side) | uint8_t(offset) << 8 | uint8_t(tolerance) << 16) {}

  // One byte each for the side (as a bit), the offset and the tolerance: the form of files.
  static constexpr PortCode fromPacked(uint32_t packed) {
    PortCode code;
    code.packed_ = packed;
    return code;
  }
  constexpr uint32_t packed() const { return packed_; }

  // ±(10000 × tolerance + 10 × |offset| + side), with the sides counted clockwise from the top and
  // the sign of the offset: the form of callers. Nothing for a number that names no port.
  static std::optional<PortCode> fromDecimal(int32_t decimal);
  int32_t decimal() const;
  // What files before 11 December 1998 hold for a link or link type, and for a port. A number that
  // names no port stays what it is.
  static PortCode fromOldLinkCode(int32_t stored);
  static PortCode fromOldPortCode(int16_t stored);

  constexpr Side side() const {
    for (const Side side : {Side::top, Side::right, Side::bottom}) {
      if (packed_ & bitOf(side)) return side;
    }
    return Side::left;
  }
  constexpr int offset() const { return int8_t(packed_ >> 8); }
  constexpr int tolerance() const { return int8_t(packed_ >> 16); }
  constexpr PortCode withoutTolerance() const { return fromPacked(packed_ & 0xFFFF); }

  constexpr bool isTopOrBottom() const { return side() == Side::top || side() == Side::bottom; }
  // A link leaves the left and the right side in a row, the other two in a column.
  constexpr Axis bandAxis() const { return isTopOrBottom() ? Axis::column : Axis::row; }
  // Away from the node: as a direction, and as the sign of the coordinate that changes.
  constexpr Direction outward() const {
    return Sides<Direction>{Direction::left, Direction::up, Direction::right,
                            Direction::down}[side()];
  }
  constexpr int outwardSign() const { return side() == Side::left || side() == Side::top ? -1 : 1; }

  // The port is this one, or within its tolerance.
  bool accepts(PortCode port) const;
  // The first and the last port that it accepts.
  std::pair<PortCode, PortCode> range() const;

  auto operator<=>(const PortCode&) const = default;

 private:
  static constexpr uint32_t bitOf(Side side) { return Sides<uint32_t>{8, 1, 2, 4}[side]; }

  uint32_t packed_ = 0;
};

}  // namespace engine
