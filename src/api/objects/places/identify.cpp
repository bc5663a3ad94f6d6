/*
 * Answers what lies under one pixel of a view, from whole objects down to fields, layers, ribbons,
 * curve points, link parts, intervals and sashes. The entry points resolve their handles through
 * the client inside query or command. Apart from the plain object lookup and the hot region of a
 * view itself, they build a Pixel first, which refuses a view without a chart and refreshes the
 * canvas origin before coordinates are converted. The helpers then ask the chart's objects with
 * the pixel's corner or one of its rectangles, and report through refuse what cannot be answered.
 */
#include "vocabulary/identify.h"

#include "api/commands/command.h"
#include "api/typed/views.h"
#include "calendar/api_objects.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/views/chart_view.h"
#include "engine/layers/compound.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/ribbons/ribbon.h"
#include "engine/scales/scale.h"

namespace api {
namespace {

// One pixel of a view.
class Pixel {
 public:
  // The chart is tested first because chart() dereferences the pointer without a check. The canvas
  // origin is refreshed before the repaint context is built, and that context lives as long as the
  // pixel, so whatever is asked in between runs within it.
  Pixel(YcView& view, PointDv point) : view_(view), point_(point) {
    if (!view.getChart()) refuse(Result::noCanvas);
    view.updateCanvasOrigin();
    asPainted_.emplace(chart(), &view);
  }

  YcView& view() const { return view_; }
  YcChart& chart() const { return *view_.getChart(); }
  PointDv point() const { return point_; }
  PointWd corner() const { return view_.getCanvas().dvToWd(point_); }
  // Up to the corner of the next pixel, and exactly this one.
  RectWd toNext() const {
    // The far corner is converted from the next pixel rather than computed from a scale, so the
    // rectangle grows and shrinks with the zoom of the view.
    const PointWd near = corner(), far = view_.getCanvas().dvToWd({point_.x + 1, point_.y + 1});
    return {near.x, near.y, far.x, far.y};
  }
  // Takes one unit off the far sides so that neighbouring pixels share no edge. If this corner
  // lies at 50 and the next at 60, toNext() spans 50 to 60 and area() 50 to 59.
  RectWd area() const { return widened(toNext(), {0, 0, -1, -1}); }

  // These refuse what belongs to another chart or project.
  template <class T>
  T& ofChart(T& object) const {
    // Charts are compared by address. The object itself is returned so that the check can be
    // wrapped around an argument at the point of use.
    if (object.getChart() != &chart()) refuse(Result::foreignObject);
    return object;
  }
  template <class T>
  T& ofProject(T& item) const {
    if (item.getProject() != chart().getProject()) refuse(Result::foreignObject);
    return item;
  }

