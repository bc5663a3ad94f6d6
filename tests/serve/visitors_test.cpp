/*
 * Tests who gets in when places run short, and how a visitor answers while its chart is busy. The
 * admission tests pass the time in as an argument and so need no waiting. The VisitorThreads tests
 * rely on ask() returning while a dialog is still open, and on a visitor's destruction ending that
 * dialog.
 */
#include "examples/serve/visitors.h"

#include <gtest/gtest.h>

#include <latch>

#include "scratch_folder.h"

namespace serve {
namespace {

using namespace std::chrono_literals;

TEST(Visitors, AnIdleOneMakesRoom) {
  Visitors visitors([] { return gantt::YcGantt(); }, /*areBehindProxy=*/true);
  const Visitors::Time start;
  std::vector<std::string> cookies;
  while (cookies.size() < Visitors::kMost) cookies.push_back(visitors.admit("proxy", start));
  // A lookup counts as use: cookies[0] is fresh from minute 1, so at minute 2 the newcomer
  // displaces cookies[1], idle since minute 0. At minute 1 nobody has been idle long enough to
  // give way.
  EXPECT_TRUE(visitors.find(cookies[0], start + 1min));
  EXPECT_THROW(visitors.admit("proxy", start + 1min), TooBusy);

  visitors.admit("proxy", start + 2min);
  EXPECT_TRUE(visitors.find(cookies[0], start + 2min));
  EXPECT_FALSE(visitors.find(cookies[1], start + 2min));
}

TEST(Visitors, NoAddressTakesAllTheRoom) {
  Visitors visitors([] { return gantt::YcGantt(); }, /*areBehindProxy=*/false);
  const Visitors::Time now;
  for (std::size_t i = 0; i < Visitors::kShareOfAddress; ++i) visitors.admit("10.0.0.1", now);
  EXPECT_THROW(visitors.admit("10.0.0.1", now), TooBusy);
  EXPECT_NO_THROW(visitors.admit("10.0.0.2", now));
}

TEST(Visitors, FewAddressesCannotKeepOthersOut) {
  Visitors visitors([] { return gantt::YcGantt(); }, /*areBehindProxy=*/false);
  Visitors::Time now;
  std::vector<std::string> cookies;
  for (const char* const address : {"10.0.0.1", "10.0.0.2", "10.0.0.3", "10.0.0.4"}) {
    for (std::size_t i = 0; i < Visitors::kShareOfAddress; ++i) {
      // Each admission comes 1 ms after the last, so cookies[1] is the longest idle once
      // cookies[0] has been looked up.
      cookies.push_back(visitors.admit(address, now += 1ms));
    }
  }
  EXPECT_THROW(visitors.admit("10.0.0.5", now), TooBusy);  // all are at work
  now += 1min;
  EXPECT_TRUE(visitors.find(cookies[0], now));
  visitors.admit("10.0.0.5", now);
  EXPECT_TRUE(visitors.find(cookies[0], now));
  EXPECT_FALSE(visitors.find(cookies[1], now));
  // Refused although this address has just lost one of its places.
  EXPECT_THROW(visitors.admit("10.0.0.1", now), TooBusy);
}

TEST(VisitorThreads, AVisitMayEndWithinADialog) {
  // Outlives the block, since the dialog call returns and assigns it while the visitor is being
  // destroyed.
  std::optional<bool> confirmed;
  {
    Visitor visitor{gantt::YcGantt()};
    const Reply reply =
        visitor.ask([&](gantt::YcGantt& chart) { return confirmed = chart.OpenAboutBox(), ""; });
    EXPECT_TRUE(std::get<std::string>(reply).starts_with(R"({"dialog":{)"));
  }
  EXPECT_EQ(confirmed, false);
}

TEST(VisitorThreads, AFileIsSentWhileItsDialogStaysOpen) {
  const ScratchFolder temporary;
  // Set just while the visitor is constructed, so that its folder is made inside the scratch
  // folder, where names() finds it.
  setenv("TMPDIR", temporary.path().c_str(), 1);
  Visitor visitor{gantt::YcGantt()};
  unsetenv("TMPDIR");
  visitor.ask([](gantt::YcGantt& chart) { return chart.OpenAboutBox(), ""; });
  temporary.write(temporary.names().front() + "/plan.pdf", "pages");
  const gantt::YcInput idle;
  std::string text;
  std::getline(*std::get<SavedFile>(visitor.ask(idle)).bytes, text);
  EXPECT_EQ(text, "pages");
  EXPECT_TRUE(std::get<std::string>(visitor.ask(idle)).starts_with(R"({"dialog":{)"));
}

TEST(VisitorThreads, TheQueueIsBounded) {
  Visitor visitor{gantt::YcGantt()};
  std::latch started(1), refused(1);
  const std::jthread slow([&] {
    visitor.ask([&](gantt::YcGantt&) { return started.count_down(), refused.wait(), ""; });
  });
  // Once the slow request runs it no longer waits in the queue, so of the kMostWaitingInputs + 1
  // others one is refused. That refusal lets the slow one finish and the rest be answered.
  started.wait();

  std::atomic<std::size_t> answered = 0;
  std::vector<std::jthread> others(Visitor::kMostWaitingInputs + 1);
  for (std::jthread& one : others) {
    one = std::jthread([&] {
      try {
        const Reply id = visitor.ask([](gantt::YcGantt& chart) { return chart.ID(); });
        answered += std::get<std::string>(id) == "gantt";
      } catch (const TooBusy&) {
        refused.count_down();
      }
    });
  }
  // Destroying the threads joins them, so the count is final.
  others.clear();
  EXPECT_EQ(answered, Visitor::kMostWaitingInputs);
}

}  // namespace
}  // namespace serve
