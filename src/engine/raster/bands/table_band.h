#pragma once

#include "engine/raster/bands/list_band.h"

namespace engine {

// A column of a table. It is as wide as its widest cell, or as the table formats that span it say.
class YcTableBand : public ListBand {
  KL_CLASS(1607, 1607, 52)

 public:
  explicit YcTableBand(YcChart* chart = nullptr);

  void addGraphObj(YcGraphObject& object) override;
  void removeGraphObj(YcGraphObject& object) override;

  void setHalfWidth(int32_t half);  // asks for twice that width
  void setWidth(int32_t width) override;
  void calcMaxWidth() override;
  int32_t adjustWidth() override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 private:
  void fitObject(YcGraphObject& object);
  int32_t neededHalf(const YcGraphObject& object) const;

  int32_t halfWidth_ = 0;
  bool widthUnknown_ = false;  // it was saved while hidden
};

}  // namespace engine
