/*
 * Tests the collections and dictionaries that hold objects, numbers and texts for a client.
 * Collections are filled, emptied and walked through the yc calls, and two tests reach into the
 * engine to see what becomes of members that die or lose their project. Dictionaries are checked
 * for their handling of repeated keys, their order and their lookup in both directions.
 */
#include <gtest/gtest.h>

#include "calendar/times.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/dispatcher.h"
#include "foundation/core/error.h"
#include "support/attribute_cases.h"
#include "vocabulary/calendar.h"
#include "vocabulary/chart.h"
#include "vocabulary/client.h"
#include "vocabulary/data.h"
#include "vocabulary/project.h"

namespace support {
namespace {

struct Collections : testing::Test {
  // Returns how many members this call added, not the size of the collection; adding a known
  // member to a set gives 0.
  int add(Handle to, Handle objects) {
    int32_t count = -1;
    check(ycAddToCltn(client, to, objects, &count));
    return count;
  }
  int remove(Handle from, Handle objects) {
    int32_t count = -1;
    check(ycRemoveFromCltn(client, from, objects, &count));
    return count;
  }
  Handle step(Handle through, Walk walk) {
    Handle element = -1;
    check(ycGetCltnElement(client, through, static_cast<int>(walk), nullptr, &element));
    return element;
  }

