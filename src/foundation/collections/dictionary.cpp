/*
 * Keeps pairs of key and value as associations in a set, and finds them by the bare key. Reading,
 * replacing and removing by key all go through getAssociation, while the overrides that take a
 * whole association check its class before the base sees it. The template bodies stand here, so
 * the instantiations at the end decide which dictionaries other sources can link to.
 */
#include "foundation/collections/dictionary.h"

#include <string>

#include "foundation/core/error.h"

namespace foundation {

// The walk ends with the first removal, so it never steps on through a set whose members may have
// moved. Entries with a null value are passed over.
template <class Set>
int AnyDictionary<Set>::removeValue(const KlObject* value) {
  for (KlAssociation* entry : as<KlAssociation>(*this)) {
    if (entry->getValue() && entry->getValue()->isEqual(value)) return this->remove(entry);
  }
  return Result::absent;
}

// The search starts from the hash of the key alone, so an association must have the same hash as
// its key.
template <class Kind, class Base>
KeyAssociation<Kind>* KeyDictionary<Kind, Base>::getAssociation(Wanted key) const {
  // Hashing an object key calls the object, so null has to be answered before that.
  if constexpr (std::is_same_v<Kind, ObjectKey>) {
    if (!key) return nullptr;
  }
  return static_cast<Association*>(this->find(hashOf(key), [&](const KlObject* entry) {
    return static_cast<const Association*>(entry)->hasKey(key);
  }));
}

template <class Kind, class Base>
KlObject* KeyDictionary<Kind, Base>::atKey(Wanted key) const {
  if constexpr (std::is_same_v<Kind, ObjectKey>) {
    if (!key)
      fail(Base::ordered ? Result::invalidClass : Result::nullObject, this,
           nameOf("::atKey: key == KL_NIL"));
  }
  const Association* const entry = getAssociation(key);
  // Null stands for an absent key as well as for an entry without a value; getAssociation tells
  // the two apart.
  return entry ? entry->getValue() : nullptr;
}

template <class Kind, class Base>
void KeyDictionary<Kind, Base>::atKeyPut(Wanted key, KlObject* value) {
  // With an ordered dictionary a null object key is not reported: getAssociation answers null for
  // it, and nothing is replaced.
  if constexpr (std::is_same_v<Kind, ObjectKey> && !Base::ordered) {
    if (!key) fail(Result::nullObject, this, nameOf("::atKeyPut: key == KL_NIL"));
  }
  if (Association* const entry = getAssociation(key)) entry->setValue(value);
}

template <class Kind, class Base>
KeyAssociation<Kind>* KeyDictionary<Kind, Base>::addKey(Key key, KlObject* value) {
  const Ref<Association> entry = make<Association>(key, value);
  // The base is called directly because an entry made here needs no class check. A refused entry
  // goes with its Ref.
  return Base::addIfAbsent(entry.get()) ? entry.get() : nullptr;
}

template <class Kind, class Base>
void KeyDictionary<Kind, Base>::removeKey(Wanted key) {
  if (const Association* const entry = getAssociation(key)) remove(entry);
}

template <class Kind, class Base>
std::optional<typename Kind::Key> KeyDictionary<Kind, Base>::keyAtValue(
    const KlObject* value) const {
  for (const Association* entry : *this) {
    if (entry->getValue() && entry->getValue()->isEqual(value)) return entry->getKey();
  }
  return std::nullopt;
}

template <class Kind, class Base>
bool KeyDictionary<Kind, Base>::addIfAbsent(KlObject* association) {
  check(association, "::add: invalid Class");
  return Base::addIfAbsent(association);
}

template <class Kind, class Base>
int KeyDictionary<Kind, Base>::remove(const KlObject* association) {
  check(association, "::remove: invalid Class");
  return Base::remove(association);
}

template <class Kind, class Base>
int KeyDictionary<Kind, Base>::occurrencesOf(const KlObject* association) const {
  check(association, "::occurrencesOf: invalid Class");
  return Base::occurrencesOf(association);
}

template <class Kind, class Base>
std::string KeyDictionary<Kind, Base>::nameOf(std::string_view operation) const {
  return std::string(Kind::name) + (Base::ordered ? "OrdDictionary" : "Dictionary") +
         std::string(operation);
}

template <class Kind, class Base>
void KeyDictionary<Kind, Base>::check(const KlObject* association,
                                      std::string_view operation) const {
  // Compares the exact class id, so null and associations for another kind of key are refused. The
  // casts in getAssociation rely on it.
  if (!association || association->isA() != Association::classId) {
    fail(Result::invalidClass, this, nameOf(operation));
  }
}

template class AnyDictionary<KlSet>;
template class AnyDictionary<KlOrdSet>;
template class KeyDictionary<LongKey, KlDictionary>;
template class KeyDictionary<ObjectKey, KlDictionary>;
template class KeyDictionary<StringKey, KlDictionary>;
template class KeyDictionary<PointerKey, KlDictionary>;
template class KeyDictionary<LongKey, KlOrdDictionary>;
template class KeyDictionary<ObjectKey, KlOrdDictionary>;
template class KeyDictionary<StringKey, KlOrdDictionary>;

}  // namespace foundation
