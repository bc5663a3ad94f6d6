#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

namespace platform {

// Which printer a job goes to, as callers and print dialogs exchange it: a block of 16-bit units
// with the places of the names, and the names themselves.
struct DeviceNames {
  std::u16string device;
  std::u16string output;

  std::vector<std::byte> encode() const;
  // Names that the block does not hold whole stay empty.
  static DeviceNames decode(std::span<const std::byte> block);

  bool operator==(const DeviceNames&) const = default;
};

}  // namespace platform
