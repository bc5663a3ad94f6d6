#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "platform/graphics/formats/byte_sink.h"
#include "platform/graphics/graphics.h"

namespace platform {

// Writes a PDF, page by page. Texts stay texts, with their fonts embedded; the same drawing gives
// the same bytes.
//
// One Graphics serves all pages. Its coordinates are 1/100 inch at the start; its device pixels are
// the dots of `dpi`. The pixels of hatches are 1/100 inch wide, so that they look as on a display.
class PdfDocument {
 public:
  explicit PdfDocument(ByteSink sink, std::u16string_view title = {}, double dpi = 600);
  ~PdfDocument();
  PdfDocument(const PdfDocument&) = delete;
  PdfDocument& operator=(const PdfDocument&) = delete;

  Graphics& graphics();

  // Draws a part of a page. If the last part had the same name, it is not drawn, but placed on this
  // page, too: the document holds it once.
  void drawPart(std::string_view name, const std::function<void()>& draw);

  // In 1/100 mm. `origin` is the place on the sheet where the coordinates start.
  void startPage(Size sheet, Point origin = {});
  void endPage();
  // Writes the rest. What the sink throws arrives here or at endPage().
  void finish();

 private:
  class PdfGraphics;
  std::unique_ptr<PdfGraphics> graphics_;
};

}  // namespace platform
