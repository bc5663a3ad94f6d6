/*
 * Keeps a numbered list of what is drawn, so that translucent things can be written as opaque
 * colours. Areas, lines, texts and pictures are added in drawing order; cover() and addPicture()
 * ask viewOf() what is still seen in a box and hand it to drawAgain(). That sets above_ while a
 * shape's Draw runs, so that shown() gives the tinted colour, and then adds the result as a new
 * shape on top, where later calls find it. Lookups go through stripes of the page and stay sorted
 * by number. partsOf() turns outlines into the boxes that this works with.
 */
#include "platform/graphics/underlay.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "platform/graphics/region.h"

namespace platform {
namespace {

// Edges count, so that the box of a straight line, which may have no width or height, can touch
// too.
bool touch(const RectF& a, const RectF& b) {
  return a.x <= b.right() && b.x <= a.right() && a.y <= b.bottom() && b.y <= a.bottom();
}

// Boxes that lie apart give a negative size, which isEmpty() tells: 0 to 10 and 15 to 20 give a
// width of -5.
RectF commonPart(const RectF& a, const RectF& b) {
  const double left = std::max(a.x, b.x), top = std::max(a.y, b.y);
  return {left, top, std::min(a.right(), b.right()) - left, std::min(a.bottom(), b.bottom()) - top};
}

bool isEmpty(const RectF& box) { return box.width <= 0 || box.height <= 0; }

RectF grown(const RectF& box, double by) {
  return {box.x - by, box.y - by, box.width + 2 * by, box.height + 2 * by};
}

// The part of a box in which shapes can still be seen, from the latest to the first.
class OpenPart {
 public:
  // The box starts smaller by 3 on each side and hideBelow() grows what hides by 3, so a shape
  // that ends slightly short still covers it. Small boxes lose at most a quarter per side: one 4
  // wide keeps 2.
  explicit OpenPart(const RectF& box)
      : region_(nearest(grown(box, -std::min(edge, std::min(box.width, box.height) / 4)))) {}

  bool empty() const { return region_.empty(); }
  bool shows(const RectF& box) const {
    const Rect place = nearest(box);
    return std::ranges::any_of(
        region_.rectangles(), [&](const Rect& part) { return !intersection(part, place).empty(); });
  }
  // Shapes that are shown although they are hidden do no harm: so it need not become too detailed.
  void hideBelow(const RectF& area) {
    constexpr std::size_t mostParts = 64;
    if (region_.rectangles().size() < mostParts) {
      region_.combine(nearest(grown(area, edge)), Combine::exclude);
    }
  }

  // Neighbours may overlap or leave a gap, by rounding.
  static constexpr double edge = 3;

