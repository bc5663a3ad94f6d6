/*
 * Chooses the layers that draw each node's bars and puts them on the chart's nodes. The choice
 * goes through the layer definitions in the handler's order and tests visibility, filter and
 * readable dates; when setting the result answers true, links and the marked label follow. A full
 * update takes all references to layer objects away, releases the objects and then builds
 * everything anew, in that order. The overlap layer goes its own way: it is set on the chart and
 * its rows, not in a node's list, and its vertical offset is changed only while it serves there.
 */
#include "app/model/chart/dates/node_layers.h"

#include <algorithm>
#include <optional>

#include "app/appearance/formats/layout_string.h"
#include "app/appearance/layers/layer.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/data/field_reference.h"
#include "app/data/record.h"
#include "app/elements/engine_context.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/applicability.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/links/chart_links.h"
#include "app/model/records/chart_objects.h"
#include "app/model/selection/marked_field.h"
#include "app/settings/parameters.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace app {
namespace {

// A symbol, or a layer with a duration field, needs only a readable start. Any other layer needs a
// readable end too, so one unreadable end date hides a bar drawn from start to end but not one
// drawn by duration.
bool canShow(const RyLayerBase& layer, const GfNode& node) {
  const bool takesEnd = layer.getLayerType() != LayerKind::symbol && layer.getDurationDCEntry() < 0;
  return hasReadableDates(node, layer.getFirstDateDCEntry(),
                          takesEnd ? layer.getSecondDateDCEntry() : kNoField);
}

// The record of a group shows its own dates itself, where its bar is in sight beside the summary
// bar. Answers its table then.
std::optional<int> tableBesideSummaryBar(const RyBarChart& chart, const GfNode& node) {
  const RyBarGroup* const group =
      node.isClusterNode() ? chart.getGroupHandler().getGroupForSummaryBarNode(&node) : nullptr;
  // With no answer here, layersFor leaves out no layer on account of its table.
  if (!group || !group->isGroupNodeShownInDiagram()) return std::nullopt;
  return group->getNode()->getContextYcDCIndex();
}

}  // namespace

bool hasReadableDates(const GfNode& node, int startField, int endField) {
  const RyNode* const record = recordOf(node);
  // Entries are looked at only when the record carries the flag; a node without a record passes.
  if (!record || !record->getNodeFlag(NodeFlag::unreadable)) return true;
  const auto isReadable = [&](int field) {
    // An empty entry counts as readable, as does a negative field, which stands for none. Text
    // whose entry has no kind is judged as kind 0.
    return field < 0 || node.readEntry(field).value_or(Text()).empty() ||
           EntryKind{node.readNumberEntry(field, EntryCode::kind).value_or(0)} == EntryKind::time;
  };
  return isReadable(startField) && isReadable(endField);
}

// The layers of nodes

std::vector<GfLayer*> NodeLayers::getLayersOf(const GfNode& node) const {
  return node.getLayers(chart_.getGfChart());
}

// Adds up the text lengths within one layer, then takes the largest sum. With 5 and 7 letters in
// one layer and 9 in another, the result is 12.
int NodeLayers::countLettersBeside(const GfNode& node) const {
  std::size_t most = 0;
  for (const GfLayer* const layer : getLayersOf(node)) {
    const auto* const own = dynamic_cast<const RyLayer*>(layer);
    if (!own) continue;
    const RyFormat& format = own->getLayerBase().getRyFormat();
    const std::vector<Text> fields = format.getItems(RyFormat::kFields);
    std::size_t letters = 0;
    // The index is also the field's place in the layout string, so fields that are passed over
    // must still be counted.
    for (int index = 0; index < std::ssize(fields); ++index) {
      const int field = toInt(fields[index]);
      if (field >= 0 && !isInsideFrame(format.getLayoutString(), index))
        letters += node.readEntry(field).value_or(Text()).size();
    }
    most = std::max(most, letters);
  }
  return static_cast<int>(most);
}

