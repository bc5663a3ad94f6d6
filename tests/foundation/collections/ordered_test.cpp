/*
 * Checks an ordered collection as a list with a cursor, and then the stack. The fixture fills
 * list_ with 1 2 3 2 5, whose two equal but distinct members tell a search by equality from one by
 * identity. Its cursor starts on index 2, and the cases state where each change leaves it.
 */
#include "foundation/collections/ordered.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/collections/numbers.h"
#include "foundation/collections/set.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

// Five members, the cursor on the one with index 2.
class KlOrdCltnTest : public testing::Test {
 protected:
  KlOrdCltnTest() {
    addNumbers(list_, {1, 2, 3, 2, 5});
    list_.setCursor(2);
  }
  Local<KlOrdCltn> list_;
};

TEST_F(KlOrdCltnTest, ChangesAndKeepsTheCursor) {
  const KlInteger two(2), nine(9);
  // Removing a member ahead of the cursor moves it back, so that it stays on the 3, but addFirst
  // leaves the index at 2, now on another member. addAfter and addBefore put the cursor on the new
  // member, which gives 2, 0 and 3. Where addAfter finds no match, it inserts at the front.
  const struct {
    const char* what;
    std::function<int(KlOrdCltn&)> change;
    int result;
    std::string members;
    int cursor;
  } cases[] = {
      {"remove the first equal one", [&](auto& l) { return l.remove(&two); }, 0, "1 3 2 5", 1},
      {"remove the last equal one", [&](auto& l) { return l.removeLastEqual(&two); }, 0, "1 2 3 5",
       2},
      {"remove this very one", [&](auto& l) { return l.removeIdentical(l.at(3)); }, 0, "1 2 3 5",
       2},
      {"equal is not identical", [&](auto& l) { return l.removeIdentical(&two); }, -1, "1 2 3 2 5",
       2},
      {"remove at the cursor", [&](auto& l) { return l.remove(l.getCurrent()); }, 0, "1 2 2 5", 2},
      {"remove none", [&](auto& l) { return l.remove(&nine); }, -1, "1 2 3 2 5", 2},
      {"add first", [&](auto& l) { return l.addFirst(new KlInteger(9)), 0; }, 0, "9 1 2 3 2 5", 2},
      {"add after an equal one", [&](auto& l) { return l.addAfter(&two, new KlInteger(9)), 0; }, 0,
       "1 2 9 3 2 5", 2},
      {"add after none", [&](auto& l) { return l.addAfter(&nine, new KlInteger(9)), 0; }, 0,
       "9 1 2 3 2 5", 0},
      {"add before this very one",
       [&](auto& l) { return l.addBefore(l.at(3), new KlInteger(9)), 0; }, 0, "1 2 3 9 2 5", 3},
      {"reverse", [&](auto& l) { return l.reverse(), 0; }, 0, "5 2 3 2 1", 2},
      {"exchange", [&](auto& l) { return l.exchange(0, 4), 0; }, 0, "5 2 3 2 1", 2},
      {"add itself", [&](auto& l) { return l.addAll(l), 0; }, 0, "1 2 3 2 5 1 2 3 2 5", 2},
      {"remove itself", [&](auto& l) { return l.removeAll(l), 0; }, 0, "", 0},
  };
  for (const auto& c : cases) {
    // A fresh list for each case keeps one change from affecting the next; it shares the member
    // objects of list_.
    Local<KlOrdCltn> list;
    list.addAll(list_);
    list.setCursor(2);
    EXPECT_EQ(c.change(list), c.result) << c.what;
    EXPECT_EQ(shown(list), c.members) << c.what;
    EXPECT_EQ(list.getCursor(), c.cursor) << c.what;
  }
}

TEST_F(KlOrdCltnTest, RefusesWhatIsOutOfRange) {
  const KlInteger two(2);
  Local<KlOrdCltn> empty;
  EXPECT_EQ(errorOf([&] { list_.removeIndex(5); }), 146);
  EXPECT_EQ(errorOf([&] { list_.removeIndex(-1); }), 146);
  EXPECT_EQ(errorOf([&] { list_.addBefore(&two, nullptr); }), 12);
  EXPECT_EQ(errorOf([&] { list_.addAfter(-2, nullptr); }), 12);
  EXPECT_EQ(errorOf([&] { empty.removeLast(); }), 12);
  EXPECT_EQ(shown(list_), "1 2 3 2 5");
  // Reading out of range answers null, whereas removing there throws.
  EXPECT_EQ(list_.at(5), nullptr);
  EXPECT_EQ(list_.at(-1), nullptr);
}

TEST_F(KlOrdCltnTest, WalksWithTheCursor) {
  EXPECT_EQ(shown(list_.getFirst()), "1");
  // At either end the cursor stays put. After this null, getNext gives the 2 and not the 1 again;
  // after the null behind the 5, getPrev gives the 2 before it.
  EXPECT_EQ(list_.getPrev(), nullptr);
  EXPECT_EQ(shown(list_.getNext()), "2");
  list_.removeIndex(1);
  EXPECT_EQ(shown(list_.getCurrent()), "3");
  EXPECT_EQ(shown(list_.getNext()), "2");
  EXPECT_EQ(shown(list_.getNext()), "5");
  EXPECT_EQ(list_.getNext(), nullptr);
  EXPECT_EQ(shown(list_.getPrev()), "2");
  EXPECT_EQ(shown(list_.getBefore(list_.at(1))), "1");
  EXPECT_EQ(list_.getBefore(list_.at(0)), nullptr);
  EXPECT_EQ(shown(list_.getAfter(list_.at(0))), "3");
  EXPECT_EQ(list_.getAfter(list_.getLast()), nullptr);
}

TEST_F(KlOrdCltnTest, RemovesTheMembersOfALargeSet) {
  Local<KlSet> set;
  for (int i = 2; i < 20; ++i) set.add(new KlInteger(i));
  // The set holds equal but other objects, so members go by equality, and both 2s with them.
  list_.removeAll(set);
  EXPECT_EQ(shown(list_), "1");
}

TEST_F(KlOrdCltnTest, KeepsTheFirstOfSeveralPlaces) {
  // These are the same objects again, which makes 1 2 3 2 5 2 1 3. The later places go, but both
  // 2s at index 1 and 3 stay, being different objects. The cursor drops from 6 to 5, one past the
  // last member.
  for (const int index : {1, 0, 2}) list_.add(list_.at(index));
  list_.setCursor(6);
  list_.removeDuplicates();
  EXPECT_EQ(shown(list_), "1 2 3 2 5");
  EXPECT_EQ(list_.getCursor(), 5);
}

TEST_F(KlOrdCltnTest, HoldsItsMembers) {
  const Ref<KlInteger> member = make<KlInteger>(5);
  list_.add(member.get());
  list_.add(member.get());
  list_.exchange(0, 5);
  list_.reverse();
  // The count is 1, plus the Ref in this test, plus two places in the list.
  EXPECT_EQ(member->referenceCount(), 4u);
  list_.clear();
  EXPECT_EQ(member->referenceCount(), 2u);
}

TEST(KlStack, HandsItsMembersOver) {
  Local<KlStack> stack;
  stack.push(new KlInteger(1));
  stack.push(new KlInteger(2));
  EXPECT_EQ(shown(stack.top()), "2");
  // pop() hands over a Ref, so the member outlives its place on the stack; an empty stack gives a
  // null Ref.
  const Ref<KlObject> top = stack.pop();
  EXPECT_EQ(shown(top.get()), "2");
  stack.pop();
  EXPECT_EQ(stack.pop().get(), nullptr);
}

}  // namespace
}  // namespace foundation
