/*
 * Keeps the editable definition of work time and answers questions about it through a calendar of
 * the engine. Changes to slots, intervals and profiles go through noteDefinitionChange to the
 * owning calendar's handler. A query starts with getGfCalendar, so that the handler can bring the
 * engine up to date before anything is calculated. A calendar without a handler can still be
 * edited and copied, but its time queries answer 0 or false.
 */
#include "app/calendars/calendar.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/calendars/engine_calendar.h"
#include "app/calendars/interval_entries.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr Key kCalendarKeys[] = {
    {.slot = RyCalendar::kSecondsPerDay, .name = u"SecondsPerDay"},
    {.slot = RyCalendar::kMergeCalendarName,
     .name = u"MergeCalendarName",
     .refersTo = ElementType::calendar},
};

const KeyTable& calendarKeys() {
  // Made on first use and never destroyed, so it stays valid while static objects are torn down at
  // exit.
  static const KeyTable& table = *new KeyTable(kCalendarKeys);
  return table;
}

}  // namespace

// RyCalendarAndProfileBase

RyCalendarAndProfileBase::RyCalendarAndProfileBase(const KeyTable& keys, int subType)
    : RyAttribute(keys), intervals_(*this) {
  // The qualified call avoids the override of this class, which would reach getOwnerCalendar while
  // that is still pure virtual during construction.
  RyAttribute::setElementSubType(subType);
}

RyCalendarAndProfileBase::RyCalendarAndProfileBase(const RyCalendarAndProfileBase& other)
    : RyAttribute(other), intervals_(*this, other.intervals_) {}

bool RyCalendarAndProfileBase::addInterval(TextView profileName, TextView start, TextView end) {
  if (profileName.empty()) return false;
  RyInterval& interval = intervals_.addWithDefaults(intervals_.getFreeName());
  interval.setString(RyInterval::kProfileName, profileName);
  interval.setString(RyInterval::kInfo, end.empty() ? Text(start) : Text(start) + u',' + Text(end));
  return true;
}

void RyCalendarAndProfileBase::clearValues() {
  clearAllStrings();
  intervals_.deleteAllElements();
}

RyProfile* RyCalendarAndProfileBase::getProfileByName(TextView name) {
  RyCalendar* const calendar = getOwnerCalendar();
  if (!calendar) return nullptr;
  if (RyProfile* const own = calendar->getProfileHandler().find(name)) return own;
  // A copy of a calendar has no handler, so it finds only its own profiles.
  RyCalendarHandler* const handler = calendar->getHandler();
  return handler ? handler->getGlobalCalendar().getProfileHandler().find(name) : nullptr;
}

void RyCalendarAndProfileBase::noteDefinitionChange() {
  // A profile outside a calendar, or a calendar without a handler, has nobody to tell, and the
  // change passes silently.
  RyCalendar* const calendar = getOwnerCalendar();
  if (calendar && calendar->getHandler()) calendar->getHandler()->noteDefinitionChange(*calendar);
}

void RyCalendarAndProfileBase::setElementSubType(int subType) {
  RyAttribute::setElementSubType(subType);
  for (RyInterval& interval : intervals_) interval.setElementSubType(subType);
  noteDefinitionChange();
}

// RyProfile

RyProfile::RyProfile() : RyCalendarAndProfileBase(KeyTable::empty(), int(ProfileType::day)) {}

void RyProfile::setDefaults(int subType) {
  // The list has to be empty before the fresh intervals come, because their names are counted from
  // its size.
  getIntervalHandler().deleteAllElements();
  RyAttribute::setDefaults(subType == kNoSubType ? int(ProfileType::day) : subType);
  if (getType() == ProfileType::week) {
    addFreshInterval(RyInterval::kWork, u"YC_MONDAY,YC_FRIDAY");
    addFreshInterval(RyInterval::kNonWork, u"YC_SATURDAY,YC_SUNDAY");
  } else if (getType() == ProfileType::day) {
    // Time is work unless an interval says otherwise, so only the free hours are listed: 0 to 8
    // and 16 to 24 leave eight hours of work.
    addFreshInterval(RyInterval::kNonWork, u"00,00,00,08,00,00");
    addFreshInterval(RyInterval::kNonWork, u"16,00,00,24,00,00");
  } else if (getType() == ProfileType::variable) {
    addFreshInterval();
    addFreshInterval();
  }
}

void RyProfile::addFreshInterval(TextView profileName, TextView info) {
  RyIntervalHandler& intervals = getIntervalHandler();
  // In an emptied list the size is 0 for the first interval and 1 for the second, which gives
  // "Interval1" and "Interval2".
  RyInterval& interval = intervals.addWithDefaults(u"Interval" + toText(intervals.size() + 1));
  if (profileName.empty()) return;
  interval.setString(RyInterval::kProfileName, profileName);
  interval.setString(RyInterval::kInfo, info);
}

void RyProfile::setName(TextView name) {
  RyAttribute::setName(name);
  noteDefinitionChange();
}

