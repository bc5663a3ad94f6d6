/*
 * Sends filled collections through an archive and back and compares what returns with what went
 * in. The parameterised cases run once for each archive form and share expectReturn, which takes
 * an object and a function that extracts its content. The other cases use text literals, to fix
 * what is written or to load damaged and old data. In these texts # opens an object as
 * class.number, @ names an earlier object by its number and ~ is null; contents follow in the
 * order of the numbers.
 */
#include <gtest/gtest.h>

#include "foundation/collections/dictionary.h"
#include "foundation/collections/linked_list.h"
#include "foundation/collections/matrix.h"
#include "foundation/collections/numbers.h"
#include "foundation/collections/pairs.h"
#include "foundation/collections/sorted.h"
#include "foundation/collections/values.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

class CollectionArchive : public testing::TestWithParam<ArchiveForm> {
 protected:
  // Stores the object, loads it and compares what `content` says of both.
  template <class T, class Content>
  Ref<T> expectReturn(const Ref<T>& stored, Content content) {
    const Ref<T> loaded = roundTrip(stored.get(), GetParam());
    EXPECT_EQ(loaded->isA(), stored->isA());
    EXPECT_EQ(content(*loaded), content(*stored)) << "class " << stored->isA();
    // Without this line a content function that reads nothing useful would pass for any archive.
    // The difference from a default T forces each caller to store something whose loss would show.
    EXPECT_NE(content(*stored), content(T())) << "class " << stored->isA();
    return loaded;
  }
  template <class T>
  Ref<T> withNumbers(std::initializer_list<int> numbers) {
    const Ref<T> collection = make<T>();
    addNumbers(*collection, numbers);
    return collection;
  }
  static constexpr auto members = [](const auto& collection) { return shown(collection); };
};

TEST_P(CollectionArchive, KeepsCollectionsOfObjects) {
  expectReturn(withNumbers<KlOrdCltn>({3, 1, 2}), members);
  expectReturn(withNumbers<KlSet>({3, 1, 2}), members);
  expectReturn(withNumbers<KlOrdSet>({3, 1, 2}), members);
  expectReturn(withNumbers<KlDoubleLinkedList>({3, 1, 2}), members);

  const Ref<KlSortedCltn> sorted = make<KlSortedCltn>();
  sorted->setAscending(false);
  addNumbers(*sorted, {3, 1, 4});
  const Ref<KlSortedCltn> loaded = expectReturn(sorted, members);
  // Adding a 2 after loading shows that the descending flag came back too: 4 3 1 has to become 4 3
  // 2 1. The members alone would look right without the flag.
  addNumbers(*loaded, {2});
  EXPECT_EQ(shown(*loaded), "4 3 2 1");

  const Ref<KlArrayOfObj> array = make<KlArrayOfObj>(3);
  array->atPut(2, new KlInteger(5));
  expectReturn(array, [](const auto& slots) { return shown(slots.at(2)); });
}

TEST_P(CollectionArchive, KeepsDictionaries) {
  const auto check = [&]<class Dictionary>(const Ref<Dictionary>& dictionary, auto... keys) {
    int number = 0;
    (dictionary->addKey(keys, make<KlInteger>(++number).get()), ...);
    // Each key is also looked up in the loaded dictionary, since entries could return and still
    // not be found by key. For 5, -7, 9 the text ends in /1/2/3, and the comma fold yields the
    // finished string.
    expectReturn(dictionary, [&](const Dictionary& all) {
      std::string content = shown(all);
      return ((content += '/' + shown(all.atKey(keys))), ...);
    });
  };
  check(make<KlLongKeyDictionary>(), 5, -7, 9);
  check(make<KlLongKeyOrdDictionary>(), 5, -7, 9);
  check(make<KlStringKeyDictionary>(), u"b", u"ä,€", u"");
  check(make<KlStringKeyOrdDictionary>(), u"b", u"ä,€", u"");
  check(make<KlObjectKeyDictionary>(), new KlInteger(5), new KlInteger(6));
  check(make<KlObjectKeyOrdDictionary>(), new KlInteger(6), new KlInteger(5));
}

TEST_P(CollectionArchive, KeepsValuesAndPairs) {
  const auto addThree = [](auto collection) {
    for (const int number : {3, -1, 2}) collection->add(number);
    return collection;
  };
  expectReturn(addThree(make<KlOrdCltnOfLong>()), members);
  expectReturn(addThree(make<KlSetOfLong>()), members);
  const Ref<KlArrayOfLong> array = make<KlArrayOfLong>(3);
  array->atPut(1, INT_MIN);
  expectReturn(array, members);

  const auto first = [](const auto& pair) { return pair.getFirst(); };
  const auto second = [](const auto& pair) { return pair.getSecond(); };
  // The halves are compared one at a time because expectReturn wants a difference from the default
  // pair. Joined, one half could hide that the other equals its default.
  expectReturn(make<KlPairOfLong>(-1, INT_MAX), first);
  expectReturn(make<KlPairOfLong>(-1, INT_MAX), second);
  expectReturn(make<KlPairOfObject>(nullptr, new KlInteger(5)),
               [&](const auto& pair) { return shown(first(pair)) + '/' + shown(second(pair)); });
  expectReturn(make<KlMatrix>(101, 1210, 605, 2), [](const auto& matrix) {
    return std::vector<int>{matrix.getMinimum(), matrix.getMaximum(), matrix.getCurrent(),
                            matrix.getColumnDigits()};
  });
}

