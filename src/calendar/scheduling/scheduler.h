#pragma once

#include <cstdint>

#include "calendar/scheduling/project.h"

namespace calendar {

// Computes the dates of a project: as early as the start and the links allow, and as late as the
// end does; then floats and the dates of links. Only what changed is computed anew, with the same
// results as a full run.
class GsScheduler : public KlObject {
  KL_CLASS(1503, 1503)

 public:
  enum Option : std::uint32_t {
    totalFloats = 0x1,
    freeFloats = 0x2,
    independentFloats = 0x4,   // and free ones
    freeBackwardFloats = 0x8,  // and independent and free ones
    // Nodes grow to reach a finish, or a start, that a link asks for, unless they have a maximum.
    // Then an actual date at one end does not bind the other end.
    elasticForward = 0x10,
    elasticBackward = 0x20,
    startNodesLate = 0x40,  // forward scheduling
    endNodesEarly = 0x80,   // backward scheduling
    linkDates = 0x100,
    zeroLagsByCalendar = 0x200,  // a lag of 0 still leads out of non-work time
  };
  bool hasOption(std::uint32_t anyOf) const { return (options_ & anyOf) != 0; }
  // The next run computes everything, whether or not these change anything: also what calendars
  // say anew.
  void addOptions(std::uint32_t options) { setOptions(options_ | options); }
  void removeOptions(std::uint32_t options) { setOptions(options_ & ~options); }

  enum class Mode : std::int8_t {
    automatic = 0,  // forward when the project has a start
    forward = 1,
    forwardOnly = 2,  // late dates are the early ones
    backward = 4,
    backwardOnly = 5,
  };
  Mode mode = Mode::automatic;

  // 0, or Result::noProjectStart without the start date that the mode needs, Result::noProjectEnd
  // without the end date. Errors of a cycle (Result::netHasCycle) and of the calendars pass.
  int schedule(GsProject& project);

 private:
  void setOptions(std::uint32_t options) {
    options_ = options;
    lastProject_ = nullptr;
  }

  std::uint32_t options_ = totalFloats | freeFloats;
  const GsProject* lastProject_ = nullptr;  // not held; null when the next run has to be a full one
  Mode lastMode_ = Mode::automatic;
};

}  // namespace calendar
