#include "platform/side_thread.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

namespace platform {
namespace {

TEST(SideThreads, DoJobsInOrderAndHandOverWhatTheyThrow) {
  std::string done;
  {
    SideThread thread;
    thread.wait();  // without a job
    thread.start([&] { done += 'a'; });
    thread.start([&] { throw std::runtime_error("b"); });
    EXPECT_THROW(thread.start([&] { done += 'c'; }), std::runtime_error);
    thread.start([&] { done += 'd'; });
    thread.wait();
    EXPECT_EQ(done, "ad");
    thread.start([&] { done += 'e'; });
  }
  EXPECT_EQ(done, "ade");  // an end waits for the job at hand
}

}  // namespace
}  // namespace platform
