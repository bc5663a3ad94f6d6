#pragma once

#include <memory>
#include <string_view>

#include "platform/graphics/byte_sink.h"
#include "platform/graphics/graphics.h"

namespace platform {

// Writes a PDF, page by page. Texts stay texts, with their fonts embedded; the same drawing gives
// the same bytes.
//
// One Graphics serves all pages. Its coordinates are 1/100 inch at the start, from the sheet's top
// left corner; its device pixels are the dots of `dpi`.
class PdfDocument {
 public:
  PdfDocument(ByteSink sink, std::u16string_view title, double dpi = 600);
  ~PdfDocument();
  PdfDocument(const PdfDocument&) = delete;
  PdfDocument& operator=(const PdfDocument&) = delete;

  Graphics& graphics();

  // In 1/100 mm.
  void startPage(int width, int height);
  void endPage();
  // Writes the rest. What the sink throws arrives here or at endPage().
  void finish();

 private:
  class PdfGraphics;
  std::unique_ptr<PdfGraphics> graphics_;
};

}  // namespace platform
