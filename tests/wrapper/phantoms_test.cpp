/*
 * Draws a node phantom from a start position and a size, then links a second phantom to it as its
 * master and reads the wrapper pointers back.
 */
#include "wrapper/phantoms.h"

#include "studio.h"

namespace wrapper {
namespace {

using Phantoms = Studio;

TEST_F(Phantoms, AreDrawnFromAStartAndEndWithTheirWrappers) {
  GfChartView view(chart);
  GfPointPosition start(chart), read(chart);
  start.setViaWorldCoordinates({300, 400});
  GfRect dragged(chart);
  {
    GfNodePhantom phantom(chart);
    phantom.set(NodePhantomAttr::node, &dragged);
    EXPECT_EQ(phantom.draw(view, start, {20, 30}), Result::ok);
    // Reading into a separate position shows that the point comes back from the phantom, not from
    // the start object.
    phantom.fill(PhantomAttr::startPosition, read);
    EXPECT_EQ(read.getWorldCoordinates(), (Point{300, 400}));
    EXPECT_FALSE(phantom.getStartTime());

    GfNodePhantom slave(chart);
    slave.set(NodePhantomAttr::master, &phantom);
    EXPECT_EQ(slave.get(NodePhantomAttr::master), &phantom);
    slave.set(NodePhantomAttr::changeCallbackData, &view);
    EXPECT_EQ(slave.get(NodePhantomAttr::changeCallbackData), reinterpret_cast<int64_t>(&view));
  }
  // Checked after the block, so errors raised while the phantoms are destroyed count too.
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

}  // namespace
}  // namespace wrapper
