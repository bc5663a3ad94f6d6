#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string_view>
#include <type_traits>

#include "engine/core/call.h"
#include "vocabulary/attribute.h"

// How a value crosses the interface. That follows from its C++ type, and for times and pointers
// from the value type of the attribute's name (`Named`).
namespace engine {

// As a parameter: the place of the caller's id in the range of ids of its name.
struct RangeIndex {
  int32_t value;
};

namespace attribute_values {

template <class T>
concept Text = std::is_convertible_v<const T&, std::u16string_view>;
template <class T>
concept Object = std::derived_from<T, KlObject> && !Text<T>;
template <class T>
concept Optional = std::same_as<T, std::optional<typename T::value_type>>;
// A Ref, or another member type that holds an object.
template <class T>
concept Holder = std::is_pointer_v<decltype(std::declval<const T&>().get())>;

template <class T>
using Held = std::remove_cvref_t<decltype(*std::declval<const T&>().get())>;

// The caller's input as a T. Objects come by reference, and by pointer where 0 stands for none.
template <class T, class Named>
decltype(auto) take(Call& call) {
  constexpr bool isMoment = std::same_as<Named, Moment>;
  if constexpr (std::same_as<T, Call>) {
    return call;
  } else if constexpr (std::same_as<T, RangeIndex>) {
    return RangeIndex{call.index};
  } else if constexpr (isMoment && std::same_as<T, Seconds>) {
    return call.time();
  } else if constexpr (isMoment && std::same_as<T, std::optional<Seconds>>) {
    return call.timeOrNone();
  } else if constexpr (std::same_as<Named, Pointer> && std::is_pointer_v<T>) {
    return reinterpret_cast<T>(call.pointer);
  } else if constexpr (Text<T>) {
    return T(call.text());
  } else if constexpr (Object<T>) {
    return find<T>(call.system, call.value, call.otherKind());
  } else if constexpr (std::is_pointer_v<T>) {
    return findOrNull<std::remove_cvref_t<decltype(*T())>>(call.system, call.value,
                                                           call.otherKind());
  } else if constexpr (std::same_as<T, Ref<KlString>>) {
    return make<KlString>(call.text());
  } else if constexpr (Holder<T>) {
    return take<Held<T>*, Named>(call);
  } else if constexpr (Optional<T>) {
    return T(take<typename T::value_type, Named>(call));
  } else if constexpr (std::is_floating_point_v<T>) {
    return static_cast<T>(std::same_as<Named, double> ? call.number : call.value);
  } else if constexpr (std::same_as<T, int64_t>) {
    return int64_t{call.pointer};
  } else {
    return static_cast<T>(call.value);  // narrow types keep the low bits
  }
}

// Answers a T. Null, an object without a handle, an empty optional and time 0 are nothing.
template <class Named, class T>
void give(Call& call, const T& value) {
  if constexpr (std::same_as<Named, Moment> && std::is_integral_v<T>) {
    value == 0 ? call.answerNothing() : call.answerTime(static_cast<Seconds>(value));
  } else if constexpr (std::same_as<Named, Pointer> && std::is_pointer_v<T>) {
    call.answer(reinterpret_cast<int64_t>(value));
  } else if constexpr (Text<T>) {
    call.answerText(value);
  } else if constexpr (Object<T>) {
    call.answerObject(&value);
  } else if constexpr (std::is_pointer_v<T>) {
    call.answerObject(value);
  } else if constexpr (std::same_as<T, Ref<KlString>>) {
    call.answerText(value ? value->view() : u"");
  } else if constexpr (Holder<T>) {
    call.answerObject(value.get());
  } else if constexpr (Optional<T>) {
    value ? give<Named>(call, *value) : call.answerNothing();
  } else if constexpr (std::is_floating_point_v<T>) {
    static_assert(std::same_as<Named, double>, "round it first");
    call.answerNumber(value);
  } else {
    call.answer(static_cast<int64_t>(value));
  }
}

}  // namespace attribute_values
}  // namespace engine