bool RyProfile::addShift(TextView profileName, int duration, TimeUnit unit, TextView text) {
  // The unit is stored by its symbolic name, as part of the info text, not as a number.
  const Text unitName(RyDefineMapper::getYCDefineString(YCDefineContext::timeUnit, unit));
  return addInterval(
      profileName, joinIntervalInfo(IntervalType::shift, {toText(duration), unitName, Text(text)}));
}

std::vector<OwnedPart> RyProfile::parts(TextView section) {
  return {{.list = &getIntervalHandler(), .section = Text(section) + u"Interval"}};
}

void RyProfile::readExtras(KlBAIniFile& ini) { readSubType(ini, YCDefineContext::profileType); }

void RyProfile::writeExtras(KlBAIniFile& ini) const {
  writeSubType(ini, YCDefineContext::profileType);
}

// RyProfileHandler

RyProfileHandler::RyProfileHandler(RyCalendar& owner)
    : ElementHandler({.type = ElementType::calendarProfile, .baseName = u"Profile"}),
      owner_(owner) {}

RyProfileHandler::RyProfileHandler(RyCalendar& owner, const RyProfileHandler& other)
    : ElementHandler(other), owner_(owner) {
  // The copy constructor of a profile leaves its calendar null, so each copied profile is tied to
  // the new owner here.
  for (RyProfile& profile : *this) profile.calendar_ = &owner;
}

void RyProfileHandler::elementAdded(RyAttribute& element) {
  // The owner is set before the change is reported, so the profile can already reach its calendar.
  static_cast<RyProfile&>(element).calendar_ = &owner_;
  owner_.noteDefinitionChange();
}

void RyProfileHandler::elementLeaves(RyAttribute&) { owner_.noteDefinitionChange(); }

void RyProfileHandler::applyToChart(RyBarChart&) { owner_.reapplyToGf(); }

// RyCalendar

RyCalendar::RyCalendar()
    : RyCalendarAndProfileBase(calendarKeys(), int(CalendarType::plain)), profiles_(*this) {}

// The handler and the engine calendar are not taken over; both stay null, so the copy is detached
// from the project.
RyCalendar::RyCalendar(const RyCalendar& other)
    : RyCalendarAndProfileBase(other), profiles_(*this, other.profiles_) {}

// Defined here because the header only declares EngineCalendar, and deleting it through the
// unique_ptr needs the complete type.
RyCalendar::~RyCalendar() = default;

RyGlobalCalendar::RyGlobalCalendar() { setName(kName); }

void RyCalendar::setDefaults(int subType) {
  clearValues();
  RyAttribute::setDefaults(subType == kNoSubType ? int(CalendarType::plain) : subType);
  if (getType() == CalendarType::shifts) {
    profiles_.addWithDefaults(u"Profile1", int(ProfileType::variable));
  } else {
    // 24 × 60 × 60 seconds, a full day.
    setString(kSecondsPerDay, u"86400");
    profiles_.addWithDefaults(u"Profile1", int(ProfileType::day));
    profiles_.addWithDefaults(u"Profile2", int(ProfileType::week));
  }
  // The last profile is the one applied: "Profile2", the week, in a plain calendar, and "Profile1"
  // in one of shifts. Both branches add a profile, so the index is valid.
  const Text& applied = profiles_.at(profiles_.size() - 1)->getName();
  getIntervalHandler().addWithDefaults(u"Interval1").setString(RyInterval::kProfileName, applied);
}

void RyCalendar::clearValues() {
  RyCalendarAndProfileBase::clearValues();
  profiles_.deleteAllElements();
}

void RyCalendar::setName(TextView name) {
  RyAttribute::setName(name);
  if (handler_) handler_->noteNamesChange();
}

bool RyCalendar::addShift(TextView profileName, int duration, TimeUnit unit, TextView text) {
  if (profiles_.isEmpty()) {
    // Clearing removes the intervals that a variable profile starts with, so the shift added below
    // becomes the first.
    profiles_.addWithDefaults(u"NewCalendarprofile", int(ProfileType::variable)).clearValues();
  }
  return profiles_.at(0)->addShift(profileName, duration, unit, text);
}

void RyCalendar::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  // A use of another calendar's profile is dropped, except for a global one that no profile of the
  // same name here hides. If both have a "Profile1", a use of the global one doesn't concern this
  // calendar.
  if (descriptor.elementType == ElementType::calendarProfile && descriptor.ownerName != getName()) {
    const bool isHiddenByOwn = profiles_.find(descriptor.name) != nullptr;
    if (descriptor.ownerName != RyGlobalCalendar::kName || isHiddenByOwn) return;
  }
  RyAttribute::handleRefElementUsage(descriptor);
}

std::vector<OwnedPart> RyCalendar::parts(TextView section) {
  return {{.list = &profiles_, .section = Text(section) + u"Profile"},
          {.list = &getIntervalHandler(), .section = Text(section) + u"Interval"}};
}

