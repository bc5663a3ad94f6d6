/*
 * Connects boxes and object containers with the functions that work on them. Attributes go through
 * the families, while coordinates, insertion and container values are direct calls with the
 * object's handle. A new container is inserted by its constructor, but a wrapped handle is left as
 * it was found.
 */
#include "wrapper/boxes.h"

#include "wrapper/chart.h"
#include "wrapper/core/family.h"

namespace wrapper {
namespace {

constexpr Family kBoxes{.type = ObjectType::box,
                        .create = ycCreateBox,
                        .remove = ycDeleteBox,
                        .set = ycSetBoxAttr,
                        .get = ycGetBoxAttr,
                        .setPointer = ycSetBoxPtrAttr,
                        .staysWithParent = true};
constexpr Family kBoxTemplate = templateOf(kBoxes);
constexpr Family kObjectContainers{ObjectType::container, ycCreateOC, ycDeleteOC, ycSetOCAttr,
                                   ycGetOCAttr};

}  // namespace

GfBox::GfBox(GfChart& chart, BoxMode mode) : Typed(kBoxes, chart, int32_t(mode)) {}
GfBox::GfBox(GfClient& client, Handle handle) : Typed(kBoxes, client, handle, Ownership::refers) {}

// Addresses the client instead of a box, so the defaults can be set before any box exists.
AspectOf<BoxAttr> GfBox::defaults(GfClient& client) { return {client, {&kBoxTemplate}}; }

std::optional<Point> GfBox::getCoord(const GfChart& chart, BoxMeasure measure) const {
  return askForPoint([&](int32_t* x, int32_t* y) {
    return call(ycGetBoxCoord, chart.getHandle(), getHandle(), int32_t(measure), x, y);
  });
}

// The node and the chart are ignored: a box keeps the mark itself, under the name of the field.
void GfBox::delegateSetFieldMarkType(GfObject&, GfChart&, TextView field, MarkType type) {
  set(BoxAttr::activeField, type, field);
}

// A box that is not placed or not visible has nothing to redraw, so the chart is spared the
// update.
void GfBox::delegateUpdate(GfChart& chart) {
  if (get(BoxAttr::isPlaced) && get(BoxAttr::visible)) chart.update(this);
}

GfObjectContainer::GfObjectContainer(GfChart& chart, ContainerKind kind)
    : Typed(kObjectContainers, chart, int32_t(kind)) {
  insert();
}

GfObjectContainer::GfObjectContainer(GfClient& client, Handle handle)
    : Typed(kObjectContainers, client, handle, Ownership::refers) {}

int GfObjectContainer::insert() { return call(ycInsertOC, getHandle()); }
int GfObjectContainer::remove() { return call(ycRemoveOC, getHandle()); }

int GfObjectContainer::setValues(ContainerValues mode, Values values) {
  return call(ycSetOCValues, getHandle(), int32_t(mode), values.x, values.y, values.width,
              values.height);
}

// Values are handed out only on success, so that a failure cannot be mistaken for a container at
// 0, 0 without size.
std::optional<GfObjectContainer::Values> GfObjectContainer::getValues(ContainerValues mode) const {
  Values values;
  const int result = call(ycGetOCValues, getHandle(), int32_t(mode), &values.x, &values.y,
                          &values.width, &values.height);
  return result == Result::ok ? std::optional(values) : std::nullopt;
}

}  // namespace wrapper
