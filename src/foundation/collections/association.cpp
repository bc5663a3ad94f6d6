/*
 * Implements dictionary entries for four kinds of keys with one template. Whatever differs between
 * kinds sits in small overloads chosen by type: keep turns a caller's key into its stored form,
 * keyOf turns it back, and compareKeys and keyFields order it and move it to or from an archive.
 * Hashing, equality and comparison all go through getKey or the stored key and leave the value
 * aside.
 */
#include "foundation/collections/association.h"

#include <type_traits>

#include "foundation/collections/hash_table.h"
#include "foundation/core/code_page.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {
namespace {

std::int32_t keyOf(std::int32_t kept) { return kept; }
KlObject* keyOf(const Ref<KlObject>& kept) { return kept.get(); }
// The view belongs to the kept string and must not outlive it.
std::u16string_view keyOf(const Ref<KlString>& kept) { return *kept; }
const void* keyOf(const void* kept) { return kept; }

template <class Kept, class Key>
Kept keep(Key key) {
  if constexpr (std::is_same_v<Kept, Ref<KlString>>) {
    // Even an empty text gets a KlString, so keyOf has something to dereference.
    return make<KlString>(key);
  } else {
    return key;
  }
}

// −1, 0 or 1. Texts and addresses are no order to sort by: texts all rank equal, and the lower
// address comes last.
int compareKeys(std::int32_t a, std::int32_t b) { return (a > b) - (a < b); }
int compareKeys(const KlObject* a, const KlObject* b) { return a->compare(b); }
int compareKeys(std::u16string_view, std::u16string_view) { return 0; }
int compareKeys(const void* a, const void* b) { return (a < b) - (a > b); }

void keyFields(Fields& f, std::int32_t& key) { f.i32(key); }
void keyFields(Fields& f, Ref<KlObject>& key) { f.required(key); }

// An address in a file is a number only.
void keyFields(Fields& f, const void*& key) {
  // Only the low 32 bits are written: 0x100000010 is stored as 0x10. A loaded key can be compared
  // but isn't a pointer to follow.
  std::uint32_t number = static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(key));
  f.u32(number);
  // Without the test, saving would replace the key in memory by its shortened number.
  if (f.loading()) key = reinterpret_cast<const void*>(static_cast<std::uintptr_t>(number));
}

void keyFields(Fields& f, Ref<KlString>& key) {
  Archive& archive = f.archive();
  if (f.loading() && archive.isVersionBefore(1, 1, 2004)) {
    const std::size_t size = archive.readElementCount();  // with a closing zero
    // A count of 4 reads 3 characters. The test for 0 keeps the subtraction from wrapping to a
    // huge size.
    const std::string bytes = archive.readChars(size == 0 ? 0 : size - 1);
    key = make<KlString>(decode(CodePage::windows1252, bytes.c_str()));
  } else {
    f.required(key, 1);
  }
}

}  // namespace

void KlAssociation::valueFields(Fields& f) { f.ref(value_); }

void KlAssociation::setValue(KlObject* value) {
  // Only the setter refuses null; a newly made entry may still be without a value.
  if (!value) fail(Result::internalError, this, "KlAssociation::setValue: Nil object");
  value_ = value;
}

template <class Kind>
KeyAssociation<Kind>::KeyAssociation(Key key, KlObject* value)
    : KlAssociation(value), key_(keep<typename Kind::Kept>(key)) {}

template <class Kind>
typename Kind::Key KeyAssociation<Kind>::getKey() const {
  return keyOf(key_);
}

template <class Kind>
void KeyAssociation<Kind>::fields(Fields& f) {
  keyFields(f, key_);
  valueFields(f);
}

template <class Kind>
void KeyAssociation<Kind>::printOn(std::ostream& out) const {
  if constexpr (std::is_same_v<Kind, ObjectKey>) key_->printOn(out);
  value_->printOn(out);
}

// The class ids must match exactly, which makes the cast valid and keeps entries of different key
// kinds unequal.
template <class Kind>
bool KeyAssociation<Kind>::isEqual(const KlObject* other) const {
  return other && other->isA() == classId &&
         hasKey(static_cast<const KeyAssociation*>(other)->getKey());
}

template <class Kind>
bool KeyAssociation<Kind>::hasKey(typename Kind::Wanted key) const {
  if constexpr (std::is_same_v<Kind, ObjectKey>) {
    // An entry without a key matches nothing, not even a search for null.
    return key_ && key_->isEqual(key);
  } else {
    return getKey() == key;
  }
}

template <class Kind>
int KeyAssociation<Kind>::compare(const KlObject* other) const {
  // Has to come first, as the cast below doesn't check the class. Numbers 3 and 5 give −1, but a
  // result of 0 between texts doesn't mean they are equal.
  checkClass(other);
  return compareKeys(getKey(), static_cast<const KeyAssociation*>(other)->getKey());
}

template <class Kind>
std::uint32_t KeyAssociation<Kind>::hash() const {
  return hashOf(getKey());
}

// The member definitions are visible only here, so a new kind of key needs its own line, or its
// users won't link.
template class KeyAssociation<LongKey>;
template class KeyAssociation<ObjectKey>;
template class KeyAssociation<StringKey>;
template class KeyAssociation<PointerKey>;

}  // namespace foundation
