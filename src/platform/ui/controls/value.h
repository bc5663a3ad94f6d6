#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/ui/controls/input.h"

namespace controls {

// What a control shows and changes. It is read for every picture, and written only when the user
// has changed it.
template <class T>
struct Value {
  std::function<T()> get;
  std::function<void(const T&)> set;
};

// The variable must outlive the control.
template <class T>
Value<T> value(T& variable) {
  return {[&variable] { return variable; }, [&variable](const T& to) { variable = to; }};
}

// An entry of a list carries its value, so that nobody has to read it from the text.
template <class T>
struct Choice {
  Text text;
  T value;
};

// The place of a value among the choices; −1 when none has it.
template <class T>
Value<int> indexAmong(Value<T> value, std::vector<Choice<T>> choices) {
  return {[=] {
            const T present = value.get();
            for (int index = 0; index < std::ssize(choices); ++index) {
              if (choices[index].value == present) return index;
            }
            return -1;
          },
          [=](int index) { value.set(choices.at(index).value); }};
}

// Why a typed text was not taken; nothing when it was.
using Refusal = std::optional<Text>;

// A value that is typed.
struct TypedValue {
  std::function<Text()> show;
  std::function<Refusal(const Text&)> take;
};

inline TypedValue anyText(Value<Text> text) {
  return {text.get, [set = text.set](const Text& typed) { return set(typed), Refusal(); }};
}

}  // namespace controls
