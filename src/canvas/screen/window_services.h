#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>

#include "canvas/geometry.h"

namespace platform {
class DeviceContext;
class Graphics;
class Timers;
}  // namespace platform

// What charts and views need of windows, device contexts and timers beside a canvas. Windows and
// contexts are named by their handles; one that names none is ignored.
namespace canvas {

// False when it was not to be seen.
bool hideWindow(std::int64_t window);
// Has the parent of a hidden window paint the place of that one.
void uncoverWindow(std::int64_t window);
void invalidateWindow(std::int64_t window, const AreaDv& area);  // and its background

// A device context for the length of a scope.
class ScopedContext {
 public:
  explicit ScopedContext(std::int64_t window);
  // Draws on the graphics of a canvas, whose state comes back at the end.
  explicit ScopedContext(platform::Graphics& graphics);
  ~ScopedContext();

  std::int64_t handle() const;  // 0 without a window

 private:
  std::unique_ptr<platform::DeviceContext> context_;
};

AreaDv clipBoundsOf(const platform::Graphics& graphics);
// Its transformation: xx, yx, xy, yy and the shift.
std::array<float, 6> transformOf(const platform::Graphics& graphics);

// Timers that fire again and again, whenever `run` finds them due.
class TimerQueue {
 public:
  using Clock = std::chrono::steady_clock;

  TimerQueue();
  ~TimerQueue();

  std::uint64_t start(std::chrono::milliseconds period, std::function<void()> action);  // never 0
  void stop(std::uint64_t timer);
  void run(Clock::time_point now);

 private:
  std::unique_ptr<platform::Timers> timers_;
};

}  // namespace canvas
