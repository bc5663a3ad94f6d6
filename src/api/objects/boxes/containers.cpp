/*
 * Creates, places and configures the free containers that show an object in a chart. Attribute
 * calls go through kContainerRows, which ties attributes to fields, methods or small functions,
 * and rows wrapped in moving() have the container invalidated both before and after a change.
 * Objects are translated on the way: a project node becomes its node in the container's chart, and
 * reading gives back the owner. Creating a container does not insert it into a chart; that takes a
 * call of its own. The placement functions bypass the table and check their mode themselves.
 */
#include "api/commands/object_kind.h"
#include "engine/core/chart/chart.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/rect.h"

namespace api {
namespace {

constexpr ObjectKind kContainerKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      // Any kind but a rectangle yields null instead of an object. A new container sits at the
      // default point and measures 1000 by 1000 until it is placed.
      if (ContainerKind{kind} != ContainerKind::rectangle) return nullptr;
      return make<YcFreeRectOC>(&client.system(), PointWd{}, SizeWd{1000, 1000});
    },
    .includes = is<YcFreeOC>,
    .createError = Result::unknownContainerKind,
    .remove =
        [](KlObject& object) {
          YcFreeOC& container = objectAs<YcFreeOC>(object);
          // Both links, to the chart and to the reference object, are cut while the container
          // still exists, so deleteFromOwner() has to come last.
          container.removeFromChart();
          container.detachFromReference();
          deleteFromOwner(container);
        },
};

// A node of the project stands for its node in the container's chart.
void showObject(YcFreeOC& container, KlObject* object) {
  // A null object passes the cast as null and ends up clearing what the container shows. The same
  // happens if the chart has no node for the project node. Without a chart there is nothing to
  // translate into, and the object goes to the KlFreeObject cast as it is.
  auto* const node = dynamic_cast<YcProjectNode*>(object);
  YcChart* const chart = container.getChart();
  if (node && chart) {
    if (node->getProject() != chart->getProject()) refuse(Result::foreignObject);
    object = node->getChartNode(*chart);
  }
  container.setFreeObject(object ? &objectAs<KlFreeObject>(*object) : nullptr);
}

// Reverses showObject(): for a drawn node it returns the owner of the node's compound object,
// which is what the caller can name. Other objects, and null, are returned unchanged.
KlObject* shownObject(YcFreeOC& container) {
  const auto* const node = dynamic_cast<const YcStructNode*>(container.getFreeObject());
  return node ? node->getCompoundObject()->getOwner() : container.getFreeObject();
}

// The node or box, for their drawn objects have no handles.
KlObject* referenceObject(YcFreeOC& container) {
  const auto* const area = dynamic_cast<const YcAreaObject*>(container.getReferenceObject());
  return area ? area->getOwner() : container.getReferenceObject();
}

void setShowing(YcFreeOC& container, Showing showing) {
  // The unpainted variants change visibility just as the plain ones do; they differ only in
  // whether setShowingAndRepaint() invalidates afterwards.
  const bool on = showing == Showing::on || showing == Showing::onUnpainted;
  container.setVisibility(on ? Visibility::shown : Visibility::hidden);
}

void setShowingAndRepaint(YcFreeOC& container, Showing showing) {
  setShowing(container, showing);
  if (showing == Showing::on || showing == Showing::off) container.invalidate();
}

void setContainerPriority(YcFreeOC& container, int priority) {
  // Stored tenfold and divided by 10 when read, so 7 is kept as 70 and read as 7. The row limits
  // priorities to -1000 to 1000, hence at most 10000 in size, which fits int16_t; a wider range
  // would have to stay within 3276.
  container.priorityBase = static_cast<int16_t>(10 * priority);
  // The new base must be stored first, so that the repeated insertion finds it.
  if (container.hasPriority()) container.insertIntoChart();
}

int fillContainerFieldRect(YcFreeOC& container, YcRect& rect, std::u16string_view field) {
  RectWd found;
  const int result = container.getFieldRect(found, field);
  // On failure the caller's rectangle keeps its former content.
  if (result == Result::ok) rect.setRect(found);
  return result;
}

// It is repainted where it was, and where it is afterwards.
enum { kMovesContainer = 1 };
// The same bit is given to on() and then(), so that repaintContainer() sees it both before and
// after the change. Wrap any row whose change alters where or how the container is drawn.
constexpr Attribute moving(Attribute row) { return row.on(kMovesContainer).then(kMovesContainer); }

constexpr Attribute anyShowing(Attribute row) {
  return row.oneOf<Showing::off, Showing::on, Showing::offUnpainted, Showing::onUnpainted>();
}

