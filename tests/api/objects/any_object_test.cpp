/*
 * Checks the calls that work on objects of different types: common attributes, holds, lookups by
 * id, conversion to addresses and copying of attributes, and also how symbols are put together.
 * Cases in the tables give an attribute's number, a value and, if the call is to be refused, the
 * expected code. They run in order on one object, so what an earlier case sets is still there for
 * later ones and for the lines after the table.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "support/attribute_cases.h"
#include "vocabulary/calendar.h"
#include "vocabulary/chart.h"
#include "vocabulary/highlight.h"
#include "vocabulary/layer.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"
#include "vocabulary/symbol.h"
#include "vocabulary/system.h"

namespace support {
namespace {

struct AnyObjects : testing::Test {
  // An object that isn't found is no error: the call succeeds and gives 0. Starting from -1 tells
  // that apart from a call that wrote nothing. The key points to text or to an int32_t, depending
  // on how the project identifies such objects.
  Handle lookUp(ObjectType type, const void* key) {
    Handle found = -1;
    check(ycGetHandleFromSystem(client, project, int(type), const_cast<void*>(key), &found));
    return found;
  }

  Client client;
  Object<ProjectAttr> project = client.create<ProjectAttr>();
};

TEST_F(AnyObjects, HaveANameATypeAndAValueOfTheCallers) {
  const auto time = project.create<TimeAttr>(TimeKind::moment).as<ObjectAttr>();
  // The project hasn't been told how to identify its objects, so the id is refused. The user value
  // of -2 is read again below through the 64-bit call, which has to keep its sign.
  expectAttributes(
      time,
      {{/*name*/ 1117, u"noon"}, {/*userValue*/ 200, -2}, {/*id*/ 38, 5, Result::idsAreChosen}});
  expectReadings(
      time,
      {{/*type*/ 1326, 144}, {/*referenceCount*/ 240814139, 2}, {1, 0, Result::unknownAttribute}});
  int64_t pointer = 0;
  check(ycGetObjectPtrAttr(client, 0, time, 200, &pointer));
  EXPECT_EQ(pointer, -2);
  // Needs more than 32 bits. The 32-bit reading below gets the lower half, 7.
  check(ycSetObjectPtrAttr(client, 0, time, 200, 0x500000007));
  check(ycGetObjectPtrAttr(client, 0, time, 200, &pointer));
  EXPECT_EQ(pointer, 0x500000007);
  expectReadings(time.as<TimeAttr>(), {{/*userValue*/ 200, 7}});
  EXPECT_EQ(ycSetObjectPtrAttr(client, 0, time, 1117, 1), Result::unknownAttribute);
  EXPECT_EQ(ycSetObjectAttr(client, 0, 5, 200, 1), Result::invalidHandle);
}

TEST_F(AnyObjects, CanBeHeldAndLetGoAsOften) {
  const auto time = project.create<TimeAttr>(TimeKind::moment);
  time.as<ObjectAttr>().set(AnyObjectAttr::hold, 1);
  EXPECT_EQ(time.remove(), Result::stillInUse);
  // The first -1 takes back the hold made above; the second finds none left and is refused.
  expectAttributes(time.as<ObjectAttr>(),
                   {{/*hold*/ 240814140, -1}, {/*hold*/ 240814140, -1, Result::outOfRange}});
  EXPECT_EQ(time.remove(), Result::ok);

  const auto calendar = project.create<CalendarAttr>().as<ObjectAttr>();
  project.create<NodeAttr>(1).set(NodeAttr::calendar, calendar);
  EXPECT_EQ(calendar.trySet(AnyObjectAttr::hold, -1), Result::outOfRange);  // that is the node's
}

TEST_F(AnyObjects, AreFoundByTheirIDs) {
  project.set(ProjectAttr::nodeIDs, Identification::byName)
      .set(ProjectAttr::linkIDs, Identification::byNumber);
  const auto node = project.create<NodeAttr>(NodeKind::standard).set(ObjectAttr::id, u"dig");
  const auto link = project.create<LinkAttr>(LinkKind::inNet).set(ObjectAttr::id, 77);
  EXPECT_EQ(project.create<NodeAttr>(1).trySet(ObjectAttr::id, u"dig"), Result::idTaken);
  const int32_t number = 77;
  EXPECT_EQ(lookUp(ObjectType::node, u"dig"), node);
  EXPECT_EQ(lookUp(ObjectType::node, u"build"), 0);
  EXPECT_EQ(lookUp(ObjectType::link, &number), link);
  // The number is taken, but by an object of another type.
  EXPECT_EQ(lookUp(ObjectType::treeLink, &number), 0);

  int32_t owner = 0, type = 0;
  char16_t id[80];
  check(ycGetIDFromSystem(client, node, &owner, &type, id));
  EXPECT_EQ(std::tuple(owner, type, std::u16string(id)), std::tuple(project.handle, 101, u"dig"));
  check(ycGetIDFromSystem(client, link, &owner, &type, id));
  EXPECT_EQ(std::tuple(owner, type), std::tuple(project.handle, 104));
  // A numeric id is written into the text buffer as the bytes of an int32_t.
  EXPECT_EQ(std::memcmp(id, &number, sizeof number), 0);
  EXPECT_EQ(ycGetIDFromSystem(client, 5, nullptr, nullptr), Result::unknownHandle);
}

