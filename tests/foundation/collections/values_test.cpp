/*
 * Checks arrays, ordered lists and sets that hold plain numbers, bytes, pointers or counted
 * objects. Many expectations build on the state that the lines before them left, so the order of
 * calls within a test matters.
 */
#include "foundation/collections/values.h"

#include <gtest/gtest.h>

#include "foundation/collections/array.h"
#include "foundation/collections/numbers.h"
#include "foundation/collections/ordered.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

void add(KlCollectionOfLong& collection, std::initializer_list<int> numbers) {
  for (const int number : numbers) collection.add(number);
}

TEST(KlArray, MovesSlots) {
  // Slots from up to but without end move by delta, and those left empty become 0. With 2, 5, 1
  // the values 3 4 5 move one place right over the 6, leaving 0 in slot 2. A range or target that
  // leaves the six slots changes nothing: 2, 6, 1 would need a slot 6.
  const struct {
    int from, end, delta;
    const char* slots;
  } cases[] = {
      {2, 5, 1, "1 2 0 3 4 5"},  {3, 6, -1, "1 2 4 5 6 0"}, {2, 6, 1, "1 2 3 4 5 6"},
      {1, 7, -1, "1 2 3 4 5 6"}, {0, 5, 1, "0 1 2 3 4 5"},  {2, 5, 0, "1 2 3 4 5 6"},
  };
  for (const auto& c : cases) {
    KlArrayOfLong array(6);
    for (int i = 0; i < 6; ++i) array.atPut(i, i + 1);
    array.shift(c.from, c.end, c.delta);
    EXPECT_EQ(shown(array), c.slots) << c.from << c.end << c.delta;
  }
}

TEST(KlArray, HoldsObjectsInItsSlots) {
  KlArrayOfObj array(2);
  const Ref<KlInteger> member = make<KlInteger>(5);
  array.atPutAndGrow(4, member.get());
  array.atPut(4, member.get());
  array.atPut(0, member.get());
  EXPECT_EQ(array.size(), 5);
  EXPECT_EQ(array.indexOf(member.get()), 0);
  EXPECT_EQ(shown(array), "5 5");
  EXPECT_EQ(array.at(5), nullptr);
  // The holder above accounts for 2 and the slots 0 and 4 for one each. Putting the member into
  // slot 4 twice must not count twice.
  EXPECT_EQ(member->referenceCount(), 4u);
  array.releaseAll();
  EXPECT_EQ(member->referenceCount(), 2u);
  EXPECT_EQ(errorOf([&] { array.add(member.get()); }), 1004);
}

TEST(KlArray, HoldsBytes) {
  KlArrayOfChar name(3), longer(5);
  for (int i = 0; i < 2; ++i) {
    name.atPut(i, 'a' + i);
    longer.atPut(i, 'a' + i);
  }
  longer.atPut(4, 0xFF);
  // Bytes are compared up to the first zero, so the 0xFF behind it does not matter here. The hash
  // does take it in, along with the length: as a signed char it is -1, which flips all bits.
  EXPECT_TRUE(name.isEqual(&longer));
  EXPECT_EQ(name.hash(), 3u ^ 'a' ^ 'b');
  EXPECT_EQ(longer.hash(), ~(5u ^ 'a' ^ 'b'));
  name.resize(2);
  // Without a zero of its own, the array ends where its slots end.
  EXPECT_TRUE(name.isEqual(&longer));
  name.atPut(1, 'c');
  EXPECT_FALSE(name.isEqual(&longer));

  EXPECT_EQ(errorOf([&] { name.at(2); }), 1030);
  EXPECT_EQ(errorOf([&] { name.atPut(-1, 0); }), 1030);
  EXPECT_EQ(errorOf([&] { name.resize(0); }), 1031);
  EXPECT_EQ(errorOf([&] { name.grow(0); }), 1031);
  EXPECT_EQ(errorOf([] { KlArrayOfChar(-1); }), 1029);
}

