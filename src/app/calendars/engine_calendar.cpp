/*
 * Builds what stands for one calendar in the engine: own_ takes its intervals and profiles, and
 * merged_, made once a merge calendar is named, joins own_ with the partner's calendar. fill()
 * empties own_ and runs one Filling, which sets a period for each interval that can be applied and
 * makes engine profiles for the profiles named, down through nested ones. The partner is linked by
 * mergeWith(), not by fill(). Looks come last and need a chart, which showLooksIn() gives and
 * hands on to the partner.
 */
#include "app/calendars/engine_calendar.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <unordered_map>

#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/project.h"

namespace app {
namespace {

constexpr int kFullDaySeconds = RyTool::secondsOf(TimeUnit::day);
constexpr uint32_t kOpenEnd = std::numeric_limits<uint32_t>::max();  // behind all calendars
constexpr TextView kEndOfShortShifts = u"31.12.2035;00:00:00";       // there would be too many
constexpr int kMonday = 1, kSunday = 7;

// The periods of intervals. Each function answers false for one that cannot be applied.

// The end keeps the month or day of the start where it has none.
bool setDaysOfYear(GfInterval& period, GfProject& project, const RyInterval& interval) {
  if (interval.getString(RyInterval::kStartMonth).empty()) return false;
  // One object serves both bounds, so what the end leaves out is still set from the start: January
  // 1 without an end gives one day, and December 24 with just an end day of 26 gives December 24
  // to 26.
  GfRecurrentTime day(project);
  const auto setBound = [&](const auto& bound, const Text& monthName, const Text& number) {
    const auto month = RyDefineMapper::getValueIn(YCDefineContext::month, monthName);
    if (month) day.set(TimeAttr::month, *month);
    if (!number.empty()) day.set(TimeAttr::dayOfMonth, toInt(number));
    period.set(bound, &day);
  };
  setBound(IntervalAttr::setStart, interval.getString(RyInterval::kStartMonth),
           interval.getString(RyInterval::kStartDay));
  setBound(IntervalAttr::setEnd, interval.getString(RyInterval::kEndMonth),
           interval.getString(RyInterval::kEndDay));
  return true;
}

void setWeekdays(GfInterval& period, GfProject& project, int first, int last) {
  GfRecurrentTime day(project);
  day.set(TimeAttr::weekday, first);
  period.set(IntervalAttr::setStart, &day);
  day.set(TimeAttr::weekday, last);
  period.set(IntervalAttr::setEnd, &day);
}

bool setWeekdays(GfInterval& period, GfProject& project, const RyInterval& interval) {
  using RyDefineMapper::getValueIn;
  const auto first = getValueIn(YCDefineContext::weekday, interval.getString(RyInterval::kStart));
  const auto last = getValueIn(YCDefineContext::weekday, interval.getString(RyInterval::kEnd));
  // Without a known end, the first weekday is also the last, which gives a single day.
  if (first) setWeekdays(period, project, *first, last.value_or(*first));
  return first.has_value();
}

bool setTimesOfDay(GfInterval& period, GfProject& project, const RyInterval& interval) {
  GfRecurrentTime time(project);
  for (const Slot slot : {RyInterval::kStart, RyInterval::kEnd}) {
    const int hour = interval.getInt(slot, 0);
    const int minute = interval.getInt(slot, 1);
    const int second = interval.getInt(slot, 2);
    // An end of 0:00:00 means the end of the day: 22:00:00 to 0:00:00 becomes 22 to 24 hours. A
    // start of 0:00:00 stays as it is, so 0:00:00 to 0:00:00 covers the full day.
    const bool endsDay = slot == RyInterval::kEnd && hour == 0 && minute == 0 && second == 0;
    time.set(TimeAttr::hour, endsDay ? 24 : hour);
    time.set(TimeAttr::minute, minute);
    time.set(TimeAttr::second, second);
    period.set(slot == RyInterval::kStart ? IntervalAttr::setStart : IntervalAttr::setEnd, &time);
  }
  return true;
}

bool setShiftLength(GfInterval& period, const RyInterval& interval) {
  constexpr struct {
    TextView name;
    IntervalAttr::Both<int> length;
  } kUnits[] = {
      {u"YC_SECOND", IntervalAttr::seconds},
      {u"YC_MINUTE", IntervalAttr::minutes},
      {u"YC_HOUR", IntervalAttr::hours},
      {u"YC_DAY", IntervalAttr::days},
  };
  if (interval.namesProfile()) return true;  // it lasts as long as that
  const int count = interval.getInt(RyInterval::kDuration);
  for (const auto& [name, length] : kUnits) {
    // The count must be above zero and the unit one of the table: for 8 and YC_HOUR the hours are
    // set to 8. Another unit, or a length that the engine refuses, leaves the interval out.
    if (count > 0 && interval.getString(RyInterval::kDurationUnit) == name) {
      return period.set(length, count) == Result::ok;
    }
  }
  return false;
}

// A profile without a start applies at all times.
bool setDates(GfInterval& period, GfProject& project, const RyInterval& interval) {
  const Text& startText = interval.getString(RyInterval::kStart);
  const Text& endText = interval.getString(RyInterval::kEnd);
  if (startText.empty()) return interval.namesProfile();
  const QuietErrors quiet(*project.getClient());
  const uint32_t start = RyTool::dateStringToULong(project, startText);
  const uint32_t end = endText.empty() ? kOpenEnd : RyTool::dateStringToULong(project, endText);
  // An empty end has become kOpenEnd, the greatest number, and passes behind a usual start. A
  // start of 0 rules the interval out, and so does an end that is not behind the start, which
  // includes an end of 0.
  if (start == 0 || end <= start) return false;
  period.set(IntervalAttr::startSeconds, start);
  period.set(IntervalAttr::endSeconds, end);
  return true;
}

bool setPeriod(GfInterval& period, GfProject& project, const RyInterval& interval) {
  switch (interval.getType()) {
    case IntervalType::daysOfYear:
      return setDaysOfYear(period, project, interval);
    case IntervalType::weekdays:
      return setWeekdays(period, project, interval);
    case IntervalType::timeOfDay:
      return setTimesOfDay(period, project, interval);
    case IntervalType::shift:
      return setShiftLength(period, interval);
    case IntervalType::shiftDates:
    case IntervalType::dates:
      return setDates(period, project, interval);
  }
  return false;
}

}  // namespace

// One pass through a calendar and the profiles that it uses.
class EngineCalendar::Filling {
 public:
  Filling(EngineCalendar& calendar, IntervalEntries& entries)
      : calendar_(calendar), project_(calendar.project_), entries_(entries) {}

