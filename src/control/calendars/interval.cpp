/*
 * Hands out handles for single intervals and for the intervals of a calendar or profile, and
 * defines how each property of an interval is checked, read and written. Which properties an
 * interval has depends on its type, so ofType wraps an accessor and its read compares the types
 * before any value is fetched. That matters because the start and end slots are shared: a date, a
 * weekday and a time of day all lie in kStart. Profile names take another path, through
 * checkAppliedName to checkProfileName, which asks the owner of the interval.
 */
#include "gantt/interval.h"

#include "control/base/look_properties.h"
#include "control/calendars/calendar_binding.h"

namespace gantt {

using namespace detail;
using namespace std::chrono_literals;

namespace {

RyInterval& intervalOf(ElementBinding& binding) { return binding.as<RyInterval>(); }

RyCalendarAndProfileBase& ownerOf(ElementBinding& interval) {
  return *intervalOf(interval).getRyCalendarAndProfileBase();
}

// Callers see shiftDates as dates, so an interval of either type passes the check for
// StartDateTime and EndDateTime.
IntervalType publicTypeOf(ElementBinding& interval) {
  const IntervalType type = intervalOf(interval).getType();
  return type == IntervalType::shiftDates ? IntervalType::dates : type;
}

// A value that only intervals of one type have. Their calendar notices a change by itself.
template <class Kind>
struct OfType : Kind {
  IntervalType type;

  auto read(ElementBinding& interval) const {
    // The check has to precede the read, since the slot alone does not tell what it holds.
    // StartWeekday of a timeOfDay interval is refused here, where otherwise its hour would be
    // looked up as a weekday.
    checkSubType(publicTypeOf(interval) == type);
    return Kind::read(interval);
  }
};

template <class Kind>
constexpr auto ofType(IntervalType type, Kind kind) {
  return Property{OfType<Kind>{kind, type}};
}

// Other numbers are ignored.
struct CountFromOne : Number {
  int most = INT_MAX;

  // A number out of range is replaced by the stored one, so writing it changes nothing. With a
  // limit of 31, the days 0 and 32 both give back the present day, while 31 is taken.
  int prepare(Bound& interval, int count) const {
    return count >= 1 && count <= most ? count : read(interval);
  }
};

struct TimeOfDay {
  using Bound = ElementBinding;
  Slot slot;

  // Both 0 and 24 hours are allowed. An end at 0 hours means the end of the day and becomes 24
  // hours, as in read, so that both give the same value for it. A start at 0 hours stays as it is.
  std::chrono::seconds prepare(Bound&, std::chrono::seconds time) const {
    checkRange(time >= 0h && time <= 24h, u"a day has 0 to 24 hours");
    return slot == RyInterval::kEnd && time == 0h ? 24h : time;
  }
  // The slot holds hours, minutes and seconds as three separate items: "08,30,00" gives 8 * 1h +
  // 30 * 1min, which is 30600 seconds. A stored end of "00,00,00" is read as 24 hours.
  std::chrono::seconds read(Bound& interval) const {
    const auto item = [&](int index) { return interval.object().getInt(slot, index); };
    const std::chrono::seconds time = item(0) * 1h + item(1) * 1min + item(2) * 1s;
    return slot == RyInterval::kEnd && time == 0h ? 24h : time;
  }
  void write(Bound& interval, std::chrono::seconds time) const {
    interval.object().setString(slot, timeOfDayText(time));
  }
};

constexpr auto dateOfCalendar(Slot slot) { return ofType(IntervalType::dates, Date{{slot}}); }
constexpr auto monthOfYear(Slot slot) {
  return ofType(IntervalType::daysOfYear, Symbol{.at{slot}, .names = YCDefineContext::month});
}
constexpr auto dayOfMonth(Slot slot) {
  // The limit is the same for every month, as the month lies in a slot of its own that is not
  // consulted here.
  return ofType(IntervalType::daysOfYear, CountFromOne{{{slot}}, 31});
}
constexpr auto dayOfWeek(Slot slot) {
  return ofType(IntervalType::weekdays, Symbol{.at{slot}, .names = YCDefineContext::weekday});
}
constexpr auto timeOfDay(Slot slot) { return ofType(IntervalType::timeOfDay, TimeOfDay{slot}); }

// An empty name and the names for work and non-work need no profile. The name that the interval
// already has is passed without a lookup, so setting it again is not refused here. Any other name
// must belong to a profile that fits the owner.
void checkAppliedName(ElementBinding& interval, const std::string& given) {
  const Text name = fromUtf8(given);
  const bool isProfile = !name.empty() && name != RyInterval::kWork && name != RyInterval::kNonWork;
  if (isProfile && name != intervalOf(interval).getProfileName()) {
    checkProfileName(ownerOf(interval), name);
  }
}

void showIntervalLook(ElementBinding& interval, Place) {
  ownerOf(interval).getIntervalHandler().modifyGfObject(intervalOf(interval));
}

constexpr Look kIntervalLook{showIntervalLook};

class IntervalList final : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  // Only an interval made from defaults has its strings cleared. One of another origin keeps the
  // values it came with.
  void elementAdded(RyAttribute& interval, Origin origin) override {
    if (origin == Origin::defaults) interval.clearAllStrings();
  }
};

}  // namespace

