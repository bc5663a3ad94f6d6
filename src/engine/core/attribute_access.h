/*
 * Erases the class and the parameter types of a member, function or lambda, so that a table row
 * needs just two plain function pointers per way. signatureOf reads those types from the pointer,
 * and setter, getter and their member variants build an Access from them. In an access, target
 * comes first: run casts its result back to the class with no check of its own. Inside run, take
 * makes the arguments from the call and give makes the answer from the result.
 */
#pragma once

#include <functional>
#include <type_traits>

#include "engine/core/attribute_values.h"
#include "foundation/core/kind_cast.h"

// Turns members and functions into the uniform operations that the rows of attribute tables hold.
namespace engine::attribute_access {

using attribute_values::give;
using attribute_values::take;

// One way of one attribute.
struct Access {
  void* (*target)(KlObject&) = nullptr;  // null for an object of another class
  int (*run)(void* target, Call&) = nullptr;
};

template <class Target>
void* targetIn(KlObject& object) {
  return kindCast<Target>(&object);
}

template <class Target, class... Inputs>
struct Signature {};
template <class R, class C, class... Inputs>
Signature<C, Inputs...> signatureOf(R (C::*)(Inputs...));
template <class R, class C, class... Inputs>
Signature<C, Inputs...> signatureOf(R (C::*)(Inputs...) const);
// The object is the target and not an input. Without its const, a function that takes a const
// object has the same target class as one that does not.
template <class R, class C, class... Inputs>
Signature<std::remove_const_t<C>, Inputs...> signatureOf(R (*)(C&, Inputs...));
// T C::* also matches member functions, with T as a function type; the constraint leaves those to
// the overloads above.
template <class T, class C>
requires std::is_object_v<T> Signature<C> signatureOf(T C::*);

template <class Lambda, class R, class... Parameters>
R callLambda(Parameters... parameters) {
  // A lambda without captures can be default-constructed, so a new one is made for each call.
  return Lambda{}(std::forward<Parameters>(parameters)...);
}
template <class Lambda, class R, class... Parameters>
constexpr auto functionFor(R (Lambda::*)(Parameters...) const) {
  return &callLambda<Lambda, R, Parameters...>;
}
// A plain function that does what a lambda without captures does.
template <class Lambda>
constexpr auto functionOf = functionFor(&Lambda::operator());

template <class>
constexpr bool isFilled = false;
template <class Kind>
constexpr bool isFilled<Filled<Kind>> = true;

template <auto function, class Named, class Target, class... Inputs>
decltype(auto) invokeWithInputs(void* target, [[maybe_unused]] Call& call) {
  // The arguments are evaluated in no fixed order, so one take must not rely on another.
  return std::invoke(function, *static_cast<Target*>(target),
                     take<std::remove_cvref_t<Inputs>, Named>(call)...);
}

template <auto function, class Named, class Target, class... Inputs>
constexpr Access setter(Signature<Target, Inputs...>) {
  return {targetIn<Target>, [](void* target, Call& call) -> int {
            constexpr auto invoke = invokeWithInputs<function, Named, Target, Inputs...>;
            // Exactly int counts as a result code; a bool or another type is dropped and the set
            // answers ok.
            if constexpr (std::is_same_v<decltype(invoke(target, call)), int>) {
              return invoke(target, call);
            } else {
              return invoke(target, call), Result::ok;
            }
          }};
}

template <auto function, class Named, class Target, class... Inputs>
constexpr Access getter(Signature<Target, Inputs...>) {
  return {targetIn<Target>, [](void* target, Call& call) -> int {
            constexpr auto invoke = invokeWithInputs<function, Named, Target, Inputs...>;
            using Answer = decltype(invoke(target, call));
            if constexpr (std::is_void_v<Answer>) {
              invoke(target, call);
            } else if constexpr (!isFilled<Named>) {
              // An int is the answer here, but for a Filled name it is the result code in the last
              // branch.
              give<Named>(call, invoke(target, call));
            } else if constexpr (std::is_same_v<Answer, bool>) {
              if (!invoke(target, call)) call.answerNothing();
            } else {
              return invoke(target, call);
            }
            return Result::ok;
          }};
}

template <class T>
concept Array = std::is_array_v<T> || requires {
  std::tuple_size<T>::value;
};

// The data member at the end of a path of members and getters; of an array the caller's element.
template <auto step, auto... rest>
auto& follow(auto&& from, [[maybe_unused]] const Call& call) {
  if constexpr (sizeof...(rest) > 0) {
    return follow<rest...>(std::invoke(step, from), call);
  } else if constexpr (Array<std::remove_cvref_t<decltype(std::invoke(step, from))>>) {
    // The index is not compared with the size here, so a range of ids must not be longer than its
    // array.
    return std::invoke(step, from)[call.index];
  } else {
    return std::invoke(step, from);
  }
}

template <class Named, auto... path, class Target>
constexpr Access memberSetter(Signature<Target>) {
  return {targetIn<Target>, [](void* target, Call& call) -> int {
            auto& member = follow<path...>(*static_cast<Target*>(target), call);
            // The member's type picks the conversion: a Ref<KlString> gets a new string, most
            // other holders the object of the handle.
            member = take<std::remove_cvref_t<decltype(member)>, Named>(call);
            return Result::ok;
          }};
}

template <class Named, auto... path, class Target>
constexpr Access memberGetter(Signature<Target>) {
  return {targetIn<Target>, [](void* target, Call& call) -> int {
            give<Named>(call, follow<path...>(*static_cast<Target*>(target), call));
            return Result::ok;
          }};
}

}  // namespace engine::attribute_access
