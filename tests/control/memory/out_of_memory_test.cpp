// A program of its own, since it replaces operator new.

#include <gtest/gtest.h>

#include <cstdlib>
#include <new>
#include <optional>

#include "support/control/plans.h"

namespace {

long allocations = 0;
long failingAllocation = -1;

}  // namespace

// An object that was half made when memory ran out may stay.
extern "C" int __lsan_is_turned_off() { return 1; }

void* operator new(std::size_t size) {
  void* const memory = allocations++ == failingAllocation ? nullptr : std::malloc(size ? size : 1);
  if (!memory) throw std::bad_alloc();
  return memory;
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace support {
namespace {

using namespace gantt;

std::string loadChangeAndDraw(YcGantt& chart) {
  addStaircase(chart, 6);
  chart.InsertLinkRecord({"1", "2"});
  chart.InsertLinkRecord({"2", "4"});
  chart.EndLoading();
  chart.UpdateNodeRecord({"2", "Later", march(9), march(12)});
  chart.InsertNodeRecord({"7", "Added", march(20), march(40)});
  chart.InsertLinkRecord({"6", "7"});
  return chart.RenderPng();
}

TEST(OutOfMemory, FailsTheCallAndNotTheProcess) {
  std::optional<YcGantt> chart(std::in_place);
  const std::string right = loadChangeAndDraw(*chart);
  chart.emplace();
  allocations = 0;
  loadChangeAndDraw(*chart);
  const long ofOneRun = allocations;

  int thrown = 0;
  for (long failing = 0; failing < ofOneRun; failing += ofOneRun / 200) {
    chart.emplace();
    chart->YcErrorOccurred([](auto&) {});
    std::optional<std::string> picture;
    allocations = 0;
    failingAllocation = failing;
    try {
      picture = loadChangeAndDraw(*chart);
    } catch (const std::exception&) {
      ++thrown;
    }
    failingAllocation = -1;
    EXPECT_TRUE(!picture || picture == right) << "allocation " << failing;
  }
  EXPECT_GT(thrown, 150);
  chart.emplace();
  EXPECT_TRUE(loadChangeAndDraw(*chart) == right);
}

}  // namespace
}  // namespace support