// An attribute that reads differently from how it is set has two rows. Showing, for example,
// accepts four values but reads back as on or off, since only visibility is kept. A few rows, such
// as clipToBox and priority, are not wrapped in moving(), so setting them causes no repaint from
// here.
constexpr AttributeRows kContainerRows = attributes({
    gets(ContainerAttr::kind, [](YcFreeRectOC&) { return ContainerKind::rectangle; }),
    moving(value<showObject, shownObject>(ContainerAttr::object)),
    moving(value<&YcFreeOC::extentMode>(ContainerAttr::extentRule))
        .oneOf<ExtentRule::ofObject, ExtentRule::own, ExtentRule::ownTopLeft,
               ExtentRule::heightOfObject, ExtentRule::widthOfObject, ExtentRule::widthByHeight,
               ExtentRule::heightByWidth, ExtentRule::sizeOfObject>(),
    moving(value<&YcFreeOC::originCode>(ContainerAttr::origin)),
    gets<referenceObject>(ContainerAttr::referenceObject),
    moving(value<&YcFreeOC::referencePointCode>(ContainerAttr::referencePoint)),
    moving(value<&YcFreeOC::connectToReference>(ContainerAttr::connectToReference)).onOff(),

    moving(value<&YcFreeOC::setHilite, &YcFreeOC::getHilite>(ContainerAttr::hilite)),
    anyShowing(sets<setShowingAndRepaint>(ContainerAttr::showing)),
    anyShowing(sets<setShowing>(ContainerAttr::showingUnpainted)),
    gets(ContainerAttr::showing,
         [](YcFreeOC& container) { return container.isHidden() ? Showing::off : Showing::on; }),
    sets<setContainerPriority>(ContainerAttr::priority).in<-1000, 1000>(),
    gets(ContainerAttr::priority, [](YcFreeOC& container) { return container.priorityBase / 10; }),
    sets(ContainerAttr::clipTo,
         [](YcFreeOC& container, YcRect* rect) {
           // A null rectangle sets a default RectWd as the clip rectangle.
           container.setClipRect(rect ? rect->getRect() : RectWd{});
         }),
    gets(ContainerAttr::clipRect,
         [](YcFreeOC& container, YcRect& rect) { rect.setRect(container.getClipRect()); }),
    value<&YcFreeOC::clipToBox>(ContainerAttr::clipToBox),

    moving(value<&YcFreeOC::setMarkType, &YcFreeOC::getMarkType>(ContainerAttr::markType)),
    value<&YcFreeOC::setIdentifiable, &YcFreeOC::isIdentifiable>(ContainerAttr::identifiable)
        .onOff(),
    value<&YcFreeOC::hotRegionMargin>(ContainerAttr::hotRegionMargin).atLeast<0>(),
    gets<fillContainerFieldRect>(ContainerAttr::fieldRect),
});

// Runs for reads too, so call.sets is tested; otherwise merely asking for an attribute would
// invalidate the container.
void repaintContainer(Call& call, uint32_t bits) {
  if (call.sets && (bits & kMovesContainer)) objectAs<YcFreeOC>(*call.object).invalidate();
}

// The hook before the change must return a result, and the comma expression makes it Result::ok in
// every case, so repainting cannot stop a change.
constexpr Attributes kContainer{
    .rows = kContainerRows,
    .before = [](Call& call, uint32_t needs) { return repaintContainer(call, needs), Result::ok; },
    .after = repaintContainer};

// Casting an integer to the enum does not check it, so the value is compared with the three known
// modes before it is used.
ContainerValues checkedMode(int32_t value) {
  const ContainerValues mode{value};
  if (mode != ContainerValues::rectangle && mode != ContainerValues::offsets &&
      mode != ContainerValues::world) {
    refuse(Result::unknownMode);
  }
  return mode;
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(OC, kContainerKind)
YC_ATTRIBUTE_FUNCTIONS(OC, only<YcFreeOC, kContainer>)

int ycInsertOC(YcClientId clientId, YcHandle container) {
  return command(__func__, clientId, {container},
                 [&](YcClient& client) { client.find<YcFreeOC>(container).insertIntoChart(); });
}

int ycRemoveOC(YcClientId clientId, YcHandle container) {
  return command(__func__, clientId, {container},
                 [&](YcClient& client) { client.find<YcFreeOC>(container).removeFromChart(); });
}

int ycSetOCValues(YcClientId clientId, YcHandle handle, int32_t mode, int32_t x, int32_t y,
                  int32_t width, int32_t height) {
  return command(__func__, clientId, {handle, mode, x, y, width, height}, [&](YcClient& client) {
    client.find<YcFreeRectOC>(handle).setPlacement(checkedMode(mode), {x, y}, {width, height});
  });
}

int ycGetOCValues(YcClientId clientId, YcHandle handle, int32_t mode, int32_t* x, int32_t* y,
                  int32_t* width, int32_t* height) {
  return query(__func__, clientId, {handle, mode, x, y, width, height}, [&](YcClient& client) {
    // Written before the handle and mode are checked, so a refused call leaves -1 in the outputs
    // rather than old values.
    for (int32_t* const value : {x, y, width, height}) put(value, -1);
    const YcFreeRectOC& container = client.find<YcFreeRectOC>(handle);
    // Only the offsets mode reads the offset; rectangle and world both give the position. The size
    // does not depend on the mode.
    const PointWd position = checkedMode(mode) == ContainerValues::offsets
                                 ? container.getOffset()
                                 : container.getPosition();
    const SizeWd size = container.getSize();
    put(x, position.x);
    put(y, position.y);
    put(width, size.width);
    put(height, size.height);
  });
}
