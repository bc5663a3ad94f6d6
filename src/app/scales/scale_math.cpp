/*
 * Does the arithmetic of scales without touching a chart: where sections start, which rule fits a
 * length, and how wide a unit is. The functions keep no state and work on their arguments alone.
 * Widths travel together with their unit, because refining changes both at once.
 */
#include "app/scales/scale_math.h"

#include <algorithm>

namespace app {
namespace {

using vocabulary::TimeUnit;

uint32_t secondsOfBasicUnit(TimeUnit unit) {
  return unit == TimeUnit::day      ? 86400
         : unit == TimeUnit::hour   ? 3600
         : unit == TimeUnit::minute ? 60
                                    : 1;
}

}  // namespace

std::vector<uint32_t> spreadSectionStarts(std::span<const WantedSectionStart> sections,
                                          const SectionRoom& room) {
  std::vector<uint32_t> starts;
  uint32_t previous = 0;
  for (const auto& [own, configured] : sections) {
    const bool isFirst = starts.empty();
    uint32_t start;
    if (own != 0 && own >= room.visibleStart && own <= room.visibleEnd) {
      start = std::max(own, previous);
    } else if (isFirst) {
      start = room.visibleStart;
    } else if (configured > previous && configured < room.visibleEnd) {
      start = configured;
    } else {
      // Divides the remaining room evenly. Three sections without usable starts between 1000 and
      // 1900 begin at 1000, then 1000 + 900 / 3 = 1300, then 1300 + 600 / 2 = 1600.
      const auto sharers = static_cast<uint32_t>(sections.size() - starts.size() + 1);
      start = previous + (std::max(room.visibleEnd, previous) - previous) / sharers;
    }
    previous = start;
    starts.push_back(isFirst ? std::min(start, room.axisStart) : start);
  }
  return starts;
}

// The first rule that is long enough wins, so shorter limits have to come first. Rules without a
// comma or a name after it are skipped.
Text chooseScale(std::span<const Text> rules, int64_t measure, int64_t unitLength) {
  for (const Text& rule : rules) {
    const std::size_t comma = rule.find(u',');
    if (comma == Text::npos || comma + 1 == rule.size()) continue;
    if (measure <= toInt(rule) * unitLength) return rule.substr(comma + 1);
  }
  return {};
}

// Relies on TimeUnit being ordered from coarse to fine. Each step divides by the ratio of the
// units, 24 from day to hour; a width still too large in seconds is capped.
UnitWidth refineUnit(UnitWidth wanted) {
  for (const TimeUnit finer : {TimeUnit::hour, TimeUnit::minute, TimeUnit::second}) {
    if (wanted.width <= kWidthLimit || wanted.unit >= finer) continue;
    wanted = {finer, wanted.width / (secondsOfBasicUnit(wanted.unit) / secondsOfBasicUnit(finer))};
  }
  wanted.width = std::min(wanted.width, kWidthLimit);
  return wanted;
}

double widthOfTime(uint32_t seconds, UnitWidth scale) {
  return seconds / secondsOfBasicUnit(scale.unit) * scale.width;
}

}  // namespace app
