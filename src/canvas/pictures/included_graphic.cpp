/*
 * Shows a picture in its box, either a bitmap set by handle, which takes precedence, or a named
 * file. findType settles the kind of file when it is first needed, trying QMF before the bitmap
 * formats, and type_ keeps the answer until the name changes. While errorCode is set, the file is
 * neither measured nor drawn.
 */
#include "canvas/pictures/included_graphic.h"

#include <filesystem>
#include <system_error>

#include "canvas/files/zmf_painter.h"
#include "foundation/archive/file_stream.h"
#include "foundation/core/code_page.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace canvas {

using foundation::KlString;

KlInclGraphic::KlInclGraphic(foundation::KlSystem* system)
    : KlFreeObject(system), fileName_(foundation::make<KlString>()) {}

void KlInclGraphic::setFileName(const KlString& name) {
  // The same name changes nothing, so it does not clear an errorCode either.
  if (name == *fileName_) return;
  fileName_ = foundation::make<KlString>(name);
  qmf_.reset();
  type_ = unknown;
  errorCode = 0;
  transparentColor = KlBmManager::opaque;
}

// Callers first make sure that there is a file name and no bitmap by handle; with one,
// bitmaps_.load would answer for that bitmap instead of the file. A file that cannot be read
// leaves type_ unknown and is tried again at the next call.
KlInclGraphic::Type KlInclGraphic::findType() {
  std::error_code ignored;
  // Whoever opens a pipe waits for its writer.
  const bool isFile = std::filesystem::is_regular_file(fileName_->toUtf8(), ignored);
  if (type_ != unknown || !isFile) return type_;
  qmf_.emplace(*fileName_);
  if (qmf_->isQmfFile()) {
    type_ = qmf;
  } else {
    // qmf_ has a value just while type_ is qmf; the size and drawing code dereferences it on that
    // condition.
    qmf_.reset();
    bitmaps_.setFileName(*fileName_);
    if (bitmaps_.load()) type_ = image;
  }
  return type_;
}

KlInclGraphic::Type KlInclGraphic::getGraphicType() {
  if (isFromMemory() || !hasFile()) return unknown;
  // A missing file is recorded here, which also stops later drawing.
  if (type_ == unknown && !foundation::KlFileStream::fileExists(*fileName_))
    errorCode = Result::fileNotFound;
  return errorCode ? unknown : findType();
}

std::optional<SizeWd> KlInclGraphic::getGraphicSize() {
  if (!isFromMemory()) {
    if (!hasFile()) return std::nullopt;
    if (findType() == qmf) return qmf_->getSize();
    if (type_ == unknown) return std::nullopt;
  }
  const std::optional<SizeDv> pixels = bitmaps_.getSize();
  if (!pixels) return std::nullopt;
  return SizeWd{pixels->width, pixels->height};
}

void KlInclGraphic::drawYourself(KlObject*, KlObject*, KlPainter& painter, PointWd corner,
                                 SizeWd size) {
  // A ZMF file only refers to pictures by their name.
  const bool byName = painter.isA() == KlZmfPainter::classId;
  if (isFromMemory()) {
    if (!byName) bitmaps_.draw(painter, corner, size, transparentColor);
    return;
  }
  if (!hasFile()) return;
  // Comes before findType, so the file need not be readable, or even exist, to be referred to.
  if (byName) {
    painter.drawBitmap(*fileName_, corner, size);
    return;
  }
  if (findType() == qmf) {
    const RectWd& source = sourceRect_;
    // The rectangle serves only as a switch; its values do not choose a part of the picture.
    const bool stretched = source.x1 > 0 || source.y1 > 0 || source.x2 > 0 || source.y2 > 0;
    const RectWd room{corner.x, corner.y, corner.x + size.width, corner.y + size.height};
    painter.drawReadable(painter.getCanvas().rectWdToDv(room), [&] {
      qmf_->play(painter, {corner, size, alignment_, stretched});
    });
  } else if (type_ == image) {
    bitmaps_.draw(painter, corner, size, transparentColor);
  }
}

void KlInclGraphic::fields(foundation::Fields& f) {
  KlFreeObject::fields(f);
  foundation::Archive& archive = f.archive();
  if (f.loading() && archive.isVersionBefore(16, 8, 1996)) {
    std::int32_t unused = 0;
    // Older archives hold two more numbers here. They must be read past, or what follows would be
    // taken from the wrong place.
    f.i32(unused).i32(unused);
  }
  if (f.loading() && archive.isVersionBefore(1, 1, 2004)) {
    const std::string name = archive.readString();
    fileName_ =
        foundation::make<KlString>(foundation::decode(foundation::CodePage::windows1252, name));
  } else {
    f.required(fileName_);
  }
  f.since(2, 1, 1997)
      .i32(sourceRect_.x1)
      .i32(sourceRect_.y1)
      .i32(sourceRect_.x2)
      .i32(sourceRect_.y2);
  f.since(28, 8, 1998).i32(transparentColor);
}

}  // namespace canvas
