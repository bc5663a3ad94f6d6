#pragma once

#include "app/base/host_view.h"

namespace app {

// Lets the page replace built-in texts of dialogs, messages and labels. Which texts it may replace,
// and by which index it knows them, is told by the class below this one.
class KlBATextEntryHandler {
 public:
  explicit KlBATextEntryHandler(HostView* view = nullptr) : view_(view) {}
  virtual ~KlBATextEntryHandler() = default;

  static constexpr int kMessages = 1;  // the context of the texts that have a number of their own

  // −1: the page can't replace this text.
  virtual int getTextEntryIndex(int /*contextId*/, int /*textId*/) const { return -1; }

  void setView(HostView* view) { view_ = view; }

  // The page is asked only while this is on; at first it is off.
  bool getEnableSupplyTextEventFlag() const { return enabled_; }
  void setEnableSupplyTextEventFlag(bool enabled) { enabled_ = enabled; }

  // True when the page supplied a text. It sees what `text` holds before; else that stays.
  bool retrieveSuppliedText(int contextId, int textId, Text& text) const;

  // The supplied text, else the built-in one, which is empty when there is none: false then.
  // Without `useBuiltIn` only a supplied text counts.
  bool loadText(int contextId, int textId, Text& text, bool useBuiltIn = true) const;

 private:
  HostView* view_;
  bool enabled_ = false;
};

}  // namespace app
