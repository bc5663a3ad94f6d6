#pragma once

#include "foundation/core/object.h"

namespace foundation {

// A number where an object is asked for: in collections, as a dictionary's value.
class KlInteger : public KlObject {
  KL_CLASS(12)

 public:
  explicit KlInteger(std::int32_t value = 0) : value_(value) {}
  std::int32_t value() const { return value_; }
  void setValue(std::int32_t value) { value_ = value; }

  void fields(Fields& fields) override;
  void printOn(std::ostream& out) const override;
  bool isEqual(const KlObject* other) const override;
  int compare(const KlObject* other) const override;
  std::uint32_t hash() const override { return static_cast<std::uint32_t>(value_); }

 private:
  std::int32_t value_;
};

// An address where an object is asked for. It owns nothing and cannot be stored.
class KlPointer : public KlObject {
  KL_CLASS(1036)

 public:
  explicit KlPointer(void* pointer = nullptr) : pointer_(pointer) {}
  void* pointer() const { return pointer_; }

  bool isEqual(const KlObject* other) const override;
  std::uint32_t hash() const override;

 private:
  void* pointer_;
};

}  // namespace foundation
