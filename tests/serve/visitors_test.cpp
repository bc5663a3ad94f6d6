#include "examples/serve/visitors.h"

#include <gtest/gtest.h>

#include <latch>

namespace serve {
namespace {

using namespace std::chrono_literals;

TEST(Visitors, AnIdleOneMakesRoom) {
  Visitors visitors([] { return gantt::YcGantt(); });
  const Visitors::Time start;
  std::vector<std::string> cookies;
  while (cookies.size() < Visitors::kMost) cookies.push_back(visitors.admit(start));
  EXPECT_TRUE(visitors.find(cookies[0], start + 29min));
  EXPECT_THROW(visitors.admit(start + 29min), TooBusy);

  visitors.admit(start + 30min);
  EXPECT_TRUE(visitors.find(cookies[0], start + 30min));
  EXPECT_FALSE(visitors.find(cookies[1], start + 30min));
}

TEST(VisitorThreads, AVisitMayEndWithinADialog) {
  std::optional<bool> confirmed;
  {
    Visitor visitor{gantt::YcGantt()};
    const std::string reply =
        visitor.ask([&](gantt::YcGantt& chart) { return confirmed = chart.OpenAboutBox(), ""; });
    EXPECT_TRUE(reply.starts_with(R"({"dialog")")) << reply;
    EXPECT_FALSE(visitor.getDesktopPicture().empty());
  }
  EXPECT_EQ(confirmed, false);
}

TEST(VisitorThreads, TheQueueIsBounded) {
  Visitor visitor{gantt::YcGantt()};
  std::latch started(1), refused(1);
  const std::jthread slow([&] {
    visitor.ask([&](gantt::YcGantt&) { return started.count_down(), refused.wait(), ""; });
  });
  started.wait();

  std::atomic<std::size_t> answered = 0;
  std::vector<std::jthread> others(Visitor::kMostWaitingInputs + 1);
  for (std::jthread& one : others) {
    one = std::jthread([&] {
      try {
        answered += visitor.ask([](gantt::YcGantt& chart) { return chart.ID(); }) == "gantt";
      } catch (const TooBusy&) {
        refused.count_down();
      }
    });
  }
  others.clear();
  EXPECT_EQ(answered, Visitor::kMostWaitingInputs);
}

}  // namespace
}  // namespace serve
