#pragma once

#include <functional>
#include <vector>

#include "app/base/messenger.h"

namespace app {

// A view that notes what it is told, and supplies the text it is given.
class HostViewStub : public HostView {
 public:
  bool throwInternalError(TextView text) override {
    errors.emplace_back(text);
    if (onError) onError();
    return true;
  }
  void writeStatusLine(TextView text, int pane) override {
    status = Text(text) + u'|' + toText(pane);
  }
  void eventTextEntryNeeded(int index, Text& text, int& state) override {
    askedFor = index;
    text = supplied;
    state = supplies;
  }
  void eventHelpRequested(int) override {}
  DialogFont getDialogFontNameAndSize() const override { return {}; }

  std::vector<Text> errors;
  std::function<void()> onError;  // what the page does then
  Text status;
  int askedFor = 0;
  Text supplied;
  bool supplies = true;
};

}  // namespace app
