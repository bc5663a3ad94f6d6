#pragma once

#include "api/commands/command.h"
#include "engine/core/attribute.h"
#include "foundation/core/kind_cast.h"

// Most kinds of objects have the same four functions. A description of the kind yields them; see
// objects/data/collections.cpp for a whole example.
namespace api {

// How the objects of one kind begin and end.
struct ObjectKind {
  enum class Parent { object, client, objectOrClient };

  // Makes an object for `parent`, which is known to own tables; null gives `createError`.
  Ref<KlObject> (*make)(YcClient&, KlObject& parent, int32_t kind);
  // Whether an object is of this kind: `is<YcLayerDef>`. Others are not deleted (`wrongObject`).
  bool (*includes)(const KlObject&);
  int createError = Result::ok;
  Parent parent = Parent::object;
  void (*created)(KlObject&) = nullptr;  // once the object is in its table and has its handle
  // Whatever must happen at the end, `deleteFromOwner` included.
  void (*remove)(KlObject&) = deleteFromOwner;
  int32_t (*kindOf)(const KlObject&) = nullptr;  // for the trace of a deletion
};

template <class... Classes>
bool is(const KlObject& object) {
  return (kindCast<const Classes>(&object) || ...);
}

// The part of an object that owns tables; `wrongObject` without one.
KlTableManager& ownerPartOf(KlObject& object);

// Chooses the table for an object, and refuses objects of other kinds.
using AttributesOf = const Attributes& (*)(KlObject&);

// For a kind with one table: `only<YcLayerDef, kLayer>`.
template <class Class, const Attributes& table>
const Attributes& only(KlObject& object) {
  return objectAs<Class>(object), table;
}

enum class Hold { none, byCaller };  // with the caller's first reference
int createObject(CommandName, const ObjectKind&, YcClientId, Handle parent, int32_t kind,
                 Handle* object, Hold = Hold::none);
int deleteObject(CommandName, const ObjectKind&, YcClientId, Handle object);
int setAttribute(CommandName, AttributesOf, YcClientId, Handle object, int32_t attribute,
                 int32_t value, YcText text, double number = 0);
int getAttribute(CommandName, AttributesOf, YcClientId, Handle object, int32_t attribute,
                 const Outputs& outputs);
int setPointer(CommandName, AttributesOf, YcClientId, Handle object, int32_t attribute,
               int64_t pointer);
int getPointer(CommandName, AttributesOf, YcClientId, Handle object, int32_t attribute,
               int64_t* pointer);

}  // namespace api

// The functions of a kind, as `yc_api.h` declares them. They stand outside any namespace.
#define YC_CREATE_FUNCTION(Kind, description)                                              \
  int ycCreate##Kind(YcClientId client, YcHandle parent, int32_t kind, YcHandle* object) { \
    return api::createObject(__func__, description, client, parent, kind, object);         \
  }
#define YC_DELETE_FUNCTION(Kind, description)                        \
  int ycDelete##Kind(YcClientId client, YcHandle object) {           \
    return api::deleteObject(__func__, description, client, object); \
  }
#define YC_LIFE_FUNCTIONS(Kind, description) \
  YC_CREATE_FUNCTION(Kind, description)      \
  YC_DELETE_FUNCTION(Kind, description)

#define YC_SET_FUNCTION(Kind, ...)                                                            \
  int ycSet##Kind##Attr(YcClientId client, YcHandle object, int32_t attribute, int32_t value, \
                        YcText text) {                                                        \
    return api::setAttribute(__func__, __VA_ARGS__, client, object, attribute, value, text);  \
  }
#define YC_GET_FUNCTION(Kind, ...)                                                             \
  int ycGet##Kind##Attr(YcClientId client, YcHandle object, int32_t attribute, int32_t* value, \
                        int32_t size, char16_t* buffer) {                                      \
    return api::getAttribute(__func__, __VA_ARGS__, client, object, attribute,                 \
                             {value, {size, buffer}});                                         \
  }
#define YC_ATTRIBUTE_FUNCTIONS(Kind, ...) \
  YC_SET_FUNCTION(Kind, __VA_ARGS__)      \
  YC_GET_FUNCTION(Kind, __VA_ARGS__)

#define YC_POINTER_FUNCTIONS(Kind, ...)                                                \
  int ycSet##Kind##PtrAttr(YcClientId client, YcHandle object, int32_t attribute,      \
                           int64_t pointer) {                                          \
    return api::setPointer(__func__, __VA_ARGS__, client, object, attribute, pointer); \
  }                                                                                    \
  int ycGet##Kind##PtrAttr(YcClientId client, YcHandle object, int32_t attribute,      \
                           int64_t* pointer) {                                         \
    return api::getPointer(__func__, __VA_ARGS__, client, object, attribute, pointer); \
  }