 private:
  YcView& view_;
  PointDv point_;
  // Optional because it needs the chart, which is known to exist only once the constructor's body
  // has tested it.
  std::optional<YcChartSystem::RepaintContext> asPainted_;
};

// The first answer at one of the four corners of the pixel.
HotRegion regionAtCorners(const Pixel& pixel, const auto& object) {
  // The pixel's own corner is asked first, then the others in the order of the list. Where two
  // regions meet inside one pixel, the earlier corner therefore decides.
  const auto [x1, y1, x2, y2] = pixel.area();
  for (const PointWd corner :
       {PointWd{x1, y1}, PointWd{x2, y1}, PointWd{x1, y2}, PointWd{x2, y2}}) {
    if (const HotRegion region = object.identifyHotRegion(corner); region != HotRegion::none) {
      return region;
    }
  }
  return HotRegion::none;
}

// Nothing for a node that the chart does not have.
std::optional<HotRegion> hotRegionOf(const Pixel& pixel, KlObject& object) {
  // A node is asked through its counterpart in the chart, and without one the result is nullopt,
  // which is different from HotRegion::none: the caller then puts no region at all. Objects that
  // are neither nodes nor free containers give none.
  if (const auto* const node = dynamic_cast<YcProjectNode*>(&object)) {
    const YcStructNode* const chartNode = pixel.ofProject(*node).findChartNode(pixel.chart());
    return chartNode ? std::optional(regionAtCorners(pixel, *chartNode)) : std::nullopt;
  }
  const auto* const container = dynamic_cast<YcFreeOC*>(&object);
  return container ? regionAtCorners(pixel, pixel.ofChart(*container)) : HotRegion::none;
}

// Along its side a border box is asked at the chart's edge, wherever the pixel is.
RectWd areaForBox(const Pixel& pixel, const YcBox& box) {
  // The area keeps its size and is shifted along one axis only. For a box at the top and a pixel
  // whose area starts at x1 = 120, the shift is 2 - 120 = -118, so the area starts at x = 2 while
  // y stays. For a box at the left or right, y is shifted in the same way. The class test is
  // exact: a plain YcBox keeps the true area, and objects of derived classes go on to the border
  // lookup.
  constexpr int32_t justInside = 2;
  const RectWd area = pixel.area();
  if (box.isA() == YcBox::classId) return area;
  const BorderSide side = pixel.chart().getBorderBoxPosition(box);
  const bool across = side == BorderSide::top || side == BorderSide::bottom;
  return moved(area, across ? PointWd{justInside - area.x1, 0} : PointWd{0, justInside - area.y1});
}

// Whatever lies over its bar.
YcProjectNode* nodeUnder(const Pixel& pixel) {
  // The cast gives null both when nothing is hit and when the hit is no project node.
  return dynamic_cast<YcProjectNode*>(
      pixel.chart().identifyObject(pixel.area(), YcCompoundObj::classId));
}

// Null also when the node under the pixel has no counterpart in this chart or its counterpart is
// not a bar node.
YcBarNode* barNodeUnder(const Pixel& pixel) {
  const YcProjectNode* const node = nodeUnder(pixel);
  return node ? dynamic_cast<YcBarNode*>(node->findChartNode(pixel.chart())) : nullptr;
}

// Returns the object that the caller reports as owner and fills in the name. The first class that
// fits decides how to ask, and whatever is left must be a layer definition or is refused. Where
// there is no counterpart in the chart to ask, the result is null and the name stays as it was
// passed in.
KlObject* fieldOf(const Pixel& pixel, KlObject& object, KlString& name) {
  KlPainter& painter = pixel.view().getPainter();
  const auto ask = [&](auto* asked) {
    return asked ? asked->identifyField(painter, pixel.area(), name) : nullptr;
  };
  if (auto* const box = dynamic_cast<YcBox*>(&object)) {
    return pixel.ofChart(*box).identifyField(painter, areaForBox(pixel, *box), name);
  }
  if (auto* const node = dynamic_cast<YcProjectNode*>(&object)) {
    pixel.ofProject(*node);
    // The line above is called for its refusal alone. Legend nodes go through getChartNode and
    // others through findChartNode, whose null result is caught by ask.
    return ask(node->isLegend() ? node->getChartNode(pixel.chart())
                                : node->findChartNode(pixel.chart()));
  }
  if (auto* const link = dynamic_cast<YcProjectLink*>(&object)) {
    return ask(pixel.ofProject(*link).findChartLink(pixel.chart()));
  }
  if (auto* const container = dynamic_cast<YcFreeRectOC*>(&object)) {
    return ask(&pixel.ofChart(*container));
  }
  // A layer definition has no place of its own in the chart, so the bar node under the pixel is
  // asked on its behalf.
  const auto& layer = objectAs<YcLayerDef>(object, Result::wrongClass);
  const YcBarNode* const bar = barNodeUnder(pixel);
  return bar ? bar->identifyField(&layer, painter, pixel.area(), name) : nullptr;
}

// The mode arrives as a cast integer, so it is checked before the bar is asked for the next layer.
// No earlier hit is passed in; a search for the next one gives the bar just the rectangle.
YcCompoundObj::LayerHit searchLayers(YcCompoundObj& bar, const RectWd& rect, LayerSearch search) {
  using enum LayerSearch;
  if (search == first || search == firstWithLabels) {
    return bar.identifyFirstLayer(rect, search == firstWithLabels);
  }
  if (search != next && search != nextWithLabels) refuse(Result::unknownMode);
  return bar.identifyNextLayer(rect, search == nextWithLabels);
}

// An enum made from a caller's integer can hold a value outside the enumerators. Such a value
// matches no case and reaches the refusal below the switch.
YcCurve::Neighbour neighbourFor(CurvePointSearch search) {
  switch (search) {
    case CurvePointSearch::after:
      return YcCurve::Neighbour::after;
    case CurvePointSearch::before:
      return YcCurve::Neighbour::before;
    case CurvePointSearch::nearest:
      return YcCurve::Neighbour::nearest;
  }
  refuse(Result::unknownMode);
}

// Of several sections that the rectangle meets, the one nearest to the end of the link counts.
LinkRegion regionOf(const YcChartLink& link, const RectWd& rect) {
  const YcUnqLinkSect* const own = link.getSection();
  if (!own || !link.isDrawn()) refuse(Result::missesLink);
  // The annotation is tested before the sections, so it wins where its box overlaps one of them.
  if (const auto box = link.getAnnotationBox(); box && touches(*box, rect)) {
    return LinkRegion::annotation;
  }
  if (touches(own->getBoundingBox(), rect)) return LinkRegion::ownSection;

  std::optional<LinkRegion> region;
  // Each hit overwrites the one before. If the rectangle meets two sections and a port follows the
  // second, the first sets onTheWay and the second replaces it with atPort. The last object of a
  // chain has no successor and is not tested itself; it serves to tell whether the section before
  // it ends at a port.
  const auto search = [&](const YcLinkableObj* section, LinkRegion atPort, LinkRegion onTheWay) {
    for (; section && section->getNextObj(); section = section->getNextObj()) {
      if (!touches(section->getBoundingBox(), rect)) continue;
      region = section->getNextObj()->isKindOf(YcPort::classId) ? atPort : onTheWay;
    }
  };
  search(own->getFirstObj(), LinkRegion::atStartPort, LinkRegion::beforeOwnSection);
  // Must run after the other search, because its hits are meant to replace those found there.
  search(own->getNextObj(), LinkRegion::atEndPort, LinkRegion::behindOwnSection);
  if (!region) refuse(Result::missesLink);
  return *region;
}

// Sashes are numbered from kFirstSash, and 0 means that none was hit: index 0 gives kFirstSash, a
// negative index gives 0. The cast is made just to refuse views of another kind.
int32_t sashAt(const Pixel& pixel) {
  objectAs<YcChartView>(pixel.view(), Result::wrongViewKind);
  const int index = pixel.view().getPainter().findSplitBarArea(pixel.area());
  return index < 0 ? 0 : kFirstSash + index;
}

}  // namespace

// The inner braces build a temporary Pixel, so a view without a chart is refused here as well.
int identifyNode(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle* node) {
  return query(__func__, clientId, {view, x, y, node}, [&](YcClient& client) {
    put(node, handleOf(nodeUnder({client.find<YcView>(view), {x, y}})));
  });
}

}  // namespace api

