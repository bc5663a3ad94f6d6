/*
 * Pins down how dictionaries walk, look up, replace and refuse entries, and how single
 * associations compare. The walk order of the hashed kinds is fixed to exact strings, which the
 * helper keys() builds from the entries. Other cases contrast them with the ordered kinds, which
 * walk in the order of arrival and answer null keys with other results.
 */
#include "foundation/collections/dictionary.h"

#include <gtest/gtest.h>

#include "foundation/collections/numbers.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

template <class Dictionary>
std::string keys(const Dictionary& dictionary) {
  std::string text;
  for (const auto* entry : dictionary) {
    // Callers pass Local objects, so the deduced type is the Local and not the dictionary class
    // itself; comparing with the bare class would send text keys into the numeric branch.
    if constexpr (std::is_same_v<Dictionary, Local<KlStringKeyDictionary>>) {
      text += KlString(entry->getKey()).toUtf8() + ' ';
    } else {
      text += std::to_string(entry->getKey()) + ' ';
    }
  }
  return text;
}

// The order in which charts show what a dictionary holds.
TEST(KlDictionary, WalksInTheOrderOfTheHashes) {
  Local<KlLongKeyDictionary> numbers;
  for (int key = 1; key <= 10; ++key) numbers.addKey(key, &numbers);
  EXPECT_EQ(keys(numbers), "9 5 1 10 6 2 7 3 8 4 ");
  for (int key = 11; key <= 33; ++key) numbers.addKey(key, &numbers);
  // The 33 keys take more than half of 64 places, so the table has doubled and the walk order has
  // changed with it.
  EXPECT_EQ(numbers.places(), 128);
  EXPECT_EQ(keys(numbers).substr(0, 27), "17 13 30 9 26 5 22 1 18 14 ");

  Local<KlLongKeyDictionary> extremes;
  for (const int key : {-1, INT_MAX, INT_MIN, 100, 200, 300}) extremes.addKey(key, &numbers);
  EXPECT_EQ(keys(extremes), "-2147483648 200 100 2147483647 -1 300 ");

  Local<KlStringKeyDictionary> texts;
  for (const char16_t* key : {u"ab", u"ba"}) texts.addKey(key, &numbers);
  EXPECT_EQ(keys(texts), "ba ab ");
}

TEST(KlDictionary, FindsAndReplacesByKey) {
  Local<KlLongKeyOrdDictionary> dictionary;
  const Ref<KlInteger> one = make<KlInteger>(1), other = make<KlInteger>(2);
  EXPECT_NE(dictionary.addKey(7, one.get()), nullptr);
  EXPECT_EQ(dictionary.addKey(7, other.get()), nullptr);
  EXPECT_EQ(dictionary.atKey(7), one.get());
  // atKeyPut replaces but does not insert: key 7 gets the new value, while key 8 is still absent
  // afterwards. addKey does the reverse, leaving a taken key as it was and answering null.
  dictionary.atKeyPut(7, other.get());
  dictionary.atKeyPut(8, other.get());
  EXPECT_EQ(dictionary.atKey(7), other.get());
  EXPECT_EQ(dictionary.atKey(8), nullptr);
  EXPECT_EQ(errorOf([&] { dictionary.atKeyPut(7, nullptr); }), 1000);

  dictionary.addKey(3, one.get());
  dictionary.addKey(5, one.get());
  // Key 7 holds the other value by now, so the first match in the order of arrival is 3, ahead of
  // 5.
  EXPECT_EQ(dictionary.keyAtValue(one.get()), 3);
  EXPECT_EQ(dictionary.keyAtValue(&dictionary), std::nullopt);
  dictionary.removeKey(3);
  dictionary.removeKey(4);
  EXPECT_EQ(keys(dictionary), "7 5 ");
  EXPECT_EQ(dictionary.removeValue(one.get()), 0);
  EXPECT_EQ(dictionary.removeValue(one.get()), 109);
  EXPECT_EQ(keys(dictionary), "7 ");
  EXPECT_EQ(one->referenceCount(), 2u);
}

TEST(KlDictionary, ComparesObjectsAndTextsByContent) {
  Local<KlObjectKeyDictionary> objects;
  objects.addKey(new KlInteger(5), &objects);
  KlInteger five(5);
  EXPECT_EQ(objects.atKey(&five), &objects);
  EXPECT_EQ(objects.getAssociation(nullptr), nullptr);

  Local<KlStringKeyDictionary> texts;
  texts.addKey(u"Abc", &objects);
  EXPECT_EQ(texts.atKey(KlString("Abc")), &objects);
  EXPECT_EQ(texts.atKey(u"abc"), nullptr);
  EXPECT_EQ(texts.atKey(u"cAb"), nullptr);  // of the same hash
}

TEST(KlDictionary, RefusesForeignObjects) {
  Local<KlObjectKeyDictionary> plain;
  Local<KlObjectKeyOrdDictionary> ordered;
  EXPECT_EQ(errorOf([&] { plain.atKey(nullptr); }), 1050);
  EXPECT_EQ(errorOf([&] { plain.atKeyPut(nullptr, &plain); }), 1050);
  // The ordered kind treats a null key differently: atKey throws another code, and atKeyPut
  // returns without an error.
  EXPECT_EQ(errorOf([&] { ordered.atKey(nullptr); }), 1001);
  EXPECT_EQ(errorOf([&] { ordered.atKeyPut(nullptr, &plain); }), 0);

  Local<KlStringKeyDictionary> texts;
  const Ref<KlLongKeyAssociation> entry = make<KlLongKeyAssociation>(1, &texts);
  EXPECT_EQ(errorOf([&] { texts.remove(entry.get()); }), 1001);
  // errorOf gives just the code, so the message and class id are read from the caught error.
  // FAIL() returns from the test without throwing, hence the handler cannot swallow it.
  try {
    texts.add(entry.get());
    FAIL();
  } catch (const KlError& error) {
    EXPECT_STREQ(error.what(), "KlStringKeyDictionary::add: invalid Class");
    EXPECT_EQ(error.getClassId(), 1012);
  }
  EXPECT_TRUE(texts.isEmpty());
}

TEST(KlDictionary, AnswersItsKind) {
  const Local<KlObjectKeyDictionary> plain;
  const Local<KlObjectKeyOrdDictionary> ordered;
  for (const ClassId kind : {9, 10}) {
    EXPECT_TRUE(plain.isKindOf(kind));
    EXPECT_FALSE(ordered.isKindOf(kind));
  }
  EXPECT_TRUE(ordered.isKindOf(1005));
  EXPECT_FALSE(ordered.isKindOf(1004));
}

TEST(KlAssociation, ComparesKeys) {
  KlObject* const none = nullptr;
  const KlLongKeyAssociation lowest(INT_MIN, none), highest(INT_MAX, none);
  EXPECT_EQ(lowest.compare(&highest), -1);
  // Two addresses within one array have a defined order. The entry with the lower address answers
  // 1, the opposite sense to the numeric keys above, and the text keys below compare as 0 although
  // they differ.
  const char bytes[2]{};
  const KlPointerKeyAssociation first(bytes, none), second(bytes + 1, none);
  EXPECT_EQ(first.compare(&second), 1);
  const KlStringKeyAssociation a(u"a", none), b(u"b", none);
  EXPECT_EQ(a.compare(&b), 0);
  EXPECT_EQ(errorOf([&] { a.compare(&first); }), 1001);
  EXPECT_FALSE(a.isEqual(&first));
}

}  // namespace
}  // namespace foundation
