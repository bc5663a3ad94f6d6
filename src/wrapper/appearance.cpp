/*
 * Ties highlights, formats, layers, symbols and pictures to the functions that work on them. A
 * Family bundles the create, delete, set and get functions of one sort of object, and the
 * constructors pass it to Typed, whose attribute calls then go through it. A constructor that
 * takes a chart or project makes a new object, while one that takes a client and a handle wraps an
 * existing object with Ownership::refers. Layers override write and read, because their shape
 * attribute carries the round corners too.
 */
#include "wrapper/appearance.h"

#include "api/typed/graphics.h"
#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

constexpr Family kHighlights{ObjectType::highlight, ycCreateHlt, ycDeleteHlt, ycSetHltAttr,
                             ycGetHltAttr};
constexpr Family kFormats{ObjectType::format, ycCreateFmt, ycDeleteFmt, ycSetFmtAttr, ycGetFmtAttr};
// Fields have no handle of their own, so this family has no type and no create or delete function.
// Each access goes to the format's handle plus the name in access.field. The start value makes an
// unread dataField −1, since 0 is what the other attributes start with.
constexpr Family kFields{
    .write =
        [](YcClientId client, Handle format, const Access& access) {
          return ycSetFieldAttr(client, format, access.field, access.id, access.value,
                                access.text.c_str());
        },
    .read =
        [](YcClientId client, Handle format, Access& access, Buffer buffer) {
          return ycGetFieldAttr(client, format, access.field, access.id, &access.value, buffer.size,
                                buffer.units);
        },
    .startValue = [](int32_t id) { return id == FieldAttr::dataField ? -1 : 0; }};
constexpr Family kLayers{ObjectType::layer, ycCreateLayer, ycDeleteLayer, ycSetLayerAttr,
                         ycGetLayerAttr};
constexpr Family kSymbols{ObjectType::symbol, ycCreateSymbol, ycDeleteSymbol, ycSetSymbolAttr,
                          ycGetSymbolAttr};
constexpr Family kGraphics{ObjectType::graphic,    ycCreateInclGraphic,  ycDeleteInclGraphic,
                           ycSetInclGraphicAttr,   ycGetInclGraphicAttr, ycSetInclGraphicPtrAttr,
                           ycGetInclGraphicPtrAttr};

}  // namespace

// The answer starts as false, so a call that fails without writing to it counts as not in use.
bool GfShared::isInUse() const {
  bool inUse = false;
  call(api::isInUse, getHandle(), &inUse);
  return inUse;
}

// Highlights

GfHighlight::GfHighlight(GfChart& chart) : Typed(kHighlights, chart, 0) {}
GfHighlight::GfHighlight(GfClient& client, Handle handle)
    : Typed(kHighlights, client, handle, Ownership::refers) {}

// Asks for the chart that holds this highlight and creates the new one there. Attributes are
// carried one by one through get and set, so one that is missing from the list keeps its start
// value in the copy; a new attribute has to be added to it by hand.
std::unique_ptr<GfHighlight> GfHighlight::copy() const {
  Handle holder = 0;
  if (call(ycGetIDFromSystem, getHandle(), &holder, nullptr, nullptr) != Result::ok) return nullptr;
  GfChart chart(*getClient(), holder);  // it may have no other wrapper
  auto other = std::make_unique<GfHighlight>(chart);
  const auto carry = [&](const auto&... names) { (other->set(names, get(names)), ...); };
  using Name = HighlightAttr;
  carry(Name::priority, Name::lineType, Name::lineColor, Name::lineThickness, Name::separatorColor,
        Name::fillColor, Name::fillPattern, Name::patternBackgroundColor, Name::strikePattern,
        Name::strikeColor);
  return other;
}

// Formats

GfFormat::GfFormat(GfChart& chart, FormatKind kind) : Typed(kFormats, chart, int32_t(kind)) {}
GfFormat::GfFormat(GfClient& client, Handle handle)
    : Typed(kFormats, client, handle, Ownership::refers) {}

