#include "foundation/collections/sorted.h"

#include "foundation/core/fields.h"

namespace foundation {

int KlSortedCltn::indexOf(const KlObject* object) const {
  int first = 0;  // of those that sort after the object
  for (int count = size(); count > 0;) {
    const int half = count / 2;
    const int order = object->compare(at(first + half));
    if (ascending_ ? order < 0 : order > 0) {
      count = half;
    } else {
      first += half + 1;
      count -= half + 1;
    }
  }
  return first - 1;
}

void KlSortedCltn::add(KlObject* object) { KlOrdCltn::addAfter(indexOf(object), object); }

bool KlSortedCltn::contains(const KlObject* object) const {
  const KlObject* member = at(indexOf(object));
  return member && object->isEqual(member);
}

int KlSortedCltn::removeEqual(const KlObject* object) {
  const int index = indexOf(object);
  if (index < 0 || !object->isEqual(at(index))) return -1;
  removeIndex(index);
  return 0;
}

void KlSortedCltn::addAfter(const KlObject*, KlObject*) {
  illegalMessage("KlSortedCltn::addAfter");
}
void KlSortedCltn::addBefore(const KlObject*, KlObject*) {
  illegalMessage("KlSortedCltn::addBefore");
}
void KlSortedCltn::addLast(KlObject*) { illegalMessage("KlSortedCltn::addLast"); }
void KlSortedCltn::exchange(int, int) { illegalMessage("KlSortedCltn::exchange"); }

void KlSortedCltn::fields(Fields& f) {
  KlOrdCltn::fields(f);
  f.since(17, 3, 1997).enumeration(ascending_);
}

void KlQuicksortCltn::sort(const CompareFunction& compareFunction) {
  if (compareFunction) sortRange(0, size() - 1, compareFunction);
}

// Sorts the smaller part first and goes on with the larger one: the stack stays flat.
void KlQuicksortCltn::sortRange(int low, int high, const CompareFunction& compareFunction) {
  while (low < high) {
    const int middle = partition(low, high, compareFunction);
    if (middle - low < high - middle) {
      sortRange(low, middle - 1, compareFunction);
      low = middle;
    } else {
      sortRange(middle, high, compareFunction);
      high = middle - 1;
    }
  }
}

// Answers where the part of the members that do not go before the pivot starts.
int KlQuicksortCltn::partition(int low, int high, const CompareFunction& compareFunction) {
  const KlObject* const pivot = at(low + (high - low) / 2);
  // The pivot ranks equal to itself without a question. It so ends both searches, even when the
  // function contradicts itself.
  const auto compareToPivot = [&](int index) {
    return at(index) == pivot ? 0 : compareFunction(at(index), pivot);
  };
  int i = low;
  int j = high;
  while (i <= j) {
    while (compareToPivot(i) < 0) ++i;
    while (compareToPivot(j) > 0) --j;
    if (i > j) break;
    exchange(i++, j--);
  }
  return i;
}

}  // namespace foundation
