// A screen on a wall shows one chart for weeks. Each morning it is a new one.

#include <gtest/gtest.h>
#include <malloc.h>

#include "control/following/clock.h"
#include "support/control/random_changes.h"

namespace support::weeks {
namespace {

using namespace gantt;
using std::chrono::days, std::chrono::hours;

using Weeks = ClockTest;

// What is to be done in the next days, or hours.
class Plan : public RandomPlan {
 public:
  // Six seeds in a row cover all four pairs: done tasks are hidden with odd seeds, and a project
  // start is set with each third one.
  Plan(const Variant& variant, int seed)
      : RandomPlan(variant), hidesDone_(seed % 2), hasStart_(seed % 3 == 0) {
    // Taken before prepare, so that the fresh chart of isLikeANewOne starts from the same
    // configuration and then gets the same preparation.
    configuration_ = chart.ConfigurationStorage();
    prepare(chart);
  }

  void insert() {
    ++count_;
    chart.InsertNodeRecord(
        fromNowOn(task(count_, std::to_string(count_), {'T', char('a' + upTo(3))})));
  }
  // Also one that the filter hides.
  YcNode any() {
    // Draws among the latest IDs, of which some may be gone. After 20 misses a new task is added,
    // so callers get one even when all have gone. This relies on insert giving the ID 100 +
    // count_.
    for (int tries = 0; tries < 20; ++tries) {
      const YcNode node = chart.NodeByID(std::to_string(100 + count_ - upTo(15)));
      if (node) return node;
    }
    insert();
    return chart.NodeByID(std::to_string(100 + count_));
  }
  void removeAll() {
    // Goes through all IDs given so far, gone or not. count_ stays, so that no ID is given twice.
    for (int id = 100; id <= 100 + count_; ++id) chart.DeleteNodeRecord({std::to_string(id)});
  }
  void replan() { chart.UpdateNodeRecord(fromNowOn(any().AllData())); }
  void link() {
    const std::string from = any().ID(), to = any().ID();
    // Links lead from the smaller ID to the larger one only, so they can't form a circle or join a
    // task to itself.
    if (from < to) chart.UpdateLinkRecord({from, to});
  }

  bool isLikeANewOne() {
    const ScratchFolder folder;
    chart.EndLoading();
    // The fresh chart has nothing marked and has not been scrolled, so marks are removed here and
    // both go to the same date below.
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
    chart.Save(folder / "plan.csv");
    YcGantt fresh(configuration_);
    prepare(fresh);
    fresh.Open(folder / "plan.csv");
    for (YcGantt* const each : {&chart, &fresh})
      each->ScrollToDate(today(), YcHorizontalAlignment::ycLeftAligned);
    return chart.RenderPng() == fresh.RenderPng();
  }

 private:
  FieldValues fromNowOn(FieldValues values) {
    const int now = int((today() - march(1)) / (after(1) - after(0)));
    // Counted in the steps of after(), whatever their length: the start lies at the earliest four
    // of them before now. Some tasks get an end but no start.
    const int start = now + upTo(20) - 4;
    values[kStart] = upTo(5) == 0 ? FieldValue() : after(start);
    values[kEnd] = after(start + upTo(7));
    return values;
  }
  void prepare(YcGantt& shown) const {
    shown.SetSize(900, 600);
    if (hasStart_) shown.SetVisibleProjectStart(march(-5));
    const YcFilter open = shown.FilterCollection().Add("Open");
    require(open, kDone, YcOperator::ycIntLess, "60");
    if (hidesDone_) shown.SetDataFilter(open);
  }