  void addIntervals(GfCalendarAndProfileBase& target, RyCalendarAndProfileBase& definition) {
    for (RyInterval& interval : definition.getIntervalHandler()) {
      // This comes before the tests below, so that an interval which is then left out also brings
      // its entry up to date.
      const int dataIndex = interval.provideDataIndex(entries_);
      auto made = std::make_unique<GfInterval>(project_);
      GfInterval& period = *made;
      if (interval.getProfileName().empty() || !setPeriod(period, project_, interval)) continue;
      if (interval.namesProfile()) {
        addProfile(target, period, interval, definition);
        continue;
      }
      if (dataIndex >= 0) {
        period.set(IntervalAttr::userCode, dataIndex);
        calendar_.indexedIntervals_.emplace_back(&interval);
        // Moving the pointer leaves the interval where it is, so period stays valid for the call
        // below. Intervals without an index end with this round, as the engine has its copy.
        calendar_.indexedPeriods_.push_back(std::move(made));
      }
      const bool isWork = interval.getProfileName() == RyInterval::kWork;
      target.set(isWork ? WorkTimeAttr::addWorkInterval : WorkTimeAttr::addNonWorkInterval,
                 &period);
    }
  }

 private:
  void addProfile(GfCalendarAndProfileBase& target, GfInterval& period, const RyInterval& interval,
                  RyCalendarAndProfileBase& definition) {
    RyProfile* const profile = definition.getProfileByName(interval.getProfileName());
    if (!profile || !mayApply(interval.getType(), profile->getType())) return;
    // Inside profiles, one engine profile per definition is enough for a filling. The calendar
    // itself goes on to makeForCalendar().
    if (&target != &*calendar_.own_)
      return void(target.addProfile(&period, provideShared(*profile)));
    const QuietErrors quiet(*project_.getClient());
    GfProfile& made = makeForCalendar(*profile);
    // outOfRange leads to a second try if the end is open and the start lies before
    // kEndOfShortShifts. A period open from 2020 then ends on the last day of 2035; one with an
    // end of its own goes straight to the message.
    if (target.addProfile(&period, made) != Result::outOfRange) return;
    const uint32_t shorter = RyTool::dateStringToULong(project_, kEndOfShortShifts);
    if (interval.getString(RyInterval::kEnd).empty() &&
        period.get(IntervalAttr::startSeconds) < shorter) {
      period.set(IntervalAttr::endSeconds, shorter);
      if (target.addProfile(&period, made) != Result::outOfRange) return;
    }
    KlBAMessenger::showError(formatText(
        u"The work times of profile \"%s\" are too short for the time of calendar \"%s\".",
        {profile->getName(), definition.getName()}));
  }

