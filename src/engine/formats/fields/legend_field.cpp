/*
 * Measures, places and draws the sample of a legend box. sampleOf picks the node or else the link,
 * and measuring and drawing both go through it, so a field without a sample has only its margins
 * and frame.
 */
#include "engine/formats/fields/legend_field.h"

#include "engine/formats/format.h"
#include "engine/graph/legend.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

LegendEntry* sampleOf(const YcLegendNodeField& field) {
  // The cast gives null for a node that is no legend entry; the link is then not tried.
  if (field.getLegendNode()) return dynamic_cast<LegendEntry*>(field.getLegendNode());
  return dynamic_cast<LegendEntry*>(field.getLegendLink());
}

}  // namespace

YcLegendNodeField::YcLegendNodeField() = default;

YcLegendNodeField::~YcLegendNodeField() noexcept = default;

void YcLegendNodeField::setLegendNode(YcChartNode* node) {
  node_ = node;
  link_ = nullptr;
}

void YcLegendNodeField::setLegendLink(YcChartLink* link) {
  link_ = link;
  node_ = nullptr;
}

SizeWd YcLegendNodeField::sampleSize() const {
  LegendEntry* const sample = sampleOf(*this);
  return sample ? sample->getLegendSize() : SizeWd{};
}

PointWd YcLegendNodeField::getSamplePosition() const {
  return alignIn(getContentRect(), sampleSize());
}

void YcLegendNodeField::calcMinimalExt() { size = withMargins(sampleSize()); }

TextCut YcLegendNodeField::drawContents(const FormatPaint& paint) {
  drawLeafFrame(paint);
  if (LegendEntry* const sample = sampleOf(*this)) {
    // The same alignment as in getSamplePosition, only moved by the origin, so both name the same
    // place.
    sample->drawLegendEntry(paint.painter, alignIn(getContentRect(paint.origin), sampleSize()));
  }
  return TextCut::none;
}

void YcLegendNodeField::copyAttributesTo(YcFmtLeaf& target) const {
  YcFmtField::copyAttributesTo(target);
  auto* const field = dynamic_cast<YcLegendNodeField*>(&target);
  if (!field) return;
  // Copied directly, since each setter would clear what the other had set.
  field->node_ = node_;
  field->link_ = link_;
}

void YcLegendNodeField::fields(Fields& f) {
  YcFmtField::fields(f);
  f.ref(node_).ref(link_);
}

void dropLegendSamples(YcFormat& format) {
  for (YcFmtLeaf* const leaf : format.getFieldList()) {
    // Setting a null node clears the link too, so this releases either kind of sample.
    if (auto* const legend = dynamic_cast<YcLegendNodeField*>(leaf)) legend->setLegendNode(nullptr);
  }
}

}  // namespace engine
