#pragma once

#include <gantt/gantt.h>

#include <span>
#include <string>
#include <string_view>

#include "bench/control/plans.h"

// Tables of what people and programs do to a plan, each with the picture that follows.
namespace bench {

// Work on one thing costs the same in a plan of any size, and what concerns all grows with it. Some
// can be done only once.
enum class Of { one, all, once };

inline void loadPlan(gantt::YcGantt& chart, int count) { load(chart, count); }

struct Row {
  const char* title;
  Of of;
  int activities;
  void (*work)(gantt::YcGantt&, int count, int run);
  void (*prepare)(gantt::YcGantt&, int count) = nullptr;
  double goal = of == Of::one ? 10 : 0;  // in ms, for the larger plan; 0: it has none
  void (*load)(gantt::YcGantt&, int count) = loadPlan;
};

// What several tables have.
inline std::string idOf(int number) { return std::to_string(number); }
void addHoliday(gantt::YcGantt& chart, int count, int run);
void scheduleAll(gantt::YcGantt& chart, int count, int run);

std::span<const Row> everydayRows();
std::span<const Row> boardRows();  // plans that have much of one thing

// Shows how that grows. Only the rows whose title holds `part`; with `activities` among that many
// and twice as many, and not among as many as the row says.
void measure(std::span<const Row> rows, std::string_view part = {}, int activities = 0);

}  // namespace bench
