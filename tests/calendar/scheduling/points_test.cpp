/*
 * Checks nodes that bind several activities to a common date, a first start or a last end. Nets
 * are written as pairs of letters, and join picks the link type from the kinds of both ends, so
 * kinds have to be set before links are made. Fixed cases compare dates and floats as text. Seeded
 * plans compare the scheduler with itself: after activities have moved by their floats, or with
 * points replaced by direct links. Some tests change a plan and schedule it again, so that choices
 * of the run before must not stick.
 */
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "calendar/scheduling/plan.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

using Kind = GsNode::Kind;
using Type = GsLink::Type;

// Links an activity with a point that joins it with others, or the point with the activity.
void join(Plan& plan, char from, char to) {
  // With P as a first start, "AP" binds the start of A to P and "PC" puts C behind P. With P as a
  // last end, "CP" follows the end of C and "PA" binds the end of A.
  plan.link(from, to,
            plan[to].kind() == Kind::firstStart  ? Type::startStart
            : plan[from].kind() == Kind::lastEnd ? Type::finishFinish
                                                 : Type::finishStart);
}

// Schedules the plan anew, so it shows changes made since the last run. A to D must all be there,
// as operator[] throws for a missing letter.
std::string datesIn(Plan& plan) {
  std::string text;
  plan.scheduler->schedule(*plan.project);
  for (const char name : {'A', 'B', 'C', 'D'}) {
    const GsNode::Results& results = plan[name].results();
    text += plan.toText(results.early) + " (" + std::to_string(results.totalFloat) + ") ";
  }
  return text;
}

// A takes two hours and B eight; C and D have to do with them.
TEST(Points, JoinLinksOfSeveralActivities) {
  // In the first case P waits for B until 16:00, so C and D start on Tuesday and A has 6 hours to
  // spare. In the third, B comes after C and can't be the first: C starts with A at 8:00, B
  // follows at 9:00. In the fifth, A would end at 10:00 and C at 9:00, so A moves to end with B at
  // 16:00.
  const struct {
    const char* what;
    Kind kind;
    std::string links;  // "AB" leads from A to B; P is the point
    std::string dates;  // with total floats
  } cases[] = {
      {"what comes behind follows all", Kind::point, "AP BP PC PD",
       "1. 8-1. 10 (6) 1. 8-1. 16 (0) 2. 8-2. 9 (3) 2. 8-2. 12 (0) "},
      {"a start with the first: the other one can be that", Kind::firstStart, "DA DB AP BP PC",
       "1. 12-1. 14 (6) 1. 12-2. 12 (0) 1. 12-1. 13 (7) 1. 8-1. 12 (0) "},
      {"which may wait for what starts with it", Kind::firstStart, "AP BP PC CB",
       "1. 8-1. 10 (0) 1. 9-2. 9 (0) 1. 8-1. 9 (0) 1. 8-1. 12 (5) "},
      {"an end by the last one", Kind::lastEnd, "CP PA PB AB",
       "1. 8-1. 10 (0) 1. 10-2. 10 (0) 1. 8-1. 9 (9) 1. 8-1. 12 (6) "},
      {"which is the one that ends last anyway", Kind::lastEnd, "BP PA PC",
       "1. 14-1. 16 (0) 1. 8-1. 16 (0) 1. 8-1. 9 (7) 1. 8-1. 12 (4) "},
      {"one that leads to the point can't be the last", Kind::lastEnd, "AD DP PA PB",
       "1. 8-1. 10 (2) 1. 8-1. 16 (0) 1. 8-1. 9 (7) 1. 10-1. 14 (2) "},
  };
  for (const auto& c : cases) {
    Plan plan;
    for (const auto& [name, work] : {std::pair('A', 2), {'B', 8}, {'C', 1}, {'D', 4}, {'P', 0}})
      plan.add(name, static_cast<std::uint32_t>(work));
    plan['P'].setKind(c.kind);
    // Pairs stand three characters apart, with a space between them: 11 characters give pairs at
    // 0, 3, 6 and 9.
    for (std::size_t i = 0; i < c.links.size(); i += 3) join(plan, c.links[i], c.links[i + 1]);
    EXPECT_EQ(datesIn(plan), c.dates) << c.what;
  }
}

