/*
 * Stores sample objects of the foundation classes and loads them again, in text and binary form.
 * Small builders fill collections, dictionaries, tables, graphs and axes, and samples() makes a
 * new set of them for each test. One test compares the data after a round trip, one cuts it short,
 * and one compares the class numbers in it with those the factory knows. A class added to the
 * factory therefore needs a sample here too.
 */
#include <gtest/gtest.h>

#include <set>

#include "foundation/axis/numeric_axis.h"
#include "foundation/axis/time_axis.h"
#include "foundation/collections/linked_list.h"
#include "foundation/collections/matrix.h"
#include "foundation/collections/pairs.h"
#include "foundation/collections/sorted.h"
#include "foundation/collections/values.h"
#include "foundation/core/boxes.h"
#include "foundation/error_code.h"
#include "foundation/logic/net.h"
#include "foundation/logic/tree.h"
#include "foundation/round_trip.h"
#include "foundation/tables/handle_table.h"
#include "foundation/tables/object_table.h"
#include "foundation/time/date.h"
#include "foundation/time/date_format.h"
#include "foundation/time/time.h"

namespace foundation {
namespace {

template <class Collection, class... Members>
Ref<Collection> with(Members... members) {
  // The fold below adds from left to right, so the arguments give the order of insertion. It takes
  // objects, numbers and addresses alike.
  const Ref<Collection> collection = make<Collection>();
  (collection->add(members), ...);
  return collection;
}

template <class Dictionary, class Key>
Ref<Dictionary> withKeys(Key first, Key second) {
  const Ref<Dictionary> dictionary = make<Dictionary>();
  // The two values differ in class. The text has a comma, which ends plain fields in the text
  // form, and characters outside ASCII; a KlString is stored with its length, so the comma must
  // not end it.
  dictionary->addKey(first, new KlInteger(1));
  dictionary->addKey(second, new KlString(u"ä,€"));
  return dictionary;
}

template <class Table>
Ref<Table> withIDs(bool ordered, const ObjectID& first, const ObjectID& second) {
  const Ref<Table> table = make<Table>(ordered);
  table->addObjectWithID(new KlInteger(1), first);
  table->addObjectWithID(new KlInteger(2), second);
  return table;
}

template <class Structure>
Ref<Structure> withNodes() {
  // Node 0 is linked to nodes 1, 2 and 3. The links carry 10, nothing and 30, so a link without an
  // object is stored as well.
  const Ref<Structure> structure = make<Structure>();
  KlObject* const root = new KlInteger(0);
  structure->addNode(root);
  for (int i = 1; i <= 3; ++i) {
    KlObject* const node = new KlInteger(i);
    structure->addNode(node);
    structure->addLink(root, node, i == 2 ? nullptr : new KlInteger(10 * i));
  }
  return structure;
}

Ref<KlTimeAxis> timeAxis() {
  const Ref<KlTimeAxis> axis = make<KlTimeAxis>(defaultSystem());
  axis->setStartTime(3'000'000'000);
  axis->setEndTime(3'600'000'000);
  axis->setName(u"axis");
  const Ref<KlTimeSection> days = make<KlTimeSection>(defaultSystem());
  const Ref<KlTimeSection> weeks = make<KlTimeSection>(defaultSystem());
  // The second section begins halfway between the axis' start at 3.0e9 and its end at 3.6e9. Its
  // start is set before it is added, the other values afterwards.
  weeks->setStartTime(3'300'000'000);
  axis->addSection(days.get());
  axis->addSection(weeks.get());
  days->setBasicUnitWidth(2.5);
  weeks->setPeriodLength(86'400);
  weeks->setPeriodsPerRange(7);
  return axis;
}

Ref<KlNumericAxis> numericAxis() {
  const Ref<KlNumericAxis> axis = make<KlNumericAxis>(defaultSystem());
  axis->setStartValue(-5);
  axis->setEndValue(500);
  axis->setCommaFactor(10);
  const Ref<KlNumericSection> section = make<KlNumericSection>(defaultSystem());
  axis->addSection(section.get());
  section->setBasicUnit(20);
  return axis;
}

// Objects of all classes that archives may hold, none of them as it was made.
std::vector<Ref<KlObject>> samples() {
  const auto one = [] { return new KlInteger(1); };
  const auto two = [] { return new KlInteger(2); };
  // Numbers dressed as pointers. There is no memory behind them, so they may be stored and
  // compared but never followed.
  const auto address = [](std::intptr_t number) { return reinterpret_cast<void*>(number); };
  // Only the second of the two places is filled.
  const Ref<KlArrayOfPointer> addresses = make<KlArrayOfPointer>(2);
  addresses->atPut(1, address(77));
  // one() and two() make a new object at each call, so no two samples share a member. Edge cases
  // are among them: an empty key, a pair with a null, a value added twice, and tables made with
  // both settings of `ordered`.
  return {
      with<KlOrdCltn>(two(), one(), two()),
      with<KlSortedCltn>(two(), one()),
      with<KlSet>(two(), one()),
      with<KlOrdSet>(two(), one()),
      with<KlDoubleLinkedList>(two(), one()),
      make<KlDoubleLinkedObject>(),
      with<KlOrdCltnOfLong>(-7, 3),
      with<KlSetOfLong>(-7, 3),
      with<KlOrdCltnOfPointer>(address(7), address(3)),
      with<KlSetOfPointer>(address(7), address(3)),
      addresses,
      withKeys<KlLongKeyDictionary>(9, -5),
      withKeys<KlLongKeyOrdDictionary>(9, -5),
      withKeys<KlStringKeyDictionary>(u"a", u"b"),
      withKeys<KlStringKeyOrdDictionary>(u"b", u""),
      withKeys<KlObjectKeyDictionary>(two(), one()),
      withKeys<KlObjectKeyOrdDictionary>(two(), one()),
      withKeys<KlPointerKeyDictionary>(address(9), address(5)),
      make<KlPairOfLong>(-1, 2),
      make<KlPairOfObject>(nullptr, one()),
      make<KlMatrix>(101, 1210, 605, 2),
      make<KlDate>(defaultSystem(), 2'456'293),
      make<KlTime>(defaultSystem(), 3'596'879'109),
      make<KlDateFormat>(defaultSystem(), u"DD.MM.YY/e", false),
      withIDs<KlNumObjTable>(false, {5, {}}, {7, {}}),
      withIDs<KlLibObjTable>(true, {5, {}}, {7, {}}),
      withIDs<KlUserNumTable>(true, {5, {}}, {7, {}}),
      withIDs<KlUserStrTable>(false, {0, "a"}, {0, "b"}),
      withNodes<KlTree>(),
      withNodes<KlNet>(),
      timeAxis(),
      numericAxis(),
  };
}

// What is loaded has the fields of what was stored when it is stored the same way again.
TEST(FoundationClasses, ComeBackFromBothForms) {
  for (const Ref<KlObject>& sample : samples()) {
    // The text form serves as the yardstick for both forms, so a field that the binary form loses
    // also shows up here.
    const std::string expected = objectData(sample.get(), ArchiveForm::text);
    for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
      const Ref<KlObject> loaded = roundTrip(sample.get(), form);
      EXPECT_EQ(objectData(loaded.get(), ArchiveForm::text), expected);
      // Only some classes know a system. The samples were made with the default one, and the
      // loaded objects must refer to it again.
      if (const auto* named = dynamic_cast<const KlRObj*>(loaded.get())) {
        EXPECT_EQ(named->getSystem(), defaultSystem()) << sample->isA();
      }
    }
  }
}

TEST(FoundationClasses, RefuseDataThatEndsEarly) {
  constexpr int step = 13;  // each byte would take long
  for (const Ref<KlObject>& sample : samples()) {
    for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
      const std::string data = objectData(sample.get(), form);
      // Data of 40 bytes is cut to 0, 13, 26 and 39. The full size is never reached, so each cut
      // must end in an error, whichever number it has.
      for (std::size_t size = 0; size < data.size(); size += step) {
        EXPECT_NE(errorOf([&] { loadData(data.substr(0, size), form); }), 0)
            << "class " << sample->isA() << " at " << size;
      }
    }
  }
}

TEST(FoundationClasses, AreAllAmongTheSamples) {
  std::set<int> known, seen;
  for (int id = 0; id < 3000; ++id) {
    // The factory refuses a number it does not know with an error, so trying all of them up to
    // 2999 lists its classes. One with a higher number would need a higher limit.
    const auto make = [&] { foundationClasses().getNewObject(static_cast<ClassId>(id), nullptr); };
    if (errorOf(make) == 0) known.insert(id);
  }
  for (const Ref<KlObject>& sample : samples()) {
    const std::string data = objectData(sample.get(), ArchiveForm::text);
    // Each stored object starts with '#' and its class number, and stoi stops at the point behind
    // it: "#6.1,[2]1,#12.2" gives 6 and 12. Members are thus found as well as the samples
    // themselves. No sample may have a '#' in its texts, as that would be taken for an object.
    for (std::size_t at = data.find('#'); at != data.npos; at = data.find('#', at + 1)) {
      seen.insert(std::stoi(data.substr(at + 1)));
    }
  }
  seen.insert(KlPointer::classId);  // is never stored
  // Ids of old files, and the classes that stand for them now.
  const std::pair<int, int> aliases[] = {{8, 1007}, {1005, 1013}, {2201, 2216}};
  // An object made for an old number reports the new one, so the old number never appears in
  // stored data and has to be added by hand.
  for (const auto& [id, now] : aliases) {
    EXPECT_EQ(foundationClasses().getNewObject(static_cast<ClassId>(id), nullptr)->isA(), now);
    seen.insert(id);
  }
  // Fails both for a class without a sample and for a stored class that the factory cannot make.
  EXPECT_EQ(seen, known);
}

// It holds addresses of this process.
TEST(KlHandleTable, IsNeverStored) {
  Local<KlHandleTable> table;
  // The same error as for an object of a class that has no stored form.
  EXPECT_EQ(errorOf([&] { objectData(&table, ArchiveForm::text); }), 1004);
}

}  // namespace
}  // namespace foundation
