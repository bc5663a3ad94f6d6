#include "foundation/axis/time_axis.h"

#include <gtest/gtest.h>

#include <random>

#include "foundation/axis/numeric_axis.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"
#include "foundation/time/time.h"

namespace foundation {
namespace {

constexpr Seconds kDay = 86400, kHour = 3600;
constexpr Seconds kMonday = 3547670400;  // 3 June 2013

constexpr std::int32_t code(TimeUnit unit) { return static_cast<std::int32_t>(unit); }

// Works in the periods that it is given.
struct PeriodCalendar : WorkCalendar {
  std::vector<Period> periods;
  // A new value tells users of the calendar that its periods have changed.
  std::uint32_t stamp = 0;

  std::vector<Period> getWorkPeriods(Seconds from, Seconds to) override {
    std::vector<Period> cut;
    for (const Period& period : periods) {
      // Each period is cut to the span asked for, and dropped if nothing remains. The result keeps
      // the order of the list, so the list has to be sorted by start.
      const Period inside{std::max(period.start, from), std::min(period.end, to)};
      if (inside.start < inside.end) cut.push_back(inside);
    }
    return cut;
  }
  std::uint32_t getWorkStamp() const override { return stamp; }
};

// Monday to Friday from one hour to another, for ten weeks.
Ref<PeriodCalendar> weekdays(Seconds from = 0, Seconds to = 24) {
  const Ref<PeriodCalendar> calendar = make<PeriodCalendar>();
  for (Seconds day = 0; day < 70; ++day) {
    const Seconds midnight = kMonday + day * kDay;
    // Day 0 is a Monday, so remainders 5 and 6 are the weekend; 70 days give 50 periods.
    if (day % 7 < 5) {
      calendar->periods.push_back({midnight + from * kHour, midnight + to * kHour});
    }
  }
  return calendar;
}

class TimeAxis : public testing::Test {
 protected:
  TimeAxis() {
    axis_.setStartTime(kMonday);
    axis_.setEndTime(kMonday + 70 * kDay);
  }
  // On the axis from a time on.
  KlTimeSection* add(Seconds start, TimeUnit unit = TimeUnit::day, double width = 300) {
    const Ref<KlTimeSection> section = make<KlTimeSection>();
    section->setBasicUnit(code(unit));
    section->setBasicUnitWidth(width);
    section->setStartTime(start);
    axis_.addSection(section.get());
    return section.get();
  }
  std::int32_t world(Seconds time) const { return axis_.timeToWorld(time); }