// F and G are first starts, L and M last ends.
TEST(Points, AreOnNoCircleWhileOneOfTheirActivitiesCanBeTheFirstOrTheLast) {
  // B, F, C, L and B again look like a circle in the first case. It is none, as F takes the start
  // of A and L moves only B: C runs from 8:00 to 14:00, and B ends with it. In the fourth case D
  // leads through L to A and on to M, so M has to move B.
  const struct {
    const char* what;
    std::string links;
    const char* dates;
  } cases[] = {
      {"C starts with the first and ends before the last", "AB AF BF FC CL LA LB",
       "1. 8-1. 10 (12) 1. 12-1. 14 (12) 1. 8-1. 14 (12) 3. 8-3. 10 (0) "},
      {"the same, while A and B don't wait for each other", "AF BF FC CL LA LB",
       "1. 8-1. 10 (12) 1. 12-1. 14 (12) 1. 8-1. 14 (12) 3. 8-3. 10 (0) "},
      {"C ends before the last, and A before C", "CL LA LB AM MC",
       "1. 8-1. 10 (16) 1. 12-1. 14 (12) 1. 8-1. 14 (12) 3. 8-3. 10 (0) "},
      {"L can only move A, so M doesn't move D", "AM MB MD DL LA",
       "3. 8-3. 10 (0) 3. 8-3. 10 (0) 1. 8-1. 14 (12) 3. 8-3. 10 (0) "},
      {"C starts with B, which waits for another first start", "AF BF FB BG CG DG GC",
       "1. 8-1. 10 (12) 1. 8-1. 10 (12) 1. 8-1. 14 (12) 3. 8-3. 10 (0) "},
  };
  for (const auto& c : cases) {
    Plan plan;
    for (const char name : {'A', 'B', 'C', 'D'}) plan.add(name, name == 'C' ? 6 : 2);
    for (const char name : {'F', 'G'}) plan.add(name, 0).setKind(Kind::firstStart);
    for (const char name : {'L', 'M'}) plan.add(name, 0).setKind(Kind::lastEnd);
    // D ends on Wednesday at 10:00 and so sets the end for the floats: C can move from Monday 8:00
    // to Tuesday 12:00, 8 + 4 = 12 hours.
    plan['D'].set(&GsNode::startNotEarlierThan, at(3, 8));
    for (std::size_t i = 0; i < c.links.size(); i += 3) join(plan, c.links[i], c.links[i + 1]);
    EXPECT_EQ(datesIn(plan), c.dates) << c.what;
  }
}

// B starts with A or C, and some of these start after B.
TEST(Points, ActivitiesThatWaitForTheirOwnStartAreNotTheFirst) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'P'}) plan.add(name, 2);
  plan['P'].setKind(Kind::firstStart);
  plan['C'].set(&GsNode::startNotEarlierThan, at(3, 8));
  for (const char* const link : {"AP", "CP", "PB"}) join(plan, link[0], link[1]);
  const auto startOfB = [&] {
    plan.scheduler->schedule(*plan.project);
    return plan['B'].results().early.start;
  };
  EXPECT_EQ(startOfB(), at(1, 8));
  // A now starts an hour after B. If P took A, B would wait for itself, so P takes C on Wednesday.
  GsLink& toA = plan.link('B', 'A', Type::startStart, 1);
  EXPECT_EQ(startOfB(), at(3, 8)) << "C is the first";
  // With C bound to B as well, nothing is left to be the first. The scheduler throws here instead
  // of returning a code.
  GsLink& toC = plan.link('B', 'C', Type::startStart);
  EXPECT_THROW(startOfB(), foundation::KlError) << "all wait";
  plan.project->removeLink(&toC);
  plan.project->removeLink(&toA);
  EXPECT_EQ(startOfB(), at(1, 8));
}

