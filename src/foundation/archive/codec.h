#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/core/fields.h"

namespace foundation {

// The object data of an archive while it is written: in blocks, as it may grow large.
class ArchiveOutput {
 public:
  // The text that takes the next token.
  std::string& tail() {
    if (blocks_.empty() || blocks_.back().size() >= blockSize) startBlock();
    return blocks_.back();
  }
  void clear() { blocks_.clear(); }
  const std::vector<std::string>& blocks() const { return blocks_; }

 private:
  static constexpr std::size_t blockSize = 64 * 1024;
  void startBlock();

  std::vector<std::string> blocks_;
};

// What is left to read of an archive's object data. Asking for more ends the loading:
// Result::corruptedArchive.
class ArchiveInput {
 public:
  explicit ArchiveInput(const Archive& archive) : archive_(archive) {}

  void setData(std::string_view data) { rest_ = data; }

  std::size_t left() const { return rest_.size(); }
  char next() { return take(1)[0]; }
  std::string_view take(std::size_t size);
  std::string_view takeUntil(char end);  // the end sign is consumed but not part of the answer

 private:
  std::string_view rest_;
  const Archive& archive_;
};

// One of the two ways to spell the tokens of an archive.
class Codec {
 public:
  virtual ~Codec() = default;

  // `end` closes a number where this codec needs it.
  virtual void writeNumber(std::string& out, std::int64_t value, int bytes, char end) const = 0;
  virtual std::int64_t readNumber(ArchiveInput& in, int bytes, char end) const = 0;
  // The number of references that an object has.
  virtual void writeCount(std::string& out, std::uint32_t count) const = 0;
  virtual void skipCount(ArchiveInput& in) const = 0;
  // Stands behind texts and bytes.
  virtual char textEnd() const = 0;
};

const Codec& textCodec();
const Codec& binaryCodec();

// The whole number at the start of a text; 0 without one.
std::int64_t toNumber(std::string_view text);

}  // namespace foundation
