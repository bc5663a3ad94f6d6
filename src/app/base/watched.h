#pragma once

#include <memory>

namespace app {

// A member of objects that can be watched. Each object has one of its own, copies too.
class LifeToken {
 public:
  LifeToken() = default;
  LifeToken(const LifeToken&) {}
  LifeToken& operator=(const LifeToken&) { return *this; }

  std::weak_ptr<const void> watch() const {
    if (!life_) life_ = std::make_shared<char>();
    return life_;
  }

 private:
  mutable std::shared_ptr<const void> life_;  // made when someone watches
};

// Points to an object that another one owns, and to nothing once that object is gone.
template <class T>
class Watched {
 public:
  Watched() = default;
  Watched(T* object) : object_(object) {
    if (object) life_ = object->lifeToken().watch();
  }

  T* get() const { return life_.expired() ? nullptr : object_; }

 private:
  T* object_ = nullptr;
  std::weak_ptr<const void> life_;
};

}  // namespace app