// A or B ends with C. A ends last, but can't wait for C while C waits for D, and D for A.
TEST(Points, TakeTheLastActivityOnceItsCircleHasGone) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'D', 'L'}) plan.add(name, name == 'A' ? 4 : 2);
  plan['L'].setKind(Kind::lastEnd);
  plan['C'].set(&GsNode::startNotEarlierThan, at(3, 8));
  for (const char* const link : {"LA", "LB", "CL"}) join(plan, link[0], link[1]);
  plan.link('A', 'D');
  // Closes the circle A, D, C, L, A. While this link is there, L has to move B, though A is
  // longer.
  GsLink& circle = plan.link('D', 'C');
  plan.scheduler->schedule(*plan.project);
  EXPECT_EQ(plan['B'].results().early.end, at(3, 10));
  // L takes A now, and B must go back to Monday instead of keeping its date from the run before.
  plan.project->removeLink(&circle);
  plan.scheduler->schedule(*plan.project);
  EXPECT_EQ(plan['A'].results().early.end, at(3, 10));
  EXPECT_EQ(plan['B'].results().early.end, at(1, 10));
}

// C starts with the first of A and B, and the last of them ends after it. At first that is A, which
// waits for D; then B moves behind it.
TEST(Points, ChooseAfterAChangeAsInANewPlan) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'D', 'F', 'L'}) plan.add(name, 2);
  plan['F'].setKind(Kind::firstStart);
  plan['L'].setKind(Kind::lastEnd);
  for (const char* const link : {"AF", "BF", "FC", "CL", "LA", "LB", "DA"})
    join(plan, link[0], link[1]);
  // This run takes B as the first, at 8:00, and A as the last, at 12:00. The change below has to
  // turn both choices round.
  plan.scheduler->schedule(*plan.project);
  plan['B'].set(&GsNode::startNotEarlierThan, at(3, 8));
  // C now starts with A at 10:00. From there to Wednesday 8:00 are 6 + 8 = 14 hours, the float of
  // both.
  EXPECT_EQ(datesIn(plan), "1. 10-1. 12 (14) 3. 8-3. 10 (0) 1. 10-1. 12 (14) 1. 8-1. 10 (14) ");
}

// C starts with A or B, and B comes after C: so A has to be the first.
TEST(Points, LeaveTheFirstStartOfABackwardPlanToWhatDoesNotWaitForIt) {
  Plan plan;
  for (const char name : {'A', 'B', 'C', 'P'}) plan.add(name, 2);
  plan['P'].setKind(Kind::firstStart);
  for (const char* const link : {"BP", "AP", "PC", "CB"}) join(plan, link[0], link[1]);
  plan.link('C', 'B', Type::startStart);
  // No start is given, so the scheduler goes back from 16:00: B takes 14:00-16:00 and C the two
  // hours before. A must start no later than C, as B can't be the first in its place, and gets the
  // same late dates.
  plan.project->given = {0, at(1, 16)};
  plan.scheduler->schedule(*plan.project);
  for (const char name : {'A', 'C'})
    EXPECT_EQ(plan[name].results().late, (Dates{at(1, 12), at(1, 14)})) << name;
}

