/*
 * Paints a chart once as a whole and once in small scrolled views, and counts the pixels that the
 * views lack. Links that cross a view without beginning in it are the case at stake. The
 * comparison goes one way and ignores colour: whatever is not white in the whole picture needs
 * something not white nearby in the view.
 */
#include <gtest/gtest.h>

#include "support/net_scene.h"
#include "support/tree_scene.h"
#include "vocabulary/view.h"

namespace support {
namespace {

// Turns pixels into view offsets: the second square starts at pixel 90, which is 1980 world units.
constexpr int32_t kPixel = 22;  // world units
constexpr int kSide = 90;       // pixels
constexpr int kRounding = 2;    // pixels that a line may lie aside

bool isDrawnNear(const Picture& picture, int x, int y) {
  for (int dx = -kRounding; dx <= kRounding; ++dx) {
    for (int dy = -kRounding; dy <= kRounding; ++dy) {
      if (picture.rgbAt(x + dx, y + dy) != 0xFFFFFF) return true;
    }
  }
  return false;
}

// How many pixels of the whole chart are missing in small views of its parts.
template <class Scene>
int missingIn(const Scene& scene) {
  const Picture whole = scene.paint();
  const auto corner = scene.chart.template create<PositionAttr>(PositionKind::cell);
  check(ycSetPosition(scene.client, 0, corner, int(Coordinates::world), 0, 0));
  const auto view = scene.chart.template create<ViewAttr>(ViewKind::chart);
  check(ycSetViewPtrAttr(scene.client, view, ViewAttr::window, kNoWindow));
  check(ycResizeView(scene.client, view, 0, 0, kSide, kSide));
  view.set(ViewAttr::startAt, corner).set(ViewAttr::zoomTo, kFullZoom);

  int missing = 0;
  // Only full squares are compared, so a chart smaller than kSide either way would yield 0 unseen.
  for (int left = 0; left + kSide <= whole.bitmap().width(); left += kSide) {
    for (int top = 0; top + kSide <= whole.bitmap().height(); top += kSide) {
      view.set(ViewAttr::left, left * kPixel).set(ViewAttr::top, top * kPixel);
      const Picture part(scene.client, view, kSide, kSide);
      // The margin keeps the search of isDrawnNear, two pixels each way, within the view's pixels
      // 0 to 89.
      for (int x = kRounding; x < kSide - kRounding; ++x) {
        for (int y = kRounding; y < kSide - kRounding; ++y) {
          missing += whole.rgbAt(left + x, top + y) != 0xFFFFFF && !isDrawnNear(part, x, y);
        }
      }
    }
  }
  return missing;
}

TEST(ScrolledChart, ShowsLinksThatBeginOutOfSight) {
  for (const MainFlow flow : {MainFlow::leftToRight, MainFlow::topToBottom}) {
    const NetScene net("A>B>C>D>E>F>G>H A>H B>X B>Y B>Z C>Z");
    net.layouter.set(NodeLayouterAttr::flow, flow);
    net.layOut();
    EXPECT_EQ(missingIn(net), 0) << int(flow);
  }
  EXPECT_EQ(missingIn(TreeScene("R(A(B C D E F G H) I J K L*(M N O P Q S))")), 0);
}

}  // namespace
}  // namespace support
