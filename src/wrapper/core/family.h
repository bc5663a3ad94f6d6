#pragma once

#include <optional>

#include "api/typed/objects.h"
#include "wrapper/core/client.h"

// For the sources of this library only: its users cannot reach the engine's interface.
namespace wrapper {

// Where a get may write a text. Without room, `units` is the text that goes in.
struct Buffer {
  int32_t size;
  char16_t* units;
};

// The functions of the engine's interface for one kind of object.
struct Family {
  ObjectType type = ObjectType::none;
  int (*create)(YcClientId, YcHandle parent, int32_t kind, YcHandle*) = nullptr;
  int (*remove)(YcClientId, YcHandle) = nullptr;
  int (*set)(YcClientId, YcHandle, int32_t id, int32_t value, YcText) = nullptr;
  int (*get)(YcClientId, YcHandle, int32_t id, int32_t* value, int32_t, char16_t*) = nullptr;
  int (*setPointer)(YcClientId, YcHandle, int32_t id, int64_t) = nullptr;
  int (*getPointer)(YcClientId, YcHandle, int32_t id, int64_t*) = nullptr;
  // In place of those four, for functions with further arguments.
  int (*write)(YcClientId, YcHandle, const Access&) = nullptr;
  int (*read)(YcClientId, YcHandle, Access&, Buffer) = nullptr;
  // What a number reads as when the engine gives none; else 0.
  int32_t (*startValue)(int32_t id) = nullptr;

  bool counted = false;          // each wrapper holds a reference to the object; `create` takes it
  bool staysWithParent = false;  // the object that makes it also holds it
  bool endsAlone = false;      // the object does not go with its holder, so its wrapper deletes it
  bool ofScheduler = false;    // its handles and clients are those of the scheduling library
  bool needsNoHandle = false;  // the system, and the templates that new objects copy
};

// The names of ObjectAttr and AnyObjectAttr.
extern const Family kAnyObject;

// The template of a family's objects.
constexpr Family templateOf(Family family) {
  family.needsNoHandle = true;
  return family;
}

// For objects that only projects hold, and that may be made for a chart all the same.
inline const GfObject& projectFor(const GfObject& parent) {
  const bool isChart = parent.getObjectType() == ObjectType::chart;
  const GfObject* const project = isChart ? parent.getParent() : nullptr;
  return project ? *project : parent;
}

// What `ask(&x, &y)` writes; nothing when it fails.
std::optional<Point> askForPoint(const auto& ask) {
  Point point;
  return ask(&point.x, &point.y) == Result::ok ? std::optional(point) : std::nullopt;
}

}  // namespace wrapper
