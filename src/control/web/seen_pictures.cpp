/*
 * Remembers the latest pictures of one page, so that a later request that names one can be judged
 * by what lay there and can be answered with the changed areas alone. Names are the keys: keep()
 * replaces a picture of the same name, and both find() methods look for it.
 */
#include "control/web/seen_pictures.h"

#include <algorithm>

#include "app/interaction/base/mouse_input.h"
#include "app/model/links/link.h"
#include "app/views/bar_view.h"

namespace gantt::detail {
namespace {

constexpr std::size_t kMostPictures = 16;
constexpr int kNear = 4;

}  // namespace

bool SeenPicture::pressLink(Point pixel, RyBarView& view) {
  const auto isGone = [&](const PressedLink& one) {
    // Near means at most 4 pixels away in each direction, so a square and not a circle.
    return std::abs(one.pixel.x - pixel.x) <= kNear && std::abs(one.pixel.y - pixel.y) <= kNear &&
           !one.link.get();
  };
  if (std::ranges::any_of(links, isGone)) return false;
  const Hit hit = identifyObjects(view, pixel);
  if (auto* const link = dynamic_cast<RyLink*>(hit.object)) links.push_back({pixel, link});
  return true;
}

void SeenPictures::keep(SeenPicture picture, const std::string& seen) {
  std::erase_if(pictures_, [&](const SeenPicture& one) { return one.name == picture.name; });
  // The sums of the others are dropped to save memory; their places and links remain.
  for (SeenPicture& one : pictures_) {
    if (one.name != seen) one.sums.reset();
  }
  if (pictures_.size() == kMostPictures) {
    // With 16 pictures of which the page still shows the oldest, the second oldest goes instead.
    const bool isFirstSeen = pictures_.front().name == seen;
    pictures_.erase(pictures_.begin() + (isFirstSeen ? 1 : 0));
  }
  pictures_.push_back(std::move(picture));
}

std::size_t SeenPictures::bytes() const {
  std::size_t bytes = 0;
  for (const SeenPicture& one : pictures_) {
    // Places that four pictures share count a quarter for each. The pointer must not be null here.
    bytes += sizeof one + one.places->bytes() / one.places.use_count();
    if (one.sums) bytes += one.sums->bytes();
  }
  return bytes;
}

const SeenPicture* SeenPictures::find(const std::string& name) const {
  const auto found =
      std::ranges::find_if(pictures_, [&](const SeenPicture& one) { return one.name == name; });
  return found == pictures_.end() ? nullptr : &*found;
}

SeenPicture* SeenPictures::find(const std::string& name) {
  return const_cast<SeenPicture*>(std::as_const(*this).find(name));
}

std::vector<platform::Rect> SeenPictures::changesSince(const std::string& name,
                                                       const PictureSums& sums) const {
  // A picture may still be known when keep() has dropped its sums; then too everything counts as
  // changed.
  const SeenPicture* const seen = find(name);
  return seen && seen->sums ? seen->sums->changesTo(sums) : std::vector{sums.whole()};
}

}  // namespace gantt::detail
