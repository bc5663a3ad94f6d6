/*
 * Checks that calendars, profiles, intervals and times survive being archived. New objects make a
 * round trip through the text or binary form, and the reloaded copy is compared mainly by the
 * answers it gives about work time. Literal archive texts cover older layouts and damaged data,
 * and a last test creates objects by class id. All loading goes through one shared class factory,
 * which must know the calendar classes as well as the foundation ones.
 */
#include <gtest/gtest.h>

#include "calendar/api_objects.h"
#include "calendar/patterns.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"

namespace calendar {
namespace {

using foundation::ArchiveForm;
using foundation::errorOf;

// Built once on first use: the calendar classes are registered in a local copy of the foundation's
// factory, which later calls share.
const foundation::ClassFactory& classes() {
  static const foundation::ClassFactory factory = [] {
    foundation::ClassFactory all = foundation::foundationClasses();
    registerCalendarClasses(all);
    return all;
  }();
  return factory;
}

class CalendarArchives : public testing::Test {
 protected:
  // Writes the object and reads it back into the fixture's system, with which the original was
  // created too.
  template <class T>
  Ref<T> reload(T* object, ArchiveForm form) const {
    return foundation::roundTrip(object, form, system.get(), classes());
  }

  Ref<foundation::KlBaseSystem> system = makeSystem(true);
};

// The hour length of zero is archived deliberately. After loading, the two hours from kMonday must
// still count as 2.
TEST_F(CalendarArchives, GiveEveryUnitASecondAtLeast) {
  const auto calendar = make<KlCalendar>(system.get());
  calendar->durationMode = true;
  calendar->workHourSeconds = 0;
  const auto loaded = reload(calendar.get(), ArchiveForm::binary);
  EXPECT_EQ(loaded->calcDuration(kMonday + 2 * kHour, kMonday, TimeUnit::hour), 2);
}

// Combines cyclic shifts, a yearly day off, profiles limited to a range, and single exceptions in
// one calendar. Its answers over 60 days are recorded before archiving and compared with those of
// the copy, for both archive forms.
TEST_F(CalendarArchives, KeepTheAnswersOfCalendars) {
  // Turns hours after kMonday into a moment, so that at(130) matches the 130 in the text of
  // workOf.
  const auto at = [](int hour) { return kMonday + static_cast<Seconds>(hour) * kHour; };
  const auto shifts = make<GsVariableProfile>(system.get());
  shifts->addWorkInterval(*makeInterval(system.get(), 0, 9 * kHour, 50));
  shifts->addNonWorkInterval(*makeInterval(system.get(), 0, 5 * kHour));
  shifts->addItem(makeWorkday(system.get()).get());
  shifts->compensatesDaylightSaving = false;
  const auto year = make<GsYearProfile>(system.get());
  const auto day = makeTime(system.get(), TimeField::dayInMonth, 6);
  day->setComponent(TimeField::month, 6);
  year->addNonWorkTime(*day);

  const auto calendar = make<KlCalendar>(system.get());
  calendar->addProfile(makeWeek(system.get()).get());
  calendar->addProfile(year.get());
  calendar->addProfile(shifts.get(), makeInterval(system.get(), at(200), at(300)).get());
  const auto holidays = makeInterval(system.get(), at(500), at(700));
  holidays->rangeUse = 3;
  calendar->addProfile(make<GsProfile>(system.get()).get(), holidays.get());
  calendar->addNonWorkInterval(*makeInterval(system.get(), at(10), at(12)));
  const auto overtime = makeInterval(system.get(), at(130), at(140), 150);
  overtime->userCode = 7;
  calendar->addWorkInterval(*overtime);
  calendar->durationMode = true;
  calendar->workDaySeconds = 8 * kHour;
  calendar->roundTimes = false;
  calendar->setName(u"Werft");

  const std::string work = workOf(*calendar, kMonday, 60);
  // Makes sure the recorded answer contains the overtime; otherwise two equally empty answers
  // would pass the comparison below.
  EXPECT_NE(work.find("130-140:150%"), std::string::npos) << work;
  const std::uint32_t holders = year->referenceCount();
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlCalendar> loaded = reload(calendar.get(), form);
    EXPECT_EQ(workOf(*loaded, kMonday, 60), work);
    // The user code is asked for separately, at hour 131, which lies inside the overtime from 130
    // to 140.
    EXPECT_EQ(loaded->getIntAfterRefTime(at(131)).userCode, 7);
    EXPECT_EQ(loaded->addDuration(at(8), 3, TimeUnit::day),
              calendar->addDuration(at(8), 3, TimeUnit::day));
    EXPECT_EQ(loaded->getName(), u"Werft");
  }
  // Each loaded copy is released at the end of its round, so neither writing nor reading may leave
  // an extra reference to the original profile or drop one.
  EXPECT_EQ(year->referenceCount(), holders);
}

// One member works on two days, the other on five. With everyMember only the common time counts,
// hence two stretches, the second 24 hours after the first. A lost mode or member would change
// that.
TEST_F(CalendarArchives, KeepMergeCalendars) {
  const auto merged = make<KlMergeCalendar>(system.get());
  for (const int lastWorkday : {2, 5}) {
    const auto member = make<KlCalendar>(system.get());
    member->addProfile(makeWeek(system.get(), lastWorkday).get());
    merged->addCalendar(member.get());
  }
  merged->setMergeMode(GsMergeCalendar::Mode::everyMember);
  const Ref<KlMergeCalendar> loaded = reload(merged.get(), ArchiveForm::text);
  EXPECT_EQ(workOf(*loaded, kMonday, 7), "7-15 31-39");  // in summer
}

// The date is passed along with the data because the layout to be read depends on the archive's
// age. The default type serves calls that only expect an error.
template <class T = KlObject>
Ref<T> load(std::string_view data, const char* date) {
  return foundation::loadText<T>(data, date, classes());
}

TEST(OldCalendarArchives, AreRead) {
  // Moments and their units were objects, recurrent times had bytes, intervals less to say.
  const auto moment =
      load<GsUniqueTime>("#2510.1,[1]#1001.2,[1]#2501.3,[1]3547670400,6,1,", "01.01.1999");
  EXPECT_EQ(moment->getSeconds(), kMonday);
  EXPECT_EQ(moment->getUnit(), TimeUnit::hour);
  const auto time = load<GsRecurrentTime>("#2511.1,[1]1994,6,3,1,8,30,0,", "01.01.1995");
  EXPECT_EQ(time->getComponent(TimeField::minute), 30);
  // This interval ends without a percentage, so the default of 100 has to apply; the next one
  // carries a single further number, which becomes the user code.
  EXPECT_EQ(load<GsInterval>("#2506.1,[1]~~", "01.01.1996")->percentage, 100);
  EXPECT_EQ(load<GsInterval>("#2506.1,[1]~~5,", "01.01.1997")->userCode, 5);
  EXPECT_EQ(errorOf([] { load("#2203.1,[1]", "18.10.1994"); }), 523);
}

// The merge calendar is object 1 here, and the list at the end refers to @1, the calendar itself.
// Were it accepted as a member, a question about work time would lead back to itself without end.
TEST(DamagedCalendarArchives, MakeNoCalendarItsOwnMember) {
  const auto merged = load<KlMergeCalendar>(
      "#2219.1,[1]1,#6.2,[1]0,86400,3600,60,1,#6.3,[1]2,0,~0,2,@1,@2,", "08.09.2015");
  EXPECT_FALSE(merged->isWorktime(kMonday));
}

// isA may differ from the id asked for: 2213 yields an object that reports 2208. Nor does isKindOf
// always accept an object's own id, as 2203 shows, so both lists are needed to pin the answers.
TEST(CalendarClasses, HaveTheirKinds) {
  const struct {
    ClassId id;
    ClassId is;
    std::vector<ClassId> kinds, others;
  } cases[] = {
      {2203, 2203, {2500, 2515, 1}, {2203}},
      {2219, 2219, {2500}, {2219}},
      {2204, 2204, {2204, 2507}, {2504}},
      {2207, 2207, {2207, 2504, 2507}, {}},
      {2208, 2208, {2208, 2506}, {}},
      {2213, 2208, {2506}, {}},
      {2513, 2506, {2506}, {2208}},
      {2209, 2209, {1}, {2209, 2511}},
      {2210, 2210, {2210, 2510}, {}},
      {2205, 2205, {1}, {2205}},
      {2509, 2509, {94}, {2509}},
  };
  for (const auto& c : cases) {
    const Ref<KlObject> object = classes().getNewObject(c.id, nullptr);
    EXPECT_EQ(object->isA(), c.is);
    for (const ClassId kind : c.kinds) EXPECT_TRUE(object->isKindOf(kind)) << c.id << " " << kind;
    for (const ClassId kind : c.others) EXPECT_FALSE(object->isKindOf(kind)) << c.id << " " << kind;
  }
  // These ids cannot be created, although 2500 serves as a kind of other classes above.
  for (const ClassId id : {2500, 2508, 2512}) {
    EXPECT_EQ(errorOf([&] { classes().getNewObject(id, nullptr); }), 1001) << id;
  }
}

}  // namespace
}  // namespace calendar
