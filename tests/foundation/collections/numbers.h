/*
 * Fills collections with boxed numbers and turns what they hold into text, so that a test can
 * compare a whole collection with one string. Object pointers go to the first shown(), ranges to
 * the second, which joins the members with blanks.
 */
#pragma once

#include <initializer_list>
#include <sstream>
#include <string>

#include "foundation/core/boxes.h"

namespace foundation {

// Collections of numbers for tests, and what they hold.
template <class Collection>
void addNumbers(Collection& collection, std::initializer_list<int> numbers) {
  for (const int number : numbers) collection.add(make<KlInteger>(number).get());
}

inline std::string shown(const KlObject* object) {
  std::ostringstream out;
  // Null gives an empty text, so failed lookups can be compared as well.
  if (object) object->printOn(out);
  return out.str();
}

template <class Range>
requires requires(const Range& range) { range.begin(); }
std::string shown(const Range& range) {
  std::ostringstream out;
  for (const auto member : range) {
    if constexpr (std::is_integral_v<decltype(+member)>) {
      out << member << ' ';
    } else {
      out << shown(static_cast<const KlObject*>(member)) << ' ';
    }
  }
  std::string text = out.str();
  if (!text.empty()) text.pop_back();
  return text;
}

}  // namespace foundation
