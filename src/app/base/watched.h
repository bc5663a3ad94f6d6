#pragma once

#include <utility>

namespace app {

// A member of objects that can be watched. Each object has one of its own, copies too. It takes
// memory only while someone watches.
class LifeToken {
 public:
  LifeToken() = default;
  LifeToken(const LifeToken&) {}
  LifeToken& operator=(const LifeToken&) { return *this; }
  ~LifeToken() {
    if (life_) life_->token = nullptr;
  }

 private:
  friend class LifeWatch;
  struct Life {
    const LifeToken* token;  // null once that is gone
    int watches = 0;
  };
  mutable Life* life_ = nullptr;  // the last watch deletes it
};

// Tells whether the object of a token still lives. It belongs to the thread of that object.
class LifeWatch {
 public:
  LifeWatch() = default;
  explicit LifeWatch(const LifeToken& token) {
    if (!token.life_) token.life_ = new LifeToken::Life{&token};
    join(token.life_);
  }
  LifeWatch(const LifeWatch& other) { join(other.life_); }
  LifeWatch(LifeWatch&& other) noexcept : life_(std::exchange(other.life_, nullptr)) {}
  LifeWatch& operator=(LifeWatch other) noexcept {
    std::swap(life_, other.life_);
    return *this;
  }
  ~LifeWatch() {
    if (!life_ || --life_->watches > 0) return;
    if (life_->token) life_->token->life_ = nullptr;
    delete life_;
  }

  // Also without an object.
  bool isOver() const { return !life_ || !life_->token; }

 private:
  void join(LifeToken::Life* life) {
    life_ = life;
    if (life_) ++life_->watches;
  }

  LifeToken::Life* life_ = nullptr;
};

// Points to an object that another one owns, and to nothing once that object is gone.
template <class T>
class Watched {
 public:
  Watched() = default;
  Watched(T* object) : object_(object) {
    if (object) life_ = LifeWatch(object->lifeToken());
  }

  T* get() const { return life_.isOver() ? nullptr : object_; }

 private:
  T* object_ = nullptr;
  LifeWatch life_;
};

}  // namespace app
