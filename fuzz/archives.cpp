// The objects of archives, in text form: loaded, used and stored again.

#include "calendar/api_objects.h"
#include "calendar/patterns.h"
#include "foundation/axis/time_axis.h"
#include "foundation/collections/dictionary.h"
#include "foundation/collections/linked_list.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/set.h"
#include "foundation/core/error.h"
#include "foundation/round_trip.h"
#include "fuzz/fuzzer.h"

using namespace calendar;
using namespace foundation;

// The objects of a damaged file can hold one another in a circle, and then they stay.
extern "C" int __lsan_is_turned_off() { return 1; }

// Built on the first call and then shared by all runs. It starts from the foundation classes
// because a file can hold collections and strings as well as calendar objects, and loadText gets
// one factory for both.
static const ClassFactory& classes() {
  static const ClassFactory factory = [] {
    ClassFactory all = foundationClasses();
    registerCalendarClasses(all);
    return all;
  }();
  return factory;
}

// Puts several sources of work time into one calendar: a week without an interval of its own,
// shifts for nine days from Monday on, and one free day, the Tuesday, inside those nine.
static Ref<KlCalendar> shiftCalendar(KlSystem* system) {
  const auto shifts = make<GsVariableProfile>(system);
  shifts->addWorkInterval(*makeInterval(system, 0, 9 * kHour, 50));
  shifts->addItem(makeWorkday(system).get());
  const auto calendar = make<KlCalendar>(system);
  calendar->addProfile(makeWeek(system).get());
  calendar->addProfile(shifts.get(), makeInterval(system, kMonday, kMonday + 9 * kDay).get());
  calendar->addNonWorkInterval(*makeInterval(system, kMonday + kDay, kMonday + 2 * kDay));
  calendar->durationMode = true;
  return calendar;
}

static Ref<KlTimeAxis> axisWithout(KlCalendar* freeTime, KlSystem* system) {
  const auto section = make<KlTimeSection>(system);
  section->setStartTime(kMonday);
  section->setCalendar(freeTime);
  const auto axis = make<KlTimeAxis>(system);
  axis->setStartTime(kMonday);
  axis->setEndTime(kMonday + 30 * kDay);
  axis->addSection(section.get());
  return axis;
}

// Each root object becomes a file of its own: a calendar, a merge of one calendar, an axis, and a
// list that nests a set and an empty linked list.
std::vector<std::string> fuzz::samples() {
  KlSystem* const system = defaultSystem();
  const auto merged = make<KlMergeCalendar>(system);
  merged->addCalendar(shiftCalendar(system).get());
  const auto list = make<KlOrdCltn>();
  const auto set = make<KlSet>();
  set->add(new KlString(u"in a set"));
  list->add(set.get());
  list->add(new KlDoubleLinkedList());

  std::vector<std::string> files;
  for (const Ref<KlObject>& object : std::initializer_list<Ref<KlObject>>{
           shiftCalendar(system), merged, axisWithout(shiftCalendar(system).get(), system), list}) {
    files.push_back(objectData(object.get(), ArchiveForm::text));
  }
  return files;
}

// A KlError counts as a refusal and ends the run quietly; an exception of another type leaves this
// function.
void fuzz::use(std::string_view file) {
  try {
    const Ref<KlObject> object = loadText(file, "08.09.2015", classes());
    // The samples are text, so this is where the binary writer runs; its result is dropped.
    objectData(object.get(), ArchiveForm::binary);
    if (auto* const calendar = dynamic_cast<GsCalendar*>(object.get())) {
      // Twenty days reach past the nine days of shifts in the sample, into time where only the
      // week counts.
      calendar->calcDuration(kMonday + 20 * kDay, kMonday, TimeUnit::hour);
      calendar->getWorkPeriods(kMonday, kMonday + 20 * kDay);
    }
    if (auto* const axis = dynamic_cast<KlTimeAxis*>(object.get())) {
      axis->timeToTWorld(kMonday + 3 * kDay);
      axis->tWorldToTime(500);
    }
  } catch (const KlError&) {
  }
}
