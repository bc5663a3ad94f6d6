#include "foundation/collections/collection.h"

namespace foundation {

void KlCollection::add(KlObject*) { notImplemented("KlCollection::add"); }
int KlCollection::remove(const KlObject*) { notImplemented("KlCollection::remove"); }
int KlCollection::size() const { notImplemented("KlCollection::size"); }
KlObject* KlCollection::getFirst() { notImplemented("KlCollection::getFirst"); }
KlObject* KlCollection::getNext() { notImplemented("KlCollection::getNext"); }
int KlCollection::occurrencesOf(const KlObject*) const {
  notImplemented("KlCollection::occurrencesOf");
}
KlObject* KlCollection::memberAt(int) const { notImplemented("KlCollection::memberAt"); }

void KlCollection::clear() {
  while (const KlObject* first = getFirst()) remove(first);
}

std::vector<Ref<KlObject>> KlCollection::members() {
  std::vector<Ref<KlObject>> all;
  for (KlObject* member = getFirst(); member; member = getNext()) all.emplace_back(member);
  return all;
}

void KlCollection::addAll(KlCollection& others) {
  for (const Ref<KlObject>& member : others.members()) add(member.get());
}

void KlCollection::removeAll(KlCollection& others) {
  for (const Ref<KlObject>& member : others.members()) remove(member.get());
}

void KlCollection::printOn(std::ostream& out) const {
  for (const KlObject* member : as<KlObject>(*this)) member->printOn(out);
}

KlObject* KlSeqCltn::at(int) const { notImplemented("KlSeqCltn::at"); }
int KlSeqCltn::indexOf(const KlObject*) const { notImplemented("KlSeqCltn::indexOf"); }
void KlSeqCltn::removeIndex(int) { notImplemented("KlSeqCltn::removeIndex"); }
KlObject* KlSeqCltn::getLast() { notImplemented("KlSeqCltn::getLast"); }

}  // namespace foundation
