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
          if (parameters.getOverlapLayerName() == name) return;
          parameters.setOverlapLayerName(name);
          parameters.writeSettings(ini);
        },
    .isRequired = false,
    .heading = {}};

// Offsets count downwards, and are shown upwards.
Value<int> verticalOffset(RyLayerBase& layer) {
  return {[&layer] { return -layer.getVerOffset(); },
          [&layer](int upwards) { layer.setVerOffset(-upwards); }};
}

void paintLook(RyLayerPainter& painter, const RyLayerBase& layer, const CellDrawInfo& cell) {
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
  const auto isOfBars = [&list](RyLayerBase& layer) { return list.getMarked() != &layer; };
  const auto isSymbol = [](RyLayerBase& layer) {
    return layer.getLayerType() == app::LayerKind::symbol;
  };
  const auto filter = text(RyLayerBase::kFilterName, app::kAlways);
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
  for (In& column : all) column = column.enabledIf(isOfBars);
  all.insert(all.begin() + 1, In::check(u"Overlap layer", list.isMarked())
                                  .enabledIf([=](RyLayerBase& layer) { return !isSymbol(layer); })
                                  .ofOneRow());
  return all;
}

// As the chart would give them to the node; without nodes, only the current layer.
RyLayerPreview::Bar barOf(ElementPane& pane, const ShownNode& node) {
  RyEditorHelper& list = pane.list();
  if (!node.get()) return {{static_cast<const RyLayerBase*>(pane.getCurrent())}};
  RyLayerPreview::Bar bar{.node = node.get()};
  for (int row = 0; row < list.size(); ++row) {
    const auto& layer = static_cast<const RyLayerBase&>(*list.getElement(row));
    if (layer.isVisible() && &layer != list.getMarked() &&
        app::isAttributeApplicable(list.context().chart, layer, *node.get(), true)) {
      bar.layers.push_back(&layer);
    }
  }
  return bar;
}

std::shared_ptr<Control> layerSample(ElementPane& pane) {
  app::RyBarChart& chart = pane.list().context().chart;
  const auto node = std::make_shared<ShownNode>(chart);
  const auto stepButton = [&](Icon icon, TextView toolTip, ShownNode::Step step) {
    return iconButton(icon, toolTip, [=] { node->make(step); }).enabledIf([=] {
      return node->canMake(step);
    });
  };
  const auto caption = [node] { return Text(u"Preview for node ") + node->name(); };
  return column(row(toolbar(stepButton(Icon::first, u"First node", ShownNode::Step::toFirst),
                            stepButton(Icon::previous, u"Previous node", ShownNode::Step::back),
                            stepButton(Icon::next, u"Next node", ShownNode::Step::on),
                            stepButton(Icon::last, u"Last node", ShownNode::Step::toLast)),
                    label(caption).grow())
                    .shownIf([node] { return node->get() != nullptr; }),
                Layout(std::make_shared<RyLayerPreview>(
                           chart, [node, &pane] { return barOf(pane, *node); }))
                    .grow())
      .control();
}

bool editLayer(RyEditorHelper& list, app::RyAttribute& copy) {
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
