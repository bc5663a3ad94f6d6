#pragma once

#include <functional>

#include "app/base/texts/text.h"

namespace app {

class KlBAMessenger;

// While it lives, somebody is there to read and to answer: the present messenger of this thread
// brings its errors and questions here, and not to the view.
class MessageBoxScope {
 public:
  struct Boxes {
    std::function<void(TextView text, TextView caption)> show;
    std::function<bool(TextView question)> ask;
  };
  explicit MessageBoxScope(Boxes boxes);  // empty ones give the view its turn again
  ~MessageBoxScope();
  MessageBoxScope(const MessageBoxScope&) = delete;
  MessageBoxScope& operator=(const MessageBoxScope&) = delete;

  static const Boxes* current();  // null without one

 private:
  Boxes boxes_;
  const KlBAMessenger* messenger_;
  const MessageBoxScope* former_;
};

}  // namespace app
