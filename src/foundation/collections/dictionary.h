#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "foundation/collections/association.h"
#include "foundation/collections/set.h"

namespace foundation {

// What the dictionaries of all keys have in common: sets of associations, walked like their base.
template <class Set>
class AnyDictionary : public Set {
 public:
  using Set::Set;
  static constexpr bool ordered = std::is_same_v<Set, KlOrdSet>;
  static constexpr ClassId kind = ordered ? 1005 : 10;
  bool isKindOf(ClassId id) const override {
    return id == kind || id == 1 || (!ordered && id == KlSet::classId);
  }
  // Removes the first entry whose value is equal to the object; 0, or Result::absent without one.
  int removeValue(const KlObject* value);
};

using KlDictionary = AnyDictionary<KlSet>;
using KlOrdDictionary = AnyDictionary<KlOrdSet>;

// Values by keys of one kind. Looking up allocates nothing.
template <class Kind, class Base>
class KeyDictionary : public Base {
 public:
  using Key = typename Kind::Key;
  using Wanted = typename Kind::Wanted;
  using Association = KeyAssociation<Kind>;
  static constexpr ClassId classId = Kind::dictionaryId(Base::ordered);
  ClassId isA() const override { return classId; }

  explicit KeyDictionary(int capacity = 64) : Base(capacity) {}

  // Null when no entry has the key.
  Association* getAssociation(Wanted key) const;
  KlObject* atKey(Wanted key) const;

  // Makes an entry and answers it; null when the key is taken, and the old entry stays.
  Association* addKey(Key key, KlObject* value);
  void atKeyPut(Wanted key, KlObject* value);  // replaces the value of an entry, makes none
  void removeKey(Wanted key);

  // The key of the first entry whose value is equal to the object.
  std::optional<Key> keyAtValue(const KlObject* value) const;

  // Members are associations of this kind: any other object is Result::invalidClass.
  bool addIfAbsent(KlObject* association) override;
  int remove(const KlObject* association) override;
  int occurrencesOf(const KlObject* association) const override;

  auto begin() const { return as<Association>(*this).begin(); }

 private:
  std::string nameOf(std::string_view operation) const;
  void check(const KlObject* association, std::string_view operation) const;
};

using KlLongKeyDictionary = KeyDictionary<LongKey, KlDictionary>;
using KlObjectKeyDictionary = KeyDictionary<ObjectKey, KlDictionary>;
using KlStringKeyDictionary = KeyDictionary<StringKey, KlDictionary>;
using KlPointerKeyDictionary = KeyDictionary<PointerKey, KlDictionary>;
using KlLongKeyOrdDictionary = KeyDictionary<LongKey, KlOrdDictionary>;
using KlObjectKeyOrdDictionary = KeyDictionary<ObjectKey, KlOrdDictionary>;
using KlStringKeyOrdDictionary = KeyDictionary<StringKey, KlOrdDictionary>;

}  // namespace foundation
