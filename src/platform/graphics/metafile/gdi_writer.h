#pragma once

#include <optional>

#include "platform/graphics/metafile/gdi_records.h"
#include "platform/graphics/metafile/metafile_writer.h"

namespace platform {

// Draws with the records of EMF or WMF. These know neither gradients nor lines and texts that shine
// through: a gradient becomes its mean colour, and the others look as on white.
class GdiWriter final : public MetafileWriter {
 public:
  // The records outlive the writer.
  explicit GdiWriter(GdiRecords& records) : records_(records) { records_.start(); }

  void setClip(const Region& clip) override;
  void fill(const Brush& brush, const Matrix& matrix, std::span<const Polyline> figures) override;
  void stroke(const Pen& pen, std::span<const Polyline> figures) override;
  void drawText(const TextLayout& layout, const Matrix& matrix, Argb color) override;
  void drawImage(const Bitmap& image, const Rect& target) override;

 private:
  using Selected = std::optional<GdiRecords::Object>;
  void select(Selected& selected, GdiRecords::Object object);
  void fillLetters(std::u16string_view text, const Font& font, const Matrix& matrix, Argb color);

  GdiRecords& records_;
  bool clipped_ = false;
  struct {
    Selected pen;
    Selected brush;
    Selected font;
    std::optional<Argb> textColor;
  } selected_;
};

}  // namespace platform
