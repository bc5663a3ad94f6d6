/*
 * Writes fills, lines, texts and images as records with whole coordinates. Most drawing is wrapped
 * in functions that are given to `underlay_`, which works out the colours to write and can have
 * things drawn again within a smaller clip. drawWithin() sets such a clip and puts the former one
 * back. `clip_` and `selected_` mirror what a reader of the records has in force, so clips must go
 * through setClip() and selections through select().
 */
#include "platform/graphics/metafile/gdi_writer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/graphics/cairo/cutting.h"
#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/metafile/common_font_name.h"
#include "platform/graphics/text/text_outline.h"
#include "platform/graphics/text/text_shaping.h"

namespace platform {
namespace {

Point rounded(PointF point) {
  return {static_cast<int>(std::lround(point.x)), static_cast<int>(std::lround(point.y))};
}

std::vector<Point> rounded(const Polyline& figure) {
  std::vector<Point> points(figure.points.size());
  std::ranges::transform(figure.points, points.begin(),
                         [](PointF point) { return rounded(point); });
  return points;
}

std::vector<std::vector<Point>> roundedAll(std::span<const Polyline> figures) {
  std::vector<std::vector<Point>> polygons;
  for (const Polyline& figure : figures) polygons.push_back(rounded(figure));
  return polygons;
}

// As much of them as the area shows: in small parts, things are drawn again and again.
std::vector<std::vector<Point>> cut(const std::vector<std::vector<Point>>& polygons,
                                    const Rect& area) {
  const RectF box(area.x, area.y, area.width, area.height);
  std::vector<std::vector<Point>> parts;
  for (const std::vector<Point>& polygon : polygons) {
    Polyline figure;
    for (const Point point : polygon) figure.points.push_back({1.0 * point.x, 1.0 * point.y});
    figure.points = cutPolygon(std::move(figure.points), box);
    // A polygon outside the area leaves no points and is dropped, so the result can be empty.
    if (!figure.points.empty()) parts.push_back(rounded(figure));
  }
  return parts;
}

std::vector<Polyline> cutLines(std::span<const Polyline> figures, const RectF& area) {
  std::vector<Polyline> parts;
  for (const Polyline& figure : figures) {
    std::vector<PointF> points = figure.points;
    // The closing side is written out so that it is cut too: a square of 4 points becomes a line
    // of 5.
    if (figure.closed && !points.empty()) points.push_back(points.front());
    std::vector<LinePiece> pieces = cutLine(points, area);
    // Nothing was cut, so the figure itself is kept: it stays closed and is later drawn as a
    // polygon. Cut pieces are open lines.
    if (pieces.size() == 1 && pieces.front().points == points) {
      parts.push_back(figure);
      continue;
    }
    for (LinePiece& piece : pieces) parts.push_back({std::move(piece.points)});
  }
  return parts;
}

Bitmap tileOf(const Hatch& hatch, Argb below, const Underlay& underlay) {
  Bitmap tile(8, 8, Bitmap::Format::rgb);
  const std::uint64_t rows = hatchRows(hatch.style);
  for (int i = 0; i < 64; ++i) {
    // The highest bit is the pixel at the top left, and rows follow each other: i = 9 is the pixel
    // (1, 1) and bit 54. The tile has no alpha, so both colours are first worked out over `below`.
    const bool set = (rows >> (63 - i) & 1) != 0;
    tile.setPixel(i % 8, i / 8, underlay.shown(set ? hatch.foreground : hatch.background, below));
  }
  return tile;
}

// Whether each character stands at the right of the one before it. Else it is up to the reader to
// join and to order them.
bool isPlain(const TextLayout& layout, const TextLayout::Line& line) {
  return !needsShaping(layout.text(line)) &&
         std::ranges::is_sorted(layout.glyphs(line), {}, &TextLayout::Glyph::character);
}

// Whole widths of the characters, whose sums stay close to the exact ones.
std::vector<int> advancesOf(const TextLayout& layout, const TextLayout::Line& line, double scale) {
  std::vector<double> exact(line.characterCount);
  for (const TextLayout::Glyph& glyph : layout.glyphs(line)) {
    // Glyphs of the same character add up, and a character without a glyph of its own keeps a
    // width of 0.
    if (glyph.character < exact.size()) exact[glyph.character] += glyph.advance * scale;
  }
  std::vector<int> advances;
  double end = 0;
  for (const double advance : exact) {
    // Rounds where characters end, not their widths, so that errors don't add up. Three widths of
    // 1.4 end at 1.4, 2.8 and 4.2, which gives 1, 2 and 1, in sum 4; rounded one by one they would
    // make 3.
    const long start = std::lround(end);
    end += advance;
    advances.push_back(static_cast<int>(std::lround(end) - start));
  }
  return advances;
}

// What one font of the records can say of a text, or what none can.
struct Piece {
  std::size_t start;
  std::size_t length;
  bool hasFont;
  bool rightToLeft;
};

// At its ends: some readers count them, others don't.
void leaveOutBlanks(std::u16string_view text, Piece& piece) {
  while (piece.length > 0 && text[piece.start + piece.length - 1] == u' ') --piece.length;
  // Dropping a blank at the front moves the start as well, so that the end stays where it is.
  for (; piece.length > 0 && text[piece.start] == u' '; ++piece.start) --piece.length;
}

// A text for which one font is enough stays whole, and readers order it. Else each piece runs one
// way.
std::vector<Piece> piecesOf(std::u16string_view text, bool rightToLeft, const GdiRecords& records) {
  if (records.lengthForOneFont(text) == text.size()) return {{0, text.size(), true, rightToLeft}};
  std::vector<Piece> pieces;
  const std::vector<bool> directions = directionsIn(text, rightToLeft);
  for (std::size_t start = 0; start < text.size();) {
    const auto way = directions.begin() + static_cast<std::ptrdiff_t>(start);
    // The end of the run that goes the same way, so that no piece contains a change of direction.
    const auto turn = std::find(way, directions.end(), !*way);
    const std::size_t known =
        records.lengthForOneFont(text.substr(start, static_cast<std::size_t>(turn - way)));
    // At least one unit even if no font has it, or the loop would never end.
    const std::size_t length = std::max<std::size_t>(known, 1);
    const Piece* const last = pieces.empty() ? nullptr : &pieces.back();
    // Neighbours without a font that run the same way become one piece, so three such characters
    // are drawn together.
    if (known == 0 && last && !last->hasFont && last->rightToLeft == *way) {
      ++pieces.back().length;
    } else {
      pieces.push_back({start, length, known > 0, *way});
    }
    start += length;
  }
  // Has to wait until all pieces are made, as joining them relies on pieces that touch. Those of
  // blanks alone end with a length of 0 and are removed.
  for (Piece& piece : pieces) leaveOutBlanks(text, piece);
  std::erase_if(pieces, [](const Piece& piece) { return piece.length == 0; });
  return pieces;
}

// Where the piece starts within the line: the smallest x of its glyphs, since in text from right
// to left the first character isn't the leftmost.
double leftOf(const TextLayout& layout, const TextLayout::Line& line, const Piece& piece) {
  if (piece.length == line.characterCount) return 0;
  double left = line.width;
  for (const TextLayout::Glyph& glyph : layout.glyphs(line)) {
    // The subtraction is unsigned, so one comparison tests both ends. With a start of 5 and a
    // length of 3, character 7 gives 2 and belongs to it, while 4 wraps around to a huge number.
    if (glyph.character - piece.start < piece.length) left = std::min(left, glyph.x);
  }
  return left;
}

}  // namespace

// Leaves out the record if the object is selected already. This holds only while `selected_` is
// true to the records.
void GdiWriter::select(Selected& selected, GdiRecords::Object object) {
  if (selected == object) return;
  selected = object;
  records_.select(object);
}

// Clips don't nest: the former one is first undone with restore(), then the new one starts from a
// fresh save(). So there is at most one open save() at a time.
void GdiWriter::setClip(const Region& clip) {
  if (clip_ != Region()) {
    records_.restore();
    // restore() also brought back older selections, so nothing is known of them and each must be
    // written again.
    selected_ = {};
  }
  clip_ = clip;
  if (clip == Region()) return;
  records_.save();
  records_.clipTo(clip.bounds());
  // The records only know rectangles to clip to and to exclude, so a region is written as its
  // bounds without the holes. One in the shape of an L needs a single hole.
  Region holes(clip.bounds());
  holes.combine(clip, Combine::exclude);
  for (const Rect& hole : holes.rectangles()) records_.exclude(hole);
}

// Draws within what the clip in force and `clip` have in common, and nothing if that is empty.
// Records for the clip are written only if it really changes, and afterwards the former clip is
// set again.
void GdiWriter::drawWithin(const Region& clip, const Underlay::Draw& draw) {
  if (clip == clip_) return draw();
  const Region before = clip_;
  Region both = before;
  both.combine(clip, Combine::intersect);
  if (both.empty()) return;
  if (both != before) setClip(both);
  draw();
  if (both != before) setClip(before);
}

// Draws at once, and returns a function that can do it again later. That one keeps the clip of
// now, as `clip_` may be another by then.
Underlay::Draw GdiWriter::drawn(Underlay::Draw draw) {
  draw();
  return [this, draw = std::move(draw), clip = clip_] { drawWithin(clip, draw); };
}

void GdiWriter::fillWith(GdiRecords::Object brush, GdiRecords::Polygons polygons) {
  select(selected_.brush, brush);
  // Without this, the pen of an earlier line would outline the area.
  select(selected_.pen, records_.noPen());
  records_.drawPolygons(polygons);
}

// As much of it as can be seen.
RectF GdiWriter::clipped(const RectF& box) const {
  const Rect& clip = clip_.bounds();
  const double left = std::max(box.x, double(clip.x)), top = std::max(box.y, double(clip.y));
  return {left, top, std::min(box.right(), double(clip.right())) - left,
          std::min(box.bottom(), double(clip.bottom())) - top};
}

void GdiWriter::fill(const Brush& brush, const Matrix&, std::span<const Polyline> figures) {
  std::optional<Hatch> hatch;
  if (const Hatch* const given = std::get_if<Hatch>(&brush)) hatch = *given;
  const Underlay::Area area{.box = clipped(boxOf(figures)),
                            .color = meanColor(brush),
                            .parts = partsOf(figures),
                            .isPlain = !hatch};
  // Fills the figures over the colour `below`. It holds copies of all that it needs, since it can
  // be called after fill() has returned.
  const auto fillOn = [this, hatch, color = area.color, clip = clip_,
                       polygons = roundedAll(figures)](Argb below) {
    const auto fillAll = [&](GdiRecords::Polygons shown) {
      if (shown.empty()) return;
      // Also below a hatch: for readers that leave out patterns.
      fillWith(records_.brush(underlay_.shown(color, below)), shown);
      // Comes after the plain fill, which would else hide the pattern.
      if (hatch) fillWith(records_.pattern(tileOf(*hatch, below, underlay_)), shown);
    };
    drawWithin(clip,
               [&] { clip_ == clip ? fillAll(polygons) : fillAll(cut(polygons, clip_.bounds())); });
  };
  // An opaque area hides what is below, so it is drawn at once and noted with a way to repeat it.
  // For one that shines through, cover() gets the function that fills over a given colour. A fully
  // transparent one leaves no records.
  if (alphaOf(area.color) == 255) {
    const auto draw = [fillOn] { fillOn(Underlay::paper); };
    draw();
    underlay_.addArea(area, draw);
  } else if (alphaOf(area.color) > 0) {
    underlay_.cover(area, fillOn, within());
  }
}

Underlay::Within GdiWriter::within() {
  return [this](const RectF& window, const Underlay::Draw& draw) {
    // The window becomes whole numbers first, as clips of the records have no fractions.
    drawWithin(Region(nearest(window)), draw);
  };
}

void GdiWriter::stroke(const Pen& pen, std::span<const Polyline> figures) {
  const auto draw = [this, pen, clip = clip_, lines = std::vector(figures.begin(), figures.end())] {
    if (clip_ == clip) return strokeLines(pen, lines);
    const auto [x, y, width, height] = clip_.bounds();
    // The area is wider than the clip by the width of the pen on each side, so that the ends made
    // by cutting, with their caps, lie out of sight. For a clip from 0 to 100 and a pen of 4 it
    // runs from -4 to 104.
    strokeLines(pen, cutLines(lines, {x - pen.width, y - pen.width, width + 2 * pen.width,
                                      height + 2 * pen.width}));
  };
  underlay_.addLine(boxOf(figures), drawn(draw));
}

void GdiWriter::strokeLines(const Pen& pen, std::span<const Polyline> figures) {
  if (figures.empty()) return;
  // A thin pen would round to 0: a width of 0.3 becomes 1.
  const int width = std::max(1, static_cast<int>(std::lround(pen.width)));
  select(selected_.pen, records_.pen(underlay_.shown(pen.color), width, pen.startCap));
  for (const Polyline& figure : figures) {
    const std::vector<Point> points = rounded(figure);
    if (figure.closed) {
      // A closed line is written as a polygon, which would be filled with whatever brush is
      // selected.
      select(selected_.brush, records_.noBrush());
      records_.drawPolygons({&points, 1});
    } else {
      records_.drawPolyline(points);
    }
  }
}

void GdiWriter::drawText(const TextLayout& layout, const Matrix& matrix, Argb color) {
  // The text is noted with its box on the target, and its colour is worked out anew whenever it is
  // drawn.
  underlay_.addDetail(matrix.map(layout.bounds()), drawn([this, layout, matrix, color] {
                        writeText(layout, matrix, underlay_.shown(color));
                      }));
}

// Writes each line in pieces that one font can say. Size and angle of the font come from the
// matrix, as the records take only a start point for a text.
void GdiWriter::writeText(const TextLayout& layout, const Matrix& matrix, Argb color) {
  const FontFace& face = *layout.font().face;
  const double along = std::hypot(matrix.xx, matrix.yx);
  const double upwards = std::hypot(matrix.xy, matrix.yy);
  // Angles of the records run against the clock while y points down, hence the minus: xx = 0 and
  // yx = 1 give -90 degrees, written as -900.
  const double degrees = std::atan2(-matrix.yx, matrix.xx) * 180 / std::numbers::pi;
  const GdiRecords::Font font{
      .family = commonFontName(face),
      .height = std::max(1, static_cast<int>(std::lround(layout.font().size * upwards))),
      .angle = static_cast<int>(std::lround(degrees * 10)),
      .bold = face.bold(),
      .italic = face.italic()};
  // The colour is tracked like the selections, and setClip() makes it unknown in the same way.
  if (selected_.textColor != color) records_.setTextColor(color);
  selected_.textColor = color;
  for (const TextLayout::Line& line : layout.lines()) {
    const std::u16string_view text = layout.text(line);
    const bool plain = isPlain(layout, line);
    // Fixed widths keep the exact places of the layout, but they would tear apart characters that
    // a reader has to join or order. So these get none.
    const std::vector<int> advances = plain ? advancesOf(layout, line, along) : std::vector<int>();
    for (const Piece& piece : piecesOf(text, layout.rightToLeft(), records_)) {
      const std::u16string_view said = text.substr(piece.start, piece.length);
      const PointF start{line.start.x + leftOf(layout, line, piece), line.start.y};
      if (!piece.hasFont) {
        // What no font can say is filled as outlines. The translation comes first for a point, so
        // `start` is still in the coordinates of the layout.
        fillLetters(said, layout.font(), matrix * Matrix::translation(start.x, start.y), color);
        continue;
      }
      select(selected_.font, records_.font(font, said));
      records_.drawText(
          said,
          plain ? std::span(advances).subspan(piece.start, piece.length) : std::span<const int>(),
          !plain && piece.rightToLeft, rounded(matrix.map(start)));
    }
  }
}

void GdiWriter::fillLetters(std::u16string_view text, const Font& font, const Matrix& matrix,
                            Argb color) {
  // The layout is moved up by the ascent, so its baseline runs through the origin of the matrix,
  // where texts of the records stand as well.
  const std::vector<Polyline> letters =
      flattened(outlineOf({text, font, {0, -font.ascent(), 0, 0}}), matrix);
  // A text without visible shapes has no outlines and needs no record.
  if (!letters.empty()) fillWith(records_.brush(color), roundedAll(letters));
}

void GdiWriter::drawImage(const Bitmap& image, const Rect& target) {
  const RectF box(target.x, target.y, target.width, target.height);
  // onGround() is asked once, before the image is drawn, and its result is kept for each repeat.
  // Asked later, it could find other things on the ground.
  underlay_.addPicture(image, box, drawn([this, target, opaque = underlay_.onGround(image, box)] {
                         records_.drawImage(underlay_.shown(opaque), target);
                       }),
                       within());
}

}  // namespace platform
