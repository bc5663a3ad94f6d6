#pragma once

#include "engine/formats/format.h"
#include "vocabulary/bars.h"

namespace engine {

// The label of a layer, and the format of a bar as a whole. It has no size of its own: its frame
// is the bar, and its other fields stand around that. Positions count from the bar's top left
// corner.
class YcLayerFormat : public YcFormat {
  KL_CLASS(2307, 2307, YcFormat::classId)

 public:
  explicit YcLayerFormat(KlSystem* system) : YcFormat(system) {}

  FormatKind getKind() const override { return FormatKind::layer; }

  LabelExtent heightMode = LabelExtent::ofBar;  // of the fields left and right of the bar
  LabelExtent widthMode = LabelExtent::ofBar;   // of those above and below it
  LabelDistribution distributionMode = LabelDistribution::symbolsKeepWidth;
  bool perLineDivision = true;  // the lines of a text in a row share its height

  // Fits it to one bar, and answers how far its fields reach beyond that. Those beside it leave
  // room for links. Error Result::wrongFormatKind when it has a field that is neither a text nor a
  // symbol.
  Sides<int32_t> layout(SizeWd bar, const DataRecord* record, YcGraphObject* node,
                        const Sides<int32_t>& roomForLinks = {});
  // Only how far they reach above and below a bar of that height, with the margins. Unless texts
  // decide, it remembers that while the chart's change stamp stays.
  Sides<int32_t> getHeightReach(int32_t barHeight, const DataRecord* record, YcGraphObject* node);
  // Of the last layout.
  int32_t getTopOverhang() const override { return overhang_.top; }
  int32_t getLeftOverhang() const override { return overhang_.left; }

  // Result::wrongFormatKind for a target of another kind.
  void copyTo(YcFormat& target) const override;
  void fields(Fields& fields) override;

  void relayout(int32_t width, int32_t height) override;

 protected:
  Ref<YcFormat> newOfSameKind() const override { return make<YcLayerFormat>(getSystem()); }

 private:
  bool hasFixedHeight() const;

  Sides<int32_t> overhang_;
  struct HeightReach {
    uint32_t stamp = 0;  // 0 while none is known
    int32_t barHeight = 0;
    Sides<int32_t> reach = {};
  } known_;
};

}  // namespace engine
