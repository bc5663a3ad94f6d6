#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <utility>

#include "platform/graphics/formats/byte_sink.h"

namespace platform {

// Cairo lists a picture once for each time that a page shows it, and programs that check a file
// refuse that. On the way to the file, this puts blanks in place of the repetitions: nothing may
// move, as the file tells where its parts start.
class PictureLists {
 public:
  explicit PictureLists(ByteSink file) : file_(std::move(file)) {}

  void write(std::span<const std::byte> bytes);
  void finish();  // behind the last byte

 private:
  void pass(std::size_t count);

  ByteSink file_;
  std::string waiting_;  // what may belong to a list
};

}  // namespace platform