// The interval must already belong to an owner, because the owner is dereferenced to get the
// handler for the binding.
YcInterval detail::intervalHandle(ActXBaseControl& control, RyInterval& interval) {
  RyCalendarAndProfileBase& owner = *interval.getRyCalendarAndProfileBase();
  return handleFor<YcInterval>(
      std::make_shared<ElementBinding>(control, interval, &owner.getIntervalHandler(), &owner));
}

YcIntervalCollection detail::intervalsOf(ElementBinding& calendarOrProfile) {
  auto& owner = calendarOrProfile.as<RyCalendarAndProfileBase>();
  return handleFor<YcIntervalCollection>(std::make_shared<IntervalList>(
      calendarOrProfile.control(), owner.getIntervalHandler(), &owner));
}

// An unknown name and an unfitting profile are refused with different exceptions. The type is the
// owner's own, not the public one, because shiftDates has a stricter rule than dates: it takes
// variable profiles only, while mayApply decides for the other types.
void detail::checkProfileName(RyCalendarAndProfileBase& owner, TextView name) {
  const RyProfile* const profile = owner.getProfileByName(name);
  if (!profile) refuseNaming<YcElementDoesNotExistException>(name);
  const IntervalType type{owner.getElementSubType()};
  checkSubType(type == IntervalType::shiftDates ? profile->getType() == ProfileType::variable
                                                : mayApply(type, profile->getType()));
}

// Each remainder is divided by the next smaller unit: 29109 seconds give 8 hours, 5 minutes and 9
// seconds, thus "08,05,09". A full day gives "24,00,00" and does not wrap to zero.
Text detail::timeOfDayText(std::chrono::seconds time) {
  checkRange(time >= 0h && time <= 24h, u"a day has 0 to 24 hours");
  const auto twoDigits = [](int64_t number) { return (number < 10 ? u"0" : u"") + toText(number); };
  return twoDigits(time / 1h) + u',' + twoDigits(time % 1h / 1min) + u',' +
         twoDigits(time % 1min / 1s);
}

GANTT_NAME(YcInterval)
GANTT_SPECIFICATION(YcInterval)
GANTT_PUT_IN_ORDER(YcInterval)

YcIntervalType YcInterval::Type() const {
  return readElement(*this, YcIntervalType{kNoSubType}, [](ElementBinding& interval) {
    return static_cast<YcIntervalType>(publicTypeOf(interval));
  });
}

// The name is open to intervals of all types. The properties from StartDateTime to Text each
// belong to one type, for instance StartMonth to daysOfYear and Duration to shift.
GANTT_PROPERTY(YcInterval, CalendarProfileName, std::string,
               Property{String{{RyInterval::kProfileName}}, checkAppliedName})

GANTT_PROPERTY(YcInterval, StartDateTime, DateTime, dateOfCalendar(RyInterval::kStart))
GANTT_PROPERTY(YcInterval, EndDateTime, DateTime, dateOfCalendar(RyInterval::kEnd))
GANTT_PROPERTY(YcInterval, StartMonth, YcMonth, monthOfYear(RyInterval::kStartMonth))
GANTT_PROPERTY(YcInterval, DayInStartMonth, int, dayOfMonth(RyInterval::kStartDay))
GANTT_PROPERTY(YcInterval, EndMonth, YcMonth, monthOfYear(RyInterval::kEndMonth))
GANTT_PROPERTY(YcInterval, DayInEndMonth, int, dayOfMonth(RyInterval::kEndDay))
GANTT_PROPERTY(YcInterval, StartWeekday, YcWeekday, dayOfWeek(RyInterval::kStart))
GANTT_PROPERTY(YcInterval, EndWeekday, YcWeekday, dayOfWeek(RyInterval::kEnd))
GANTT_PROPERTY(YcInterval, StartTime, std::chrono::seconds, timeOfDay(RyInterval::kStart))
GANTT_PROPERTY(YcInterval, EndTime, std::chrono::seconds, timeOfDay(RyInterval::kEnd))
GANTT_PROPERTY(YcInterval, Duration, int,
               ofType(IntervalType::shift, CountFromOne{{{RyInterval::kDuration}}}))
GANTT_PROPERTY(YcInterval, TimeUnit, YcTimeUnit,
               ofType(IntervalType::shift,
                      Symbol{.at{RyInterval::kDurationUnit}, .names = YCDefineContext::timeUnit}))
GANTT_PROPERTY(YcInterval, Text, std::string,
               ofType(IntervalType::shift, String{{RyInterval::kShiftText}}))

GANTT_PROPERTY(YcInterval, UseGraphicalAttributes, bool, Slots{}.yesNo(RyInterval::kUseHighlight))
GANTT_PROPERTY(YcInterval, BackgroundColor, Argb, kIntervalLook.backgroundColor())
GANTT_PROPERTY(YcInterval, Pattern, YcFillPattern, kIntervalLook.pattern())
GANTT_PROPERTY(YcInterval, PatternColor, Argb, kIntervalLook.patternColor())
GANTT_LINE(YcInterval, kIntervalLook)

GANTT_ELEMENTS(YcIntervalCollection, YcInterval, Interval)
GANTT_ADD_AND_COPY(YcIntervalCollection, YcInterval)
GANTT_ADD_BY_SPECIFICATION(YcIntervalCollection, YcInterval)
GANTT_REMOVE(YcIntervalCollection)
GANTT_UPDATE(YcIntervalCollection)

}  // namespace gantt
