/*
 * Wraps an output file so that its system errors become error codes of the painter. write may be
 * called repeatedly; finish commits the file and comes last.
 */
#include "canvas/files/painted_file.h"

#include <system_error>

#include "foundation/archive/file_stream.h"

namespace canvas {

// The try around the initializers catches what opening file_ throws. The handler uses the
// parameters, as the members are gone by then.
PaintedFile::PaintedFile(const foundation::KlObject& painter, const foundation::KlString& name) try
    : painter_(painter), name_(name), file_(name.toUtf8()) {
} catch (const std::system_error& error) {
  foundation::fail(foundation::openErrorCode(error.code().value(), name), &painter,
                   "Error open/write file " + name.toUtf8() + "!\n");
}

void PaintedFile::write(std::string_view bytes) {
  tryTo([&] { file_.write(bytes); });
}

void PaintedFile::finish() {
  tryTo([this] { file_.commit(); });
}

template <class Step>
void PaintedFile::tryTo(Step step) const {
  try {
    step();
  } catch (const std::system_error&) {
    foundation::fail(foundation::Result::writeFailed, &painter_,
                     "Error writing file " + name_.toUtf8() + "!\n");
  }
}

}  // namespace canvas
