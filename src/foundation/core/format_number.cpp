/*
 * Takes a printf-like format apart and builds the result from the pieces, with std::to_chars for
 * the digits. The two public functions name the conversion letters that suit their type of value;
 * the shared template then parses the format, turns the value into digits, pads these and joins
 * them with the text on either side. Flags, width, precision and letter pass between the steps in
 * one record. A format whose conversion doesn't suit the value comes back unchanged.
 */
#include "foundation/core/format_number.h"

#include <array>
#include <charconv>
#include <cmath>

namespace foundation {
namespace {

// One conversion of a format, taken apart.
struct Conversion {
  std::string flags;
  int width = 0;
  int precision = -1;  // not given
  char letter = 'd';
};

struct ParsedFormat {
  std::string before;
  std::string after;
  Conversion conversion;
  int conversions = 0;
  // Becomes false at a second conversion; format() then gives the whole format back as it was.
  bool sound = true;
};

int readCount(std::string_view format, std::size_t& at) {
  int count = 0;
  while (at < format.size() && format[at] >= '0' && format[at] <= '9') {
    // The cap holds at each digit, so the product can't overflow however long the number is:
    // "1234" gives 1, 12, 123, 500. The buffer for decimal numbers relies on this limit too.
    count = std::min(count * 10 + (format[at++] - '0'), 500);
  }
  return count;
}

Conversion readConversion(std::string_view format, std::size_t& at) {
  Conversion result;
  while (at < format.size() &&
         std::string_view("-+ 0#").find(format[at]) != std::string_view::npos) {
    result.flags += format[at++];
  }
  result.width = readCount(format, at);
  // A point without digits means precision 0; without a point it stays -1, and digits() chooses.
  if (at < format.size() && format[at] == '.') result.precision = readCount(format, ++at);
  while (at < format.size() &&
         std::string_view("hlLqjzt").find(format[at]) != std::string_view::npos) {
    ++at;
  }
  // A format that ends too early, such as "%5", gets a zero letter, which format() refuses.
  result.letter = at < format.size() ? format[at++] : '\0';
  return result;
}

ParsedFormat parse(std::string_view format) {
  ParsedFormat parsed;
  std::size_t at = 0;
  while (at < format.size()) {
    std::string& text = parsed.conversions ? parsed.after : parsed.before;
    const char c = format[at++];
    if (c != '%') {
      text += c;
    } else if (at < format.size() && format[at] == '%') {
      text += format[at++];
    } else {
      parsed.conversion = readConversion(format, at);
      if (++parsed.conversions > 1) parsed.sound = false;
    }
  }
  return parsed;
}

std::string digits(double value, const Conversion& how) {
  // Room for the longest fixed form: a sign, 309 digits, the point and 500 decimals make 811.
  std::array<char, 1100> buffer;
  const std::chars_format form = how.letter == 'f'   ? std::chars_format::fixed
                                 : how.letter == 'e' ? std::chars_format::scientific
                                                     : std::chars_format::general;
  const int precision = how.precision < 0 ? 6 : how.precision;
  const auto end =
      std::to_chars(buffer.data(), buffer.data() + buffer.size(), value, form, precision);
  return std::string(buffer.data(), end.ptr);
}

std::string digits(std::int64_t value, const Conversion& how) {
  std::array<char, 32> buffer;
  const bool isSigned = how.letter == 'd' || how.letter == 'i';
  const int base = how.letter == 'x' || how.letter == 'X' ? 16 : 10;
  // Unsigned conversions see a negative number as callers store it: in 32 bits.
  const std::uint64_t pattern = value < 0 && value >= INT32_MIN ? static_cast<std::uint32_t>(value)
                                                                : static_cast<std::uint64_t>(value);
  char* const limit = buffer.data() + buffer.size();
  const auto end = isSigned ? std::to_chars(buffer.data(), limit, value)
                            : std::to_chars(buffer.data(), limit, pattern, base);
  std::string text(buffer.data(), end.ptr);
  if (how.letter == 'X') {
    for (char& c : text) c = c >= 'a' ? static_cast<char>(c - 32) : c;
  }
  const std::size_t sign = text[0] == '-' ? 1 : 0;
  const std::size_t wanted = how.precision < 0 ? 0 : static_cast<std::size_t>(how.precision);
  // Zeros go between sign and digits, and the sign doesn't count: -5 with precision 3 becomes
  // "-005".
  if (text.size() - sign < wanted) text.insert(sign, wanted - (text.size() - sign), '0');
  return text;
}

// Adds the sign first, since it counts towards the width. A '-' flag outranks '0', and zeros go
// behind the sign: "%05d" with -42 lacks two characters and gives "-0042".
std::string padded(std::string text, const Conversion& how) {
  const auto has = [&](char flag) { return how.flags.find(flag) != std::string::npos; };
  if (text[0] != '-' && (has('+') || has(' '))) text.insert(0, 1, has('+') ? '+' : ' ');
  const std::size_t width = static_cast<std::size_t>(how.width);
  if (text.size() >= width) return text;
  const std::size_t lacking = width - text.size();
  if (has('-')) return text.append(lacking, ' ');
  if (!has('0')) return text.insert(0, lacking, ' ');
  const bool hasSign = text[0] == '-' || text[0] == '+' || text[0] == ' ';
  return text.insert(hasSign ? 1 : 0, lacking, '0');
}

template <class Value>
std::string format(std::string_view format, Value value, std::string_view letters) {
  const ParsedFormat parsed = parse(format);
  // Without a conversion the value is dropped, but "%%" has already become "%".
  if (parsed.conversions == 0) return parsed.before;
  const char letter = parsed.conversion.letter;
  if (!parsed.sound || letter == '\0' || letters.find(letter) == std::string_view::npos) {
    return std::string(format);
  }
  return parsed.before + padded(digits(value, parsed.conversion), parsed.conversion) + parsed.after;
}

}  // namespace

std::string formatNumber(std::string_view text, std::int64_t value) {
  return format(text, value, "diuxX");
}

std::string formatNumber(std::string_view text, double value) { return format(text, value, "feg"); }

}  // namespace foundation
