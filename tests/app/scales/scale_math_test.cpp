/*
 * Checks three calculations that need no chart: where the sections of a scale begin, which scale
 * suits a length of time, and which unit suits a width.
 */
#include "app/scales/scale_math.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using vocabulary::TimeUnit;

TEST(ScaleMath, SpreadsSectionsOverTheVisibleTime) {
  // The first section begins with the axis at 90, though the room is shared out from 100. With 104
  // configured for the second, the third halves the rest: 104 + 26 / 2 = 117.
  const SectionRoom room{.axisStart = 90, .visibleStart = 100, .visibleEnd = 130};
  const struct {
    const char* what;
    std::vector<WantedSectionStart> sections;
    std::vector<uint32_t> starts;
  } cases[] = {
      {"evenly, the first with the axis", {{}, {}, {}}, {90, 110, 120}},
      {"the rest behind a configured one", {{}, {.configured = 104}, {}}, {90, 104, 117}},
      {"own start before the configured", {{}, {108, 104}}, {90, 108}},
      {"own start out of sight", {{}, {140, 104}}, {90, 104}},
      {"configured before its neighbour", {{}, {0, 120}, {0, 110}}, {90, 120, 125}},
      {"configured at the end", {{}, {0, 130}}, {90, 115}},
  };
  for (const auto& c : cases) EXPECT_EQ(spreadSectionStarts(c.sections, room), c.starts) << c.what;
}

TEST(ScaleMath, ChoosesTheFirstScaleThatIsLargeEnough) {
  const Text rules[] = {u"1,", u"24,Hours", u"720,Days", u"2000000,Ages"};
  // The last argument is the length of the rules' unit, an hour here. 30 days are exactly 720 and
  // still fit. The rule without a name is passed over.
  const auto choose = [&](int64_t seconds) { return chooseScale(rules, seconds, 3600); };
  EXPECT_EQ(choose(60), u"Hours");
  EXPECT_EQ(choose(30 * 86400), u"Days");
  EXPECT_EQ(choose(30 * 86400 + 1), u"Ages");
  EXPECT_EQ(choose(int64_t{2000001} * 3600), u"");
}

TEST(ScaleMath, RefinesAUnitThatIsTooWide) {
  // The width is divided as the unit gets finer: 3e9 per day is 1.25e8 per hour. Seconds are the
  // finest, so there the width is cut to the limit.
  const std::pair<UnitWidth, UnitWidth> cases[] = {
      {{TimeUnit::day, 100}, {TimeUnit::day, 100}},
      {{TimeUnit::day, 3e9}, {TimeUnit::hour, 1.25e8}},
      {{TimeUnit::day, 1440e8}, {TimeUnit::minute, 1e8}},
      {{TimeUnit::minute, 6e9}, {TimeUnit::second, 1e8}},
      {{TimeUnit::hour, 1e30}, {TimeUnit::second, kWidthLimit}},
  };
  for (const auto& [wanted, refined] : cases)
    EXPECT_EQ(refineUnit(wanted), refined) << wanted.width;
}

}  // namespace
}  // namespace app
