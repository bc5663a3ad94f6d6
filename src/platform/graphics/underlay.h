#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"

namespace platform {

// Lets things shine through translucent areas in files that know no alpha. Such an area is filled
// with the colour that it makes with what is below it: once as a whole, and once more within each
// area of another colour that it covers in part. Lines, texts and pictures below it are drawn again
// within it, in the colours that they have there. So a writer tells all that it draws, and asks
// shown() for every colour that it writes.
class Underlay {
 public:
  static constexpr Argb paper = 0xFFFFFFFF;

  // Draws a thing where and as it was.
  using Draw = std::function<void()>;

  struct Area {
    RectF box;                      // of what is to be seen of it
    Argb color = 0;                 // of a pattern the mean one
    std::vector<RectF> parts = {};  // see partsOf
    bool isPlain = true;            // no pattern
  };
  void addArea(const Area& opaque, Draw draw);
  void addLine(const RectF& box, Draw draw);
  // A text. As they take much memory, only the latest thousand of these and of pictures can be
  // covered.
  void addDetail(const RectF& box, Draw draw);

  using Within = std::function<void(const RectF& box, const Draw& draw)>;
  // One that was drawn onGround(). Lines and texts beside what it shows are drawn once more.
  void addPicture(const Bitmap& picture, const RectF& box, Draw draw, const Within& within);

  // Draws a translucent area: fills it as it looks on one colour after the other, with some only
  // `within` a box.
  using Fill = std::function<void(Argb below)>;
  void cover(const Area& translucent, const Fill& fill, const Within& within);

  // How a colour looks now on an opaque one: below another while things are drawn once more.
  Argb shown(Argb color, Argb below = paper) const;
  Bitmap shown(Bitmap opaque) const;
  // A picture for that box, on the areas that are there.
  Bitmap onGround(const Bitmap& picture, const RectF& box) const;

 private:
  struct Shape {
    RectF box;
    Argb color = 0;  // of an area
    bool isPlain = false;
    std::shared_ptr<const std::vector<RectF>> parts = {};  // of an area that doesn't fill its box
    std::shared_ptr<const Draw> draw;  // none for what is forgotten
    // Of what is seen through translucent areas: where, and the colour of all these together.
    std::optional<RectF> window = {};
    Argb above = 0;

    bool fillsBox() const { return color != 0 && !parts; }
    bool isPlainBox() const { return fillsBox() && isPlain; }
    std::vector<RectF> places() const;  // that an area covers
  };
  using Number = std::uint32_t;  // in the order in which they were drawn
  // By stripes of the page: wide shapes by rows, tall ones by columns.
  using Stripes = std::unordered_map<int, std::vector<Number>>;

  static Shape partOf(Shape shape, const RectF& window);
  Number add(Shape shape);
  std::vector<Number> shapesBelow(const RectF& box) const;
  // What can be seen in a box, and the colour behind all that.
  struct View {
    std::vector<Number> shapes;
    Argb ground;
  };
  View viewOf(const RectF& box) const;
  void drawAgain(Shape shape, const Within& within);

  std::vector<Shape> shapes_;
  Stripes rows_;
  Stripes columns_;
  std::vector<Number> large_;    // in both directions
  std::vector<Number> details_;  // a ring
  std::size_t nextDetail_ = 0;
  Argb above_ = 0;
};

RectF boxOf(std::span<const Polyline> figures);
// Boxes that fill a shape nearly. None when it fills its own box, but for rounded corners.
std::vector<RectF> partsOf(std::span<const Polyline> figures);

}  // namespace platform
