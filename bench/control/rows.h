#pragma once

#include <gantt/gantt.h>

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "bench/control/page.h"
#include "bench/control/plans.h"

// Tables of what people and programs do to a plan, each with the picture that follows.
namespace bench {

// Work on one thing costs the same in a plan of any size, and what concerns all grows with it. Some
// can be done only once.
enum class Of { one, all, once };

inline void loadPlan(gantt::YcGantt& chart, int count) { load(chart, count); }

// Of a program: the whole picture is drawn after it, and counts.
using Work = void (*)(gantt::YcGantt&, int count, int run);
// Of a visitor: this comes before it, and isn't timed. It has a page that shows the chart, brings
// into sight what he wants to use, and answers what is timed, mostly one request of that page.
using Before = std::function<void()> (*)(Page&, int count, int run);

struct Row {
  const char* title;
  Of of;
  int activities;
  std::variant<Work, Before> work;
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
