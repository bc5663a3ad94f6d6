/*
 * Implements calendars, their profiles and the questions about work time. Work intervals and these
 * questions need a plain calendar, while shifts and validity intervals need one of shifts; a
 * helper checks the type and refuses the wrong one. Dates are turned into seconds on the way in
 * and back into dates on the way out, with 0 standing for no date. Calendars and profiles are
 * reached through lists derived from ElementList, which add the active calendar and the choice of
 * a profile type. The methods that fill a calendar leave it to Update to tell the handler.
 */
#include "gantt/calendar.h"

#include "app/calendars/calendar_handler.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/tools.h"
#include "control/base/property.h"
#include "control/calendars/calendar_binding.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

RyCalendarHandler& calendarsOf(Binding& binding) { return binding.project().getCalendarHandler(); }

// The type is tested before the calendar is given out, so a caller can use the result without
// looking at the type again.
RyCalendar& calendarOfType(ElementBinding& calendar, CalendarType type) {
  checkSubType(calendar.as<RyCalendar>().getType() == type);
  return calendar.as<RyCalendar>();
}

// Some callers want only the check and drop the result.
RyCalendar& normal(ElementBinding& calendar) {
  return calendarOfType(calendar, CalendarType::plain);
}

// Types

struct CalendarOrProfileType {
  using Bound = ElementBinding;
  static constexpr int kNeutral = kNoSubType;
  // Says which types the object may take: isCalendarType for a calendar, fitsItsCalendar for a
  // profile.
  bool (*allows)(Bound&, int type);

  int prepare(Bound& element, int type) const {
    const RyAttribute& object = element.object();
    const auto refuseIf = [&](bool isInUse) {
      if (!isInUse) return;
      refuseElement<YcElementTypeCannotBeChangedException>(
          element.control(), object.getElementType(), object.getName());
    };
    // The present type is accepted before any other test, so setting it again isn't refused even
    // for an object that is in use.
    if (type == read(element)) return type;
    // The order of the three tests decides which refusal a caller sees. An object with a graphic
    // object is refused as unchangeable even if the new type is wrong too. A wrong type comes
    // next, and being used elsewhere last.
    refuseIf(object.getGfObject() != nullptr);
    checkSubType(allows(element, type));
    refuseIf(element.isUsed());
    return type;
  }
  int read(Bound& element) const { return element.object().getElementSubType(); }
  void write(Bound& element, int type) const {
    // The values are cleared while the object still has its old type, since they were entered for
    // that one. A change of type therefore costs the object its contents.
    element.as<RyCalendarAndProfileBase>().clearValues();
    element.object().setElementSubType(type);
  }
};

bool isCalendarType(ElementBinding&, int type) {
  // The braces convert the number without checking it, so a number that names no type simply
  // matches neither and gives false.
  return CalendarType{type} == CalendarType::plain || CalendarType{type} == CalendarType::shifts;
}

bool isProfileType(ProfileType type) {
  // Relies on the profile types lying side by side from year to variable. A type added outside
  // these two would be refused.
  return type >= ProfileType::year && type <= ProfileType::variable;
}

// The calendar that owns the profile decides. In a calendar of shifts only ProfileType::variable
// fits, so a change to day is refused there, while a profile of a plain calendar may take any
// profile type.
bool fitsItsCalendar(ElementBinding& profile, int type) {
  const bool ofShifts =
      profile.as<RyProfile>().getOwnerCalendar()->getType() == CalendarType::shifts;
  return ofShifts ? ProfileType{type} == ProfileType::variable : isProfileType(ProfileType{type});
}

struct WorkdayLength : Number {
  // normal is called for its check alone, and the comma drops its result. Even reading the length
  // is thus refused for a calendar of shifts.
  int read(Bound& calendar) const { return normal(calendar), Number::read(calendar); }
};

// Intervals

Text dateTextOf(ActXBaseControl& control, DateTime date) {
  const uint32_t seconds = toSeconds(control, date);
  // 0 means no date and gives an empty text, not the text of the first moment that can be counted.
  return seconds == 0 ? Text() : RyTool::dateULongToString(control.holder().getGfClient(), seconds);
}

void addDates(ElementBinding& calendar, TextView applied, DateTime start, DateTime end) {
  calendar.as<RyCalendar>().addInterval(applied, dateTextOf(calendar.control(), start),
                                        dateTextOf(calendar.control(), end));
}

