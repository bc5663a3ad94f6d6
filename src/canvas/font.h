#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "canvas/geometry.h"
#include "canvas/text_options.h"
#include "foundation/core/object.h"
#include "foundation/core/text.h"

namespace foundation {
class KlSystem;
}

namespace platform {
struct Font;
}

namespace canvas {

class KlCanvas;
class KlTGISystem;

// A font as charts hold it: face, size, style and colour. Its size is known in points, in world
// units and, for the canvas that it was last adapted to, in device units.
class KlFont : public foundation::KlObject {
  KL_CLASS(21, 21)

 public:
  enum Style : std::int32_t { bold = 1, italic = 2, underline = 4, strikeout = 8 };

  // To be loaded from an archive.
  explicit KlFont(foundation::KlSystem* system);
  // A size above 0 is in points, below it a height in world units. No face means "Arial".
  KlFont(foundation::KlSystem* system, std::int32_t colorIndex, int size, std::u16string_view face,
         std::int32_t style = 0);

  void setPointSize(int points);
  double getPointSize() const;
  // Unless `exact`, the size becomes whole points, a point less than what fits.
  void setHeightWd(std::int32_t height, bool exact = false);
  std::int32_t getHeightWd() const { return heightWd_; }
  void setFaceName(std::u16string_view name);
  const foundation::KlString& getFaceName() const { return *faceName_; }
  void setStyle(std::int32_t style);
  std::int32_t getStyle() const { return style_; }
  void setColorIndex(std::int32_t index);
  std::int32_t getColorIndex() const { return colorIndex_; }
  // In degrees; 90 reads upwards.
  void setAngle(int angle);
  int getAngle() const { return angle_; }

  // Changes with everything that decides what the font looks like.
  std::uint32_t getRevision() const { return revision_; }

  // Takes over the zoom of a canvas: the height in device units is the height in world units times
  // this factor.
  void adaptToCanvas(const KlCanvas& canvas);
  double getZoomFactor() const { return zoomFactor_; }
  double getHeightDv() const { return heightDv_; }
  void setDeviceHeight(double height);
  // False, and no change, for a height below 3; some repaints allow that too.
  bool changeDeviceHeight(const KlCanvas& canvas, int delta);

  // World units for each point of size.
  double getUnitsPerPoint() const;

  // In world units, rounded up, without any canvas. `aspect` is the width of a device unit by its
  // height.
  std::int32_t getTextWidthWd(std::u16string_view text, double aspect = 1.0) const;
  // How a painter would lay out a text in the rectangle: lines, and the rectangle that they take.
  // Without a width or a height the given one has no limit in that direction.
  struct Measured {
    int lines;
    RectWd rect;
  };
  Measured measureTextInRect(std::u16string_view text, const RectWd& rect,
                             const TextOptions& options) const;

  // Fonts to draw with, whose lines are as high as the font in device or in world units.
  platform::Font fontDv() const;
  platform::Font fontDv(double height) const;
  platform::Font fontWd() const;

  bool isEqual(const foundation::KlObject* other) const override;
  std::uint32_t hash() const override;
  void fields(foundation::Fields& fields) override;

 private:
  void computeHeights();

  KlTGISystem* system_;  // not held
  double zoomFactor_ = 1.0;
  mutable double points_ = -1.0;  // −1: not yet derived from the height
  std::int32_t heightWd_ = 0;
  double heightDv_ = 0;
  std::int32_t style_ = 0;
  std::int32_t colorIndex_ = 0;
  foundation::Ref<foundation::KlString> faceName_;
  std::int32_t storedValue_ = 1;  // only kept for files
  std::int16_t angle_ = 0;
  std::uint32_t revision_ = 0;
};

// The face that stands in for names of old bitmap fonts. A leading "@" is skipped.
std::u16string_view mapFaceName(std::u16string_view name);

}  // namespace canvas
