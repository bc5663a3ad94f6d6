/*
 * Brings each message to whoever can take it: open message boxes first, then the view of the bound
 * messenger, then standard error. Two thread-local pointers hold the innermost scopes. Each scope
 * puts the former pointer back when it ends, so scopes must be nested and must end on the thread
 * that began them.
 */
#include "app/base/messenger.h"

#include <iostream>

#include "app/base/message_boxes.h"
#include "app/base/texts/resource_text.h"

namespace app {
namespace {

thread_local KlBAMessenger* boundMessenger = nullptr;
thread_local const MessageBoxScope* openBoxes = nullptr;

void log(TextView text, TextView caption) {
  const Text line = caption.empty() ? Text(text) : Text(caption) + u": " + Text(text);
  std::cerr << toUtf8(line) + '\n';
}

}  // namespace

bool KlBAMessenger::showError(TextView text, TextView caption) {
  if (const MessageBoxScope::Boxes* const boxes = MessageBoxScope::current()) {
    boxes->show(text, caption);
    return true;
  }
  HostView* view = boundMessenger ? boundMessenger->view_ : nullptr;
  // The view has the last word: when it declines, the caller gets false and nothing is logged.
  if (view) return view->throwInternalError(text);
  log(text, caption);
  return false;
}

bool KlBAMessenger::showError(int textId) { return showError(loadString(textId)); }

bool KlBAMessenger::showError(const std::exception& failure) {
  return showError(getExceptionMessage(failure));
}

Text KlBAMessenger::getExceptionMessage(const std::exception& failure) {
  return fromUtf8(failure.what());
}

bool KlBAMessenger::askUser(TextView text) {
  const MessageBoxScope::Boxes* const boxes = MessageBoxScope::current();
  // The check in current() covers only the show function, so boxes that have one need an ask
  // function too.
  return boxes && boxes->ask(text);
}

Text KlBAMessenger::formatString(int textId, TextView text1, TextView text2) {
  return formatText(textId, {text1, text2});
}

Text KlBAMessenger::formatString(int textId, int number) {
  return formatString(textId, toText(number), {});
}

void KlBAMessenger::writeStatusLine(TextView text, int pane, HostView* view) {
  if (view) view->writeStatusLine(text, pane);
}

MessengerScope::MessengerScope(KlBAMessenger& messenger) : former_(boundMessenger) {
  boundMessenger = &messenger;
}

MessengerScope::~MessengerScope() { boundMessenger = former_; }

MessageBoxScope::MessageBoxScope(Boxes boxes)
    : boxes_(std::move(boxes)), messenger_(boundMessenger), former_(openBoxes) {
  openBoxes = this;
}

MessageBoxScope::~MessageBoxScope() { openBoxes = former_; }

const MessageBoxScope::Boxes* MessageBoxScope::current() {
  // Boxes count only under the messenger that was bound when they opened. If a call binds another
  // one meanwhile, its errors go to its own view, and the boxes apply again once that scope ends.
  const bool applies = openBoxes && openBoxes->messenger_ == boundMessenger;
  return applies && openBoxes->boxes_.show ? &openBoxes->boxes_ : nullptr;
}

}  // namespace app
