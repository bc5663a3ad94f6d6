#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "vocabulary/attribute.h"
#include "wrapper/core/object.h"

namespace vocabulary {
struct GsLinkAttr;
struct GsNodeAttr;
struct PaneAttr;
}  // namespace vocabulary

// Which C++ values stand for the value of an attribute, by the type that its name has.
namespace wrapper {

// The wrapper class of each kind of object. These are never called.
GfObject* wrapperFor(ObjectAttr*);
class GfAxis* wrapperFor(AxisAttr*);
class GfBox* wrapperFor(BoxAttr*);
class GfCalendar* wrapperFor(CalendarAttr*);
class GfChart* wrapperFor(ChartAttr*);
class GfCollection* wrapperFor(CollectionAttr*);
class GfObjectContainer* wrapperFor(ContainerAttr*);
class GfCurve* wrapperFor(CurveAttr*);
class GfDataContainer* wrapperFor(DataContainerAttr*);
class GfFormat* wrapperFor(FormatAttr*);
class GfFrame* wrapperFor(FrameAttr*);
class GfInclGraphic* wrapperFor(GraphicAttr*);
class GfGrid* wrapperFor(GridAttr*);
class GfHighlight* wrapperFor(HighlightAttr*);
class GfInterval* wrapperFor(IntervalAttr*);
class GfLayer* wrapperFor(LayerAttr*);
class GfLayouter* wrapperFor(LayouterAttr*);
class GfLink* wrapperFor(LinkAttr*);
class GfLinkRouter* wrapperFor(LinkTypeAttr*);
class GfNode* wrapperFor(NodeAttr*);
class GfPageLayout* wrapperFor(PageLayoutAttr*);
class GfPane* wrapperFor(PaneAttr*);
class GfPhantom* wrapperFor(PhantomAttr*);
class GfPosition* wrapperFor(PositionAttr*);
class GfProfile* wrapperFor(ProfileAttr*);
class GfProject* wrapperFor(ProjectAttr*);
class GfRect* wrapperFor(RectAttr*);
class GfSection* wrapperFor(SectionAttr*);
class GfStructure* wrapperFor(StructureAttr*);
class GfSymbol* wrapperFor(SymbolAttr*);
class GfTime* wrapperFor(TimeAttr*);
class GfView* wrapperFor(ViewAttr*);
class GfgsNode* wrapperFor(GsNodeAttr*);
class GfgsLink* wrapperFor(GsLinkAttr*);

template <class Named>
concept NamesAnObject = requires(Named* names) {
  wrapperFor(names);
};
template <NamesAnObject Named>
using WrapperOf = std::remove_pointer_t<decltype(wrapperFor(static_cast<Named*>(nullptr)))>;

// In place of a number, an enum or an object: a code with a meaning of its own, such as kAsNode.
struct Code {
  int32_t value;
};
// In place of a number or of one object: any object, such as a collection of the wanted ones.
struct AnyObject {
  const GfObject& object;
};

// Nothing is narrowed or converted on its way, or a text would pass for a `bool`.
template <class Value>
concept Whole = std::integral<Value> && !std::same_as<Value, bool> && sizeof(Value) <= 4;
template <class Value>
concept Textual =
    std::convertible_to<Value, TextView> && !std::is_null_pointer_v<std::remove_cvref_t<Value>>;

template <class Named, class Value>
consteval bool standsFor() {
  if constexpr (std::same_as<Named, Chars>) {
    return Textual<Value>;
  } else if constexpr (std::same_as<Named, Moment>) {
    return Whole<Value> || Textual<Value>;
  } else if constexpr (std::same_as<Named, Pointer>) {
    return std::same_as<Value, int64_t> || std::is_pointer_v<Value> ||
           std::is_null_pointer_v<Value>;
  } else if constexpr (std::same_as<Named, bool> || std::same_as<Named, double>) {
    return std::same_as<Value, Named>;
  } else if constexpr (std::same_as<Value, Code> || std::same_as<Value, AnyObject>) {
    return true;
  } else if constexpr (std::is_enum_v<Named>) {
    return std::same_as<Value, Named>;
  } else if constexpr (std::is_integral_v<Named>) {
    return Whole<Value>;
  } else if constexpr (NamesAnObject<Named>) {
    return std::convertible_to<Value, const WrapperOf<Named>*>;
  } else {
    return false;
  }
}
template <class Value, class Named>
concept ValueOf = standsFor<Named, std::decay_t<const Value&>>();

template <class Named, class Value>
void put(Access& access, const Value& value) {
  if constexpr (Textual<const Value&>) {
    access.text = TextView(value);
  } else if constexpr (std::same_as<Named, Pointer>) {
    access.form = Access::Form::pointer;
    if constexpr (!std::is_null_pointer_v<Value>) access.pointer = reinterpret_cast<int64_t>(value);
  } else if constexpr (std::same_as<Named, double>) {
    access.form = Access::Form::real;
    access.real = value;
  } else if constexpr (std::same_as<Value, Code>) {
    access.value = value.value;
  } else if constexpr (std::same_as<Value, AnyObject>) {
    access.value = value.object.getHandle();
  } else if constexpr (NamesAnObject<Named>) {
    access.value = handleOf(value);
  } else {
    access.value = static_cast<int32_t>(value);
  }
}

// A key goes where the engine looks for it: a layer beside the value, anything else in its place.
template <class Key, class Value>
void putKey(Access& access, const Value& key) {
  put<Key>(access, key);
  if constexpr (std::same_as<Key, LayerAttr>) access.layer = access.value;
}

template <class Named>
constexpr void prepareAnswer(Access& access) {
  access.wantsText = std::same_as<Named, Chars>;
  access.wantsNumber = std::same_as<Named, int> || std::is_enum_v<Named>;
  if (std::same_as<Named, Pointer>) access.form = Access::Form::pointer;
  if (std::same_as<Named, double>) access.form = Access::Form::real;
}

}  // namespace wrapper