using namespace api;

// Asks the view directly without a Pixel. The handle is tested before the type is read, since
// found may be null and typeOf needs an object.
int ycIdentifyObject(YcClientId clientId, YcHandle view, int32_t x, int32_t y, int32_t* type,
                     YcHandle* object) {
  return query(__func__, clientId, {view, x, y, type, object}, [&](YcClient& client) {
    const KlObject* const found = client.find<YcView>(view).identify({x, y});
    const Handle handle = handleOf(found);
    put(type, handle ? typeOf(*found) : ObjectType::none);
    put(object, handle);
  });
}

// Object 0 asks for the region of the view itself; any other handle asks for the region within
// that object. If the object is a node that is not in the chart, nothing is put into region.
int ycIdentifyHotRegion(YcClientId clientId, YcHandle viewHandle, int32_t x, int32_t y,
                        YcHandle object, int32_t* region) {
  return query(__func__, clientId, {viewHandle, x, y, object, region}, [&](YcClient& client) {
    auto& view = client.find<YcChartView>(viewHandle);
    const std::optional<HotRegion> found = object == 0
                                               ? view.identifyHotRegion({x, y})
                                               : hotRegionOf({view, {x, y}}, client.find(object));
    if (found) put(region, *found);
  });
}

// The call is registered under the name ycIdentifyField, so both entry points appear as the same
// function. The owner may be null, which is what ycIdentifyField passes.
int ycIdentifyFieldEx(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle object,
                      int32_t size, char16_t* field, YcHandle* owner) {
  const TextBuffer buffer{size, field};
  return query("ycIdentifyField", clientId, {view, x, y, object, buffer}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    KlString name;
    const KlObject* const found = fieldOf(pixel, client.find(object), name);
    buffer.write(name);
    put(owner, handleOf(found));
  });
}

int ycIdentifyField(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle object,
                    int32_t size, char16_t* field) {
  return ycIdentifyFieldEx(clientId, view, x, y, object, size, field, nullptr);
}

// The key selects the legend entry and must not be empty. Unlike fieldOf, this asks the box with
// the pixel's true area, without a shift to the chart's edge.
int ycIdentifyLegendField(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle legend,
                          YcText key, int32_t size, char16_t* field) {
  const TextBuffer buffer{size, field};
  return query(__func__, clientId, {view, x, y, legend, key, buffer}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    if (textOf(key).empty()) refuse(Result::unknownField);
    YcBox& box = pixel.ofChart(client.find<YcBox>(legend, Result::wrongClass));
    KlString name;
    box.identifyLegendField(textOf(key), pixel.view().getPainter(), pixel.area(), name);
    buffer.write(name);
  });
}