  // Must stay the first member: the initialisers below run in order of declaration and create
  // their objects through it.
  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
  Object<CollectionAttr> set = client.create<CollectionAttr>(CollectionKind::set);
  Object<CollectionAttr> list = project.create<CollectionAttr>(CollectionKind::ordered);
  Object<TimeAttr> a = project.create<TimeAttr>(TimeKind::moment);
  Object<TimeAttr> b = project.create<TimeAttr>(TimeKind::moment);
  Object<CalendarAttr> c = project.create<CalendarAttr>();
};

TEST_F(Collections, CountWhatComesAndGoes) {
  EXPECT_EQ(add(set, a), 1);
  EXPECT_EQ(add(set, a), 0);
  EXPECT_EQ(add(list, a) + add(list, b) + add(list, a), 3);
  // Adding a collection adds its members. The list holds a, b, a, and the set already has a, so
  // only b counts.
  EXPECT_EQ(add(set, list), 1);
  // Adding the list to itself doubles it from 3 to 6 entries. Four of them are a, which the next
  // remove takes out together, leaving b twice.
  EXPECT_EQ(add(list, list), 3);
  EXPECT_EQ(remove(list, a), 4);
  EXPECT_EQ(remove(list, a), 0);
  expectReadings(list, {{1, 2}, {2, 2}, {3, 0, Result::unknownAttribute}});
  EXPECT_EQ(remove(set, set), 2);
  EXPECT_EQ(set.trySet(1, project), Result::wrongCollectionKind);
  EXPECT_EQ(client.tryCreate(3, set), Result::wrongCollectionKind);
}

TEST_F(Collections, KeepAChartBeyondItsProject) {
  const auto chart = project.create<ChartAttr>(ChartKind::net);
  // The set was made by the client and not by the project, so it is still there after the project
  // is removed.
  add(set, chart);
  const foundation::Ref<engine::YcChart> held = &client.engineObject<engine::YcChart>(chart);
  ASSERT_EQ(project.remove(), Result::ok);
  EXPECT_EQ(held->getProject(), nullptr);
  client.set(ClientAttr::netOrientation, 3);  // reaches all charts
}

TEST_F(Collections, AreWalkedBothWaysWhileMembersGo) {
  for (const Handle member : {a.handle, b.handle, c.handle}) add(list, member);
  EXPECT_EQ(step(list, Walk::first), a);
  // Removing the current member must not lose the place: next still leads to b.
  remove(list, a);
  EXPECT_EQ(step(list, Walk::next), b);
  EXPECT_EQ(step(list, Walk::next), c);
  EXPECT_EQ(step(list, Walk::next), 0);
  add(list, a);
  EXPECT_EQ(step(list, Walk::last), a);
  remove(list, a);
  EXPECT_EQ(step(list, Walk::previous), c);

  int32_t type = 0, element = 0;
  // Mode 1049 steps back from c to b, as the type shows, since c is a calendar. Before b there is
  // nothing, so the next step gives 0.
  check(ycGetCltnElement(client, list, 1049, &type, &element));
  EXPECT_EQ(ObjectType{type}, ObjectType::time);
  EXPECT_EQ(step(list, Walk::previous), 0);
  EXPECT_EQ(ycGetCltnElement(client, set, 4, &type, &element), Result::wrongCollectionKind);
  EXPECT_EQ(ycGetCltnElement(client, list, 2, &type, &element), Result::unknownMode);
  // Deleting an object leaves its entry in the list: stepping onto it reports unknownHandle, and
  // it can still be taken out.
  check(b.remove());
  EXPECT_EQ(ycGetCltnElement(client, list, 3, &type, &element), Result::unknownHandle);
  EXPECT_EQ(remove(list, b), 1);
}

TEST_F(Collections, AreDispatchedPastDeadAndOtherMembers) {
  const auto last = project.create<TimeAttr>(TimeKind::moment);
  for (const Handle member : {a.handle, c.handle, b.handle, last.handle}) add(list, member);
  using Times = engine::YcDispatcher<calendar::GsTime>;
  std::vector<Handle> seen;
  for (const calendar::GsTime& time : Times(client.system(), list.handle)) {
    seen.push_back(engine::handleOf(&time));
    // The first pass deletes b and clears the list, yet the loop goes on to last. It skips b as
    // dead and c as no time.
    b.remove();
    check(ycClearCltn(client, list));
  }
  EXPECT_EQ(seen, (std::vector<Handle>{a, last}));
  // A dead handle gives an empty range, while a living object of another type throws.
  EXPECT_TRUE(Times(client.system(), b.handle).begin() == std::default_sentinel);
  EXPECT_THROW(Times(client.system(), c.handle), foundation::KlError);
}

TEST(Dictionaries, KeepTheFirstValueOfAKeyAndTheOrderOfComing) {
  const Client client;
  const auto byText = client.create<DictionaryAttr>(DictionaryKind::byTextInOrder);
  // The second z is accepted without error but keeps the value 7. With gone removed, two entries
  // remain, z before long.
  for (const auto& [key, value] : {std::pair(u"z", 7), {u"gone", 1}, {u"z", 8}, {u"long", 7}}) {
    check(ycAddToDict(client, byText, 0, key, value));
  }
  check(ycRemoveFromDict(client, byText, 0, u"gone"));
  EXPECT_EQ(ycAddToDict(client, byText, 5, u"", 1), Result::emptyKey);
  expectReadings(byText, {{/*size*/ 1, 2}, {/*kind*/ 1088, 1202}});

  // Five characters are just enough for long and its terminator.
  char16_t key[5];
  int32_t value = 7;
  check(ycGetDictElement(client, byText, 1053, nullptr, 5, key, &value));
  EXPECT_EQ(std::u16string(key), u"z");
  check(ycGetDictElement(client, byText, 1054, nullptr, 5, key, &value));
  EXPECT_EQ(std::u16string(key), u"long");
  check(ycGetDictElement(client, byText, 1, nullptr, 5, key, &value));
  // Past the last entry the call still succeeds and sets the value to 0.
  EXPECT_EQ(value, 0);
  EXPECT_EQ(ycGetDictElement(client, byText, 3, nullptr, 1, key, &value), Result::bufferTooSmall);
  EXPECT_EQ(ycGetDictElement(client, byText, 2, nullptr, 5, key, &value), Result::unknownMode);
  EXPECT_EQ(ycGetValueFromDict(client, byText, 0, u"gone", &value), Result::unknownKey);
}

TEST(Dictionaries, WithNumberKeysIgnoreTexts) {
  const Client client;
  auto byNumber = client.create<DictionaryAttr>(DictionaryKind::byNumber);
  int32_t found = 0;
  check(ycAddToDict(client, byNumber, -4, u"one", 9));
  check(ycGetValueFromDict(client, byNumber, -4, u"other", &found));
  EXPECT_EQ(found, 9);
  // Looks up the key by its value; number keys need no text buffer, so none is passed.
  check(ycGetKeyFromDict(client, byNumber, 9, &found, 0, nullptr));
  EXPECT_EQ(found, -4);
  EXPECT_EQ(ycGetKeyFromDict(client, byNumber, 8, &found, 0, nullptr), Result::unknownKey);
  EXPECT_EQ(client.tryCreate(3, byNumber), Result::unknownDictionaryKind);
}

}  // namespace
}  // namespace support
