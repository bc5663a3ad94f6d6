#pragma once

#include <malloc.h>
#include <time.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <vector>

namespace bench {

template <class Work>
double secondsOf(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Of this thread, whatever else the machine does.
template <class Work>
double processorSecondsOf(Work work) {
  const auto now = [] {
    timespec time{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + 1e-9 * time.tv_nsec;
  };
  const double start = now();
  work();
  return now() - start;
}

struct Times {
  std::vector<double> seconds;
  double median() {
    std::ranges::sort(seconds);
    return seconds[seconds.size() / 2];
  }
  void print(const char* title) {
    const double middle = median();
    std::printf("%-44s %8.2f ms at best, %8.2f ms median\n", title, 1e3 * seconds.front(),
                1e3 * middle);
  }
};

// Shows how some work grows: runs it at n and at 2n, in turns, and prints a row for each with the
// median time, the operations per second and the ratio of the two times. Linear work has a ratio of
// about 2, quadratic work one of 4.
//
// `prepare(n)` makes the input of one run, which isn't timed, and returns the function that is. It
// does n operations, unless told otherwise. Returns the seconds at 2n.
template <class Prepare>
double growth(const char* name, int n, const Prepare& prepare, int runs = 5, int operations = 0) {
  // Freed memory stays with the process: to fetch it back would take longer than much of the work.
  ::mallopt(M_TRIM_THRESHOLD, 1 << 30);
  ::mallopt(M_MMAP_THRESHOLD, 1 << 30);
  prepare(2 * n)();  // the first use of memory takes longer
  std::array<std::vector<double>, 2> times;
  for (int run = 0; run < runs; ++run) {
    for (int factor : {1, 2}) {
      auto work = prepare(factor * n);
      const auto start = std::chrono::steady_clock::now();
      work();
      const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
      times[factor - 1].push_back(time.count());
    }
  }
  for (std::vector<double>& all : times) std::sort(all.begin(), all.end());
  const double once = times[0][times[0].size() / 2];
  const double twice = times[1][times[1].size() / 2];
  std::printf("%-44s %9d %10.3f ms %13.0f /s\n", name, n, once * 1e3,
              (operations ? operations : n) / once);
  std::printf("%-44s %9d %10.3f ms %13.0f /s  x %.2f\n", "", 2 * n, twice * 1e3,
              (operations ? operations : 2 * n) / twice, twice / once);
  return twice;
}

}  // namespace bench