void addWorkOrNone(const YcCalendar& handle, TextView applied, DateTime start, DateTime end) {
  call(handle, [&](ElementBinding& calendar) {
    // Stands before the test of the dates, so that a calendar of the wrong type is refused even if
    // a date is missing.
    normal(calendar);
    // With either date missing, nothing is added and nobody is told.
    if (start == kNoDate || end == kNoDate) return;
    addDates(calendar, applied, start, end);
    // The interval has been added by now in any case; the message only explains why it shows no
    // effect. For the whole of a Monday the end is Tuesday at 0:00. Monday at 0:00 as both start
    // and end brings the message.
    if (end > start) return;
    KlBAMessenger::showError(
        u"An interval that doesn't end after its start has no effect. That of a single day ends as "
        u"the next one begins.");
  });
}

void addProfile(const YcCalendar& handle, const Handle& profile, DateTime start, DateTime end) {
  // An interval refers to its profile by name, so the name is all that is needed from the handle.
  const Text name = fromUtf8(getElementName(profile));
  // Checked in a call of its own, ahead of the dates: an unsuitable profile is refused even when
  // addWorkOrNone would return early for a missing date.
  call(handle, [&](ElementBinding& calendar) { checkProfileName(normal(calendar), name); });
  addWorkOrNone(handle, name, start, end);
}

void addTimes(const YcWorkday& handle, TextView applied, std::chrono::seconds start,
              std::chrono::seconds end) {
  call(handle, [&](ElementBinding& day) {
    // Times of day fit day profiles only. Week profiles take weekdays and calendars take dates,
    // though all three reach addInterval as texts.
    checkSubType(day.as<RyProfile>().getType() == ProfileType::day);
    day.as<RyProfile>().addInterval(applied, timeOfDayText(start), timeOfDayText(end));
  });
}

// Queries

template <class Move>
DateTime movedDate(const YcCalendar& handle, DateTime date, const Move& move) {
  return call(handle, [&](ElementBinding& calendar) {
    ActXBaseControl& control = calendar.control();
    // std::invoke accepts a lambda as well as a pointer to a member function, which is how the
    // queries for interval borders pass theirs. move works in seconds throughout.
    return toDateTime(control, std::invoke(move, normal(calendar), toSeconds(control, date)));
  });
}

// Nothing is no answer to the question, so the user is told why.
template <uint32_t (RyCalendar::*kFind)(uint32_t) const>
DateTime workBorder(const YcCalendar& handle, DateTime date) {
  return movedDate(handle, date, [](const RyCalendar& calendar, uint32_t time) {
    const uint32_t found = (calendar.*kFind)(time);
    // A time of 0 was no date to begin with, so an answer of 0 to it needs no explanation. The
    // message is for a real date without any work time to be found. The 0 is returned in both
    // cases.
    if (found == 0 && time != 0) KlBAMessenger::showError(calendar.textForMissingWorktime());
    return found;
  });
}

// Lists

class CalendarList final : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  // The cast holds because this list is made in YcGantt::CalendarCollection only, with the
  // calendar handler as its object.
  RyCalendarHandler& calendars() const { return static_cast<RyCalendarHandler&>(object()); }

  Text activeName() const override { return calendars().getCurrCalendarName(); }
  void activate(RyAttribute& calendar) override {
    // The handler is told the current calendar by name, which is why SetName has to set it again
    // after a rename.
    calendars().setCurrCalendar(calendar.getName());
    update();
  }
  void elementAdded(RyAttribute& calendar, Origin origin) override {
    // Only a calendar made from the defaults is emptied. One of any other origin keeps the
    // contents that it came with.
    if (origin == Origin::defaults) static_cast<RyCalendar&>(calendar).clearValues();
  }
};

// The profiles of one calendar, or of the global one. The list remembers a type for new profiles
// besides the selection that it walks through.
class ProfileList final : public ElementList {
 public:
  ProfileList(ActXBaseControl& control, RyCalendar& calendar)
      : ElementList(control, calendar.getProfileHandler(), &calendar) {}

