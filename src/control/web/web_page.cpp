#include "control/web/web_page.h"

#include <algorithm>
#include <random>
#include <type_traits>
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
  for (const char c : text) escaped += isPlain(c) ? std::string(1, c) : '%' + hexOf(c);
  return escaped;
}

std::string randomId() {
  std::random_device source;
  std::string id;
  for (int word = 0; word < 4; ++word) {
    const unsigned bits = source();
    for (int shift = 0; shift < 32; shift += 8) id += hexOf(bits >> shift);
  }
  return id;
}

// As many as a chart may have visitors at a time, and more.
template <class Entry>
void keep(std::deque<Entry>& entries, std::type_identity_t<Entry> entry) {
  constexpr std::size_t kMost = 64;
  entries.push_back(std::move(entry));
  if (entries.size() > kMost) entries.pop_front();
}

}  // namespace

void WebPage::nameNewPicture() {
  pictureName_ = randomId();
  if (std::exchange(hasRefusedClick, false)) oldestWithMarks = pictureName_;
}

void WebPage::namePicture(const std::string& seen, bool isChanged) {
  if (isChanged || seen != pictureName_ || hasRefusedClick) nameNewPicture();
}

void WebPage::keepPicture(std::string png) {
  nameNewPicture();
  const char joint = imagePageUrl.find('?') == std::string::npos ? '?' : '&';
  imageUrl_ = imagePageUrl + joint + kKeyOfId + '=' + escapedForQuery(id) + "&id=" + pictureName_;
  const std::lock_guard lock(mutex_);
  picture_ = std::move(png);
}

std::vector<platform::Rect> WebPage::keepDialogPicture(PictureSums sums, const std::string& seen) {
  const bool seesLatest = dialogSums_ && seen == dialogPictureName_;
  std::vector<platform::Rect> changes =
      seesLatest ? dialogSums_->changesTo(sums) : std::vector{sums.whole()};
  if (!changes.empty()) dialogPictureName_ = randomId();
  dialogSums_ = std::move(sums);
  return changes;
}

void WebPage::keepEdit(const app::ShownField& field) { keep(edits_, {activePage, field}); }

std::optional<app::ShownField> WebPage::takeEdit(const std::string& page) {
  const auto found = std::ranges::find(edits_, page, &Edit::page);
  if (found == edits_.end()) return {};
  const app::ShownField field = found->field;
  edits_.erase(found);
  return field;
}

int WebPage::nameCell(const app::ShownField& field) {
  // When the server has started anew, a page may still have a name of before.
  if (latestCell_ == 0) latestCell_ = static_cast<int>(std::random_device()() / 4);
  const auto found = std::ranges::find(cells_, field, &Cell::field);
  const int name = found != cells_.end() ? found->name : ++latestCell_;
  if (found != cells_.end()) cells_.erase(found);
  keep(cells_, {name, field});
  return name;
}

const app::ShownField* WebPage::findCell(int name) const {
  const auto found = std::ranges::find(cells_, name, &Cell::name);
  return found == cells_.end() ? nullptr : &found->field;
}

void WebPage::keepOutcome(const std::string& page, int number, const Outcome& outcome) {
  std::erase_if(answered_, [&](const Answered& one) { return one.page == page; });
  keep(answered_, {page, number, outcome});
}

const Outcome* WebPage::findOutcome(const std::string& page, int number) const {
  const auto found = std::ranges::find(answered_, page, &Answered::page);
  return found == answered_.end() || found->number != number ? nullptr : &found->outcome;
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
