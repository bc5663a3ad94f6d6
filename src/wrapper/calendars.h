#pragma once

#include <optional>

#include "vocabulary/calendar.h"
#include "wrapper/core/client.h"

namespace wrapper {

// A moment, or a time that recurs. Moments also serve to turn texts into seconds and back.
class GfTime : public Typed<GfObject, TimeAttr> {
 public:
  using Parent = GfProject;
  GfTime(const GfProject& project, TimeKind kind);
  GfTime(GfClient& client, Handle handle);
};

using GfUniqueTime = OfKind<GfTime, TimeKind::moment>;
using GfRecurrentTime = OfKind<GfTime, TimeKind::recurrent>;

class GfInterval : public Typed<GfObject, IntervalAttr> {
 public:
  explicit GfInterval(GfProject& project);
  GfInterval(GfClient& client, Handle handle);
};

// Work time, made of profiles and single intervals.
class GfCalendarAndProfileBase : public Typed<GfObject, WorkTimeAttr> {
 public:
  // `when` is an interval or a recurrent time; without it the profile applies everywhere.
  int addProfile(const GfObject* when, const GfProfile& profile,
                 ProfileInsertion insertion = ProfileInsertion::atOnce);
  int removeProfile(const GfObject* when, const GfProfile& profile);

 protected:
  using Typed::Typed;
};

class GfProfile : public Typed<GfCalendarAndProfileBase, ProfileAttr> {
 public:
  using Parent = GfProject;
  GfProfile(GfProject& project, ProfileKind kind);
  GfProfile(GfClient& client, Handle handle);
};

using GfIntervalProfile = OfKind<GfProfile, ProfileKind::plain>;
using GfYearProfile = OfKind<GfProfile, ProfileKind::year>;
using GfWeekProfile = OfKind<GfProfile, ProfileKind::week>;
using GfDayProfile = OfKind<GfProfile, ProfileKind::day>;
using GfVariableProfile = OfKind<GfProfile, ProfileKind::variable>;

// Counts days, hours and minutes by their lengths of work, also when it is made for a handle.
class GfCalendar : public Typed<GfCalendarAndProfileBase, CalendarAttr> {
 public:
  explicit GfCalendar(GfProject& project, CalendarKind kind = CalendarKind::plain);
  GfCalendar(GfClient& client, Handle handle);

  // Moves the time, by `amount` units where the calculation takes any; Calculation::isWorkTime only
  // answers. Nothing when it fails.
  std::optional<int32_t> calcWithTime(Calculation calculation, GfTime& time,
                                      TimeUnit unit = TimeUnit::second, int32_t amount = 0) const;
  // The work in an interval.
  std::optional<int32_t> calcWithInterval(const GfInterval& interval, TimeUnit unit) const;

 private:
  std::optional<int32_t> calculate(Calculation calculation, const GfObject& operand, TimeUnit unit,
                                   int32_t value) const;
};

}  // namespace wrapper
