/*
 * Draws the bitmap that an EMF record carries. drawEmfPicture picks one of two readers by the
 * record's type; each reads the fixed fields in file order and passes its reader on to
 * readEmfPicture. That takes the places of head and pixels and leaves the reader just behind them,
 * where further fields follow for some types.
 */
#include "platform/graphics/metafile/emf/emf_pictures.h"

#include "platform/graphics/metafile/gdi_values.h"

namespace platform {
namespace {

void transferBits(const EmfEntry& record, GdiPlayer& player) {
  ByteReader reader = record.data();
  reader.skip(EmfEntry::boundsSize);
  const RectF target = readEmfBox(reader);
  const std::uint32_t operation = reader.u32();  // or how to blend
  const PointF from = readPoint<std::int32_t>(reader);
  reader.skip(32);  // matrix, background, how colours are told
  const bool blends = record.type == EmfRecord::alphaBlend;
  // The top byte tells whether the pixels have alpha: an operation of 0x01800000 gives alpha here
  // and an opacity of 0x80 = 128 below.
  const Bitmap image = readEmfPicture(record, reader, blends && operation >> 24 != 0);
  if (image.empty()) {
    player.fillRectangle(target, static_cast<RasterOperation>(operation));
    return;
  }
  // A bitBlt doesn't scale, so the source is as large as the target. For the others the size lies
  // behind the places, so it can only be read after readEmfPicture.
  const PointF size = record.type == EmfRecord::bitBlt ? PointF{target.width, target.height}
                                                       : readPoint<std::int32_t>(reader);
  const RectF source{from.x, from.y, size.x, size.y};
  if (blends) {
    player.blendImage(image, target, source, static_cast<int>(operation >> 16 & 0xFF));
  } else {
    player.drawImage(image, target, source, static_cast<RasterOperation>(operation));
  }
}

void stretchPixels(const EmfEntry& record, GdiPlayer& player) {
  ByteReader reader = record.data();
  reader.skip(EmfEntry::boundsSize);
  const PointF at = readPoint<std::int32_t>(reader);
  RectF source = readEmfBox(reader);
  const Bitmap image = readEmfPicture(record, reader);
  if (image.empty()) return;
  reader.skip(4);  // how colours are told
  PointF size{source.width, source.height};
  auto operation = RasterOperation::copy;
  if (record.type == EmfRecord::stretchPixels) {
    operation = reader.get<RasterOperation>();
    size = readPoint<std::int32_t>(reader);
  }
  // With 100 rows, a source of height 20 that starts at 10 begins at row 100 - 10 - 20 = 70 from
  // the top.
  source.y = image.height() - source.y - source.height;  // counted from the last row
  player.drawImage(image, {at.x, at.y, size.x, size.y}, source, operation);
}

}  // namespace

Bitmap readEmfPicture(const EmfEntry& record, ByteReader& places, bool alpha) {
  const auto part = [&] {
    const std::uint32_t offset = places.u32();
    const std::uint32_t size = places.u32();
    ByteReader reader(record.bytes);
    reader.seek(offset);
    return reader.take(size);
  };
  // Both parts are read even if the head is empty, so `places` moves on by 16 bytes in either
  // case.
  const auto head = part();
  const auto pixels = part();
  return head.empty() ? Bitmap() : readDib(head, pixels, alpha);
}

void drawEmfPicture(const EmfEntry& record, GdiPlayer& player) {
  if (record.type == EmfRecord::stretchPixels || record.type == EmfRecord::setPixelsToDevice) {
    stretchPixels(record, player);
  } else {
    transferBits(record, player);
  }
}

}  // namespace platform
