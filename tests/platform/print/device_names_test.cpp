/*
 * Compares the byte block of DeviceNames, encoded and decoded, with blocks spelled out as 16-bit
 * units, low byte first.
 */
#include "platform/print/device_names.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

std::vector<std::byte> block(std::initializer_list<int> units) {
  std::vector<std::byte> bytes;
  for (const int unit : units) {
    bytes.push_back(static_cast<std::byte>(unit & 0xFF));
    bytes.push_back(static_cast<std::byte>(unit >> 8));
  }
  return bytes;
}

TEST(DeviceNames, AreAFixedBlock) {
  const DeviceNames names{u"Büro", u"a.pdf"};
  // The first three units are offsets, counted in units from the start: 4 leads to an empty
  // string, 5 to "Büro" and 10 to "a.pdf", each ended by a zero.
  const std::vector<std::byte> bytes =
      block({4, 5, 10, 0, 0, 'B', 0xFC, 'r', 'o', 0, 'a', '.', 'p', 'd', 'f', 0});
  EXPECT_EQ(names.encode(), bytes);
  EXPECT_EQ(DeviceNames::decode(bytes), names);
  EXPECT_EQ(DeviceNames().encode(), block({4, 5, 6, 0, 0, 0, 0}));
}

TEST(DeviceNames, LeaveOutWhatTheBlockDoesNotHold) {
  EXPECT_EQ(DeviceNames::decode({}), DeviceNames());
  // An offset past the end gives an empty name, and so does a string without its closing zero.
  EXPECT_EQ(DeviceNames::decode(block({4, 5, 900, 0, 0, 'A', 0})), (DeviceNames{u"A", u""}));
  EXPECT_EQ(DeviceNames::decode(block({4, 5, 5, 0, 0, 'A', 'B'})), DeviceNames());
}

}  // namespace
}  // namespace platform
