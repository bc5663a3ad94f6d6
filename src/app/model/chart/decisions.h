#pragma once

#include <functional>
#include <vector>

namespace app {

class UpdateSuspension;

// Changes that the application is asked about. Its handlers may do anything there: records follow
// at once, but what they want laid out, filtered or grouped anew waits until the change is decided
// and the chart has followed. So nobody who asks has to repair what a handler has done to the rows.
class Decisions {
 public:
  explicit Decisions(UpdateSuspension& updates) : updates_(updates) {}

  // Around such a change, and within it around the question itself.
  void whileDeciding(const std::function<void()>& change);
  void whileAsking(const std::function<void()>& ask);

  // Each layout of all nodes begins with this. True when it has to wait; it is run later then.
  bool holdBack(std::function<void()> layout);
  // Runs before the end what has waited, for a change that needs the new layout.
  void makeUpForHandlers();
  // For what can't wait, as groups whose level is being deleted.
  void atOnce(const std::function<void()>& layout);

 private:
  UpdateSuspension& updates_;
  bool isDeciding_ = false;
  bool isAsking_ = false;
  std::vector<std::function<void()>> waiting_;
};

}  // namespace app
