/*
 * Finds, adds and removes members through one search: slotOf leads to the equal member or, without
 * one, to the empty slot for the object. The ordered set keeps a list beside the table and is
 * walked by that list, where null marks a gap. Adding and removing change the table first, and the
 * list only on success. After loading, reorganize adds all members afresh.
 */
#include "foundation/collections/set.h"

#include "foundation/collections/association.h"
#include "foundation/collections/ordered.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {
KlSet::KlSet(int capacity) : table_(capacity) {
  if (!table_.isSound(capacity))
    fail(Result::invalidSize, this, "KlSet::setCapacity: invalid size");
}

int KlSet::slotOf(const KlObject* object) const {
  return table_.findSlot(object->hash(),
                         [&](const KlObject* member) { return member->isEqual(object); });
}

KlObject* KlSet::find(const KlObject* object) const {
  // Null is caught first, since slotOf asks the object for its hash.
  return object ? table_.at(slotOf(object)) : nullptr;
}

bool KlSet::addIfAbsent(KlObject* object) {
  return object && table_.fillIfEmpty(slotOf(object), object);
}

int KlSet::remove(const KlObject* object) {
  return object && table_.removeAt(slotOf(object)) ? 0 : -1;
}

void KlSet::clear() { table_.setCapacity(table_.emptyCapacity); }

Ref<KlSet> KlSet::unionWith(const KlCollection& other) {
  Ref<KlSet> all = make<KlSet>();
  // Its own members go first, so of two equal ones this set's stays. The result is a plain KlSet,
  // even for an ordered set.
  all->addAll(*this);
  all->addAll(other);
  return all;
}

Ref<KlSet> KlSet::differenceWith(const KlCollection& other) {
  Ref<KlSet> rest = make<KlSet>();
  rest->addAll(*this);
  rest->removeAll(other);
  return rest;
}

Ref<KlSet> KlSet::intersectionWith(const KlCollection& other) {
  Ref<KlSet> common = make<KlSet>();
  for (KlObject* const member : *this) {
    if (other.includes(member)) common->add(member);
  }
  return common;
}

void KlSet::removeUnreferenced() {
  // These references keep the members alive while clear empties the set.
  const std::vector<Ref<KlObject>> all = members();
  clear();
  for (const Ref<KlObject>& member : all) {
    const KlAssociation* entry = dynamic_cast<const KlAssociation*>(member.get());
    const KlObject* const value = entry ? entry->getValue() : nullptr;
    // A value with a count of 2 goes, with 3 it stays. Members that are no associations or have no
    // value go too.
    if (value && value->referenceCount() > 2) addIfAbsent(member.get());
  }
}

void KlSet::reorganize() {
  const std::vector<Ref<KlObject>> all = members();
  clear();
  for (const Ref<KlObject>& member : all) addIfAbsent(member.get());
}

void KlSet::fields(Fields& f) {
  f.required(table_.array());
  if (f.loading()) f.archive().addToReorganize(this, Archive::setsFirst);
}

namespace {

// Members mostly come in the order of their creation, so most are found by halves. −1 where that
// fails, or where many have gone.
int findByAge(const KlOrdCltn& list, int first, const KlObject* member) {
  constexpr int widestGap = 100;
  // The qualified call passes over overrides of hash, which need not grow with age.
  const auto ageOf = [](const KlObject* object) { return object->KlObject::hash(); };
  int end = list.size();
  while (first < end) {
    const int middle = first + (end - first) / 2;
    int place = middle;
    while (place < end && !list.at(place)) ++place;
    // With gaps at 5 and 6, middle 5 leads to place 7. If the member there is older than the one
    // sought, the search goes on from 8, else it ends before 5.
    if (place - middle > widestGap) return -1;
    if (place < end && list.at(place) == member) return place;
    if (place < end && ageOf(list.at(place)) < ageOf(member)) {
      first = place + 1;
    } else {
      end = middle;
    }
  }
  return -1;
}

}  // namespace

KlOrdSet::KlOrdSet(int capacity) : KlSet(capacity), orderList_(make<KlOrdCltn>()) {}
KlOrdSet::~KlOrdSet() = default;

bool KlOrdSet::addIfAbsent(KlObject* object) {
  if (!KlSet::addIfAbsent(object)) return false;
  // Before the add, the size is the place that the new member will get.
  if (!placeOf_.empty()) placeOf_[object] = orderList_->size();
  orderList_->add(object);
  return true;
}

int KlOrdSet::remove(const KlObject* object) {
  // The list is searched by identity, but the object passed in may be merely equal, so the stored
  // member is fetched before the table drops it.
  const Ref<KlObject> member = find(object);
  if (KlSet::remove(object) != 0) return -1;
  removeFromOrder(member.get());
  return 0;
}

// In a long list the member leaves a gap: to close each one at once would take long when many go.
void KlOrdSet::removeFromOrder(const KlObject* member) {
  constexpr int longList = 1000;
  // The table has already dropped the member: a list of 1200 without gaps meets a size() of 1199.
  const bool hasGaps = orderList_->size() > size() + 1;
  if (!hasGaps) {
    if (orderList_->at(orderList_->size() - 1) == member) return orderList_->removeLast();
    if (orderList_->size() < longList) {
      orderList_->removeIdentical(member);
      return;
    }
  }
  int place = placeOf_.empty() ? findByAge(*orderList_, first_, member) : -1;
  if (place < 0) {
    if (placeOf_.empty()) {
      for (int i = first_; i < orderList_->size(); ++i) {
        if (orderList_->at(i)) placeOf_.emplace(orderList_->at(i), i);
      }
    }
    place = placeOf_.extract(member).mapped();
  }
  // The place is emptied, not removed, so that the places of the others stay valid.
  orderList_->atPut(place, nullptr);
  while (!orderList_->isEmpty() && !orderList_->at(orderList_->size() - 1)) {
    orderList_->removeLast();
  }
  while (first_ < orderList_->size() && !orderList_->at(first_)) ++first_;
  // With 1200 places, the gaps are closed once 600 members are left.
  if (size() <= orderList_->size() / 2) closeGaps();
}

void KlOrdSet::closeGaps() {
  const Ref<KlOrdCltn> old = std::exchange(orderList_, make<KlOrdCltn>());
  for (int i = 0; i < old->size(); ++i) {
    if (old->at(i)) orderList_->add(old->at(i));
  }
  placeOf_.clear();
  first_ = 0;
}

void KlOrdSet::clear() {
  orderList_ = make<KlOrdCltn>();
  placeOf_.clear();
  first_ = 0;
  KlSet::clear();
}

int KlOrdSet::places() const { return orderList_->size(); }
KlObject* KlOrdSet::memberAt(int place) const { return orderList_->at(place); }

void KlOrdSet::fields(Fields& f) {
  if (orderList_->size() != size()) closeGaps();
  KlSet::fields(f);
  Fields ordered = f.since(20, 10, 1994);
  ordered.required(orderList_);
  if (!ordered.absent()) return;
  // Older files tell no order: that of the slots becomes it.
  f.archive().whenLoaded([this] {
    // The qualified calls read the table; the overrides would read the list that is being filled.
    for (int slot = 0; slot < KlSet::places(); ++slot) {
      if (KlObject* const member = KlSet::memberAt(slot)) orderList_->add(member);
    }
  });
}

}  // namespace foundation
