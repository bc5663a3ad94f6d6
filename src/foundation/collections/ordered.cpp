/*
 * Keeps references in a row, together with a cursor that the get calls move and that insertions
 * and removals adjust. Some searches go by equality (indexOf, remove), others by identity
 * (positionOf, removeIdentical), and the latter try the cursor first. Removals take members out of
 * the row and set the cursor before they let go of them, since a member that ends may call back
 * into the collection.
 */
#include "foundation/collections/ordered.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_set>

#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {

KlOrdCltn::KlOrdCltn(int room) { grow(room); }

void KlOrdCltn::grow(int count) {
  // The count is room beyond the present members; zero or less asks for nothing.
  if (count > 0) members_.reserve(members_.size() + static_cast<std::size_t>(count));
}

void KlOrdCltn::add(KlObject* object) { members_.push_back(object); }

Ref<KlObject>& KlOrdCltn::placeAt(int index) {
  if (index < 0 || index >= size()) throw std::out_of_range("KlOrdCltn");
  return members_[index];
}

void KlOrdCltn::insert(int index, KlObject* object) { members_.insert(index, object); }

void KlOrdCltn::addFirst(KlObject* object) { insert(0, object); }

void KlOrdCltn::addAfter(int index, KlObject* object) {
  // Index -1 is allowed and puts the object at the front.
  if (index < -1 || index >= size())
    fail(Result::notFound, this, "KlOrdCltn::addAfter: object not found");
  insert(index + 1, object);
  cursor_ = index + 1;
}

void KlOrdCltn::addAfter(const KlObject* existing, KlObject* object) {
  // The cursor wins over the search, which matters when an object is there more than once. An
  // object that indexOf does not find gives -1, so the new one goes to the front, whereas
  // addBefore fails.
  addAfter(existing && getCurrent() == existing ? cursor_ : indexOf(existing), object);
}

void KlOrdCltn::addBefore(const KlObject* existing, KlObject* object) {
  const int index = positionOf(existing);
  if (index < 0) fail(Result::notFound, this, "KlOrdCltn::addBefore: object not found");
  insert(index, object);
  cursor_ = index;
}

int KlOrdCltn::remove(const KlObject* object) {
  // The qualified call keeps to the search of this class, even if a subclass overrides indexOf.
  const int index = KlOrdCltn::indexOf(object);
  if (index < 0) return -1;
  removeIndex(index);
  return 0;
}

int KlOrdCltn::removeLastEqual(const KlObject* object) {
  for (int index = size() - 1; index >= 0; --index) {
    if (!at(index) || !at(index)->isEqual(object)) continue;
    removeIndex(index);
    return 0;
  }
  return -1;
}

int KlOrdCltn::removeIdentical(const KlObject* object) {
  // Null is turned away first, because positionOf would find an empty place for it.
  const int index = object ? positionOf(object) : -1;
  if (index < 0) return -1;
  removeIndex(index);
  return 0;
}

void KlOrdCltn::removeIndex(int index) {
  if (index < 0 || index >= size()) {
    fail(Result::badIndex, this, "KlOrdCltn::removeIndex: index out of range");
  }
  // A member that goes may look at this collection: it must be in order by then.
  const Ref<KlObject> removed = members_.take(index);
  // With the cursor at 2, removing index 0 makes it 1, on the same member. Removing the current
  // member leaves the cursor on the follower, or at size() when there is none.
  if (cursor_ > index) --cursor_;
}

void KlOrdCltn::removeLast() {
  if (isEmpty()) fail(Result::notFound, this, "KlOrdCltn::removeLast: empty");
  removeIndex(size() - 1);
}

// Asks the condition once for each member, from front to back; removeDuplicates depends on that
// order.
template <class Condition>
void KlOrdCltn::removeWhere(Condition condition) {
  OneOrMany<Ref<KlObject>> kept;
  int cursor = cursor_;
  for (int index = 0; index < size(); ++index) {
    if (!condition(at(index))) {
      kept.push_back(members_[index]);
    } else if (index < cursor_) {
      // Counted in a copy, as the comparison needs the old cursor: with the cursor at 3 and places
      // 0 and 2 removed, it becomes 1.
      --cursor;
    }
  }
  // After the swap `kept` holds the old members, and lets them go only when the cursor is set too.
  std::swap(members_, kept);
  cursor_ = cursor;
}

