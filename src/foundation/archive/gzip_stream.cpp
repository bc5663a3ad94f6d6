/*
 * Compresses and decompresses files with zlib behind the usual stream interface. Written bytes
 * pass from the stream's buffer through the overridden write into GzipWriter, whose sink puts the
 * compressed blocks into the file. For reading, zlib takes over the descriptor. An output stream
 * must be closed explicitly, as the end of the gzip data is written there.
 */
#include "foundation/archive/gzip_stream.h"

#include <fcntl.h>
#include <zlib.h>

#include <algorithm>
#include <limits>
#include <new>
#include <utility>

namespace foundation {
namespace {

constexpr int gzipFormat = 15 + 16;  // the largest window, and a gzip header
constexpr int standardMemory = 8;
// zlib counts in unsigned int and gzread returns an int, so larger sizes are split or cut to this.
constexpr std::size_t largestPiece = std::numeric_limits<int>::max();

std::string openFailure(const KlString& name, const char* purpose) {
  return "Error opening file \"" + name.toUtf8() + "\" for " + purpose + "!";
}

}  // namespace

GzipWriter::GzipWriter(Sink sink) : state_(new z_stream_s()), sink_(std::move(sink)) {
  if (::deflateInit2(state_.get(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipFormat, standardMemory,
                     Z_DEFAULT_STRATEGY) != Z_OK) {
    throw std::bad_alloc();
  }
}

GzipWriter::~GzipWriter() { ::deflateEnd(state_.get()); }

void GzipWriter::compress(int flush) {
  unsigned char block[16 * 1024];
  // A full block means that more output may wait. 40 KiB come out as 16, 16 and 8; after exactly
  // 32 KiB a third round yields nothing and the sink is not called.
  do {
    state_->next_out = block;
    state_->avail_out = sizeof block;
    ::deflate(state_.get(), flush);
    if (state_->avail_out < sizeof block) sink_(block, sizeof block - state_->avail_out);
  } while (state_->avail_out == 0);
}

void GzipWriter::write(const void* data, std::size_t size) {
  const char* bytes = static_cast<const char*>(data);
  while (size > 0) {
    const std::size_t piece = std::min(size, largestPiece);
    state_->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes));
    state_->avail_in = static_cast<uInt>(piece);
    compress(Z_NO_FLUSH);
    bytes += piece;
    size -= piece;
  }
}

void GzipWriter::finish() { compress(Z_FINISH); }

void KlCompressedOFStream::open(const KlString& name) {
  openFile(name, O_WRONLY | O_CREAT | O_TRUNC, openFailure(name, "writing"));
  // The sink names KlOFStream::write, since the virtual write would lead back into the compressor
  // without end.
  gzip_.emplace([this](const void* data, std::size_t size) { KlOFStream::write(data, size); });
}

void KlCompressedOFStream::close() {
  if (!gzip_) return;
  // The order matters: waiting bytes go into the compressor, finish brings out what it holds back,
  // and then the file is closed and failures are thrown.
  writeBuffer();
  gzip_->finish();
  gzip_.reset();
  KlOFStream::close();
}

bool KlCompressedOFStream::write(const void* data, std::size_t size) {
  if (gzip_) gzip_->write(data, size);
  return gzip_ && !failed_;
}

// The base destructor would not release file_, as descriptor_ is -1 by then.
KlCompressedIFStream::~KlCompressedIFStream() { KlCompressedIFStream::close(); }

void KlCompressedIFStream::open(const KlString& name) {
  openFile(name, O_RDONLY, openFailure(name, "reading"));
  file_ = ::gzdopen(descriptor_, "rb");
  if (!file_) throw std::bad_alloc();
  descriptor_ = -1;  // belongs to file_ now
}

void KlCompressedIFStream::close() {
  KlIFStream::close();
  if (file_) ::gzclose_r(file_);
  file_ = nullptr;
}

std::size_t KlCompressedIFStream::read(void* data, std::size_t size) {
  const auto piece = static_cast<unsigned>(std::min(size, largestPiece));
  const int count = ::gzread(file_, data, piece);
  int state = Z_OK;
  if (file_) ::gzerror(file_, &state);
  // A file cut short can still deliver bytes, with the error visible through gzerror alone; hence
  // both are checked.
  if (count < 0 || state != Z_OK)
    fail(Result::readFailed, this, "Error reading file " + name_.toUtf8() + "!\n");
  return static_cast<std::size_t>(count);
}

}  // namespace foundation
