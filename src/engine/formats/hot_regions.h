#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/core/geometry.h"

namespace engine {

// What a click means at each place of an object. Its margins and the quarters between them make a
// grid of 6 × 6 regions, numbered row by row from 1 to 36; each has a code of the owner's choice.
class YcActivationSchema {
 public:
  static constexpr int regionCount = 36;
  using Codes = std::array<int16_t, regionCount>;

  YcActivationSchema();  // each region answers its own number
  explicit YcActivationSchema(const Codes& codes) : codes_(codes) {}

  // Error badIndex for a region that does not exist.
  void setEntry(int region, int16_t code);
  int getEntry(int region) const;

  // The code at a point, counted from the outer top left corner; nothing outside. A point on a
  // boundary belongs to the region before it.
  std::optional<int> identifyRegion(PointWd point, SizeWd middle,
                                    const Sides<int32_t>& margins) const;

 private:
  Codes codes_;
};

}  // namespace engine
