/*
 * Reads the building blocks of an EMF file: frame and resolution from its header, one record after
 * another, the EMF+ data within a comment, and rectangles stored as two corners or as a corner and
 * a size.
 */
#include "platform/graphics/metafile/emf/emf_file.h"

#include "platform/graphics/metafile/emf/emf_plus_format.h"
#include "platform/graphics/metafile/gdi_values.h"

namespace platform {

EmfHeader readEmfHeader(std::span<const std::byte> file) {
  ByteReader reader(file);
  reader.seek(EmfEntry::headSize + EmfEntry::boundsSize);
  const PointF topLeft = readPoint<std::int32_t>(reader);
  const PointF bottomRight = readPoint<std::int32_t>(reader);
  reader.seek(72);
  const PointF pixels = readPoint<std::int32_t>(reader);
  const PointF millimetres = readPoint<std::int32_t>(reader);
  const RectF frame = rectOf(topLeft, bottomRight);
  if (frame.width == 0 || frame.height == 0 || pixels.x <= 0 || pixels.y <= 0 ||
      millimetres.x <= 0 || millimetres.y <= 0) {
    throw ImageError(ImageError::Cause::unsupported, "EMF: a picture without size");
  }
  // Pixels per millimetre: 1920 pixels on 480 millimetres are 4.
  return {frame, {pixels.x / millimetres.x, pixels.y / millimetres.y}};
}

EmfEntry nextEmfEntry(ByteReader& file) {
  const std::size_t start = file.position();
  const auto type = file.get<EmfRecord>();
  const std::uint32_t size = file.u32();
  file.seek(start);
  // The size includes the head, so the record is taken from its start, which leaves the reader at
  // the next one. A size of 0 would never move it on.
  if (size < EmfEntry::headSize)
    throw ImageError(ImageError::Cause::unsupported, "EMF: an empty record");
  return {type, file.take(size)};
}

std::span<const std::byte> emfPlusOf(const EmfEntry& record) {
  ByteReader reader = record.data();
  if (record.type != EmfRecord::comment || reader.left() < 8) return {};
  const std::uint32_t size = reader.u32();
  if (size < 4 || reader.u32() != emfPlusSignature) return {};
  // The size counts the 4 bytes of the signature too.
  return reader.take(size - 4);
}

RectF readEmfRect(ByteReader& reader) {
  // Read in a statement of its own, because C++ doesn't fix the order in which arguments are
  // evaluated.
  const PointF a = readPoint<std::int32_t>(reader);
  return rectOf(a, readPoint<std::int32_t>(reader));
}

RectF readEmfBox(ByteReader& reader) {
  const PointF at = readPoint<std::int32_t>(reader);
  const PointF size = readPoint<std::int32_t>(reader);
  return {at.x, at.y, size.x, size.y};
}

}  // namespace platform
