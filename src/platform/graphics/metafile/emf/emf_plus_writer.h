#pragma once

#include <cstddef>
#include <initializer_list>
#include <map>
#include <vector>

#include "platform/graphics/formats/byte_writer.h"
#include "platform/graphics/metafile/emf/emf_plus_format.h"
#include "platform/graphics/metafile/metafile_writer.h"

namespace platform {

// Draws with the records of EMF+, which know alpha and gradients.
class EmfPlusWriter final : public MetafileWriter {
 public:
  // `unitsPerInch` on paper. `dual`: the file that holds them shows the same picture without them.
  EmfPlusWriter(double unitsPerInch, bool dual);

  // All records, for a comment at the start of an EMF. The last call.
  std::vector<std::byte> finish();

  void setClip(const Region& clip) override;
  void fill(const Brush& brush, const Matrix& matrix, std::span<const Polyline> figures) override;
  void stroke(const Pen& pen, std::span<const Polyline> figures) override;
  void drawText(const TextLayout& layout, const Matrix& matrix, Argb color) override;
  void drawImage(const Bitmap& image, const Rect& target) override;

 private:
  void add(EmfPlusRecord type, int flags, const ByteWriter& data = {});
  // The number of an object with these data.
  int object(EmfPlusObject type, const ByteWriter& data);
  int brush(const Brush& brush, const Matrix& matrix);
  int path(std::span<const Polyline> figures);
  int font(const Font& font);
  void setTransform(const Matrix& matrix);
  void drawGlyphs(const TextLayout& layout, const TextLayout::Line& line, int font, Argb color);
  void drawShaped(const TextLayout& layout, const TextLayout::Line& line, int font, Argb color);

  ByteWriter records_;
  Matrix transform_;
  std::map<std::vector<std::byte>, int> objects_;  // by their data
  std::vector<std::map<std::vector<std::byte>, int>::iterator> places_;
  int nextObject_ = 0;
};

}  // namespace platform
