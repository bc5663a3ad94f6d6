/*
 * Remembers the one field that is marked for a node, and carries the mark along as rows and layers
 * come and go. A label is kept through its layer base and looked up anew on each use, while a
 * table row is kept by pointer and has to be reported by rowEnds before it goes. setMarkedField
 * clears the old mark and stores the new place without drawing it; markInNewRow and markLabelAgain
 * draw the stored mark again on a successor.
 */
#include "app/model/selection/marked_field.h"

#include <algorithm>

#include "app/appearance/layers/layer.h"
#include "app/appearance/tables/band_box.h"
#include "app/data/field_reference.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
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

// At most one of layer_ and box_ is set. For a label the answer depends on the node's present
// layers, so it can differ between two calls; once the layer base is gone, box_ is used, which is
// null then.
GfObject* MarkedField::getBox() const {
  const auto* const bar = layer_.get() ? dynamic_cast<const GfNode*>(node_) : nullptr;
  return bar ? chart_.layers().getLayerOf(*bar, *layer_.get()) : box_;
}

void MarkedField::setMarkedField(GfDCUser* node, GfObject* box, TextView name) {
  // This must come before the assignments, since unmarkField finds the old mark through the
  // members that they overwrite. Naming the same field again leaves its mark alone.
  if (node != node_ || box != getBox() || name != name_) unmarkField();
  node_ = node;
  const auto* const layer = dynamic_cast<const RyLayer*>(box);
  layer_ = layer ? &layer->getLayerBase() : nullptr;
  box_ = layer ? nullptr : box;
  // Without a box the former table stays in column_, and a box that is no table row sets it to
  // none. The column's name changes only for a name that isn't empty, so that marking a whole row
  // keeps the column.
  if (box) {
    const auto* const row = dynamic_cast<RyBandBox*>(box);
    column_.table = row ? row->getTablePosition() : RyTablePosition::none;
  }
  name_ = name;
  if (!name.empty()) column_.name = name;
}

void MarkedField::markLabelAgain(const GfNode& bar) {
  if (&bar != node_ || !layer_.get() || name_.empty()) return;
  if (GfObject* const label = getBox())
    label->delegateSetFieldMarkType(*node_, chart_.getGfChart(), name_, MarkType::shaded);
}

void MarkedField::rowEnds(const RyBandBox& row) {
  if (&row == box_) box_ = nullptr;
}

void MarkedField::markInNewRow(RyBandBox& row) {
  // This is the state that rowEnds leaves behind: a name, but neither box nor layer. Node and
  // table must match as well, since a node can have a row in more than one table.
  const bool wasInRow = !box_ && !layer_.get() && !name_.empty();
  if (!wasInRow || row.getOwnerNode() != node_ || row.getTablePosition() != column_.table) return;
  box_ = &row;
  row.delegateSetFieldMarkType(*node_, chart_.getGfChart(), name_, MarkType::shaded);
}

MarkedField::Field MarkedField::getMarkedField() const {
  return {.node = node_,
          .box = getBox(),
          .name = name_.empty() && column_.table != RyTablePosition::none ? column_.name : name_,
          .dataIndex = getMarkedFieldDataIndex()};
}

// The name is looked for in the box's present format before the field is fetched by it. No box, no
// format, an unknown name and a filler all give kNoField.
int MarkedField::getMarkedFieldDataIndex() const {
  const GfObject* const box = getBox();
  const GfFormat* const format = box ? formatShownBy(*box, chart_.getGfChart()) : nullptr;
  if (!format) return kNoField;
  const std::vector<Text> names = format->fieldNames();
  if (std::find(names.begin(), names.end(), name_) == names.end()) return kNoField;
  const auto field = format->field(name_);
  return field.get(FieldAttr::kind) == FieldKind::filler ? kNoField
                                                         : field.get(FieldAttr::dataField);
}

void MarkedField::unmarkField() {
  if (GfObject* const box = getBox(); node_ && box && !name_.empty()) {
    box->delegateSetFieldMarkType(*node_, chart_.getGfChart(), name_, MarkType::none);
  }
  // column_ is left as it is, so getMarkedField can still name the last column when no field is
  // marked.
  node_ = nullptr;
  box_ = nullptr;
  layer_ = {};
  name_.clear();
}

void MarkedField::unmarkFieldOf(const GfNode& node) {
  if (&node == node_) unmarkField();
}

}  // namespace app
