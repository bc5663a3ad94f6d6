/*
 * Lays out the label of a bar and tells how far it reaches beyond it. layout first measures the
 * fields with the record's contents and then has placeLabel arrange them around the bar.
 * getHeightReach runs the same layout for the height alone and keeps the last result, which holds
 * until the chart's change stamp moves on or relayout is called.
 */
#include "engine/layers/layer_format.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/layers/labels/label_layout.h"
#include "foundation/core/fields.h"

namespace engine {

Sides<int32_t> YcLayerFormat::layout(SizeWd bar, const DataRecord* record, YcGraphObject* node,
                                     const Sides<int32_t>& roomForLinks) {
  overhang_ = {};
  if (!getRoot() || !getFramePartition()) return overhang_;

  for (YcFmtLeaf* leaf : getFieldList()) {
    const FieldKind kind = leaf->getKind();
    if (kind == FieldKind::filler) continue;
    if (kind != FieldKind::text && kind != FieldKind::symbol) {
      fail(Result::wrongFormatKind, this, "Invalid Partitionclass");
    }
    auto& field = static_cast<YcFmtField&>(*leaf);
    // placeLabel may have fitted the font to the previous bar, so each layout starts again from
    // the format's own font height.
    field.setFontHeightWd(field.getFontHeight());
    if (field.isContentDriven()) field.updateContentWidth(record, node);
  }
  getRoot()->calcMinimalExt();
  placeLabel(*this, {bar, record, node, roomForLinks});

  const RectWd all = getRoot()->getRect();
  setInnerWidth(widthOf(all));
  // The bar spans 0 to its width, so a label from -20 to 130 on a bar of 100 hangs over by 20 on
  // the left and 30 on the right. Sides that stay inside give 0.
  overhang_ = {std::max(-all.x1, 0), std::max(-all.y1, 0), std::max(all.x2 - bar.width, 0),
               std::max(all.y2 - bar.height, 0)};
  return overhang_;
}

Sides<int32_t> YcLayerFormat::getHeightReach(int32_t barHeight, const DataRecord* record,
                                             YcGraphObject* node) {
  const YcChart* const chart = isRelayoutPending() ? nullptr : getChart();
  // A stamp of 0, as without a chart or with a relayout pending, rules out the kept result.
  const uint32_t stamp = chart ? chart->getChangeStamp() : 0;
  if (stamp != 0 && known_.stamp == stamp && known_.barHeight == barHeight) return known_.reach;

  // This places the fields for a bar of width 0, so layout has to run again with the real size
  // before they are used.
  const Sides<int32_t> overhang = layout({0, barHeight}, record, node), margins = getMargins();
  const Sides<int32_t> reach{.top = overhang.top + margins.top,
                             .bottom = overhang.bottom + margins.bottom};
  // Flexible or upright texts can change the height from record to record, so their result is not
  // kept for the next node.
  if (hasFixedHeight()) known_ = {stamp, barHeight, reach};
  return reach;
}

void YcLayerFormat::relayout(int32_t width, int32_t height) {
  known_ = {};
  YcFormat::relayout(width, height);
}

bool YcLayerFormat::hasFixedHeight() const {
  return std::ranges::none_of(getFieldList(), [](YcFmtLeaf* leaf) {
    const YcTextField* const text = asText(leaf);
    return text && (text->isFlexible() || text->isUpright());
  });
}

void YcLayerFormat::copyTo(YcFormat& target) const {
  auto* const label = dynamic_cast<YcLayerFormat*>(&target);
  if (!label) fail(Result::wrongFormatKind, this, "Invalid formattype");
  label->heightMode = heightMode;
  label->widthMode = widthMode;
  label->distributionMode = distributionMode;
  YcFormat::copyTo(target);
}

void YcLayerFormat::fields(Fields& f) {
  f.since(15, 8, 1995).i8(heightMode).i8(widthMode);
  f.since(24, 8, 2000).i32(distributionMode);
  YcFormat::fields(f);
}

}  // namespace engine
