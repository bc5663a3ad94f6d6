/*
 * Ties the vocabulary's kinds of names to tables of interface functions, through which objects are
 * created, removed, set and read. An object keeps a pointer to its table beside its client and
 * handle, so `trySet` and `tryGet` need not know the kind: the adapter in the table passes the
 * arguments that its function takes. `set` and `get` in the header build on these two and turn a
 * bad result into a `Failure`. `Client` owns the id that the other objects carry, so it has to
 * outlive their use.
 */
#include "support/client.h"

#include <algorithm>
#include <ostream>

#include "api/commands/command.h"
#include "vocabulary/layouter.h"

namespace support {
namespace {

// The interface function is a template argument, so an instance is a plain function whose address
// fits `Functions::set`.
template <auto set>
int setPlain(const AnyObject& object, int32_t attribute, int32_t value, YcText text) {
  return set(object.client, object.handle, attribute, value, text);
}
template <auto get>
int getPlain(const AnyObject& object, int32_t attribute, int32_t* value, int32_t size,
             char16_t* buffer) {
  return get(object.client, object.handle, attribute, value, size, buffer);
}
// Nodes and links are set per chart, which goes ahead of the handle. It is 0 until `Object::in`
// names one.
template <auto set>
int setInChart(const AnyObject& object, int32_t attribute, int32_t value, YcText text) {
  return set(object.client, object.chart, object.handle, attribute, value, text);
}
template <auto get>
int getInChart(const AnyObject& object, int32_t attribute, int32_t* value, int32_t size,
               char16_t* buffer) {
  return get(object.client, object.chart, object.handle, attribute, value, size, buffer);
}
int setField(const AnyObject& field, int32_t attribute, int32_t value, YcText text) {
  return ycSetFieldAttr(field.client, field.handle, field.fieldName.c_str(), attribute, value,
                        text);
}
int getField(const AnyObject& field, int32_t attribute, int32_t* value, int32_t size,
             char16_t* buffer) {
  return ycGetFieldAttr(field.client, field.handle, field.fieldName.c_str(), attribute, value, size,
                        buffer);
}
int setAny(const AnyObject& object, int32_t attribute, int32_t value, YcText text) {
  return ycSetObjectAttr(object.client, 0, object.handle, attribute, value, text);
}
int getAny(const AnyObject& object, int32_t attribute, int32_t* value, int32_t size,
           char16_t* buffer) {
  return ycGetObjectAttr(object.client, 0, object.handle, attribute, value, size, buffer);
}

YcClientId newClient() {
  YcClientId id = 0;
  // A failure throws while the base of `Client` is still being built, so `~Client` does not run
  // and nothing is deleted.
  check(ycCreateClient(u"test", u"", 1, &id), "creating a client");
  return id;
}

}  // namespace

// The table is static, so the pointer that objects keep to it stays good, and objects of one kind
// share it.
#define FUNCTIONS(Names, ...)                          \
  template <>                                          \
  const Functions& functionsOf<Names##Attr>() {        \
    static constexpr Functions functions{__VA_ARGS__}; \
    return functions;                                  \
  }
