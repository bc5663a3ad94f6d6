#include "app/views/view.h"

#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app {

RyView::RyView(RyGlobalDataHolder& holder)
    : holder_(holder), events_(*this, [this] {
        return project_ && project_->getParameterData().getFlag(ParameterFlag::extendedDataTables);
      }) {
  holder.setCurrentView(this);
}

RyView::~RyView() { holder_.setCurrentView(nullptr); }

bool RyView::throwInternalError(TextView text, int) {
  messages_.emplace_back(text);
  return true;
}

}  // namespace app
