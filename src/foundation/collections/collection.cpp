/*
 * Gives collections their bulk operations, built on a few basic ones that report notImplemented
 * until a class overrides them. Clearing, adding and removing many work on a snapshot of the
 * members, because the basic operations may change the collection being walked.
 */
#include "foundation/collections/collection.h"

namespace foundation {

void KlCollection::add(KlObject*) { notImplemented("KlCollection::add"); }
int KlCollection::remove(const KlObject*) { notImplemented("KlCollection::remove"); }
int KlCollection::size() const { notImplemented("KlCollection::size"); }
int KlCollection::occurrencesOf(const KlObject*) const {
  notImplemented("KlCollection::occurrencesOf");
}
KlObject* KlCollection::memberAt(int) const { notImplemented("KlCollection::memberAt"); }

void KlCollection::clear() {
  // The snapshot also holds a reference to each member, so none is destroyed while remove still
  // works with it.
  for (const Ref<KlObject>& member : members()) remove(member.get());
}

std::vector<Ref<KlObject>> KlCollection::members() const {
  std::vector<Ref<KlObject>> all;
  for (KlObject* const member : as<KlObject>(*this)) all.emplace_back(member);
  return all;
}

void KlCollection::addAll(const KlCollection& others) {
  // Thanks to the snapshot, adding a collection to itself ends: 3 members lead to 3 calls of add.
  for (const Ref<KlObject>& member : others.members()) add(member.get());
}

void KlCollection::removeAll(const KlCollection& others) {
  for (const Ref<KlObject>& member : others.members()) remove(member.get());
}

void KlCollection::printOn(std::ostream& out) const {
  for (const KlObject* member : as<KlObject>(*this)) member->printOn(out);
}

KlObject* KlSeqCltn::at(int) const { notImplemented("KlSeqCltn::at"); }
int KlSeqCltn::indexOf(const KlObject*) const { notImplemented("KlSeqCltn::indexOf"); }
void KlSeqCltn::removeIndex(int) { notImplemented("KlSeqCltn::removeIndex"); }

}  // namespace foundation
