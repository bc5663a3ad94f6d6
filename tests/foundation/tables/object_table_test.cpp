#include "foundation/tables/object_table.h"

#include <gtest/gtest.h>

#include <random>

#include "foundation/collections/numbers.h"
#include "foundation/error_code.h"
#include "foundation/round_trip.h"
#include "foundation/tables/api_object.h"
#include "foundation/tables/handle_table.h"

namespace foundation {
namespace {

ObjectID number(int value) { return {value, {}}; }
ObjectID name(const char* text) { return {0, text}; }

std::string shown(KlObjectTable& table) {
  std::string text;
  for (KlObject* object = table.getFirstObject(); object; object = table.getNextObject()) {
    ObjectID id;
    table.getID(object, id);
    text += id.name.isEmpty() ? std::to_string(id.number) : id.name.toUtf8();
    text += ':' + shown(object) + ' ';
  }
  return text;
}

TEST(KlLibObjTable, NeverGivesANumberTwice) {
  Local<KlLibObjTable> table(true), other(true);
  ObjectID id;
  for (int i = 1; i <= 3; ++i) {
    table.addObject(new KlInteger(10 * i), id);
    EXPECT_EQ(id.number, i);
  }
  other.addObjectWithID(new KlInteger(40), number(4));
  table.merge(other, false);
  table.addObject(new KlInteger(50), id);
  EXPECT_EQ(shown(table), "1:10 2:20 3:30 4:40 5:50 ");

  const Ref<KlLibObjTable> loaded = roundTrip<KlLibObjTable>(&table, ArchiveForm::text);
  loaded->addObject(new KlInteger(60), id);
  EXPECT_EQ(shown(*loaded), "1:10 2:20 3:30 4:40 5:50 6:60 ");

  // The next number of this file is taken.
  const Ref<KlLibObjTable> old = loadText<KlLibObjTable>(
      "#60.1,[2]#1011.2,[3]1,#4.3,[3]1,#1008.4,[3]1,#12.5,[3]10,", "08.09.2015");
  old->addObject(new KlInteger(20), id);
  EXPECT_EQ(shown(old->getObject(number(1))) + shown(old->getObject(number(2))), "1020");
}

TEST(KlObjectTable, ChangesByID) {
  for (const bool ordered : {false, true}) {
    for (const int type : {KlTableManager::userNumber, KlTableManager::userName}) {
      const Ref<KlObjectTable> table = KlTableManager::createTable(type, ordered);
      const bool byName = type == KlTableManager::userName;
      const auto id = [&](const char* text) { return byName ? name(text) : number(*text - 'a'); };
      table->addObjectWithID(new KlInteger(1), id("b"));
      table->addObjectWithID(new KlInteger(2), id("c"));
      table->addObjectWithID(make<KlInteger>(3).get(), id("b"));
      EXPECT_EQ(shown(table->getObject(id("b"))), "1");
      EXPECT_EQ(table->getObject(id("a")), nullptr);

      EXPECT_EQ(table->changeObjectAtID(new KlInteger(4), id("b")), 0);
      EXPECT_EQ(table->changeObjectAtID(nullptr, id("a")), -1);
      EXPECT_EQ(shown(table->getObject(id("b"))), "4");

      const Ref<KlObjectTable> other = KlTableManager::createTable(type);
      other->addWithKeyOf(*table, table->getObject(id("c")), new KlInteger(5));
      other->addObjectWithID(new KlInteger(6), id("d"));
      table->merge(*other, false);
      EXPECT_EQ(shown(table->getObject(id("c"))), "2");
      table->merge(*other, true);
      EXPECT_EQ(shown(table->getObject(id("c"))), "5");
      EXPECT_EQ(table->getNumObjects(), 3);

      table->delObjectAtID(id("d"));
      table->delObjectAtID(id("d"));
      EXPECT_EQ(table->removeObject(table->getObject(id("b"))), 0);
      const KlInteger equal(5), foreign(9);
      EXPECT_EQ(table->removeObject(&foreign), 109);
      EXPECT_EQ(table->removeObject(&equal), 0);
      EXPECT_EQ(table->getNumObjects(), 0);
    }
  }
}

TEST(KlObjectTable, TellsTheIDOfAnObject) {
  const KlInteger absent(9);
  const struct {
    Ref<KlObjectTable> table;
    int result;
    int left;  // of an ID that was 7
  } cases[] = {{make<KlUserNumTable>(), 0, 0},
               {make<KlUserNumTable>(true), -1, 7},
               {make<KlUserStrTable>(), 0, 0}};
  for (const auto& c : cases) {
    ObjectID id = number(7);
    EXPECT_EQ(c.table->getID(&absent, id), c.result);
    EXPECT_EQ(id.number, c.left);
  }
  Local<KlUserNumTable> table;
  const Ref<KlInteger> first = make<KlInteger>(1), second = make<KlInteger>(1);
  table.addObjectWithID(first.get(), number(5));
  table.addObjectWithID(second.get(), number(6));
  ObjectID id;
  table.getID(second.get(), id);
  EXPECT_EQ(id.number, 6);
}

TEST(KlObjectTable, ComesBackFromArchives) {
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    for (const bool ordered : {false, true}) {
      const auto check = [&]<class Table>(Ref<Table> table) {
        for (const int value : {3, 1, 2}) {
          table->addObjectWithID(new KlInteger(value), {value, KlString(std::to_string(value))});
        }
        const Ref<Table> loaded = roundTrip(table.get(), form);
        EXPECT_EQ(shown(*loaded), shown(*table));
        EXPECT_EQ(loaded->removeObject(loaded->getFirstObject()), 0);
        EXPECT_EQ(loaded->getNumObjects(), 2);
      };
      check(make<KlNumObjTable>(ordered));
      check(make<KlLibObjTable>(ordered));
      check(make<KlUserNumTable>(ordered));
      check(make<KlUserStrTable>(ordered));
    }
  }
}

TEST(KlObjectTable, ReadsOldAndDamagedFiles) {
  const std::string_view byNumbers =
      "#72.1,[2]#1011.2,[3]#4.3,[3]2,#1008.4,[3]#1008.5,[3]7,#12.6,[3]8,#12.7,[3]70,80,";
  const Ref<KlUserNumTable> old = loadText<KlUserNumTable>(byNumbers, "16.01.1995");
  ObjectID id;
  const KlInteger absent(9);
  EXPECT_EQ(old->getID(&absent, id), -1);  // as an ordered table answers
  old->addObjectWithID(new KlInteger(1), number(1));
  EXPECT_EQ(old->getNumObjects(), 3);
  EXPECT_EQ(shown(old->getObject(number(8))), "80");
  EXPECT_EQ(loadText<KlUserNumTable>(byNumbers, "17.01.1995")->getID(&absent, id), 0);

  EXPECT_EQ(errorOf([] { loadText("#72.1,[2]~"); }), 1053);
  EXPECT_EQ(errorOf([] { loadText("#73.1,[2]#1011.2,[3]#4.3,[3]0,"); }), 1053);
  EXPECT_EQ(errorOf([] { loadText("#72.1,[2]#9.2,[3]#4.3,[3]0,"); }), 1053);
}

// Against a plain list, with thousands of gaps that open and close.
TEST(KlObjectTable, KeepsItsOrderWhileObjectsComeAndGo) {
  for (const int type : {KlTableManager::userNumber, KlTableManager::userName}) {
    const Ref<KlObjectTable> table = KlTableManager::createTable(type, true);
    std::vector<std::pair<int, KlObject*>> expected;
    const auto id = [](int value) {
      return ObjectID{value, KlString(std::to_string(value).c_str())};
    };
    std::mt19937 random(7);
    for (int step = 0; step < 6000; ++step) {
      if (expected.empty() || random() % 5 < (step < 3000 ? 3 : 2)) {
        KlObject* const object = new KlInteger(step);
        table->addObjectWithID(object, id(step));
        expected.emplace_back(step, object);
        continue;
      }
      const auto leaving = expected.begin() + static_cast<int>(random() % expected.size());
      ObjectID found;
      EXPECT_EQ(table->getID(leaving->second, found), 0);
      EXPECT_EQ(table->getObject(found), leaving->second);
      EXPECT_EQ(table->removeObject(leaving->second), 0);
      EXPECT_EQ(table->getObject(id(leaving->first)), nullptr);
      expected.erase(leaving);
    }
    ASSERT_EQ(table->getNumObjects(), static_cast<int>(expected.size()));

    // A walk goes on when the object at which it stands leaves the table.
    std::size_t place = 0;
    for (KlObject* next = table->getFirstObject(); next; next = table->getNextObject()) {
      ASSERT_LT(place, expected.size());
      EXPECT_EQ(next, expected[place++].second);
      table->removeObject(next);
    }
    EXPECT_EQ(place, expected.size());
    EXPECT_EQ(table->getNumObjects(), 0);
  }
}

TEST(KlTableManager, FindsFreeIDsByItself) {
  for (const int type : {KlTableManager::userNumber, KlTableManager::userName}) {
    Local<Owner> owner(type);
    owner.table->addObjectWithID(new ApiObject(7), {0x40000001, "40000001"});
    for (int i = 1; i <= 3; ++i) owner.newObject(i);
    EXPECT_EQ(owner.table->getNumObjects(), 4);
    EXPECT_EQ(shown(owner.table->getObject({0x40000003, "40000003"})), "3");
    const std::string all = shown(*owner.table);
    EXPECT_NE(all.find(type == KlTableManager::userName ? "40000003:3 " : "1073741827:3 "),
              all.npos);
  }
}

TEST(KlTableManager, GivesObjectsTheIDsThatUsersChoose) {
  Local<Owner> owner(KlTableManager::userNumber), names(KlTableManager::userName), library;
  ApiObject* const first = owner.newObject(1);
  ApiObject* const second = owner.newObject(2);
  first->setTableManager(&owner);
  EXPECT_EQ(first->setID(5, ""), 0);
  EXPECT_EQ(first->setID(5, ""), 0);
  EXPECT_EQ(owner.setObjectID(second, 5, ""), 21);
  EXPECT_EQ(owner.findObject(9100, number(5)), first);
  EXPECT_EQ(first->referenceCount(), 2u);
  EXPECT_EQ(names.setObjectID(names.newObject(3), 0, "three"), 0);
  EXPECT_EQ(shown(names.findObject(9100, name("three"))), "3");
  EXPECT_EQ(library.setObjectID(library.newObject(4), 5, ""), 25);
  EXPECT_EQ(second->setID(7, ""), 25);  // knows no owner
}

TEST(KlTableManager, DeletesOnlyWhatNobodyElseHolds) {
  Local<Owner> owner;
  const Ref<ApiObject> held = owner.newObject(1);
  ApiObject* const free = owner.newObject(2);
  EXPECT_EQ(errorOf([&] { owner.deleteObject(held.get()); }), 13);
  EXPECT_EQ(owner.at(1), held.get());
  EXPECT_EQ(errorOf([&] { owner.deleteObject(free); }), 0);
  EXPECT_EQ(owner.at(2), nullptr);
  EXPECT_EQ(errorOf([&] { owner.deleteObject(make<ApiObject>(3).get()); }), 12);
  EXPECT_EQ(errorOf([&] { owner.deleteObjectByID(9100, number(2)); }), 12);
  EXPECT_EQ(errorOf([&] { owner.deleteObjectByID(9100, number(1)); }), 13);
}

TEST(KlTableManager, DeletedTablesGiveTheirHandlesBack) {
  Local<KlHandleTable> handles;
  Local<Owner> owner;
  const Ref<ApiObject> held = owner.newObject(1);
  owner.newObject(2);
  owner.registerTableObjects(*owner.table);
  owner.registerTableObjects(*owner.table);
  EXPECT_EQ(held->getTableManager(), &owner);
  EXPECT_NE(handles.findObject(10001), nullptr);
  EXPECT_EQ(handles.findObject(10002), nullptr);
  KlTableManager::deleteTable(owner.table);
  EXPECT_EQ(handles.findObject(10000), nullptr);
  EXPECT_EQ(handles.findObject(10001), nullptr);
  EXPECT_EQ(owner.table.get(), nullptr);
}

TEST(KlTableManager, LoadsTables) {
  Local<KlHandleTable> handles;
  ClassFactory classes;
  registerFoundationClasses(classes);
  classes.add<ApiObject>();
  const ScratchFolder folder;
  const KlString file((folder / "archive").c_str());
  const auto archiver = makeArchiver(ArchiveForm::text, defaultSystem(), classes);
  {
    Local<Owner> owner;
    owner.newObject(1)->setUserNumber(-5);
    owner.newObject(2)->setName("two");
    archiver->openStore(file);
    archiver->startStore(owner.table.get());
    archiver->startStore(owner.table->getFirstObject());
    archiver->finishStore();
  }
  Local<Owner> owner;
  owner.newObject(7);
  archiver->openLoad(file);
  EXPECT_EQ(owner.loadTable(*archiver, owner.table, true), 0);
  EXPECT_EQ(owner.loadTable(*archiver, owner.table, true), vocabulary::Result::nothingLoaded);
  archiver->finishLoad();
  EXPECT_EQ(shown(*owner.table), "1:1 2:2 ");
  EXPECT_EQ(static_cast<ApiObject*>(owner.at(1))->getUserNumber(), -5);
  EXPECT_EQ(static_cast<ApiObject*>(owner.at(2))->getName(), KlString("two"));
  EXPECT_EQ(static_cast<ApiObject*>(owner.at(2))->getTableManager(), &owner);
  EXPECT_NE(static_cast<ApiObject*>(owner.at(2))->getHandle(), 0);

  archiver->openLoad(file);
  Ref<KlObjectTable> fresh;
  EXPECT_EQ(owner.loadTable(*archiver, fresh, false), 0);
  EXPECT_EQ(fresh->getNumObjects(), 2);
}

TEST(KlRObj, ReadsWhatOldFilesHave) {
  using namespace std::string_literals;
  const struct {
    const char* date;
    std::string data;
    std::int64_t number;
    const char* name;
  } cases[] = {{"01.07.1993", "", 0, ""},
               {"02.07.1993", "-4,", -4, ""},
               {"26.02.1997", "-4,", -4, ""},
               {"27.02.1997", "-4,#3.2,[3]-4,1,a\0,"s, -4, "a"}};
  ClassFactory classes;
  registerFoundationClasses(classes);
  classes.add<ApiObject>();
  for (const auto& c : cases) {
    const Ref<ApiObject> object = loadText<ApiObject>("#9100.1,[2]5," + c.data, c.date, classes);
    EXPECT_EQ(object->getUserNumber(), c.number) << c.date;
    EXPECT_EQ(object->getName(), KlString(c.name)) << c.date;
  }
}

TEST(ObjectTable, FindsNamesAfterLoading) {
  for (const bool ordered : {false, true}) {
    const Ref<KlUserStrTable> table = make<KlUserStrTable>(ordered);
    for (int id = 0; id < 200; ++id) {
      table->addObjectWithID(make<KlInteger>(id).get(), name(std::to_string(id).c_str()));
    }
    const Ref<KlObject> loaded = roundTrip(table.get(), ArchiveForm::binary);
    for (int id = 0; id < 200; ++id) {
      const KlObject* const found =
          static_cast<KlObjectTable&>(*loaded).getObject(name(std::to_string(id).c_str()));
      ASSERT_TRUE(found);
      EXPECT_EQ(static_cast<const KlInteger*>(found)->value(), id);
    }
  }
}

}  // namespace
}  // namespace foundation
