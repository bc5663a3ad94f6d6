#pragma once

#include <deque>
#include <functional>

#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"

namespace platform {

// Lets things shine through translucent areas in files that know no alpha: such an area gets the
// colour that it makes with the one below it, and the lines and texts that it hides are drawn once
// more in it. Only the latest shapes are known: those of one bar, for example.
class Underlay {
 public:
  // An opaque area that fills its box, or most of it.
  void addArea(const RectF& box, Argb color);
  // A line or a text. `draw` draws it where and as it was.
  using Draw = std::function<void()>;
  void addMark(const RectF& box, Draw draw);
  // Has the translucent area filled with the opaque colour that it gets, then all that it hides
  // drawn, cut to that area.
  void cover(const RectF& box, Argb color, const std::function<void(Argb)>& fill,
             const std::function<void(const Draw& hidden)>& drawInArea);

 private:
  struct Shape {
    RectF box;
    Argb color = 0;
    Draw draw = nullptr;  // none for areas
  };
  void add(Shape shape);

  std::deque<Shape> shapes_;  // the latest one is the last
};

}  // namespace platform