  Local<KlTimeAxis> axis_;
};

TEST_F(TimeAxis, StaysWithin32BitsWhenItGrows) {
  constexpr std::int32_t kFiveMetres = 500000;
  KlTimeSection* const section = add(kMonday, TimeUnit::day, kFiveMetres);
  EXPECT_EQ(world(kMonday + kDay), kFiveMetres);
  // At the old width this would need 8000 * 500,000 = 4,000,000,000, beyond the 2,147,483,647 of
  // 32 signed bits. The axis narrows the section instead, but not below what the next check
  // demands.
  axis_.setEndTime(kMonday + 8000 * kDay);
  EXPECT_GT(world(kMonday + 8000 * kDay), 1'000'000'000);
  EXPECT_LT(section->getBasicUnitWidth(), kFiveMetres);
  axis_.setStartTime(kMonday - 8000 * kDay);
  // The Monday is now in the middle of 16,000 days, so its place is half of the end, give or take
  // rounding.
  EXPECT_NEAR(world(kMonday), world(kMonday + 8000 * kDay) / 2, 1);
}

TEST_F(TimeAxis, PlacesTimesInSectionsOfDifferentScale) {
  add(kMonday);
  add(kMonday + 10 * kDay, TimeUnit::hour, 10);
  const struct {
    Seconds time;
    std::int32_t world;
  } cases[] = {
      {0, 0},
      {kDay / 2, 150},
      {10 * kDay, 3000},
      {10 * kDay + 6 * kHour, 3060},
      {70 * kDay, 3000 + 60 * 240},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(world(kMonday + c.time), c.world);
    EXPECT_EQ(axis_.tWorldToTime(c.world), kMonday + c.time);
  }
  // The time at which two sections meet still belongs to the earlier one.
  EXPECT_EQ(axis_.getSection(kMonday + 10 * kDay), axis_.getSections().at(0));
  EXPECT_EQ(axis_.getSection(kMonday - 1), nullptr);

  const Seconds behind = kMonday + 70 * kDay + 1;
  EXPECT_EQ(errorOf([&] { world(behind); }), 351);
  EXPECT_EQ(errorOf([&] { axis_.tWorldToTime(17401); }), 351);
  EXPECT_EQ(errorOf([&] { axis_.getEndOfPeriod(behind); }), 351);
  // When tolerated, a time behind the end is held at the end, 3000 + 60 * 240 = 17400, but a place
  // behind it has no time and gives 0.
  EXPECT_EQ(axis_.timeToWorld(behind, KlTimeAxis::Outside::tolerated), 17400);
  EXPECT_EQ(axis_.tWorldToTime(17401, 0, KlTimeAxis::Outside::tolerated), 0u);
}

TEST_F(TimeAxis, FoldsWeeksIntoDays) {
  KlTimeSection* section = add(kMonday);
  section->setPeriodLength(kDay);
  // A range is now a week whose seven days share one width of 300. Wednesday noon of the second
  // week is at 300 + 150 = 450, and its period index 2 tells it from the other days there.
  section->setPeriodsPerRange(7);
  const Seconds wednesdayNoon = kMonday + 9 * kDay + kDay / 2;
  EXPECT_EQ(world(wednesdayNoon), 450);
  EXPECT_EQ(axis_.getPeriodIndex(wednesdayNoon), 2);
  EXPECT_EQ(axis_.tWorldToTime(450, 2), wednesdayNoon);
  // An index that is too large is held at the last period, Sunday, four days after Wednesday.
  EXPECT_EQ(axis_.tWorldToTime(450, 99), wednesdayNoon + 4 * kDay);
  // At the very start of the axis the index does not count.
  EXPECT_EQ(axis_.tWorldToTime(0, 3), kMonday);
  EXPECT_EQ(world(kMonday + 70 * kDay), 3000);
  EXPECT_TRUE(axis_.isFoldedAt(kMonday));

  // Ends of periods and ranges are inclusive, hence one second before the next start; the world
  // range below likewise ends at 599.
  EXPECT_EQ(axis_.getEndOfPeriod(wednesdayNoon), kMonday + 10 * kDay - 1);
  EXPECT_EQ(axis_.getStartOfRange(wednesdayNoon), kMonday + 7 * kDay);
  EXPECT_EQ(axis_.getEndOfRange(wednesdayNoon), kMonday + 14 * kDay - 1);
  const WorldRange period = axis_.getPeriodWorldRange(wednesdayNoon);
  EXPECT_EQ(period.from, 300);
  EXPECT_EQ(period.to, 599);

  // The next section starts with a whole week, and moves with the folding.
  KlTimeSection* next = add(kMonday + 10 * kDay);
  // Day 10 lies inside the second week, so the start is pulled back to day 7. With ranges of two
  // days, it moves on from day 7 to day 6.
  EXPECT_EQ(next->getStartTime(), kMonday + 7 * kDay);
  EXPECT_EQ(section->getEndTime(), next->getStartTime());
  EXPECT_EQ(next->getWorldStart(), 300);
  section->setPeriodsPerRange(2);
  EXPECT_EQ(next->getStartTime(), kMonday + 6 * kDay);
  EXPECT_EQ(axis_.getMaxPeriodsPerRange(kMonday, kMonday + 1), 2);
  EXPECT_EQ(axis_.getMaxPeriodsPerRange(kMonday + 6 * kDay, kMonday + 7 * kDay), 1);
}

TEST_F(TimeAxis, HidesTimeWithoutWork) {
  const Ref<PeriodCalendar> calendar = weekdays();
  KlTimeSection* section = add(kMonday);
  section->setCalendar(calendar.get());
  const Seconds saturday = kMonday + 5 * kDay, nextMonday = kMonday + 7 * kDay;
  // Five working days take 1500, and the whole weekend shares that place with the Monday after it.
  for (const Seconds time : {saturday, saturday + kDay / 2, nextMonday}) {
    EXPECT_EQ(world(time), 1500);
  }
  // Of all times at this place, the reverse way picks the one at which work resumes.
  EXPECT_EQ(axis_.tWorldToTime(1500), nextMonday);
  EXPECT_EQ(world(kMonday + 70 * kDay), 50 * 300);
  // The last weekend has no Monday to go on to, so its place leads to the end of the axis.
  EXPECT_EQ(axis_.tWorldToTime(50 * 300), kMonday + 70 * kDay);

  EXPECT_TRUE(axis_.isInNonWorkPeriod(saturday));
  EXPECT_FALSE(axis_.isInNonWorkPeriod(nextMonday));
  EXPECT_EQ(axis_.skipNonWorkForward(saturday), nextMonday);
  EXPECT_EQ(axis_.skipNonWorkForward(nextMonday + 1), nextMonday + 1);
  EXPECT_EQ(axis_.skipNonWorkForward(saturday + 63 * kDay), std::nullopt);
  // Going back stops at Saturday midnight, which is the end of Friday's period.
  EXPECT_EQ(section->skipNonWorkBackward(nextMonday - 1), saturday);

  for (const Seconds time : {saturday, saturday + kDay / 2, nextMonday}) {
    EXPECT_EQ(axis_.firstAtPlaceOf(time), saturday);
    EXPECT_EQ(axis_.lastAtPlaceOf(time), nextMonday);
  }
  // Times with a place of their own come back unchanged, and so do times outside the axis.
  for (const Seconds time : {saturday - 1, nextMonday + 1, kMonday - kDay, kMonday + 99 * kDay}) {
    EXPECT_EQ(axis_.firstAtPlaceOf(time), time);
    EXPECT_EQ(axis_.lastAtPlaceOf(time), time);
  }
  // The day before the axis counts in full and the two weeks add five working days each: 1 + 5 + 5
  // = 11.
  EXPECT_EQ(axis_.shownBetween(kMonday - kDay, nextMonday + 6 * kDay), 11 * kDay);
  // Backwards the result is negative, and only Monday's one hour is counted.
  EXPECT_EQ(axis_.shownBetween(nextMonday + kHour, saturday + kHour), -3600);

  // The temporary Ref is gone after this statement, so the section has to hold the calendar
  // itself.
  section->setCalendar(make<PeriodCalendar>().get());  // never works
  EXPECT_EQ(world(nextMonday), 0);
  section->setCalendar(nullptr);
  EXPECT_EQ(world(nextMonday), 2100);

  // A calendar that changed is asked again; the axis is laid out when it is set.
  calendar->periods.push_back({saturday, saturday + kDay});
  // Saturday was appended last and has to move between Friday and Monday, since getWorkPeriods
  // returns list order. Without the new stamp the same calendar object would look unchanged.
  std::ranges::sort(calendar->periods, {}, &WorkCalendar::Period::start);
  ++calendar->stamp;
  section->setCalendar(calendar.get());
  EXPECT_EQ(world(nextMonday), 1800);
}

TEST_F(TimeAxis, HidesWholeRangesOfFoldedSections) {
  KlTimeSection* section = add(kMonday);
  section->setPeriodLength(12 * kHour);
  section->setPeriodsPerRange(2);  // both halves of a day on top of each other
  // Work fills one hour a day, yet a range is shown or hidden as a whole: a single hour keeps both
  // halves of its day visible.
  section->setCalendar(weekdays(8, 9).get());
  const Seconds nextMonday = kMonday + 7 * kDay;
  EXPECT_FALSE(axis_.isInNonWorkPeriod(kMonday + 20 * kHour));  // of a day with work
  EXPECT_TRUE(axis_.isInNonWorkPeriod(nextMonday - 1));
  // Skipping goes to the work itself, 8 o'clock, not to the start of the shown range.
  EXPECT_EQ(axis_.skipNonWorkForward(nextMonday - 1), nextMonday + 8 * kHour);
  EXPECT_EQ(section->skipNonWorkBackward(nextMonday - 1), kMonday + 4 * kDay + 9 * kHour);
  // A folded day takes only its 12 hours, 150. Monday 18:00 is 6 hours into the second half, thus
  // at 750 + 75 with index 1.
  EXPECT_EQ(world(nextMonday), 5 * 150);
  EXPECT_EQ(world(nextMonday + 18 * kHour), 5 * 150 + 75);
  EXPECT_EQ(axis_.tWorldToTime(5 * 150 + 75, 1), nextMonday + 18 * kHour);
}

// Compares with a count second by second.
TEST_F(TimeAxis, CountsShownTimeLikeAStopwatch) {
  // The fixed seed repeats the same numbers in each run, so a failing round can be found again.
  std::mt19937 random(1);
  const auto upTo = [&](int most) { return static_cast<Seconds>(random() % (most + 1)); };
  for (int round = 0; round < 200; ++round) {
    const Ref<PeriodCalendar> calendar = make<PeriodCalendar>();
    // Periods begin up to 100 seconds before or after the start and run past any possible end.
    // Lengths and gaps may be 0, so empty and touching periods occur too.
    for (Seconds time = 900 + upTo(200); time < 1400; time += upTo(60)) {
      const Seconds start = time;
      time += upTo(40);
      calendar->periods.push_back({start, time});
    }
    const Seconds start = 1000, end = start + 1 + upTo(300), range = 1 + upTo(2) * upTo(20);
    ShownTime shown;
    shown.count({start, end, range, 0}, *calendar);

    // One entry more than the span has seconds, because the end itself is asked about as well.
    std::vector<bool> isShown(end - start + 1);
    for (Seconds time = start; time <= end; ++time) {
      // Gives the start of the range around the time: from 1000 with ranges of 7, time 1017
      // belongs to 1000 + 17 / 7 * 7 = 1014.
      const Seconds first = start + (time - start) / range * range;
      isShown[time - start] =
          !calendar->getWorkPeriods(first, std::min(first + range, end + 1)).empty();
    }
    Seconds count = 0;
    // Here count is the number of shown seconds before the time. That is what before has to
    // answer, and at has to lead from it back to the time if it is shown.
    for (Seconds time = start; time <= end; ++time) {
      ASSERT_EQ(shown.before(time), count) << "round " << round << " time " << time;
      ASSERT_EQ(shown.includes(time), isShown[time - start]);
      if (isShown[time - start]) {
        ASSERT_EQ(shown.at(count++), time);
      }
    }
    // With the shown seconds used up, at stays at the end.
    ASSERT_EQ(shown.at(count), end);
  }
}

TEST_F(TimeAxis, KeepsItsSectionsJoined) {
  KlTimeSection* first = add(0);  // the only section starts with the axis
  EXPECT_EQ(first->getStartTime(), kMonday);
  KlTimeSection* third = add(kMonday + 20 * kDay);
  KlTimeSection* second = add(kMonday + 10 * kDay);
  // Lists where the sections end, in days, and checks on the way that each end time is placed at
  // the section's own world end.
  const auto ends = [&] {
    std::vector<Seconds> days;
    for (const KlTimeSection* section : as<KlTimeSection>(axis_.getSections())) {
      days.push_back((section->getEndTime() - kMonday) / kDay);
      EXPECT_EQ(world(section->getEndTime()), section->getWorldEnd());
    }
    return days;
  };
  using Days = std::vector<Seconds>;
  EXPECT_EQ(ends(), (Days{10, 20, 70}));
  // Moving a start also moves the end of the section in front, from day 10 to day 5.
  second->setStartTime(kMonday + 5 * kDay);
  EXPECT_EQ(ends(), (Days{5, 20, 70}));
  axis_.setEndTime(kMonday + 30 * kDay);
  EXPECT_EQ(ends(), (Days{5, 20, 30}));
  axis_.removeSection(second);
  // The section in front fills the gap; once the first is removed as well, the one behind is
  // stretched back to the axis start.
  EXPECT_EQ(ends(), (Days{20, 30}));
  axis_.removeSection(first);
  EXPECT_EQ(ends(), (Days{30}));
  EXPECT_EQ(third->getStartTime(), kMonday);
  add(kMonday);  // an empty one in front
  EXPECT_EQ(ends(), (Days{0, 30}));
  add(kMonday + 30 * kDay);  // and one behind
  EXPECT_EQ(ends(), (Days{0, 30, 30}));

  // Each removal shifts the list, so the first is taken until none is left; an axis without
  // sections cannot place even its own start.
  while (!axis_.getSections().isEmpty()) {
    axis_.removeSection(static_cast<KlSection*>(axis_.getSections().at(0)));
  }
  EXPECT_EQ(errorOf([&] { world(kMonday); }), 351);
}

TEST_F(TimeAxis, RefusesSectionsThatDoNotFit) {
  const auto errorOfAdding = [&](Seconds start) { return errorOf([&] { add(start); }); };
  add(kMonday);
  KlTimeSection* section = add(kMonday + kDay);
  // A start of 0 counts as unset. The first section would take the start of the axis instead, but
  // a later one is refused.
  EXPECT_EQ(errorOfAdding(0), 322);
  EXPECT_EQ(errorOfAdding(kMonday - 1), 351);
  EXPECT_EQ(errorOfAdding(kMonday + 71 * kDay), 351);
  EXPECT_EQ(errorOf([&] { axis_.addSection(section); }), 363);
  const Ref<KlTimeSection> stranger = make<KlTimeSection>();
  EXPECT_EQ(errorOf([&] { axis_.removeSection(stranger.get()); }), 362);
  EXPECT_EQ(errorOf([&] { axis_.addSection(make<KlNumericSection>().get()); }), 11);

  Local<KlTimeAxis> empty;
  // The axis needs its own span first: 322 while it has no start, 323 while it has no end.
  EXPECT_EQ(errorOf([&] { empty.addSection(stranger.get()); }), 322);
  empty.setStartTime(kMonday);
  EXPECT_EQ(errorOf([&] { empty.addSection(stranger.get()); }), 323);
}

TEST_F(TimeAxis, KeepsWidthsWhenItWouldOverflow) {
  KlTimeSection* first = add(kMonday);
  KlTimeSection* second = add(kMonday + 10 * kDay);
  // Sixty days of that width do not fit into 32 bits, so the call answers false and the old width
  // stays.
  EXPECT_FALSE(second->setBasicUnitWidth(1e9));
  EXPECT_EQ(second->getBasicUnitWidth(), 300);
  // The first would reach 10 * 300 * 120,000 = 360,000,000, the second 2,160,000,000, which is too
  // much. Scaling is all or nothing, so the first keeps its width too.
  EXPECT_FALSE(axis_.scaleSectionWidths(120000));  // the first alone would fit
  EXPECT_EQ(first->getBasicUnitWidth(), 300);
  EXPECT_EQ(world(kMonday + 70 * kDay), 21000);
  EXPECT_TRUE(axis_.scaleSectionWidths(0.5));
  EXPECT_EQ(world(kMonday + 70 * kDay), 10500);

  // All of a section without width is at its start.
  EXPECT_TRUE(first->setBasicUnitWidth(0));
  EXPECT_EQ(world(kMonday + 5 * kDay), 0);
  EXPECT_EQ(axis_.tWorldToTime(0), kMonday);
  // The second section now starts at 0, and two of its days at the halved width of 150 make 300.
  EXPECT_EQ(world(kMonday + 12 * kDay), 300);

  // Nor do seconds come with the width of days.
  EXPECT_TRUE(second->setBasicUnitWidth(500));
  // Kept per second, 500 would need 2,592,000,000 for sixty days. The place therefore stays at two
  // days of 500, until a width per second is set: 172,800 * 0.01 = 1728.
  second->setBasicUnit(code(TimeUnit::second));
  EXPECT_EQ(world(kMonday + 12 * kDay), 1000);
  EXPECT_TRUE(second->setBasicUnitWidth(0.01));
  EXPECT_EQ(world(kMonday + 12 * kDay), 1728);
}

TEST_F(TimeAxis, BearsPeriodsOfAnyLength) {
  KlTimeSection* section = add(kMonday);
  section->setPeriodLength(65536);
  // 65536 * 65536 is 2^32, one more than 32 bits can hold, so the end of the range is held at the
  // largest value.
  section->setPeriodsPerRange(65536);
  EXPECT_EQ(world(kMonday + 65536 + 43200), 150);
  EXPECT_EQ(axis_.getStartOfRange(kMonday + 99), kMonday);
  EXPECT_EQ(axis_.getEndOfRange(kMonday + 99), 4294967295u);
  section->setPeriodLength(kDay);
  // No periods per range works like one, so the range is the day itself.
  section->setPeriodsPerRange(0);
  EXPECT_EQ(axis_.getStartOfRange(kMonday + kDay + 99), kMonday + kDay);
  // Without a length, a period is just the second asked about.
  section->setPeriodLength(0);
  EXPECT_EQ(axis_.getEndOfPeriod(kMonday + 99), kMonday + 99);
}

TEST_F(TimeAxis, ComesBackFromArchives) {
  add(kMonday, TimeUnit::day, 0.125)->setUserNumber(7);
  KlTimeSection* second = add(kMonday + 14 * kDay, TimeUnit::hour, 10);
  second->setPeriodLength(kHour);
  second->setPeriodsPerRange(24);
  second->marksHiddenTime = true;
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlTimeAxis> loaded = roundTrip<KlTimeAxis>(&axis_, form);
    // Steps of 7 hours share no divisor with the 24 folded periods, so in time they meet every
    // hour of the day.
    for (Seconds time = kMonday; time <= axis_.getEndTime(); time += 7 * kHour) {
      ASSERT_EQ(loaded->timeToWorld(time), world(time));
    }
    EXPECT_EQ(loaded->getStartTime(), kMonday);
    const auto* section = static_cast<KlTimeSection*>(loaded->getSections().at(1));
    EXPECT_TRUE(section->marksHiddenTime);
    // A loaded section has to point to the loaded axis, not to the one that was stored.
    EXPECT_EQ(section->getAxis(), loaded.get());
    EXPECT_EQ(static_cast<KlTimeSection*>(loaded->getSections().at(0))->getUserNumber(), 7);
  }
}

// An axis with one section, as archives held them in 1994.
struct OldSection : KlObject {
  KL_CLASS(2201)
  void fields(Fields& f) override {
    Archive& archive = f.archive();
    // The archive is read back in sequence, so the order and kind of these calls are the layout
    // itself and must not change.
    archive.store(nullptr);
    for (const Seconds time : {kMonday, kMonday + 10 * kDay}) {
      archive.store(make<KlTime>(nullptr, time).get());
    }
    for (const int value : {0, 9999, code(TimeUnit::hour), 10, 3600}) archive.writeLong(value);
    // The width is held per second here: ten days are 864,000 seconds, which gives the 2400
    // expected after loading.
    archive.writeDouble(10.0 / 3600);
  }
};
struct OldAxis : KlObject {
  KL_CLASS(2200)
  void fields(Fields& f) override {
    const Ref<KlOrdCltn> sections = make<KlOrdCltn>();
    sections->add(make<OldSection>().get());
    // The sections come before the start and end of the axis, each time stored as an object.
    f.archive().store(sections.get());
    for (const Seconds time : {kMonday, kMonday + 10 * kDay}) {
      f.archive().store(make<KlTime>(nullptr, time).get());
    }
  }
};

TEST_F(TimeAxis, IsReadFromOldArchives) {
  const ScratchFolder folder;
  const KlString name((folder / "old").c_str());
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const auto archiver = makeArchiver(form);
    // Set before storing, so that the archive is dated old and loading takes the old layout. What
    // goes in as OldAxis is then loaded as a KlTimeAxis.
    archiver->setVersionDate("08.09.1994\n");
    archiver->openStore(name);
    archiver->startStore(make<OldAxis>().get());
    archiver->finishStore();
    archiver->openLoad(name);
    const auto axis = archiver->startLoad<KlTimeAxis>();
    EXPECT_EQ(axis->timeToWorld(kMonday + 10 * kDay), 2400);
  }
}

}  // namespace
}  // namespace foundation
