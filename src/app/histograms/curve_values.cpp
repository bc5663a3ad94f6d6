/*
 * Turns the value texts set by the application into curve entries, and works out the range of the
 * numeric scale. For equidistant curves, EqualSteps converts between times and step numbers,
 * valuesAtSteps settles which point owns each step, and equidistantEntries fills the gaps with
 * zeros. Both kinds of curve finish in addBorders, which appends behind the other entries, so the
 * result need not be in order of time.
 */
#include "app/histograms/curve_values.h"

#include <algorithm>
#include <map>

#include "app/base/texts/amount_text.h"

namespace app {
namespace {

constexpr int64_t kSecondsOfHour = 3600;
constexpr int64_t kSecondsOfWeek = 7 * 24 * kSecondsOfHour;

double toCurveValue(TextView text) { return leadingAmount(text).value_or(0); }

// Takes the first value from a text.
TextView takeValue(TextView& text) {
  // A quote that is never closed counts as plain text, so that value ends at the next semicolon.
  // From 1,5;2 this takes 1,5 and leaves 2. Without a separator the rest becomes empty, which ends
  // the loop in parseValues.
  const std::size_t closing = text.starts_with(u'"') ? text.find(u'"', 1) : TextView::npos;
  const bool isQuoted = closing != TextView::npos;
  const std::size_t separator = isQuoted ? text.find(u',', closing) : text.find(u';');
  const TextView value = isQuoted ? text.substr(1, closing - 1) : text.substr(0, separator);
  text = separator == TextView::npos ? TextView() : text.substr(separator + 1);
  return value;
}

void addBorders(std::vector<CurveEntry>& entries, VisibleTime visible) {
  // Time 0 marks the entry of a point without values, which must not pass for one at the start.
  const auto reachesStart = [&](const CurveEntry& e) { return e.time && e.time <= visible.start; };
  const auto reachesEnd = [&](const CurveEntry& e) { return e.time >= visible.end; };
  // Determined before the start is appended, as that entry would itself count here if the visible
  // time were empty.
  const bool hasEnd = std::ranges::any_of(entries, reachesEnd);
  if (std::ranges::none_of(entries, reachesStart)) entries.push_back({visible.start});
  if (!hasEnd) entries.push_back({visible.end});
}

// The times of an equidistant curve, numbered from 0. Those that don't fill an hour evenly go by
// the clock; the others would lose an hour when it changes.
class EqualSteps {
 public:
  EqualSteps(VisibleTime visible, int64_t length, const LocalTimes& clock)
      : clock_(clock), length_(length), byClock_(kSecondsOfHour % length != 0) {
    const uint32_t start = clock.toLocal(visible.start);
    const int64_t origin = length % kSecondsOfWeek == 0 ? clock.firstMonday : 0;
    first_ = start - (start - origin) % length;
    if (!byClock_) first_ = clock.fromLocal(static_cast<uint32_t>(first_));
    // indexOf reads first_, so this has to follow its conversion above.
    count_ = std::max<int64_t>(0, indexOf(visible.end) + 1);
  }

  int64_t count() const { return count_; }

  uint32_t timeOf(int64_t index) const {
    const auto time = static_cast<uint32_t>(first_ + index * length_);
    return byClock_ ? clock_.fromLocal(time) : time;
  }

  int64_t indexOf(uint32_t time) const {
    const int64_t distance = (byClock_ ? clock_.toLocal(time) : time) - first_;
    // Division rounds towards zero, so times before the first step need a correction: with steps
    // of 900 seconds, a distance of -1 gives 0 - 1 = -1, while -900 gives -1 without it.
    return distance / length_ - (distance % length_ < 0 ? 1 : 0);
  }

 private:
  const LocalTimes& clock_;
  const int64_t length_;
  const bool byClock_;  // then first_ is local
  int64_t first_ = 0;
  int64_t count_ = 0;
};

using StepValues = std::map<int64_t, double>;

// Those of each point that no later one has written. Of a few points none goes: the curve may still
// get shorter steps.
StepValues valuesAtSteps(std::vector<SetPoint>& points, const EqualSteps& steps) {
  constexpr std::size_t kFewPoints = 1000;
  const bool keepsAll = points.size() <= kFewPoints;
  StepValues values;
  auto kept = points.end();
  for (auto point = points.end(); point != points.begin();) {
    --point;
    const std::size_t countBefore = values.size();
    int64_t index = steps.indexOf(point->time);
    auto place = values.lower_bound(index);
    for (const double value : parseValues(point->values)) {
      place = std::next(values.try_emplace(place, index++, value));
    }
    // Packs the remaining points at the end of the vector in their old order; the erase below
    // drops the places in front.
    if ((keepsAll || values.size() > countBefore) && --kept != point) *kept = std::move(*point);
  }
  points.erase(points.begin(), kept);
  // Zeros stay until here so that a later 0 can hide an earlier value. With 1;2;3 from step 0 and
  // a later 0 at step 1, the 2 is not stored, and step 1 is filled like any other gap.
  std::erase_if(values, [](const auto& step) { return step.second == 0; });
  return values;
}

}  // namespace

std::vector<double> parseValues(TextView text) {
  std::vector<double> values;
  while (!text.empty()) values.push_back(toCurveValue(takeValue(text)));
  return values;
}

std::vector<CurveEntry> freeEntries(std::span<const SetPoint> points, VisibleTime visible) {
  std::vector<CurveEntry> entries;
  for (const SetPoint& point : points) {
    TextView values = point.values;
    entries.push_back(values.empty() ? CurveEntry{}
                                     : CurveEntry{point.time, toCurveValue(takeValue(values))});
  }
  addBorders(entries, visible);
  return entries;
}

std::vector<CurveEntry> equidistantEntries(std::vector<SetPoint>& points, VisibleTime visible,
                                           int64_t stepSeconds, const LocalTimes& clock) {
  const EqualSteps steps(visible, std::max<int64_t>(stepSeconds, 1), clock);
  const StepValues values = valuesAtSteps(points, steps);
  std::vector<CurveEntry> entries;
  int64_t next = values.empty() ? 0 : std::min<int64_t>(0, values.begin()->first);
  const auto addZerosBefore = [&](int64_t end) {
    for (const int64_t first = next; next < end; ++next) {
      const bool isVisible = next >= 0 && next < steps.count();
      // After the first zero of a run, next jumps to its last. With 10 visible steps, a run from
      // -5 up to 4 writes -5 and -1, then 0 to 3 one by one.
      if (next > first && (!isVisible || steps.count() > kMostSteps))
        next = (next < 0 ? std::min<int64_t>(end, 0) : end) - 1;
      entries.push_back({steps.timeOf(next)});
    }
  };
  for (const auto& [index, value] : values) {
    addZerosBefore(index);
    entries.push_back({steps.timeOf(next++), value});
  }
  // The next + 1 puts a zero behind the last value even where the values run past the visible
  // steps.
  addZerosBefore(std::max(steps.count(), next + 1));
  addBorders(entries, visible);
  return entries;
}

ValueRange rangeToShow(ValueRange curves, ValueRange nominal) {
  const int64_t top = std::max(0, curves.highest);
  // The room is at least 1: 5 becomes 6, and 50 becomes 55. The sum needs 64 bits, as it can
  // exceed int32_t before it is capped.
  const int64_t withRoom = std::min<int64_t>(top + std::max<int64_t>(1, top / 10), INT32_MAX);
  return {std::min({0, curves.lowest, nominal.lowest}),
          std::max(static_cast<int32_t>(withRoom), nominal.highest)};
}

}  // namespace app