GfLayer* NodeLayers::getLayerOf(const GfNode& node, const RyLayerBase& definition) const {
  // Null for a node outside the chart, before its layer chain is asked for; otherwise the first
  // layer in the chain that shows the definition.
  if (!chart_.placement().isInChart(node)) return nullptr;
  for (GfLayer* const layer :
       node.in(chart_.getGfChart()).getAll(ChartNodeAttr::firstLayer, ChartNodeAttr::nextLayer)) {
    if (definition.isShownBy(*layer)) return layer;
  }
  return nullptr;
}

std::vector<const GfLayer*> NodeLayers::layersFor(const GfNode& node) {
  const EngineContext context = chart_.context();
  const Text& overlapName = chart_.getParameterData().getOverlapLayerName();
  RyLayerHandler& handler = chart_.getLayerHandler();
  std::vector<const GfLayer*> layers;
  layers.reserve(handler.size());
  // Empty at first, so that even an empty filter name is evaluated for the first layer. Only the
  // last result is kept: filters in the order A, A, B, A are evaluated three times.
  std::optional<TextView> filter;  // of the last layer: those of one bar mostly share theirs
  bool passes = false;
  const FilteredObject filtered(node);
  const std::optional<int> tableBeside = tableBesideSummaryBar(chart_, node);
  for (RyLayerBase& layer : handler) {
    // The overlap layer is left out because the chart and its rows carry it.
    if (!layer.isVisible() || layer.getName() == overlapName || layer.lacksCompletion()) continue;
    if (tableBeside && tableOfEntry(layer.getFirstDateDCEntry()) == tableBeside) continue;
    if (const TextView own = layer.getString(RyLayerBase::kFilterName); own != filter) {
      passes = passesFilterEntry(chart_, own, filtered, true);
      filter = own;
    }
    if (passes && canShow(layer, node))
      layers.push_back(&handler.getLayerObjectFor(context, layer, node));
  }
  // The revision rises only by layers not seen since the set was last cleared: three layers, one
  // of them known, raise it by 2.
  for (const GfLayer* const layer : layers) revision_ += shownLayers_.insert(layer).second;
  return layers;
}

void NodeLayers::applyNodeLayers(GfNode& node) {
  if (node.setLayers(chart_.getGfChart(), layersFor(node))) followOtherLayers(node);
}

void NodeLayers::followOtherLayers(const GfNode& node) {
  chart_.links().routeLinksOfNode(node);
  chart_.markedField().markLabelAgain(node);
}

void NodeLayers::removeAllGfLayerReferences() {
  for (const GfNode* const node : chart_.nodes().getNodesWithBars()) {
    node->in(chart_.getGfChart()).set(ChartNodeAttr::removeAllLayersWithoutLayout);
  }
  chart_.links().removeLayerAnchors();
  removeOverlapLayer();
}

// The set holds bare pointers. Once copies are gone, a new layer could get an old address and pass
// for known, so the whole set is forgotten; layers that remain count as new when next chosen.
void NodeLayers::releaseUnusedLayers() {
  if (chart_.getLayerHandler().releaseUnusedCopies()) shownLayers_.clear();
}

void NodeLayers::updateLayers() {
  if (chart_.updates().defer(Update::layers)) return;
  chart_.updates().whileSuspended([&] {
    // Must come before the release: nodes, links and rows still point to the layer objects, and
    // the overlap layer's object is needed to get its offset back.
    removeAllGfLayerReferences();
    RyLayerHandler& handler = chart_.getLayerHandler();
    handler.releaseAllLayerObjects();
    shownLayers_.clear();
    for (RyLayerBase& layer : handler) handler.modifyGfObject(chart_.context(), layer);
    relayerAllNodes();
    applyOverlapLayer();
    chart_.links().updateAllLinks();  // their ports were those of the former layers
  });
}

void NodeLayers::relayerAllNodes() {
  chart_.updates().whileSuspended([&] {
    for (GfNode* const node : chart_.nodes().getNodesInChart()) applyNodeLayers(*node);
    chart_.changes().allChanged(Shared::layers);
  });
}

// The overlap layer

