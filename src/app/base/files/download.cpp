#include "app/base/files/download.h"

#include <curl/curl.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <stdlib.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <utility>

#include "app/base/files/file_access.h"
#include "app/base/texts/text_encoding.h"

namespace app {
namespace {

namespace fs = std::filesystem;

// The library for transfers brings some thirty others along, and programs start in half the time
// without them. So it is loaded by the first download.
struct TransferLibrary {
  TransferLibrary() { initialize(CURL_GLOBAL_DEFAULT); }

  template <class Function>
  Function* find(const char* name) const {
    void* const address = handle ? ::dlsym(handle, name) : nullptr;
    if (!address) throw DownloadError(0, ::dlerror());
    return reinterpret_cast<Function*>(address);
  }

  void* handle = ::dlopen("libcurl.so.4", RTLD_NOW | RTLD_LOCAL);
  decltype(::curl_global_init)* initialize = find<decltype(::curl_global_init)>("curl_global_init");
  decltype(::curl_easy_init)* open = find<decltype(::curl_easy_init)>("curl_easy_init");
  decltype(::curl_easy_cleanup)* close = find<decltype(::curl_easy_cleanup)>("curl_easy_cleanup");
  decltype(::curl_easy_setopt)* set = find<decltype(::curl_easy_setopt)>("curl_easy_setopt");
  decltype(::curl_easy_perform)* perform = find<decltype(::curl_easy_perform)>("curl_easy_perform");
  decltype(::curl_easy_getinfo)* ask = find<decltype(::curl_easy_getinfo)>("curl_easy_getinfo");
  decltype(::curl_easy_strerror)* describe =
      find<decltype(::curl_easy_strerror)>("curl_easy_strerror");
};

// The extension of the address with its point; empty when it has none that a file name can take.
std::string extensionOf(std::string_view url) {
  constexpr std::size_t kLongest = 8;
  url = url.substr(0, url.find_first_of("?#"));
  const std::size_t point = url.rfind('.');
  if (point == std::string_view::npos || url.find('/', point) != std::string_view::npos) return {};
  const std::string_view extension = url.substr(point + 1);
  const bool plain = std::all_of(extension.begin(), extension.end(), [](unsigned char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
  });
  const bool usable = plain && !extension.empty() && extension.size() <= kLongest;
  return usable ? std::string(url.substr(point)) : std::string();
}

fs::path temporaryFolder() {
  std::error_code failed;
  fs::path folder = fs::temp_directory_path(failed);
  if (failed) throw DownloadError(0, "No folder for temporary files: " + failed.message());
  return folder;
}

// The answer of a server on its way into a temporary file.
struct Answer {
  explicit Answer(const std::string& extension)
      : name((temporaryFolder() / ("get-XXXXXX" + extension)).string()),
        descriptor(::mkostemps(name.data(), static_cast<int>(extension.size()), O_CLOEXEC)),
        file(descriptor < 0 ? fs::path() : fs::path(name)) {
    if (descriptor < 0) throw FileError(name, errno);
  }
  ~Answer() { ::close(descriptor); }
  Answer(const Answer&) = delete;
  Answer& operator=(const Answer&) = delete;

  bool write(std::string_view bytes) {
    size += bytes.size();
    while (!bytes.empty()) {
      const ssize_t written = ::write(descriptor, bytes.data(), bytes.size());
      if (written < 0 && errno == EINTR) continue;
      if (written < 0) return (error = errno, false);
      bytes.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
  }

  std::string name;
  int descriptor;
  TemporaryFile file;
  std::uint64_t size = 0;
  std::uint64_t limit = 0;
  int error = 0;
};

std::size_t takeBytes(const char* data, std::size_t, std::size_t size, void* target) {
  auto& answer = *static_cast<Answer*>(target);
  const bool fits = answer.size + size <= answer.limit;
  return fits && answer.write({data, size}) ? size : 0;
}

// "HTTP Error 404: Not found", with the title of the page that came along.
std::string errorMessage(int status, const fs::path& page) {
  const Text text = decodeText(readFile(page));
  std::string message = "HTTP Error " + std::to_string(status);
  const std::size_t start = text.find(u"<title>");
  const std::size_t end = text.find(u"</title>", std::min(start, text.size()));
  if (end != Text::npos)
    message += ": " + toUtf8(TextView(text).substr(start + 7, end - start - 7));
  return message;
}

}  // namespace

TemporaryFile::~TemporaryFile() {
  std::error_code ignored;
  if (!path_.empty()) fs::remove(path_, ignored);
}

TemporaryFile& TemporaryFile::operator=(TemporaryFile&& other) noexcept {
  std::swap(path_, other.path_);
  return *this;
}

fs::path TemporaryFile::takeOver() { return std::exchange(path_, {}); }

TemporaryFile download(TextView url, const DownloadLimits& limits) {
  static const TransferLibrary& library = *new TransferLibrary;

  const std::string address = toUtf8(url);
  Answer answer(extensionOf(address));
  answer.limit = limits.bytes;
  const std::unique_ptr<CURL, void (*)(CURL*)> transfer(library.open(), library.close);
  char message[CURL_ERROR_SIZE] = "";
  const auto set = [&transfer](CURLoption option, auto value) {
    library.set(transfer.get(), option, value);
  };
  set(CURLOPT_URL, address.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 10L);
  set(CURLOPT_TIMEOUT, static_cast<long>(limits.time.count()));
  set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(limits.silence.count()));
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(limits.silence.count()));
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_ERRORBUFFER, message);
  set(CURLOPT_WRITEFUNCTION, &takeBytes);
  set(CURLOPT_WRITEDATA, static_cast<void*>(&answer));

  const CURLcode result = library.perform(transfer.get());
  long status = 0;
  library.ask(transfer.get(), CURLINFO_RESPONSE_CODE, &status);
  if (answer.error != 0) throw FileError(answer.file.path(), answer.error);
  if (result == CURLE_WRITE_ERROR) throw DownloadError(status, address + ": too large");
  if (result != CURLE_OK) {
    throw DownloadError(status, address + ": " + (*message ? message : library.describe(result)));
  }
  if (status < 200 || status > 299)
    throw DownloadError(status, address + ": " + errorMessage(status, answer.file.path()));
  return std::move(answer.file);
}

}  // namespace app
