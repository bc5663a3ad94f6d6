/*
 * Checks that a Watched pointer turns to null when its object is destroyed, however the pointer
 * itself was copied or moved before.
 */
#include "app/base/watched.h"

#include <gtest/gtest.h>

#include <optional>
#include <vector>

namespace app {
namespace {

// The token is a member, so its life ends together with that of the object.
struct Thing {
  const LifeToken& lifeToken() const { return life; }
  LifeToken life;
};

TEST(Watched, PointsToNothingOnceTheObjectIsGone) {
  std::optional<Thing> thing(std::in_place);
  Watched<Thing> early = &*thing;
  early = {};  // the last watch has gone, and others may come
  EXPECT_EQ(early.get(), nullptr);

  std::vector<Watched<Thing>> all(3, &*thing);
  all.push_back(all.front());
  Watched<Thing> moved = std::move(all.back());
  all.pop_back();
  // A copied object has a life of its own: its watch must outlive the original.
  const Thing copy = *thing;
  const Watched<Thing> ofCopy = const_cast<Thing*>(&copy);
  EXPECT_EQ(moved.get(), &*thing);

  thing.reset();
  for (const Watched<Thing>& each : all) EXPECT_EQ(each.get(), nullptr);
  EXPECT_EQ(moved.get(), nullptr);
  EXPECT_EQ(ofCopy.get(), &copy);
}

}  // namespace
}  // namespace app
