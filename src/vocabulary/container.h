#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"
#include "vocabulary/nine_point.h"

namespace vocabulary {

enum class ContainerKind : int32_t { rectangle = 112 };

// What the first two of a container's four values are.
enum class ContainerValues : int32_t {
  rectangle = 112,  // the same as `world`
  offsets = 1068,   // from the reference point, if it is attached to an object
  world = 1069,
};

// Which part of a container's size comes from the object that it shows.
enum class ExtentRule : int32_t {
  ofObject = 0,  // both, of a box or node
  own = 1,
  ownTopLeft = 21,  // the same
  heightOfObject = 23,
  widthOfObject = 24,
  widthByHeight = 1002,  // pictures and symbols keep their proportions
  heightByWidth = 1003,
  sizeOfObject = 1050,  // the same as `ofObject`
};

// The last two leave the repainting to the caller.
enum class Showing : int32_t { off = 0, on = 1, offUnpainted = 1000, onUnpainted = 1001 };

struct ContainerAttr : Names<ContainerAttr, ObjectAttr> {
  static constexpr Get<ContainerKind> kind{1048};
  static constexpr Both<ObjectAttr> object{1026};  // a graphic, a symbol, a box or a node
  static constexpr Both<ExtentRule> extentRule{1001};
  static constexpr Both<NinePoint> origin{1062};
  static constexpr Get<ObjectAttr> referenceObject{1071};
  static constexpr Both<NinePoint> referencePoint{1061};
  static constexpr Both<bool> connectToReference{1724};

  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Both<Showing> showing{25};
  static constexpr Set<Showing> showingUnpainted{1842};
  static constexpr Both<int> priority{60};  // −1000 to 1000
  static constexpr Set<RectAttr> clipTo{22};
  static constexpr Get<Filled<RectAttr>> clipRect{22};
  static constexpr Both<bool> clipToBox{1875};

  static constexpr Both<MarkType> markType{1, 1182};
  static constexpr Both<bool> identifiable{1881};
  static constexpr Both<int> hotRegionMargin{56};
  static constexpr Get<Filled<RectAttr>, Chars> fieldRect{43};
};

// Beside these, red × 1000000 + green × 1000 + blue.
struct TransparentColor {
  static constexpr int32_t ofFirstPixel = 1384;
  static constexpr int32_t none = 1385;
};

struct GraphicAttr : Names<GraphicAttr, ObjectAttr> {
  static constexpr Both<Chars> fileName{30};
  static constexpr Both<Pointer> image{1891};  // a bitmap or a metafile of the platform
  static constexpr Both<int> transparentColor{1383};
  static constexpr Set<int> withdrawn1318{1318};  // always Result::notAvailable
};

}  // namespace vocabulary
