#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/pen.h"

namespace platform {

// The records that EMF and WMF have in common, written in the form of either. Pens, brushes and
// fonts are objects, which are made once and then selected.
class GdiRecords {
 public:
  virtual ~GdiRecords() = default;

  using Object = std::uint32_t;
  struct Font {
    std::u16string family;
    int height;  // of the em square
    int angle;   // in tenths of a degree, against the clock
    bool bold;
    bool italic;
  };
  using Polygons = std::span<const std::vector<Point>>;

  virtual Object noPen() = 0;
  virtual Object noBrush() = 0;
  virtual Object pen(Argb color, int width, Cap cap) = 0;
  virtual Object brush(Argb color) = 0;
  virtual Object pattern(const Bitmap& tile) = 0;
  virtual Object font(const Font& font, std::u16string_view text) = 0;  // for drawing this text
  // How much of a text, from its start on, one font can say: 0 when none has its first character.
  virtual std::size_t lengthForOneFont(std::u16string_view text) const { return text.size(); }
  virtual void select(Object object) = 0;
  virtual void setTextColor(Argb color) = 0;

  // Comes first. From then on texts have no background and stand on their baseline.
  virtual void start() = 0;

  // With the selected pen and brush. Areas that polygons cover an even number of times stay free.
  virtual void drawPolygons(Polygons polygons) = 0;
  virtual void drawPolyline(std::span<const Point> points) = 0;
  // From the left end of the baseline on. `advances` are the widths of the characters; without them
  // readers order the characters themselves, for a line that starts at the left or at the right.
  virtual void drawText(std::u16string_view text, std::span<const int> advances, bool rightToLeft,
                        Point at) = 0;
  virtual void drawImage(const Bitmap& image, const Rect& target) = 0;

  // save() keeps clip and selections, restore() brings them back.
  virtual void save() = 0;
  virtual void restore() = 0;
  virtual void clipTo(const Rect& rect) = 0;
  virtual void exclude(const Rect& rect) = 0;
};

}  // namespace platform
