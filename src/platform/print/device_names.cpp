#include "platform/print/device_names.h"

#include <cstdint>
#include <cstring>
#include <string_view>

namespace platform {
namespace {

// The block starts with the places of the driver's, the device's and the output's name, and a mark
// for the default printer.
constexpr std::size_t headerUnits = 4;

std::u16string nameAt(std::u16string_view block, std::size_t place) {
  if (place < headerUnits || place >= block.size()) return {};
  const std::size_t end = block.find(u'\0', place);
  if (end == block.npos) return {};
  return std::u16string(block.substr(place, end - place));
}

}  // namespace

std::vector<std::byte> DeviceNames::encode() const {
  const std::size_t outputPlace = headerUnits + 1 + device.size() + 1;
  std::u16string block{static_cast<char16_t>(headerUnits), static_cast<char16_t>(headerUnits + 1),
                       static_cast<char16_t>(outputPlace), u'\0'};
  block += u'\0';  // no driver name
  block += device + u'\0' + output + u'\0';
  std::vector<std::byte> bytes(block.size() * sizeof(char16_t));
  std::memcpy(bytes.data(), block.data(), bytes.size());
  return bytes;
}

DeviceNames DeviceNames::decode(std::span<const std::byte> block) {
  std::u16string units(block.size() / sizeof(char16_t), u'\0');
  if (units.size() < headerUnits) return {};
  std::memcpy(units.data(), block.data(), units.size() * sizeof(char16_t));
  return {nameAt(units, units[1]), nameAt(units, units[2])};
}

}  // namespace platform