  int selectType(ProfileType type) {
    // The selection and the type for new profiles can differ. A number that is no profile type
    // goes on to select as it is, but profiles added afterwards are days.
    newType_ = isProfileType(type) ? type : ProfileType::day;
    return select(static_cast<int>(type));
  }
  Element ofItsTypeByName(TextView name) const {
    const Element profile = byName(name);
    // The name is looked up first and the type compared after that. A week profile called
    // "Standard" is therefore not handed out as a work day of that name.
    return profile && profile->as<RyProfile>().getType() == newType_ ? profile : nullptr;
  }

 private:
  // Lets a profile that is added through this list take the type chosen last.
  int defaultSubType() const override { return static_cast<int>(newType_); }
  void elementAdded(RyAttribute& profile, Origin origin) override {
    if (origin == Origin::defaults) static_cast<RyProfile&>(profile).clearValues();
  }

  // Holds a valid profile type at any time, since selectType puts day in place of anything else.
  ProfileType newType_ = ProfileType::day;
};

template <class Collection>
Collection profilesOfType(const YcCalendar& handle, ProfileType type) {
  return handleFor<Collection>(call(handle, [&](ElementBinding& calendar) {
    // Each call makes a list of its own, so choosing weeks in one collection doesn't disturb
    // another that shows days. A calendar of shifts is refused here by normal, although
    // CalendarProfileCollection accepts it.
    const auto profiles = std::make_shared<ProfileList>(calendar.control(), normal(calendar));
    profiles->selectType(type);
    return profiles;
  }));
}

}  // namespace

// Profiles

GANTT_NAME(YcCalendarProfile)
GANTT_SPECIFICATION(YcCalendarProfile)
GANTT_PUT_IN_ORDER(YcCalendarProfile)
GANTT_PROPERTY(YcCalendarProfile, Type, YcCalendarProfileType,
               Property{CalendarOrProfileType{fitsItsCalendar}})

YcIntervalCollection YcCalendarProfile::IntervalCollection() const {
  return call(*this, [](ElementBinding& profile) { return intervalsOf(profile); });
}

GANTT_ELEMENTS(YcCalendarProfileCollection, YcCalendarProfile, CalendarProfile)
GANTT_ADD_AND_COPY(YcCalendarProfileCollection, YcCalendarProfile)
GANTT_ADD_BY_SPECIFICATION(YcCalendarProfileCollection, YcCalendarProfile)
GANTT_REMOVE(YcCalendarProfileCollection)
GANTT_UPDATE(YcCalendarProfileCollection)
GANTT_ADMIN(YcCalendarProfileCollection)

int YcCalendarProfileCollection::SelectCalendarProfiles(YcCalendarProfileType type) const {
  // The cast needs no check, as selectType copes with numbers that are no profile type.
  return call(*this,
              [&](ProfileList& list) { return list.selectType(static_cast<ProfileType>(type)); });
}

// Work days and work weeks

#define GANTT_PROFILES_OF_ONE_TYPE(Noun)                                                       \
  GANTT_NAME(Yc##Noun)                                                                         \
  GANTT_WALK(Yc##Noun##Collection, ElementList, Yc##Noun, Noun)                                \
  int Yc##Noun##Collection::Count() const {                                                    \
    return call(*this, [](ElementList& list) { return list.count(); });                        \
  }                                                                                            \
  Yc##Noun Yc##Noun##Collection::Create##Noun(const std::string& name) const {                 \
    return handleFor<Yc##Noun>(                                                                \
        call(*this, [&](ElementList& list) { return list.add(fromUtf8(name)); }));             \
  }                                                                                            \
  Yc##Noun Yc##Noun##Collection::Noun##ByName(const std::string& name) const {                 \
    return handleFor<Yc##Noun>(                                                                \
        call(*this, [&](ProfileList& list) { return list.ofItsTypeByName(fromUtf8(name)); })); \
  }

// Work days and work weeks are both profiles and differ in their type alone. profilesOfType
// selects the type before it hands out the collection, so counting, creating and finding by name
// keep to that type without naming it here.
GANTT_PROFILES_OF_ONE_TYPE(Workday)
GANTT_PROFILES_OF_ONE_TYPE(Workweek)

void YcWorkday::AddWorkInterval(std::chrono::seconds start, std::chrono::seconds end) const {
  addTimes(*this, RyInterval::kWork, start, end);
}

void YcWorkday::AddNonWorkInterval(std::chrono::seconds start, std::chrono::seconds end) const {
  addTimes(*this, RyInterval::kNonWork, start, end);
}

