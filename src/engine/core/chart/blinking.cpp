/*
 * Holds each blinking object once, with a reference, and lets a single timer flip one lit state
 * that they all share; the timer starts with the first object and stops with the last.
 */
#include "engine/core/chart/blinking.h"

#include <chrono>

#include "canvas/screen/window_services.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/layers/compound.h"

namespace engine {

Blinking::Blinking(YcChart& chart) : chart_(chart) {}
Blinking::~Blinking() { clear(); }

void Blinking::add(YcGraphObject& object) {
  constexpr std::chrono::milliseconds period{500};
  objects_.try_emplace(&object, &object);
  if (timer_ == 0) timer_ = chart_.getChartSystem().timers().start(period, [this] { blinkStep(); });
}

void Blinking::remove(YcGraphObject& object) {
  if (objects_.erase(&object) != 0 && objects_.empty()) clear();
}

void Blinking::clear() {
  objects_.clear();
  if (timer_ != 0) chart_.getChartSystem().timers().stop(std::exchange(timer_, 0));
}

void Blinking::blinkStep() {
  if (pauses_ > 0) return;
  lit_ = !lit_;
  for (const auto& [key, object] : objects_) {
    if (auto* const bar = dynamic_cast<YcCompoundObj*>(object.get())) {
      bar->setAlternativeHilites(lit_);
    } else if (auto* const area = dynamic_cast<YcAreaObject*>(object.get())) {
      lit_ ? area->blinkOn() : area->blinkOff();
    }
    chart_.invalidateGraphObject(object.get());
  }
}

Blinking::Pause::Pause(Blinking& blinking) : blinking_(blinking) {
  // The step comes before the count goes up, since blinkStep() does nothing while a pause is on. A
  // nested pause finds lit_ already false and only counts.
  if (blinking_.lit_) blinking_.blinkStep();
  ++blinking_.pauses_;
}

}  // namespace engine