GfLayer* NodeLayers::provideOverlapLayer() {
  const RyParameterData& parameters = chart_.getParameterData();
  RyLayerBase* const definition =
      parameters.getFlag(ParameterFlag::overlapLayerEnabled)
          ? chart_.getLayerHandler().find(parameters.getOverlapLayerName())
          : nullptr;
  // Another definition, or none, first gives the former layer its own offset back and clears the
  // rows.
  if (definition != overlapDefinition_.get()) removeOverlapLayer();
  if (!definition) return nullptr;
  GfLayer& layer = chart_.getLayerHandler().getLayerObject(chart_.context(), *definition);
  // Saved only when the layer takes up this role. Later calls would find the overlap position
  // already set and keep that as the original offset.
  if (!overlapDefinition_.get()) {
    overlapDefinition_ = definition;
    offsetBeforeOverlap_ = layer.get(LayerAttr::verticalOffset);
  }
  layer.set(LayerAttr::verticalOffset, static_cast<int>(parameters.getOverlapLayerPosition()));
  return &layer;
}

void NodeLayers::applyOverlapLayer() {
  const GfLayer* const layer = provideOverlapLayer();
  if (!layer) return;
  const bool byLevels = chart_.isGroupedByLevels();
  // Grouped by levels, all rows are cleared first, so that a group that no longer qualifies loses
  // its overlap; then only the start rows of qualifying groups get the layer.
  setOverlapLayerOfAllRows(byLevels ? nullptr : layer);
  if (!byLevels) return;
  for (const RyBarGroup* const group : chart_.getGroupHandler().getGroups()) {
    if (group->isShown() && !group->areNodesBelow() && group->areNodesOverlaid()) {
      chart_.rows().band(group->getStartRow()).set(BandAttr::overlapLayer, layer);
    }
  }
}

void NodeLayers::setOverlapBarsInRow(int row, bool shown) {
  if (const GfLayer* const layer = provideOverlapLayer()) {
    chart_.rows().band(row).set(BandAttr::overlapLayer, shown ? layer : nullptr);
  }
}

void NodeLayers::removeOverlapLayer() {
  // Emptied before anything else, so a second call ends at once and the next provideOverlapLayer
  // saves the offset afresh.
  const RyLayerBase* const definition = std::exchange(overlapDefinition_, {}).get();
  if (!definition) return;
  setOverlapLayerOfAllRows(nullptr);
  if (GfLayer* const layer = definition->getGfObject())
    layer->set(LayerAttr::verticalOffset, offsetBeforeOverlap_);
}

void NodeLayers::setOverlapLayerOfAllRows(const GfLayer* layer) {
  chart_.getGfChart().set(ChartAttr::overlapLayer, layer);
  const DiagramRows& rows = chart_.rows();
  const int first = rows.getFirstDiagramRow();
  // Rows need not begin at 0: with first row 2 and three rows, this sets 2, 3 and 4.
  for (int row = first; row < first + rows.getNoOfDiagramRows(); ++row)
    rows.band(row).set(BandAttr::overlapLayer, layer);
}

// Fields

bool NodeLayers::isLayerDateField(int field) const {
  // For a symbol only the start field counts, in line with canShow; its end and duration fields
  // are ignored.
  return field >= 0 && std::ranges::any_of(chart_.getLayerHandler(), [&](const RyLayerBase& layer) {
           return layer.getFirstDateDCEntry() == field ||
                  (layer.getLayerType() != LayerKind::symbol &&
                   (layer.getSecondDateDCEntry() == field || layer.getDurationDCEntry() == field));
         });
}

bool NodeLayers::isMappedSizeField(int field) const {
  return field >= 0 && std::ranges::any_of(chart_.getLayerHandler(), [&](const RyLayerBase& layer) {
           // An empty item names no field and is sorted out before the conversion to a number.
           const auto names = [&](TextView item) { return !item.empty() && toInt(item) == field; };
           return names(layer.getString(RyLayerBase::kHeightField)) ||
                  names(layer.getString(RyLayerBase::kOffsetField)) ||
                  std::ranges::any_of(layer.getRyFormat().getItems(RyFormat::kFieldFontFields),
                                      names);
         });
}

}  // namespace app