// Starts follow the first of several activities, which wait for others and for such starts in turn.
Plan makeFirstStarts(unsigned seed) {
  std::mt19937 random(seed);
  const auto pick = [&](int first, int last) {
    return std::uniform_int_distribution(first, last)(random);
  };
  const auto name = [](int number) { return static_cast<char>('A' + number); };
  Plan plan;
  plan.project->setProjectCalendar(nullptr);  // work never stops
  for (int i = 0; i <= 7; ++i) {
    GsNode& activity = plan.add(name(i), static_cast<std::uint32_t>(pick(0, 6)));
    if (pick(0, 3) == 0) activity.set(&GsNode::startNotEarlierThan, at(1, 8 + pick(1, 12)));
  }
  for (int links = pick(2, 9); links > 0; --links) {
    // Links lead only to later letters, so they can't form a circle.
    const int from = pick(0, 6);
    plan.link(name(from), name(pick(from + 1, 7)), Type::finishStart, pick(0, 2));
  }
  for (const char point : {'X', 'Y', 'Z'}) {
    plan.add(point, 0).setKind(Kind::firstStart);
    // One to four neighbours lead to the point. The loop leaves member one behind the last of
    // them, at most 7, so what follows the point is a later letter and no circle arises: after D
    // to G it can only be H.
    int member = pick(0, 3);
    for (const int last = member + pick(0, 3); member <= last; ++member)
      join(plan, name(member), point);
    plan.link(point, name(pick(member, 7)), Type::startStart, pick(0, 2));
  }
  return plan;
}

// Tests floats by using them up. One activity at a time moves by its free float, and no other may
// change its early dates. Then all get their late starts at once: their early dates must become
// the former late ones, and the project must end as before.
TEST(Points, LetActivitiesSlipByTheirFreeFloatAndAllOfThemToTheirLateDates) {
  for (unsigned seed = 1; seed <= 300; ++seed) {
    Plan plan = makeFirstStarts(seed);
    const auto schedule = [&] {
      plan.scheduler->schedule(*plan.project);
      std::map<char, GsNode::Results> results;
      for (char name = 'A'; name <= 'H'; ++name) results[name] = plan[name].results();
      return results;
    };
    const auto results = schedule();
    const Seconds end = plan.project->scheduled.end;
    for (const auto& [name, own] : results) {
      const Seconds former = plan[name].startNotEarlierThan;
      // Without a calendar an hour of work is an hour of the clock, so adding is enough: 10:00
      // with a free float of 3 gives 13:00.
      plan[name].set(&GsNode::startNotEarlierThan,
                     own.early.start + static_cast<Seconds>(own.freeFloat) * kHour);
      for (const auto& [other, now] : schedule())
        ASSERT_TRUE(other == name || now.early == results.at(other).early)
            << "seed " << seed << ": " << name << " moves " << other;
      // The former bound goes back so that the next activity is tried on the first plan.
      plan[name].set(&GsNode::startNotEarlierThan, former);
    }
    for (const auto& [name, own] : results)
      plan[name].set(&GsNode::startNotEarlierThan, own.late.start);
    for (const auto& [name, now] : schedule())
      ASSERT_EQ(now.early, results.at(name).late) << "seed " << seed << ", " << name;
    ASSERT_EQ(plan.project->scheduled.end, end) << "seed " << seed;
  }
}

TEST(Points, KeepTheEndOfTheProjectWhereActivitiesStartAsLateAsPossible) {
  for (unsigned seed = 1; seed <= 300; ++seed) {
    Plan plan = makeFirstStarts(seed);
    plan.scheduler->addOptions(GsScheduler::startNodesLate);
    plan.scheduler->schedule(*plan.project);
    for (char name = 'A'; name <= 'H'; ++name)
      ASSERT_LE(plan[name].results().early.end, plan.project->scheduled.end)
          << "seed " << seed << ", " << name;
  }
}

