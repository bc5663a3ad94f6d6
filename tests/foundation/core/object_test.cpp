/*
 * Checks how long counted objects live, how they compare, and which errors they raise. Destructor
 * calls are counted from outside, since a dead object can't be asked.
 */
#include "foundation/core/object.h"

#include <gtest/gtest.h>

#include <sstream>

#include "foundation/core/boxes.h"
#include "foundation/core/factory.h"
#include "foundation/error_code.h"

namespace foundation {
namespace {

// The counter is held by reference and must outlive the object.
struct Witness : KlObject {
  explicit Witness(int& deaths) : deaths_(deaths) {}
  ~Witness() override { ++deaths_; }
  int& deaths_;
};

TEST(KlObject, LivesUntilItsLastHolderLetsGo) {
  int deaths = 0;
  (new Witness(deaths))->release();
  EXPECT_EQ(deaths, 1);

  Ref<Witness> first = make<Witness>(deaths);
  // The count reads one more than the number of holders.
  EXPECT_EQ(first->referenceCount(), 2u);
  Ref<KlObject> second = first;
  first = nullptr;
  EXPECT_EQ(deaths, 1);
  // The new holder must count before the old one lets go, or the object would die in between.
  second = Ref<KlObject>(second.get());  // replaced by itself
  EXPECT_EQ(deaths, 1);
  EXPECT_EQ(errorOf([&] { KlObject::destroyObject(second.get()); }), 1003);
  second = nullptr;
  EXPECT_EQ(deaths, 2);
}

TEST(KlObject, LocalObjectsOutliveTheirHolders) {
  int deaths = 0;
  {
    Local<Witness> object(deaths);
    for (int i = 0; i < 3; ++i) Ref<Witness> holder(&object);
    EXPECT_EQ(deaths, 0);
  }
  EXPECT_EQ(deaths, 1);
}

TEST(KlObject, NamesWhatAClassDoesNotDefine) {
  const KlPointer pointer;
  std::ostringstream out;
  try {
    pointer.printOn(out);
    FAIL();
  } catch (const KlError& error) {
    EXPECT_EQ(error.getErrorCode(), 1004);
    EXPECT_EQ(error.getClassId(), 1036);
    EXPECT_STREQ(error.what(), "Message KlObject::printOn should be implemented in a subclass");
  }
}

TEST(KlInteger, ComparesWithItsKindOnly) {
  const KlInteger smallest(INT32_MIN), one(1), other(1);
  // A difference would overflow here: INT32_MIN - 1 does not fit, and wrapping would give a
  // positive result.
  EXPECT_EQ(smallest.compare(&one), -1);
  EXPECT_TRUE(one.isEqual(&other));
  EXPECT_FALSE(one.isKindOf(12));
  const KlPointer pointer;
  EXPECT_FALSE(one.isEqual(&pointer));
  // Equality with another class is simply false, but an order between the two does not exist and
  // raises an error.
  EXPECT_EQ(errorOf([&] { one.compare(&pointer); }), 1001);
}

TEST(ClassFactory, KnowsWhatWasAdded) {
  ClassFactory factory;
  factory.add<KlInteger>();
  EXPECT_EQ(factory.getNewObject(12, nullptr)->isA(), 12);
  EXPECT_EQ(errorOf([&] { factory.getNewObject(1010, nullptr); }), 1001);
}

}  // namespace
}  // namespace foundation
