#include <gtest/gtest.h>
#include <malloc.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <latch>
#include <set>
#include <thread>
#include <vector>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

// What one visitor of a page does. No two of eight see the same.
std::string visit(int visitor) {
  const int kind = visitor % 8;
  YcGantt chart(kind % 2 ? testLookWith("[Grouping]\nGroupingOn=YES\nArrangement=1")
                         : YcConfigurationStorage{});
  chart.SetSize(800, 300);
  addStaircase(chart, 20 + kind);
  chart.InsertLinkRecord({"1", "3"});
  chart.UpdateNodeRecord({"2", "Visitor " + std::to_string(kind), march(2), march(9 + kind)});
  chart.DeleteNodeRecord({"4"});
  return chart.RenderPng();
}

TEST(Threads, EachOfManyVisitorsSeesWhatOneAloneWould) {
  constexpr int visitors = 64;
  std::vector<std::string> pictures(visitors);
  {
    std::latch start(visitors);
    std::vector<std::jthread> threads;
    for (int i = 0; i < visitors; ++i) {
      threads.emplace_back([&, i] {
        start.arrive_and_wait();
        pictures[i] = visit(i);
      });
    }
  }
  EXPECT_EQ(std::set(pictures.begin(), pictures.end()).size(), 8u);
  for (int kind = 0; kind < 8; ++kind) {
    const std::string alone = visit(kind);
    for (int i = kind; i < visitors; i += 8) EXPECT_TRUE(pictures[i] == alone) << i;
  }
}

// The leak sanitizer doesn't see what a table of the process still points to. Under a sanitizer
// the heap isn't this one, and tells nothing.
void expectNothingLeftBy(const std::function<void()>& work) {
  // The allocator's own caches fill at first, by more or less. What is left behind never stops
  // growing, and no block is smaller than this.
  constexpr int times = 100, smallestBlock = 32;
  const auto growth = [&] {
    const std::size_t before = ::mallinfo2().uordblks;
    for (int i = 0; i < times; ++i) work();
    return static_cast<long>(::mallinfo2().uordblks - before);
  };
  long grown = growth();
  for (int round = 1; grown >= times * smallestBlock && round < 10; ++round) grown = growth();
  EXPECT_LT(grown, times * smallestBlock);
}

TEST(Visitors, LeaveNothingBehind) {
  expectNothingLeftBy([] { smallPlan(); });
}

TEST(Visitors, MayEditAnOutlineForAsLongAsTheyLike) {
  YcGantt chart(testLookWith("[Grouping]\nGroupingOn=YES"));
  const auto insert = [&](int id, const char* code) {
    chart.UpdateNodeRecord({std::to_string(id), "Task", march(id), march(id + 3), 3, 0, code});
  };
  const char* const codes[] = {"1", "1.1", "1.2", "1.2.1", "2", "2.1"};
  for (int id = 0; id < 6; ++id) insert(id, codes[id]);
  expectNothingLeftBy([&] {
    chart.NodeByID("2").OutlineOutdent();
    chart.NodeByID("2").OutlineIndent();
    for (const int id : {3, 4}) {
      chart.DeleteNodeRecord({std::to_string(id)});
      insert(id, codes[id]);
    }
    chart.RenderPng();
  });
}

// A server may be told to end while requests are answered: nothing that they read goes before them.
using VisitorsDeathTest = testing::TestWithParam<int>;
INSTANTIATE_TEST_SUITE_P(Run, VisitorsDeathTest, testing::Range(0, 50));

TEST_P(VisitorsDeathTest, MayDrawWhileTheProcessExits) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto exitWhileDrawing = [] {
    static std::atomic<int> pictures = 0;
    for (int visitor = 0; visitor < 4; ++visitor) {
      std::thread([] {
        for (;; ++pictures) smallPlan().RenderPng();
      }).detach();
    }
    while (pictures < 4) std::this_thread::yield();
    std::exit(0);
  };
  EXPECT_EXIT(exitWhileDrawing(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace support
