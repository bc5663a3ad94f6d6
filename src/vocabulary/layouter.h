#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/routing.h"

namespace vocabulary {

enum class LayouterKind : int32_t { linkType = 13 };

// For LinkTypeAttr::turnTo, which counts as the sides of a node do.
enum class MainFlow : int32_t { leftToRight = 1, topToBottom = 3 };

struct LayouterAttr : Names<LayouterAttr, ObjectAttr> {
  static constexpr Get<LayouterKind> kind{13};
};

// A port is ±(10000 × tolerance + 10 × |offset| + side). The sides count 1 to 4 clockwise from the
// top; the offset from the middle of the side is −100 to 100, and gives the sign. Walks end with 0.
struct LinkTypeAttr : Names<LinkTypeAttr, LayouterAttr> {
  static constexpr Set<int> addStartPort{5};
  static constexpr Set<int> addEndPort{6};
  static constexpr Set<int> removeStartPort{7};
  static constexpr Set<int> removeEndPort{8};
  static constexpr Get<int> firstStartPort{9};
  static constexpr Get<int> nextStartPort{10};
  static constexpr Get<int> firstEndPort{11};
  static constexpr Get<int> nextEndPort{12};

  static constexpr Both<LinkFlow> flow{45};
  static constexpr Set<MainFlow> turnTo{1162};  // the flow, with the two middle ports that suit it
  static constexpr Both<int> stored14{14};      // −3, −2 or −1
};

}  // namespace vocabulary
