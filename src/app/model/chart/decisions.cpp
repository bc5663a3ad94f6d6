/*
 * Queues the layouts that handlers ask for during a question and runs them in their order, within
 * one suspension, once the outermost change has ended or thrown.
 */
#include "app/model/chart/decisions.h"

#include <utility>

#include "app/engine_names.h"
#include "app/model/chart/update_suspension.h"

namespace app {

void Decisions::whileDeciding(const std::function<void()>& change) {
  if (isDeciding_) return change();
  const auto decide = [&] {
    const Restore deciding(isDeciding_, true);
    change();
  };
  try {
    decide();
  } catch (...) {
    makeUpForHandlers();
    throw;
  }
  makeUpForHandlers();
}

void Decisions::whileAsking(const std::function<void()>& ask) {
  whileDeciding([&] {
    const Restore asking(isAsking_, true);
    ask();
  });
}

bool Decisions::holdBack(std::function<void()> layout) {
  if (isAsking_) waiting_.push_back(std::move(layout));
  return isAsking_;
}

void Decisions::makeUpForHandlers() {
  // The list is emptied before the run, so a layout that is held back meanwhile goes into a fresh
  // one and doesn't disturb this loop.
  const auto waiting = std::exchange(waiting_, {});
  if (waiting.empty()) return;
  updates_.whileSuspended([&] {
    for (const std::function<void()>& layout : waiting) layout();
  });
}

void Decisions::atOnce(const std::function<void()>& layout) {
  const Restore asking(isAsking_, false);
  layout();
}

}  // namespace app
