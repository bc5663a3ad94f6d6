/*
 * Drives a list that places each member by comparison as it is added, and one that is put in order
 * on demand by a given function. Expected indexes, error codes and texts pin down how both treat
 * equal members.
 */
#include "foundation/collections/sorted.h"

#include <gtest/gtest.h>

#include "foundation/collections/numbers.h"
#include "foundation/core/text.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

TEST(KlSortedCltn, PutsMembersWhereTheyBelong) {
  const struct {
    bool ascending;
    std::initializer_list<int> members;
    int added;
    int position;
  } cases[] = {
      {true, {}, 5, 0},
      {true, {10, 20, 30}, 25, 2},
      {true, {10, 20, 30}, 5, 0},
      {true, {10, 20, 30}, 35, 3},
      {true, {10, 20, 20, 30}, 20, 3},
      {true, {20, 20, 20}, 20, 3},
      {false, {30, 20, 10}, 25, 1},
      {false, {30, 20, 20, 10}, 20, 3},
  };
  for (const auto& c : cases) {
    Local<KlSortedCltn> list;
    list.setAscending(c.ascending);
    addNumbers(list, c.members);
    const Ref<KlInteger> added = make<KlInteger>(c.added);
    // A value needs no equal in the list to have an index: it gets that of the last member that
    // sorts no later. 25 in 10 20 30 gives 1, 5 gives -1, and 20 in 10 20 20 30 gives 2, so a new
    // equal lands behind the old ones.
    EXPECT_EQ(list.indexOf(added.get()), c.position - 1);
    list.add(added.get());
    EXPECT_EQ(list.at(c.position), added.get()) << shown(list);
    EXPECT_EQ(list.getCursor(), c.position);
  }
}

TEST(KlSortedCltn, FindsMembersByTheirRank) {
  Local<KlSortedCltn> list;
  addNumbers(list, {30, 10, 20, 20});
  const KlInteger twenty(20), between(25), lowest(5);
  EXPECT_TRUE(list.contains(&twenty));
  EXPECT_FALSE(list.contains(&between));
  EXPECT_FALSE(list.contains(&lowest));
  EXPECT_EQ(list.removeEqual(&between), -1);
  EXPECT_EQ(list.removeEqual(&twenty), 0);
  EXPECT_EQ(list.remove(&twenty), 0);
  EXPECT_EQ(shown(list), "10 30");
}

TEST(KlSortedCltn, RefusesWhatWouldBreakTheOrder) {
  Local<KlSortedCltn> list;
  addNumbers(list, {1, 2});
  KlObject* const member = list.at(0);
  EXPECT_EQ(errorOf([&] { list.addAfter(member, member); }), 1028);
  EXPECT_EQ(errorOf([&] { list.addBefore(member, member); }), 1028);
  EXPECT_EQ(errorOf([&] { list.addLast(member); }), 1028);
  EXPECT_EQ(errorOf([&] { list.exchange(0, 1); }), 1028);
  EXPECT_EQ(errorOf([&] { list.add(make<KlString>("a").get()); }), 1001);
  list.addFirst(new KlInteger(3));
  EXPECT_EQ(shown(list), "3 1 2");
}

std::int32_t value(const KlObject* number) {
  return static_cast<const KlInteger*>(number)->value();
}

TEST(KlQuicksortCltn, KeepsItsOrderOfEquals) {
  Local<KlQuicksortCltn> list;
  addNumbers(list, {21, 12, 23, 14, 25, 16});
  const auto byTens = [](auto* a, auto* b) { return value(a) / 10 - value(b) / 10; };
  list.sort(nullptr);
  EXPECT_EQ(shown(list), "21 12 23 14 25 16");
  list.sort(byTens);
  // Members with the same tens have a fixed result too, though not their order of arrival: 21 23
  // 25 ends as 25 21 23. Other choices of pivot or swaps may change it.
  EXPECT_EQ(shown(list), "12 14 16 25 21 23");
}

TEST(KlQuicksortCltn, SurvivesFunctionsThatContradictThemselves) {
  Local<KlQuicksortCltn> list;
  // 37 and 100 share no factor, so this adds 0 to 99 once each, as 0 37 74 11 and so on. The last
  // loop relies on that to notice a lost or doubled member.
  for (int i = 0; i < 100; ++i) list.add(new KlInteger(i * 37 % 100));
  list.sort([](auto*, auto*) { return -1; });
  list.sort([](auto*, auto*) { return 1; });
  // The product is the same both ways: 1 with 2 and 2 with 1 both give 2 % 3 - 1 = 1, so each
  // claims to come after the other.
  list.sort([](auto* a, auto* b) { return (value(a) * value(b)) % 3 - 1; });
  EXPECT_EQ(list.size(), 100);
  list.sort([](auto* a, auto* b) { return value(a) - value(b); });
  for (int i = 0; i < 100; ++i) EXPECT_EQ(value(list.at(i)), i);
}

}  // namespace
}  // namespace foundation
