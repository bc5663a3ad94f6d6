#include "platform/graphics/formats/png_writer.h"

#include <isa-l/crc.h>
#include <isa-l/igzip_lib.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <mutex>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/graphics/formats/image_formats.h"
#include "platform/graphics/formats/indexed_picture.h"

namespace platform {
namespace {

constexpr std::size_t packedSize = 64 * 1024;
constexpr std::size_t filteredSize = 96 * 1024;  // each call of the packer copies 32 KB
constexpr std::size_t startSize = 16;
constexpr std::uint8_t zlibHeader[] = {0x78, 0x01};
constexpr std::size_t checksumSize = 4;
constexpr std::size_t piece = 32;  // so many pixels are compared with those above at a time
constexpr std::uint8_t filterNone = 0;
constexpr std::uint8_t filterUp = 2;  // each byte is stored as its difference to the one above

void putBigEndian(std::uint8_t* to, std::uint32_t value) {
  const std::uint32_t swapped = __builtin_bswap32(value);
  std::memcpy(to, &swapped, sizeof swapped);
}

std::uint32_t pixelsPerMetre(double dpi) { return static_cast<std::uint32_t>(dpi * 100 / 2.54); }

// Subtracts each of the four bytes on its own.
std::uint32_t bytewiseDifference(std::uint32_t a, std::uint32_t b) {
  constexpr std::uint32_t high = 0x80808080;
  return ((a | high) - (b & ~high)) ^ ((a ^ ~b) & high);
}

}  // namespace

struct PngWriter::State {
  // Adler-32, for which zeros take no time.
  class Checksum {
   public:
    void add(const std::uint8_t* bytes, std::size_t size) {
      sum_ = isal_adler32(sum_, bytes, size);
    }
    void addZeros(std::size_t count) {
      constexpr std::uint64_t modulus = 65521;
      const std::uint64_t low = sum_ & 0xFFFF, high = ((sum_ >> 16) + count * low) % modulus;
      sum_ = static_cast<std::uint32_t>(high << 16 | low);
    }
    std::uint32_t get() const { return sum_; }

   private:
    std::uint32_t sum_ = 1;
  };

  // The memory of the packer.
  struct Workspace {
    isal_zstream stream;
    std::uint8_t tables[ISAL_DEF_LVL1_DEFAULT];
    std::vector<std::uint8_t> filtered;
    std::uint8_t packed[packedSize + checksumSize];
    std::unique_ptr<Workspace> next;  // while it is spare
  };

  // Those of pictures that are done. Fresh memory is slow to touch, and threads wait for each other
  // while they do.
  class SpareWorkspaces {
   public:
    std::unique_ptr<Workspace> take() {
      {
        const std::lock_guard lock(mutex_);
        if (std::unique_ptr<Workspace> taken = std::move(first_)) {
          first_ = std::move(taken->next);
          --count_;
          return taken;
        }
      }
      return std::make_unique_for_overwrite<Workspace>();
    }

    void give(std::unique_ptr<Workspace> done) {
      constexpr int most = 16;
      const std::lock_guard lock(mutex_);
      if (count_ == most) return;
      done->next = std::move(first_);
      first_ = std::move(done);
      ++count_;
    }

   private:
    std::mutex mutex_;
    std::unique_ptr<Workspace> first_;
    int count_ = 0;
  };

  // Never destroyed, as programs may draw until they end.
  static SpareWorkspaces& spareWorkspaces() {
    static auto* const instance = new SpareWorkspaces;
    return *instance;
  }

  std::unique_ptr<Workspace> work = spareWorkspaces().take();
  isal_zstream& stream = work->stream;
  ByteSink sink;
  bool alpha;
  std::vector<std::uint32_t> above;  // the row before, as the bitmap has it
  std::size_t rowSize;
  // Rows as they are packed, and room for one more byte. The packer's output depends on how its
  // input is cut, so it gets the same number of them each time.
  std::vector<std::uint8_t>& filtered = work->filtered;
  std::size_t filled = 0;
  // The parts of that which were written, in order; all others are zeros.
  struct Part {
    std::size_t from;
    std::size_t end;
  };
  std::vector<Part> written;
  Checksum checksum;

