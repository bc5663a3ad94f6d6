#pragma once

#include <optional>
#include <vector>

#include "engine/raster/areas/band_object.h"
#include "engine/raster/bands/band.h"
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
  // Over the bands that it was put on last; nothing happens when it never was.
  int rebuildBandObject(YcChart& chart);
  YcBandObj* getBandObject() const { return bandObject_.get(); }  // null unless placed
  // Shows its bands again. Of an area that is not placed, forgets where it was.
  void reset(YcChart& chart);

  // Without a band of its own the strip is not shown.
  bool hasOwnBand() const { return ownBand_; }
  void setOwnBand(YcChart& chart, bool on);

  MarkType markType = MarkType::none;                    // reaches the strip when it is placed
  YcHilite* getHilite() const { return hilite_.get(); }  // null: the chart's for areas
  void setHilite(YcHilite* hilite);

 private:
  struct Place {
    Axis axis;
    BandRef first;
    BandRef last;
  };

  void hideBands(YcChart& chart);
  void showStrip(YcChart& chart);
  void removeStrip(YcChart& chart);

  Ref<YcBandObj> bandObject_;
  std::vector<Ref<YcBand>> hiddenBands_;
  HiliteSlot hilite_;
  std::optional<Place> place_;
  bool ownBand_ = true;
};

// All areas of a chart: out of the raster before it is stored, and back afterwards.
void resetAreas(YcChart& chart);
void rebuildAreaBandObjects(YcChart& chart);

}  // namespace engine
