#pragma once

#include <memory>
#include <span>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/formats/byte_sink.h"

namespace platform {

class IndexedPicture;

struct PngHeader {
  int width = 0;
  int height = 0;
  bool alpha = false;
  double dpiX = 96;
  double dpiY = 96;
  std::span<const Argb> palette = {};  // for a picture with one byte for each pixel
};

// Writes a PNG row by row, so that a picture need not be in memory as a whole. The bytes do not
// depend on how the rows are handed over.
class PngWriter {
 public:
  PngWriter(ByteSink sink, const PngHeader& header);
  ~PngWriter();
  PngWriter(const PngWriter&) = delete;
  PngWriter& operator=(const PngWriter&) = delete;

  // The next rows of the picture: those of a part that is as wide as the picture.
  void writeRows(const Bitmap& bitmap, const Rect& part);
  // All rows, if the header has the palette of that picture.
  void writeIndexed(const IndexedPicture& picture);
  // After the last row.
  void finish();

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace platform
