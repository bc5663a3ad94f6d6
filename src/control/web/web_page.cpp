#include "control/web/web_page.h"

#include <algorithm>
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

}  // namespace

void WebPage::keepPicture(std::string png, const std::optional<std::string>& seen) {
  if (seen == pictureName_ && png == picture_ && !hasRefusedClick) return;
  pictureName_ = randomId();
  if (std::exchange(hasRefusedClick, false)) oldestWithMarks = pictureName_;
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

void WebPage::keepEdit(const app::ShownField& field) {
  constexpr std::size_t kMostEdits = 64;
  edits_.push_back({activePage, field});
  if (edits_.size() > kMostEdits) edits_.pop_front();
}

std::optional<app::ShownField> WebPage::takeEdit(const std::string& page) {
  const auto found = std::ranges::find(edits_, page, &Edit::page);
  if (found == edits_.end()) return {};
  const app::ShownField field = found->field;
  edits_.erase(found);
  return field;
}

std::optional<std::string> WebPage::getPicture() const {
  const std::lock_guard lock(mutex_);
  return picture_;
}

}  // namespace gantt::detail
