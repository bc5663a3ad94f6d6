#pragma once

#include <cstdint>

// The names of attributes. Each is a constant that knows its id, the kind of object that has it,
// whether it can be set or read, and the type of its value:
//
//   struct LayerAttr : Names<LayerAttr, ObjectAttr> {
//     static constexpr Both<int> height{6};
//     static constexpr Both<int> verticalOffset{1028, 7};   // with an alias
//     static constexpr Both<HighlightAttr> hilite{3};       // the handle of a highlight
//     static constexpr Get<int> colors{1912, Through{1919}};  // colors[0] to colors[7]
//   };
//
// A value is an `int`, a `uint32_t` (seconds, ARGB), a `bool`, a `double`, an enum, one of the four
// types below, or the names of another kind of object for a handle. An action has none.
namespace vocabulary {

struct Chars;    // a text
struct Moment;   // a time, in the form that the client has chosen
struct Pointer;  // 64 bits
// The engine fills an object of the caller's.
template <class Kind>
struct Filled;

enum Ways { kSet = 1, kGet = 2, kBoth = kSet | kGet };

// The last id of a range.
struct Through {
  int32_t id;
};

// `Key` is a second input, where the value depends on one.
template <class Owner, Ways allowed, class Value, class Key = void>
struct Attr {
  static constexpr Ways ways = allowed;

  int32_t ids[4]{};  // the id and its aliases
  int32_t last = 0;  // of a range; else 0

  explicit constexpr Attr(int32_t id, int32_t second = 0, int32_t third = 0, int32_t fourth = 0)
      : ids{id, second, third, fourth} {}
  constexpr Attr(int32_t first, Through end) : ids{first}, last(end.id) {}

  constexpr operator int32_t() const { return ids[0]; }
  // One of a range, counted from its first id.
  constexpr Attr operator[](int32_t index) const {
    return Attr(last < ids[0] ? ids[0] - index : ids[0] + index);
  }
};

struct NoNames {};

// Base of the names of one kind of object, which also has those of `Base`.
template <class Owner, class Base = NoNames>
struct Names : Base {
  template <class Value = void, class Key = void>
  using Set = Attr<Owner, kSet, Value, Key>;
  template <class Value, class Key = void>
  using Get = Attr<Owner, kGet, Value, Key>;
  template <class Value, class Key = void>
  using Both = Attr<Owner, kBoth, Value, Key>;
};

struct AreaAttr;
struct AxisAttr;
struct BandAttr;
struct BoxAttr;
struct CalendarAttr;
struct ChartAttr;
struct ClientAttr;
struct CollectionAttr;
struct ContainerAttr;
struct CurveAttr;
struct DataContainerAttr;
struct DictionaryAttr;
struct FieldAttr;
struct FormatAttr;
struct FrameAttr;
struct GraphicAttr;
struct GridAttr;
struct HighlightAttr;
struct IntervalAttr;
struct LayerAttr;
struct LayouterAttr;
struct LinkAttr;
struct LinkTypeAttr;
struct NodeAttr;
struct PageLayoutAttr;
struct PhantomAttr;
struct PositionAttr;
struct PrinterAttr;
struct ProfileAttr;
struct ProjectAttr;
struct RectAttr;
struct RibbonAttr;
struct ScaleAttr;
struct SectionAttr;
struct SelectorAttr;
struct StructureAttr;
struct SymbolAttr;
struct TimeAttr;
struct ValueLineAttr;
struct ViewAttr;

// What objects of every kind have.
struct ObjectAttr : Names<ObjectAttr> {
  static constexpr Both<Pointer> userValue{200};  // the caller's own; the engine only keeps it
  static constexpr Set<int> id{38};  // the value or the text, as the owner's table wants it
};

}  // namespace vocabulary
