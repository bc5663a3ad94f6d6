/*
 * Describes the layers of a chart as an element kind: the columns in which they are edited, the
 * mark for the overlap layer, the dialog for one layer and a sample bar beside the list. The mark
 * is kept by name in the chart's parameter data and not in the layer, so columns, sample and
 * dialog ask the list which layer carries it. The sample follows the list's current layer and can
 * step through the nodes. What it draws is gathered from the list anew at each call, so it holds
 * no copy of a layer.
 */
#include "ui/elements/layers/layers.h"

#include "app/appearance/layers/layer_handler.h"
#include "app/base/texts/resource_text.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/applicability.h"
#include "app/settings/parameters.h"
#include "platform/ui/controls/label.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/layers/layer_dialog.h"
#include "ui/elements/layers/shown_node.h"
#include "ui/elements/samples/bar_previews.h"

namespace ui {
namespace {

using app::RyLayerBase;

enum LayerText {
  kPromote = 11025,
  kDemote = 11026,
};

// The layer that shows where bars overlap is no part of a bar.
const ElementMark kOverlapLayer = {
    .read = [](app::RyBarChart& chart) { return chart.getParameterData().getOverlapLayerName(); },
    .write =
        [](app::RyBarChart& chart, app::KlBAIniFile& ini, TextView name) {
          app::RyParameterData& parameters = chart.getParameterData();
          // An unchanged name ends here, so the settings are written only when the mark has really
          // moved.
          if (parameters.getOverlapLayerName() == name) return;
          parameters.setOverlapLayerName(name);
          parameters.writeSettings(ini);
        },
    .isRequired = false,
    .heading = {}};

// Offsets count downwards, and are shown upwards.
Value<int> verticalOffset(RyLayerBase& layer) {
  // A stored offset of -250 is handed out as 250, and setting 250 stores -250 again. Both
  // directions have to negate, or each edit would turn the sign round.
  return {[&layer] { return -layer.getVerOffset(); },
          [&layer](int upwards) { layer.setVerOffset(-upwards); }};
}

void paintLook(RyLayerPainter& painter, const RyLayerBase& layer, const CellDrawInfo& cell) {
  // Relies on the layer having a highlight, which gives line and fill; form and graphics file come
  // from the layer itself.
  const app::RyHighlight& look = *layer.getHighlight();
  painter.drawLayer(
      cell.graphics, inset(cell.area, 0, 3),
      {.form = {layer.getLayerType(), layer.getSymbolType(), layer.getRectangleLayerShape()},
       .line = painter.lineOf(look),
       .fill = painter.fillOf(look),
       .graphicsFile = layer.getImportFilename()},
      cell.style);
}

Columns<RyLayerBase> layerColumns(RyEditorHelper& list) {
  using In = Column<RyLayerBase>;
  EditContext& context = list.context();
  // Compares addresses, which works because the columns get the list's own layers. Without a mark,
  // no layer is left out.
  const auto isOfBars = [&list](RyLayerBase& layer) { return list.getMarked() != &layer; };
  const auto isSymbol = [](RyLayerBase& layer) {
    return layer.getLayerType() == app::LayerKind::symbol;
  };
  const auto filter = text(RyLayerBase::kFilterName, app::kAlways);
  // Shared, because the paint function below is copied with its column and runs long after this
  // call has returned. The painter lives as long as the last of these copies.
  const auto painter = std::make_shared<RyLayerPainter>(context.holder());

  Columns<RyLayerBase> all{
      In::painted(u"Layer design",
                  [painter](RyLayerBase& layer, const CellDrawInfo& cell) {
                    paintLook(*painter, layer, cell);
                  })
          .width(110),
      filterColumn<RyLayerBase>(context, filter, context.filterNames(app::TableKind::mainData))
          .width(130),
      In::spin(u"Offset (vertically)", verticalOffset, {u"%.2f mm", 100, 1, -9999, 10000})
          .mappedBy(mapping(RyLayerBase::kOffsetField, RyLayerBase::kOffsetFieldMap,
                            app::MapKind::millimeter)),
      In::spin(u"Offset (horizontally)", RyLayerBase::kHorOffsetPercent, {u"%d %%"})
          .enabledIf(isSymbol),
      In::check(u"Visible", yesNo(RyLayerBase::kVisible)),
      In::check(u"Visible in legend", yesNo(RyLayerBase::kVisibleInLegend)),
      In::edit(u"Legend text", text(RyLayerBase::kLegendText)).width(110),
      In::check(u"ObjectDraw events", yesNo(RyLayerBase::kObjectDrawEvents)),
  };
  // Has to run before the mark's own column is inserted. That column must stay usable for the
  // marked layer, or the mark could not be changed in its row.
  for (In& column : all) column = column.enabledIf(isOfBars);
  // Goes to index 1, directly behind the design. A symbol can't become the overlap layer, so its
  // check box is disabled.
  all.insert(all.begin() + 1, In::check(u"Overlap layer", list.isMarked())
                                  .enabledIf([=](RyLayerBase& layer) { return !isSymbol(layer); })
                                  .ofOneRow());
  return all;
}

// The layer must be the list's own object: a copy of the marked layer has another address and
// would count as part of the bar.
bool draws(RyEditorHelper& list, const RyLayerBase& layer, const app::RyLogicNode& node) {
  return layer.isVisible() && &layer != list.getMarked() &&
         app::isAttributeApplicable(list.context().chart, layer, node, true);
}

// One node at a time with its layers. When another layer becomes the current one, it is one that
// this draws, if there is any.
class LayerSample {
 public:
  // The node starts as the first shown one, while layer_ is still null. The first call of node()
  // with a current layer therefore looks for a node that fits it.
  explicit LayerSample(ElementPane& pane) : pane_(pane), node_(pane.list().context().chart) {}

