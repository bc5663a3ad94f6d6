/*
 * Plays eleven mornings in a workshop with random orders and holds each new plan to two rules:
 * without news nothing moves, and no work waits while its machine has room for it. TwoHalls keeps
 * a model of the works, counted in steps, beside the records that the scheduler reads. live enters
 * what has happened, plan runs the scheduler and copies the dates back, and the checks use the
 * model alone. The works must be copied before live and plan, as checkNothingMoved compares with
 * that copy.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/control/workshop.h"

namespace gantt {
namespace {

using namespace std::chrono_literals;
using support::june;
using support::Workshop;

struct StepLength {
  const char* name;
  YcTimeUnit unit;
  int units;
  std::chrono::minutes length;

  // Dividing one duration by another gives a plain number: 1, 24 or 96 for the lengths used here.
  int perDay() const { return static_cast<int>(24h / length); }
};

constexpr int kOpen = 0;  // values of an operation's progress
constexpr int kAllDone = 100;

// An operation as it was ordered, and as it is planned, in steps from 1 June on.
struct Work {
  std::string id;
  int hall = 0;
  int setup = 0;
  int load = 0;  // with that
  int waitsBefore = 0;
  int waitsAfter = 0;
  int release = 0;
  std::string machine = {};  // empty for one of a group
  bool hasCrew = false;
  std::vector<int> waitsFor = {};
  bool isForward = true;

  int done = kOpen;
  int start = 0;  // of its items
  int end = 0;
  bool isPlanned = false;

  // The planned start is that of the items, so the machine is taken earlier: with start 10 and
  // setup 2, from step 8 on.
  int begin() const { return start - setup; }
};

// Forty orders in two halls that share nothing. They are planned anew each morning. In the second
// hall all goes as it was planned; in the first, work is done sooner or later than that, and orders
// become urgent.
class TwoHalls {
 public:
  TwoHalls(unsigned seed, const StepLength& step);

  void live(int today);
  void plan(int today);
  void checkNothingMoved(const std::vector<Work>& before) const;
  void checkNothingCouldStartEarlier(int today) const;
  const std::vector<Work>& works() const { return works_; }

 private:
  // Each call draws the next number, so a call that is added, dropped or moved changes all later
  // choices of a seed.
  int pick(int count) { return static_cast<int>(random_() % count); }
  // Day 1 is step 0; in hours, day 3 is step 48.
  int stepOf(int day) const { return (day - 1) * step_.perDay(); }
  void addOrder(const std::string& id, int hall, const std::string& fields);
  void addWork(const std::string& id, int hall, const std::string& fields);
  int readyStep(const Work& work, int today) const;

  // Refers to the caller's object, which has to outlive this one.
  const StepLength& step_;
  const bool isBusy_;  // links join all orders; they are due just in time, and not all can be
  std::mt19937 random_;
  Workshop shop_;
  std::vector<Work> works_;
  std::vector<std::pair<int, int>> orders_;  // the first and the last work of each
};

TwoHalls::TwoHalls(unsigned seed, const StepLength& step)
    : step_(step), isBusy_(seed % 2 == 0), random_(seed) {
  using Selection = YcResourceSchedulingResourceSelectionStrategy;
  for (const char* const hall : {"0", "1"}) {
    const std::string group = std::string(" Group=G") + hall + ";";
    for (const char* const member : {"A", "B", "C"})
      shop_.add("machine " + (member + (hall + group)));
    shop_.add(std::string("crew Crew") + hall);
  }
  // Even orders belong to the first hall and odd ones to the second; live relies on that.
  for (int order = 0; order < 40; ++order) {
    std::string fields = " Priority=" + std::to_string(pick(4));
    // A busy shop has due dates from day 16 to 45, the others from day 90 to 149 and only for some
    // orders.
    if (isBusy_ || pick(4) == 0)
      fields += " Way=2 Due=" + std::to_string(isBusy_ ? 16 + pick(30) : 90 + pick(60));
    if (pick(3) == 0) fields += " Release=" + std::to_string(1 + pick(12));
    addOrder("T" + std::to_string(order), order % 2, fields);
  }
  for (const char* const field : {"Done", "PostEnd"}) shop_.use(field);
  shop_.scheduler.SetResourceSelectionStrategy(pick(2) == 0 ? Selection::ycResSchedRSFirstAvailable
                                                            : Selection::ycResSchedRSLeastLoaded);
  shop_.scheduler.SetBaseTimeUnit(step.unit);
  shop_.scheduler.SetBaseTimeUnitsPerStep(step.units);
  shop_.scheduler.SetPlanningEndDate(june(250));
}

void TwoHalls::addOrder(const std::string& id, int hall, const std::string& fields) {
  const int first = static_cast<int>(works_.size());
  // The IDs count down, while the works wait in the order in which they are added: of three, T0.2
  // waits for T0.3, and T0.1 for T0.2.
  for (int count = 1 + pick(4); count > 0; --count) {
    addWork(id + "." + std::to_string(count), hall, " Task=" + id + fields);
    if (std::ssize(works_) - 1 > first)
      works_.back().waitsFor = {static_cast<int>(works_.size()) - 2};
  }
  // Doubling and adding the hall keeps to orders of the same hall, and the comparison admits only
  // earlier ones, so links can't form a cycle. Order 10 draws an even number from 0 to 78 and gets
  // a link only with 0 to 8.
  if (const int other = pick(40) * 2 + hall;
      other < std::ssize(orders_) && (isBusy_ || pick(2) == 0)) {
    works_[first].waitsFor = {orders_[other].second};
    shop_.add("link T" + std::to_string(other) + " " + id);
  }
  orders_.emplace_back(first, static_cast<int>(works_.size()) - 1);
}

void TwoHalls::addWork(const std::string& id, int hall, const std::string& fields) {
  const int items = 1 + pick(std::min(5 * step_.perDay(), 90)), setup = pick(3);
  Work work{.id = id, .hall = hall, .setup = setup, .load = setup + items};
  work.isForward = fields.find("Way=2") == fields.npos;
  // In hours, Release=5 becomes step 96. A release on day 1 becomes 0, the same as none.
  if (const std::size_t place = fields.find("Release="); place != fields.npos)
    work.release = stepOf(std::stoi(fields.substr(place + 8)));
  // Without a release, nothing says from when on the first work of an order waits.
  const int before = work.release == 0 ? 0 : pick(3), after = pick(3);
  // The model counts waits in steps, but the record takes them in days, and setup and load in base
  // units: four items of a quarter of an hour are 60 there.
  work.waitsBefore = before * step_.perDay();
  work.waitsAfter = after * step_.perDay();
  // L and M are not among the A, B and C of the group, so work given to a group doesn't fill gaps
  // that checkNothingCouldStartEarlier would take for free.
  if (pick(3) != 0) work.machine = (pick(2) == 0 ? "L" : "M") + std::to_string(hall);
  shop_.add("op " + id + fields +
            " On=" + (work.machine.empty() ? "G" + std::to_string(hall) : work.machine) +
            " Prepare=" + std::to_string(setup * step_.units) +
            " Load=" + std::to_string(items * step_.units) + " Before=" + std::to_string(before) +
            " After=" + std::to_string(after));
  work.hasCrew = pick(4) == 0;
  if (work.hasCrew) {
    shop_.add("needs " + id + " Crew" + std::to_string(hall) +
              " Amount=" + std::to_string(items * step_.units));
  }
  works_.push_back(work);
}

void TwoHalls::live(int today) {
  for (Work& work : works_) {
    // Steps gone by since the machine was taken, setup included; zero or less means that the work
    // hasn't begun.
    const int worked = stepOf(today) - work.begin();
    // Predecessors have lower indices, so one that is finished earlier in this loop already lets
    // its successor go on.
    const bool waits = std::ranges::any_of(
        work.waitsFor, [&](int before) { return works_[before].done != kAllDone; });
    if (!work.isPlanned || worked <= 0 || work.done == kAllDone || waits) continue;
    // Behind, as planned or ahead in the first hall. The second hall draws a number below as well,
    // but multiplies it by 0.
    const int news = work.hall == 0 ? pick(3) - 1 : 0;
    const int steps = std::clamp(worked + news * pick(work.load), 1, work.load);
    // A load has at most 92 steps, so rounding can't turn unfinished work into 100 or begun work
    // into 0: 91 of 92 gives 99, and 1 of 92 gives 1.
    work.done = static_cast<int>(std::lround(100.0 * steps / work.load));
    const YcDataRecord record = shop_.records("Maindata").DataRecordByID(work.id);
    record.SetDataField(shop_.indexOf("Done"), work.done);
    record.Update();
  }
  // Twice a number below 20 is an order of the first hall, so the second hears no news.
  const YcDataRecord order =
      shop_.records("Tasks").DataRecordByID("T" + std::to_string(2 * pick(20)));
  order.SetDataField(shop_.indexOf("Priority"), pick(10));
  order.Update();
}

void TwoHalls::plan(int today) {
  shop_.scheduler.SetPlanningStartDate(june(today));
  // The result isn't looked at; the status of each work tells below whether it is planned.
  shop_.scheduler.Process();
  for (Work& work : works_) {
    const YcDataRecord record = shop_.records("Maindata").DataRecordByID(work.id);
    const auto stepIn = [&](const char* field) {
      const FieldValue date = record.DataField(shop_.indexOf(field));
      return static_cast<int>((std::get<DateTime>(date) - june(1)) / step_.length);
    };
    work.isPlanned = std::get<int>(record.DataField(shop_.indexOf("Status"))) < 1000;
    // start and end then keep the values of an earlier plan, so the checks look at isPlanned
    // first.
    if (!work.isPlanned) continue;
    work.start = stepIn("Start");
    work.end = stepIn("End");
  }
}

void TwoHalls::checkNothingMoved(const std::vector<Work>& before) const {
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (before[i].hall == 0) continue;
    ASSERT_EQ(works_[i].isPlanned, before[i].isPlanned) << works_[i].id;
    if (!before[i].isPlanned) continue;
    ASSERT_EQ(works_[i].start, before[i].start) << works_[i].id;
    ASSERT_EQ(works_[i].end, before[i].end) << works_[i].id;
  }
}

// The wait before the work counts from the later of its release and the ends of its predecessors
// with their waits. With release 3, a predecessor that ends at 4 and waits 2, and a wait of 1
// before, that is max(3, 6) + 1 = 7, or today if that is later.
int TwoHalls::readyStep(const Work& work, int today) const {
  int ready = work.release;
  for (const int before : work.waitsFor)
    ready = std::max(ready, works_[before].end + works_[before].waitsAfter);
  return std::max(ready + work.waitsBefore, stepOf(today));
}

void TwoHalls::checkNothingCouldStartEarlier(int today) const {
  std::map<std::string, std::vector<const Work*>> worksOfMachine;
  for (const Work& work : works_)
    if (work.isPlanned) worksOfMachine[work.machine].push_back(&work);
  for (const Work& work : works_) {
    // These may stand behind a gap: backward work is led by its due date, and the model knows
    // neither the hours of the crew nor the machine chosen from a group.
    const bool mayWait = !work.isForward || work.hasCrew || work.machine.empty();
    if (!work.isPlanned || work.done != kOpen || mayWait) continue;
    int free = readyStep(work, today);
    std::vector<const Work*>& others = worksOfMachine[work.machine];
    std::ranges::sort(others, {}, &Work::begin);
    // Moves free from gap to gap. Ready at 2 with a load of 3, beside works from 0 to 4 and 6 to
    // 9, it goes to 4, where 7 is past 6, and then to 9. A begin at 9 passes, one at 10 fails.
    for (const Work* const other : others) {
      if (other == &work || free + work.load <= other->begin()) break;
      free = std::max(free, other->end);
    }
    ASSERT_GE(free, work.begin()) << work.id;
  }
}

TEST(Mornings, MoveNothingWithoutNewsAndLeaveNoRoomUnused) {
  constexpr StepLength kLengths[] = {{"days", YcTimeUnit::ycDay, 1, 24h},
                                     {"hours", YcTimeUnit::ycHour, 1, 1h},
                                     {"quarters of an hour", YcTimeUnit::ycMinute, 15, 15min}};
  const char* const last = std::getenv("MORNINGS");  // the last seed of a long run
  for (unsigned seed = 1; seed <= (last ? std::stoul(last) : 15); ++seed) {
    // The length depends on the seed modulo 3 and the busy shop on it modulo 2, so six seeds in a
    // row cover all pairs.
    const StepLength& step = kLengths[seed % 3];
    TwoHalls halls(seed, step);
    for (int today = 1; today <= 11; ++today) {
      SCOPED_TRACE(testing::Message()
                   << "seed " << seed << ", in " << step.name << ", day " << today);
      const std::vector<Work> before = halls.works();
      if (today > 1) halls.live(today);
      halls.plan(today);
      if (today > 1) halls.checkNothingMoved(before);
      halls.checkNothingCouldStartEarlier(today);
      // A failed assertion leaves only the check that contains it, so the loop has to be ended
      // here.
      if (testing::Test::HasFatalFailure()) return;
    }
  }
}

}  // namespace
}  // namespace gantt
