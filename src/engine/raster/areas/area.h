#pragma once

#include <vector>

#include "engine/raster/areas/band_object.h"
#include "foundation/tables/reference_object.h"

namespace engine {

// Hides some rows or columns of a chart, and shows a strip across the whole raster in their place.
// It is never stored; while it is placed it cannot be deleted.
class YcArea : public KlObject, public KlRObj {
  KL_CLASS(29, 29)

 public:
  explicit YcArea(KlSystem* system);
  ~YcArea() noexcept override;
  ClassId getApiType() const override { return classId; }

  // Over the bands of that axis which lie between two bands, or two coordinates. 0, or
  // Result::areaAlreadyPlaced, or Result::noBand.
  int buildBandObject(YcChart& chart, Axis axis, YcBand* first, YcBand* last);
  int buildBandObject(YcChart& chart, Axis axis, const RectWd& rect);
  // Where it was put last by coordinates; nothing happens when it never was.
  int rebuildBandObject(YcChart& chart);
  YcBandObj* getBandObject() const { return bandObject_.get(); }  // null unless placed
  // Shows its bands again. Of an area that is not placed, forgets the coordinates.
  void reset(YcChart& chart);

  // Without a band of its own the strip is not shown.
  bool hasOwnBand() const { return ownBand_; }
  void setOwnBand(YcChart& chart, bool on);

  // Both reach the strip when it is placed.
  MarkType markType = MarkType::none;
  YcHilite* getHilite() const { return hilite_.get(); }  // null: the chart's for areas
  void setHilite(YcHilite* hilite) { hilite_ = hilite; }

  std::int64_t getClientValue() const override { return userValue_; }
  void setClientValue(std::int64_t value) override { userValue_ = value; }

 private:
  void hideBands(YcChart& chart, YcBand& first, YcBand& last);
  void showStrip(YcChart& chart, YcBand& beside);
  void removeStrip(YcChart& chart);

  Ref<YcBandObj> bandObject_;
  std::vector<Ref<YcBand>> hiddenBands_;
  HiliteSlot hilite_;
  RectWd rect_;
  Axis axis_ = Axis::row;
  bool ownBand_ = true;
  std::int64_t userValue_ = 0;
};

// All areas of a chart: out of the raster before it is stored, and back afterwards.
void resetAreas(YcChart& chart);
void rebuildAreaBandObjects(YcChart& chart);

}  // namespace engine
