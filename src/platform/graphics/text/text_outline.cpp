/*
 * Collects the outlines of all glyphs of a finished layout in one path. FreeType loads each glyph
 * in font units and walks through its contours, and a matrix takes every point to its place in the
 * layout. Opened fonts are kept for later calls, one for each face. A font's lock is held until
 * its outline has been read, since the next load overwrites the same glyph slot.
 */
#include "platform/graphics/text/text_outline.h"

#include <mutex>

#include "platform/graphics/text/growing_map.h"
#include "platform/graphics/text/open_font.h"

#include FT_OUTLINE_H

namespace platform {
namespace {

// Threads take turns.
struct OutlineFont {
  explicit OutlineFont(const FontFace& face) : file(face.file(), face.indexInFile()) {}

  OpenFont file;
  mutable std::mutex mutex;
};

// Adds the figures of one glyph to a path. The matrix leads there from font units.
class GlyphFigures {
 public:
  GlyphFigures(Path& path, const Matrix& matrix) : path_(path), matrix_(matrix) {}

  // FreeType hands `this` back as `self`, and a result of 0 lets it go on. It does not report the
  // end of a contour: the next moveTo closes it, and the last one is closed here.
  void add(FT_Outline& outline) {
    constexpr FT_Outline_Funcs functions{
        [](const FT_Vector* to, void* self) { return of(self).moveTo(to); },
        [](const FT_Vector* to, void* self) { return of(self).lineTo(to); },
        [](const FT_Vector* control, const FT_Vector* to, void* self) {
          return of(self).curveTo(control, to);
        },
        [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* self) {
          return of(self).curveTo(first, second, to);
        },
        0,
        0};
    FT_Outline_Decompose(&outline, &functions, this);
    path_.closeFigure();
  }

 private:
  static GlyphFigures& of(void* self) { return *static_cast<GlyphFigures*>(self); }
  PointF map(const FT_Vector* point) const {
    return matrix_.map(PointF{1.0 * point->x, 1.0 * point->y});
  }

  int moveTo(const FT_Vector* to) {
    path_.closeFigure();
    return lineTo(to);
  }
  int lineTo(const FT_Vector* to) {
    // Kept because FreeType leaves out the starting point of a curve, which the path and the
    // conversion below need.
    last_ = map(to);
    path_.addLines({&last_, 1});
    return 0;
  }
  // Raises a quadratic curve to a cubic one of the same shape: each control point lies two thirds
  // of the way from an end to the middle. From 0 over 3 to 6 gives 2 and 4.
  int curveTo(const FT_Vector* control, const FT_Vector* to) {
    const PointF middle = map(control), end = map(to);
    const auto towards = [middle](PointF from) {
      return PointF{from.x + (middle.x - from.x) * 2 / 3, from.y + (middle.y - from.y) * 2 / 3};
    };
    return curveTo(towards(last_), towards(end), end);
  }
  int curveTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to) {
    return curveTo(map(first), map(second), map(to));
  }
  int curveTo(PointF first, PointF second, PointF to) {
    const PointF points[] = {last_, first, second, to};
    path_.addCurves(points);
    last_ = to;
    return 0;
  }

  Path& path_;
  Matrix matrix_;
  PointF last_;
};

}  // namespace

Path outlineOf(const TextLayout& layout) {
  // Never deleted, so no thread can find it destroyed while the program ends.
  static auto& fonts = *new GrowingMap<const FontFace*, OutlineFont>;
  Path path;
  for (const TextLayout::Line& line : layout.lines()) {
    for (const TextLayout::Glyph& glyph : layout.glyphs(line)) {
      const FontFace& face = *glyph.face;
      const OutlineFont& font = fonts.get(&face, [&face] { return OutlineFont(face); });
      const double scale = layout.font().size / face.em();
      const std::lock_guard turn(font.mutex);
      // Glyphs that cannot be loaded or are not outlines, such as bitmaps, are left out; the
      // others keep their places.
      if (FT_Load_Glyph(font.file.get(), glyph.index, FT_LOAD_NO_SCALE) != 0) continue;
      if (font.file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) continue;
      // Fonts count y upwards, hence -scale. The slant moves points to the right by their height:
      // with scale 0.01 and slant 0.2, the point (100, 500) lands 1 + 1 = 2 to the right of the
      // origin and 5 above it.
      GlyphFigures(path, {scale, 0, face.slant() * scale, -scale, line.start.x + glyph.x,
                          line.start.y + glyph.y})
          .add(font.file->glyph->outline);
    }
  }
  return path;
}

}  // namespace platform