void YcWorkweek::AddWorkday(const YcWorkday& workday, YcWeekday fromDay, YcWeekday toDay) const {
  // Read before the call on the week starts, as the work day has a binding of its own.
  const Text name = fromUtf8(workday.Name());
  const auto nameOf = [](YcWeekday day) {
    return RyDefineMapper::getYCDefineString(YCDefineContext::weekday, static_cast<int>(day));
  };
  call(*this, [&](ElementBinding& binding) {
    RyProfile& week = binding.as<RyProfile>();
    checkSubType(week.getType() == ProfileType::week);
    checkProfileName(week, name);
    // A weekday for which the mapper has no text leaves the week unchanged without a refusal. A
    // wrong profile type or name has been refused before that.
    if (nameOf(fromDay).empty() || nameOf(toDay).empty()) return;
    week.addInterval(name, nameOf(fromDay), nameOf(toDay));
  });
}

// A calendar

std::string YcCalendar::Name() const { return getElementName(*this); }

void YcCalendar::SetName(const std::string& name) const {
  call(*this, [&](ElementBinding& calendar) {
    // Has to be found out before the rename, and by comparing the objects, because the handler
    // goes by the name. If the active calendar "A" becomes "B", the handler would otherwise still
    // be set to "A".
    const bool isActive = &calendarsOf(calendar).getCurrCalendar() == &calendar.object();
    calendar.rename(fromUtf8(name));
    if (isActive) calendarsOf(calendar).setCurrCalendar(fromUtf8(name));
  });
}

GANTT_SPECIFICATION(YcCalendar)
GANTT_PROPERTY(YcCalendar, Type, YcCalendarType, Property{CalendarOrProfileType{isCalendarType}})
GANTT_PROPERTY(YcCalendar, SecondsPerWorkday, int,
               Property{WorkdayLength{{{RyCalendar::kSecondsPerDay}}},
                        Range{1, RyTool::secondsOf(TimeUnit::day)}})

YcCalendarProfileCollection YcCalendar::CalendarProfileCollection() const {
  return handleFor<YcCalendarProfileCollection>(call(*this, [](ElementBinding& calendar) {
    // Taken without the check of normal, so that a calendar of shifts gives its profiles as well.
    return std::make_shared<ProfileList>(calendar.control(), calendar.as<RyCalendar>());
  }));
}

YcIntervalCollection YcCalendar::IntervalCollection() const {
  return call(*this, [](ElementBinding& calendar) { return intervalsOf(calendar); });
}

YcWorkdayCollection YcCalendar::WorkdayCollection() const {
  return profilesOfType<YcWorkdayCollection>(*this, ProfileType::day);
}

YcWorkweekCollection YcCalendar::WorkweekCollection() const {
  return profilesOfType<YcWorkweekCollection>(*this, ProfileType::week);
}

void YcCalendar::Clear() const {
  call(*this, [](ElementBinding& calendar) { calendar.as<RyCalendar>().clearValues(); });
}

// None of the methods here that add intervals or shifts calls this. A caller makes all its changes
// and then calls Update once, which lets the handler follow them and marks the control as changed.
void YcCalendar::Update() const {
  call(*this, [](ElementBinding& calendar) {
    calendarsOf(calendar).followChangeOf(calendar.as<RyCalendar>());
    noteChanged(calendar.control());
  });
}

void YcCalendar::AddWorkInterval(DateTime start, DateTime end) const {
  addWorkOrNone(*this, RyInterval::kWork, start, end);
}

void YcCalendar::AddNonWorkInterval(DateTime start, DateTime end) const {
  addWorkOrNone(*this, RyInterval::kNonWork, start, end);
}

void YcCalendar::AddWorkday(const YcWorkday& workday, DateTime start, DateTime end) const {
  addProfile(*this, workday, start, end);
}

void YcCalendar::AddWorkweek(const YcWorkweek& workweek, DateTime start, DateTime end) const {
  addProfile(*this, workweek, start, end);
}