void RyCalendar::readExtras(KlBAIniFile& ini) {
  readSubType(ini, YCDefineContext::shiftOrCalendar);
}

void RyCalendar::writeExtras(KlBAIniFile& ini) const {
  writeSubType(ini, YCDefineContext::shiftOrCalendar);
}

// In the engine

GfCalendar* RyCalendar::getGfCalendar() const {
  return handler_ ? &handler_->createGfCalendar(const_cast<RyCalendar&>(*this)) : nullptr;
}

// Unlike getGfCalendar, this makes nothing, so asking for the object has no side effect.
GfObject* RyCalendar::getGfObject() const { return engine_ ? &engine_->get() : nullptr; }

void RyCalendar::reapplyToGf() {
  if (!handler_) return;
  // Marking the calendar as changed comes first, so that it is among the pending ones that the
  // handler then applies. The chart is repainted last, with the new work time.
  noteDefinitionChange();
  handler_->applyPendingIntervals();
  if (RyBarChart* const chart = handler_->getProject().getRyBarChart())
    chart->getGfChart().update();
}

void RyCalendar::registerIntervalHighlights(RyBarChart& chart) {
  // The call is needed for its effect as well: it has the engine calendar made, which engine_ then
  // refers to.
  if (getGfCalendar()) engine_->showLooksIn(chart);
}

void RyCalendar::releaseGfObjects() {
  // Only the tie to the chart is given up; engine_ itself stays for later queries.
  if (engine_) engine_->forgetChart();
  RyAttribute::releaseGfObjects();
}

RyInterval* RyCalendar::findInterval(const GfInterval& interval) const {
  return handler_ ? handler_->entries_->ownerOf(interval.get(IntervalAttr::userCode)) : nullptr;
}

// Queries

bool RyCalendar::isWorktime(uint32_t time) const {
  const GfCalendar* const calendar = getGfCalendar();
  if (!calendar || time == 0) return false;
  // A calculation that fails counts as no work time.
  return calendar->calcWithTime(Calculation::isWorkTime, handler_->timeAt(time)).value_or(0) != 0;
}

uint32_t RyCalendar::moveTime(uint32_t time, Calculation calculation, TimeUnit unit,
                              int amount) const {
  const GfCalendar* const calendar = getGfCalendar();
  if (!calendar || time == 0) return 0;
  // Has to stay in scope during the calculation below, so that an error there is explained with
  // this calendar's text.
  const ExplainedErrors explained(handler_->getProject().getGlobalDataHolder().getGfClient(),
                                  [this] { return textForMissingWorktime(); });
  // The engine moves this time in place; the result is read from it only when the calculation has
  // succeeded.
  GfTime& moved = handler_->timeAt(time);
  return calendar->calcWithTime(calculation, moved, unit, amount) ? moved.get(TimeAttr::seconds)
                                                                  : 0;
}

uint32_t RyCalendar::addDuration(uint32_t time, int duration, TimeUnit unit) const {
  if (duration >= 0) return moveTime(time, Calculation::addDuration, unit, duration);
  // The clamp keeps the negation in range: the lowest int becomes -2147483647 first, and then
  // 2147483647.
  return moveTime(time, Calculation::subtractDuration, unit, -std::max(duration, -INT32_MAX));
}

int RyCalendar::calcDuration(uint32_t start, uint32_t end, TimeUnit unit) const {
  const GfCalendar* const calendar = getGfCalendar();
  if (!calendar || start == 0 || end == 0) return 0;
  // The engine gets the borders in ascending order. From 200 back to 100 is calculated as 100 to
  // 200 and negated; the swapped call can't come here again.
  if (end < start) return -calcDuration(end, start, unit);
  return calendar->calcWithInterval(handler_->intervalBetween(start, end), unit).value_or(0);
}

uint32_t RyCalendar::getNextIntervalBorder(uint32_t time) const {
  return moveTime(time, Calculation::nextBorder);
}

uint32_t RyCalendar::getPreviousIntervalBorder(uint32_t time) const {
  return moveTime(time, Calculation::previousBorder);
}

// The engine answers the time itself where there is no such stretch of work.
uint32_t RyCalendar::moveToWorktime(uint32_t time, Calculation calculation) const {
  const uint32_t found = moveTime(time, calculation);
  // An unchanged time is ambiguous: it is a true answer inside work time, and a sign of failure
  // outside. An answer of 500 for 500 therefore stays only if 500 is work time, and is 0
  // otherwise.
  return found == time && !isWorktime(time) ? 0 : found;
}

uint32_t RyCalendar::getStartOfNextWorktime(uint32_t time) const {
  return moveToWorktime(time, Calculation::startOfNextWorkTime);
}

uint32_t RyCalendar::getEndOfPreviousWorktime(uint32_t time) const {
  return moveToWorktime(time, Calculation::endOfPreviousWorkTime);
}

Text RyCalendar::textForMissingWorktime() const {
  return formatText(u"The calendar \"%1\" has not enough work time.", {getName()});
}

}  // namespace app
