#include "control/web/open_pages.h"

#include <algorithm>

namespace gantt::detail {

OpenPage& OpenPages::visit(const std::string& id) {
  const auto known = std::ranges::find(pages_, id, &OpenPage::id);
  if (known != pages_.end()) {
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

}  // namespace gantt::detail
