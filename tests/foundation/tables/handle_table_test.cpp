#include "foundation/tables/handle_table.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>

#include "foundation/error_code.h"
#include "foundation/tables/api_object.h"

namespace foundation {
namespace {

TEST(KlHandleTable, ReusesTheLastHandleFirst) {
  Local<ApiObject> survivor;
  for (int round = 0; round < 2; ++round) {  // the second table starts anew
    EXPECT_EQ(survivor.getHandle(), 0);
    Local<KlHandleTable> table;
    const Local<KlHandleTable> other;  // of another library
    Local<ApiObject> a, b, c;
    EXPECT_EQ(table.newHandle(&a), 10000);
    EXPECT_EQ(table.newHandleForObj(&b), 10001);
    EXPECT_EQ(table.newHandle(&a), 10000);
    EXPECT_EQ(table.newHandle(nullptr), 0);
    EXPECT_TRUE(table.freeHandle(10001));
    EXPECT_FALSE(table.freeHandle(10001));
    EXPECT_TRUE(table.freeHandleOfObj(&a));
    EXPECT_EQ(table.newHandle(&c), 10000);
    EXPECT_EQ(table.newHandle(&a), 10001);
    EXPECT_EQ(table.newHandle(&b), 10002);
    EXPECT_EQ(table.newHandle(&survivor), 10003);
    for (const int handle : {0, 9999, 10004, INT_MAX, INT_MIN}) {
      EXPECT_FALSE(table.freeHandle(handle)) << handle;
      EXPECT_EQ(table.getRefObjFromHandle(handle), nullptr) << handle;
    }
  }
}

TEST(KlHandleTable, FindsObjectsOfTheWantedType) {
  Local<KlHandleTable> table;
  Local<ApiObject> object;
  const std::int32_t handle = table.newHandle(&object);
  const struct {
    std::int32_t handle;
    ClassId type;
    bool found;
  } cases[] = {{handle, 0, true},    {handle, 9100, true},  {handle, 1, true},
               {handle, 9101, true}, {handle, 9102, false}, {handle + 1, 0, false},
               {0, 0, false}};
  for (int round = 0; round < 2; ++round) {
    for (const auto& c : cases) {
      EXPECT_EQ(table.findObject(c.handle, c.type), c.found ? &object : nullptr) << c.type;
      EXPECT_EQ(errorOf([&] { table.getObjFromHandle(c.handle, c.type); }), c.found ? 0 : 2);
    }
  }
  EXPECT_EQ(table.getHandleFromObj(&object), handle);
  EXPECT_EQ(table.getHandleFromObj(&table), 0);
  table.freeHandle(handle);
  EXPECT_EQ(errorOf([&] { table.getObjFromHandle(handle); }), 2);
  EXPECT_EQ(table.getHandleFromObj(&object), 0);
}

TEST(KlHandleTable, FindsOwnersOfTables) {
  struct NamedOwner : Owner, KlRObj {};
  Local<KlHandleTable> table;
  Local<NamedOwner> owner;
  Local<ApiObject> object;
  const std::int32_t handle = table.newHandle(&owner);
  EXPECT_EQ(owner.getHolderHandle(), handle);
  EXPECT_EQ(Local<Owner>().getHolderHandle(), 0);
  EXPECT_EQ(table.getHolderFromHandle(handle), &owner);
  EXPECT_EQ(table.getHolderFromHandle(handle, 9102), &owner);
  EXPECT_EQ(table.getHandleFromHolder(&owner), handle);
  EXPECT_EQ(errorOf([&] { table.getHolderFromHandle(handle, 9100); }), 2);
  EXPECT_EQ(errorOf([&] { table.getHolderFromHandle(table.newHandle(&object)); }), 29);
  EXPECT_EQ(errorOf([&] { table.getHolderFromHandle(0); }), 29);
}

TEST(KlHandleTable, ForgetsObjectsThatGo) {
  Local<KlHandleTable> table;
  Ref<ApiObject> object = make<ApiObject>();
  const std::int32_t handle = table.newHandle(object.get());
  const Ref<ApiObject> copy = make<ApiObject>(*object);
  EXPECT_EQ(table.getHandleFromObj(copy.get()), 0);
  object = nullptr;
  EXPECT_EQ(table.getRefObjFromHandle(handle), nullptr);
  EXPECT_EQ(table.newHandle(copy.get()), handle);
}

TEST(KlHandleTable, StaysOpenWhenALibraryRefusesAnObject) {
  struct Refusing : KlHandleTable {
    KlObject* getObjFromRefObj(KlRObj*) override { fail(11, this, ""); }
  };
  Local<Refusing> table;
  Local<ApiObject> object;
  const std::int32_t handle = table.newHandle(&object);
  EXPECT_EQ(errorOf([&] { table.getObjFromHandle(handle); }), 11);
  EXPECT_TRUE(std::async(std::launch::async, [&] { return table.freeHandle(handle); }).get());
}

TEST(KlHandleTable, ServesSeveralThreads) {
  Local<KlHandleTable> table;
  std::atomic<int> mistakes = 0;
  std::vector<std::future<void>> threads;
  for (int i = 0; i < 4; ++i) {
    threads.push_back(std::async(std::launch::async, [&] {
      for (int round = 0; round < 100; ++round) {
        std::vector<Ref<ApiObject>> objects;
        for (int number = 0; number < 20; ++number) {
          objects.push_back(make<ApiObject>(number));
          table.newHandle(objects.back().get());
        }
        for (const auto& object : objects) {
          mistakes += table.findObject(object->getHandle()) != object.get();
        }
      }
    }));
  }
  for (auto& thread : threads) thread.get();
  EXPECT_EQ(mistakes, 0);
}

TEST(KlRObj, CollectsUpdatesWhileSuspended) {
  Local<ApiObject> object;
  object.addPendingUpdate(1);
  EXPECT_FALSE(object.suspendUpdates(false));
  EXPECT_FALSE(object.suspendUpdates(true));
  EXPECT_FALSE(object.suspendUpdates(true));
  object.addPendingUpdate(6);
  EXPECT_FALSE(object.suspendUpdates(false));
  EXPECT_EQ(object.takePendingUpdates(), 0u);
  EXPECT_TRUE(object.suspendUpdates(false));
  EXPECT_EQ(object.takePendingUpdates(), 7u);
  EXPECT_EQ(object.takePendingUpdates(), 0u);
}

}  // namespace
}  // namespace foundation