// Builds the function names from `Kind`: `KIND(Collection, Cltn)` gives `ycCreateCltn`,
// `ycDeleteCltn`, and adapters around `ycSetCltnAttr` and `ycGetCltnAttr`.
#define KIND(Names, Kind)                                                       \
  FUNCTIONS(Names, ycCreate##Kind, ycDelete##Kind, setPlain<ycSet##Kind##Attr>, \
            getPlain<ycGet##Kind##Attr>)

// A kind with nullptr for create or delete must not be given to `create` or `remove`; a field, for
// one, comes from `Object::field`.
KIND(Area, Area)
KIND(Axis, Axis)
KIND(Box, Box)
KIND(Calendar, Calendar)
KIND(Chart, Chart)
KIND(Collection, Cltn)
KIND(Container, OC)
KIND(Curve, Curve)
KIND(DataContainer, TC)
KIND(Dictionary, Dict)
KIND(Format, Fmt)
KIND(Frame, Frame)
KIND(Graphic, InclGraphic)
KIND(Grid, Grid)
KIND(Highlight, Hlt)
KIND(Interval, Interval)
KIND(Layer, Layer)
KIND(Layouter, Layouter)
KIND(LinkType, Layouter)
KIND(NodeLayouter, Layouter)
KIND(PageLayout, PageLayout)
KIND(Phantom, Phantom)
KIND(Position, Position)
KIND(Printer, Printer)
KIND(Profile, Profile)
KIND(Project, Project)
KIND(Rect, Rect)
KIND(Ribbon, Ribbon)
KIND(Scale, Scale)
KIND(Section, Section)
KIND(Selector, Selector)
KIND(Structure, Structure)
KIND(Symbol, Symbol)
KIND(Time, Time)
KIND(ValueLine, ValueLine)
KIND(View, View)
FUNCTIONS(Band, nullptr, nullptr, setPlain<ycSetBandAttr>, getPlain<ycGetBandAttr>)
FUNCTIONS(Client, nullptr, ycDeleteClient, setPlain<ycSetClientAttr>, getPlain<ycGetClientAttr>)
FUNCTIONS(Field, nullptr, nullptr, setField, getField)
FUNCTIONS(Link, ycCreateLink, ycDeleteLink, setInChart<ycSetLinkAttr>, getInChart<ycGetLinkAttr>)
FUNCTIONS(Node, ycCreateNode, ycDeleteNode, setInChart<ycSetNodeAttr>, getInChart<ycGetNodeAttr>)
FUNCTIONS(Object, nullptr, nullptr, setAny, getAny)

#undef KIND
#undef FUNCTIONS

Failure::Failure(int code, const std::string& what)
    : std::runtime_error(what + " failed with " + std::to_string(code)), code(code) {}

void check(int result, const char* what) {
  if (result != Result::ok) throw Failure(result, what);
}

std::ostream& operator<<(std::ostream& out, const Value& value) {
  // A number and a text print without a gap: `Value(3, u"ab")` gives 3"ab". A plain text shows its
  // quotes even when it is empty.
  if (!value.isText) out << value.number;
  if (value.text.empty() && !value.isText) return out;
  return out << '"' << foundation::KlString(value.text).toUtf8() << '"';
}

int AnyObject::trySet(int32_t attribute, const Value& value) const {
  return functions->set(*this, attribute, value.number, value.text.c_str());
}

int AnyObject::tryGet(int32_t attribute, Value& answer) const {
  char16_t buffer[1024];
  // Copies at most 1023 units and puts the zero at the count copied: u"00" fills two places and
  // ends at index 2. A longer input is cut.
  buffer[answer.text.copy(buffer, std::size(buffer) - 1)] = 0;
  int32_t numbers[4] = {answer.number};  // ViewAttr::bandLimits answers so many
  const int result = functions->get(*this, attribute, numbers, std::size(buffer), buffer);
  // Taken over whatever the result is, so a failed call replaces the input too. `isText` stays as
  // it came in.
  answer.number = numbers[0];
  answer.text = buffer;
  return result;
}

int AnyObject::tryGet(int32_t attribute) const {
  Value answer;
  return tryGet(attribute, answer);
}

Value AnyObject::read(int32_t attribute, Value input) const {
  if (const int code = tryGet(attribute, input)) {
    throw Failure(code, "reading " + std::to_string(attribute));
  }
  return input;
}

// The id serves as the handle too, because `create` passes `handle` as the parent and `remove`
// passes it to `ycDeleteClient`. It is known only once the base is built, which therefore starts
// with 0.
Client::Client() : Object(newClient(), 0) { handle = client; }

// The result is dropped, since a throw from a destructor would end the program.
Client::~Client() { remove(); }

foundation::KlSystem& Client::system() const { return api::clientOf(client).system(); }

foundation::KlObject& Client::anyEngineObject(Handle object) const {
  return api::clientOf(client).find(object);
}

}  // namespace support
