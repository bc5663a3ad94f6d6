/*
 * Keeps what one control remembers of the pages that show it: where each has scrolled to, its
 * marks, the names of the latest pictures, and messages for the next reply. showTo() makes the
 * control look as one page left it and puts away the state of the page before; endRequest() closes
 * the request and stores the leads that the next showTo() hands on.
 */
#include "control/web/web_page.h"

#include <random>
#include <utility>

namespace gantt::detail {
namespace {

std::string hexOf(unsigned char byte) {
  constexpr char kDigits[] = "0123456789abcdef";
  return {kDigits[byte / 16], kDigits[byte % 16]};
}

std::string escapedForQuery(const std::string& text) {
  const auto isPlain = [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
  };
  std::string escaped;
  // A minus sign, for example, becomes %2d.
  for (const char c : text) escaped += isPlain(c) ? std::string(1, c) : '%' + hexOf(c);
  return escaped;
}

std::string randomId() {
  std::random_device source;
  std::string id;
  for (int word = 0; word < 4; ++word) {
    const unsigned bits = source();
    // The conversion to a byte keeps the lowest 8 bits, so 0x12345678 gives 78563412. Four words
    // make 32 digits.
    for (int shift = 0; shift < 32; shift += 8) id += hexOf(bits >> shift);
  }
  return id;
}

}  // namespace

void WebPage::namePicture(const std::string& seen, bool isChanged) {
  if (isChanged || seen != pictureName_) pictureName_ = randomId();
}

void WebPage::keepPicture(std::string png) {
  pictureName_ = randomId();
  const char joint = imagePageUrl.find('?') == std::string::npos ? '?' : '&';
  imageUrl_ = imagePageUrl + joint + kKeyOfId + '=' + escapedForQuery(id) + "&id=" + pictureName_;
  // The lock covers the picture alone, which getPicture() may read from another thread. Name and
  // address are set outside it.
  const std::lock_guard lock(mutex_);
  picture_ = std::move(png);
}

std::vector<platform::Rect> WebPage::keepDialogPicture(PictureSums sums, const std::string& seen) {
  const bool seesLatest = dialogSums_ && seen == dialogPictureName_;
  std::vector<platform::Rect> changes =
      seesLatest ? dialogSums_->changesTo(sums) : std::vector{sums.whole()};
  // Without a change the page may go on naming the picture that it has.
  if (!changes.empty()) dialogPictureName_ = randomId();
  dialogSums_ = std::move(sums);
  return changes;
}

void WebPage::showTo(OpenPage& page, app::RyBarView& view) {
  pages.lead(view, leads_);
  // Comes before the early return, because returnMarks() may have given the marks to another page
  // while the place stayed with this one.
  showMarksOf(page, view.getChart());
  if (page.id == shownTo_) return;
  // The place of the former page must be read before returnTo() moves the view.
  if (OpenPage* const former = pages.find(shownTo_)) former->place = view.getPlace();
  if (page.place) view.returnTo(*std::exchange(page.place, {}));
  shownTo_ = page.id;
}

void WebPage::showMarksOf(OpenPage& page, app::RyBarChart& chart) {
  if (page.id == markedBy_) return;
  const bool isFirst = !markedBy_;
  if (OpenPage* const former = pages.find(markedBy_.value_or(""))) former->marks = Marks::of(chart);
  markedBy_ = page.id;
  // The first page takes over the marks that it finds. A later one without marks of its own gets
  // those that are meant for all.
  if (!isFirst) page.marks.value_or(pages.getMarksForAll()).showIn(chart);
}

void WebPage::returnMarks(app::RyBarChart& chart) {
  if (OpenPage* const active = pages.find(activePage)) showMarksOf(*active, chart);
}

void WebPage::endRequest(app::RyBarView& view) {
  isHandlingRequest = false;
  // What was marked in this request must not be handed on to the next page as a lead.
  view.leads().marked.clear();
  leads_ = view.leads();
}

void WebPage::forgetPlaces() {
  pages.forgetPlaces();
  leads_ = {};
}

void WebPage::tell(const app::Text& message) {
  if (!message_.empty() && !message.empty()) message_ += u'\n';
  message_ += message;
}

std::optional<std::string> WebPage::getPicture() const {
  const std::lock_guard lock(mutex_);
  return picture_;
}

}  // namespace gantt::detail
