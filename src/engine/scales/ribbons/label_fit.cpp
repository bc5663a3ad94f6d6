/*
 * Cuts a label to a length at which it still reads as an abbreviation, or to nothing.
 */
#include "engine/scales/ribbons/label_fit.h"

#include <algorithm>

#include "foundation/core/characters.h"

namespace engine {
namespace {

using foundation::isAlphanumeric;
using foundation::isDigit;

bool mayEndAt(std::u16string_view label, std::size_t length) {
  const std::u16string_view rest = label.substr(length);
  // Needs a length of at least 1.
  if (!isAlphanumeric(label[length - 1])) return false;
  if (rest.empty() || !isAlphanumeric(rest.front())) return true;
  if (isDigit(label[length - 1]) || isDigit(rest.front())) {
    // Between letters and digits a cut is fine, within a number it is not: "Room12" may become
    // "Room" but not "Room1".
    return isDigit(label[length - 1]) != isDigit(rest.front());
  }
  constexpr std::size_t leastLetters = 3;
  const auto shown = label.substr(0, length);
  const auto word = std::ranges::find_if(shown.rbegin(), shown.rend(), [](char16_t unit) {
    return !isAlphanumeric(unit) || isDigit(unit);
  });
  return static_cast<std::size_t>(word - shown.rbegin()) >= leastLetters;
}

}  // namespace

std::u16string_view shortenLabel(std::u16string_view label, std::size_t length,
                                 std::u16string_view beside) {
  length = std::min(length, label.size());
  if (length == label.size()) return label;
  while (length > 0 && !mayEndAt(label, length)) --length;
  const std::u16string_view shorter = label.substr(0, length);
  // An abbreviation that would fit the different label beside it as well says too little: "March"
  // cut to "Mar" next to "Marble" gives an empty text.
  return beside != label && beside.starts_with(shorter) ? std::u16string_view() : shorter;
}

}  // namespace engine
