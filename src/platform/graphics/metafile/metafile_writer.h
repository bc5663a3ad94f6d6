#pragma once

#include <span>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/brush.h"
#include "platform/graphics/path.h"
#include "platform/graphics/pen.h"
#include "platform/graphics/region.h"
#include "platform/graphics/text/text_layout.h"

namespace platform {

// Writes what is drawn as one kind of records. Geometry is in the metafile's units, except for that
// of brushes and texts, which a matrix leads there.
class MetafileWriter {
 public:
  virtual ~MetafileWriter() = default;

  virtual void setClip(const Region& clip) = 0;
  virtual void fill(const Brush& brush, const Matrix& matrix,
                    std::span<const Polyline> figures) = 0;
  virtual void stroke(const Pen& pen, std::span<const Polyline> figures) = 0;
  virtual void drawText(const TextLayout& layout, const Matrix& matrix, Argb color) = 0;
  virtual void drawImage(const Bitmap& image, const Rect& target) = 0;
};

}  // namespace platform
