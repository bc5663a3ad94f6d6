#pragma once

#include <cstdint>
#include <iosfwd>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

#include "api/yc_api.h"
#include "foundation/core/system.h"
#include "vocabulary/attribute.h"

// Drives the engine's interface by the names of the vocabulary:
//
//   Client client;
//   auto project = client.create<ProjectAttr>();
//   auto chart = project.create<ChartAttr>(ChartKind::bar);
//   auto layer = chart.create<LayerAttr>(LayerKind::rectangle).set(LayerAttr::height, 300);
//   node.in(chart).set(ChartNodeAttr::addLayer, layer);
//   format.field(u"00").get(FieldAttr::width);
//   check(ycRouteLink(client, chart, link, 0));
//
// Objects are plain handles: they end with their client, or with `remove`. What must succeed throws
// a `Failure` when it does not; `trySet`, `tryGet`, `tryCreate` and `remove` answer the result.
namespace support {

using namespace vocabulary;

struct Failure : std::runtime_error {
  Failure(int code, const std::string& what);
  int code;
};
void check(int result, const char* what = "a call");

// What a call passes: a number, an enum, an object, a text, or one of those and a text.
struct Value {
  Value() = default;
  template <class T>
  requires std::is_enum_v<T> || std::is_convertible_v<T, int32_t> Value(const T& number,
                                                                        std::u16string text = {})
      : number(static_cast<int32_t>(number)), text(std::move(text)) {}
  Value(std::u16string text) : text(std::move(text)), isText(true) {}
  Value(const char16_t* text) : Value(std::u16string(text)) {}
  bool operator==(const Value&) const = default;

  int32_t number = 0;
  std::u16string text;
  bool isText = false;
};
std::ostream& operator<<(std::ostream& out, const Value& value);

class AnyObject;

// The functions of one kind of object.
struct Functions {
  int (*create)(YcClientId, YcHandle, int32_t, YcHandle*);
  int (*remove)(YcClientId, YcHandle);
  int (*set)(const AnyObject&, int32_t attribute, int32_t value, YcText);
  int (*get)(const AnyObject&, int32_t attribute, int32_t* value, int32_t size, char16_t* buffer);
};
template <class Kind>
const Functions& functionsOf();

class AnyObject {
 public:
  operator Handle() const { return handle; }

  int trySet(int32_t attribute, const Value& value = {}) const;
  // `answer` starts as the input. Its number and its text are those of the answer.
  int tryGet(int32_t attribute, Value& answer) const;
  int tryGet(int32_t attribute) const;
  Value read(int32_t attribute, Value input = {}) const;
  int remove() const { return functions->remove(client, handle); }

  const Functions* functions = nullptr;
  YcClientId client = 0;
  Handle handle = 0;
  Handle chart = 0;  // of nodes and links
  std::u16string fieldName = {};
};

template <class Kind>
class Object : public AnyObject {
 public:
  Object() = default;
  Object(YcClientId client, Handle handle) : AnyObject{&functionsOf<Kind>(), client, handle} {}

  template <class Child>
  int tryCreate(const Value& kind, Object<Child>& child) const {
    child = Object<Child>(client, 0);
    return child.functions->create(client, handle, kind.number, &child.handle);
  }
  template <class Child>
  Object<Child> create(const Value& kind = {}) const {
    Object<Child> child;
    check(tryCreate(kind, child), "creating an object");
    return child;
  }

  template <class Owner, Ways ways, class Named, class Key>
  Object set(const Attr<Owner, ways, Named, Key>& name, const Value& value = {}) const {
    static_assert((ways & kSet) && fits<Owner>);
    if (const int code = trySet(name, value))
      throw Failure(code, "setting " + std::to_string(name));
    return *this;
  }
  // Texts and times come as texts, objects as handles. `input` is the key, or the object to fill.
  template <class Owner, Ways ways, class Named, class Key>
  auto get(const Attr<Owner, ways, Named, Key>& name, const Value& input = {}) const {
    static_assert((ways & kGet) && fits<Owner>);
    const Value answer = read(name, input);
    if constexpr (std::is_same_v<Named, Chars> || std::is_same_v<Named, Moment>) {
      return answer.text;
    } else if constexpr (std::is_integral_v<Named> || std::is_enum_v<Named>) {
      return static_cast<Named>(answer.number);
    } else {
      return answer.number;
    }
  }

  // The same node or link in a chart.
  Object in(Handle itsChart) const {
    Object inChart = *this;
    inChart.chart = itsChart;
    return inChart;
  }
  // The same handle for the functions of another kind: `position.as<BandAttr>()`.
  template <class Other>
  Object<Other> as() const {
    return {client, handle};
  }
  // A field of a format; all of them without a name.
  Object<FieldAttr> field(std::u16string name = {}) const {
    Object<FieldAttr> field(client, handle);
    field.fieldName = std::move(name);
    return field;
  }

 private:
  template <class Owner>
  static constexpr bool fits =
      std::disjunction_v<std::is_same<Owner, ObjectAttr>, std::is_base_of<Kind, Owner>,
                         std::is_base_of<Owner, Kind>>;
};

// A client for the length of a scope. It converts to its id.
class Client : public Object<ClientAttr> {
 public:
  Client();
  ~Client();
  Client(const Client&) = delete;
  Client& operator=(const Client&) = delete;

  template <class Kind>
  Object<Kind> object(Handle handle) const {
    return {client, handle};
  }
  // The engine's object behind a handle, for what the interface does not show.
  template <class T>
  T& engineObject(Handle handle) const {
    return dynamic_cast<T&>(anyEngineObject(handle));
  }
  foundation::KlSystem& system() const;

 private:
  foundation::KlObject& anyEngineObject(Handle handle) const;
};

}  // namespace support
