#pragma once

#include <cstdint>
#include <functional>

#include "foundation/collections/ordered.h"

namespace foundation {

// Keeps its members in the order of their compare; equal ones in the order of their arrival.
class KlSortedCltn : public KlOrdCltn {
  KL_CLASS(7, 94)

 public:
  using KlOrdCltn::KlOrdCltn;
  void setAscending(bool ascending) { ascending_ = ascending; }  // before members are added

  void add(KlObject* object) override;
  // Where the object belongs: the last position whose member does not sort after it, or −1.
  int indexOf(const KlObject* object) const override;
  // Look only at the last member that ranks with the object.
  bool contains(const KlObject* object) const;
  int removeEqual(const KlObject* object);  // 0, or −1 without one

  // Refused: Result::illegalMessage. addFirst is not, and puts the member first whatever its value.
  void addAfter(const KlObject* existing, KlObject* object) override;
  void addBefore(const KlObject* existing, KlObject* object) override;
  void addLast(KlObject* object) override;
  void exchange(int i, int j) override;

  void fields(Fields& fields) override;

 private:
  bool ascending_ = true;
};

// A list that is sorted on request.
class KlQuicksortCltn : public KlOrdCltn {
  KL_CLASS(1025, 94)

 public:
  using KlOrdCltn::KlOrdCltn;
  // Negative when the first object goes before the second, 0 when they rank equal.
  using CompareFunction = std::function<int(const KlObject*, const KlObject*)>;
  // Not stable, but the same members in the same order always give the same result.
  void sort(const CompareFunction& compareFunction);

 private:
  void sortRange(int low, int high, const CompareFunction& compareFunction);
  int partition(int low, int high, const CompareFunction& compareFunction);
};

}  // namespace foundation
