#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "wrapper/core/values.h"

namespace vocabulary {
struct AnyObjectAttr;
}

namespace wrapper {

extern const Family kAnyObject;

// Times cross the interface as seconds or as texts while this lives, whatever the client has
// chosen.
class TimeModeGuard {
 public:
  TimeModeGuard(GfClient* client, bool asText);
  ~TimeModeGuard();
  TimeModeGuard(const TimeModeGuard&) = delete;
  TimeModeGuard& operator=(const TimeModeGuard&) = delete;

 private:
  GfClient* client_;  // null when nothing had to change
  int32_t before_ = 0;
};

template <class Value>
struct WithText {
  Value value;
  Text text;
};

// Gives a class the attributes of `Names`:
//
//   layer.set(LayerAttr::height, 300);
//   GfHighlight* look = layer.get(LayerAttr::hilite);
//   node.in(chart).fill(ChartNodeAttr::position, cell);
//
// Objects go in as pointers, and come back as their wrappers; null is none, or one without a
// wrapper. A moment goes in as seconds or as a text, and comes back as seconds. `set` and `fill`
// answer the result code. A `get` that fails answers 0, or what the class says.
template <class Base, class Names>
class Typed : public Base {
  template <class Owner>
  static constexpr bool kHas = std::is_base_of_v<Owner, Names> ||
                               (std::same_as<Owner, AnyObjectAttr> &&
                                std::is_base_of_v<ObjectAttr, Names>);
  template <class Owner, Ways ways>
  static constexpr bool kSets = kHas<Owner> && (ways & kSet) != 0;
  template <class Owner, Ways ways>
  static constexpr bool kGets = kHas<Owner> && (ways & kGet) != 0;

 public:
  using Base::Base;

  template <class Owner, Ways ways>
  requires kSets<Owner, ways>
  int set(const Attr<Owner, ways, void>& action) {
    Access access = accessTo(action);
    return this->write(access);
  }
  template <class Owner, Ways ways, class Named>
  requires kSets<Owner, ways>
  int set(const Attr<Owner, ways, Named>& name, const ValueOf<Named> auto& value) {
    return send<Named>(accessTo(name), value);
  }
  template <class Owner, Ways ways, class Named, class Key>
  requires kSets<Owner, ways>
  int set(const Attr<Owner, ways, Named, Key>& name, const ValueOf<Named> auto& value,
          const ValueOf<Key> auto& key) {
    Access access = accessTo(name);
    putKey<Key>(access, key);
    return send<Named>(std::move(access), value);
  }
  // For attributes that take a text beside their value, such as the name of a field.
  template <class Owner, Ways ways, class Named>
  requires kSets<Owner, ways>
  int setWithText(const Attr<Owner, ways, Named>& name, const ValueOf<Named> auto& value,
                  TextView text) {
    return send<Named>(accessTo(name, text), value);
  }
  template <class Owner, Ways ways, class Named>
  requires kSets<Owner, ways>
  int setWithText(const Attr<Owner, ways, Named, LayerAttr>& name, const ValueOf<Named> auto& value,
                  const GfLayer* layer, TextView field) {
    Access access = accessTo(name, field);
    putKey<LayerAttr>(access, layer);
    return send<Named>(std::move(access), value);
  }

  template <class Owner, Ways ways, class Named>
  requires kGets<Owner, ways>
  auto get(const Attr<Owner, ways, Named>& name) const {
    return fetch<Named>(accessTo(name)).first;
  }
  template <class Owner, Ways ways, class Named, class Key>
  requires kGets<Owner, ways>
  auto get(const Attr<Owner, ways, Named, Key>& name, const ValueOf<Key> auto& key) const {
    Access access = accessTo(name);
    putKey<Key>(access, key);
    return fetch<Named>(std::move(access), std::same_as<Key, Chars>).first;
  }
  // Nothing when the engine refuses.
  template <class Owner, Ways ways, class Named>
  requires kGets<Owner, ways>
  auto tryGet(const Attr<Owner, ways, Named>& name) const {
    auto [value, result] = fetch<Named>(accessTo(name));
    return result == Result::ok ? std::optional(std::move(value)) : std::nullopt;
  }
  // The number as the engine gives it, for answers that may be a Code.
  template <class Owner, Ways ways, class Named>
  requires kGets<Owner, ways> int32_t getCode(const Attr<Owner, ways, Named>& name)
  const { return fetch<int>(accessTo(name)).first; }
  // For attributes that answer a text beside their value, or that `input` says more about.
  template <class Owner, Ways ways, class Named, class Key>
  requires kGets<Owner, ways> WithText<Named> getWithText(const Attr<Owner, ways, Named, Key>& name,
                                                          TextView input = {})
  const {
    Access access = accessTo(name, input);
    access.wantsText = true;
    this->read(access);
    return {static_cast<Named>(access.value), std::move(access.text)};
  }
  // What a pair of attributes hands out one by one. The engine has one place in each such walk, and
  // loops over the result may nest.
  template <class Owner, NamesAnObject Named>
  requires kHas<Owner> std::vector < WrapperOf<Named>
  * > getAll(const Attr<Owner, kGet, Named>& first, const Attr<Owner, kGet, Named>& next) const {
    std::vector<WrapperOf<Named>*> all;
    for (Handle handle = fetch<uint32_t>(accessTo(first)).first; handle != 0;
         handle = fetch<uint32_t>(accessTo(next)).first) {
      if (auto* const one = this->template wrapperOf<WrapperOf<Named>>(handle)) all.push_back(one);
    }
    return all;
  }

