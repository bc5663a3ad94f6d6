#pragma once

#include <deque>
#include <string>
#include <vector>

#include "app/views/pane_layout.h"
#include "control/web/picture_sums.h"

namespace app {
class RyBarView;
class RyLink;
class RyNode;
}  // namespace app

namespace gantt::detail {

using namespace app;

// What a visitor saw where he pressed. A reply takes its time: meanwhile a row may have moved up to
// his pointer, which he doesn't mean.
class SeenPictures {
 public:
  // Of the view as it is now, for the picture that has just been painted. One that is painted again
  // keeps its name.
  void keep(const std::string& name, RyBarView& view, PictureSums sums);
  // What differs from the picture of that name; all of it when that is forgotten.
  std::vector<platform::Rect> changesSince(const std::string& name, const PictureSums& sums) const;
  // Whether the first was painted before the second. One that is forgotten is older than all.
  bool isOlder(const std::string& name, const std::string& than) const;
  // Whether the same lies at that pixel now. For a press that is the bar that it is on; elsewhere,
  // and for the release of a drag, the row and the date count. Never for a picture that is
  // forgotten.
  enum class Step { press, release };
  bool isSameNow(const std::string& name, Step step, Point pixel, RyBarView& view);

 private:
  struct Bar {
    PixelArea area;
    Watched<RyNode> record;
  };
  struct Row {  // with a record
    int top;
    int bottom;
    Watched<RyNode> record;
  };
  struct Layout {
    PixelArea diagram;
    uint32_t firstDate = 0;
    uint32_t lastDate = 0;
    std::vector<Row> rows = {};
    std::vector<Bar> bars = {};
  };
  struct PressedLink {
    Point pixel;
    Watched<RyLink> link;
  };
  struct Picture {
    std::string name;
    Layout layout;
    PictureSums sums;
    std::vector<PressedLink> links = {};  // there are too many to keep them all
  };

  static Layout layoutOf(RyBarView& view);

  std::deque<Picture> pictures_;  // the latest first
};

}  // namespace gantt::detail
