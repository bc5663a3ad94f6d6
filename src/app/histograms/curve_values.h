#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "app/base/texts/text.h"

// The arithmetic of curves. Times are the engine's seconds.
namespace app {

// The values in a text such as `1,5;2;3`. Semicolons stand between them, but a comma behind one
// that is in double quotes. A comma within a value is a decimal point.
std::vector<double> parseValues(TextView text);

// What the application has set: one value from a time on, or one for each step from there.
struct SetPoint {
  uint32_t time = 0;
  Text values;

  bool operator==(const SetPoint&) const = default;
};

// A point as the engine gets it.
struct CurveEntry {
  uint32_t time = 0;
  double value = 0;

  bool operator==(const CurveEntry&) const = default;
};

struct VisibleTime {
  uint32_t start = 0;
  uint32_t end = 0;
  bool operator==(const VisibleTime&) const = default;
};

// Between the engine's seconds and those that the clocks show.
struct LocalTimes {
  std::function<uint32_t(uint32_t)> toLocal;
  std::function<uint32_t(uint32_t)> fromLocal;
  uint32_t firstMonday = 0;
};

// Both end with entries of the value 0 at the borders of the visible time that no other entry
// reaches; the engine sorts them.
//
// Entry i has the first value of point i. A point without any leaves an entry without a time.
std::vector<CurveEntry> freeEntries(std::span<const SetPoint> points, VisibleTime visible);
// An entry for each step in the visible time, from the one that has begun where that starts, and as
// far as there are values. All steps count from midnight by what clocks show, also after these have
// changed; whole weeks begin on Mondays. A point's values begin with the step that holds its time;
// later points go over earlier ones. Of more than 1,000 points, those of which nothing is left go.
// Outside of the visible time, and where that has more than kMostSteps, each run of zeros keeps
// only its ends.
inline constexpr int64_t kMostSteps = 1'000'000;
std::vector<CurveEntry> equidistantEntries(std::vector<SetPoint>& points, VisibleTime visible,
                                           int64_t stepSeconds, const LocalTimes& clock);

struct ValueRange {
  int32_t lowest = 0;
  int32_t highest = 0;

  bool operator==(const ValueRange&) const = default;
};

// What the numeric scale shows: 0, the nominal range, and the curves with a tenth to spare above.
ValueRange rangeToShow(ValueRange curves, ValueRange nominal);

}  // namespace app
