#pragma once

#include <span>
#include <vector>

#include "engine/graph/graph_object.h"

namespace engine {

class YcBarChart;
class YcLayerDef;
class YcLayerObj;

// The stretches that two or more of the spans cover, from left to right. Spans that only touch do
// not overlap. O(n log n).
std::vector<Span> findOverlaps(std::span<const Span> spans);

// Shows where the bars of one row overlap, in the look of a layer. It is the last object of its row
// band and cannot be identified.
class YcOverlapBar : public YcGraphObject {
  KL_CLASS(2310, 2310, YcGraphObject::classId)

 public:
  explicit YcOverlapBar(KlSystem* system, YcLayerDef* definition = nullptr);
  ~YcOverlapBar() noexcept override;

  YcLayerDef* getLayerDef() const { return definition_.get(); }

  // Of the bars in its band and in the sub-rows of that.
  const std::vector<Span>& getOverlaps() const;

  Span getVerticalRange() const;           // whether or not there are any
  RectWd getBoundingBox() const override;  // zero without overlaps
  int32_t getWidth() const override { return widthOf(getBoundingBox()); }
  int32_t getHeight() const override;
  Sides<int32_t> getHalfExtents() const override;
  void resetGeometry() override { measuredAt_ = 0; }
  int32_t getLayerLevel() const override { return layerLevel_; }
  void setLayerLevel(int32_t level) override { layerLevel_ = level; }

  void setBand(YcBand& band) override;
  void clearBand(YcBand&) override { band_ = nullptr; }
  YcBand* getRow() const override { return getRowOrColumn(Axis::row); }
  YcBand* getColumn() const override { return getRowOrColumn(Axis::column); }
  YcBand* getRowOrColumn(Axis axis) const override;
  bool occupiesSpaceIn(const YcBand& band) const override { return &band == band_; }
  int compare(const KlObject*) const override { return 1; }

  void drawItself(YcView& view) override;
  void fields(Fields& fields) override;

 private:
  Ref<YcLayerDef> definition_;
  Ref<YcLayerObj> layer_;   // makes it one of the definition's users
  YcBand* band_ = nullptr;  // holds this object
  int32_t layerLevel_ = 0;
  mutable std::vector<Span> overlaps_;
  mutable uint32_t measuredAt_ = 0;  // the chart's stamp; 0: not yet
};

}  // namespace engine
