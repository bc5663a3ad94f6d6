/*
 * Checks how many days the activities of a plan can spare when their crews work different hours,
 * weeks and half days. First come small plans with known floats: each row of a table fills a
 * CrewPlan, which is scheduled and read as text. Then 300 plans made from seeds are tested against
 * what float means, by moving each activity to its late start and a day beyond and watching the
 * project's end. Day 1 is a Monday throughout.
 */
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "calendar/scheduling/plan.h"

namespace calendar {
namespace {

using Type = GsLink::Type;

// Works between two hours from Monday on. Some days end after half of the work.
struct Crew {
  int from = 0, to = 24;
  // Counts from Monday: 5 is Monday to Friday, 7 the whole week.
  int lastWorkday = 5;
  std::vector<int> halfDays = {};  // of the week of kMonday, and later ones
  // Follows the hours unless it is given, so it has to stay below them: {8, 17} makes a day of 9
  // hours. A half day doesn't shorten it.
  int hoursPerDay = to - from;     // that a day of work takes
};
const std::vector<int> kFridays = {5, 12, 19, 26, 33, 40, 47, 54};

Ref<GsCalendar> calendarOf(KlSystem* system, const Crew& crew) {
  const auto calendar = make<GsCalendar>(system);
  const auto add = [&](Seconds from, Seconds to, IntervalType type) {
    calendar->addWorkOrNonWorkInterval(*makeInterval(system, from, to), type);
  };
  // Free time comes first: what is added later wins where intervals overlap, so the work has to
  // follow.
  add(at(-60, 0), at(120, 0), IntervalType::nonWork);
  for (int day = -55; day < 115; ++day) {
    // Day 1 gives 70 % 7 = 0, a Monday. The 69 also keeps the sum from going negative, since the
    // first day, -55, gives 14.
    if ((day + 69) % 7 >= crew.lastWorkday) continue;
    const bool isHalf = std::ranges::find(crew.halfDays, day) != crew.halfDays.end();
    add(at(day, crew.from), at(day, isHalf ? (crew.from + crew.to) / 2 : crew.to),
        IntervalType::work);
  }
  calendar->durationMode = true;
  calendar->workDaySeconds = crew.hoursPerDay * 3600;
  return calendar;
}

// Counts in days; each activity has a crew.
class CrewPlan : public Plan {
 public:
  explicit CrewPlan(const Crew& usual = {}) {
    project->setProjectCalendar(calendarOf(system.get(), usual).get());
    project->setTimeUnit(TimeUnit::day);
    project->given.start = at(1, 0);
  }
  // Repeated here because the overload below would otherwise hide the one in Plan.
  GsNode& add(char name, std::uint32_t days) { return Plan::add(name, days); }
  GsNode& add(char name, std::uint32_t days, const Crew& crew) {
    GsNode& node = Plan::add(name, days);
    node.set(&GsNode::calendar, calendarOf(system.get(), crew));
    return node;
  }
  // Of A, B and so on.
  std::string floats(int count) {
    EXPECT_EQ(scheduler->schedule(*project), 0);
    std::string text;
    for (int i = 0; i < count; ++i)
      text +=
          (i ? " " : "") + std::to_string((*this)[static_cast<char>('A' + i)].results().totalFloat);
    return text;
  }
};

TEST(UnevenDays, LeaveTheDaysToSpareThatATaskCanWait) {
  const Crew early{6, 14}, day{8, 16}, late{14, 22}, everyDay{.lastWorkday = 7};
  const struct {
    const char* what;
    Crew usual;
    std::function<void(CrewPlan&)> prepare;
    std::string floats;
  } cases[] = {
      {"half a holiday",
       {.halfDays = {4}},
       [](CrewPlan& p) { p.add('A', 5), p.add('B', 2); },
       "0 4"},
      {"short Fridays",
       {8, 16, 5, kFridays},
       [](CrewPlan& p) { p.add('A', 8), p.add('B', 5); },
       "0 3"},
      {"crews that start together at other hours",
       {},
       [&](CrewPlan& p) {
         p.add('A', 3, day), p.add('B', 3, early);
         p.link('A', 'B', Type::startStart);
       },
       "0 0"},
      {"the same through a milestone",
       {},
       [&](CrewPlan& p) {
         p.add('A', 3, day), p.add('B', 0, day), p.add('C', 3, early);
         p.link('A', 'B', Type::startStart), p.link('B', 'C');
       },
       "0 0 0"},
      {"a lead after work on a Saturday",
       {},
       [&](CrewPlan& p) {
         // A ends on Saturday, day 6. The day to spare is the Sunday, on which its crew works too.
         p.add('A', 6, everyDay), p.add('B', 3);
         p.link('A', 'B', Type::finishStart, -1);
       },
       "1 0"},
      {"a late shift after an early one",
       {},
       [&](CrewPlan& p) {
         p.add('A', 4, early), p.add('B', 5, late);
         p.link('A', 'B');
       },
       "0 0"},
      {"a milestone that tells of a start after the weekend",
       {},
       [](CrewPlan& p) {
         // B has Friday, day 5, and D takes 5 and 8 to 11, while E ends on 12. The one spare day
         // moves B and D over the weekend to Monday.
         p.add('A', 4), p.add('B', 1), p.add('C', 0), p.add('D', 5), p.add('E', 10);
         p.link('A', 'B'), p.link('B', 'C', Type::startStart), p.link('C', 'D');
       },
       "1 1 1 1 0"},
      {"a milestone after which others work at the weekend",
       {},
       [&](CrewPlan& p) {
         // D can't start before Monday, day 8. C may use Friday, Saturday or Sunday and so has 2
         // days, but A's crew counts only the Friday.
         p.add('A', 4), p.add('B', 0), p.add('C', 1, everyDay), p.add('D', 5);
         p.link('A', 'B'), p.link('B', 'C'), p.link('C', 'D');
       },
       "1 1 2 0"},
      {"work that ends together in a shop that is open for two days of work",
       {.from = 6, .to = 22, .hoursPerDay = 8},
       [](CrewPlan& p) {
         p.add('A', 3), p.add('B', 1);
         p.link('A', 'B', Type::finishFinish);
       },
       "2 0"},
      {"due when the crew goes home, and at noon",
       {8, 17},
       [](CrewPlan& p) {
         // Both end on Friday at 17:00. For B that is five hours after noon, and even a part of a
         // day too late counts as -1.
         p.add('A', 5).set(&GsNode::endNotLaterThan, at(5, 17));
         p.add('B', 5).set(&GsNode::endNotLaterThan, at(5, 12));
       },
       "0 -1"},
      {"a plan made in the afternoon",
       {},
       [](CrewPlan& p) {
         p.project->given.start = at(1, 14);
         p.add('A', 0), p.add('B', 5), p.add('C', 5);
         p.link('A', 'B'), p.link('B', 'C', Type::startStart);
       },
       "0 0 0"},
      {"three shifts that start together",
       {},
       [](CrewPlan& p) {
         // A ends on Monday, day 8. C can take 4, 5 and 8 and so waits 3 days. B alone could wait
         // 4, but C starts with it.
         p.add('A', 6, {8, 17}), p.add('B', 2, {6, 15}), p.add('C', 3, {14, 22});
         p.link('A', 'B', Type::startStart), p.link('B', 'C', Type::startStart);
       },
       "0 3 3"},
  };
  for (const auto& c : cases) {
    CrewPlan plan(c.usual);
    c.prepare(plan);
    EXPECT_EQ(plan.floats(1 + static_cast<int>(std::ranges::count(c.floats, ' '))), c.floats)
        << c.what;
  }
}

// Activities of crews with any hours, weeks and half days, joined in any way.
CrewPlan makePlan(unsigned seed) {
  std::mt19937 random(seed);
  const auto below = [&](unsigned count) { return static_cast<int>(random() % count); };
  constexpr std::pair<int, int> kHours[] = {{0, 24}, {8, 16}, {6, 14}, {14, 22}};
  const auto anyCrew = [&] {
    const auto [from, to] = kHours[below(4)];
    Crew crew{from, to, 4 + below(4)};
    if (below(2)) crew.halfDays = kFridays;
    crew.halfDays.push_back(1 + below(20));
    return crew;
  };
  const Crew crews[] = {anyCrew(), anyCrew()};
  CrewPlan plan(crews[0]);
  for (char name = 'A'; name <= 'D'; ++name) {
    plan.add(name, static_cast<std::uint32_t>(1 + below(6)), crews[below(2)]);
    if (name == 'A') continue;
    const auto type = below(2) ? Type::finishStart : static_cast<Type>(1 + below(4));
    // The other end is an earlier letter, so links never form a circle. The lag runs from -1 to 3,
    // with -1 for three of the seven draws.
    plan.link(static_cast<char>('A' + below(name - 'A')), name, type, std::max(below(7) - 3, -1));
  }
  return plan;
}

TEST(UnevenDays, ATaskThatWaitsForAllItsDaysToSpareDelaysNothingAndOneMoreDayDoes) {
  for (unsigned seed = 0; seed < 300; ++seed) {
    CrewPlan plan = makePlan(seed);
    plan.scheduler->schedule(*plan.project);
    const Seconds end = plan.project->scheduled.end;
    bool isAnyCritical = false;
    for (char name = 'A'; name <= 'D'; ++name) {
      GsNode& node = plan[name];
      const GsNode::Results before = node.results();
      isAnyCritical |= before.totalFloat == 0;
      EXPECT_GE(before.totalFloat, 0) << name << " in plan " << seed;
      const auto endWhenStarting = [&](Seconds date) {
        node.set(&GsNode::startNotEarlierThan, date);
        plan.scheduler->schedule(*plan.project);
        return plan.project->scheduled.end;
      };
      EXPECT_EQ(endWhenStarting(before.late.start), end) << name << " in plan " << seed;
      EXPECT_GT(endWhenStarting(before.late.start + kDay), end) << name << " in plan " << seed;
      // Takes the limit off again, so that the next activity is tested in the unchanged plan.
      endWhenStarting(0);
    }
    EXPECT_TRUE(isAnyCritical) << "plan " << seed;

    const Seconds due = at(40, static_cast<int>(seed % 24));
    const auto isInTime = [&](const Dates& given) {
      plan.project->given = given;
      plan.scheduler->schedule(*plan.project);
      return std::ranges::all_of(std::string("ABCD"), [&](char name) {
        GsCalendar& calendar = plan.project->calendarOf(plan[name]);
        // An end in the crew's free time after the due date still counts as in time. A due date
        // within working hours stays as it is.
        return plan[name].results().early.end <= calendar.getStartOfNextWorktime(due, true);
      });
    };
    EXPECT_TRUE(isInTime({0, due})) << "plan " << seed;
    // The midnight after the start found backwards from the due date. 70 days are added before the
    // division and 69 taken off after it, which leaves one day more and keeps a start before
    // kMonday from going negative.
    const Seconds nextDay =
        (plan.project->scheduled.start - kMonday + 70 * kDay) / kDay * kDay + kMonday - 69 * kDay;
    EXPECT_FALSE(isInTime({nextDay, 0})) << "plan " << seed << " starts too early";
  }
}

}  // namespace
}  // namespace calendar
