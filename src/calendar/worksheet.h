#pragma once

#include <cstdint>
#include <vector>

#include "calendar/scheduler.h"

namespace calendar {

// What the steps of a run hand on to each other. Activities go by their numbers in the net.
struct Worksheet {
  // With `everything`, all activities are marked, else those that changed since the last run.
  Worksheet(GsProject& project, const GsScheduler& scheduler, bool everything);

  GsProject& project;
  const GsScheduler& scheduler;
  const SortedNet& net;

  std::vector<Dates> early;
  std::vector<Dates> late;

  // What is to be computed.
  struct Marks {
    bool early;
    bool late;
    bool floats;
  };
  std::vector<Marks> marks;
};

// The dates of an activity by its own inputs and the dates of its neighbours: as early as they
// allow, but not before a date, or as late as they allow, but not after one.
Dates computeEarlyDates(const Worksheet& sheet, std::uint32_t number, Seconds earliestStart);
Dates computeLateDates(const Worksheet& sheet, std::uint32_t number, Seconds latestEnd);

// How far the activities can move between their neighbours, as far as the scheduler has the options
// for it.
void computeFloats(const Worksheet& sheet);
void clearFloats(const Worksheet& sheet);

// Where the links are, and how far they can move. Of several links from one activity to another
// only the first one gets dates.
void computeLinkDates(const Worksheet& sheet);

}  // namespace calendar
