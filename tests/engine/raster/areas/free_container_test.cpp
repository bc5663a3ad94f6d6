#include "engine/raster/areas/free_container.h"

#include <gtest/gtest.h>

#include "engine/core/chart/archivers.h"
#include "foundation/round_trip.h"

namespace engine {
namespace {

// Each version wrote the fields of the one before, and some more in between.
TEST(FreeContainer, IsReadFromOldFiles) {
  const struct {
    const char* date;
    const char* beforeRect;
    NinePoint codes;
    int priorityBase;
  } cases[] = {
      {"30.06.1996", "~", NinePoint::topLeft, 0},
      {"14.08.1996", "0,4,0,~300,0,", NinePoint::topLeft, 300},
      {"15.08.1996", "0,4,0,~300,0,~", NinePoint::topLeft, 300},
      {"01.03.1997", "0,4,0,~~300,0,~~25,25,", NinePoint::topLeft, 300},
      {"01.07.1997", "0,4,0,~~300,0,~~25,25,", NinePoint::center, 300},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.date);
    const bool named = std::string_view(c.date).ends_with("1997");
    const std::string data =
        std::string("#1024.1,[2]") + c.beforeRect + "10,20,30,40,0," + (named ? "~" : "");
    const Ref<YcFreeRectOC> container = loadText<YcFreeRectOC>(data, c.date, engineClasses());
    EXPECT_EQ(container->getOffset(), (PointWd{10, 20}));
    EXPECT_EQ(container->getOwnSize(), (SizeWd{30, 40}));
    EXPECT_EQ(container->priorityBase, c.priorityBase);
    EXPECT_EQ(container->originCode, c.codes);
    EXPECT_EQ(container->referencePointCode, c.codes);
  }
}

}  // namespace
}  // namespace engine
