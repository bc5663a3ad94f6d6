#pragma once

#include <optional>

#include "platform/graphics/metafile/gdi_records.h"
#include "platform/graphics/metafile/metafile_writer.h"
#include "platform/graphics/underlay.h"

namespace platform {

// Draws with the records of EMF or WMF. These know neither gradients nor colours that shine
// through, or not all readers do: a gradient becomes its mean colour, an Underlay stands in for
// translucent areas, and lines and texts look as on white.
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
  // Draws, and answers what draws the same again.
  Underlay::Draw drawn(Underlay::Draw draw);
  void drawWithin(const Region& clip, const Underlay::Draw& draw);
  Underlay::Within within();
  RectF clipped(const RectF& box) const;
  void fillWith(GdiRecords::Object brush, GdiRecords::Polygons polygons);
  void strokeLines(const Pen& pen, std::span<const Polyline> figures);
  void writeText(const TextLayout& layout, const Matrix& matrix, Argb color);
  void fillLetters(std::u16string_view text, const Font& font, const Matrix& matrix, Argb color);

  GdiRecords& records_;
  Region clip_;
  Underlay underlay_;
  struct {
    Selected pen;
    Selected brush;
    Selected font;
    std::optional<Argb> textColor;
  } selected_;
};

}  // namespace platform
