#pragma once

#include "app/base/texts/text.h"

namespace app {

// A value of an enum, and the word that stands for it in a configuration.
template <class Value>
struct Keyword {
  Value value;
  TextView word;
};

template <class Value, std::size_t count>
constexpr TextView wordOf(const Keyword<Value> (&keywords)[count], Value value,
                          TextView unknown = {}) {
  for (const Keyword<Value>& keyword : keywords) {
    if (keyword.value == value) return keyword.word;
  }
  return unknown;
}

// Case counts.
template <class Value, std::size_t count>
constexpr Value valueOfWord(const Keyword<Value> (&keywords)[count], TextView word, Value unknown) {
  for (const Keyword<Value>& keyword : keywords) {
    if (keyword.word == word) return keyword.value;
  }
  return unknown;
}

}  // namespace app