  // Each interval of a calendar gets an engine profile of its own. One that is there already would
  // stay below the intervals that have come since, and its shifts would not start anew.
  GfProfile& makeForCalendar(RyProfile& definition) {
    if (definition.getType() != ProfileType::day) return make(definition);
    // Calendars take no day profile: they get a week of seven such days.
    GfInterval allDays(project_);
    setWeekdays(allDays, project_, kMonday, kSunday);
    auto week = std::make_unique<GfWeekProfile>(project_);
    // The week is new for each interval of the calendar, while the day inside it can be shared.
    week->addProfile(&allDays, provideShared(definition));
    return keep(std::move(week));
  }

  GfProfile& provideShared(RyProfile& definition) {
    // make() may come back here for nested profiles and add to the map. The reference survives
    // that, as an unordered_map leaves its elements in place when it grows.
    GfProfile*& shared = shared_[&definition];
    if (!shared) shared = &make(definition);
    return *shared;
  }

  GfProfile& make(RyProfile& definition) {
    auto profile =
        std::make_unique<GfProfile>(project_, ProfileKind{definition.getElementSubType()});
    // The intervals are added before the profile is kept, so nested profiles get into profiles_
    // first. clear() relies on that order.
    addIntervals(*profile, definition);
    return keep(std::move(profile));
  }

  GfProfile& keep(std::unique_ptr<GfProfile> profile) {
    return *calendar_.profiles_.emplace_back(std::move(profile));
  }

  EngineCalendar& calendar_;
  GfProject& project_;
  IntervalEntries& entries_;
  std::unordered_map<const RyProfile*, GfProfile*> shared_;
};

EngineCalendar::EngineCalendar(GfProject& project)
    : project_(project), own_(std::make_unique<GfCalendar>(project)) {}

EngineCalendar::~EngineCalendar() {
  // merged_ lets go of the partner's calendar first. Being declared after own_, it then also ends
  // before it.
  mergeWith(nullptr);
  clear();
}

void EngineCalendar::clear() {
  // The calendar is emptied before its profiles go, since it refers to them. They go from the
  // back, so that a profile ends before those that it uses.
  own_->set(CalendarAttr::upkeep, CalendarUpkeep::clear);
  while (!profiles_.empty()) profiles_.pop_back();
  indexedIntervals_.clear();
  indexedPeriods_.clear();
}

void EngineCalendar::fill(RyCalendar& definition, IntervalEntries& entries, bool exclusiveRanges) {
  clear();
  // Once made, merged_ stays, even if the merge name is taken out later, so get() changes once at
  // most. Without a partner it has own_ as its sole member.
  if (!merged_ && !definition.getString(RyCalendar::kMergeCalendarName).empty()) {
    merged_ = std::make_unique<GfCalendar>(project_, CalendarKind::merge);
    merged_->set(CalendarAttr::mergeMode, MergeMode::everyMember);
    merged_->set(CalendarAttr::addMember, own_.get());
  }
  const int seconds = definition.getInt(RyCalendar::kSecondsPerDay);
  // Zero, a negative number and more than a day all become a full day; 28800 stays as it is.
  const int workDay = seconds > 0 ? std::min(seconds, kFullDaySeconds) : kFullDaySeconds;
  own_->set(CalendarAttr::workDaySeconds, workDay);
  get().set(CalendarAttr::workDaySeconds, workDay);
  own_->set(CalendarAttr::exclusiveRanges, exclusiveRanges);

  Filling(*this, entries).addIntervals(*own_, definition);
  registerLooks();
  outOfDate = false;
}

void EngineCalendar::mergeWith(EngineCalendar* partner) {
  if (!merged_) return;
  // A partner that has ended is not touched. The calendar to remove is the remembered one, because
  // the partner's get() gives another once that partner has got a merge calendar.
  if (partner_.get()) merged_->set(CalendarAttr::removeMember, partnersCalendar_);
  partner_ = partner;
  partnersCalendar_ = partner ? &partner->get() : nullptr;
  if (partner) merged_->set(CalendarAttr::addMember, partnersCalendar_);
  merged_->set(CalendarAttr::upkeep, CalendarUpkeep::recompute);
  if (partner && chart_.get()) partner->showLooksIn(*chart_.get());
}

void EngineCalendar::showLooksIn(RyBarChart& chart) {
  // This also ends the walk should partners lead back here, since chart_ is set before the partner
  // is asked.
  if (chart_.get() == &chart) return;
  chart_ = &chart;
  registerLooks();
  if (EngineCalendar* const partner = partner_.get()) partner->showLooksIn(chart);
}

void EngineCalendar::registerLooks() {
  RyBarChart* const chart = chart_.get();
  if (!chart) return;
  for (const Watched<RyInterval>& watched : indexedIntervals_) {
    // An interval may have been deleted since the last filling.
    if (RyInterval* const interval = watched.get()) {
      interval->registerHighlight(chart->getClient(), chart->getGfChart());
    }
  }
}

}  // namespace app
