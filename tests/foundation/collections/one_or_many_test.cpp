/*
 * Applies the same random changes to a OneOrMany and to a std::vector and demands equal contents
 * after each step. The vector is the model, so its rules are the ones tested. A fixed seed makes a
 * failing step repeatable.
 */
#include "foundation/collections/one_or_many.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

#include "foundation/core/object.h"

namespace foundation {
namespace {

TEST(OneOrMany, IsAVectorThatHoldsOneElementByItself) {
  std::mt19937 random(1);
  std::vector<Ref<KlObject>> objects;
  // Four objects are so few that the same one often stands in the list several times.
  for (int i = 0; i < 4; ++i) objects.push_back(make<KlObject>());
  std::vector<Ref<KlObject>> expected;
  OneOrMany<Ref<KlObject>> list;
  for (int step = 0; step < 5'000; ++step) {
    const Ref<KlObject>& object = objects[random() % objects.size()];
    // The place may equal the length, which insert accepts as the end but take does not. For the
    // same reason resize never lengthens the list here.
    const std::size_t place = random() % (expected.size() + 1);
    switch (random() % 8) {
      case 0:
      case 1:
        list.insert(place, object);
        expected.insert(expected.begin() + place, object);
        break;
      case 2:
        list.push_back(object);
        expected.push_back(object);
        break;
      case 3:
      case 4:
        if (place == expected.size()) break;
        EXPECT_EQ(list.take(place), expected[place]);
        expected.erase(expected.begin() + place);
        break;
      case 5:
        if (const auto found = std::ranges::find(expected, object); found != expected.end()) {
          EXPECT_TRUE(list.remove(object));
          expected.erase(found);
        } else {
          EXPECT_FALSE(list.remove(object));
        }
        break;
      case 6: {
        OneOrMany<Ref<KlObject>> copy = list;
        EXPECT_EQ(copy.isList(), list.isList());
        list = std::move(copy);
        break;
      }
      case 7:
        list.resize(place);
        expected.resize(place);
        break;
    }
    ASSERT_TRUE(std::ranges::equal(list, expected)) << step;
  }
  for (const Ref<KlObject>& object : objects) {
    const auto held = static_cast<std::uint32_t>(std::ranges::count(expected, object));
    // A count is one more than the number of holders: 1, plus 1 for objects, plus 2 for each
    // place, as expected and list both hold the object there.
    EXPECT_EQ(object->referenceCount(), 2 + 2 * held);
  }
}

}  // namespace
}  // namespace foundation
