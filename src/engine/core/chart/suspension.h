#pragma once

#include "engine/core/geometry.h"
#include "vocabulary/chart_kinds.h"

namespace engine {

class YcChart;

// Suspends some updates of a chart for a scope. At its end those that were running before are
// resumed, and their deferred work is done; what was suspended already stays so.
//
// Resuming the layout visits all bands. An error of the deferred work passes on,
// unless the scope is already left by another one.
class [[nodiscard]] SuspendUpdates {
 public:
  SuspendUpdates(YcChart& chart, Updates updates);
  ~SuspendUpdates() noexcept(false);
  SuspendUpdates(const SuspendUpdates&) = delete;
  SuspendUpdates& operator=(const SuspendUpdates&) = delete;

 private:
  YcChart& chart_;
  const Updates own_;
  const int errorsBefore_;
};

// Makes some updates count as suspended, or as running, for a scope. No work is done at either end:
// for code that brings the chart up to date itself.
class [[nodiscard]] OverrideSuspension {
 public:
  OverrideSuspension(YcChart& chart, Updates updates, bool suspended = true);
  ~OverrideSuspension();
  OverrideSuspension(const OverrideSuspension&) = delete;
  OverrideSuspension& operator=(const OverrideSuspension&) = delete;

 private:
  YcChart& chart_;
  const Updates updates_;
  const Updates before_;
};

}  // namespace engine
