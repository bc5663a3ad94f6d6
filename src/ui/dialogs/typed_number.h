#pragma once

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "app/base/texts/text.h"

namespace ui {

// With a point or a comma. Nothing unless all of the text is a number that fits.
template <class Number>
std::optional<Number> readTypedNumber(app::TextView text) {
  text = app::trim(text);
  std::string digits = app::toUtf8(text.substr(text.starts_with(u'+') ? 1 : 0));
  std::ranges::replace(digits, ',', '.');
  Number number{};
  const char* const end = digits.data() + digits.size();
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  if (error != std::errc() || stop != end || !std::isfinite(number)) return std::nullopt;
  return number;
}

}  // namespace ui
