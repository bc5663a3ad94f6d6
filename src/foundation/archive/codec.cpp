/*
 * Turns the tokens of an archive into decimal text or little-endian bytes and back. Writing
 * appends to the caller's string; reading cuts tokens off the front of the input. Tokens must
 * therefore be read in the order, and in binary form with the widths, in which they were written.
 */
#include "foundation/archive/codec.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace foundation {

// A block ends once it has reached blockSize, so its last token may run past that. The extra 1024
// bytes spare most such blocks a reallocation; a longer token simply makes the string grow.
void ArchiveOutput::startBlock() {
  constexpr std::size_t longToken = 1024;
  blocks_.emplace_back().reserve(blockSize + longToken);
}

std::string_view ArchiveInput::take(std::size_t size) {
  if (size > rest_.size()) archive_.corrupted();
  const std::string_view taken = rest_.substr(0, size);
  rest_.remove_prefix(size);
  return taken;
}

std::string_view ArchiveInput::takeUntil(char end) {
  const std::size_t size = rest_.find(end);
  if (size == rest_.npos) archive_.corrupted();
  // Takes the end sign too, then cuts it off: from "12,7," this removes "12," and returns "12".
  return take(size + 1).substr(0, size);
}

std::int64_t toNumber(std::string_view text) {
  // Blanks and a plus are skipped here because from_chars accepts neither. For a text of blanks
  // alone the search gives npos, which min turns into the whole length.
  text.remove_prefix(std::min(text.size(), text.find_first_not_of(" \t\r\n")));
  if (text.starts_with('+')) text.remove_prefix(1);
  std::int64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

namespace {

// Decimal numbers, each with a closing sign.
class TextCodec : public Codec {
 public:
  void writeNumber(std::string& out, std::int64_t value, int, char end) const override {
    // digits10 is 18; the three more are for a 19th digit, the minus and the end sign.
    char digits[std::numeric_limits<std::int64_t>::digits10 + 3];
    char* const last = std::to_chars(digits, std::end(digits), value).ptr;
    *last = end;
    out.append(digits, last + 1);
  }
  std::int64_t readNumber(ArchiveInput& in, int, char end) const override {
    return toNumber(in.takeUntil(end));
  }
  void writeCount(std::string& out, std::uint32_t count) const override {
    out += '[';
    writeNumber(out, count, 4, ']');
  }
  void skipCount(ArchiveInput& in) const override { in.takeUntil(']'); }
  char textEnd() const override { return ','; }
};

// Little-endian numbers as long as their type.
class BinaryCodec : public Codec {
 public:
  void writeNumber(std::string& out, std::int64_t value, int bytes, char) const override {
    for (int i = 0; i < bytes; ++i) out += static_cast<char>(value >> 8 * i);
  }
  std::int64_t readNumber(ArchiveInput& in, int bytes, char) const override {
    const std::string_view raw = in.take(static_cast<std::size_t>(bytes));
    // The highest byte comes last and carries the sign; the others count as unsigned. FE FF gives
    // -1 * 256 + 254 = -2.
    std::int64_t value = static_cast<signed char>(raw.back());
    for (int i = bytes - 2; i >= 0; --i) {
      value = value * 256 + static_cast<unsigned char>(raw[static_cast<std::size_t>(i)]);
    }
    return value;
  }
  // A count of 16 bits, or 0 and one of 32 bits. Only the long form is written.
  void writeCount(std::string& out, std::uint32_t count) const override {
    writeNumber(out, 0, 2, 0);
    writeNumber(out, count, 4, 0);
  }
  void skipCount(ArchiveInput& in) const override {
    if (readNumber(in, 2, 0) == 0) in.take(4);
  }
  char textEnd() const override { return '\0'; }
};

}  // namespace

const Codec& textCodec() {
  static const Codec& codec = *new TextCodec;
  return codec;
}

const Codec& binaryCodec() {
  static const Codec& codec = *new BinaryCodec;
  return codec;
}

}  // namespace foundation
