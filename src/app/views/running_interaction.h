#pragma once

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

// All that a view knows of mouse and keyboard. It passes on what ChartView's members of the same
// names are asked.
class RunningInteraction {
 public:
  virtual bool isInteractionRunning() const = 0;
  virtual bool isPutOffByInteraction(Update kind) const = 0;
  virtual void terminateInteractionsOnObject(GfDCUser& object) = 0;
  virtual void cancelInPlaceEditing() = 0;

 protected:
  ~RunningInteraction() = default;
};

}  // namespace app
