#pragma once

#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

#include "engine/core/handles.h"

namespace engine {

// Whether a handle of this object stands for many: a user collection or a selector.
bool isGroup(const KlObject& object);
// The members of a collection, or what a selector selects now. Of any other object its own handle.
std::vector<Handle> membersOf(KlObject& object);
// Leaves the first of equal handles.
std::vector<Handle> withoutDuplicates(const std::vector<Handle>& handles);

// The objects of class T that one handle stands for: the object itself, the members of a user
// collection, or the result of a selector.
//
//   for (YcBox& box : YcDispatcher<YcBox>(system, handle)) ...
//
// It goes by its own copy of the handles, so the loop may change collections and delete objects:
// what is gone is passed over, like members of other classes. A handle that names nothing stands
// for no objects; a single object of another class is refused with `wrongObject`.
template <class T = KlObject>
class YcDispatcher {
 public:
  YcDispatcher(KlSystem& system, Handle handle) : system_(system) {
    KlObject* const object = objectOf(system, handle);
    if (!object) return;
    if (isGroup(*object)) {
      handles_ = membersOf(*object);
    } else {
      single_ = &objectAs<T>(*object);
    }
  }
  YcDispatcher(KlSystem& system, std::vector<Handle> handles)
      : system_(system), handles_(std::move(handles)) {}

  class Iterator {
   public:
    explicit Iterator(const YcDispatcher& all) : all_(all), object_(all.single_) {
      if (!object_) ++*this;
    }
    T& operator*() const { return *object_; }
    Iterator& operator++() {
      for (object_ = nullptr; !object_ && next_ < all_.handles_.size(); ++next_) {
        object_ = tryFind<T>(all_.system_, all_.handles_[next_]);
      }
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return !object_; }

   private:
    const YcDispatcher& all_;
    T* object_;
    std::size_t next_ = 0;
  };
  Iterator begin() const { return Iterator(*this); }
  std::default_sentinel_t end() const { return {}; }

 private:
  KlSystem& system_;
  T* single_ = nullptr;  // the usual case, which needs no list
  std::vector<Handle> handles_;
};

}  // namespace engine
