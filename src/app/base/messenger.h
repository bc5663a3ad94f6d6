#pragma once

#include <exception>

#include "app/base/host_view.h"

namespace app {

// Brings messages to the view of the control that is being called. Each control has a messenger;
// a MessengerScope says which one the code of a thread speaks to. For dialogs see message_boxes.h.
//
// Without a scope, or before the control has a view, errors go to the log (standard error).
class KlBAMessenger {
 public:
  HostView* getView() const { return view_; }
  void setView(HostView* view) { view_ = view; }

  // True when the view took the error over. The caption stands only in the log.
  static bool showError(TextView text, TextView caption = {});
  static bool showError(int textId);
  static bool showError(const std::exception& failure);
  static Text getExceptionMessage(const std::exception& failure);

  // Whether the user says yes. Outside of a dialog there is nobody to ask, and the answer is no.
  static bool askUser(TextView text);

  // The text of that number with its places "%1" and "%2" filled.
  static Text formatString(int textId, TextView text1, TextView text2);
  static Text formatString(int textId, int number);

  static void writeStatusLine(TextView text, int pane, HostView* view);  // the view may be null

 private:
  HostView* view_ = nullptr;
};

// Makes a messenger the one of this thread while it lives. Every public call of a control opens
// one: its requests come on changing threads. The messenger must outlive it.
class MessengerScope {
 public:
  explicit MessengerScope(KlBAMessenger& messenger);
  ~MessengerScope();
  MessengerScope(const MessengerScope&) = delete;
  MessengerScope& operator=(const MessengerScope&) = delete;

 private:
  KlBAMessenger* former_;
};

}  // namespace app
