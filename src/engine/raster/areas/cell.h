#pragma once

#include "engine/raster/areas/area_object.h"

namespace engine {

// An area object at the crossing of a row and a column, aligned as the two bands say. A suppressed
// one shrinks to a point; that of a node to a small frame, if the chart shows such.
class YcCell : public YcAreaObject {
  KL_CLASS(34, 34, 56, 27)

 public:
  explicit YcCell(KlSystem* system = nullptr);
  ~YcCell() noexcept override;

  void setBand(YcBand& band) override;
  void clearBand(YcBand& band) override;
  YcBand* getRowOrColumn(Axis axis) const override { return bands_[axis].get(); }
  YcBand* getRow() const override { return bands_.row.get(); }
  YcBand* getColumn() const override { return bands_.column.get(); }

  YcFormat* getFormat() const override;  // without one of its own the chart system's default

  // Zeros unless it has both bands; across a hidden band, too.
  RectWd getBoundingBox() const override;
  UpdateBox getUpdateBox() const override;  // a text that overflows may reach any column
  RectWd getOuterBox() const override;      // as large on each side as on the larger one
  int32_t getWidth() const override;
  int32_t getHeight() const override;
  Sides<int32_t> getHalfExtents() const override;
  // From the crossing of the lines through its middle ports to its edges.
  virtual Sides<int32_t> getPortDistances() const;
  bool overlapsRange(Span range, Axis axis) const override;

  void draw(YcView& view, YcBand& band) override;  // with its row
  void drawItself(YcView& view) override;

  void fields(Fields& fields) override;

 protected:
  bool isInShownBands() const;

 private:
  bool hasSuppressedFrame() const;
  const YcFormat& fitFormat() const;  // to the texts of this cell
  RectWd around(const Sides<int32_t>& extents) const;

  PerAxis<Ref<YcBand>> bands_;
};

// Shows nothing, and keeps room in its bands for a cell that reaches into them.
class YcDummyCell : public YcCell {
  KL_CLASS(1610, 1610, 34, 56, 27)

 public:
  using YcCell::YcCell;

  Sides<int32_t> extents;

  YcFormat* getFormat() const override { return nullptr; }
  int32_t getWidth() const override { return extents.left + extents.right; }
  int32_t getHeight() const override { return extents.top + extents.bottom; }
  Sides<int32_t> getHalfExtents() const override;
  Sides<int32_t> getPortDistances() const override;
  void drawItself(YcView&) override {}

  void fields(Fields& fields) override;
};

}  // namespace engine
