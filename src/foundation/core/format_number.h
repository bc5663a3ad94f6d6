#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace foundation {

// Writes a value into a format of one conversion, such as "%ld", "%05u" or "no. %.2f". The format
// may come from a caller: it never reaches printf as it stands, and length letters mean nothing.
// Conversions: d, i, u, x, X for whole numbers, f, e, g for decimal ones; "%%" is a percent sign.
// A format that holds another conversion, or a second one, is written as it stands. The decimal
// sign is always a point.
std::string formatNumber(std::string_view format, std::int64_t value);
std::string formatNumber(std::string_view format, double value);

}  // namespace foundation
