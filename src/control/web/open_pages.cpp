/*
 * Keeps the pages of a control in the order in which they were last heard, and what is remembered
 * of each in step with changes made elsewhere. Visiting moves a page to the front, and the limits
 * on pages and on picture memory both take from the back.
 */
#include "control/web/open_pages.h"

#include <algorithm>
#include <utility>

namespace gantt::detail {

OpenPage& OpenPages::visit(const std::string& id) {
  const auto known = std::ranges::find(pages_, id, &OpenPage::id);
  if (known != pages_.end()) {
    // Relinks the entry without copying it, so references to pages stay valid.
    pages_.splice(pages_.begin(), pages_, known);
  } else {
    pages_.push_front({id});
    if (pages_.size() > kMost) pages_.pop_back();
  }
  return pages_.front();
}

OpenPage* OpenPages::find(const std::string& id) {
  const auto known = std::ranges::find(pages_, id, &OpenPage::id);
  return known == pages_.end() ? nullptr : &*known;
}

void OpenPages::forgetPlaces() {
  for (OpenPage& page : pages_) {
    page.place.reset();
    page.marks.reset();
    page.edit.reset();
  }
  marksForAll_ = {};
}

void OpenPages::keepPlaces(const app::SameNodes& same) {
  for (OpenPage& page : pages_) {
    if (page.place) page.place = page.place->among(same);
    if (page.marks) page.marks = page.marks->among(same);
    page.edit.reset();  // what is typed names its cell
  }
  marksForAll_ = marksForAll_.among(same);
}

void OpenPages::lead(app::RyBarView& view, const app::RyBarView::Leads& then) {
  using enum app::ScrollDirections;
  // Emptied here, so that the same marks aren't taken over twice.
  if (const auto marked = std::exchange(view.leads().marked, {}); !marked.empty()) {
    const Marks latest = Marks::of(view.getChart());
    marksForAll_.takeOver(latest, marked);
    for (OpenPage& page : pages_)
      if (page.marks) page.marks->takeOver(latest, marked);
  }
  // If just the rows were led, a page keeps its own date.
  const app::ScrollDirections led = (view.leads().toDates != then.toDates ? time : none) |
                                    (view.leads().toRows != then.toRows ? rows : none);
  if (led == none) return;
  for (OpenPage& page : pages_)
    if (page.place) page.place->takeOver(view.getPlace(), led);
}

void OpenPages::keepPicture(OpenPage& page, const std::string& seen, SeenPicture picture) {
  // Equal places are shared, so pages with the same layout hold one copy.
  if (!places_ || *places_ != *picture.places) places_ = picture.places;
  picture.places = places_;
  page.pictures.keep(std::move(picture), seen);
  boundPictures();
}

// Strangers may ask for large pictures from many pages. The one that is at work keeps its own.
void OpenPages::boundPictures() {
  std::size_t bytes = 0;
  for (OpenPage& page : pages_) {
    bytes += page.pictures.bytes();
    // The sum isn't lowered again: with 10, 5, 4 and 1 MB, the third and the fourth page lose
    // their pictures.
    if (bytes > kMostBytes && &page != &pages_.front()) page.pictures.forgetAll();
  }
}

}  // namespace gantt::detail
