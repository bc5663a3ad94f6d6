#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "canvas/canvas.h"
#include "engine/core/geometry.h"
#include "foundation/time/local_clock.h"
#include "vocabulary/ribbon.h"

namespace engine {

// Both ends belong to it.
struct TimeRange {
  Seconds from = 0;
  Seconds to = 0;

  bool isEmpty() const { return from >= to; }
};

constexpr TimeRange intersect(TimeRange a, TimeRange b) {
  return {std::max(a.from, b.from), std::min(a.to, b.to)};
}

// Of a week and shorter units.
Seconds secondsOf(TimeUnit unit);

inline bool isObserved(DaylightSaving wish, const LocalClock& clock) {
  return wish == DaylightSaving::byClient ? clock.daylightSaving : wish == DaylightSaving::observed;
}

// Tells the debug output that an operation met a kind of ribbon or unit that it doesn't know.
void traceUnknownKind(std::string_view operation);

// Where the ticks of a ribbon or the lines of a grid fall.
struct TickRule {
  TimeUnit unit = TimeUnit::day;
  int32_t major = 1;      // units from one major tick to the next; at least 1, like the next two
  int32_t minor = 1;      // the same as `major`: no minor ticks
  int32_t labelStep = 1;  // major ticks from one text to the next

  // The rhythm begins with the unit that holds the start, unless the section before has shown some
  // of that unit: then with the next one. Multiples of 7 days begin with a week; hours, minutes and
  // seconds that divide the larger unit keep to the clock, and so do their texts. A rhythm of hours
  // goes on by the clock after that has changed.
  Seconds start = 0;
  Seconds precedingEnd = 0;

  Seconds reference = 0;                 // 0: none. Numbers count from it, and so do major months
  bool shortUnitsFromReference = false;  // days, whole weeks and less begin at its time of day
  bool longUnitsFromReference = false;   // years, quarters and months begin with its month or day
  Numbering numbering = Numbering::none;
};

// Of a year, a quarter or a month.
constexpr int monthsOf(TimeUnit unit) {
  return unit == TimeUnit::year ? 12 : unit == TimeUnit::quarter ? 3 : 1;
}
// Where each of these has no room, several share a tick with a text: a quarter, half a year, and so
// on up to a century. The rule gets the first such step that `hasRoom`, and begins with a year that
// the step divides. Answers its months, or nothing when even the last one has no room.
std::optional<int> spreadMonths(TickRule& rule, const LocalClock& clock,
                                const std::function<bool(int months)>& hasRoom);

struct Tick {
  enum Rank { minor, medium, labelled };  // medium: a major tick that has no room for a text

  Seconds time;
  Seconds unitEnd;  // the first second of the next unit
  int32_t number;
  Rank rank;
};

// The seconds between two lines that can be told apart on the canvas. `scale` is that of the
// section. They are more where the drawn range would have endless lines, as in a file of a very
// long plan.
double getFinestStep(const canvas::KlCanvas& canvas, double scale, TimeRange drawn);

// How many of the finest distances lie between lines at least: closer together they would only be a
// shade.
inline int leastDistance(const canvas::KlCanvas& canvas) {
  return canvas.isPrinterCanvas() ? 12 : 4;  // a millimetre, or in pixels
}

// Walks the ticks of a rule. What a tick is does not depend on where the walk began, and to begin
// costs the same at every time. There are no ticks outside of the time that 32 bits hold.
class YcTimeIterator {
 public:
  YcTimeIterator(const LocalClock& clock, const TickRule& rule);

  // Goes on with the unit that holds the time, unless it is further already.
  void skipTo(Seconds time);
  std::optional<Tick> next();

  // The labelled ticks around a time; the first one may lie at the time itself.
  std::optional<Tick> labelBefore(Seconds time) const;
  std::optional<Tick> labelAfter(Seconds time) const;

 private:
  // Units have numbers, which count from the one at `origin_`. Their times may leave the 32 bits.
  int64_t timeOf(int64_t unit) const;
  int64_t unitAt(Seconds time) const;
  int64_t momentOn(int64_t day) const;
  int64_t cutWeekAt(DayNumber day) const;
  int64_t dayOfCutWeek(int64_t unit) const;

  void beginAtReference();
  void beginAtDate();
  void beginAtTimeOfDay();
  int64_t findLabelledUnit() const;
  int64_t findNumberBase() const;

  // The place of a unit in the rhythm, counted from a labelled tick.
  int64_t beatOf(int64_t unit) const;
  // Whether it is the first one after so many beats.
  bool beginsBar(int64_t unit, int64_t beats) const;
  int64_t unitsAhead(int64_t time) const;  // of the clocks
  std::optional<Tick::Rank> rankOf(int64_t unit) const;
  Tick tickOf(int64_t unit, Tick::Rank rank) const;
  // How many units can be passed on the way to a tick that is so many beats away, behind the unit
  // or before it.
  int64_t stride(int64_t unit, int64_t beats) const;
  int64_t beatsPerLabel() const { return int64_t{rule_.major} * rule_.labelStep; }
  bool followsClockChanges() const;
  bool marksNewYear() const;

  const LocalClock& clock_;
  const TickRule rule_;
  enum class Counting { months, cutWeeks, days, seconds } counting_;
  int64_t length_;  // of a unit, in what is counted
  bool fromReference_;

  int64_t origin_ = 0;  // a day number, or seconds
  Seconds timeOfDay_ = 0;
  int64_t firstUnit_ = 0;
  int64_t lastUnit_ = 0;
  int64_t labelledUnit_ = 0;
  int64_t numberBase_ = 0;
  int64_t unit_ = 0;  // the next one to be looked at
};

}  // namespace engine