int ycIdentifyRibbon(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle scale,
                     YcHandle* ribbon) {
  return query(__func__, clientId, {view, x, y, scale, ribbon}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    if (const YcRibbon* const found = client.find<YcScale>(scale).identifyRibbon(pixel.corner())) {
      put(ribbon, handleOf(found));
    }
  });
}

// The node must have a bar in the chart of this view, otherwise noBarNode is refused. The region
// is put even when no layer was hit, together with the handle made from null.
int ycIdentifyLayer(YcClientId clientId, YcHandle view, int32_t x, int32_t y, int32_t mode,
                    YcHandle node, YcHandle* layer, int32_t* region) {
  return query(__func__, clientId, {view, x, y, mode, node, layer, region}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    const auto* const barNode =
        dynamic_cast<YcBarNode*>(client.find<YcProjectNode>(node).findChartNode(pixel.chart()));
    if (!barNode) refuse(Result::noBarNode);
    const auto hit = searchLayers(barNode->getBar(), pixel.toNext(), LayerSearch{mode});
    put(layer, handleOf(hit.layer ? &hit.layer->getLayerDef() : nullptr));
    put(region, hit.region);
  });
}

int ycIdentifyCurvePoint(YcClientId clientId, YcHandle view, int32_t x, int32_t y, int32_t mode,
                         YcHandle curve, int32_t* point) {
  return query(__func__, clientId, {view, x, y, mode, curve, point}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    const auto& asked = client.find<YcCurve>(curve);
    // The mode is translated while the arguments are evaluated, so an unknown one is refused
    // before the curve is searched.
    put(point, asked.identifyPoint(pixel.corner(), neighbourFor(CurvePointSearch{mode})));
  });
}

// The refusals run from general to specific: a chart that is no net chart, a link of another
// project, a link not shown in this chart, and finally, in regionOf, a pixel that misses the link.
int ycIdentifyLinkRegion(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle link,
                         int32_t* region) {
  return query(__func__, clientId, {view, x, y, link, region}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcChartView>(view), {x, y});
    if (!pixel.chart().isNetChart()) refuse(Result::unknownChartKind);
    const YcChartLink* const chartLink =
        pixel.ofProject(client.find<YcProjectLink>(link)).findChartLink(pixel.chart());
    if (!chartLink) refuse(Result::linkNotShown);
    put(region, regionOf(*chartLink, pixel.toNext()));
  });
}

int ycIdentifyInterval(YcClientId clientId, YcHandle view, int32_t x, int32_t y, YcHandle grid,
                       YcHandle startTime, YcHandle endTime, YcHandle* interval) {
  return query(__func__, clientId, {view, x, y, grid, interval}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    const auto found = client.find<YcCalendarGrid>(grid).identifyInterval(pixel.corner());
    if (!found) return;
    // Both time objects are optional, and both are looked up before either is changed. When no
    // interval was found, the return above leaves them untouched.
    auto* const start = client.findOrNull<calendar::KlUniqueTime>(startTime);
    auto* const end = client.findOrNull<calendar::KlUniqueTime>(endTime);
    if (start) start->setSeconds(found->start);
    if (end) end->setSeconds(found->end);
    // The origin is held weakly. The temporary made by lock() keeps it alive until the end of this
    // statement, which covers the making of the handle.
    put(interval, handleOf(found->origin.lock().get()));
  });
}

int ycProcessClick(YcClientId clientId, YcHandle view, YcText event, int32_t x, int32_t y,
                   int32_t keys, int32_t* result, YcHandle* object) {
  return command(__func__, clientId, {view, event, x, y, keys}, [&](YcClient& client) {
    const Pixel pixel(client.find<YcView>(view), {x, y});
    const std::u16string_view text = textOf(event);
    // Leading letters T are skipped and the next character decides. "TS" stops at index 1 and asks
    // for a sash, "TT" or an empty text finds no other character and processes the click, and "TX"
    // is refused.
    const std::size_t other = text.find_first_not_of(u"Tt");
    if (other != text.npos && (text[other] == u'S' || text[other] == u's')) {
      return put(result, sashAt(pixel));
    }
    // The results are reset before anything below can refuse, so a refused click leaves no old
    // effect or object behind. The sash branch returns earlier and does not touch object.
    put(result, ClickEffect::none);
    put(object, 0);
    if (other != text.npos) refuse(Result::emptyText);
    const YcChart::Click click =
        objectAs<YcChartView>(pixel.view(), Result::notImplemented).processClick({x, y});
    put(result, click.effect);
    put(object, handleOf(click.object));
  });
}
