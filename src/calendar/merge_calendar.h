#pragma once

#include <vector>

#include "calendar/calendar.h"

namespace calendar {

// A calendar whose time is combined from other calendars. When a member changes, this one takes
// notice at its next resetIntervals.
class GsMergeCalendar : public GsCalendar {
 public:
  enum class Mode : std::int32_t {
    lastMember = 1,   // as the last member has it
    anyMember = 2,    // work where any member works
    everyMember = 3,  // work where every member works, at 100 %
  };

  using GsCalendar::GsCalendar;

  // Null is ignored, and so is a calendar that would become a member of itself.
  void addCalendar(GsCalendar* calendar);
  void removeCalendar(GsCalendar* calendar);
  bool includes(const GsCalendar* calendar) const;  // also through its members
  Mode getMergeMode() const { return mergeMode_; }
  void setMergeMode(Mode mode);

  bool isAllWorkCalendar() const override;
  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  TimeLine generateIntervals(Seconds from, Seconds to) override;

 private:
  std::vector<Ref<GsCalendar>> members_;
  Ref<foundation::KlOrdCltn> loadedMembers_;  // until reorganize
  Mode mergeMode_ = Mode::anyMember;
};

}  // namespace calendar
