#pragma once

#include "engine/formats/fields/field.h"

namespace engine {

class YcChartLink;
class YcChartNode;

// Shows a sample node or a sample link in a legend box, at its natural size.
class YcLegendNodeField : public YcFmtField {
  KL_CLASS(164, classId, YcFmtField::classId, YcFmtLeaf::kind, YcFmtPartition::kind)

 public:
  YcLegendNodeField();
  ~YcLegendNodeField() noexcept override;

  FieldKind getKind() const override {
    return link_ ? FieldKind::legendLink : FieldKind::legendNode;
  }

  // Setting one clears the other.
  YcChartNode* getLegendNode() const { return node_.get(); }
  YcChartLink* getLegendLink() const { return link_.get(); }
  void setLegendNode(YcChartNode* node);
  void setLegendLink(YcChartLink* link);
  // The top left corner of the sample, in the coordinates of the format.
  PointWd getSamplePosition() const;

  void calcMinimalExt() override;
  void drawBackground(const FormatPaint&) override {}
  TextCut drawContents(const FormatPaint& paint) override;

  void copyAttributesTo(YcFmtLeaf& target) const override;
  void fields(Fields& fields) override;

 private:
  SizeWd sampleSize() const;

  Ref<YcChartNode> node_;
  Ref<YcChartLink> link_;
};

// Samples can show each other in a ring, and then hold each other through their formats.
void dropLegendSamples(YcFormat& format);

}  // namespace engine