  State(ByteSink sink, const PngHeader& header)
      : sink(std::move(sink)),
        alpha(header.alpha),
        // What is above the first row counts as zeros in the file.
        above(static_cast<std::size_t>(header.width), alpha ? 0 : 0xFF000000),
        rowSize(1 + above.size() * (!header.palette.empty() ? 1
                                    : alpha                 ? 4
                                                            : 3)) {
    filtered.assign(std::max<std::size_t>(filteredSize / rowSize, 1) * rowSize + 1, 0);
    isal_deflate_init(&stream);
    stream.level = 1;
    stream.level_buf = work->tables;
    stream.level_buf_size = sizeof work->tables;
    emptyPacked();
    stream.next_out = std::ranges::copy(zlibHeader, stream.next_out).out;
    stream.avail_out -= sizeof zlibHeader;
  }
  ~State() { spareWorkspaces().give(std::move(work)); }

  void emptyPacked() {
    stream.next_out = work->packed;
    stream.avail_out = packedSize;
  }

  void writeChunk(std::string_view type, const std::uint8_t* data, std::size_t size) {
    std::uint8_t head[8];
    putBigEndian(head, static_cast<std::uint32_t>(size));
    std::memcpy(head + 4, type.data(), 4);
    std::uint8_t check[4];
    putBigEndian(check, crc32_gzip_refl(crc32_gzip_refl(0, head + 4, 4), data, size));
    sink(std::as_bytes(std::span(head)));
    sink(std::as_bytes(std::span(data, size)));
    sink(std::as_bytes(std::span(check)));
  }

  // The packer's fast path takes a bit of the address of `stream` for data when it begins a file,
  // and now and then packs the same picture differently. It doesn't begin with so few bytes.
  void packStart() {
    stream.avail_in = startSize;
    stream.flush = SYNC_FLUSH;
    isal_deflate(&stream);
    stream.flush = NO_FLUSH;
  }

  void noteWritten(std::size_t from, std::size_t size) {
    if (!written.empty() && written.back().end == from) {
      written.back().end += size;
    } else {
      written.push_back({from, from + size});
    }
  }

  void sumFiltered() {
    std::size_t summed = 0;
    for (const auto& [from, end] : written) {
      checksum.addZeros(from - summed);
      checksum.add(filtered.data() + from, end - from);
      summed = end;
    }
    checksum.addZeros(filled - summed);
  }

  void packFiltered(bool last) {
    sumFiltered();
    stream.next_in = filtered.data();
    const bool starts = stream.total_in == 0 && filled > startSize;
    if (starts) packStart();
    stream.avail_in = static_cast<std::uint32_t>(filled - (starts ? startSize : 0));
    stream.end_of_stream = last;
    for (;;) {
      isal_deflate(&stream);
      if (stream.avail_out > 0) break;
      writeChunk("IDAT", work->packed, packedSize);
      emptyPacked();
    }
    for (const auto& [from, end] : written) std::memset(filtered.data() + from, 0, end - from);
    written.clear();
    filled = 0;
  }

  void finishPacked() {
    putBigEndian(stream.next_out, checksum.get());
    writeChunk("IDAT", work->packed, packedSize - stream.avail_out + checksumSize);
  }

  // Files without alpha show the picture on white.
  std::uint32_t fileColor(std::uint32_t pixel) const {
    if (pixel >> 24 == 255) return pixel;
    return alpha ? straight(pixel) : onWhite(pixel);
  }

