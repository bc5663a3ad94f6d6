#pragma once

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <span>
#include <type_traits>

#include "app/elements/attribute.h"
#include "app/elements/engine_copies.h"
#include "app/settings/client.h"

// The way from an attribute's slots into an engine object is a table too:
//
//   constexpr Setting<LayerAttr> kLayerSettings[] = {  // in the order of setting
//       {.slot = kType, .attribute = LayerAttr::kind, .as = Conversion::symbolicName},
//       {.slot = kHeight, .attribute = LayerAttr::height, .when = isNotNegative, .mapped = true},
//   };
//   applySettings<LayerAttr>(kLayerSettings, layer, change, client, target);
namespace app {

enum class Conversion {
  number,
  symbolicName,  // "YC_…"; an unknown one gives nothing
  color,         // its index in the client's table: 0 for "YC_NIL", −1 for what is no colour
  yesNo,
  text,  // set as it is, also an empty one
};

// The number that the engine gets for a text; nothing for an empty one.
std::optional<int> toEngineValue(Conversion conversion, TextView text, RyClient& client);

constexpr bool isPositive(int value) { return value > 0; }
constexpr bool isNotNegative(int value) { return value >= 0; }
constexpr bool isNotZero(int value) { return value != 0; }
constexpr int asDrawingPriority(int value) { return std::clamp(value, -1000, 1000); }

// For what fits no row: whether a change code is one of these, or means everything.
constexpr bool concerns(int change, std::initializer_list<int> codes) {
  return change == kAllSlots || std::find(codes.begin(), codes.end(), change) != codes.end();
}

// Any attribute that can be set on objects with these names.
template <class Names>
struct Settable {
  template <class Owner, Ways ways, class Value>
  requires(std::is_base_of_v<Owner, Names> &&
           (ways & kSet) != 0) constexpr Settable(const Attr<Owner, ways, Value>& name)
      : id(name) {}

  std::int32_t id;
};

template <class Names>
struct Setting {
  Slot slot;
  Settable<Names> attribute;
  Conversion as = Conversion::number;
  int item = kWholeSlot;
  bool (*when)(int value) = nullptr;  // other values are not set
  int (*adjust)(int value) = nullptr;
  std::optional<int> otherwise = {};  // where the text gives nothing; without it, nothing is set
  int group = kAllSlots;              // a further change code that the row answers to
  bool mapped = false;                // copies that took this value from data keep theirs

  bool answers(int change) const {
    return change == kAllSlots || change == slot || change == group;
  }

  // The number that the engine gets for a text; nothing when the row sets nothing for it.
  std::optional<int> valueOf(TextView text, RyClient& client) const {
    std::optional<int> value = toEngineValue(as, text, client);
    if (!value) value = otherwise;
    if (!value || (when && !when(*value))) return {};
    return adjust ? adjust(*value) : *value;
  }
};

// Visits the objects that a setting reaches: a wrapper, or an object with its copies.
template <class Target>
void forEachReached(Target& target, std::int32_t /*attribute*/, bool /*mapped*/, const auto& set) {
  set(target);
}
template <class T, class CopyKey>
void forEachReached(EngineCopies<T, CopyKey>& target, std::int32_t attribute, bool mapped,
                    const auto& set) {
  mapped ? target.forEachFollower({attribute}, set) : target.forEach(set);
}

// Applies the rows that answer to the change code.
template <class Names, class Target>
void applySettings(std::span<const Setting<Names>> rows, const RyAttribute& source, int change,
                   RyClient& client, Target& target) {
  for (const Setting<Names>& row : rows) {
    if (!row.answers(change)) continue;
    const std::int32_t id = row.attribute.id;
    const Text text = source.getString(row.slot, row.item);
    if (row.as == Conversion::text) {
      forEachReached(target, id, row.mapped,
                     [&](auto& object) { object.set(Attr<Names, kSet, Chars>(id), text); });
      continue;
    }
    const std::optional<int> value = row.valueOf(text, client);
    if (!value) continue;
    const ExplainedErrors explained(
        client, [&source, slot = row.slot] { return source.explainUnusable(slot); });
    forEachReached(target, id, row.mapped,
                   [&](auto& object) { object.set(Attr<Names, kSet, int>(id), *value); });
  }
}

}  // namespace app
