#pragma once

#include "engine/raster/areas/area_object.h"

namespace canvas {
class KlCanvas;
}

namespace engine {

// An area object that lies in one band and spans some of the bands across it: the body of a box or
// an area. With a box format it is centred on its band; with a table format it fills it.
class YcBandObj : public YcAreaObject {
  KL_CLASS(40, 40, 56, 27)

 public:
  explicit YcBandObj(KlSystem* system = nullptr, YcBand* first = nullptr, YcBand* last = nullptr);
  ~YcBandObj() noexcept override;

  // Its own band is the first one that it is put into.
  YcBand* getBand() const { return band_; }
  bool isInBand(const YcBand& band) const { return band_ == &band; }
  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  // The span. A band that has left the raster stays where it was last.
  YcBand* getFirstBand() const { return first_.get(); }
  YcBand* getLastBand() const { return last_.get(); }
  void setSpan(YcBand* first, YcBand* last);
  // Its own band, and the first one of the span.
  YcBand* getRowOrColumn(Axis axis) const override;
  YcBand* getRow() const override { return getRowOrColumn(Axis::row); }
  YcBand* getColumn() const override { return getRowOrColumn(Axis::column); }

  // The most that it reaches along a row; below 1: no limit.
  static constexpr int32_t noLimit = -1;
  int32_t widthLimit = noLimit;

  RectWd getBoundingBox() const override;  // zeros without a format, or in a hidden band
  // What it needs across its own band; 0 along it.
  int32_t getWidth() const override;
  int32_t getHeight() const override;

  // After its bands have changed: stretches the format over the box. With `invalidate` the chart
  // repaints what that changes.
  void fitFormatToBox(bool invalidate, bool keepTableHeight = false);
  // After that, for drawing and for hits: a row that is higher than the view shows what it says in
  // the part that is in sight.
  void keepInSight(const KlCanvas& canvas);

  void draw(YcView& view, YcBand& band) override;
  void drawItself(YcView& view) override;

  void fields(Fields& fields) override;

 private:
  int32_t getSpanStart() const;

  YcBand* band_ = nullptr;  // holds this object
  Ref<YcBand> first_;
  Ref<YcBand> last_;
};

// With its margins, however far it was stretched last.
SizeWd neededSizeOf(const YcFormat& format);

}  // namespace engine
