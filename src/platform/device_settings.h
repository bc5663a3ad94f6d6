#pragma once

#include <cstdint>
#include <optional>

namespace platform {

// What a printer is told about a job. A value that is not set leaves the choice to the printer.
struct DeviceSettings {
  enum Orientation : std::uint16_t { portrait = 1, landscape = 2 };
  enum Color : std::uint16_t { monochrome = 1, color = 2 };

  std::optional<std::uint16_t> orientation = {};
  std::optional<std::uint16_t> paper = {};  // by the numbers of Paper
  std::optional<std::uint16_t> colorMode = {};
  int copies = 1;

  bool operator==(const DeviceSettings&) const = default;
};

}  // namespace platform
