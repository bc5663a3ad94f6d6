#pragma once

#include <climits>
#include <string>

#include "app/settings/symbolic_names.h"
#include "control/base/conversions.h"
#include "control/base/element.h"

// A property of a public class is one row, which says where its value is kept and how a change
// reaches the picture:
//
//   constexpr Property kOffset{Number{{RyLayerBase::kOffset}}, Unchecked{}, Then{rebuildLayers}};
//   GANTT_PROPERTY(YcLayer, VerticalOffset, int, kOffset)
//   // or shorter, see look_properties.h: kOfAllBars.number(RyLayerBase::kOffset)
//
// The key of the slot tells its limits, its names and what an empty one reads as; see
// app/elements/keys.h. A row can serve many classes. Its setter checks, returns if the value is the
// same, writes and refreshes.
namespace gantt::detail {

// Kinds. Each reads and writes a value through a binding, which it names as `Bound`. It may have a
// `prepare`, which refuses a value or brings it into the form in which it would read back. Where
// several stored texts read alike, its `holds` says whether there is nothing to write. Its
// `neutral`, or kNeutral, is what the getter of a removed element answers.

// A slot of the element, or of one of its highlights. The binding says which item of it.
struct Place {
  static constexpr int kOwn = -1;
  Slot slot;
  int highlight = kOwn;

  RyAttribute& in(ElementBinding& element) const;
  const Key& keyOf(const ElementBinding& element) const;  // also of a removed one
  Text read(ElementBinding& element) const;
  void write(ElementBinding& element, TextView text) const;
};

struct YesNo {
  using Bound = ElementBinding;
  Place at;

  bool read(Bound& element) const;
  void write(Bound& element, bool value) const;
};

struct Number {
  using Bound = ElementBinding;
  Place at;

  int neutral(const Bound& removed) const { return at.keyOf(removed).numberOf({}); }
  int prepare(Bound& element, int value) const;
  int read(Bound& element) const;
  void write(Bound& element, int value) const;
};

// As an item of a comma list it can hold no comma, nor what would be taken for a quoted item.
struct String {
  using Bound = ElementBinding;
  Place at;

  std::string prepare(Bound& element, const std::string& text) const;
  std::string read(Bound& element) const { return toUtf8(at.read(element)); }
  void write(Bound& element, const std::string& text) const { at.write(element, fromUtf8(text)); }
};

// A value that is stored by its symbolic name.
struct Symbol {
  using Bound = ElementBinding;
  enum Unnamed { refused, asEmpty };  // what becomes of a value without a name
  Place at;
  Unnamed unnamed = refused;
  YCDefineContext names = {};  // of a slot whose names depend on something

  int neutral(const Bound& removed) const { return at.keyOf(removed).symbolOf({}); }
  TextView nameOf(const Bound& element, int value) const;  // empty without one
  int prepare(Bound& element, int value) const;
  int read(Bound& element) const;
  void write(Bound& element, int value) const;
};

struct ColorValue {
  using Bound = ElementBinding;
  enum Alpha { opaque, kept };
  static constexpr Argb kBlack = 0xFF000000;
  Place at;
  Alpha alpha = opaque;
  Argb ifEmpty = 0;

  Argb neutral(const Bound&) const { return ifEmpty; }
  Argb prepare(Bound& element, Argb color) const;
  Argb read(Bound& element) const;
  Argb valueOf(Bound& element, TextView text) const;
  void write(Bound& element, Argb color) const;
};

struct Date {
  using Bound = ElementBinding;
  static constexpr DateTime kNeutral = kNoDate;
  Place at;

  DateTime prepare(Bound& element, DateTime date) const;
  DateTime read(Bound& element) const;
  void write(Bound& element, DateTime date) const;
};

// The public index of a data field.
struct FieldIndex {
  using Bound = ElementBinding;
  static constexpr int kNeutral = kNoField;
  enum Pseudo { accepted, refused };  // the negative YcFilterSubConditionBarDataField
  Place at;
  Pseudo pseudo = accepted;

