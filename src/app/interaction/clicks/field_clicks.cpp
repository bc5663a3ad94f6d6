/*
 * Finds the field under a click and takes the click as far as marking or editing it.
 * findClickedField() has to run first, because it records whether the field was marked before the
 * click changes anything; beginFieldEditingOnClick() decides by that whether to ask, mark or open
 * the editor.
 */
#include "app/interaction/clicks/field_clicks.h"

#include "app/appearance/formats/multi_state.h"
#include "app/data/field_reference.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/selection/marked_field.h"
#include "app/settings/client.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

std::optional<ShownField> fieldAt(RyBarChart& chart, const Hit& hit, Point pixel) {
  auto* const bar = dynamic_cast<GfNode*>(hit.object);
  if (!bar) {
    if (hit.field.empty()) return {};
    // Not on a bar, so the hit itself already names the field and its node.
    return ShownField(chart, *hit.node, *hit.object, hit.field);
  }
  const QuietErrors quiet(chart.getClient());
  // A layer may lie over the label of another.
  for (LayerSearch search = LayerSearch::firstWithLabels;; search = LayerSearch::nextWithLabels) {
    GfLayer* const layer = hit.view->identifyLayer(pixel, search, *bar).layer;
    if (!layer) return {};
    const Text name = hit.view->identifyField(pixel, layer).field;
    if (!name.empty()) return ShownField(chart, *bar, *layer, name);
  }
}

bool isSwitch(const ShownField& field) {
  const RyFormat* const format = field.getRyFormat();
  return format && getMultiStateFieldDataIndex(*format, field.getName()) != kNoField;
}

}  // namespace

std::optional<ClickedField> findClickedField(RyBarChart& chart, const Hit& hit, Point pixel) {
  const std::optional<ShownField> field = fieldAt(chart, hit, pixel);
  if (!field) return {};
  return ClickedField{*field, ShownField::marked(chart) == field};
}

void beginFieldEditingOnClick(RyMouseHandler& mouse, const ClickedField& clicked, Point pixel) {
  const auto& [field, wasMarked] = clicked;
  RyBarView& view = mouse.view();
  mouse.getInPlaceEditor().close();
  const bool isMultiState = isSwitch(field);
  // A multi-state field that is marked already was asked about on an earlier click, so further
  // steps go without the question.
  const bool asks = !(isMultiState && wasMarked);
  if (asks && !accepts(view.eventSelectField(field.describe(view, pixel)))) return;
  // The application may have removed the node while it was asked.
  if (!field.getNode()) return;
  field.mark();
  if (mouse.getFlag(ParameterFlag::scrollTableForFieldSelection)) field.scrollIntoView(view);
  // An ordinary field needs to have been marked before this click; a multi-state field does not.
  if (isMultiState || wasMarked) mouse.getInPlaceEditor().open(field, pixel);
}

}  // namespace app
