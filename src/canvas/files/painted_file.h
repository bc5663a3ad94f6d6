#pragma once

#include <string_view>

#include "foundation/core/object.h"
#include "foundation/core/text.h"
#include "platform/output_file.h"

namespace canvas {

// A file that a painter writes, from the start of a drawing pass to its end: it appears whole or
// not at all. Errors are those of the painter: when it cannot be created the code tells why, when
// it cannot be written it is Result::writeFailed.
class PaintedFile {
 public:
  PaintedFile(const foundation::KlObject& painter, const foundation::KlString& name);

  void write(std::string_view bytes);
  void finish();

 private:
  template <class Step>
  void tryTo(Step step) const;

  const foundation::KlObject& painter_;
  foundation::KlString name_;
  platform::OutputFile file_;
};

}  // namespace canvas
