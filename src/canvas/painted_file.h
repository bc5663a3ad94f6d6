#pragma once

#include <string>
#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"
#include "platform/output_file.h"

namespace canvas {

// A file that a painter writes: it appears whole when it is finished, or not at all. Errors are
// those of the painter: the code tells why the file cannot be created; 463 that it cannot be
// written.
class PaintedFile {
 public:
  PaintedFile(const foundation::KlObject& painter, const foundation::KlString& name);

  void append(std::string_view bytes) { bytes_ += bytes; }
  void finish();

 private:
  const foundation::KlObject& painter_;
  foundation::KlString name_;
  platform::OutputFile file_;
  std::string bytes_;  // until the end, so that drawing cannot fail half-way
};

}  // namespace canvas