TEST(KlOrdCltnOfLong, WalksWithTheCursor) {
  KlOrdCltnOfLong list;
  EXPECT_EQ(list.getFirst(), 0);
  EXPECT_EQ(list.getNext(), 0);
  add(list, {3, 1, 2, 2, 3, 4});
  std::string met;
  for (int value = list.getFirst(); value; value = list.getNext()) {
    met += std::to_string(value);
    if (value % 2 == 1) continue;
    list.removeIndex(list.getCursor());
    // The follower has moved into the removed place, so the cursor steps back for getNext to meet
    // it. Without this the second 2 would be skipped once the first is gone.
    list.decCursor();
  }
  EXPECT_EQ(met, "312234");
  EXPECT_EQ(shown(list), "3 1 3");
  EXPECT_EQ(list.getLast(), 3);
  EXPECT_EQ(list.getPrev(), 1);
  EXPECT_EQ(list.getAfter(1), 3);
  // The first 3 is meant, which has nothing before it; 0 stands for no value.
  EXPECT_EQ(list.getBefore(3), 0);
}

TEST(KlOrdCltnOfLong, InsertsAndRemoves) {
  KlOrdCltnOfLong list;
  add(list, {3, 1});
  list.addAfter(3, 5);
  // 9 is no member, so 6 goes to the front. addBefore refuses the same case with error 12.
  list.addAfter(9, 6);
  list.addBefore(1, 7);
  EXPECT_EQ(shown(list), "6 3 5 7 1");
  EXPECT_EQ(list.remove(5), 0);
  EXPECT_EQ(list.remove(5), 109);
  EXPECT_EQ(KlOrdCltnOfPointer().remove(&list), -1);
  EXPECT_EQ(errorOf([&] { list.removeIndex(4); }), 146);
  EXPECT_EQ(errorOf([&] { list.removeIndex(-1); }), 146);
  EXPECT_EQ(errorOf([&] { list.addBefore(9, 1); }), 12);
  EXPECT_EQ(errorOf([] { KlOrdCltnOfLong().removeLast(); }), 12);
  // Source and target are the same list, so the four members must be added once and not chase the
  // growing end.
  list.addAll(list);
  list.removeDuplicates();
  list.reverse();
  EXPECT_EQ(shown(list), "1 7 3 6");

  Local<KlOrdCltn> boxed;
  list.addAsIntegersTo(boxed);
  EXPECT_EQ(shown(boxed), "1 7 3 6");
  list.removeAll(list);
  EXPECT_EQ(list.size(), 0);
}

TEST(KlSetOfLong, HoldsEachValueOnce) {
  KlSetOfLong set;
  for (int round = 0; round < 2; ++round) {
    for (int i = 0; i < 33; ++i) set.add(i);
  }
  EXPECT_EQ(set.size(), 32);  // 0 is no member
  EXPECT_EQ(set.places(), 64);
  EXPECT_TRUE(set.addIfAbsent(-1));
  // The set may be half full: 32 members fit 64 places, and the 33rd doubles them.
  EXPECT_EQ(set.places(), 128);
  EXPECT_EQ(set.remove(7), 0);
  EXPECT_EQ(set.remove(7), -1);
  for (int i = -1; i < 34; ++i) EXPECT_EQ(set.contains(i), i != 0 && i != 7 && i != 33) << i;
  EXPECT_EQ(errorOf([] { KlSetOfLong(0); }), 1029);
}

TEST(KlSetOfPointer, TellsFullAddressesApart) {
  KlSetOfPointer set;
  const auto address = [](std::uint64_t number) { return reinterpret_cast<void*>(number); };
  set.add(address(0x100000010));
  // Both addresses have the same lower 32 bits, so a comparison cut to 32 bits would mix them up.
  EXPECT_FALSE(set.contains(address(0x10)));
  EXPECT_TRUE(set.contains(address(0x100000010)));
}

}  // namespace
}  // namespace foundation
