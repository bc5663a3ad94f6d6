#include "canvas/files/painted_file.h"

#include <system_error>

#include "foundation/archive/file_stream.h"

namespace canvas {

PaintedFile::PaintedFile(const foundation::KlObject& painter, const foundation::KlString& name) try
    : painter_(painter), name_(name), file_(name.toUtf8()) {
} catch (const std::system_error& error) {
  foundation::fail(foundation::openErrorCode(error.code().value(), name), &painter,
                   "Error open/write file " + name.toUtf8() + "!\n");
}

void PaintedFile::finish(std::string_view bytes) {
  try {
    file_.write(bytes);
    file_.commit();
  } catch (const std::system_error&) {
    foundation::fail(foundation::Result::writeFailed, &painter_,
                     "Error writing file " + name_.toUtf8() + "!\n");
  }
}

}  // namespace canvas
