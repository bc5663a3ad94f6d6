#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <stdexcept>

#include "app/base/texts/text.h"

namespace app {

// An address that can't be read. The status is that of the server, 0 without an answer.
class DownloadError : public std::runtime_error {
 public:
  DownloadError(int status, const std::string& message)
      : std::runtime_error(message), status_(status) {}

  int status() const { return status_; }

 private:
  int status_;
};

// A file that is removed with this object, unless someone takes it over.
class TemporaryFile {
 public:
  explicit TemporaryFile(std::filesystem::path path) : path_(std::move(path)) {}
  ~TemporaryFile();
  TemporaryFile(TemporaryFile&& other) noexcept : path_(other.takeOver()) {}
  TemporaryFile& operator=(TemporaryFile&& other) noexcept;

  const std::filesystem::path& path() const { return path_; }
  std::filesystem::path takeOver();  // now the caller removes it

 private:
  std::filesystem::path path_;
};

struct DownloadLimits {
  std::chrono::seconds time{60};
  std::chrono::seconds silence{60};  // before and between what the server sends
  std::uint64_t bytes = 256 << 20;
};

// Reads an http or https address into a new temporary file, which gets the extension of the
// address. Throws DownloadError, with the title of the page that a server sends with an error.
TemporaryFile download(TextView url, const DownloadLimits& limits = {});

}  // namespace app
