#pragma once

#include <cstdint>
#include <optional>

// A copy of an element holds its values only. What stands for it in the engine, and what was worked
// out from its values, lives in these members, so that copy constructors can be `= default`.
namespace app {

// A class that starts afresh in a copy: Transient<std::unique_ptr<GfGrid>>.
template <class T>
class Transient : public T {
 public:
  Transient() = default;
  Transient(const Transient&) : T() {}
  Transient& operator=(const Transient&) = delete;
  using T::operator=;
};

// A value that is worked out when it is needed, and again after its source has changed:
//
//   return bindings_.get(revision(), [this] { return collectBindings(); });
template <class T>
class Derived {
 public:
  template <class Make>
  const T& get(std::uint64_t revision, const Make& make) const {
    if (!value_ || revision_ != revision) {
      value_.emplace(make());
      revision_ = revision;
    }
    return *value_;
  }

 private:
  mutable Transient<std::optional<T>> value_;
  mutable std::uint64_t revision_ = 0;
};

}  // namespace app