  // The engine writes into an object of the caller's; `field` where the attribute is about one.
  template <class Owner, class Named, class Key>
  requires kHas<Owner>
  int fill(const Attr<Owner, kGet, Filled<Named>, Key>& name, WrapperOf<Named>& target,
           TextView field = {}, const GfLayer* layer = nullptr) const {
    Access access = accessTo(name, field);
    if constexpr (std::same_as<Key, LayerAttr>) putKey<Key>(access, layer);
    put<Named>(access, &target);
    return this->read(access);
  }

 private:
  template <class Owner, Ways ways, class Named, class Key>
  static Access accessTo(const Attr<Owner, ways, Named, Key>& name, TextView text = {}) {
    constexpr bool ofAny = std::same_as<Owner, ObjectAttr> || std::same_as<Owner, AnyObjectAttr>;
    return {.id = name, .text = Text(text), .family = ofAny ? &kAnyObject : nullptr};
  }

  template <class Named, class Value>
  int send(Access&& access, const Value& value) {
    put<Named>(access, value);
    if constexpr (std::same_as<Named, Moment>) {
      const TimeModeGuard mode(this->getClient(), Textual<const Value&>);
      return this->write(access);
    } else {
      return this->write(access);
    }
  }

  // The answer and the result code. A number that went in as a key is no answer.
  template <class Named>
  auto fetch(Access&& access, bool keyIsText = true) const {
    prepareAnswer<Named>(access);
    access.wantsNumber &= keyIsText;
    std::optional<TimeModeGuard> mode;
    if constexpr (std::same_as<Named, Moment>) mode.emplace(this->getClient(), false);
    const int result = this->read(access);
    if (result != Result::ok && !keyIsText) access.value = 0;
    return std::pair(answerOf<Named>(std::move(access)), result);
  }

  template <class Named>
  auto answerOf(Access&& access) const {
    if constexpr (std::same_as<Named, Chars>) {
      return std::move(access.text);
    } else if constexpr (std::same_as<Named, Moment>) {
      return static_cast<uint32_t>(access.value);
    } else if constexpr (std::same_as<Named, Pointer>) {
      return access.pointer;
    } else if constexpr (std::same_as<Named, double>) {
      return access.real;
    } else if constexpr (NamesAnObject<Named>) {
      return this->template wrapperOf<WrapperOf<Named>>(access.value);
    } else {
      return static_cast<Named>(access.value);
    }
  }
};

// A light view of an object that has attributes of its own: a node in one chart, a field of a
// format, the bands of a position. It lasts no longer than the wrappers that it was made from.
class Aspect {
 public:
  struct Which {
    const Family* family = nullptr;
    const GfObject* chart = nullptr;
    Text field = {};
  };
  Aspect(const GfObject& object, Which which)
      : object_(const_cast<GfObject*>(&object)), which_(std::move(which)) {}

  GfClient* getClient() const { return object_->getClient(); }

 protected:
  int write(Access& access) { return object_->write(aimed(access)); }
  int read(Access& access) const { return object_->read(aimed(access)); }
  template <class T>
  T* wrapperOf(Handle handle) const {
    return object_->wrapperOf<T>(handle);
  }

 private:
  Access& aimed(Access& access) const {
    if (!access.family) access.family = which_.family;
    access.chart = handleOf(which_.chart);
    access.field = which_.field.c_str();
    return access;
  }

  GfObject* object_;
  Which which_;
};

template <class Names>
using AspectOf = Typed<Aspect, Names>;

}  // namespace wrapper