void YcCalendar::AddShift(int duration, YcTimeUnit unit, YcWorkNoWork work,
                          const std::string& text) const {
  call(*this, [&](ElementBinding& binding) {
    RyCalendar& calendar = calendarOfType(binding, CalendarType::shifts);
    // A duration below 1 is passed over silently, but only after the type of the calendar has been
    // checked.
    if (duration < 1) return;
    // Any value other than ycWork counts as time without work.
    calendar.addShift(work == YcWorkNoWork::ycWork ? RyInterval::kWork : RyInterval::kNonWork,
                      duration, static_cast<TimeUnit>(unit), fromUtf8(text));
  });
}

void YcCalendar::AddValidityInterval(DateTime start, DateTime end) const {
  call(*this, [&](ElementBinding& calendar) {
    // A validity interval is an ordinary interval that applies the first profile of a calendar of
    // shifts. If there is no profile yet, or no start, nothing is added. The end isn't tested.
    const RyProfile* const shifts =
        calendarOfType(calendar, CalendarType::shifts).getProfileHandler().at(0);
    if (shifts && start != kNoDate) addDates(calendar, shifts->getName(), start, end);
  });
}

bool YcCalendar::IsWorktime(DateTime date) const {
  return call(*this, [&](ElementBinding& calendar) {
    return normal(calendar).isWorktime(toSeconds(calendar.control(), date));
  });
}

int YcCalendar::CalcDuration(DateTime start, DateTime end) const {
  return call(*this, [&](ElementBinding& calendar) {
    return calendarsOf(calendar).calcDuration(
        normal(calendar), toSeconds(calendar.control(), start), toSeconds(calendar.control(), end));
  });
}

DateTime YcCalendar::AddDuration(DateTime date, int duration) const {
  return movedDate(*this, date, [&](const RyCalendar& calendar, uint32_t time) {
    // The duration is added by the handler, with the calendar as an argument, just as CalcDuration
    // has it counted there.
    return calendar.getHandler()->addDuration(calendar, time, duration);
  });
}

DateTime YcCalendar::GetStartOfNextWorktime(DateTime date) const {
  return workBorder<&RyCalendar::getStartOfNextWorktime>(*this, date);
}

DateTime YcCalendar::GetEndOfPreviousWorktime(DateTime date) const {
  return workBorder<&RyCalendar::getEndOfPreviousWorktime>(*this, date);
}

DateTime YcCalendar::GetNextIntervalBorder(DateTime date) const {
  // Goes to movedDate directly, so an answer of 0 is returned without a message, unlike in the
  // queries for work time.
  return movedDate(*this, date, &RyCalendar::getNextIntervalBorder);
}

DateTime YcCalendar::GetPreviousIntervalBorder(DateTime date) const {
  return movedDate(*this, date, &RyCalendar::getPreviousIntervalBorder);
}

DateTime YcCalendar::GetStartOfInterval(DateTime date) const {
  return movedDate(*this, date, [](const RyCalendar& calendar, uint32_t time) {
    // Going on to the next border and back from there also works for a time that is a start
    // itself. With borders at 8:00 and 17:00, both 8:00 and 10:00 go on to 17:00 and back to 8:00.
    // Going back straight from 8:00 would give the border before it.
    return calendar.getPreviousIntervalBorder(calendar.getNextIntervalBorder(time));
  });
}

// All calendars

GANTT_ELEMENTS(YcCalendarCollection, YcCalendar, Calendar)
GANTT_ADMIN(YcCalendarCollection)
GANTT_ACTIVE(YcCalendarCollection, YcCalendar)
GANTT_ADD_AND_COPY(YcCalendarCollection, YcCalendar)
GANTT_ADD_BY_SPECIFICATION(YcCalendarCollection, YcCalendar)
GANTT_REMOVE(YcCalendarCollection)
GANTT_UPDATE(YcCalendarCollection)

YcCalendar YcCalendarCollection::CreateCalendar(const std::string& name) const { return Add(name); }

YcCalendarCollection YcGantt::CalendarCollection() const {
  return handleFor<YcCalendarCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<CalendarList>(control, control.project().getCalendarHandler());
  }));
}

YcCalendarProfileCollection YcGantt::CalendarProfileCollection() const {
  return handleFor<YcCalendarProfileCollection>(call(*this, [](ActXBaseControl& control) {
    // The profiles offered by the chart itself are those of the global calendar, so the same kind
    // of list serves here as for a single calendar.
    return std::make_shared<ProfileList>(
        control, control.project().getCalendarHandler().getGlobalCalendar());
  }));
}

}  // namespace gantt