  int prepare(Bound& element, int index) const;
  int read(Bound& element) const;
  void write(Bound& element, int index) const;
};

// The name of another element; an empty one clears the reference.
struct Reference {
  using Bound = ElementBinding;
  Place at;
  ElementType type;
  int subType = kNoSubType;

  std::string prepare(Bound& element, const std::string& name) const;
  std::string read(Bound& element) const { return toUtf8(at.read(element)); }
  void write(Bound& element, const std::string& name) const { at.write(element, fromUtf8(name)); }
};

// For all else: two functions.
template <class B, class Value>
struct Accessors {
  using Bound = B;
  Value (*read)(B&);
  void (*write)(B&, Value);
};

// Checks. Each is called with the binding and the value, and throws to refuse. Any such function
// will do.

struct Unchecked {
  void operator()(Binding&, const auto&) const {}
};

struct Range {
  int least;
  int most = INT_MAX;
  void operator()(Binding&, int value) const { checkRange(value, least, most); }
};

// Updaters. Each is called with the binding and the writing, and does what has to come before and
// after that.

// Runs `after` also when the writing throws: what was written has to reach the chart.
void change(const std::function<void()>& write, const std::function<void()>& after);

struct Stored {
  void operator()(Binding&, const std::function<void()>& write) const { write(); }
};

template <class After>
struct Then {
  After after;
  void operator()(auto& binding, const std::function<void()>& write) const {
    change(write, [&] { after(binding); });
  }
};
template <class After>
Then(After) -> Then<After>;

template <class Kind, class Check = Unchecked, class Updater = Stored>
struct Property {
  Kind kind;
  Check check = {};
  Updater updater = {};
};
template <class Kind, class Check = Unchecked, class Updater = Stored>
Property(Kind, Check = {}, Updater = {}) -> Property<Kind, Check, Updater>;

// Around a change that may alter any size of the chart.
void prepareChange(ActXBaseControl& control);
void noteChanged(ActXBaseControl& control);

template <class Row, class Value>
void setProperty(const Row& row, typename decltype(Row::kind)::Bound& bound, const Value& given) {
  auto value = static_cast<decltype(row.kind.read(bound))>(given);
  row.check(bound, value);
  if constexpr (requires { row.kind.prepare(bound, value); })
    value = row.kind.prepare(bound, value);
  if constexpr (requires { row.kind.holds(bound, value); }) {
    if (row.kind.holds(bound, value)) return;
  } else if (value == row.kind.read(bound)) {
    return;
  }
  prepareChange(bound.control());
  row.updater(bound, [&] { row.kind.write(bound, value); });
  noteChanged(bound.control());
}

template <class Value, class Row>
Value getProperty(const Row& row, const Handle& handle) {
  using Kind = decltype(Row::kind);
  const auto neutral = [&](const ElementBinding& removed) {
    if constexpr (requires { Kind::kNeutral; }) return static_cast<Value>(Kind::kNeutral);
    if constexpr (requires { row.kind.neutral(removed); }) {
      return static_cast<Value>(row.kind.neutral(removed));
    }
    return Value{};
  };
  return readElement<Value>(handle, neutral, [&](typename Kind::Bound& bound) {
    return static_cast<Value>(row.kind.read(bound));
  });
}

// How a setter takes a value: texts and fonts by reference.
template <class Value>
using Given = std::conditional_t<std::is_trivially_copyable_v<Value>, Value, const Value&>;

#define GANTT_READ_ONLY(Class, Name, Value, ...) \
  Value Class::Name() const { return getProperty<Value>(__VA_ARGS__, *this); }

#define GANTT_PROPERTY(Class, Name, Value, ...)                                             \
  GANTT_READ_ONLY(Class, Name, Value, __VA_ARGS__)                                          \
  void Class::Set##Name(Given<Value> value) const {                                         \
    static constexpr auto row = __VA_ARGS__;                                                \
    call(*this, [&](decltype(row.kind)::Bound& bound) { setProperty(row, bound, value); }); \
  }

}  // namespace gantt::detail
