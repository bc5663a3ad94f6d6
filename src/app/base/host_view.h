#pragma once

#include "app/base/texts/text.h"

namespace app {

struct DialogFont {
  Text name;  // empty: none of its own
  int pointSize = 0;
};

// What the application layer tells and asks the view that a control shows.
class HostView {
 public:
  virtual ~HostView() = default;

  // An error for the page. True when the view took it over.
  virtual bool throwInternalError(TextView text) = 0;
  virtual void writeStatusLine(TextView text, int pane) = 0;

  // Lets the page put a text of its own in the place of a built-in one. It counts when the status
  // is not 0 afterwards.
  virtual void eventTextEntryNeeded(int textEntryIndex, Text& text, int& status) = 0;
  virtual void eventHelpRequested(int context) = 0;

  virtual DialogFont getDialogFontNameAndSize() const = 0;
};

}  // namespace app
