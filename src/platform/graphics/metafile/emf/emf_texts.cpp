/*
 * Reads the text records of an EMF and hands their text to the player as UTF-16 units with a
 * position; the long form adds advances, a clip box and a direction. Both layouts are read
 * strictly in the order of their fields, so what isn't used has to be skipped. Font, alignment and
 * colours come from the player's state, so the records that set them must have been played before.
 */
#include "platform/graphics/metafile/emf/emf_texts.h"

#include <string>
#include <utility>
#include <vector>

#include "platform/graphics/metafile/gdi_values.h"
#include "platform/graphics/metafile/wmf/wmf_text.h"

namespace platform {
namespace {

void drawShortText(const EmfEntry& record, GdiPlayer& player) {
  ByteReader reader = record.data();
  enum Option { noBox = 0x100, bytes = 0x200 };
  const PointF at = readPoint<std::int32_t>(reader);
  const std::uint32_t count = reader.u32();
  const std::uint32_t options = reader.u32();
  reader.skip(12);  // mode and scales
  // The box is stored unless this option is set. Without the skip its 16 bytes would be read as
  // text.
  if ((options & noBox) == 0) reader.skip(16);
  std::u16string text;
  for (std::uint32_t i = 0; i < count; ++i) {
    // A single byte becomes the unit of the same value; the charset of the font plays no part
    // here.
    text += static_cast<char16_t>((options & bytes) != 0 ? reader.u8() : reader.u16());
  }
  player.drawText(text, at, {}, nullptr);
}

void drawLongText(const EmfEntry& record, GdiPlayer& player) {
  ByteReader reader = record.data();
  enum Option { opaque = 0x2, clipped = 0x4, glyphs = 0x10, rightToLeft = 0x80, pairs = 0x2000 };
  reader.skip(EmfEntry::boundsSize + 12);  // mode and scales
  const PointF at = readPoint<std::int32_t>(reader);
  const std::uint32_t count = reader.u32();
  const std::uint32_t textOffset = reader.u32();
  const std::uint32_t options = reader.u32();
  const RectF box = readEmfRect(reader);
  const std::uint32_t advancesOffset = reader.u32();

  std::u16string text;
  reader.seek(textOffset);
  if (record.type == EmfRecord::textOutAnsi) {
    const auto bytes = reader.take(count);
    // The bytes mean characters only together with the charset of the font that is selected now.
    text = decodeWmfText(
        {player.font().charset, std::string(reinterpret_cast<const char*>(bytes.data()), count)});
  } else {
    ByteReader units(reader.take(std::size_t{count} * 2));
    while (units.left() > 0) text += static_cast<char16_t>(units.u16());
  }
  // Glyph 36 becomes 36 + 29 = 65, the letter A.
  if ((options & glyphs) != 0) {
    // The usual fonts hold the characters of ASCII in their order, from the fourth glyph on.
    for (char16_t& unit : text) unit += u' ' - 3;
  }

  std::vector<double> advances;
  if (advancesOffset != 0) {
    reader.seek(advancesOffset);
    for (std::uint32_t i = 0; i < count; ++i) {
      advances.push_back(reader.i32());
      // Each advance is then followed by a vertical one, which would else be taken for that of the
      // next character.
      if ((options & pairs) != 0) reader.skip(4);
    }
  }
  // Comes before the text, which it would else cover.
  if ((options & opaque) != 0) player.fillRectangle(box, player.text().background);
  player.drawText(text, at, std::move(advances), (options & clipped) != 0 ? &box : nullptr,
                  (options & rightToLeft) != 0);
}

}  // namespace

void drawEmfText(const EmfEntry& record, GdiPlayer& player) {
  if (record.type == EmfRecord::smallTextOut) {
    drawShortText(record, player);
  } else {
    drawLongText(record, player);
  }
}

}  // namespace platform
