#pragma once

#include <cstddef>
#include <span>

#include "platform/graphics/formats/byte_reader.h"
#include "platform/graphics/geometry.h"
#include "platform/graphics/metafile/emf/emf_format.h"
#include "platform/graphics/metafile/record_loop.h"

namespace platform {

// What the records of an EMF have in common, for those who read them. All throw ImageError.

struct EmfHeader {
  RectF frame;         // in 1/100 mm
  PointF pixelsPerMm;  // of the device that the picture was made for
};
EmfHeader readEmfHeader(std::span<const std::byte> file);

struct EmfEntry {
  EmfRecord type;
  std::span<const std::byte> bytes;  // with the head, as places count from the record's start

  // Behind the head.
  ByteReader data() const {
    ByteReader reader(bytes);
    reader.skip(headSize);
    return reader;
  }

  static constexpr std::size_t headSize = 8;
  static constexpr std::size_t boundsSize = 16;  // of what most records that draw have first
};
EmfEntry nextEmfEntry(ByteReader& file);

// Calls play(record) for each record up to the end.
template <class Play>
void forEachEmfEntry(std::span<const std::byte> file, const Play& play) {
  ByteReader reader(file);
  RecordLoop loop;
  for (;;) {
    const EmfEntry record = nextEmfEntry(reader);
    if (record.type == EmfRecord::endOfFile) return;
    loop.play([&] { play(record); });
  }
}

// The records of EMF+ in a comment; empty for all other records.
std::span<const std::byte> emfPlusOf(const EmfEntry& record);

RectF readEmfRect(ByteReader& reader);  // two corners
RectF readEmfBox(ByteReader& reader);   // a place and a size

}  // namespace platform
