#pragma once

#include <memory>
#include <vector>

#include "app/interaction/base/manager.h"

namespace app {

// One manager of each kind, in the order in which they are asked.
class Managers {
 public:
  explicit Managers(RyMouseHandler& mouse);

  struct Choice {
    RyInteractionManager* manager = nullptr;  // null where the mouse can do nothing
    Offer offer = {};
  };
  Choice choose(const MouseInput& input) const;

 private:
  // Whether a manager is asked about an input at all.
  using Concerns = bool (*)(const Hit& hit, BasicMode mode);
  struct Entry {
    std::unique_ptr<RyInteractionManager> manager;
    Concerns concerns;
  };

  template <class Manager>
  void add(Concerns concerns);

  RyMouseHandler& mouse_;
  std::vector<Entry> entries_;
};

}  // namespace app
