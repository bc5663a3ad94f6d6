#pragma once

#include <exception>
#include <type_traits>
#include <utility>

namespace foundation {

// Gives a variable its present value back at the end of the scope, however that is left.
template <class T>
class [[nodiscard]] Restore {
 public:
  explicit Restore(T& variable) : variable_(variable), old_(variable) {}
  Restore(T& variable, std::type_identity_t<T> meanwhile)
      : variable_(variable), old_(std::exchange(variable, std::move(meanwhile))) {}
  ~Restore() { variable_ = std::move(old_); }
  Restore(const Restore&) = delete;
  Restore& operator=(const Restore&) = delete;

  const T& old() const { return old_; }

 private:
  T& variable_;
  T old_;
};

// Runs an action at the end of the scope, however that is left. The action must not throw.
template <class Action>
class [[nodiscard]] OnExit {
 public:
  explicit OnExit(Action action) : action_(std::move(action)) {}
  ~OnExit() { action_(); }
  OnExit(const OnExit&) = delete;
  OnExit& operator=(const OnExit&) = delete;

 private:
  Action action_;
};

// Runs an action when an error leaves the scope, to take back what was begun there. What goes wrong
// then is not told: the first error is.
template <class Action>
class [[nodiscard]] OnFailure {
 public:
  explicit OnFailure(Action action) : action_(std::move(action)) {}
  ~OnFailure() {
    if (std::uncaught_exceptions() == errorsBefore_) return;
    try {
      action_();
    } catch (...) {
    }
  }
  OnFailure(const OnFailure&) = delete;
  OnFailure& operator=(const OnFailure&) = delete;

 private:
  Action action_;
  const int errorsBefore_ = std::uncaught_exceptions();
};

}  // namespace foundation
