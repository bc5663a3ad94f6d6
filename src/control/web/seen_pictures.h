#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/views/picture.h"
#include "control/web/picture_sums.h"

namespace app {
class RyBarView;
class RyLink;
class RyNode;
}  // namespace app

namespace gantt::detail {

using namespace app;

// The pictures of a control count up, whichever page they are for.
struct PictureName {
  std::string text;  // which no other picture has, not even of another control
  int number = 0;
};

// What a visitor had before him when he pressed. A reply takes its time: meanwhile a row may have
// moved up to his pointer, which he doesn't mean.
struct SeenPicture {
  struct Record : Watched<RyNode> {
    using Watched::Watched;
    bool operator==(const Record& other) const { return get() == other.get(); }
  };
  struct Bar {
    PixelArea area;
    Record record;
    bool operator==(const Bar&) const = default;
  };
  struct Row {  // with a record
    int top;
    int bottom;
    Record record;
    bool operator==(const Row&) const = default;
  };
  struct Layout {
    PictureMap map{0, false};  // to the places that the visitor saw
    PixelArea diagram = {};
    uint32_t firstDate = 0;
    uint32_t lastDate = 0;
    std::vector<Row> rows = {};
    std::vector<Bar> bars = {};

    static Layout of(RyBarView& view);  // as it is now
    bool operator==(const Layout&) const = default;
    std::size_t bytes() const { return rows.size() * sizeof(Row) + bars.size() * sizeof(Bar); }
  };
  struct PressedLink {
    Point pixel;
    Watched<RyLink> link;
  };

  PictureName name;
  std::shared_ptr<const Layout> layout;  // many pictures have the same
  std::optional<PictureSums> sums;       // of the one that the page shows, and of the latest
  std::vector<PressedLink> links = {};   // there are too many to keep them all
};

// Those that one page may have before it: the one that it shows, and the latest, of which it may
// have got any. What is done may wait on its way, and still names the one that was seen then.
class SeenPictures {
 public:
  // One that is painted again keeps its name. The page still shows `seen`.
  void keep(SeenPicture picture, const std::string& seen);

  void forgetAll() { pictures_.clear(); }
  std::size_t bytes() const;  // that they take, with their share of what others have too

  // Null for one that is forgotten.
  const SeenPicture* find(const std::string& name) const;
  // What differs from the picture of that name; all of it when that is forgotten.
  std::vector<platform::Rect> changesSince(const std::string& name, const PictureSums& sums) const;
  // Whether the same lies at that pixel now. For a press that is the bar that it is on; elsewhere,
  // and for the release of a drag, the row and the date count. Never for a picture that is
  // forgotten.
  enum class Step { press, release };
  bool isSameNow(const std::string& name, Step step, Point pixel, RyBarView& view);

 private:
  std::deque<SeenPicture> pictures_;  // the oldest first
};

}  // namespace gantt::detail