 private:
  Region region_;
};

// The colour that two make together; translucent when both are.
Argb mixed(Argb above, Argb below) {
  // On an opaque colour the result is opaque: alpha 128 leaves a rest of 127, so black on white
  // gives 127 in each channel. When one of the two has alpha 0, the other comes back unchanged.
  const int alpha = alphaOf(above), rest = alphaOf(below) * (255 - alpha) / 255;
  if (alpha + rest == 0) return 0;
  const auto part = [&](int upper, int lower) {
    return (upper * alpha + lower * rest) / (alpha + rest);
  };
  return argb(alpha + rest, part(redOf(above), redOf(below)), part(greenOf(above), greenOf(below)),
              part(blueOf(above), blueOf(below)));
}

std::span<std::uint32_t> pixelsOf(Bitmap& picture) {
  return {picture.row(0), static_cast<std::size_t>(picture.width()) * picture.height()};
}

// Where a picture in that box shows nothing at its sides.
std::vector<RectF> holesIn(const Bitmap& picture, const RectF& box) {
  // Each band gives at most one hole on the left and one on the right; gaps in the middle are not
  // reported. With 20 rows, band 1 takes rows 2 to 4.
  constexpr int mostBands = 8;
  std::vector<RectF> holes;
  if (picture.format() == Bitmap::Format::rgb) return holes;
  const int width = picture.width(), height = picture.height();
  const Matrix toBox = Matrix::between({0, 0, 1.0 * width, 1.0 * height}, box);
  const int bands = std::min(height, mostBands);
  for (int band = 0; band < bands; ++band) {
    const int top = height * band / bands, bottom = height * (band + 1) / bands;
    int left = width, right = 0;
    for (int y = top; y < bottom; ++y) {
      for (int x = 0; x < width; ++x) {
        if (alphaOf(picture.row(y)[x]) == 0) continue;
        left = std::min(left, x);
        right = std::max(right, x + 1);
      }
    }
    // In a band without visible pixels left is still width and right 0. Raising right makes the
    // first hole the whole band and the second one empty.
    right = std::max(left, right);
    for (const auto& [from, to] : {std::pair(0, left), std::pair(right, width)}) {
      if (from < to) holes.push_back(toBox.map(RectF(from, top, to - from, bottom - top)));
    }
  }
  return holes;
}

// None for an area that fills its box.
std::shared_ptr<const std::vector<RectF>> shared(const std::vector<RectF>& parts) {
  // fillsBox() tests the pointer alone, so an empty list has to become null.
  return parts.empty() ? nullptr : std::make_shared<const std::vector<RectF>>(parts);
}

struct Range {
  int first;
  int last;
};
Range stripesOf(double start, double length) {
  // Both ends are included: a start of 200 and a length of 100 give stripes 0 and 1.
  constexpr double width = 256;
  const auto stripeAt = [](double place) { return clampedToInt(std::floor(place / width)); };
  return {stripeAt(start), stripeAt(start + length)};
}

}  // namespace

// partOf() narrows the box but leaves the shared parts as they are, so they are cut to the box
// here.
std::vector<RectF> Underlay::Shape::places() const {
  if (!parts) return {box};
  std::vector<RectF> places;
  for (const RectF& part : *parts) {
    if (const RectF place = commonPart(part, box); !isEmpty(place)) places.push_back(place);
  }
  return places;
}

Argb Underlay::shown(Argb color, Argb below) const { return mixed(above_, mixed(color, below)); }

Bitmap Underlay::shown(Bitmap opaque) const {
  if (above_ == 0) return opaque;
  // mixed() reads the alpha bits, so they are set first to keep the result opaque.
  for (std::uint32_t& pixel : pixelsOf(opaque)) pixel = mixed(above_, pixel | 0xFF000000);
  return opaque;
}

Bitmap Underlay::onGround(const Bitmap& picture, const RectF& box) const {
  if (picture.format() == Bitmap::Format::rgb) return picture;
  Bitmap result(picture.width(), picture.height(), Bitmap::Format::rgb);
  result.clear(paper);
  const Matrix toPixels = Matrix::between(box, {0, 0, 1.0 * result.width(), 1.0 * result.height()});
  // Numbers ascend, so later areas paint over earlier ones. What has no colour, such as lines and
  // texts, is left to addPicture().
  for (const Number number : shapesBelow(box)) {
    const Shape& shape = shapes_[number];
    if (shape.color == 0) continue;
    for (const RectF& place : shape.places()) {
      result.fill(nearest(toPixels.map(place)), shape.color);
    }
  }
  const std::span<std::uint32_t> pixels = pixelsOf(result);
  std::transform(
      pixels.begin(), pixels.end(), picture.row(0), pixels.begin(),
      [](std::uint32_t ground, std::uint32_t pixel) { return mixed(straight(pixel), ground); });
  return result;
}

// The number is an index into shapes_, so entries may lose their draw but must not be removed.
// Filing by the shorter side keeps the stripes few: a box 1000 wide and 10 high at y = 250 needs
// just rows 0 and 1.
Underlay::Number Underlay::add(Shape shape) {
  constexpr int many = 64;
  const auto number = static_cast<Number>(shapes_.size());
  const RectF& box = shape.box;
  const bool wide = box.width > box.height;
  const Range range = wide ? stripesOf(box.y, box.height) : stripesOf(box.x, box.width);
  if (range.last - range.first > many) {
    large_.push_back(number);
  } else {
    Stripes& stripes = wide ? rows_ : columns_;
    for (int stripe = range.first; stripe <= range.last; ++stripe) {
      stripes[stripe].push_back(number);
    }
  }
  shapes_.push_back(std::move(shape));
  return number;
}

void Underlay::addArea(const Area& opaque, Draw draw) {
  add({.box = opaque.box,
       .color = opaque.color,
       .isPlain = opaque.isPlain,
       .parts = shared(opaque.parts),
       .draw = std::make_shared<Draw>(std::move(draw))});
}

void Underlay::addLine(const RectF& box, Draw draw) {
  add({.box = box, .draw = std::make_shared<Draw>(std::move(draw))});
}

void Underlay::addDetail(const RectF& box, Draw draw) {
  constexpr std::size_t most = 1024;
  const Number number = add({.box = box, .draw = std::make_shared<Draw>(std::move(draw))});
  if (details_.size() < most) return details_.push_back(number);
  // Once the ring is full, nextDetail_ points to its oldest entry. Only that entry lets go of its
  // Draw; copies that were drawn again share it and keep it.
  shapes_[std::exchange(details_[nextDetail_], number)].draw = nullptr;
  nextDetail_ = (nextDetail_ + 1) % most;
}

std::vector<Underlay::Number> Underlay::shapesBelow(const RectF& box) const {
  std::vector<Number> found;
  const auto look = [&](const std::vector<Number>& numbers) {
    const auto before = std::ssize(found);
    std::ranges::copy_if(numbers, std::back_inserter(found), [&](Number number) {
      return shapes_[number].draw && touch(shapes_[number].box, box);
    });
    // Every list ascends, because add() gives growing numbers, so merging keeps found sorted. The
    // unique() below depends on that to drop shapes met in several stripes.
    std::inplace_merge(found.begin(), found.begin() + before, found.end());
  };
  const auto lookIn = [&](const Stripes& stripes, Range range) {
    for (int stripe = range.first; stripe <= range.last; ++stripe) {
      if (const auto place = stripes.find(stripe); place != stripes.end()) look(place->second);
    }
  };
  look(large_);
  lookIn(rows_, stripesOf(box.y, box.height));
  lookIn(columns_, stripesOf(box.x, box.width));
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

Underlay::Shape Underlay::partOf(Shape shape, const RectF& window) {
  shape.box = commonPart(shape.box, window);
  shape.window = shape.window ? commonPart(*shape.window, window) : window;
  return shape;
}

Underlay::View Underlay::viewOf(const RectF& box) const {
  View view{{}, paper};
  OpenPart open(box);
  const std::vector<Number> below = shapesBelow(box);
  for (auto number = below.rbegin(); number != below.rend() && !open.empty(); ++number) {
    const Shape& shape = shapes_[*number];
    const bool hides = shape.fillsBox();
    // A line on the border of the box would miss the narrowed open part. With the box from 0 to
    // 100 that part begins at 3, and a line at 0 grown by 4 reaches it.
    if (!open.shows(hides ? shape.box : grown(shape.box, OpenPart::edge + 1))) continue;
    if (hides) open.hideBelow(shape.box);
    // Open space can only run out here through the shape just hidden below, so its colour lies
    // behind all the others. A plain box is then fully described by the ground; a pattern is
    // listed as well.
    if (open.empty()) view.ground = shape.color;
    if (!open.empty() || !shape.isPlainBox()) view.shapes.push_back(*number);
  }
  std::ranges::reverse(view.shapes);
  return view;
}

// Takes a copy, since add() may move the elements of shapes_. above_ must be 0 again afterwards,
// or things drawn normally would be tinted.
void Underlay::drawAgain(Shape shape, const Within& within) {
  if (shape.window && isEmpty(*shape.window)) return;
  above_ = shape.above;
  shape.window ? within(*shape.window, *shape.draw) : (*shape.draw)();
  above_ = 0;
  add(std::move(shape));
}

void Underlay::addPicture(const Bitmap& picture, const RectF& box, Draw draw,
                          const Within& within) {
  // Collected before the picture is added, or the holes would show the picture itself and it would
  // be drawn over itself.
  std::vector<Shape> seen;
  for (const RectF& hole : holesIn(picture, box)) {
    const std::vector<Number> below = viewOf(hole).shapes;
    if (std::ranges::all_of(below, [&](Number number) { return shapes_[number].isPlainBox(); })) {
      continue;  // which the ground has
    }
    for (const Number number : below) seen.push_back(partOf(shapes_[number], hole));
  }
  addDetail(box, std::move(draw));
  for (Shape& shape : seen) drawAgain(std::move(shape), within);
}

void Underlay::cover(const Area& area, const Fill& fill, const Within& within) {
  constexpr int dense = 250;  // hardly anything is seen through that
  const auto parts = shared(area.parts);
  const auto fillOn = std::make_shared<const Fill>(fill);  // which may know many points
  // Records the mixed colour as the area's own, so that a later cover() mixes with what is really
  // seen there.
  const auto fillPart = [&](const RectF& part, Argb below, std::optional<RectF> window) {
    drawAgain({.box = part,
               .color = mixed(area.color, below),
               .isPlain = area.isPlain,
               .parts = parts,
               .draw = std::make_shared<Draw>([fillOn, below] { (*fillOn)(below); }),
               .window = window},
              within);
  };

  // Or files of crowded bars would grow without end.
  constexpr std::size_t many = 30'000;
  const std::ptrdiff_t most = shapes_.size() < many ? 1000 : 40;
  View view = viewOf(area.box);
  // The earliest shapes are dropped: of 1200 with a limit of 1000, the first 200.
  if (std::ssize(view.shapes) > most)
    view.shapes.erase(view.shapes.begin(), view.shapes.end() - most);
  // The whole area comes first, on the ground colour; the loop then corrects it from the lowest
  // shape to the topmost.
  fillPart(area.box, view.ground, {});
  for (const Number number : view.shapes) {
    Shape shape = partOf(shapes_[number], area.box);
    // An area that is drawn again would hide a pattern above it.
    if (shape.isPlainBox() || (shape.color != 0 && !area.isPlain)) {
      for (const RectF& place : shape.places()) fillPart(place, shape.color, place);
      continue;
    }
    if (shape.color != 0) shape.color = mixed(area.color, shape.color);
    // Tints add up over repeated covers: alpha 128 twice gives 191, and the sixth time 251, which
    // is over dense, so the shape is no longer drawn.
    shape.above = mixed(area.color, shape.above);
    if (alphaOf(shape.above) > dense) continue;
    if (area.parts.empty()) drawAgain(shape, within);
    for (const RectF& part : area.parts) {
      if (touch(part, shape.box)) drawAgain(partOf(shape, part), within);
    }
  }
}

RectF boxOf(std::span<const Polyline> figures) {
  std::optional<RectF> box;
  for (const Polyline& figure : figures) {
    for (const PointF point : figure.points) {
      const RectF all = box.value_or(RectF{point.x, point.y, 0, 0});
      const double left = std::min(all.x, point.x);
      const double top = std::min(all.y, point.y);
      box = {left, top, std::max(all.right(), point.x) - left,
             std::max(all.bottom(), point.y) - top};
    }
  }
  return box.value_or(RectF());
}

std::vector<RectF> partsOf(std::span<const Polyline> figures) {
  constexpr int rows = 16;
  constexpr double most = 0.9;
  const RectF box = boxOf(figures);
  const auto areOppositeCorners = [&box](PointF a, PointF b) {
    return std::abs(a.x - b.x) == box.width && std::abs(a.y - b.y) == box.height;
  };
  // Both diagonals must span the box, which a rectangle with upright sides does. One with a
  // repeated fifth point gets the same answer from the rows below.
  if (figures.size() == 1 && figures.front().points.size() == 4) {
    const std::vector<PointF>& points = figures.front().points;
    if (areOppositeCorners(points[0], points[2]) && areOppositeCorners(points[1], points[3])) {
      return {};
    }
  }
  const double height = box.height / rows;
  std::vector<RectF> parts;
  double filled = 0;
  for (int row = 0; row < rows; ++row) {
    const double top = box.y + row * height, middle = top + height / 2;
    std::vector<double> edges;
    for (const Polyline& figure : figures) {
      // Starting from the last point closes the figure, so its crossings come in pairs.
      PointF last = figure.points.empty() ? PointF() : figure.points.back();
      for (const PointF point : figure.points) {
        // A point exactly on the middle counts as below it, so a corner there is not counted
        // twice, and level edges are left out, which would divide by zero.
        if ((last.y < middle) != (point.y < middle)) {
          edges.push_back(last.x + (middle - last.y) / (point.y - last.y) * (point.x - last.x));
        }
        last = point;
      }
    }
    std::ranges::sort(edges);
    // The edges of all figures are paired together, so an inner outline leaves a gap.
    for (std::size_t i = 0; i + 1 < edges.size(); i += 2) {
      const double left = edges[i], width = edges[i + 1] - left;
      filled += width;
      // One box for straight sides: each is drawn on its own in files.
      const auto above = std::ranges::find_if(parts, [&](const RectF& part) {
        // Half a row of tolerance takes up rounding, yet a part that ended one row earlier does
        // not match.
        return part.x == left && part.width == width && part.bottom() > top - height / 2;
      });
      if (above == parts.end()) {
        parts.push_back({left, top, width, height});
      } else {
        above->height = top + height - above->y;
      }
    }
  }
  // A triangle fills 8 of 16 row widths, below the limit of 14.4, and keeps its parts.
  return filled < most * rows * box.width ? parts : std::vector<RectF>();
}

}  // namespace platform