void KlOrdCltn::removeAll(const KlCollection& others) {
  // Asking `others` about each own member is chosen only for a collection of kind 9 that is not
  // much larger: with 10 members here, up to 21 there.
  if (!others.isKindOf(9) || others.size() / 2 <= size()) return KlSeqCltn::removeAll(others);
  removeWhere([&](const KlObject* member) { return member && others.includes(member); });
  cursor_ = 0;
}

void KlOrdCltn::removeDuplicates() {
  std::unordered_set<const KlObject*> seen;
  // Goes by identity, so equal but distinct objects all stay.
  removeWhere([&](const KlObject* member) { return !seen.insert(member).second; });
}

void KlOrdCltn::clear() {
  // The old members live until the end of the function, when the collection is already empty.
  const OneOrMany<Ref<KlObject>> removed = std::exchange(members_, {});
  cursor_ = 0;
}

// Both indexes are checked before anything moves; one outside throws.
void KlOrdCltn::exchange(int i, int j) { std::swap(placeAt(i), placeAt(j)); }

void KlOrdCltn::reverse() { std::ranges::reverse(members_); }

int KlOrdCltn::occurrencesOf(const KlObject* object) const {
  return static_cast<int>(std::ranges::count_if(
      members_, [&](const Ref<KlObject>& member) { return member && member->isEqual(object); }));
}

int KlOrdCltn::indexOf(const KlObject* object) const {
  const auto found = std::ranges::find_if(
      members_, [&](const Ref<KlObject>& member) { return member && member->isEqual(object); });
  return found == members_.end() ? -1 : static_cast<int>(found - members_.begin());
}

int KlOrdCltn::positionOf(const KlObject* object) const {
  // In [A, B, A] with the cursor at 2, the position of A is 2, not 0. The cursor can equal size()
  // after a removal, hence the first test.
  if (cursor_ < size() && getCurrent() == object) return cursor_;
  const auto found = std::ranges::find(members_, object, &Ref<KlObject>::get);
  return found == members_.end() ? -1 : static_cast<int>(found - members_.begin());
}

KlObject* KlOrdCltn::getFirst() { return at(cursor_ = 0); }

// At the last member the cursor stays, so getCurrent still answers that member.
KlObject* KlOrdCltn::getNext() { return cursor_ < size() - 1 ? at(++cursor_) : nullptr; }

KlObject* KlOrdCltn::getPrev() { return cursor_ > 0 ? at(--cursor_) : nullptr; }

KlObject* KlOrdCltn::getLast() { return isEmpty() ? nullptr : at(cursor_ = size() - 1); }

KlObject* KlOrdCltn::getAfter(const KlObject* object) {
  const int index = positionOf(object);
  return index < 0 || index == size() - 1 ? nullptr : at(cursor_ = index + 1);
}

KlObject* KlOrdCltn::getBefore(const KlObject* object) {
  const int index = positionOf(object);
  return index <= 0 ? nullptr : at(cursor_ = index - 1);
}

void KlOrdCltn::fields(Fields& f) {
  Archive& archive = f.archive();
  f.loading() ? members_.resize(archive.readElementCount()) : archive.writeLong(size());
  for (Ref<KlObject>& member : members_) f.ref(member);
  const auto isNothing = [](const Ref<KlObject>& member) { return !member; };
  if (f.loading()) {
    // References that load as null are dropped, so the collection can end up shorter than the
    // count in the file; the others keep their order.
    const auto* const end = std::remove_if(members_.begin(), members_.end(), isNothing);
    members_.resize(static_cast<std::size_t>(end - members_.begin()));
  }
}

Ref<KlObject> KlStack::pop() {
  // The Ref keeps the object alive once removeLast has dropped the stack's own reference. An empty
  // stack answers null and does not reach the failure in removeLast.
  const Ref<KlObject> last = getLast();
  if (last) removeLast();
  return last;
}

}  // namespace foundation
