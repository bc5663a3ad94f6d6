/*
 * Measures and draws legend samples: for a node its layers one over the other, or its format when
 * it has none, and for a link a short line with two port symbols. Where no format is set, the
 * default one of the chart system steps in, both for size and for drawing. The order of a node's
 * layers is kept on insertion and decides what lies on top. Loading branches by the age of the
 * file, which also decides which class reads the layers.
 */
#include "engine/graph/legend.h"

#include <algorithm>

#include "canvas/painter.h"
#include "canvas/symbols/port_symbol.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/graph/stored_list.h"
#include "engine/layers/drawing/legend_sample.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_object.h"
#include "engine/raster/areas/area_object.h"
#include "foundation/collections/sorted.h"

namespace engine {
namespace {

SizeWd totalSizeOf(const YcFormat& format) {
  return {format.getTotalWidth(), format.getTotalHeight()};
}

YcFormat& orDefault(YcFormat* format, const YcChart& chart) {
  return format ? *format : chart.getChartSystem().getDefaultFormat();
}

}  // namespace

YcLegendNode::YcLegendNode() = default;

YcLegendNode::YcLegendNode(YcChart& chart, KlObject& owner) : YcStructNode(&chart) {
  setCompoundObject(make<YcDummyAreaObject>(chart.getSystem()).get());
  getCompoundObject()->setOwner(&owner);
}

YcLegendNode::~YcLegendNode() noexcept = default;

KlObject* YcLegendNode::getOwner() const { return getCompoundObject()->getOwner(); }

// A second layer for the same definition is ignored. Equal priorities keep the order in which they
// came: with 1, 3 and 5 present, another 3 goes between 3 and 5.
void YcLegendNode::addLayer(YcLayerDef& definition) {
  const auto definitionOf = [](const Ref<YcLayerObj>& layer) { return &layer->getLayerDef(); };
  if (std::ranges::count(layers_, &definition, definitionOf) > 0) return;
  const auto above = std::ranges::find_if(layers_, [&](const Ref<YcLayerObj>& layer) {
    return layer->getLayerDef().getDrawingPriority() > definition.getDrawingPriority();
  });
  layers_.insert(above, make<YcLayerObj>(&definition));
}

void YcLegendNode::removeLayer(const YcLayerDef& definition) {
  std::erase_if(layers_, [&](auto& layer) { return &layer->getLayerDef() == &definition; });
}

void YcLegendNode::removeAllLayers() { layers_.clear(); }

// The position is an index kept in the node, so two walks at once disturb each other, and adding
// or removing a layer meanwhile can repeat or skip one.
YcLayerDef* YcLegendNode::getFirstLayerDef() {
  layersWalked_ = 0;
  return getNextLayerDef();
}

YcLayerDef* YcLegendNode::getNextLayerDef() {
  return layersWalked_ < layers_.size() ? &layers_[layersWalked_++]->getLayerDef() : nullptr;
}

YcFormat* YcLegendNode::getFormat() const { return &orDefault(currentFormat(), *chart_); }

SizeWd YcLegendNode::getLegendSize() {
  if (layers_.empty()) return totalSizeOf(*getFormat());
  SizeWd size;
  for (const Ref<YcLayerObj>& layer : layers_) {
    // Width and height are maximised separately: samples of 40 by 10 and 20 by 30 give 40 by 30.
    const SizeWd sample = legendSampleSize(layer->getLayerDef(), *getCompoundObject());
    size = {std::max(size.width, sample.width), std::max(size.height, sample.height)};
  }
  return size;
}

void YcLegendNode::drawLegendEntry(KlPainter& painter, PointWd corner) {
  YcAreaObject& body = *getCompoundObject();
  if (!layers_.empty()) {
    // The layers share one start at the left edge, halfway down the tallest: heights of 10 and 30
    // put it 15 below the corner.
    const PointWd start{corner.x, corner.y + getLegendSize().height / 2};
    for (const auto& layer : layers_) drawLegendSample(painter, layer->getLayerDef(), start, body);
  } else if (currentFormat()) {
    body.drawFormat(painter, corner);
  } else {
    getFormat()->draw({painter, corner, *getHilite(), &getDCArray(), &body});
  }
}

KlObject* YcLegendNode::identifyField(KlPainter&, const RectWd& rect, KlString& name) {
  // Searches the format even when the node shows layers. A miss empties the name, so nothing of an
  // earlier call stays in it.
  YcFmtField* const field = getFormat()->identifyField(rect);
  name = field ? field->getName() : KlString();
  return field;
}

void YcLegendNode::fields(Fields& f) {
  if (f.since(23, 9, 1997).absent()) return readOldFields(f);
  YcStructNode::fields(f);
  layerFields(f.since(25, 1, 2008));
}

void YcLegendNode::layerFields(Fields f) { storedList<KlSortedCltn>(f, layers_); }

// It had no area object then, and kept these itself.
void YcLegendNode::readOldFields(Fields& f) {
  // The reads follow the order in the file. The system comes from the archive, as the oldest files
  // leave out the chart.
  Ref<YcFormat> format;
  Ref<YcHilite> hilite;
  Ref<YcDataContainer> data;
  KlObject* owner = nullptr;
  f.since(2, 7, 1993).link(chart_);
  f.ref(format).ref(hilite).ref(data).link(owner);

  const auto body = make<YcDummyAreaObject>(f.archive().getSystem());
  body->setFormat(format.get());
  body->setHilite(hilite.get());
  body->setDCAtIndex(data.get(), 0);
  body->setOwner(owner);
  setCompoundObject(body.get());
  f.archive().addToReorganize(this, 1);
}

void YcBarLegendNode::fields(Fields& f) {
  YcLegendNode::fields(f);
  // The base class has taken the layers of newer files already. Testing the date again makes sure
  // that one of the two calls reads them, not both.
  if (f.since(25, 1, 2008).absent()) layerFields(f);
}

YcLegendLink::YcLegendLink() = default;

YcLegendLink::YcLegendLink(YcChart& chart) : YcChartLink(chart) {}

SizeWd YcLegendLink::getLegendSize() { return totalSizeOf(orDefault(getFormat(), *getChart())); }

void YcLegendLink::drawLegendEntry(KlPainter& painter, PointWd corner) {
  const YcChart& chart = *getChart();
  const YcFormat& format = orDefault(getFormat(), chart);
  const YcHilite& hilite =
      getHilite() ? *getHilite() : YcHilite::getDefaultHilite(chart.getSystem());
  const auto saved = painter.saveAttributes();
  format.draw({painter, corner, hilite, getDCArray(), getAnnotation()});

  // The line runs at the height of this port: a corner at x 10 and a width of 100 give 10 to 110.
  // The codes come out as right and top, but go in as top and right.
  const auto [right, top] = format.getFirstFieldPortCodes();
  const PointWd start{corner.x, corner.y + format.getPortPosition(top, right).top};
  const PointWd end{corner.x + format.getTotalWidth(), start.y};
  painter.setLineAttributes(hilite.getLineStyle(getDCArray()));
  painter.setFillAttributes(hilite.getFillStyle(getDCArray()));
  painter.drawLineWd(start, end);

  const auto size = static_cast<int16_t>(chart.getPortSymbolSize() / 30);
  KlPortSymbol{getPortSymbol(LinkEnd::start), start, size, KlPortSymbol::toRight}.draw(painter);
  KlPortSymbol{getPortSymbol(LinkEnd::end), end, size, KlPortSymbol::toLeft}.draw(painter);
}

}  // namespace engine
