#include "foundation/collections/linked_list.h"

#include <gtest/gtest.h>

#include "foundation/collections/iterator.h"
#include "foundation/collections/numbers.h"
#include "foundation/collections/ordered.h"

namespace foundation {
namespace {

// Keeps the way back to its element by itself.
class Linking : public KlInteger {
 public:
  using KlInteger::KlInteger;
  void setLinkedObject(KlObject* object) override { element_ = object; }
  KlObject* getLinkedObject() const override { return element_.get(); }

 private:
  Ref<KlObject> element_;
};

template <class Member>
class KlDoubleLinkedListTest : public testing::Test {
 protected:
  KlDoubleLinkedListTest() {
    for (int i = 1; i <= 4; ++i) {
      members_.emplace_back(new Member(i));
      list_.add(members_.back().get());
    }
  }
  KlObject* member(int number) const { return members_[number - 1].get(); }

  std::vector<Ref<KlObject>> members_;
  Local<KlDoubleLinkedList> list_;
};
using MemberKinds = testing::Types<KlInteger, Linking>;
TYPED_TEST_SUITE(KlDoubleLinkedListTest, MemberKinds);

TYPED_TEST(KlDoubleLinkedListTest, InsertsNextToMembers) {
  auto& list = this->list_;
  list.add(this->member(1));
  EXPECT_EQ(shown(list), "1 2 3 4");
  list.addAfter(this->member(4), new TypeParam(5));
  list.addBefore(this->member(1), new TypeParam(6));
  list.addAfter(this->member(2), new TypeParam(7));
  EXPECT_EQ(shown(list), "6 1 2 7 3 4 5");

  const Ref<KlObject> foreign = new TypeParam(8);
  list.addAfter(foreign.get(), this->member(1));
  list.addBefore(foreign.get(), foreign.get());
  list.addAfter(this->member(1), this->member(2));
  EXPECT_EQ(shown(list), "6 1 2 7 3 4 5");
  EXPECT_EQ(list.size(), 7);
  EXPECT_FALSE(list.includes(foreign.get()));
  EXPECT_TRUE(list.includes(this->member(1)));
}

TYPED_TEST(KlDoubleLinkedListTest, KeepsTheCurrentElementWhileMembersGo) {
  auto& list = this->list_;
  EXPECT_EQ(list.getNext(), nullptr);  // add went to the last one
  EXPECT_EQ(shown(list.getPrev()), "3");
  EXPECT_EQ(list.remove(this->member(3)), 0);
  EXPECT_EQ(list.getCurrentElement()->getObject(), this->member(4));
  list.remove(this->member(4));
  EXPECT_EQ(list.getCurrentElement()->getObject(), this->member(2));
  EXPECT_EQ(list.getNextOf(this->member(1)), this->member(2));
  EXPECT_EQ(list.getNextOf(this->member(2)), nullptr);
  EXPECT_EQ(list.remove(this->member(4)), 109);
  EXPECT_EQ(list.remove(nullptr), 109);
  list.clear();
  EXPECT_EQ(list.getCurrentElement(), nullptr);
  EXPECT_EQ(list.getFirst(), nullptr);
  for (const auto& member : this->members_) EXPECT_EQ(member->referenceCount(), 2u);
}

TYPED_TEST(KlDoubleLinkedListTest, SharesItsMembersWithOtherLists) {
  KlObject* const shared = this->member(2);
  EXPECT_EQ(shared->referenceCount(), 4u);  // files rely on two for a list
  {
    Local<KlDoubleLinkedList> other;
    other.add(shared);
    EXPECT_EQ(shared->referenceCount(), 6u);
    this->list_.remove(shared);
    EXPECT_EQ(shown(this->list_), "1 3 4");
    EXPECT_EQ(shown(other), "2");
    this->list_.add(shared);
  }
  EXPECT_EQ(shown(this->list_), "1 3 4 2");
  EXPECT_EQ(this->list_.findElement(shared)->getObject(), shared);
}

TYPED_TEST(KlDoubleLinkedListTest, SurvivesTheRemovalOfMembersInALoop) {
  auto& list = this->list_;
  std::string met;
  for (KlObject* member : list) {
    met += shown(member);
    if (met == "1") list.remove(this->member(2));
    if (met == "13") list.remove(member);
  }
  EXPECT_EQ(met, "134");
  EXPECT_EQ(shown(list), "1 4");
  list.setFirstObject(this->member(3));
  list.setLastObject(this->member(3));
  EXPECT_EQ(shown(list), "3 4");
  EXPECT_EQ(list.findElement(this->member(1)), nullptr);
}

TEST(KlDoubleLinkedList, LetsALongChainGo) {
  Ref<KlDoubleLinkedObject> first;
  {
    Local<KlDoubleLinkedList> list;
    for (int i = 0; i < 200000; ++i) list.add(new Linking(i));
    first = list.getFirstElement();
  }
  EXPECT_EQ(first->getFollower(), nullptr);
  first = nullptr;
}

template <class Collection>
void walkWithAnIterator(const char* order) {
  Local<Collection> collection;
  if constexpr (std::is_same_v<Collection, KlLongKeyOrdDictionary>) {
    for (const int key : {3, 1, 2}) collection.addKey(key, make<KlInteger>(key).get());
  } else {
    addNumbers(collection, {3, 1, 2});
  }
  KlObject* const first = collection.getFirst();
  KlIterator iterator(&collection);
  std::string met;
  while (KlObject* member = iterator.getNext()) met += shown(member);
  EXPECT_EQ(iterator.getNext(), nullptr);
  while (KlObject* member = iterator.getPrev()) met += shown(member);
  EXPECT_EQ(met, order);
  EXPECT_EQ(shown(iterator.getLast()), std::string(1, order[2]));
  EXPECT_EQ(iterator.getCurrent(), iterator.getLast());
  EXPECT_NE(collection.getNext(), first);  // the cursor has stayed
  EXPECT_NE(collection.getNext(), nullptr);
}

TEST(KlIterator, WalksEveryKindOfCollection) {
  walkWithAnIterator<KlOrdCltn>("312213");
  walkWithAnIterator<KlOrdSet>("312213");
  walkWithAnIterator<KlLongKeyOrdDictionary>("312213");
  walkWithAnIterator<KlDoubleLinkedList>("312213");
  walkWithAnIterator<KlSet>("123321");
  EXPECT_EQ(KlIterator().getNext(), nullptr);
  EXPECT_EQ(KlIterator().getLast(), nullptr);
}

}  // namespace
}  // namespace foundation
