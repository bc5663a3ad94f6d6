#pragma once

#include "engine/raster/bands/band.h"
#include "engine/raster/bands/sorted_objects.h"
#include "foundation/axis/numeric_axis.h"

namespace engine {

// The row that carries a numeric axis: it turns values into y and back. Its least value lies at its
// lower edge, and its height is what the axis gives its range.
//
// Conversions raise Result::noNumericAxis without one, and valueOutsideBand.
class YcNumericBand : public YcBand {
  KL_CLASS(1605, 1605, 52)

 public:
  explicit YcNumericBand(YcChart* chart = nullptr);

  KlNumericAxis* getNumericAxis() const { return numericAxis_.get(); }
  int32_t getMinValue() const { return min_; }
  int32_t getMaxValue() const { return max_; }
  void setNumericAxis(KlNumericAxis* axis) { numericAxis_ = axis; }
  void setMinValue(int32_t value) { min_ = value; }
  void setMaxValue(int32_t value) { max_ = value; }
  bool isComplete() const { return numericAxis_ && min_ <= max_; }

  int32_t valueToWorld(double value) const;
  double worldToValue(int32_t y) const;
  // The bounds of the axis's basic unit at y.
  struct SnapPositions {
    int32_t firstY, secondY;
    double firstValue, secondValue;
  };
  SnapPositions getSnapPositions(int32_t y) const;

  const SortedObjects& objects() const { return objects_; }
  void addGraphObj(YcGraphObject& object) override;
  void removeGraphObj(YcGraphObject& object) override;
  void changedPosition(YcGraphObject& object) override { objects_.resort(object); }
  void removeGraphObjects() override;
  void sortObjects() override { objects_.sort(); }
  int getObjectCount() const override { return objects_.size(); }
  std::vector<Ref<YcGraphObject>> getObjects() const override { return objects_.copy(); }
  bool isEmpty(Depth = Depth::own) const override { return objects_.empty(); }
  Hit identify(const RectWd& rect) override;

  int32_t adjustWidth() override;
  bool allowsPlacement(int32_t width) override;
  void draw(YcView& view, Span painted, Span visible) override;

  void fields(Fields& fields) override;

 private:
  const KlNumericAxis& needAxis() const;
  int32_t toAxis(int32_t y) const;
  Span getVisibleSpan(const YcView& view) const;

  SortedObjects objects_;
  Ref<KlNumericAxis> numericAxis_;
  int32_t min_ = 0;
  int32_t max_ = 0;
};

}  // namespace engine
