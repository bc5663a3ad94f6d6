/*
 * Checks the one number that names a link's port by side, position and tolerance: callers' decimal
 * form, the packed form and two older ones are converted, and then a code with a tolerance is
 * matched against single ports.
 */
#include "engine/links/port_code.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(PortCode, ConvertsTheNumbersOfCallersBothWays) {
  // 30253 reads as tolerance 3, position 25 and side digit 3, which pack into 0x3, 0x19 and the
  // bit 0x04.
  const std::pair<int32_t, uint32_t> cases[] = {
      {253, 0x1904},    {-253, 0xE704},    {30253, 0x31904},  {1001, 0x6401}, {-1001, 0x9C01},
      {50953, 0x55F04}, {-50953, 0x5A104}, {2, 0x2},          {4, 0x8}};
  for (const auto& [decimal, packed] : cases) {
    EXPECT_EQ(PortCode::fromDecimal(decimal), PortCode::fromPacked(packed)) << decimal;
    EXPECT_EQ(PortCode::fromPacked(packed).decimal(), decimal);
  }
  // Among these, 15 has no side for its digit 5, and 1011 has position 101.
  for (const int32_t noPort : {0, 10, 15, 255, 1011, -1011, 2311, INT32_MIN, INT32_MAX}) {
    EXPECT_EQ(PortCode::fromDecimal(noPort), std::nullopt) << noPort;
  }
}

TEST(PortCode, ReadsOldFiles) {
  EXPECT_EQ(PortCode::fromOldPortCode(253), PortCode(Side::bottom, 25));
  // The position 231 is a byte with a sign: 231 - 256 = -25.
  EXPECT_EQ(PortCode::fromOldPortCode(2311), PortCode(Side::top, -25));
  EXPECT_EQ(PortCode::fromOldPortCode(255).packed(), 255u);
  EXPECT_EQ(int16_t(PortCode::fromOldPortCode(-249).packed()), -249);
  EXPECT_EQ(PortCode::fromOldLinkCode(-253), PortCode(Side::bottom, -25));
  EXPECT_EQ(PortCode::fromOldLinkCode(30253), PortCode(Side::bottom, 25, 3));
  EXPECT_EQ(PortCode::fromOldLinkCode(255).packed(), 255u);
}

TEST(PortCode, AcceptsPortsWithinItsTolerance) {
  const PortCode code(Side::bottom, 95, 10);
  // 95 + 10 would be 105, so the range ends at 100.
  EXPECT_EQ(code.range(), std::pair(PortCode(Side::bottom, 85), PortCode(Side::bottom, 100)));
  EXPECT_TRUE(code.accepts(PortCode(Side::bottom, 85)));
  EXPECT_FALSE(code.accepts(PortCode(Side::bottom, 84)));
  EXPECT_FALSE(code.accepts(PortCode(Side::top, 95)));
  EXPECT_FALSE(PortCode(Side::left, -25).accepts(PortCode(Side::left, -24)));
}

}  // namespace
}  // namespace engine
