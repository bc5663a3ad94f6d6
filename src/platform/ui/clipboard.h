#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

namespace platform {

// Data by format, for all of the process. Any thread may use it.
class Clipboard {
 public:
  enum Format : std::uint32_t { text = 13, metafile = 14 };  // UTF-16 text; an EMF file

  static Clipboard& ofProcess();

  void clear();
  void set(std::uint32_t format, std::vector<std::byte> data);
  std::optional<std::vector<std::byte>> get(std::uint32_t format) const;

 private:
  mutable std::mutex mutex_;
  std::map<std::uint32_t, std::vector<std::byte>> data_;
};

}  // namespace platform
