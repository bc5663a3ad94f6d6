#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "canvas/color.h"

namespace platform {
class Bitmap;
class Path;
}  // namespace platform

namespace canvas {

// Puts the commands of an EPS file together. Coordinates count in 1/300 inch, with y upwards.
//
// Colour, line and font may be set again and again: they are written when they change. Lines become
// visible when the next command needs it, so that a row of them is one stroke.
class PostscriptText {
 public:
  struct Point {
    std::int32_t x;
    std::int32_t y;
  };

  // The size is in points of 1/72 inch. Nothing is drawn beyond `end`.
  void startPage(std::int32_t width, std::int32_t height, Point end);
  void endPage();
  // What has been written since the last call.
  std::string takeText() { return std::exchange(text_, {}); }
  std::size_t waitingBytes() const { return text_.size(); }

  void setColor(KlColor color);  // as it looks on white
  // Lengths of dashes and gaps; none for a solid line. A width of 0 is the thinnest there is.
  void setLine(std::int32_t width, std::string_view dashes);
  // The faces are those that each printer has: Times for "Times New Roman", Helvetica for "Arial"
  // and unknown ones. `style` is a KlFont::Style.
  void setFont(std::u16string_view face, std::int32_t style, std::int32_t size);

  // Until endClip() nothing is drawn outside of the rectangle.
  void startClip(double x, double y, double width, double height);
  void endClip();

  // Lines that wait are drawn with the next stroke; before a fill, finish them.
  void moveTo(Point point);
  void lineTo(Point point);
  void finishLines();
  void closePath();
  void strokePath();
  void fillPath();
  // The whole figure as a path.
  void addEllipse(double x, double y, double radiusX, double radiusY);

  // From the left end of its base line on, turned by `angle` degrees: 90 reads upwards. The fonts
  // have letters for Western Europe only.
  static bool hasLettersFor(std::u16string_view text);
  void showText(std::u16string_view text, Point start, int angle = 0);
  // Counts in the same units as `start`, but with y downwards.
  void fillShape(const platform::Path& shape, Point start, int angle = 0);
  // Upright; `corner` is the lower left one.
  void showImage(const platform::Bitmap& image, Point corner, double width, double height);

 private:
  struct Family;
  static const Family families[];
  static const Family& familyOf(std::string_view face);

  void line(std::string_view text);
  void defineFonts();
  void startPath();
  void moveOrigin(Point to, int angle);

  std::string text_;
  struct Attributes {
    std::optional<KlColor> color;
    std::int32_t lineWidth = -1;
    std::optional<std::string> dashes;
    std::string font;
  } set_;
  std::vector<Attributes> outsideClips_;
  bool inPath_ = false;
  bool hasLines_ = false;
};

}  // namespace canvas
