#include "platform/graphics/text/glyph_store.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <mutex>
#include <utility>

#include "platform/graphics/text/open_font.h"

#include FT_OUTLINE_H

namespace platform {
namespace {

// Masks of larger glyphs would need more memory than such texts are worth: they stay empty.
constexpr double largestSize = 2048;
constexpr double largestKept = 100;  // pixels

double sizeOf(const Matrix& shape) {
  return std::max({std::abs(shape.xx), std::abs(shape.yx), std::abs(shape.xy), std::abs(shape.yy)});
}

// So that a slowly changing zoom does not fill the memory with nearly the same masks.
Matrix rounded(const Matrix& shape) {
  const double largest = sizeOf(shape);
  if (!(largest > 0 && largest <= largestSize)) return {0, 0, 0, 0, 0, 0};
  const double step = std::ldexp(1, std::ilogb(largest) - 6);
  const auto round = [step](double part) { return std::round(part / step) * step + 0.0; };
  return {round(shape.xx), round(shape.yx), round(shape.xy), round(shape.yy), 0, 0};
}

FT_Fixed fixed(double number) { return static_cast<FT_Fixed>(std::lround(number * 65536)); }

}  // namespace

// Makes the masks of one face. Threads take turns.
class GlyphRenderer {
 public:
  explicit GlyphRenderer(const FontFace& face)
      : face_(face), font_(face.file(), face.indexInFile()) {}

  GlyphSet::Rendered render(std::uint32_t glyph, const Matrix& shape, int quarter) const {
    const std::lock_guard lock(mutex_);
    // Level strokes of upright texts lie on whole pixels: small texts are much clearer that way.
    const bool upright = shape.yx == 0 && shape.xy == 0 && shape.xx > 0 && shape.yy > 0;
    const FT_GlyphSlot slot = font_->glyph;
    if (upright) {
      FT_Set_Char_Size(font_.get(), std::lround(shape.xx * 64), std::lround(shape.yy * 64), 0, 0);
    }
    const FT_Int32 how = upright ? FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP : FT_LOAD_NO_SCALE;
    if (FT_Load_Glyph(font_.get(), glyph, how) != 0) return {};
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    if (upright) {
      place(slot->outline, shape.yy * 64, {}, quarter);
    } else {
      place(slot->outline, face_.em(),
            Matrix::scaling(64.0 / face_.em(), 64.0 / face_.em()) * shape, quarter);
    }
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};

    const FT_Bitmap& bitmap = slot->bitmap;
    const std::size_t width = bitmap.width, height = bitmap.rows;
    auto coverage = std::make_unique<std::uint8_t[]>(width * height);
    for (std::size_t y = 0; y < height; ++y) {
      const std::uint8_t* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
      std::copy_n(row, width, coverage.get() + y * width);
    }
    return {{slot->bitmap_left, -slot->bitmap_top, static_cast<int>(width),
             static_cast<int>(height), coverage.get()},
            std::move(coverage)};
  }

 private:
  // Gives an outline of the font's size `em` what the face lacks of its style, and leads it to 1/64
  // pixels, of which FreeType counts the vertical ones upwards.
  void place(FT_Outline& outline, double em, const Matrix& shape, int quarter) const {
    if (face_.embolden() > 0) {
      const FT_Pos strength = std::lround(face_.embolden() * em);
      FT_Outline_Embolden(&outline, strength);
      FT_Outline_Translate(&outline, -strength / 2, -strength / 2);
    }
    const double slant = face_.slant();
    const FT_Matrix matrix{fixed(shape.xx), fixed(slant * shape.xx - shape.xy), fixed(-shape.yx),
                           fixed(shape.yy - slant * shape.yx)};
    FT_Outline_Transform(&outline, &matrix);
    const FT_Pos shift = quarter * 64 / GlyphSet::quarters;
    if (std::abs(shape.xx) >= std::abs(shape.yx)) {
      FT_Outline_Translate(&outline, shift, 0);
    } else {
      FT_Outline_Translate(&outline, 0, -shift);
    }
  }

  const FontFace& face_;
  mutable std::mutex mutex_;
  OpenFont font_;
};

std::size_t SetKeyHash::operator()(const SetKey& key) const {
  std::size_t hash = std::bit_cast<std::size_t>(key.face);
  for (const double part : {key.shape.xx, key.shape.yx, key.shape.xy, key.shape.yy}) {
    hash = std::rotl(hash, 15) * 0x9E3779B97F4A7C15 + std::bit_cast<std::size_t>(part);
  }
  return hash;
}

bool GlyphStore::keeps(const Matrix& shape) { return sizeOf(shape) <= largestKept; }

std::shared_ptr<GlyphStore> GlyphStore::current() {
  // Never destroyed, as threads may draw until the process ends.
  static std::mutex& mutex = *new std::mutex;
  static auto& store = *new std::shared_ptr<GlyphStore>;
  const std::lock_guard lock(mutex);
  if (!store || store->isFull()) store = std::make_shared<GlyphStore>();
  return store;
}

const GlyphSet& GlyphStore::find(const FontFace& face, const Matrix& shape) {
  static auto& renderers = *new GrowingMap<const FontFace*, GlyphRenderer>;
  const SetKey key{&face, rounded(shape)};
  return sets_.get(key, [&] {
    return GlyphSet(renderers.get(&face, [&] { return GlyphRenderer(face); }), key.shape, bytes_);
  });
}

GlyphSet::Rendered GlyphSet::render(std::uint32_t glyph, int quarter) const {
  constexpr std::size_t entry = 128;
  Rendered rendered = renderer_.render(glyph, shape_, quarter);
  bytes_ += entry + std::size_t(rendered.mask.width) * rendered.mask.height;
  return rendered;
}

}  // namespace platform