AspectOf<FieldAttr> GfFormat::field(TextView name) const {
  return {*this, {.family = &kFields, .field = Text(name)}};
}

// The first name is asked for with firstFieldName and the others with nextFieldName, so three
// fields take one first and two next. The order matters, as each next continues from the request
// before it.
std::vector<Text> GfFormat::fieldNames() const {
  std::vector<Text> names;
  for (int count = get(FormatAttr::fieldCount); count > 0; --count) {
    names.push_back(get(names.empty() ? FormatAttr::firstFieldName : FormatAttr::nextFieldName));
  }
  return names;
}

GfTableFormat::GfTableFormat(GfChart& chart) : GfFormat(chart, FormatKind::table) {
  set(FormatAttr::sizesColumns, false);
}

// Wrapping a handle writes to the existing format, so whatever else shows this format is affected
// as well.
GfTableFormat::GfTableFormat(GfClient& client, Handle handle) : GfFormat(client, handle) {
  set(FormatAttr::sizesColumns, false);
}

// Layers

GfLayer::GfLayer(GfChart& chart, LayerKind kind) : Typed(kLayers, chart, int32_t(kind)) {}
GfLayer::GfLayer(GfClient& client, Handle handle)
    : Typed(kLayers, client, handle, Ownership::refers) {}

// Splits the combined value: the quotient by kCornersFactor is the corners, the remainder the
// shape. The mask gives the remainder only while the factor is a power of two. Both parts are
// written even if the first fails, and the first failure is what the caller gets.
int GfLayer::write(Access& access) {
  if (access.id != LayerAttr::shape) return GfObject::write(access);
  // Has to come before the mask, which removes the corners from access.value.
  Access corners{.id = LayerAttr::roundCorners, .value = access.value / kCornersFactor};
  access.value &= kCornersFactor - 1;
  const int result = GfObject::write(access);
  const int resultOfCorners = GfObject::write(corners);
  return result != Result::ok ? result : resultOfCorners;
}

// Reverses write by adding the corners, times the factor, to the shape. The result is that of
// reading the shape alone.
int GfLayer::read(Access& access) const {
  if (access.id != LayerAttr::shape) return GfObject::read(access);
  Access corners{.id = LayerAttr::roundCorners};
  GfObject::read(corners);
  // Stays in place as the answer if the read leaves the value untouched.
  access.value = int32_t(LayerShape::rectangle);
  const int result = GfObject::read(access);
  access.value += corners.value * kCornersFactor;
  return result;
}

void GfLayer::delegateSetFieldMarkType(GfObject& node, GfChart& chart, TextView field,
                                       MarkType type) {
  // An object that is not a GfNode gives null here and is passed over silently.
  if (const auto* const bar = dynamic_cast<GfNode*>(&node)) {
    bar->in(chart).setWithText(ChartNodeAttr::layerFieldMarkType, type, this, field);
  }
}

// Symbols and pictures

GfSymbol::GfSymbol(GfProject& project, int32_t number) : Typed(kSymbols, project, number) {}
GfSymbol::GfSymbol(GfClient& client, Handle handle)
    : Typed(kSymbols, client, handle, Ownership::refers) {}

GfInclGraphic::GfInclGraphic(GfObject& parent) : Typed(kGraphics, projectFor(parent), 0) {}
// Scales in proportion and rounds down: a picture of 200 by 101 at width 50 gives 5050 / 200 = 25.
// The product is formed in 64 bits, as it can exceed 32.
int GfInclGraphic::heightAt(int width) const {
  int32_t naturalWidth = 0, naturalHeight = 0;
  call(api::getSizeOf, getHandle(), &naturalWidth, &naturalHeight);
  // Also keeps the division below from dividing by zero.
  if (naturalWidth < 1) return 0;
  return static_cast<int>(int64_t{width} * naturalHeight / naturalWidth);
}

GfInclGraphic::GfInclGraphic(GfClient& client, Handle handle)
    : Typed(kGraphics, client, handle, Ownership::refers) {}

}  // namespace wrapper