  // Most of a chart equals the row above, and `filtered` has the zeros for that already.
  void writeRow(const std::uint32_t* row, bool opaque) {
    const std::size_t width = above.size();
    filtered[filled] = filterUp;
    noteWritten(filled, 1);
    if (!std::equal(row, row + width, above.data())) {
      for (std::size_t x = 0; x < width; x += piece) {
        const std::size_t count = std::min(piece, width - x);
        if (!std::equal(row + x, row + x + count, above.data() + x)) {
          writePixels(row + x, x, count, opaque);
        }
      }
    }
    filled += rowSize;
    if (filled + rowSize >= filtered.size()) packFiltered(false);
  }

  void writeIndexedRow(const IndexedPicture& picture, int y) {
    filtered[filled] = filterNone;
    picture.writeRow(y, filtered.data() + filled + 1);
    noteWritten(filled, rowSize);
    filled += rowSize;
    if (filled + rowSize >= filtered.size()) packFiltered(false);
  }

  void writePixels(const std::uint32_t* pixels, std::size_t x, std::size_t count, bool opaque) {
    std::uint32_t* const before = above.data() + x;
    std::uint32_t differences[piece];
    if (opaque && count == piece) {  // the compiler takes several of them in a step
      for (std::size_t i = 0; i < piece; ++i) {
        differences[i] = bytewiseDifference(pixels[i], before[i]);
      }
    } else {
      for (std::size_t i = 0; i < count; ++i) {
        differences[i] = bytewiseDifference(fileColor(pixels[i]), fileColor(before[i]));
      }
    }
    std::copy_n(pixels, count, before);

    const std::size_t step = alpha ? 4 : 3;
    const std::size_t place = filled + 1 + x * step;
    noteWritten(place, count * step);
    std::uint8_t* to = filtered.data() + place;
    for (std::size_t i = 0; i < count; ++i, to += step) {
      // From 0xAARRGGBB to the bytes R, G, B, A. Without alpha the A is 0, and the next pixel's R.
      const std::uint32_t bytes = __builtin_bswap32(std::rotl(differences[i], 8));
      std::memcpy(to, &bytes, sizeof bytes);
    }
  }
};

PngWriter::PngWriter(ByteSink sink, const PngHeader& header)
    : state_(std::make_unique<State>(std::move(sink), header)) {
  constexpr std::uint8_t signature[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
  state_->sink(std::as_bytes(std::span(signature)));

  std::uint8_t format[13] = {};
  putBigEndian(format, static_cast<std::uint32_t>(header.width));
  putBigEndian(format + 4, static_cast<std::uint32_t>(header.height));
  format[8] = 8;  // bits of each colour, or of its index
  format[9] = !header.palette.empty() ? 3 : header.alpha ? 6 : 2;  // indexes, RGBA or RGB
  state_->writeChunk("IHDR", format, sizeof format);

  std::uint8_t resolution[9];
  putBigEndian(resolution, pixelsPerMetre(header.dpiX));
  putBigEndian(resolution + 4, pixelsPerMetre(header.dpiY));
  resolution[8] = 1;  // per metre
  state_->writeChunk("pHYs", resolution, sizeof resolution);

  std::vector<std::uint8_t> palette;
  for (const Argb color : header.palette) {
    for (const int shift : {16, 8, 0}) palette.push_back(color >> shift & 0xFF);
  }
  if (!palette.empty()) state_->writeChunk("PLTE", palette.data(), palette.size());
}

PngWriter::~PngWriter() = default;

void PngWriter::writeRows(const Bitmap& bitmap, const Rect& part) {
  const bool opaque = bitmap.format() == Bitmap::Format::rgb;
  for (int y = part.y; y < part.bottom(); ++y) state_->writeRow(bitmap.row(y) + part.x, opaque);
}

void PngWriter::writeIndexed(const IndexedPicture& picture) {
  for (int y = 0; y < picture.height(); ++y) state_->writeIndexedRow(picture, y);
}

void PngWriter::finish() {
  state_->packFiltered(true);
  state_->finishPacked();
  state_->writeChunk("IEND", nullptr, 0);
}

}  // namespace platform
