/*
 * Checks when timers fire, with callbacks or as window messages. The tests pass the time to run()
 * themselves, so nothing has to wait.
 */
#include "platform/ui/timers.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/ui/window.h"

namespace platform {
namespace {

using namespace std::chrono_literals;

TEST(Timers, FireWhenDueAndNotOnceStopped) {
  Timers timers;
  const Timers::Clock::time_point start;
  std::string fired;
  Timers::Id slow = 0;
  const Timers::Id quick = timers.start(20ms, start, [&](Timers::Id id) {
    fired += "quick ";
    if (fired == "quick quick ") timers.stop(id);
  });
  // Two due at the same moment: whichever comes first stops the other.
  const auto stopOther = [&](Timers::Id id) {
    fired += "slow ";
    // Relies on ids being given out in sequence: the timer started after slow has slow + 1.
    timers.stop(id == slow ? slow + 1 : slow);
  };
  slow = timers.start(50ms, start, stopOther);
  timers.start(50ms, start, stopOther);
  EXPECT_NE(quick, slow);

  timers.run(start + 19ms);
  EXPECT_EQ(fired, "");
  timers.run(start + 20ms);
  EXPECT_EQ(fired, "quick ");
  timers.run(start + 1000ms);  // missed times are not made up for
  EXPECT_EQ(fired, "quick quick slow ");
  timers.run(start + 2000ms);
  EXPECT_EQ(fired, "quick quick slow slow ");
}

TEST(Timers, SendMessagesToTheirWindow) {
  Timers timers;
  const Timers::Clock::time_point start;
  int sum = 0;
  Window window({0, 0, 1, 1}, nullptr, [&](Window&, const Message& message) {
    if (message.kind == Message::timer) sum += static_cast<int>(message.value);
    return 0;
  });
  timers.start(window.handle(), 7, 10ms, start);
  // If the first were still there, its 7 would already be added at 10 ms and the sum would be 107.
  timers.start(window.handle(), 7, 30ms, start);  // in place of the first
  timers.start(window.handle(), 100, 10ms, start);
  timers.run(start + 10ms);
  EXPECT_EQ(sum, 100);
  timers.stop(window.handle(), 100);
  timers.run(start + 30ms);
  EXPECT_EQ(sum, 107);
  // Closing the window ends its timers, otherwise the one due at 60 ms would add another 7.
  window.close();
  timers.run(start + 60ms);
  EXPECT_EQ(sum, 107);
}

}  // namespace
}  // namespace platform
