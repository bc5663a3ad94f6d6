#pragma once

#include "engine/raster/areas/area_object.h"
#include "vocabulary/nine_point.h"

namespace engine {

// A label that a grid, a line or a link draws at a point of its own choice. Without data of its own
// it shows those of its owner, if that is a DataCarrier.
class YcFreeAnnotation : public YcAreaObject {
  KL_CLASS(1612, 1612, 56, 27)

 public:
  using YcAreaObject::YcAreaObject;

  PointWd point;
  NinePoint anchor = NinePoint::topLeft;  // the point of its box that lies there
  // The box is pushed inside of those that are 0 or more; right and bottom win.
  static constexpr int32_t noLimit = -1;
  Sides<int32_t> limits{noLimit, noLimit, noLimit, noLimit};
  bool turned = false;  // by a quarter, to be read from the bottom up

  const DataRecord& getDC() const override;
  YcDataContainer* getDCAtIndex(int index) const override;

  RectWd getBoundingBox() const override;  // in the size that its data need
  YcBand* getRow() const override { return nullptr; }
  YcBand* getColumn() const override { return nullptr; }

  void drawItself(YcView& view) override { drawWithHilite(view, nullptr); }
  void drawWithHilite(YcView& view, YcHilite* hilite);  // null: its own

  void fields(Fields& fields) override;

 private:
  RectWd getAnchoredBox() const;
  RectWd turnBox(const RectWd& box) const;
  RectWd clampBox(RectWd box) const;
  DataRecord* ownersData() const;
};

}  // namespace engine
