#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "control/web/picture_sums.h"
#include "control/web/seen_places.h"

namespace app {
class RyLink;
}

namespace gantt::detail {

struct SeenPicture {
  struct PressedLink {
    Point pixel;
    Watched<RyLink> link;
  };

  // False where a link has been pressed that has gone since. Another one may lie there now.
  bool pressLink(Point pixel, RyBarView& view);

  std::string name;                          // which no other has, not even of another control
  std::shared_ptr<const SeenPlaces> places;  // many pictures have the same
  std::optional<PictureSums> sums;           // of the one that the page shows, and of the latest
  std::vector<PressedLink> links = {};       // there are too many to keep them all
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
  SeenPicture* find(const std::string& name);
  // What differs from the picture of that name; all of it when that is forgotten.
  std::vector<platform::Rect> changesSince(const std::string& name, const PictureSums& sums) const;

 private:
  std::deque<SeenPicture> pictures_;  // the oldest first
};

}  // namespace gantt::detail
