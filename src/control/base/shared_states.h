#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "app/base/watched.h"

namespace gantt::detail {

// What all handles of one object have in common. Each object has one class of state.
class SharedStates {
 public:
  // Made at the first call, and kept for as long as the object lives.
  template <class State, class Object>
  std::shared_ptr<State> of(const Object& object) {
    Entry& entry = entries_[&object];
    if (entry.life.isOver()) {
      entry = {app::LifeWatch(object.lifeToken()), std::make_shared<State>()};
    }
    return std::static_pointer_cast<State>(entry.state);
  }

 private:
  struct Entry {
    app::LifeWatch life;
    std::shared_ptr<void> state;
  };
  std::unordered_map<const void*, Entry> entries_;
};

// Where the parts of an object stand that are known by their position only, as the fields of a
// format are. A handle holds the position of its part, which follows when others come and go.
class PartPositions {
 public:
  static constexpr int kRemoved = -1;
  using Position = std::shared_ptr<const int>;

  Position at(int index) {
    while (index >= size()) positions_.push_back(std::make_shared<int>(size()));
    return positions_[index];
  }
  void inserted(int index) {
    if (index >= size()) return;
    positions_.insert(positions_.begin() + index, std::make_shared<int>());
    renumberFrom(index);
  }
  void removed(int index) {
    if (index >= size()) return;
    *positions_[index] = kRemoved;
    positions_.erase(positions_.begin() + index);
    renumberFrom(index);
  }

 private:
  int size() const { return static_cast<int>(positions_.size()); }
  void renumberFrom(int index) {
    for (; index < size(); ++index) *positions_[index] = index;
  }

  std::vector<std::shared_ptr<int>> positions_;
};

}  // namespace gantt::detail
