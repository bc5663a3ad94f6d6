#pragma once

#include <list>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/handles.h"
#include "vocabulary/data.h"

namespace engine {

// Handles that a caller has gathered, in the order in which they came. It holds no objects, so a
// member may name nothing any more. Adding, finding and removing one cost O(log n).
class YcUserCltn : public KlObject, public KlRObj {
  KL_CLASS(250, 250)

 public:
  // `wrongCollectionKind` for an unknown kind.
  YcUserCltn(KlSystem* system, CollectionKind kind);
  YcUserCltn(const YcUserCltn&) = delete;
  YcUserCltn& operator=(const YcUserCltn&) = delete;
  ClassId getApiType() const override { return classId; }
  const KlRObj* getRefObj() const override { return this; }
  CollectionKind getKind() const { return kind_; }

  int size() const { return static_cast<int>(members_.size()); }
  bool contains(Handle handle) const { return places_.contains(handle); }
  auto begin() const { return members_.begin(); }
  auto end() const { return members_.end(); }
  std::vector<Handle> handles() const { return {begin(), end()}; }

  // Each answers how many handles came or went. 0 is never a member.
  int add(Handle handle);
  int addAll(const YcUserCltn& others);
  int remove(Handle handle);  // its first occurrence
  int removeDuplicates();
  int clear();
  void assign(const std::vector<Handle>& handles);

  // The caller's walk; 0 beyond an end. Members may be removed on the way.
  Handle getFirst();
  Handle getNext();
  Handle getLast();  // `wrongCollectionKind` for a set
  Handle getPrev();

 private:
  using Place = std::list<Handle>::iterator;
  Handle walkTo(Place place);

  CollectionKind kind_;
  std::list<Handle> members_;
  std::multimap<Handle, Place> places_;  // equal handles in the order of the members
  // The walk stands on `current_`, or, when both are the same, in the gap before it.
  Place current_ = members_.end();
  Place next_ = members_.end();
};

// Numbers by keys, kept for a caller in the order in which they came. Its kind says whether keys
// are numbers or texts.
class YcUserDict : public KlObject, public KlRObj {
  KL_CLASS(361)

 public:
  struct Key {
    int32_t number = 0;
    std::u16string text = {};
    auto operator<=>(const Key&) const = default;
  };
  struct Entry {
    Key key;
    int32_t value = 0;
  };

  // `unknownDictionaryKind` for an unknown kind.
  YcUserDict(KlSystem* system, DictionaryKind kind);
  ClassId getApiType() const override { return classId; }
  DictionaryKind getKind() const { return kind_; }
  int size() const { return static_cast<int>(entries_.size()); }

  bool hasTextKeys() const;
  Key keyOf(int32_t number, std::u16string_view text) const;  // with the one that counts

  // Both answer `ok`, or `emptyKey`. A key that is taken keeps its value.
  int add(const Key& key, int32_t value);
  int remove(const Key& key);
  // Null when there is none.
  const Entry* entryAt(const Key& key) const;
  const Entry* entryWith(int32_t value) const;  // the first one

  // The caller's walk; null at the end. Entries may come and go on the way.
  const Entry* getFirst();
  const Entry* getNext();

 private:
  DictionaryKind kind_;
  std::map<uint64_t, Entry> entries_;  // by the serial number of their coming
  std::map<Key, uint64_t> serials_;
  uint64_t lastSerial_ = 0;
  uint64_t walkedTo_ = 0;
};

}  // namespace engine
