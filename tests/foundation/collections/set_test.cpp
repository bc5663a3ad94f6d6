/*
 * Checks the hashed set and its ordered form: growth, equality, removal, combination with other
 * collections and the counts of holders. Several cases depend on how full the table is, since it
 * doubles when more than half of its places are taken. The last one applies removeUnreferenced to
 * dictionaries.
 */
#include "foundation/collections/set.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/collections/dictionary.h"
#include "foundation/collections/numbers.h"
#include "foundation/collections/ordered.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

TEST(KlSet, DoublesAboveHalfFull) {
  // Capacities round up to a power of two, as 65 gives 128. From one place, the third member
  // exceeds half of 4 and makes 8; the fourth is exactly half and changes nothing. For 100000
  // members 131072 places are too few, as half is 65536.
  const struct {
    int capacity;
    int members;
    int expected;
  } cases[] = {{1, 0, 1},  {1, 1, 2},    {1, 2, 4},     {1, 3, 8},    {1, 4, 8},
               {1, 5, 16}, {64, 32, 64}, {64, 33, 128}, {65, 0, 128}, {64, 100000, 262144}};
  for (const auto& c : cases) {
    Local<KlSet> set(c.capacity);
    for (int i = 0; i < c.members; ++i) set.add(new KlInteger(i));
    EXPECT_EQ(set.places(), c.expected) << c.capacity << " with " << c.members;
    EXPECT_EQ(set.size(), c.members);
  }
  EXPECT_EQ(errorOf([] { KlSet(0); }), 1029);
  EXPECT_EQ(errorOf([] { KlSet(INT_MAX); }), 1029);
}

TEST(KlSet, KeepsTheFirstOfEqualMembers) {
  Local<KlSet> set;
  const Ref<KlInteger> first = make<KlInteger>(1), second = make<KlInteger>(1);
  EXPECT_TRUE(set.addIfAbsent(first.get()));
  EXPECT_FALSE(set.addIfAbsent(second.get()));
  EXPECT_FALSE(set.addIfAbsent(nullptr));
  EXPECT_EQ(set.find(second.get()), first.get());
  // The count is 1, plus the Ref here, plus the set. The refused equal member stays at 2, so the
  // set kept no hold on it.
  EXPECT_EQ(first->referenceCount(), 3u);
  EXPECT_EQ(second->referenceCount(), 2u);
}

// All members have one home slot, which lies so that their run wraps around the table.
class Colliding : public KlInteger {
 public:
  using KlInteger::KlInteger;
  std::uint32_t hash() const override { return value() < 10 ? 0 : value() - 10; }
};

TEST(KlSet, FindsTheRestOfARunAfterARemoval) {
  for (int removed = 0; removed < 12; ++removed) {
    // Twelve members stay below half of 32, so the table does not grow and break up the run. Each
    // one is removed in turn, because a search that stopped at the gap would miss the members
    // behind it.
    Local<KlSet> set(32);
    for (int i = 0; i < 12; ++i) set.add(new Colliding(i));
    const Colliding gone(removed);
    EXPECT_EQ(set.remove(&gone), 0);
    EXPECT_EQ(set.remove(&gone), -1);
    EXPECT_EQ(set.size(), 11);
    for (int i = 0; i < 12; ++i) {
      const Colliding member(i);
      EXPECT_EQ(set.contains(&member), i != removed) << i << " without " << removed;
    }
  }
}

TEST(KlSet, CombinesWithOthers) {
  Local<KlSet> set;
  Local<KlOrdCltn> other;
  addNumbers(set, {1, 2, 3});
  addNumbers(other, {2, 4});
  // A set walks in hash order, so the numbers are sorted before they are compared.
  const auto sorted = [](const Ref<KlSet>& members) {
    std::vector<std::string> numbers;
    for (const KlObject* member : *members) numbers.push_back(shown(member));
    std::ranges::sort(numbers);
    return numbers;
  };
  using Numbers = std::vector<std::string>;
  EXPECT_EQ(sorted(set.unionWith(other)), (Numbers{"1", "2", "3", "4"}));
  EXPECT_EQ(sorted(set.differenceWith(other)), (Numbers{"1", "3"}));
  // The operations return new sets: had unionWith changed the set itself, the 4 would appear here
  // as well.
  EXPECT_EQ(sorted(set.intersectionWith(other)), (Numbers{"2"}));
  EXPECT_EQ(sorted(set.differenceWith(set)), Numbers{});
}

TEST(KlOrdSet, KeepsTheOrderOfArrival) {
  Local<KlOrdSet> set;
  addNumbers(set, {5, 3, 9, 1, 3, 7});
  EXPECT_EQ(shown(set), "5 3 9 1 7");
  const KlInteger nine(9);
  EXPECT_EQ(set.remove(&nine), 0);
  EXPECT_EQ(set.remove(&nine), -1);
  EXPECT_EQ(shown(set), "5 3 1 7");
  // The table and the order each hold the member, on top of the initial 1.
  EXPECT_EQ(set.memberAt(0)->referenceCount(), 3u);
  set.clear();
  EXPECT_EQ(shown(set), "");
}

// Long sets close the gaps of removed members later.
TEST(KlOrdSet, KeepsTheOrderWhenMembersGo) {
  // Both lengths must give the same result: the odd numbers in their old order, then the four new
  // ones. For 20 that is 10 + 4 members, the last being 23.
  for (const int size : {20, 5000}) {
    Local<KlOrdSet> set;
    for (int i = 0; i < size; ++i) set.add(new KlInteger(i));
    for (const Ref<KlObject>& member : set.members()) {
      if (static_cast<const KlInteger&>(*member).value() % 2 == 0) set.remove(member.get());
    }
    for (int i = 0; i < 4; ++i) set.add(new KlInteger(size + i));
    EXPECT_EQ(shown(set.members().back().get()), std::to_string(size + 3));
    EXPECT_EQ(shown(set).substr(0, 12), "1 3 5 7 9 11");
    EXPECT_EQ(set.size(), size / 2 + 4);
    // The set is its own argument here, so it shrinks while its members are being removed.
    set.removeAll(set);
    EXPECT_EQ(shown(set), "");
  }
}

template <class Dictionary>
void keepOnlyUsedValues() {
  Local<Dictionary> dictionary;
  const Ref<KlInteger> used = make<KlInteger>(2);
  dictionary.addKey(1, new KlInteger(1));
  dictionary.addKey(2, used.get());
  // Value 1 has the dictionary as its sole holder and goes together with its key; value 2 is also
  // held by the Ref above and stays.
  dictionary.removeUnreferenced();
  EXPECT_EQ(shown(dictionary), "2");
  EXPECT_EQ(dictionary.atKey(1), nullptr);
  EXPECT_EQ(dictionary.atKey(2), used.get());
}

TEST(KlSet, DropsValuesThatNobodyElseHolds) {
  keepOnlyUsedValues<KlLongKeyDictionary>();
  keepOnlyUsedValues<KlLongKeyOrdDictionary>();
}

}  // namespace
}  // namespace foundation
