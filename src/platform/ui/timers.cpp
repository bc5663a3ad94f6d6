#include "platform/ui/timers.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/ui/window.h"

namespace platform {

Timers::Id Timers::start(std::chrono::milliseconds period, Clock::time_point now,
                         Callback callback) {
  timers_[{0, ++last_}] = {period, now + period, std::move(callback)};
  return last_;
}

void Timers::start(Handle window, Id id, std::chrono::milliseconds period, Clock::time_point now) {
  timers_[{window, id}] = {period, now + period, {}};
}

void Timers::stop(Handle window, Id id) { timers_.erase({window, id}); }

std::optional<Timers::Clock::time_point> Timers::nextDue() const {
  std::optional<Clock::time_point> next;
  for (const auto& [key, timer] : timers_) next = std::min(timer.due, next.value_or(timer.due));
  return next;
}

void Timers::run(Clock::time_point now) {
  std::vector<std::pair<Clock::time_point, Key>> due;
  for (const auto& [key, timer] : timers_) {
    if (timer.due <= now) due.emplace_back(timer.due, key);
  }
  std::sort(due.begin(), due.end());
  for (const auto& [time, key] : due) {
    const auto found = timers_.find(key);
    if (found == timers_.end() || found->second.due != time) continue;  // stopped or started anew
    found->second.due = now + found->second.period;
    if (key.window == 0) {
      const Callback callback = found->second.callback;  // it may stop its own timer
      callback(key.id);
    } else if (Window* const window = Window::find(key.window)) {
      window->send({Message::timer, static_cast<std::int64_t>(key.id)});
    } else {
      timers_.erase(found);
    }
  }
}

}  // namespace platform
