#pragma once

#include <functional>
#include <memory>

#include "foundation/archive/file_stream.h"

struct gzFile_s;
struct z_stream_s;

namespace foundation {

// Compresses into the gzip format and hands the result on piece by piece.
class GzipWriter {
 public:
  using Sink = std::function<void(const void* data, std::size_t size)>;

  explicit GzipWriter(Sink sink);
  ~GzipWriter();
  GzipWriter(const GzipWriter&) = delete;
  GzipWriter& operator=(const GzipWriter&) = delete;

  void write(const void* data, std::size_t size);
  void finish();

 private:
  void compress(int flush);

  std::unique_ptr<z_stream_s> state_;
  Sink sink_;
};

// Compressed files are written and read from start to end: neither positioned nor appended to.
class KlCompressedOFStream : public KlOFStream {
  KL_CLASS(1020)

 public:
  void open(const KlString& name) override;
  void close() override;
  std::int64_t tell() const override { return 0; }
  void seek(std::int64_t) override {}
  void openAppend(const KlString&) override {}
  bool write(const void* data, std::size_t size) override;

 private:
  std::optional<GzipWriter> gzip_;
};

// Reads a file that is not compressed as it stands.
class KlCompressedIFStream : public KlIFStream {
  KL_CLASS(1019)

 public:
  ~KlCompressedIFStream() override;
  void open(const KlString& name) override;
  void close() override;
  bool isValid() const override { return file_ != nullptr; }
  std::int64_t tell() const override { return 0; }
  void seek(std::int64_t) override {}
  std::size_t read(void* data, std::size_t size) override;

 private:
  gzFile_s* file_ = nullptr;
};

}  // namespace foundation