INSTANTIATE_TEST_SUITE_P(Forms, CollectionArchive,
                         testing::Values(ArchiveForm::text, ArchiveForm::binary));

// Older readers take the number of holders (in brackets) as it stands.
TEST(CollectionArchives, TellHowManyHoldersMembersHave) {
  using namespace std::string_literals;
  Local<KlOrdCltn> list;
  list.add(make<KlStringKeyAssociation>(u"a", new KlInteger(5)).get());
  // The s suffix keeps the text whole, as a C string would end at the \0 inside it. Object 1 names
  // its key 2 and its value 3 first, then their contents follow.
  EXPECT_EQ(objectData(list.at(0), ArchiveForm::text), "#1009.1,[3]#3.2,[2]#12.3,[3]-4,1,a\0,5,"s);

  const auto check = [](auto* collection, const char* text) {  // the archive is its only holder
    collection->add(new KlInteger(5));
    EXPECT_EQ(objectData(collection, ArchiveForm::text), text);
  };
  check(new KlDoubleLinkedList, "#1006.1,[2]1,#12.2,[4]5,");
  check(new KlSet(2), "#9.1,[2]#4.2,[3]2,#12.3,[3]~5,");
  // The member stands in the table as #12.4 and again in the order as @4. Both hold it, so its
  // count is 4 where the plain set above has 3.
  check(new KlOrdSet(2), "#1004.1,[2]#4.2,[3]#6.3,[3]2,#12.4,[4]~1,@4,5,");
}

TEST(CollectionArchives, ReleasesListsThatAreNestedDeeperThanAnyStack) {
  const auto innermost = make<KlOrdCltn>();
  Ref<KlOrdCltn> outer = innermost;
  for (int depth = 0; depth < 300'000; ++depth) {
    // The previous list moves into inner, which lets go at the end of each round, so a wrapped
    // list other than the innermost has its outer list as sole holder. Clearing outer then
    // releases the whole chain, where one nested call per level could exhaust the stack.
    const Ref<KlOrdCltn> inner = std::exchange(outer, make<KlOrdCltn>());
    outer->add(inner.get());
  }
  EXPECT_TRUE(roundTrip(outer.get(), ArchiveForm::binary));
  outer = nullptr;
  EXPECT_EQ(innermost->referenceCount(), 2u);  // only this test still holds it
}

TEST(CollectionArchives, RefusesDamagedOnes) {
  // Error 0 means that the load succeeds: the table with three taken places must be accepted,
  // although a search in it meets no empty place. The cases with 1001 hold a number where an
  // association belongs.
  const struct {
    const char* what;
    std::string_view data;
    int error;
  } cases[] = {
      {"set without table", "#9.1,[2]~", 1053},
      {"set of another table", "#9.1,[2]#6.2,[3]0,", 1053},
      {"set of values without table", "#1015.1,[2]~", 1053},
      {"entry without key object", "#1007.1,[2]~~", 1053},
      {"entry without key text", "#1009.1,[2]~~", 1053},
      {"table of no power of two, and full", "#9.1,[2]#4.2,[3]3,#12.3,[3]#12.4,[3]#12.5,[3]1,2,3,",
       0},
      {"dictionary of no entries", "#1011.1,[2]#4.2,[3]1,#12.3,[3]1,", 1001},
      {"order of no entries", "#1029.1,[2]#4.2,[3]#6.3,[3]0,1,#12.4,[3]1,", 1001},
  };
  for (const auto& c : cases) EXPECT_EQ(errorOf([&] { loadText(c.data); }), c.error) << c.what;
}

TEST(CollectionArchives, ReadsOldFiles) {
  // The date goes to the loader with the text because the same class had different layouts over
  // time. In the first text the count 3 covers object 2, a null and object 2 again, which leaves 5
  // 5. The ordered set without an order takes its members as they stand in the table.
  const struct {
    const char* what;
    std::string_view data;
    const char* date;
    std::string members;
  } cases[] = {
      {"list without nulls", "#6.1,[2]3,#12.2,[3]~@2,5,", "08.09.2015", "5 5"},
      {"sorted upwards", "#7.1,[2]1,#12.2,[3]5,", "16.03.1997", "5"},
      {"set without order", "#1004.1,[2]#4.2,[3]2,#12.3,[3]#12.4,[3]7,5,", "19.10.1994", "7 5"},
      {"chain of elements",
       "#1006.1,[2]2,#1017.2,[3]#1017.3,[3]@2,@2,@3,~@3,#12.4,[3]@2,~#12.5,[3]7,5,", "12.09.1996",
       "7 5"},
      {"parts of a chain", "#1006.1,[2]1,#1017.2,[3]~~#12.3,[3]7,", "27.03.1995", ""},
      {"8-bit key", "#1012.1,[2]#4.2,[3]1,#1009.3,[2]3,\xE4y,#12.4,[2]5,", "31.12.2003", "5"},
  };
  for (const auto& c : cases) {
    const Ref<KlCollection> loaded = loadText<KlCollection>(c.data, c.date);
    EXPECT_EQ(shown(as<KlObject>(*loaded)), c.members) << c.what;
    if (const auto* texts = dynamic_cast<KlStringKeyDictionary*>(loaded.get())) {
      EXPECT_EQ(shown(texts->atKey(u"äy")), "5");
    }
  }
}

}  // namespace
}  // namespace foundation
