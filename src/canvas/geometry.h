#pragma once

#include <cstdint>
#include <initializer_list>

#include "vocabulary/drawing.h"
#include "vocabulary/result.h"

namespace canvas {

using vocabulary::Color;
using vocabulary::FillPattern;
using vocabulary::LineType;
using vocabulary::Result;

// World units are 1/100 mm. Device units are what a canvas draws in: pixels, printer dots, or again
// 1/100 mm for some files. The compiler keeps the two apart.
struct World;
struct Device;

template <class Unit>
struct Point {
  std::int32_t x = 0;
  std::int32_t y = 0;
  bool operator==(const Point&) const = default;
};

template <class Unit>
struct Size {
  std::int32_t width = 0;
  std::int32_t height = 0;
  bool operator==(const Size&) const = default;
};

// Two corners; both belong to the rectangle.
template <class Unit>
struct Rect {
  std::int32_t x1 = 0;
  std::int32_t y1 = 0;
  std::int32_t x2 = 0;
  std::int32_t y2 = 0;
  bool operator==(const Rect&) const = default;
};

using PointWd = Point<World>;
using PointDv = Point<Device>;
using SizeWd = Size<World>;
using SizeDv = Size<Device>;
using RectWd = Rect<World>;
using RectDv = Rect<Device>;

// A part of the device by its size: the columns x to x + width - 1, the rows y to y + height - 1.
struct AreaDv {
  std::int32_t x = 0;
  std::int32_t y = 0;
  std::int32_t width = 0;
  std::int32_t height = 0;

  std::int32_t right() const { return x + width; }
  std::int32_t bottom() const { return y + height; }
  bool operator==(const AreaDv&) const = default;
};

// One number for each axis: a zoom, a scale.
struct Factors {
  double x = 1.0;
  double y = 1.0;
  bool operator==(const Factors&) const = default;
};

// By the codes that callers use.
enum class Side : std::int8_t { left = -3, top = 1, right = -2, bottom = 2 };

// Any unknown code stands for the bottom.
constexpr Side sideOf(int code) {
  for (const Side side : {Side::left, Side::top, Side::right}) {
    if (code == static_cast<int>(side)) return side;
  }
  return Side::bottom;
}

// One value for each side.
template <class T>
struct Sides {
  T left{};
  T top{};
  T right{};
  T bottom{};

  constexpr T& operator[](Side side) {
    return side == Side::left    ? left
           : side == Side::top   ? top
           : side == Side::right ? right
                                 : bottom;
  }
  constexpr const T& operator[](Side side) const { return const_cast<Sides&>(*this)[side]; }
  bool operator==(const Sides&) const = default;
};

constexpr Side allSides[] = {Side::left, Side::top, Side::right, Side::bottom};

}  // namespace canvas
