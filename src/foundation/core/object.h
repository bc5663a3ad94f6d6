#pragma once

#include <cstdint>
#include <initializer_list>
#include <iosfwd>
#include <string_view>
#include <type_traits>
#include <utility>

#include "vocabulary/result.h"

namespace foundation {

using vocabulary::Result;

class Archive;
class Fields;
class KlRObj;
class KlTimeNotchHandler;

// Names a class in archives, errors and kind tests.
using ClassId = std::uint16_t;

// Root of the engine's objects: counted, with a class id, and with a row of operations that a class
// may leave undefined.
//
// A new object has count 1, and that count belongs to nobody: each holder adds one of its own, and
// the object deletes itself when the count falls to 1 or 0. Members and results that hold an object
// are a `Ref`; parameters and locals are plain pointers. An object that lives on the stack or
// inside another one, but is touched by holders, is a `Local`.
//
// The objects of a client belong to one thread at a time, so their counts are plain numbers.
class KlObject {
 public:
  KlObject() noexcept;
  KlObject(const KlObject&) noexcept : KlObject() {}  // a copy is an object of its own
  KlObject& operator=(const KlObject&) noexcept { return *this; }
  virtual ~KlObject() noexcept = default;

  static void reference(const KlObject* object) noexcept {
    if (object) ++object->refCount_;
  }
  static void unreference(const KlObject* object) {
    if (object) object->release();
  }
  // Gives back one reference. Result::corruptedRefCount when there is none.
  void release() const {
    refCount_ > 2 ? static_cast<void>(--refCount_) : releaseLast();  // above 2 others hold it
  }
  // Deletes at once an object that nobody holds; Result::corruptedRefCount when somebody does. Null
  // is ignored.
  static void destroyObject(KlObject* object);
  std::uint32_t referenceCount() const noexcept { return refCount_; }

  virtual ClassId isA() const { return 1; }
  // Answers for the ids that a class lists, not for all its bases.
  virtual bool isKindOf(ClassId kind) const { return kind == 1; }

  // What the object stores, in the order of the archive: one function for saving and loading.
  virtual void fields(Fields& fields);
  void storeOn(Archive& archive);
  void readFrom(Archive& archive);
  // Completes a loaded object that registered itself for it (Archive::addToReorganize).
  virtual void reorganize();

  virtual void printOn(std::ostream& out) const;
  virtual bool isEqual(const KlObject* other) const { return other == this; }
  // −1, 0 or 1. Result::invalidClass when the other is null or of another class.
  virtual int compare(const KlObject* other) const;
  // Of a plain object the number of its creation, so that sets iterate alike in every run.
  virtual std::uint32_t hash() const { return serial_; }

  // The part by which callers name the object; null when it has none. Any object finds it; classes
  // that are asked all the time just say it.
  virtual const KlRObj* getRefObj() const;

  // Leaves the object's owner and lets go of what it holds.
  virtual void detach() {}

  // Extension points of later layers; the root does nothing and answers 0 or null.
  virtual std::int64_t getClientValue() const { return 0; }
  virtual void setClientValue(std::int64_t) {}
  virtual bool providesTimeMarks() const { return false; }
  virtual void collectTimeMarks(KlTimeNotchHandler& /*notches*/) {}

 protected:
  // What a class answers to an operation that it lacks, or refuses: the results of these names.
  [[noreturn]] void notImplemented(std::string_view method) const;
  [[noreturn]] void illegalMessage(std::string_view method) const;
  // Result::invalidClass "invalid Class" unless the other is an object of this very class.
  void checkClass(const KlObject* other) const;

 private:
  template <class T>
  friend struct Local;

  void releaseLast() const;

  mutable std::uint32_t refCount_ = 1;
  std::uint32_t serial_;
};

// Defines isA and isKindOf. Every object is also of kind 1.
#define KL_CLASS(id, ...)                                            \
 public:                                                             \
  static constexpr ::foundation::ClassId classId = id;               \
  ::foundation::ClassId isA() const override { return id; }          \
  bool isKindOf(::foundation::ClassId kind) const override {         \
    for (const ::foundation::ClassId own :                           \
         std::initializer_list<int>{1 __VA_OPT__(, ) __VA_ARGS__}) { \
      if (kind == own) return true;                                  \
    }                                                                \
    return false;                                                    \
  }

// Throws the KlError of an object, or of none (null).
[[noreturn]] void fail(int code, const KlObject* origin, std::string_view message);

// Holds an object: one reference, given back at the end.
template <class T>
class Ref {
 public:
  Ref() noexcept = default;
  Ref(std::nullptr_t) noexcept {}
  Ref(T* object) noexcept : object_(object) { KlObject::reference(object_); }
  Ref(const Ref& other) noexcept : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other)
  noexcept : Ref(other.get()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(Ref<U>&& other)
  noexcept : object_(other.takeOver()) {}
  ~Ref() { KlObject::unreference(object_); }
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* get() const noexcept { return object_; }
  T* operator->() const noexcept { return object_; }
  T& operator*() const noexcept { return *object_; }
  explicit operator bool() const noexcept { return object_ != nullptr; }
  friend bool operator==(const Ref& a, const Ref& b) noexcept { return a.object_ == b.object_; }
  friend bool operator==(const Ref& a, const T* b) noexcept { return a.object_ == b; }

  // Hands the reference over to the caller.
  T* takeOver() noexcept { return std::exchange(object_, nullptr); }

 private:
  T* object_ = nullptr;
};

template <class T, class... Arguments>
Ref<T> make(Arguments&&... arguments) {
  return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

// An object on the stack or inside another one: holders may come and go, none deletes it.
template <class T>
struct Local : T {
  template <class... Arguments>
  explicit Local(Arguments&&... arguments) : T(std::forward<Arguments>(arguments)...) {
    this->refCount_ = 1u << 30;
  }
};

}  // namespace foundation