  ShownNode& node() {
    const auto* const current = static_cast<const RyLayerBase*>(pane_.getCurrent());
    // The exchange remembers the current layer and compares it with the former one, so a fitting
    // node is sought only once per change. Otherwise the step buttons would be useless: each step
    // to a node without this layer would be undone at the next call.
    if (std::exchange(layer_, current) != current && current)
      node_.makeFit([&](const auto& node) { return draws(pane_.list(), *current, node); });
    return node_;
  }

  // As the chart would give them to the node; without nodes, only the current layer.
  RyLayerPreview::Bar bar() {
    // Calls node() and doesn't read node_, because that call also brings layer_ up to date for the
    // next line.
    const app::RyLogicNode* const shown = node().get();
    if (!shown) return {{layer_}};
    RyLayerPreview::Bar bar{.node = shown};
    // Goes through the rows in their order, since the preview puts the bar together in the order
    // of this vector.
    for (int row = 0; row < pane_.list().size(); ++row) {
      const auto& layer = static_cast<const RyLayerBase&>(*pane_.list().getElement(row));
      if (draws(pane_.list(), layer, *shown)) bar.layers.push_back(&layer);
    }
    return bar;
  }

 private:
  ElementPane& pane_;
  ShownNode node_;
  const RyLayerBase* layer_ = nullptr;
};

std::shared_ptr<Control> layerSample(ElementPane& pane) {
  // Buttons, caption and preview each keep a copy of this pointer, so they share one node and keep
  // the sample alive. The sample itself only refers to the pane, which has to outlive them.
  const auto sample = std::make_shared<LayerSample>(pane);
  // Captures by reference because it is called only within this function. The inner functions run
  // later, on clicks and updates, and so copy the sample and the step.
  const auto stepButton = [&](Icon icon, TextView toolTip, ShownNode::Step step) {
    return iconButton(icon, toolTip, [=] { sample->node().make(step); }).enabledIf([=] {
      return sample->node().canMake(step);
    });
  };
  const auto caption = [sample] { return Text(u"Preview for node ") + sample->node().name(); };
  // Without a node, the buttons and the caption are hidden, and the preview remains with the
  // current layer alone.
  return column(row(toolbar(stepButton(Icon::first, u"First node", ShownNode::Step::toFirst),
                            stepButton(Icon::previous, u"Previous node", ShownNode::Step::back),
                            stepButton(Icon::next, u"Next node", ShownNode::Step::on),
                            stepButton(Icon::last, u"Last node", ShownNode::Step::toLast)),
                    label(caption).grow())
                    .shownIf([sample] { return sample->node().get() != nullptr; }),
                Layout(std::make_shared<RyLayerPreview>(pane.list().context().chart,
                                                        [sample] { return sample->bar(); }))
                    .grow())
      .control();
}

bool editLayer(RyEditorHelper& list, app::RyAttribute& copy) {
  // Compares names, since the copy's address matches no layer of the list. The answer is taken
  // before the dialog opens, so a new name typed there doesn't affect it.
  const bool isOverlapLayer = list.getMarked() && list.getMarked()->getName() == copy.getName();
  return RyLayerModify(list.context(), static_cast<RyLayerBase&>(copy), isOverlapLayer).edit();
}

}  // namespace

ElementKind layers() {
  return {.type = app::ElementType::layer,
          .columns = columnsOf<RyLayerBase>(layerColumns),
          .dialog = DialogId::layers,
          .edit = editLayer,
          .marks = {kOverlapLayer},
          .sample = layerSample,
          .takeOut = [](app::RyBarChart& chart,
                        app::RyHandler&) { chart.layers().removeAllGfLayerReferences(); },
          .texts = {.up = kPromote, .down = kDemote}};
}

}  // namespace ui
