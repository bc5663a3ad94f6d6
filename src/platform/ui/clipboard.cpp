/*
 * Keeps one block of bytes for each format, where a later set() replaces the earlier one, and
 * hands out copies, so that no caller reads the map outside the lock.
 */
#include "platform/ui/clipboard.h"

#include <utility>

namespace platform {

Clipboard& Clipboard::ofProcess() {
  // Left undestroyed on purpose of lifetime: code that runs while the process exits can still use
  // it.
  static Clipboard& clipboard = *new Clipboard;
  return clipboard;
}

void Clipboard::clear() {
  const std::lock_guard lock(mutex_);
  data_.clear();
}

void Clipboard::set(std::uint32_t format, std::vector<std::byte> data) {
  const std::lock_guard lock(mutex_);
  data_[format] = std::move(data);
}

std::optional<std::vector<std::byte>> Clipboard::get(std::uint32_t format) const {
  const std::lock_guard lock(mutex_);
  const auto found = data_.find(format);
  if (found == data_.end()) return std::nullopt;
  return found->second;
}

}  // namespace platform