TEST_F(AnyObjects, TurnIntoAddressesAndBack) {
  Handle handle = project.create<TimeAttr>(TimeKind::moment), again = 0;
  void* address = nullptr;
  // With -1 for the project, the third argument chooses the operation: -3 writes the object's
  // address through the key, and 0 turns an address back into its handle. Once -2 has succeeded, a
  // second -2 is refused; the handle that -1 then gives for the address can be deleted.
  check(ycGetHandleFromSystem(client, -1, -3, &address, &handle));
  check(ycGetHandleFromSystem(client, -1, 0, address, &again));
  EXPECT_EQ(again, handle);
  check(ycGetHandleFromSystem(client, -1, -2, nullptr, &handle));
  EXPECT_EQ(ycGetHandleFromSystem(client, -1, -2, nullptr, &handle), Result::stillInUse);
  check(ycGetHandleFromSystem(client, -1, -1, address, &again));
  EXPECT_EQ(ycDeleteTime(client, again), Result::ok);
  EXPECT_EQ(ycGetHandleFromSystem(client, -1, 0, nullptr, &again), Result::noResultPointer);
}

TEST_F(AnyObjects, CopyAttributesWithinTheirKind) {
  const auto chart = project.create<ChartAttr>(ChartKind::bar);
  const auto source = chart.create<LayerAttr>(LayerKind::rectangle).set(LayerAttr::height, 123);
  const auto target = chart.create<LayerAttr>(LayerKind::rectangle);
  source.as<ObjectAttr>().set(AnyObjectAttr::name, u"planned");
  check(ycCopyObjectAttr(client, source, target));
  EXPECT_EQ(target.get(LayerAttr::height), 123);
  EXPECT_EQ(target.as<ObjectAttr>().get(AnyObjectAttr::name), u"planned");

  const auto node = project.create<NodeAttr>(1).in(chart).set(ChartNodeAttr::addLayer, source);
  // The copy from 0 below hands on this layer. It replaces the node's own one instead of joining
  // it, so target is both the first and the last.
  client.object<NodeAttr>(0).in(chart).set(ChartNodeAttr::addLayer, target);
  check(ycCopyObjectAttr(client, 0, node));
  EXPECT_EQ(node.get(ChartNodeAttr::firstLayer), target);
  EXPECT_EQ(node.get(ChartNodeAttr::nextLayer), 0);
  EXPECT_EQ(ycCopyObjectAttr(client, chart.create<PageLayoutAttr>(), client.create<PrinterAttr>()),
            Result::ok);
  EXPECT_EQ(ycCopyObjectAttr(client, source, node), Result::foreignObject);
  // A source of 0 works for nodes, as above, but not for layers.
  EXPECT_EQ(ycCopyObjectAttr(client, 0, target), Result::unknownHandle);
  EXPECT_EQ(ycCopyObjectAttr(client, chart, chart), Result::wrongClass);
}

TEST_F(AnyObjects, SymbolsAreBuiltInOrMadeOfPoints) {
  Object<SymbolAttr> builtIn;
  EXPECT_EQ(project.tryCreate(11, builtIn), Result::unknownSymbolKind);
  EXPECT_EQ(project.tryCreate(103039, builtIn), Result::unknownSymbolKind);
  check(project.tryCreate(5, builtIn));
  // A built-in symbol gives its kind as a negative number: 5 reads as -5.
  expectReadings(builtIn, {{/*number*/ 2, -5}, {/*referencePoint*/ 1022, 5050}, {/*hilite*/ 3, 0}});
  expectAttributes(builtIn, {{/*number*/ 2, 7, Result::unknownAttribute}});

  const auto own = project.create<SymbolAttr>();
  expectAttributes(own, {{/*number*/ 2, 7},
                         {/*referencePoint*/ 1022, 101},
                         {/*referencePoint*/ 1022, 0, Result::outOfRange},
                         {/*addPoint*/ 1019, -9999},
                         {/*addPoint*/ 1019, 0, Result::outOfRange},
                         {/*addComponent*/ 1021, builtIn},
                         {/*addComponent*/ 1021, own, Result::outOfRange}});
  expectReadings(own, {{/*firstComponent*/ 1023, builtIn}, {/*nextComponent*/ 1024, 0}});
  EXPECT_EQ(builtIn.trySet(SymbolAttr::addComponent, own), Result::outOfRange);
  EXPECT_EQ(builtIn.remove(), Result::stillInUse);
  // The point added in the table and these 99 closings make 100 entries; after them both a point
  // and a closing are refused.
  for (int i = 1; i < 100; ++i) own.set(SymbolAttr::closeFigure);
  expectAttributes(own, {{/*addPoint*/ 1019, 5050, Result::symbolFull},
                         {/*closeFigure*/ 1020, 0, Result::symbolFull}});
}

}  // namespace
}  // namespace support
