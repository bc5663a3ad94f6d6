#pragma once

#include <vector>

#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/views/user_events.h"

namespace app {

class RyGlobalDataHolder;
class RyMultiProject;
class RunningInteraction;

// What a view has that needs no panes: it takes the errors and messages of the layers below, and
// holds their pending events. Its event hooks do nothing.
class RyView : public ChartView, public UserEvents {
 public:
  // It is the holder's current view as long as it lives.
  explicit RyView(RyGlobalDataHolder& holder);
  ~RyView() override;

  RyGlobalDataHolder& getGlobalDataHolder() const { return holder_; }
  RyEventInfoHandler& getEventInfoHandler() override { return events_; }

  struct LastError {
    DataError error{};
    Text text;
  };
  void setLastError(DataError error, TextView text) override { lastError_ = {error, Text(text)}; }
  LastError& lastError() { return lastError_; }

  // Messages wait until the control knows whether the call has failed as a whole.
  bool throwInternalError(TextView text) override;
  std::vector<Text>& messages() { return messages_; }

  bool isInApiMode() const override { return apiMode_; }
  Restore<bool> enterApiMode() { return Restore(apiMode_, true); }
  Restore<bool> leaveApiMode() { return Restore(apiMode_, false); }  // for what the user does

  // Null while nobody takes mouse and keyboard for it.
  void setRunningInteraction(RunningInteraction* interaction) { interaction_ = interaction; }
  bool isInteractionRunning() const override;
  bool isPutOffByInteraction(Update kind) const override;
  void terminateInteractionsOnObject(GfDCUser& object) override;
  void cancelInPlaceEditing() override;

  void writeStatusLine(TextView, int) override {}
  void eventTextEntryNeeded(int, Text&, int&) override {}
  void eventHelpRequested(int) override {}
  DialogFont getDialogFontNameAndSize() const override { return {}; }

 protected:
  RyMultiProject* project_ = nullptr;  // while a chart is shown

 private:
  RyGlobalDataHolder& holder_;
  RyEventInfoHandler events_;
  LastError lastError_;
  std::vector<Text> messages_;
  bool apiMode_ = false;
  RunningInteraction* interaction_ = nullptr;
};

}  // namespace app
