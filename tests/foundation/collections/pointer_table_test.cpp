/*
 * Adds, removes and looks up things at random in a pointer table and compares it with a plain
 * vector of the same pointers.
 */
#include "foundation/collections/pointer_table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <random>

namespace foundation {
namespace {

struct Thing {
  std::uint32_t hash;
};
std::uint32_t hashOfThing(const Thing& thing) { return thing.hash; }

// Many share a hash, so they stand in each other's places. Some are there twice.
TEST(PointerTable, FindsWhatIsThereWhateverComesAndGoes) {
  std::mt19937 random(1);
  // The table keeps addresses, and push_back on a deque leaves existing elements where they are; a
  // growing vector would move them.
  std::deque<Thing> things;
  std::vector<Thing*> inTable;
  PointerTable<Thing, hashOfThing> table;
  for (int step = 0; step < 20'000; ++step) {
    // Adding prevails for 2000 steps and removing for the next 2000, so the table fills and
    // empties by turns.
    if (inTable.empty() || random() % 100 < (step % 4000 < 2000 ? 60 : 40)) {
      if (inTable.empty() || random() % 8 != 0) things.push_back({std::uint32_t(random() % 97)});
      Thing& thing = random() % 8 == 0 && !inTable.empty() ? *inTable.back() : things.back();
      table.add(thing);
      inTable.push_back(&thing);
    } else {
      const std::size_t index = random() % inTable.size();
      ASSERT_TRUE(table.remove(*inTable[index]));
      std::swap(inTable[index], inTable.back());
      inTable.pop_back();
    }
    ASSERT_EQ(table.size(), inTable.size());
    // things also keeps what was removed, so absent ones are looked up too.
    const Thing& wanted = things[random() % things.size()];
    const Thing* const found =
        table.find(wanted.hash, [&](const Thing& thing) { return &thing == &wanted; });
    ASSERT_EQ(found == &wanted, std::ranges::count(inTable, &wanted) > 0) << step;
  }
  // An equal hash is not enough for a removal; this very object was never added.
  EXPECT_FALSE(table.remove(Thing{5}));
}

}  // namespace
}  // namespace foundation
