#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"

namespace platform {

// Lets things shine through translucent areas in files that know no alpha: such an area gets the
// colour that it makes with what is below it, and what it covers only in part is drawn once more
// in it. So a writer tells all that it draws, and asks shown() for every colour that it writes.
class Underlay {
 public:
  // Draws a thing where and as it was.
  using Draw = std::function<void()>;
  // An opaque area that fills its box, or most of it.
  void addArea(const RectF& box, Argb color, Draw draw);
  void addLine(const RectF& box, Draw draw);
  // A text or a picture. As they take much memory, only the latest thousand can be covered.
  void addDetail(const RectF& box, Draw draw);

  // Has a translucent area filled with the opaque colour that it gets, and the rest drawn `within`
  // its box.
  using Fill = std::function<void(Argb)>;
  using Within = std::function<void(const RectF& box, const Draw& draw)>;
  void cover(const RectF& box, Argb color, const Fill& fill, const Within& within);

  // How a colour looks now: below another one while things are drawn once more, else as on white.
  Argb shown(Argb color) const;
  Bitmap shown(Bitmap picture) const;  // keeps what is transparent
  // A picture for that box, on the areas that are there.
  Bitmap onGround(const Bitmap& picture, const RectF& box) const;

 private:
  struct Shape {
    RectF box;
    Argb color = 0;  // of an area
    Draw draw;       // none for what is forgotten
    int covers = 0;  // the translucent areas through which it is drawn
  };
  using Number = std::uint32_t;  // in the order in which they were drawn
  // By stripes of the page: wide shapes by rows, tall ones by columns.
  using Stripes = std::unordered_map<int, std::vector<Number>>;

  Number add(Shape shape);
  std::vector<Number> shapesBelow(const RectF& box) const;
  static void leaveOutHidden(std::vector<Shape>& shapes, const RectF& area);
  void drawBelow(Argb color, const Draw& draw);

  std::vector<Shape> shapes_;
  Stripes rows_;
  Stripes columns_;
  std::vector<Number> large_;    // in both directions
  std::vector<Number> details_;  // a ring
  std::size_t nextDetail_ = 0;
  Argb above_ = 0;
};

}  // namespace platform
