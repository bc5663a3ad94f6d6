#include "app/model/selection/marked_field.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/data/field_reference.h"
#include "app/model/chart/bar_chart.h"
#include "wrapper/appearance.h"
#include "wrapper/boxes.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

const GfFormat* formatShownBy(const GfObject& box, const GfChart& chart) {
  if (const auto* const row = dynamic_cast<const GfBox*>(&box)) return row->get(BoxAttr::format);
  if (const auto* const layer = dynamic_cast<const GfLayer*>(&box)) {
    return layer->get(LayerAttr::labelFormat);
  }
  const auto* const node = dynamic_cast<const GfNode*>(&box);
  return node ? node->in(chart).get(ChartNodeAttr::format) : nullptr;
}

}  // namespace

void MarkedField::setMarkedField(GfDCUser* node, GfObject* box, TextView name) {
  if (node != node_ || box != box_ || name != name_) unmarkField();
  node_ = node;
  box_ = box;
  if (box) {
    const auto* const row = dynamic_cast<RyBandBox*>(box);
    column_.table = row ? row->getTablePosition() : RyTablePosition::none;
  }
  name_ = name;
  if (!name.empty()) column_.name = name;
}

MarkedField::Field MarkedField::getMarkedField() const {
  return {.node = node_,
          .box = box_,
          .name = name_.empty() && column_.table != RyTablePosition::none ? column_.name : name_,
          .dataIndex = getMarkedFieldDataIndex()};
}

int MarkedField::getMarkedFieldDataIndex() const {
  const GfFormat* const format = box_ ? formatShownBy(*box_, chart_.getGfChart()) : nullptr;
  if (!format) return kNoField;
  const std::vector<Text> names = format->fieldNames();
  if (std::find(names.begin(), names.end(), name_) == names.end()) return kNoField;
  const auto field = format->field(name_);
  return field.get(FieldAttr::kind) == FieldKind::filler ? kNoField
                                                         : field.get(FieldAttr::dataField);
}

void MarkedField::unmarkField() {
  if (node_ && box_ && !name_.empty()) {
    box_->delegateSetFieldMarkType(*node_, chart_.getGfChart(), name_, MarkType::none);
  }
  node_ = nullptr;
  box_ = nullptr;
  name_.clear();
}

void MarkedField::unmarkFieldOf(const GfObject& nodeOrBox) {
  if (&nodeOrBox == node_ || &nodeOrBox == box_) unmarkField();
}

}  // namespace app
