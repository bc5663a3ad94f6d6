#include "app/planning/warnings.h"

#include "app/chart_view.h"
#include "app/data/record.h"
#include "app/model/document/project.h"

namespace app::RyResourceScheduler {

void Warnings::add(Warning warning, RyNode* record) { entries_.push_back({warning, record}); }

bool Warnings::raise() {
  while (raised_ < entries_.size()) {
    const Entry& entry = entries_[raised_++];
    ChartView* const view = project_.getView();
    if (view && view->eventResourceSchedulingWarning(entry.warning, entry.record.get())) {
      entries_.resize(raised_);
      return false;
    }
  }
  return true;
}

}  // namespace app::RyResourceScheduler
