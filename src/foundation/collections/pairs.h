/*
 * Keeps two numbers or two object references in one object, so that both can be stored and handed
 * on as one; fields passes them on in the order first, second.
 */
#pragma once

#include <cstdint>

#include "foundation/core/object.h"

namespace foundation {

// Two numbers that travel together.
class KlPairOfLong : public KlObject {
  KL_CLASS(1026, 1026)

 public:
  explicit KlPairOfLong(std::int32_t first = 0, std::int32_t second = 0) {
    setValues(first, second);
  }
  void setValues(std::int32_t first, std::int32_t second) { first_ = first, second_ = second; }
  std::int32_t getFirst() const { return first_; }
  std::int32_t getSecond() const { return second_; }
  void setFirst(std::int32_t first) { first_ = first; }
  void setSecond(std::int32_t second) { second_ = second; }

  void fields(Fields& fields) override;

 private:
  // Neither number has an initializer here: the constructor sets both through setValues, and a
  // further constructor would have to do so too.
  std::int32_t first_;
  std::int32_t second_;
};

// Two objects that travel together; each may be null.
class KlPairOfObject : public KlObject {
  KL_CLASS(1027, 1027)

 public:
  explicit KlPairOfObject(KlObject* first = nullptr, KlObject* second = nullptr)
      : first_(first), second_(second) {}
  void setValues(KlObject* first, KlObject* second) { first_ = first, second_ = second; }
  KlObject* getFirst() const { return first_.get(); }
  KlObject* getSecond() const { return second_.get(); }
  void setFirst(KlObject* first) { first_ = first; }
  void setSecond(KlObject* second) { second_ = second; }

  void fields(Fields& fields) override;

 private:
  // The pair holds a reference to each object until another takes its place or the pair goes.
  Ref<KlObject> first_;
  Ref<KlObject> second_;
};

}  // namespace foundation
