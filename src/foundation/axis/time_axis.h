#pragma once

#include <optional>

#include "foundation/axis/axis.h"
#include "foundation/axis/time_section.h"

namespace foundation {

// Turns times into world coordinates and back, for everything in a chart that stands at a time.
//
// A time on the border of two sections belongs to the earlier one. Times before the axis are for
// the caller to clamp. A time behind its end is Result::timeOffAxis, as is a coordinate behind it,
// and a coordinate that doesn't fit into 32 bits Result::coordinateOverflow; with
// `Outside::tolerated` they aren't: the answer is then the end of the axis, 0 (no time), or −1.
class KlTimeAxis : public KlAxis {
  KL_CLASS(2200)

 public:
  explicit KlTimeAxis(KlSystem* system = nullptr);

  // 0 until set. The first section moves with the start, the last one with the end.
  Seconds getStartTime() const { return static_cast<Seconds>(start_); }
  Seconds getEndTime() const { return static_cast<Seconds>(end_); }
  void setStartTime(Seconds time) { setStart(time); }
  void setEndTime(Seconds time) { setEnd(time); }

  enum class Outside { fails, tolerated };
  double timeToTWorld(Seconds time, Outside outside = Outside::fails) const;
  std::int32_t timeToWorld(Seconds time, Outside outside = Outside::fails) const;
  // In a folded section several times share a coordinate: `periodIndex` tells which one is meant.
  Seconds tWorldToTime(std::int32_t world, int periodIndex = 0,
                       Outside outside = Outside::fails) const;
  int getPeriodIndex(Seconds time) const;

  // The first section that holds a time; null outside.
  KlTimeSection* getSection(Seconds time) const;
  bool isFoldedAt(Seconds time) const;
  // The most periods that lie on top of each other in the sections between two times.
  int getMaxPeriodsPerRange(Seconds from, Seconds to) const;

  // See KlTimeSection.
  Seconds getEndOfPeriod(Seconds time) const;
  Seconds getStartOfRange(Seconds time) const;
  Seconds getEndOfRange(Seconds time) const;
  WorldRange getPeriodWorldRange(Seconds time) const;
  bool isInNonWorkPeriod(Seconds time) const;
  // Also over the ends of sections; nothing when there is no work up to the end of the axis.
  std::optional<Seconds> skipNonWorkForward(Seconds time) const;

  // Hidden time takes no room: all of it has one place, with the first shown time behind it. Of the
  // dates at a time's place, these are the first and the last one. They may lie outside of the
  // axis, where nothing is hidden, as may those that seconds are counted between.
  Seconds firstAtPlaceOf(Seconds time) const;
  Seconds lastAtPlaceOf(Seconds time) const;
  std::int64_t shownBetween(Seconds from, Seconds to) const;  // negative when `to` is earlier

  void fields(Fields& fields) override;

 protected:
  bool allows(const KlSection& section, double worldEnd) const override;

 private:
  static const Kind kind;
  // The first section that doesn't end before a time; null behind the axis.
  const KlTimeSection* sectionFor(Seconds time) const;
  const KlTimeSection& needSectionFor(Seconds time, const char* operation) const;
};

}  // namespace foundation
