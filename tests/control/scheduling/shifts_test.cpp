/*
 * Checks that machines working in shifts are planned in whole days, and that planning again moves
 * nothing. The helpers write the same hours either as a calendar or as a capacity curve, since
 * both must lead to the same days. Fixed cases come first, with dates that can be worked out by
 * hand. At the end, Shop makes up random orders, reports progress morning by morning and has each
 * morning planned twice; the second run starts from the records that the first one wrote.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/control/workshop.h"

namespace gantt {
namespace {

using namespace std::chrono_literals;
using std::chrono::minutes;
using support::june;
using support::Workshop;

// Stretches of work that belong to one day, from its midnight on.
using Shift = std::vector<std::pair<minutes, minutes>>;

struct ShiftOfMachine {
  const char* name;
  Shift shift;
};
// Hours beyond 24 reach into the next day but still belong to the day on which the shift began, as
// with the 26h and 30h of "Night".
const ShiftOfMachine kShifts[] = {
    {"Office", {{8h, 12h}, {13h, 17h}}},        {"Early", {{6h, 14h}}},
    {"Late", {{14h, 18h}, {18h + 30min, 22h}}}, {"Morning", {{8h, 11h}}},
    {"Night", {{22h, 26h}, {27h, 30h}}},        {"Split", {{7h, 11h + 45min}, {12h + 15min, 16h}}}};

// From Monday to Friday, and on Saturdays.
void addHours(const ShiftOfMachine& machine, const Shift& saturday, const auto& add) {
  for (int day = -4; day < 60; ++day) {
    // The 1st of June is a Sunday here. The 7 is added because the remainder of a negative number
    // is negative: day -4 gives -5, then 2, a Tuesday.
    const int weekday = ((day - 1) % 7 + 7) % 7;  // 0: a Sunday
    if (weekday == 0) continue;
    // An empty list for Saturday makes it a day off.
    for (const auto& [start, end] : weekday == 6 ? saturday : machine.shift)
      add(june(day) + start, june(day) + end);
  }
}

void addCalendar(const YcGantt& chart, const ShiftOfMachine& machine, const Shift& saturday) {
  const YcCalendar calendar = chart.CalendarCollection().Add(machine.name);
  // First closes the whole stretch, then opens the shifts in it; in the other order this would
  // cover them again.
  calendar.AddNonWorkInterval(june(-5), june(60));
  addHours(machine, saturday,
           [&](DateTime start, DateTime end) { calendar.AddWorkInterval(start, end); });
  calendar.Update();
}

void addCurve(const YcGantt& chart, const ShiftOfMachine& machine, const Shift& saturday) {
  const YcCurve curve =
      chart.HistogramCollection().CreateHistogram(machine.name).CurveCollection().Add(machine.name);
  addHours(machine, saturday, [&](DateTime start, DateTime end) {
    // A capacity of one from the start of each stretch to its end, and none between the stretches.
    curve.SetValues(start, "1");
    curve.SetValues(end, "0");
  });
}

// A Saturday that is much shorter than the other days is none.
TEST(Shifts, AreDaysOfWorkWhateverTheirHours) {
  const Shift saturday = {{8h, 9h + 15min}};
  for (const ShiftOfMachine& machine : kShifts) {
    for (const bool hasCalendar : {false, true}) {
      const std::string name = machine.name;
      // A machine without a calendar is described with a curve of its own, which addCurve then
      // supplies under the same name.
      Workshop shop("machine " + name + (hasCalendar ? "" : " Curve=") + "; op A On=" + name +
                    " Load=7; op B On=" + name + " Load=3 Way=2 Due=28");
      (hasCalendar ? addCalendar : addCurve)(shop.chart, machine, saturday);
      for (const int today : {1, 4, 7}) {
        shop.scheduler.SetPlanningStartDate(june(today));
        EXPECT_TRUE(shop.scheduler.Process()) << name;
        // From the 2nd, seven working days without the weekend of the 7th and 8th are the 2nd to
        // 6th, 9th and 10th, so A ends on the 11th. From Saturday the 7th it has to wait for
        // Monday the 9th. B is planned back from its due date and takes the 25th to 27th wherever
        // the start lies.
        EXPECT_EQ(shop.plan(), today == 1   ? "A 2-11, B 25-28"
                               : today == 4 ? "A 4-13, B 25-28"
                                            : "A 9-18, B 25-28")
            << name;
      }
    }
  }
}

// Behind the last day, shifts have no day of their own.
TEST(Shifts, MayLieBehindTheEndOfThePlannedTime) {
  const ShiftOfMachine& late = kShifts[2];
  // The planned time ends within or right after a week of shifts, while calendar and curve go on
  // for weeks; A needs only Monday and Tuesday.
  for (const int days : {4, 9, 14}) {
    Workshop shop("machine Late Curve=; op A On=Late Load=2");
    addCalendar(shop.chart, late, late.shift);
    addCurve(shop.chart, late, late.shift);
    shop.scheduler.SetPlanningStartDate(june(1));
    shop.scheduler.SetPlanningTimeSpanLimit(days);
    EXPECT_TRUE(shop.scheduler.Process()) << days;
    EXPECT_EQ(shop.plan(), "A 2-4") << days;
  }
}

// Both machines do two things at once, so that three days of work end at noon.
TEST(Shifts, WhatWaitsForFinishedWorkStartsAsPlanned) {
  // A load of 3 at two a day lasts one and a half days, so A ends at noon on the 2nd. A lag of 3
  // leads to noon on the 5th, and B, just as long, fills the rest of that day and the 6th: "5-7".
  // With a load of 4, A ends a full day's edge later and B starts on the 6th.
  const struct {
    int load;
    int lagOvernight;
    const char* plan;
  } cases[] = {
      {3, 3, "A 1, B 5-7"}, {3, 4, "A 1, B 6-8"}, {4, 3, "A 1, B 6-8"}, {4, 4, "A 1, B 7-9"}};
  for (const auto& c : cases) {
    Workshop shop("machine M Curve=1:2; machine N Curve=1:2; op A On=M Load=" +
                  std::to_string(c.load) + " Done=0; op B On=N Load=3; link A B Lag=3");
    shop.scheduler.SetPlanningStartDate(june(1));
    EXPECT_TRUE(shop.scheduler.Process());
    const auto change = [&](const YcDataRecord& record, const char* field, int value) {
      record.SetDataField(shop.indexOf(field), value);
      record.Update();
    };
    // Overnight A is reported as finished and the lag may change; B has to follow from the end
    // that was planned for A, not from the new start of planning.
    change(shop.records("Maindata").DataRecordByID("A"), "Done", 100);
    change(*shop.records("Links").begin(), "Lag", c.lagOvernight);
    shop.scheduler.SetPlanningStartDate(june(3));
    // The second run reads what the first one wrote and must come to the same dates.
    for (const char* const when : {"in the morning", "once more"}) {
      EXPECT_TRUE(shop.scheduler.Process());
      EXPECT_EQ(shop.plan(), c.plan) << when;
    }
  }
}

constexpr int kFinished = 100;

// Orders on machines that do one to four things at once, so that many days are used in part. Each
// morning some work is reported, and an order comes in, of which a part may be done already.
class Shop {
 public:
  explicit Shop(unsigned seed);

  void live(int today);
  std::string plan(int today);

 private:
  int pick(int count) { return static_cast<int>(random_() % count); }
  // Begins with a blank, so that the fields can simply be strung together.
  std::string pickField(const char* name, int count) {
    return std::string(" ") + name + "=" + std::to_string(pick(count));
  }
  void addOrder();

  std::mt19937 random_;
  Workshop shop_;
  // Also the number of the next order, so existing ones run from T0 to one below it.
  int orders_ = 0;
};

Shop::Shop(unsigned seed) : random_(seed) {
  for (const ShiftOfMachine& machine : kShifts) {
    shop_.add(std::string("machine ") + machine.name + " Curve=1:" + std::to_string(1 + pick(4)));
    // About half of the machines work their usual hours on Saturdays too, the others not at all.
    addCalendar(shop_.chart, machine, pick(2) == 0 ? machine.shift : Shift());
  }
  for (const char* const field : {"Done", "Before", "After", "Lag", "Break"}) shop_.use(field);
  while (orders_ < 15) addOrder();
}

void Shop::addOrder() {
  const std::string id = "T" + std::to_string(orders_);
  std::string order = " Task=" + id + pickField("Priority", 3);
  // About a third of the orders are planned back from a due date between the 20th and the 30th.
  if (pick(3) == 0) order += " Way=2 Due=" + std::to_string(20 + pick(11));
  for (int count = 1 + pick(3), next = 1; next <= count; ++next) {
    shop_.add("op " + id + "." + std::to_string(next) + order + " On=" +
              kShifts[pick(std::size(kShifts))].name + " Load=" + std::to_string(1 + pick(8)) +
              pickField("Before", 3) + pickField("After", 3) + pickField("Break", 2));
  }
  // Links come only from earlier orders, so they cannot form a cycle. The first order has none to
  // choose from, and pick(0) would divide by zero.
  if (orders_ > 0 && pick(2) == 0) {
    shop_.add("link T" + std::to_string(pick(orders_)) + " " + id + pickField("Lag", 4));
  }
  ++orders_;
}

void Shop::live(int today) {
  addOrder();
  const std::string newest = "T" + std::to_string(orders_ - 1) + ".1";
  // Carried along from record to record. It counts only for later operations of an order, which
  // may go on only if the one before them is finished; a first operation ignores it.
  int before = kFinished;  // of the operation before
  for (const YcDataRecord& work : shop_.records("Maindata")) {
    const auto valueOf = [&](const char* field) { return work.DataField(shop_.indexOf(field)); };
    const FieldValue start = valueOf("Start"), done = valueOf("Done"), status = valueOf("Status");
    const auto* const date = std::get_if<DateTime>(&start);
    const bool isPlanned = date && *date < june(today) && status == FieldValue(0);
    const bool isFirst = work.ID().ends_with(".1");
    const int known = std::get_if<int>(&done) ? std::get<int>(done) : 0;
    // The new order has not been planned yet, so chance decides whether its first operation has
    // begun. Others need a planned start before today and work that is still open.
    const bool goesOn = work.ID() == newest ? pick(2) == 0 : isPlanned && known < kFinished;
    if (goesOn && (isFirst || before == kFinished)) {
      // Two times in three the work is finished; otherwise it reaches 10 to 99, but never less
      // than was reported before.
      before = pick(3) == 0 ? std::max(known, 10 + pick(90)) : kFinished;
      work.SetDataField(shop_.indexOf("Done"), before);
      work.Update();
    } else {
      before = known;
    }
  }
}

std::string Shop::plan(int today) {
  shop_.scheduler.SetPlanningStartDate(june(today));
  // The result is not checked, since some random orders find no room, and that too must come out
  // the same twice.
  shop_.scheduler.Process();
  std::string plan = shop_.plan();
  // Whoever finds no room may be the one that was tried, or one that waits for that.
  for (std::size_t place = 0; (place = plan.find(" 1001", place)) != plan.npos;) {
    // Both numbers have the same length, so the rest of the text stays in place.
    plan.replace(place, 5, " 1000");
  }
  return plan;
}

TEST(Shifts, PlannedTwiceEachMorningNothingMoves) {
  const char* const last = std::getenv("MORNINGS");  // the last seed of a long run
  for (unsigned seed = 1; seed <= (last ? std::stoul(last) : 15); ++seed) {
    Shop shop(seed);
    for (int today = 1; today <= 9; ++today) {
      // On the first day nothing has been planned yet that could have been worked on.
      if (today > 1) shop.live(today);
      const std::string plan = shop.plan(today);
      // Stops at the first difference and names seed and day, which is enough to repeat the case.
      ASSERT_EQ(shop.plan(today), plan) << "seed " << seed << ", day " << today;
    }
  }
}

}  // namespace
}  // namespace gantt
