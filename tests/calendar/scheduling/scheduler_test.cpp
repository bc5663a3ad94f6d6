/*
 * Checks dates, floats and result codes of the scheduler, on plans with known answers and on
 * seeded ones. A test prepares the project, its links and the options, runs the scheduler and
 * reads the results from nodes, links or the project. With only a start the plan runs forward, and
 * late dates count back from the end it reaches; with only an end it runs backward first. The
 * seeded tests know no dates in advance and check rules instead, such as that no float is negative
 * where no date is set.
 */
#include "calendar/scheduling/scheduler.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "calendar/scheduling/plan.h"

namespace calendar {
namespace {

using Type = GsLink::Type;
using Option = GsScheduler::Option;
using Mode = GsScheduler::Mode;

// A, B and D take 8 + 16 + 8 = 32 hours; A, C and D with their lags take 8 + 2 + 4 + 3 + 8 = 25.
// So C has 7 hours to spare and the others none.
Plan makeSmallNet() {
  Plan plan;
  plan.scheduler->addOptions(Option::independentFloats);
  plan.scheduler->addOptions(Option::freeBackwardFloats);
  plan.add('A', 8);
  plan.add('B', 16);
  plan.add('C', 4);
  plan.add('D', 8);
  plan.link('A', 'B');
  plan.link('A', 'C', Type::finishStart, 2);
  plan.link('B', 'D');
  plan.link('C', 'D', Type::finishStart, 3);
  return plan;
}

TEST(Scheduler, ComputesEarlyAndLateDatesAndFloats) {
  Plan plan = makeSmallNet();
  plan.project->given.start = at(4, 8);
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  // The start is a Thursday, so B works on Friday and, after the weekend, on Monday. C has to end
  // 3 hours before D, on Monday at 13:00 at the latest. From its early start on Friday at 10:00 to
  // Monday at 9:00 are 6 + 1 = 7 hours of work.
  const struct {
    char name;
    const char *early, *late;
    int floats;
  } expected[] = {
      {'A', "4. 8-4. 16", "4. 8-4. 16", 0},
      {'B', "5. 8-8. 16", "5. 8-8. 16", 0},
      {'C', "5. 10-5. 14", "8. 9-8. 13", 7},
      {'D', "9. 8-9. 16", "9. 8-9. 16", 0},
  };
  for (const auto& [name, early, late, floats] : expected) {
    const GsNode::Results& results = plan[name].results();
    EXPECT_EQ(Plan::toText(results.early), early) << name;
    EXPECT_EQ(Plan::toText(results.late), late) << name;
    EXPECT_EQ(results.totalFloat, floats) << name;
    EXPECT_EQ(results.freeFloat, floats) << name;
    EXPECT_EQ(results.independentFloat, floats) << name;
    EXPECT_EQ(results.freeBackwardFloat, floats) << name;
  }
}

TEST(Scheduler, GoesBackFromAnEnd) {
  Plan plan = makeSmallNet();
  // 0 stands for no start. From Wednesday 16:00 the 32 hours lead back over a weekend to Friday
  // 8:00. Early dates count from there, so C starts two hours of work after A, on Monday at 10:00.
  plan.project->given = {0, at(10, 16)};
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  EXPECT_EQ(plan.project->scheduled, (Dates{at(5, 8), at(10, 16)}));
  const struct {
    char name;
    const char *early, *late;
  } expected[] = {{'A', "5. 8-5. 16", "5. 8-5. 16"},
                  {'B', "8. 8-9. 16", "8. 8-9. 16"},
                  {'C', "8. 10-8. 14", "9. 9-9. 13"},
                  {'D', "10. 8-10. 16", "10. 8-10. 16"}};
  for (const auto& [name, early, late] : expected) {
    EXPECT_EQ(Plan::toText(plan[name].results().early), early) << name;
    EXPECT_EQ(Plan::toText(plan[name].results().late), late) << name;
  }
}

// A takes 8 hours from Monday on, B takes 4, and the project has to end on Friday.
TEST(Scheduler, PlacesActivities) {
  // The percentage is given in hundredths, 6000 for 60 %. If 6 hours are 60 %, the whole takes 10,
  // and the 4 that are left after 14:00 end on Tuesday at 10:00. Values are captured by copy, as
  // the returned function outlives this call.
  const auto progress = [](int startDay, int statusHour, int percent) {
    return [=](Plan& plan) {
      plan['B'].set(&GsNode::actualStart, at(startDay, 8));
      plan['B'].set(&GsNode::statusDate, at(1, statusHour));
      plan['B'].setPercentComplete(percent);
    };
  };
  // Only the dates of B are checked. With a lead of 3 hours it starts at 13:00, works 3 hours on
  // Monday and the last one on Tuesday. With finish to finish and 2 hours it has to end on Tuesday
  // at 10:00, so it starts on Monday at 14:00.
  const struct {
    const char* what;
    std::function<void(Plan&)> prepare;
    const char* early;  // of B
    const char* late;
  } cases[] = {
      {"finish to start", [](Plan& p) { p.link('A', 'B'); }, "2. 8-2. 12", "5. 12-5. 16"},
      {"start to start", [](Plan& p) { p.link('A', 'B', Type::startStart, 2); }, "1. 10-1. 14",
       "5. 12-5. 16"},
      {"finish to finish", [](Plan& p) { p.link('A', 'B', Type::finishFinish, 2); }, "1. 14-2. 10",
       "5. 12-5. 16"},
      {"start to finish", [](Plan& p) { p.link('A', 'B', Type::startFinish, 6); }, "1. 10-1. 14",
       "5. 12-5. 16"},
      {"start to start of A", [](Plan& p) { p.link('B', 'A', Type::startStart); }, "1. 8-1. 12",
       "5. 8-5. 12"},
      {"a lead", [](Plan& p) { p.link('A', 'B', Type::finishStart, -3); }, "1. 13-2. 9",
       "5. 12-5. 16"},
      {"starts no later than a night shift",
       [](Plan& p) {
         // A works round the clock and has to start by 2:00 at night to end by 10:00. B may start
         // no later, and its last whole hour of work before that begins on Monday at 15:00.
         p['A'].set(&GsNode::calendar, make<GsCalendar>(p.system.get()));
         p['A'].set(&GsNode::endNotLaterThan, at(2, 10));
         p.link('B', 'A', Type::startStart);
       },
       "1. 8-1. 12", "1. 15-2. 11"},
      {"a link that binds nothing", [](Plan& p) { p.link('A', 'B', Type()); }, "1. 8-1. 12",
       "5. 12-5. 16"},
      {"a milestone at the end of a day",
       [](Plan& p) {
         p.link('A', 'B');
         p['B'].set(&GsNode::duration, 0);
       },
       "1. 16-1. 16", "5. 16-5. 16"},
      {"a milestone that may not end before a morning",
       [](Plan& p) {
         // For the working time Monday 16:00 and Tuesday 8:00 are the same, but the link allows B
         // only the second.
         p['A'].set(&GsNode::startNotEarlierThan, at(2, 8));
         p.link('A', 'B', Type::startFinish);
         p['B'].set(&GsNode::duration, 0);
       },
       "2. 8-2. 8", "5. 16-5. 16"},
      {"a milestone that opens the project",
       [](Plan& p) {
         p.link('B', 'A');
         p['B'].set(&GsNode::duration, 0);
         p.project->given.end = at(1, 16);
       },
       "1. 8-1. 8", "1. 8-1. 8"},
      {"a milestone that starts with other work, by the calendar of the link",
       [](Plan& p) {
         p.link('B', 'A', Type::startStart);
         p['B'].set(&GsNode::duration, 0);
         p.project->given.end = at(1, 16);
         p.scheduler->addOptions(Option::zeroLagsByCalendar);
       },
       "1. 8-1. 8", "1. 8-1. 8"},
      {"a night shift follows",
       [](Plan& p) {
         // B has work at night, so its 4 hours run from 20:00 to midnight, though the calendar of
         // the project stops at 16:00.
         p['A'].set(&GsNode::actualEnd, at(1, 20));
         p['B'].set(&GsNode::calendar, make<GsCalendar>(p.system.get()));
         p.link('A', 'B');
       },
       "1. 20-2. 0", "5. 12-5. 16"},
      {"a night shift waits for the calendar of the link",
       [](Plan& p) {
         p['A'].set(&GsNode::actualEnd, at(1, 20));
         p['B'].set(&GsNode::calendar, make<GsCalendar>(p.system.get()));
         p.link('A', 'B');
         p.scheduler->addOptions(Option::zeroLagsByCalendar);
       },
       "2. 8-2. 12", "5. 12-5. 16"},
      {"grows to the finish",
       [](Plan& p) {
         // B could do its 4 hours from 12:00 on, but is stretched: it starts with the project and
         // ends with A.
         p.link('A', 'B', Type::finishFinish);
         p['B'].set(&GsNode::maximumDuration, 5);
       },
       "1. 8-1. 16", "5. 12-5. 16"},
      {"grows to the start",
       [](Plan& p) {
         // The late start goes back to that of A, Friday 8:00, while the late end stays at 16:00:
         // 8 hours for 4 of work.
         p.link('B', 'A', Type::startStart);
         p.scheduler->addOptions(Option::elasticBackward);
       },
       "1. 8-1. 12", "5. 8-5. 16"},
      {"has started after its last date",
       [](Plan& p) {
         // The late start lies after the late end by the clock, but there is no work between
         // Wednesday 16:00 and Thursday 8:00.
         p.link('B', 'A', Type::startStart);
         p['B'].set(&GsNode::actualStart, at(5, 8));
         p['B'].set(&GsNode::endNotLaterThan, at(3, 16));
         p.scheduler->addOptions(Option::elasticBackward);
       },
       "5. 8-5. 12", "4. 8-3. 16"},
      {"may start before the project does",
       [](Plan& p) {
         p.project->given.start = at(3, 8);
         p['B'].set(&GsNode::startNotEarlierThan, at(1, 9));
       },
       "3. 8-3. 12", "5. 12-5. 16"},
      {"has to end before the project",
       [](Plan& p) { p['B'].set(&GsNode::endNotLaterThan, at(3, 20)); }, "1. 8-1. 12",
       "3. 12-3. 16"},
      {"has started", [](Plan& p) { p['B'].set(&GsNode::actualStart, at(2, 10)); }, "2. 10-2. 14",
       "2. 10-2. 14"},
      {"starts at the status date, with less left",
       [](Plan& p) {
         p['B'].set(&GsNode::actualStart, at(2, 10));
         p['B'].set(&GsNode::statusDate, at(2, 10));
         p['B'].setRemainingDuration(1);
       },
       "2. 10-2. 11", "2. 10-2. 11"},
      {"was done on a weekend",
       [](Plan& p) {
         p['B'].set(&GsNode::actualStart, at(6, 9));
         p['B'].set(&GsNode::actualEnd, at(6, 13));
       },
       "6. 9-6. 13", "6. 9-6. 13"},
      {"has ended", [](Plan& p) { p['B'].set(&GsNode::actualEnd, at(2, 10)); }, "1. 14-2. 10",
       "1. 14-2. 10"},
      {"work is left",
       [](Plan& p) {
         // What is left goes on from the status date: 4 hours on Tuesday from 12:00 and 2 on
         // Wednesday.
         p['B'].set(&GsNode::actualStart, at(1, 8));
         p['B'].setRemainingDuration(6);
         p.project->setStatusDate(at(2, 12));
       },
       "1. 8-3. 10", "1. 8-3. 10"},
      {"60 % in 6 hours", progress(1, 14, 6000), "1. 8-2. 10", "1. 8-2. 10"},
      {"25 % in 5 hours", progress(1, 13, 2500), "1. 8-3. 12", "1. 8-3. 12"},
      {"66.67 % in 2 hours", progress(1, 10, 6667), "1. 8-1. 11", "1. 8-1. 11"},
      {"progress before the start", progress(2, 10, 5000), "2. 8-2. 12", "2. 8-2. 12"},
      {"starts as late as possible",
       [](Plan& p) { p.scheduler->addOptions(Option::startNodesLate); }, "5. 12-5. 16",
       "5. 12-5. 16"},
      {"ends as early as possible", [](Plan& p) { p.scheduler->addOptions(Option::endNodesEarly); },
       "1. 8-1. 12", "1. 8-1. 12"},
      {"forward only", [](Plan& p) { p.scheduler->mode = Mode::forwardOnly; }, "1. 8-1. 12",
       "1. 8-1. 12"},
      {"backward only", [](Plan& p) { p.scheduler->mode = Mode::backwardOnly; }, "5. 12-5. 16",
       "5. 12-5. 16"},
  };
  for (const auto& c : cases) {
    Plan plan;
    // Plan has set the start already, so both ends are fixed: early dates count from Monday and
    // late ones from Friday.
    plan.project->given.end = at(5, 16);
    plan.add('A', 8);
    plan.add('B', 4);
    c.prepare(plan);
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0) << c.what;
    EXPECT_EQ(Plan::toText(plan['B'].results().early), c.early) << c.what;
    EXPECT_EQ(Plan::toText(plan['B'].results().late), c.late) << c.what;
  }
}

// The third milestone follows work: it stands where that ends.
TEST(Scheduler, MilestonesBeforeTheWorkStandWhereItStarts) {
  // C fills a week with its 40 hours. No work lies between Friday 16:00 and Monday 8:00, so A and
  // B could stand at either; both directions have to choose the Monday, for early and late dates
  // alike.
  for (const bool forward : {true, false}) {
    Plan plan;
    for (const char name : {'A', 'B', 'D'}) plan.add(name, 0);
    plan.add('C', 40);
    plan.link('A', 'B');
    plan.link('B', 'C');
    plan.link('C', 'D');
    // From a Saturday on, or up to one; work starts on Monday.
    plan.project->given = forward ? Dates{at(6, 12), 0} : Dates{0, at(13, 12)};
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
    for (const auto& [name, dates] : {std::pair('A', "8. 8-8. 8"),
                                      {'B', "8. 8-8. 8"},
                                      {'C', "8. 8-12. 16"},
                                      {'D', "12. 16-12. 16"}}) {
      EXPECT_EQ(Plan::toText(plan[name].results().early), dates) << name;
      EXPECT_EQ(Plan::toText(plan[name].results().late), dates) << name;
    }
  }
}

TEST(Scheduler, AProjectEndsNoEarlierThanItStarts) {
  Plan plan;
  plan.add('A', 4).set(&GsNode::actualEnd, at(1, 12));
  plan.project->given.start = at(3, 8);
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  // A ended on Monday, before the project starts on Wednesday. Its end alone would put the end of
  // the project before the start.
  EXPECT_EQ(plan.project->scheduled, (Dates{at(3, 8), at(3, 8)}));
}

// A day of 8 hours of work ends at midnight.
void countInOfficeDays(const Plan& plan) {
  // The plan is const, but the project behind its Ref can be changed. Durations count in days
  // unless a node gets a unit of its own.
  const auto office = makeCalendar(plan.system.get(), makeWeek(plan.system.get()).get());
  office->roundTimes = office->durationMode = true;
  office->workDaySeconds = 8 * kHour;
  plan.project->setProjectCalendar(office.get());
  plan.project->setTimeUnit(TimeUnit::day);
}

TEST(Scheduler, CriticalActivitiesHaveTheSameDatesWhenDaysAreOfficeHours) {
  Plan plan;
  countInOfficeDays(plan);
  plan.add('A', 2);
  plan.add('M', 0);
  plan.link('A', 'M');
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  // Two days from Monday on end at the midnight after Tuesday, which is 0:00 on day 3. Going back
  // from there must not move the late dates to 16:00, where work stops.
  for (const auto& [name, dates] : {std::pair('A', "1. 8-3. 0"), std::pair('M', "3. 0-3. 0")}) {
    EXPECT_EQ(Plan::toText(plan[name].results().early), dates) << name;
    EXPECT_EQ(Plan::toText(plan[name].results().late), dates) << name;
  }
}

TEST(Scheduler, WhatStartsBeforeOthersIsCriticalWhereHoursStandBesideDays) {
  // In the first case A itself takes the whole day. In the second it is done after an hour, but
  // its start holds that of B, so it can't wait either.
  const struct {
    TimeUnit first, second;
    int lag;
    const char* dates;  // of the first
  } cases[] = {{TimeUnit::day, TimeUnit::hour, 0, "1. 8-2. 0"},
               {TimeUnit::hour, TimeUnit::day, 1, "1. 8-1. 9"}};
  for (const auto& c : cases) {
    Plan plan;
    countInOfficeDays(plan);
    plan.add('A', 1).set(&GsNode::timeUnit, c.first);
    plan.add('B', 1).set(&GsNode::timeUnit, c.second);
    plan.link('A', 'B', Type::startStart, c.lag);
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
    EXPECT_EQ(Plan::toText(plan['A'].results().early), c.dates);
    EXPECT_EQ(Plan::toText(plan['A'].results().late), c.dates);
    EXPECT_EQ(plan['A'].results().totalFloat, 0);
  }
}

// Activities of days round the hours at which others leave them.
TEST(Scheduler, BackwardPlansEndInTimeWhenHoursStandBetweenDays) {
  constexpr Type kTypes[] = {Type::finishStart, Type::finishStart, Type::startStart,
                             Type::finishFinish, Type::startFinish};
  for (unsigned seed = 0; seed < 400; ++seed) {
    std::mt19937 random(seed);
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    Plan plan;
    countInOfficeDays(plan);
    // 0:00 on day 27 is the midnight after a Friday, where a day of work can end.
    plan.project->given = {0, at(27, 0)};
    for (char name = 'A'; name <= 'F'; ++name) {
      GsNode& node = plan.add(name, below(4));
      if (below(2) && node.getWork() > 0) node.set(&GsNode::timeUnit, TimeUnit::hour);
      if (name == 'A') continue;
      const char predecessor = static_cast<char>('A' + below(name - 'A'));
      // Each activity follows one earlier letter, so there is no circle. below(3) / 2 gives a lag
      // of 1 for one value of three and 0 for the others.
      plan.link(predecessor, name, kTypes[below(5)], below(3) / 2);
    }
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
    for (char name = 'A'; name <= 'F'; ++name)
      EXPECT_LE(plan[name].results().early.end, at(27, 0)) << name << " in plan " << seed;
  }
}

// Half of the activities are done on weekends, too; some have calendars of their own for the lag.
TEST(Scheduler, FloatsAreNegativeOnlyWhereADateIsMissed) {
  for (unsigned seed = 0; seed < 2000; ++seed) {
    std::mt19937 random(seed);
    const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
    Plan plan;
    const auto everyDay = makeCalendar(plan.system.get(), makeWeek(plan.system.get(), 7).get());
    for (char name = 'A'; name <= 'F'; ++name) {
      // Draws from 0 to 8 end as 0, so 9 values of 30 make a milestone; the others give 1 to 21
      // hours.
      GsNode& node = plan.add(name, static_cast<unsigned>(std::max(below(30) - 8, 0)));
      if (below(2)) node.set(&GsNode::calendar, everyDay);
      for (int links = name == 'A' ? 0 : below(3); links > 0; --links) {
        const auto type = static_cast<Type>(1 + below(4));
        plan.link(static_cast<char>('A' + below(name - 'A')), name, type, below(4) ? 0 : below(9));
      }
    }
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
    for (char name = 'A'; name <= 'F'; ++name) {
      // No activity has a date to miss, so a float below 0 could only come from counting between
      // different calendars.
      EXPECT_GE(plan[name].results().totalFloat, 0) << name << " in plan " << seed;
      EXPECT_GE(plan[name].results().freeFloat, 0) << name << " in plan " << seed;
    }
  }
}

// A started after B, which should not start before A.
TEST(Scheduler, FloatsCanBeNegative) {
  Plan plan;
  plan.add('A', 3).set(&GsNode::startNotEarlierThan, at(1, 10));
  // The actual start stays at 8:00, though the link asks B to wait for A at 10:00. So A is late by
  // two hours, and its free float is 8 - 10 = -2.
  plan.add('B', 8).set(&GsNode::actualStart, at(1, 8));
  plan.link('A', 'B', Type::startStart);
  ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
  EXPECT_EQ(plan['A'].results().freeFloat, -2);
}

TEST(Scheduler, PlacesLinks) {
  using Placement = GsLink::Placement;
  // The lag of 2 hours lies right behind A at the earliest and right before B, on Friday at 12:00,
  // at the latest. From Monday 16:00 to Friday 10:00 are 3 * 8 + 2 = 26 hours. At one of its ends
  // the link has the same early and late dates, hence no float.
  const struct {
    Placement placement;
    Dates early, late;
    int totalFloat;
  } cases[] = {
      {Placement::between, {at(1, 16), at(2, 10)}, {at(5, 10), at(5, 12)}, 26},
      {Placement::atPredecessor, {at(1, 16), at(2, 10)}, {at(1, 16), at(2, 10)}, 0},
      {Placement::atSuccessor, {at(5, 10), at(5, 12)}, {at(5, 10), at(5, 12)}, 0},
      {Placement::none, {}, {}, 0},
  };
  for (const auto& c : cases) {
    Plan plan;
    plan.project->given.end = at(5, 16);
    plan.scheduler->addOptions(Option::linkDates);
    plan.add('A', 8);
    plan.add('B', 4);
    GsLink& link = plan.link('A', 'B', Type::finishStart, 2);
    // No placement is set for this link, so it has to stay without dates although the option is
    // on.
    const GsLink& second = plan.link('A', 'B');
    link.set(&GsLink::placement, c.placement);
    ASSERT_EQ(plan.scheduler->schedule(*plan.project), 0);
    const int placement = static_cast<int>(c.placement);
    EXPECT_EQ(link.results().early, c.early) << placement;
    EXPECT_EQ(link.results().late, c.late) << placement;
    EXPECT_EQ(link.results().totalFloat, c.totalFloat) << placement;
    EXPECT_EQ(second.results().early, Dates());
  }
}

TEST(Scheduler, NeedsADateToStartFrom) {
  Plan plan;
  plan.add('A', 8);
  // 1101 stands for a missing start, 1102 for a missing end. Forward modes don't make do with an
  // end, nor backward ones with a start.
  const struct {
    Mode mode;
    Dates given;
    int result;
  } cases[] = {
      {Mode::automatic, {}, 1101},    {Mode::forward, {0, at(5, 16)}, 1101},
      {Mode::forwardOnly, {}, 1101},  {Mode::backward, {at(1, 8), 0}, 1102},
      {Mode::backwardOnly, {}, 1102},
  };
  for (const auto& [mode, given, result] : cases) {
    plan.scheduler->mode = mode;
    plan.project->given = given;
    EXPECT_EQ(plan.scheduler->schedule(*plan.project), result) << static_cast<int>(mode);
  }
  EXPECT_FALSE(plan['A'].hasChanged());
}

}  // namespace
}  // namespace calendar
