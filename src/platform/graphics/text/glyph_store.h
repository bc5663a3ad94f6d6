#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "platform/graphics/geometry.h"
#include "platform/graphics/text/font_face.h"
#include "platform/graphics/text/growing_map.h"

namespace platform {

class GlyphRenderer;

// How much of each pixel a glyph covers: 0 to 255, row by row without gaps. `left` and `top` lead
// from the glyph's origin on the baseline to the mask's top left pixel.
struct GlyphMask {
  int left = 0;
  int top = 0;
  int width = 0;
  int height = 0;
  const std::uint8_t* coverage = nullptr;
};

// The masks of one face in one size and direction.
class GlyphSet {
 public:
  // Glyphs stand on whole pixels across the baseline, and on quarters of a pixel along it:
  // `quarter` is 0 to 3, to the right when the baseline is rather level than upright, else down.
  const GlyphMask& mask(std::uint32_t glyph, int quarter) const {
    return masks_
        .get(glyph * quarters + static_cast<std::uint32_t>(quarter),
             [&] { return render(glyph, quarter); })
        .mask;
  }
  static constexpr int quarters = 4;

  GlyphSet(const GlyphSet&) = delete;
  GlyphSet& operator=(const GlyphSet&) = delete;

 private:
  friend class GlyphRenderer;
  friend class GlyphStore;
  struct Rendered {
    GlyphMask mask;
    std::unique_ptr<const std::uint8_t[]> coverage;
  };

  GlyphSet(const GlyphRenderer& renderer, const Matrix& shape, std::atomic<std::size_t>& bytes)
      : renderer_(renderer), shape_(shape), bytes_(bytes) {}
  Rendered render(std::uint32_t glyph, int quarter) const;

  const GlyphRenderer& renderer_;
  const Matrix shape_;
  std::atomic<std::size_t>& bytes_;  // of the store
  mutable GrowingMap<std::uint32_t, Rendered> masks_;
};

struct SetKey {
  const FontFace* face;
  Matrix shape;
  bool operator==(const SetKey&) const = default;
};
struct SetKeyHash {
  std::size_t operator()(const SetKey& key) const;
};

// The masks that texts are drawn with. Sets and masks are made when first asked for; reading them
// takes no lock.
class GlyphStore {
 public:
  // That of the whole process. A full one is replaced by an empty one, and goes when nobody holds
  // it any more.
  static std::shared_ptr<GlyphStore> current();
  // Whether it is for letters of this shape. The masks of those above some 100 pixels need more
  // memory than making them again is worth: they go into a store that ends with the drawing.
  static bool keeps(const Matrix& shape);

  // `shape` leads from a square of the font's size 1 to device pixels; its translation counts for
  // nothing. An upright text of 12 pixels has Matrix::scaling(12, 12). Shapes that differ by less
  // than one percent share a set.
  const GlyphSet& find(const FontFace& face, const Matrix& shape);

  bool isFull() const { return bytes_.load(std::memory_order_relaxed) > mostBytes; }
  static constexpr std::size_t mostBytes = 64 << 20;

 private:
  std::atomic<std::size_t> bytes_ = 0;  // of the masks
  GrowingMap<SetKey, GlyphSet, SetKeyHash> sets_;
};

}  // namespace platform
