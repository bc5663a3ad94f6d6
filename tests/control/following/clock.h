#pragma once

#include <gtest/gtest.h>

#include <chrono>

#include "support/control/plans.h"

namespace support {

// The clock of the whole program. It stands still at noon of 1 March 2027 until a test lets time
// pass.
class ClockTest : public testing::Test {
 public:
  static void setClockBack();
  static void pass(std::chrono::seconds time);
  static void passTo(std::chrono::seconds timeOfDay);  // of the next day

 protected:
  ~ClockTest() override { setClockBack(); }
};

gantt::DateTime today();

}  // namespace support
