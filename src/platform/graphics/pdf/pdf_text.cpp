#include "platform/graphics/pdf/pdf_text.h"

#include <cairo-ft.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/text/growing_map.h"
#include "platform/graphics/text/open_font.h"
#include "platform/utf8.h"

namespace platform {
namespace {

// A font for Cairo, which draws with it in one thread at a time.
class DocumentFont {
 public:
  explicit DocumentFont(const FontFace& face)
      : file_(face.file(), face.indexInFile()),
        face_(cairo_ft_font_face_create_for_ft_face(file_.get(), FT_LOAD_NO_HINTING)) {
    if (cairo_font_face_status(face_) == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
  }
  ~DocumentFont() { cairo_font_face_destroy(face_); }
  DocumentFont(const DocumentFont&) = delete;
  DocumentFont& operator=(const DocumentFont&) = delete;

  static cairo_font_face_t* find(const FontFace& face) {
    // Never destroyed, as Cairo keeps fonts until the process ends.
    static auto& fonts = *new GrowingMap<const FontFace*, DocumentFont>;
    return fonts.get(&face, [&] { return DocumentFont(face); }).face_;
  }

 private:
  OpenFont file_;
  cairo_font_face_t* face_;
};

using Glyphs = std::span<const TextLayout::Glyph>;

// The glyphs at the start that have one font.
Glyphs firstRun(Glyphs glyphs) {
  const auto other =
      std::ranges::find_if(glyphs, [&](const auto& one) { return one.face != glyphs[0].face; });
  return glyphs.first(other - glyphs.begin());
}

// Which glyphs show which characters. The text is in the order of the glyphs, from left to right:
// readers of PDF files expect that, and turn around themselves what is read from right to left.
struct Clusters {
  std::string text;
  std::vector<cairo_text_cluster_t> list;
};

// `starts` are the places in the line's text where a glyph's character starts, and its end.
Clusters clustersOf(Glyphs run, std::u16string_view lineText,
                    const std::vector<std::uint32_t>& starts) {
  Clusters clusters;
  for (auto glyph = run.begin(); glyph != run.end();) {
    const std::uint32_t start = glyph->character;
    const auto next =
        std::find_if(glyph, run.end(), [&](const auto& g) { return g.character != start; });
    const std::uint32_t textEnd = *std::ranges::upper_bound(starts, start);
    const std::string part = toUtf8(lineText.substr(start, textEnd - start));
    clusters.text += part;
    clusters.list.push_back({static_cast<int>(part.size()), static_cast<int>(next - glyph)});
    glyph = next;
  }
  return clusters;
}

void showRun(cairo_t* context, Glyphs run, PointF start, double size, const Clusters& clusters) {
  const FontFace& face = *run.front().face;
  cairo_set_font_face(context, DocumentFont::find(face));
  const cairo_matrix_t matrix{size, 0, -face.slant() * size, size, 0, 0};
  cairo_set_font_matrix(context, &matrix);
  std::vector<cairo_glyph_t> glyphs;
  for (const TextLayout::Glyph& glyph : run) {
    glyphs.push_back({glyph.index, start.x + glyph.x, start.y + glyph.y});
  }
  const int count = static_cast<int>(glyphs.size());
  cairo_show_text_glyphs(context, clusters.text.data(), static_cast<int>(clusters.text.size()),
                         glyphs.data(), count, clusters.list.data(),
                         static_cast<int>(clusters.list.size()), cairo_text_cluster_flags_t{});
  if (face.embolden() > 0) {
    cairo_glyph_path(context, glyphs.data(), count);
    cairo_set_line_width(context, face.embolden() * size);
    cairo_stroke(context);
  }
}

}  // namespace

void showText(cairo_t* context, const TextLayout& layout) {
  for (const TextLayout::Line& line : layout.lines()) {
    const std::u16string_view text = layout.text(line);
    Glyphs glyphs = layout.glyphs(line);
    std::vector<std::uint32_t> starts{static_cast<std::uint32_t>(text.size())};
    for (const TextLayout::Glyph& glyph : glyphs) starts.push_back(glyph.character);
    std::ranges::sort(starts);
    while (!glyphs.empty()) {
      const Glyphs run = firstRun(glyphs);
      showRun(context, run, line.start, layout.font().size, clustersOf(run, text, starts));
      glyphs = glyphs.subspan(run.size());
    }
  }
}

}  // namespace platform
