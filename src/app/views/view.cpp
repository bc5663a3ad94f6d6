/*
 * Registers a view with its global data holder, collects internal messages, and passes questions
 * about mouse and keyboard on to the running interaction. While there is none, the questions are
 * answered with false and the requests do nothing.
 */
#include "app/views/view.h"

#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/views/running_interaction.h"

namespace app {

// The flag is looked up when asked for, as project_ is still null during construction.
RyView::RyView(RyGlobalDataHolder& holder)
    : holder_(holder), events_(*this, [this] {
        return project_ && project_->getParameterData().getFlag(ParameterFlag::extendedDataTables);
      }) {
  holder.setCurrentView(this);
}

// The holder must outlive the view, which clears its entry there.
RyView::~RyView() { holder_.setCurrentView(nullptr); }

bool RyView::throwInternalError(TextView text) {
  // The text is copied, so the caller's may go.
  messages_.emplace_back(text);
  return true;
}

bool RyView::isInteractionRunning() const {
  return interaction_ && interaction_->isInteractionRunning();
}

bool RyView::isPutOffByInteraction(Update kind) const {
  return interaction_ && interaction_->isPutOffByInteraction(kind);
}

void RyView::terminateInteractionsOnObject(GfDCUser& object) {
  if (interaction_) interaction_->terminateInteractionsOnObject(object);
}

void RyView::cancelInPlaceEditing() {
  if (interaction_) interaction_->cancelInPlaceEditing();
}

}  // namespace app
