#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/graphics/bitmap.h"
#include "platform/graphics/brush.h"
#include "platform/graphics/formats/byte_reader.h"
#include "platform/graphics/metafile/emf/emf_plus_format.h"
#include "platform/graphics/path.h"
#include "platform/graphics/pen.h"
#include "platform/graphics/text/text_layout.h"

namespace platform {

struct EmfPlusFont {
  std::u16string family;
  double size = 0;
  int style = 0;  // as of Font::make
};

// What the objects of EMF+ come to here; nothing for kinds that are not known.
using EmfPlusValue =
    std::variant<std::monostate, Brush, Pen, Path, Bitmap, EmfPlusFont, TextFormat>;
EmfPlusValue readEmfPlusObject(EmfPlusObject type, std::span<const std::byte> data);

// `flags` are those of the record.
std::vector<PointF> readEmfPlusPoints(ByteReader& reader, std::uint32_t count, std::uint32_t flags);
RectF readEmfPlusRect(ByteReader& reader, std::uint32_t flags);

}  // namespace platform
