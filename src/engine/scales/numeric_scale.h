#pragma once

#include "engine/scales/ribbons/numeric_ribbon.h"
#include "engine/scales/scale.h"
#include "foundation/axis/numeric_axis.h"

namespace engine {

class YcNumericBand;

// The value axis of a histogram. Its row is a numeric band with the scale's axis; it shows its own
// range of values, as far as the band has it. The chart draws it by its priority.
class YcNumericScale : public YcScale {
  KL_CLASS(2119, 2119, YcScale::classId, YcGraphObject::classId)

 public:
  explicit YcNumericScale(KlSystem* system) : YcScale(system, Axis::y) {}
  ScaleKind getType() const override { return ScaleKind::numeric; }

  RectWd getBoundingBox() const override;
  int32_t getWidth() const override { return getExtent(); }
  int32_t getHeight() const override;
  int getRelativePriority() const override { return 3; }
  void drawPrioritized(YcView& view, const RectWd& painted) override;
  void fields(Fields& fields) override;

  int32_t startValue = KlNumericAxis::unset;
  int32_t endValue = KlNumericAxis::unset;
  // Otherwise it takes its own width at the right side of the column, and adds none to it.
  bool spansColumnBand = true;

 protected:
  const char* getInsertionName() const override { return "YcNumericScale::insertInRaster"; }
  void checkBands(const Crossing& bands) const override;
  Ref<YcGraphSection> createGraphSection(KlSection* axisSection) const override;
  std::optional<Span> getSectionSpan(const YcGraphSection& section) const override;
  Span getRibbonRoom() const override;
  std::optional<int32_t> getExtensionStart() const override;

 private:
  const YcNumericBand* getNumericBand() const;  // null unless it can convert values
  std::optional<ValueRange> getVisibleRange() const;
  std::optional<ValueRange> getShownRange(const YcGraphSection& section) const;
  void drawSection(YcView& view, const YcGraphSection& section, Span y) const;
};

// Numbers or names the rows of the band grid in its row band, from the top down. It has no axis,
// and one section for all its ribbons. Its values are rows; below 0 they stand for the first and
// the last one.
class YcGridScale : public YcNumericScale {
  KL_CLASS(2138, 2138, YcNumericScale::classId, YcScale::classId, YcGraphObject::classId)

 public:
  explicit YcGridScale(KlSystem* system) : YcNumericScale(system) { startValue = endValue = -1; }
  ScaleKind getType() const override { return ScaleKind::grid; }

  RectWd getBoundingBox() const override;
  int32_t getHeight() const override { return 0; }  // the grid gives the row its height
  void draw(YcView& view, YcBand& band) override;
  void drawPrioritized(YcView&, const RectWd&) override {}

 protected:
  const char* getInsertionName() const override { return "YcGridScale::insertInRaster"; }
  void checkBands(const Crossing&) const override {}
  std::optional<Span> getSectionSpan(const YcGraphSection& section) const override;
  Span getRibbonRoom() const override { return YcScale::getRibbonRoom(); }
  std::optional<int32_t> getExtensionStart() const override { return std::nullopt; }

 private:
  const YcBandGrid* getBandGrid() const;
  int32_t getRowTop(int row) const;
  Span getRowSpan() const;
};

}  // namespace engine
