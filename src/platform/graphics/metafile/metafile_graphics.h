#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "platform/graphics/graphics.h"

namespace platform {

enum class MetafileKind {
  emf,
  emfPlus,
  emfDual,  // both kinds of records in one file
  wmf,      // with the EMF embedded
  placeableWmf,
};

// The picture's size in drawing units and its true size on paper in 1/100 mm, which readers show it
// in. All are above 0.
struct MetafileFrame {
  Size units;
  Size paper;

  double unitsPerInch() const { return units.width * 2540.0 / paper.width; }
  // The most pixels that an image in that box needs in print.
  Size finestImage(const Rect& box) const;
};

// Records what is drawn as a metafile. The records have neither dashes nor smoothing. Gradients
// need EMF+; elsewhere they become one colour. So does alpha: elsewhere an Underlay stands in for
// translucent areas, and lines and texts look as on white. WMF files end at 32767 units.
class MetafileGraphics final : public Graphics {
 public:
  MetafileGraphics(MetafileKind kind, const MetafileFrame& frame);
  ~MetafileGraphics() override;

  // Always 100: a unit of a fresh Graphics is one device pixel, as 1/100 inch is on paper.
  double dpiX() const override { return 100; }
  double dpiY() const override { return 100; }

  // The whole file. Nothing can be drawn afterwards.
  std::vector<std::byte> finish();

  void clear(Argb color) override;
  void drawPath(const Pen& pen, const Path& path) override;
  void fillPath(const Brush& brush, const Path& path) override;

 private:
  void drawLayout(const TextLayout& layout, Argb color) override;
  void drawPart(const Bitmap& image, const RectF& target, const RectF& source) override;

  class Recorder;
  std::unique_ptr<Recorder> recorder_;
};

}  // namespace platform
