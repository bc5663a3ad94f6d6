/*
 * Lets callers reach windows, device contexts and timers through handles and small wrappers.
 * Window functions look the handle up on every call and do nothing when it names no window. A
 * ScopedContext holds either the context of a window or a LentContext around existing graphics.
 */
#include "canvas/screen/window_services.h"

#include <cmath>
#include <utility>

#include "foundation/core/rounding.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/graphics.h"
#include "platform/ui/timers.h"
#include "platform/ui/window.h"

namespace canvas {
namespace {

// Passes graphics off as a device context. It keeps a reference, so the graphics must outlive it,
// and holds their saved state for as long as it lives.
class LentContext final : public platform::DeviceContext {
 public:
  explicit LentContext(platform::Graphics& graphics) : graphics_(graphics), state_(graphics) {}

  platform::Graphics* graphics() override { return &graphics_; }
  int capability(platform::Capability what) const override {
    // Resolutions are cut to whole numbers; other capabilities read 0.
    if (what == platform::Capability::dpiX) return foundation::truncToInt32(graphics_.dpiX());
    if (what == platform::Capability::dpiY) return foundation::truncToInt32(graphics_.dpiY());
    return 0;
  }

 private:
  platform::Graphics& graphics_;
  platform::SavedState state_;
};

}  // namespace

// True tells the caller that this call did the hiding, so that it knows whether to show the window
// again.
bool hideWindow(std::int64_t window) {
  platform::Window* const found = platform::Window::find(window);
  if (!found || !found->visible()) return false;
  found->show(false);
  return true;
}

void uncoverWindow(std::int64_t window) {
  const platform::Window* const found = platform::Window::find(window);
  if (found && !found->visible() && found->parent()) {
    found->parent()->invalidate(found->bounds(), false);
  }
}

void invalidateWindow(std::int64_t window, const AreaDv& area) {
  if (platform::Window* const found = platform::Window::find(window)) {
    found->invalidate({area.x, area.y, area.width, area.height}, true);
  }
}

ScopedContext::ScopedContext(std::int64_t window) {
  // An unknown handle leaves context_ null, and handle() then gives 0.
  if (platform::Window* const found = platform::Window::find(window)) context_ = found->context();
}

ScopedContext::ScopedContext(platform::Graphics& graphics)
    : context_(std::make_unique<LentContext>(graphics)) {}

// Defined here because unique_ptr needs the complete DeviceContext to delete it, and the header
// just declares that class.
ScopedContext::~ScopedContext() = default;

std::int64_t ScopedContext::handle() const { return context_ ? context_->handle() : 0; }

AreaDv clipBoundsOf(const platform::Graphics& graphics) {
  const platform::RectF bounds = graphics.clipBounds();
  // Rounding comes before the cut: 9.7 becomes 10, not 9.
  const auto whole = [](double value) { return foundation::truncToInt32(std::round(value)); };
  return {whole(bounds.x), whole(bounds.y), whole(bounds.width), whole(bounds.height)};
}

std::array<float, 6> transformOf(const platform::Graphics& graphics) {
  const auto& [xx, yx, xy, yy, x, y] = graphics.transform();
  return {float(xx), float(yx), float(xy), float(yy), float(x), float(y)};
}

TimerQueue::TimerQueue() : timers_(std::make_unique<platform::Timers>()) {}
TimerQueue::~TimerQueue() = default;

// The first period counts from this call, but the action waits for run(), whose time must come
// from the same clock.
std::uint64_t TimerQueue::start(std::chrono::milliseconds period, std::function<void()> action) {
  return timers_->start(period, Clock::now(),
                        [action = std::move(action)](platform::Timers::Id) { action(); });
}

void TimerQueue::stop(std::uint64_t timer) { timers_->stop(timer); }
void TimerQueue::run(Clock::time_point now) { timers_->run(now); }

}  // namespace canvas
