#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>

#include "platform/graphics/bitmap.h"
#include "support/client.h"

namespace support {

// What a view shows, painted on white.
class Picture {
 public:
  // The view has this size already.
  Picture(YcClientId client, Handle view, int width, int height);
  // What `paint` draws on the device context that it is given.
  Picture(int width, int height, const std::function<void(int64_t)>& paint);

  const platform::Bitmap& bitmap() const { return bitmap_; }
  uint32_t rgbAt(int x, int y) const { return bitmap_.pixel(x, y) & 0xFFFFFF; }

  // The smallest box around the pixels of a colour within an area; nothing without one.
  struct Box {
    int left, top, right, bottom;  // all of them inside
    bool operator==(const Box&) const = default;
  };
  std::optional<Box> boxOf(uint32_t rgb, Box within = {0, 0, INT32_MAX, INT32_MAX}) const;
  int count(uint32_t rgb) const;

  void save(const std::filesystem::path& png) const;
  bool operator==(const Picture& other) const;

 private:
  platform::Bitmap bitmap_;
};
std::ostream& operator<<(std::ostream& out, const Picture::Box& box);

}  // namespace support
