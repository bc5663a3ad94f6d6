/*
 * Runs the steps of a drag in a fixed order and makes sure that an unfinished change is taken
 * back. move and release both go through runSteps, which checks that the drag still has its
 * objects and deals with cancels and exceptions. What the steps write is noted in the undo list,
 * which is played back unless the change is accepted.
 */
#include "app/interaction/base/drag.h"

#include <algorithm>
#include <new>

#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"

namespace app {

Drag::Drag(RyMouseHandler& mouse, Action action, const MouseInput& press)
    : mouse_(mouse), action_(action), pressPoint_(press.at) {}

RyBarView& Drag::view() const { return mouse_.view(); }
RyBarChart& Drag::chart() const { return view().getChart(); }

UpdateTrigger Drag::registerUpdateContext(UpdateContext context, TextView behaviorName) {
  const UpdateTrigger trigger = mouse_.getUpdateTrigger(context, behaviorName);
  trigger_ = std::max(trigger_, trigger);
  return trigger;
}

bool Drag::goesOn() {
  if (!cancelled_ && !hasItsObjects()) cancel();
  return !cancelled_;
}

// Checked after asking, since a handler may have cancelled the drag or removed its objects.
bool Drag::isAccepted() { return accepts(ask()) && goesOn(); }

template <class Steps>
void Drag::runSteps(const Steps& steps) {
  try {
    // Restored before a catch block or the final check runs, so cancel can play back there; within
    // the step it only marks the drag.
    const Restore inStep(inStep_, true);
    if (goesOn()) steps();
  } catch (const std::bad_alloc&) {
    throw;  // the control is good for nothing but its end
  } catch (...) {
    cancel();
    throw;
  }
  if (cancelled_) cancel();
}

void Drag::move(const MouseInput& input) {
  const bool showsChange = trigger_ == UpdateTrigger::onMouseMove ||
                           (isLive() && mouse_.getFlag(ParameterFlag::inInteractionEventsEnabled));
  runSteps([&] {
    if (!showsChange) return follow(input);
    // Must come before the objects are identified, or the pointer would hit the bar in its
    // provisional place.
    takeBackLiveChange();
    follow({input.at, input.keys, identifyObjects(view(), input.at)});
    chart().decisions().whileDeciding([&] { updateLive(); });
  });
}

void Drag::updateLive() {
  const bool asks = mouse_.getFlag(ParameterFlag::inInteractionEventsEnabled);
  prepare() && (!asks || isAccepted()) ? apply() : undo_.playBack();
}

void Drag::release(const MouseInput& input) {
  runSteps([&] {
    if (isLive()) takeBackLiveChange();
    follow(isLive() ? MouseInput{input.at, input.keys, identifyObjects(view(), input.at)} : input);
    bool isApplied = false;
    chart().decisions().whileDeciding([&] {
      const bool isPrepared = prepare();
      removeFeedback();
      if (!isPrepared || !goesOn() || !isAccepted()) return undo_.playBack();
      apply();
      // From here on, a cancel no longer reverts the accepted change.
      undo_.forget();
      isApplied = true;
    });
    if (isApplied) report();
  });
}

void Drag::cancel() {
  cancelled_ = true;
  removeFeedback();
  if (!inStep_) undo_.playBack();
}

}  // namespace app
