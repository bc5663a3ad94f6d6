/*
 * Finds calendars by name or by engine calendar, keeps the name of the current one and holds the
 * engine's calendars in step with their definitions. A change raises revision_ and sets flags in
 * noteDefinitionChange(); the work waits for applyPendingIntervals(), which fills what is out of
 * date and then links the merges anew. createGfCalendar() makes an engine calendar when one is
 * asked for. When an element leaves, its engine calendar moves to retired_ and lives there until
 * applyToChart() has handed out the present ones.
 */
#include "app/calendars/calendar_handler.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "app/base/configuration/ini_file.h"
#include "app/calendars/engine_calendar.h"
#include "app/calendars/interval_entries.h"
#include "app/calendars/older_calendars.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/project_data.h"
#include "wrapper/calendars.h"

namespace app {
namespace {

constexpr TextView kCalendarSection = u"Calendar";
constexpr TextView kCurrentCalendarKey = u"CurrentCalendarName";

}  // namespace

struct RyCalendarHandler::Operands {
  explicit Operands(GfProject& project) : time(project), interval(project) {}
  GfUniqueTime time;
  GfInterval interval;
};

RyCalendarHandler::RyCalendarHandler(RyMultiProject& project)
    : ElementHandler(
          {.type = ElementType::calendar, .baseName = kCalendarSection, .registers = true},
          &project.getGlobalDataHolder()),
      project_(project),
      operands_(std::make_unique<Operands>(project)),
      entries_(std::make_unique<IntervalEntries>(project)) {
  withoutProfile_.setName(u"<WITHOUT_PROFILE>");
  // These two are not in the list, so elementAdded() does not run for them and their handler has
  // to be set here.
  global_.handler_ = withoutProfile_.handler_ = this;
}

// What is still in use stays with the project.
RyCalendarHandler::~RyCalendarHandler() {
  // The deleting is done in this body because members end before the base class with its list:
  // intervals would outlive entries_, from which their entries were made, and the errors would no
  // longer be kept quiet.
  std::optional<QuietErrors> quiet;
  if (GfClient* const client = project_.getClient()) quiet.emplace(*client);
  deleteAllElements();
  retired_.clear();
  withoutProfile_.engine_.reset();
}

// Finding

RyCalendar* RyCalendarHandler::getCalendarByName(TextView name) const {
  // The table is built at the first search after it was emptied. try_emplace() keeps an entry that
  // is there, so of equal names the first in the list wins.
  if (byName_.empty()) {
    for (RyCalendar& calendar : *this) byName_.try_emplace(calendar.getName(), &calendar);
  }
  const auto found = name.empty() ? byName_.end() : byName_.find(name);
  return found == byName_.end() ? nullptr : found->second;
}

GfCalendar* RyCalendarHandler::getGfCalendarByName(TextView name) const {
  const RyCalendar* const calendar = getCalendarByName(name);
  return calendar ? calendar->getGfCalendar() : nullptr;
}

RyCalendar* RyCalendarHandler::findCalendar(const GfCalendar* engineCalendar) const {
  const auto found = byEngineCalendar_.find(engineCalendar);
  return found == byEngineCalendar_.end() ? nullptr : found->second.get();
}

RyCalendar& RyCalendarHandler::getCurrCalendar() {
  RyCalendar* const current = getCalendarByName(currentName_);
  return current ? *current : withoutProfile_;
}

bool RyCalendarHandler::setCurrCalendar(TextView name) {
  if (!getCalendarByName(name)) return false;
  if (name != currentName_) {
    currentName_ = name;
    currentNameChanged_ = true;
    noteChange();
  }
  return true;
}

void RyCalendarHandler::elementAdded(RyAttribute& element) {
  auto& calendar = static_cast<RyCalendar&>(element);
  calendar.handler_ = this;
  // An empty table is left alone: with just this calendar in it, it would pass for complete and
  // hide the others.
  if (!byName_.empty()) byName_.try_emplace(calendar.getName(), &calendar);
  mergesOutOfDate_ = true;
}

void RyCalendarHandler::elementLeaves(RyAttribute& element) {
  auto& calendar = static_cast<RyCalendar&>(element);
  calendar.handler_ = nullptr;
  if (calendar.engine_) {
    // The key is the address of the engine calendar, so it goes while that is still at hand.
    // Scales and nodes may still use the engine calendar, which is why it moves to retired_ and is
    // not destroyed.
    byEngineCalendar_.erase(&calendar.engine_->get());
    calendar.engine_->mergeWith(nullptr);
    retired_.push_back(std::move(calendar.engine_));
  }
  noteNamesChange();
}

void RyCalendarHandler::noteNamesChange() {
  // The whole table goes and the next search builds it. Merge partners are found by name, so the
  // links are due as well.
  if (!byName_.empty()) byName_ = {};
  mergesOutOfDate_ = true;
}

// Calculating

uint32_t RyCalendarHandler::addDuration(const RyCalendar& calendar, uint32_t time,
                                        int duration) const {
  return calendar.addDuration(time, duration, project_.getProjectData().getTimeUnit());
}

int RyCalendarHandler::calcDuration(const RyCalendar& calendar, uint32_t start,
                                    uint32_t end) const {
  return calendar.calcDuration(start, end, project_.getProjectData().getTimeUnit());
}

GfTime& RyCalendarHandler::timeAt(uint32_t seconds) {
  // One time object serves all calls, so the next call changes what an earlier one returned. The
  // same holds for the interval below.
  operands_->time.set(TimeAttr::seconds, seconds);
  return operands_->time;
}

GfInterval& RyCalendarHandler::intervalBetween(uint32_t start, uint32_t end) {
  operands_->interval.set(IntervalAttr::startSeconds, start);
  operands_->interval.set(IntervalAttr::endSeconds, end);
  return operands_->interval;
}

// Keeping the engine up to date

void RyCalendarHandler::noteDefinitionChange(RyCalendar& calendar) {
  // changedAt_ takes the number of this change, which hasChangedSince() compares. The global
  // calendar passes its change on to the list, where each calendar gets a higher number of its
  // own.
  calendar.changedAt_ = ++revision_;
  if (&calendar == &global_) {
    for (RyCalendar& user : *this) noteDefinitionChange(user);
  } else if (calendar.engine_) {
    calendar.engine_->outOfDate = true;
  }
  mergesOutOfDate_ = true;
}

void RyCalendarHandler::applyPendingIntervals() {
  // The flag is cleared first because linkMergeCalendar() may come back here through
  // createGfCalendar(); that inner call then returns at once. Filling comes before linking: it may
  // give a calendar its merged engine calendar, and with it another get() for those that merge it.
  if (!std::exchange(mergesOutOfDate_, false)) return;
  for (RyCalendar& calendar : *this) {
    if (calendar.engine_ && calendar.engine_->outOfDate) fillGfCalendar(calendar);
  }
  // All links go first: the engine would refuse one that forms a ring with a former one.
  std::vector<RyCalendar*> merging;
  for (RyCalendar& calendar : *this) {
    if (!calendar.engine_ || !calendar.engine_->merges()) continue;
    calendar.engine_->mergeWith(nullptr);
    merging.push_back(&calendar);
  }
  for (RyCalendar* const calendar : merging) linkMergeCalendar(*calendar);
}

GfCalendar& RyCalendarHandler::createGfCalendar(RyCalendar& calendar) {
  applyPendingIntervals();
  if (!calendar.engine_) {
    calendar.engine_ = std::make_unique<EngineCalendar>(project_);
    fillGfCalendar(calendar);
    linkMergeCalendar(calendar);
  }
  return calendar.engine_->get();
}

void RyCalendarHandler::fillGfCalendar(RyCalendar& calendar) {
  calendar.engine_->fill(calendar, *entries_, exclusiveRanges_);
  byEngineCalendar_.insert_or_assign(&calendar.engine_->get(), &calendar);
}

RyCalendar* RyCalendarHandler::getMergePartner(const RyCalendar& calendar) const {
  return getCalendarByName(calendar.getString(RyCalendar::kMergeCalendarName));
}

bool RyCalendarHandler::isOrMerges(const RyCalendar& calendar, const auto& isWanted) const {
  const RyCalendar* member = &calendar;
  // The count of steps ends the walk when calendars merge in a ring. At most size() + 1 members
  // are looked at, enough for the whole list and a start outside it.
  for (int step = 0; member && step <= size(); ++step, member = getMergePartner(*member)) {
    if (isWanted(*member)) return true;
  }
  return false;
}

bool RyCalendarHandler::hasChangedSince(const RyCalendar& calendar, uint64_t revision) const {
  return isOrMerges(calendar, [=](const RyCalendar& one) { return one.changedAt_ > revision; });
}

// Of calendars that merge each other, the last one in the list does.
bool RyCalendarHandler::closesRing(const RyCalendar& calendar) const {
  std::vector<const RyCalendar*> others;
  // Example: A and B merge each other and A stands first. From B the walk passes A and comes back;
  // A has the lower index, so B closes the ring and gets no link, while A keeps its own. A
  // calendar that names itself closes a ring of one, as others stays empty. One that leads into a
  // ring without belonging to it does not come back, and the count of others ends that walk.
  for (const RyCalendar* next = getMergePartner(calendar); next != &calendar;
       next = getMergePartner(*next)) {
    if (!next || std::ssize(others) > size()) return false;
    others.push_back(next);
  }
  const int index = indexOf(calendar);
  return std::ranges::all_of(others,
                             [&](const RyCalendar* other) { return indexOf(*other) < index; });
}

void RyCalendarHandler::linkMergeCalendar(RyCalendar& calendar) {
  RyCalendar* const partner = getMergePartner(calendar);
  if (!partner || closesRing(calendar)) return;
  // The partner may have no engine calendar yet. Making it links its own partner in turn, until
  // one names none or closes a ring.
  createGfCalendar(*partner);
  calendar.engine_->mergeWith(partner->engine_.get());
}

void RyCalendarHandler::followChangeOf(RyCalendar& calendar) {
  suspended_.insert_or_assign(&calendar, &calendar);
  RyBarChart* const chart = project_.getRyBarChart();
  if (!chart || !chart->updates().defer(Update::calendars)) updateSuspendedObjects();
}

void RyCalendarHandler::updateSuspendedObjects() {
  applyPendingIntervals();
  // suspended_ is emptied before the nodes are told, so changes noted meanwhile wait for the next
  // call. The address alone is not enough, as a new calendar could lie where a deleted one was;
  // hence the look at the watched pointer.
  const auto isNoted = [noted = std::exchange(suspended_, {})](const RyCalendar& calendar) {
    const auto found = noted.find(&calendar);
    return found != noted.end() && found->second.get();
  };
  std::vector<const RyCalendar*> changed;
  // If A merges B and B was noted, both are reported, provided that they have engine calendars.
  for (const RyCalendar& calendar : *this) {
    if (calendar.engine_ && isOrMerges(calendar, isNoted)) changed.push_back(&calendar);
  }
  if (!changed.empty()) project_.nodeCalendars().calendarsChanged(changed);
}

GfDataContainer& RyCalendarHandler::getShiftTexts() { return entries_->texts(); }

GfDataContainer& RyCalendarHandler::getIntervalHighlights() { return entries_->highlights(); }

void RyCalendarHandler::releaseIntervalHighlights() {
  global_.releaseGfObjects();
  withoutProfile_.releaseGfObjects();
  releaseGfObjects();
}

void RyCalendarHandler::applyToChart(RyBarChart& chart) {
  // A change of the global calendar puts the filled calendars of the list out of date, so they are
  // filled anew before scales and nodes ask for them.
  noteDefinitionChange(global_);
  applyPendingIntervals();
  chart.updates().whileSuspended([&] {
    chart.getTimeScaleHandler().reassignAllCalendars();
    project_.nodeCalendars().changeAllNodeCalendars();
  });
  const QuietErrors quiet(*project_.getClient());
  // Scales and nodes have their present calendars now, so those of deleted ones can go. Earlier
  // they could still be in use.
  retired_.clear();
}

// The configuration

bool RyCalendarHandler::readSettings(KlBAIniFile& ini) {
  ini.setSection(kCalendarSection);
  ini.readYesNoPrefixedString(kCurrentCalendarKey, true, currentName_);
  currentNameChanged_ = false;
  exclusiveRanges_ = ini.readBool(u"ClearIntervalOnAddProfile", false);
  global_.getProfileHandler().readSettings(ini);
  return ElementHandler::readSettings(ini);
}

void RyCalendarHandler::beforeReadElements(KlBAIniFile& ini) { convertOlderCalendars(ini); }

// Once it has a section of its own, it is current only if the configuration says so.
bool RyCalendarHandler::initializeDefaultElement(RyAttribute& element) {
  element.setDefaults(int(CalendarType::plain));
  element.setName(u"Standard");
  currentName_ = element.getName();
  currentNameChanged_ = true;
  return true;
}

void RyCalendarHandler::writeCurrentCalendar(KlBAIniFile& ini) {
  // Taking the flag back makes a second call without a new change write nothing.
  if (!std::exchange(currentNameChanged_, false)) return;
  ini.setSection(kCalendarSection);
  ini.writeYesNoPrefixedString(kCurrentCalendarKey, true, currentName_);
  noteChange();
}

// The configuration may be another one than that which was read, so the name always goes along.
void RyCalendarHandler::writeSettings(KlBAIniFile& ini) {
  currentNameChanged_ |= !currentName_.empty();
  writeCurrentCalendar(ini);
  global_.getProfileHandler().writeSettings(ini);
  ElementHandler::writeSettings(ini);
}

void RyCalendarHandler::handleElementUsage(KlBAElementUsageDescriptor& descriptor) {
  const bool renamesCalendar = descriptor.mode == KlBAElementUsageDescriptor::Mode::rename &&
                               descriptor.elementType == ElementType::calendar;
  if (renamesCalendar && handleUsageOfName(descriptor, currentName_)) currentNameChanged_ = true;
  global_.handleRefElementUsage(descriptor);
  if (!isAnswered(descriptor)) ElementHandler::handleElementUsage(descriptor);
}

}  // namespace app