// Two groups of activities with others around them. A link joins each of the one with each of the
// other, by points or directly.
class JoinedGroups {
 public:
  // All random draws come before the branch on byPoints, so one seed gives both variants the same
  // activities, outer links and lag. A draw inside a branch would change only one of them.
  JoinedGroups(unsigned seed, bool byPoints) : random_(seed) {
    project_->setProjectCalendar(week_.get());
    project_->setTimeUnit(TimeUnit::hour);
    // 700 days are 100 weeks, so this is a Monday, too. About one plan in three gets an end
    // instead of a start.
    const Seconds date = kMonday + 700 * kDay;
    (pick(0, 2) == 0 ? project_->given.end : project_->given.start) = date;
    std::vector<std::vector<GsNode*>> groups(5);
    for (std::vector<GsNode*>& group : groups) {
      for (int i = pick(1, 3); i > 0; --i) {
        GsNode& activity = add(Kind::activity);
        activity.set(&GsNode::duration, static_cast<std::uint32_t>(pick(0, 30)));
        if (pick(0, 3) == 0) activity.set(&GsNode::calendar, days_);
        if (pick(0, 5) == 0) activity.set(&GsNode::startNotEarlierThan, date + pick(0, 9) * kDay);
        // Links come from activities made earlier, so there is no circle, and joining group 1 to
        // group 3 keeps that direction.
        for (GsNode* const other : activities_) {
          if (pick(0, 9) < 2) link(*other, activity, static_cast<Type>(pick(1, 4)), pick(-9, 9));
        }
        activities_.push_back(&activity);
        group.push_back(&activity);
      }
    }
    const int lag = pick(-9, 9);
    const std::vector<GsNode*>&before = groups[1], &after = groups[3];
    // Three activities on either side need 3 + 3 + 1 = 7 links with points and 9 without. The lag
    // must count once on every way through.
    if (byPoints) {
      GsNode &end = add(Kind::point), &start = add(Kind::point);
      for (GsNode* const activity : before) link(*activity, end, Type::finishStart);
      for (GsNode* const activity : after) link(start, *activity, Type::finishStart);
      link(end, start, Type::finishStart, lag);
    } else {
      for (GsNode* const activity : before)
        for (GsNode* const next : after) link(*activity, *next, Type::finishStart, lag);
    }
  }

  std::string schedule(unsigned options) {
    const auto scheduler = make<GsScheduler>();
    // Leaves exactly the given options on, whatever a new scheduler starts with.
    scheduler->removeOptions(~options);
    scheduler->addOptions(options);
    scheduler->schedule(*project_);
    std::string text = "project " + Plan::toText(project_->scheduled);
    // Points are not in activities_, so both variants list the same activities in the same order.
    for (const GsNode* const activity : activities_)
      text += '\n' + Plan::toText(activity->results());
    return text;
  }

 private:
  int pick(int first, int last) { return std::uniform_int_distribution(first, last)(random_); }
  GsNode& add(Kind kind) {
    const auto node = make<GsNode>();
    project_->addNode(node.get());
    if (kind != Kind::activity) node->setKind(kind);
    return *node;
  }
  void link(GsNode& from, GsNode& to, Type type, int lag = 0) {
    const auto link = make<GsLink>(type);
    link->set(&GsLink::lag, lag);
    project_->addLink(&from, &to, link.get());
  }

  std::mt19937 random_;
  Ref<foundation::KlBaseSystem> system_ = makeSystem();
  Ref<GsCalendar> week_ = makeCalendar(system_.get(), makeWeek(system_.get()).get());
  Ref<GsCalendar> days_ = makeCalendar(system_.get(), makeWeek(system_.get(), 7).get());
  Ref<GsProject> project_ = make<GsProject>(system_.get());
  // Plain pointers: add gives up its own Ref on return, so project_ has to keep the nodes.
  std::vector<GsNode*> activities_;
};

TEST(Points, JoinActivitiesAsLinksBetweenAllOfThemDo) {
  for (unsigned seed = 1; seed <= 200; ++seed) {
    const unsigned options = std::mt19937(seed)() & 0x233;  // other floats end at points
    ASSERT_EQ(JoinedGroups(seed, true).schedule(options),
              JoinedGroups(seed, false).schedule(options))
        << "seed " << seed << ", options " << options;
  }
}

}  // namespace
}  // namespace calendar
