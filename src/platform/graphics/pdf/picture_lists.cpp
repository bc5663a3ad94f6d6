/*
 * Filters a stream of bytes, overwriting repeated entries in its picture lists with blanks of
 * equal length. write() holds back only what may belong to an unfinished list; finish() releases
 * it.
 */
#include "platform/graphics/pdf/picture_lists.h"

#include <algorithm>
#include <set>
#include <string_view>

namespace platform {
namespace {

constexpr std::string_view listStart = "/XObject <<", listEnd = ">>";

void blankRepetitions(std::string& text, std::size_t from, std::size_t end) {
  std::set<std::string> names;
  for (std::size_t entry = text.find('/', from); entry < end;) {
    const std::size_t next = std::min(text.find('/', entry + 1), end);
    // An entry runs up to the next slash or the list's end and must match completely.
    if (!names.insert(text.substr(entry, next - entry)).second) {
      text.replace(entry, next - entry, next - entry, ' ');
    }
    entry = next;
  }
}

}  // namespace

void PictureLists::pass(std::size_t count) {
  if (count > 0) file_(std::as_bytes(std::span(waiting_).first(count)));
  waiting_.erase(0, count);
}

void PictureLists::write(std::span<const std::byte> bytes) {
  waiting_.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  for (;;) {
    const std::size_t list = waiting_.find(listStart);
    // The start of a list may be split between two calls, so the last bytes wait.
    if (list == waiting_.npos)
      return pass(waiting_.size() - std::min(waiting_.size(), listStart.size()));
    const std::size_t entries = list + listStart.size(), end = waiting_.find(listEnd, entries);
    if (end == waiting_.npos) return pass(list);
    blankRepetitions(waiting_, entries, end);
    // The closing mark stays in front, and the search goes on behind this list.
    pass(end);
  }
}

void PictureLists::finish() { pass(waiting_.size()); }

}  // namespace platform
