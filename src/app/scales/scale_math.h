#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "app/base/texts/text.h"
#include "vocabulary/time_unit.h"

// The arithmetic of scales. Times are the engine's seconds, and 0 is no time.
namespace app {

struct WantedSectionStart {
  uint32_t own = 0;         // from earlier on, or from the user; it counts when it is visible
  uint32_t configured = 0;  // with the project; it counts behind the section before
};

struct SectionRoom {
  uint32_t axisStart = 0;
  uint32_t visibleStart = 0;
  uint32_t visibleEnd = 0;
};

// Where the sections of a time scale start. They keep their order, and the first one starts no
// later than the axis. One that wants nothing shares what is left of the visible time with the one
// before and those behind it.
std::vector<uint32_t> spreadSectionStarts(std::span<const WantedSectionStart> sections,
                                          const SectionRoom& room);

// Each rule reads "threshold,name". The name of the first one whose threshold, in units of
// `unitLength`, is not below the measure; empty when there is none.
Text chooseScale(std::span<const Text> rules, int64_t measure, int64_t unitLength);

// No unit and no whole axis may be as wide as this, in world units.
inline constexpr double kWidthLimit = 2147483647.0;

struct UnitWidth {
  vocabulary::TimeUnit unit = vocabulary::TimeUnit::day;
  double width = 0;
  bool operator==(const UnitWidth&) const = default;
};

// The same magnification in the largest unit whose width is within the limit. Seconds are cut to
// it.
UnitWidth refineUnit(UnitWidth wanted);

// How wide that many seconds are, counting whole units only.
double widthOfTime(uint32_t seconds, UnitWidth scale);

}  // namespace app
