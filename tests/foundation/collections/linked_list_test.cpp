/*
 * Inserts and removes members of a linked list, also during a walk, and checks the order that is
 * left.
 */
#include "foundation/collections/linked_list.h"

#include <gtest/gtest.h>

#include "foundation/collections/numbers.h"

namespace foundation {
namespace {

TEST(KlDoubleLinkedList, InsertsNextToMembersAndRemovesThem) {
  Local<KlDoubleLinkedList> list;
  addNumbers(list, {1, 2});
  KlObject* const one = list.memberAt(0);
  // A Ref holds this member because it is used again after the list has let it go.
  const Ref<KlObject> two = list.memberAt(1), foreign = new KlInteger(6);
  list.addAfter(two.get(), new KlInteger(3));
  list.addAfter(one, new KlInteger(4));
  list.addBefore(one, new KlInteger(5));
  // An anchor outside the list, a null anchor and a null member change nothing, so these three
  // calls leave 5 1 4 2 3.
  list.addBefore(foreign.get(), foreign.get());
  list.addAfter(nullptr, foreign.get());
  list.add(nullptr);
  EXPECT_EQ(shown(list), "5 1 4 2 3");
  EXPECT_EQ(list.remove(two.get()), 0);
  EXPECT_EQ(list.remove(two.get()), 109);
  EXPECT_EQ(list.remove(nullptr), 109);
  EXPECT_EQ(shown(list), "5 1 4 3");
  EXPECT_TRUE(list.includes(one));
  EXPECT_FALSE(list.includes(two.get()));
}

TEST(KlDoubleLinkedList, IsWalkedWhileMembersGo) {
  Local<KlDoubleLinkedList> list;
  addNumbers(list, {1, 2, 3, 4});
  std::string met;
  for (const KlObject* const member : list) {
    met += shown(member);
    // Removing the 4 while the walk stands on 2 must make it end after 3.
    if (met == "12") list.remove(list.memberAt(3));
  }
  EXPECT_EQ(met, "123");
  list.clear();
  EXPECT_TRUE(list.isEmpty());
}

}  // namespace
}  // namespace foundation
