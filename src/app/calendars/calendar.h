#pragma once

#include <cstdint>
#include <memory>

#include "app/calendars/interval.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {
enum class Calculation;
}

namespace app {

class EngineCalendar;
class RyCalendar;
class RyCalendarHandler;
class RyBarChart;
class RyProfile;

// What is made of intervals.
class RyCalendarAndProfileBase : public RyAttribute {
 public:
  RyIntervalHandler& getIntervalHandler() { return intervals_; }
  const RyIntervalHandler& getIntervalHandler() const { return intervals_; }

  // The info text is the start, with the end behind a comma. False without a profile name.
  bool addInterval(TextView profileName, TextView start, TextView end = {});
  // Empties its slots and lists.
  virtual void clearValues();

  // Null for a profile that is in no calendar.
  virtual RyCalendar* getOwnerCalendar() = 0;
  // That calendar's own profile, else the global one; null when neither has the name.
  RyProfile* getProfileByName(TextView name);

  // The work time of its calendar is out of date. Intervals and lists report this themselves.
  void noteDefinitionChange();
  void setElementSubType(int subType) override;  // that of its intervals too

 protected:
  RyCalendarAndProfileBase(const KeyTable& keys, int subType);
  RyCalendarAndProfileBase(const RyCalendarAndProfileBase& other);

 private:
  RyIntervalHandler intervals_;
};

// A pattern that recurs: a day, a week, a year, or shifts one after the other. Year and week
// profiles can give their days a day profile; shifts can be day and week profiles.
class RyProfile : public RyCalendarAndProfileBase {
 public:
  RyProfile();
  RyProfile(const RyProfile& other) : RyCalendarAndProfileBase(other) {}

  ProfileType getType() const { return ProfileType{getElementSubType()}; }
  RyCalendar* getOwnerCalendar() override { return calendar_; }
  // A day of work from 8 to 16, a week from Monday to Friday, two shifts, or an empty year.
  void setDefaults(int subType = kNoSubType) override;
  void setName(TextView name) override;
  bool addShift(TextView profileName, int duration, TimeUnit unit, TextView text);

 private:
  friend class RyProfileHandler;

  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void addFreshInterval(TextView profileName = {}, TextView info = {});

  RyCalendar* calendar_ = nullptr;
};

class RyProfileHandler : public ElementHandler<RyProfile> {
 public:
  explicit RyProfileHandler(RyCalendar& owner);
  RyProfileHandler(RyCalendar& owner, const RyProfileHandler& other);

  void applyToChart(RyBarChart& chart) override;

 private:
  void elementAdded(RyAttribute& element) override;
  void elementLeaves(RyAttribute& element) override;

  RyCalendar& owner_;
};

// Says what is work time: all time, unless an interval says otherwise. With a merge calendar, only
// what is work time in both.
//
// Its queries see every change of a slot, an interval or a profile at once. Those who hold its
// engine calendar see it after the next query, reapplyToGf or applyPendingIntervals of the handler.
class RyCalendar : public RyCalendarAndProfileBase {
 public:
  enum : Slot { kSecondsPerDay = 0, kMergeCalendarName = 1 };

  RyCalendar();
  RyCalendar(const RyCalendar& other);
  ~RyCalendar() override;

  CalendarType getType() const { return CalendarType{getElementSubType()}; }
  RyProfileHandler& getProfileHandler() { return profiles_; }
  const RyProfileHandler& getProfileHandler() const { return profiles_; }
  RyCalendarHandler* getHandler() const { return handler_; }  // null for a copy
  RyCalendar* getOwnerCalendar() override { return this; }

  // Work from Monday to Friday, or two shifts.
  void setDefaults(int subType = kNoSubType) override;
  void clearValues() override;
  void setName(TextView name) override;
  // Behind the shifts of its first profile, which is made if need be.
  bool addShift(TextView profileName, int duration, TimeUnit unit, TextView text);
  // A profile is named with its calendar as the owner.
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;

  // Made when it is first asked for, and up to date. Null for a copy.
  GfCalendar* getGfCalendar() const;
  GfObject* getGfObject() const override;  // null until then
  // Brings the engine up to date now, and has the chart repainted.
  void reapplyToGf();

  // Gives the intervals that have a look of their own their highlights in the chart. Costs nothing
  // when nothing has changed since the last time.
  void registerIntervalHighlights(RyBarChart& chart);
  void releaseGfObjects() override;  // those highlights
  // The one, also of a profile, that an interval of the engine has come from. Only those with a
  // text or a look of their own can be told apart; null for others.
  RyInterval* findInterval(const GfInterval& interval) const;

  // Times are the engine's seconds. What the calendar can't answer is 0.
  bool isWorktime(uint32_t time) const;
  // Back for a negative one. Where there is not enough work time the user is told.
  uint32_t addDuration(uint32_t time, int duration, TimeUnit unit) const;
  int calcDuration(uint32_t start, uint32_t end, TimeUnit unit) const;  // backwards too
  uint32_t getNextIntervalBorder(uint32_t time) const;
  uint32_t getPreviousIntervalBorder(uint32_t time) const;
  // The same time where all that follows, or precedes, is work time.
  uint32_t getStartOfNextWorktime(uint32_t time) const;
  uint32_t getEndOfPreviousWorktime(uint32_t time) const;
  Text textForMissingWorktime() const;  // for users

 private:
  friend class RyCalendarHandler;

  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void slotChanged(Slot) override { noteDefinitionChange(); }
  uint32_t moveTime(uint32_t time, Calculation calculation, TimeUnit unit = TimeUnit::second,
                    int amount = 0) const;
  uint32_t moveToWorktime(uint32_t time, Calculation calculation) const;

  RyCalendarHandler* handler_ = nullptr;
  uint64_t changedAt_ = 0;  // a revision of the handler
  RyProfileHandler profiles_;
  std::unique_ptr<EngineCalendar> engine_;
};

// Holds the profiles that every calendar may use, in the sections "Profile_1" and so on.
class RyGlobalCalendar : public RyCalendar {
 public:
  static constexpr TextView kName = u"<GLOBAL>";
  RyGlobalCalendar();
};

}  // namespace app