  const bool hidesDone_;
  const bool hasStart_;
  YcConfigurationStorage configuration_;
  int count_ = 0;
};

constexpr RandomChange<Plan> kEvents[] = {
    CHANGE("a task comes", plan.insert()),
    CHANGE("three come", for (int i = 0; i < 3; ++i) plan.insert()),
    CHANGE("one goes", plan.any().Delete()),
    CHANGE("another one goes", plan.any().Delete()),
    CHANGE("all go", plan.removeAll()),
    CHANGE("one is planned anew", plan.replan()),
    CHANGE("one is worked on", plan.write(plan.any(), kDone, plan.upTo(100))),
    CHANGE("one changes hands", plan.write(plan.any(), kTeam, plan.oneOf({"Ta", "Tb"}))),
    CHANGE("two are linked", plan.link()),
    CHANGE("a visitor drags a bar",
           plan.drag(420 + plan.upTo(460), 48 + plan.upTo(400), plan.upTo(300) - 150)),
    CHANGE("hours pass", Weeks::pass(hours{plan.upTo(30)})),
    CHANGE("it is looked at", plan.chart.RenderPng()),
};

bool staysLikeANewOne(const Variant& variant, int seed, const RandomSteps<Plan>& steps) {
  // Each run starts at the same time, so that the same seed and steps give the same result when
  // they are tried again.
  Weeks::setClockBack();
  Plan screen(variant, seed);
  for (std::size_t index = 0; index < steps.size(); ++index) {
    steps[index].take(screen);
    // Compares after steps 5, 10, 15 and so on, at some hour to which the clock is moved first.
    if (index % 5 != 4) continue;
    Weeks::passTo(hours{screen.upTo(23)});
    if (!screen.isLikeANewOne()) return false;
  }
  return true;
}

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_F(Weeks, EachMorningTheScreenIsLikeANewOne) {
  const std::string teams =
      "[Grouping]\nGroupingOn=YES\nArrangement=1\n[GroupingLevel_1]\nSortGroupsBy=YES:7/A\n"
      "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n";
  const Variant variants[] = {
      {"Days", ""},
      {"Hours", std::string(kInHours) + "[TimeScale_1Section_1]\nBasicUnitWidth=288\n"},
      {"Teams", teams},
      {"Outline", "[Grouping]\nGroupingOn=YES\n"},
  };
  constexpr int kRuns = 6;
  // Seeds 0 to 5, or with a random seed of 7 from the shuffling, 42 to 47.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (const Variant& variant : variants) {
    for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
      RandomSteps<Plan> steps = randomSteps(kEvents, seed, {});
      const auto differs = [&](const auto& some) { return !staysLikeANewOne(variant, seed, some); };
      if (differs(steps)) FAIL() << variant.name << ", seed " << seed << shorten(steps, differs);
    }
  }
}

// Of twenty tasks, the oldest goes each time that one comes, and fifty come each day.
TEST_F(Weeks, WhatHasGoneLeavesNoMemoryBehind) {
  const std::string outline = "[Grouping]\nGroupingOn=YES\n";
  const struct {
    const char* what;
    std::string configuration;
    // Gives the last field of each task. Below parents, tasks 3, 4 and 5 get "", "3" and "4", so
    // chains of three arise and the next one starts at 6.
    std::string (*placeOf)(int task);
  } cases[] = {
      {"in a list", "", [](int) { return std::string(); }},
      {"by codes", outline, [](int task) { return std::to_string(task); }},
      {"below parents",
       outline + "[Parameter]\nStructureType=PARENT-CHILD\n"
                 "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n",
       [](int task) { return task % 3 == 0 ? std::string() : std::to_string(task - 1); }},
      {"in groups of their own", outline + "Arrangement=1\n[GroupingLevel_1]\nBarGroupBy=YES:6\n",
       [](int task) { return "Order " + std::to_string(task); }}};
  for (const auto& [what, configuration, placeOf] : cases) {
    YcGantt chart(testLookWith(configuration));
    int count = 0;
    const auto bytesAfter = [&](int tasks) {
      for (const int last = count + tasks; count < last; ++count) {
        const std::string before = std::to_string(count - 1), id = std::to_string(count);
        chart.InsertNodeRecord({id, "Task", march(1), march(3), {}, {}, placeOf(count)});
        if (count > 0) chart.InsertLinkRecord({before, id});
        chart.DeleteNodeRecord({std::to_string(count - 20)});
        chart.EndLoading();
        if (count % 50 == 0) pass(days{1});
      }
      // Bytes in use on the heap and in blocks mapped apart from it. What glibc has got back and
      // keeps for reuse is not counted.
      const auto used = mallinfo2();
      return static_cast<std::int64_t>(used.uordblks + used.hblkhd);
    };
    // The first 500 tasks fill whatever grows once and then stays. Only the growth over the next
    // 2000 counts: 78000 bytes would be 39 for each and pass, 80000 would be 40 and fail.
    const std::int64_t before = bytesAfter(500);
    EXPECT_LT((bytesAfter(2000) - before) / 2000, 40) << what << ", in bytes for each";
  }
}

}  // namespace
}  // namespace support::weeks
