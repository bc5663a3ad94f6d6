/*
 * Handles lists that are kept as one text, with double quotes around an item that contains the
 * separator. Reading rests on nextItem, which cuts out one item and moves the position to the
 * next. Edits split the list into a vector, change that and join it again.
 */
#include "app/base/texts/comma_list.h"

#include <algorithm>
#include <functional>

namespace app::KlBATool {
namespace {

// The position after the last item is one past the size, and the next call turns it into -1: "a,b"
// goes 0, 2, 4, -1. A position equal to the size is still an item, so "a," ends with an empty one.
TextView nextItem(TextView list, int& position, char16_t separator) {
  if (position < 0 || list.empty() || static_cast<std::size_t>(position) > list.size()) {
    position = -1;
    return {};
  }
  const TextView rest = list.substr(position);
  if (rest.starts_with(u'"')) {
    const std::size_t quote = rest.find(u'"', 1);
    // A quote closes the item only before a separator or the end; otherwise the quotes are
    // ordinary letters, as in "a"b.
    if (quote != TextView::npos && (quote + 1 == rest.size() || rest[quote + 1] == separator)) {
      position += static_cast<int>(quote) + 2;
      return rest.substr(1, quote - 1);
    }
  }
  const std::size_t end = std::min(rest.find(separator), rest.size());
  position += static_cast<int>(end) + 1;
  return rest.substr(0, end);
}

using Items = std::vector<Text>;

void insertAt(Items& items, std::size_t index, TextView item) {
  // Fills the gap with empty items: x at index 3 of the list a gives a,,,x.
  items.resize(std::max(items.size(), index));
  items.emplace(items.begin() + index, item);
}

void removeAt(Items& items, std::size_t index) {
  if (index < items.size()) items.erase(items.begin() + index);
}

bool edit(Text& list, int index, char16_t separator, const std::function<void(Items&)>& change) {
  if (index < 0) return false;
  Items items = splitList(list);
  change(items);
  list = joinList(items, separator);
  return true;
}

}  // namespace

std::vector<Text> splitList(TextView list) {
  std::vector<Text> items;
  for (int position = 0;;) {
    const TextView item = nextItem(list, position, u',');
    if (position < 0) return items;
    items.emplace_back(item);
  }
}

Text joinList(const std::vector<Text>& items, char16_t separator) {
  Text list;
  for (const Text& item : items) {
    // Compares addresses because the list may still be empty after an empty first item.
    if (&item != &items.front()) list += separator;
    list += quoteListItem(item, separator);
  }
  return list;
}

Text getNextSubString(TextView list, int& position, char16_t separator) {
  return Text(nextItem(list, position, separator));
}

std::optional<Text> getSubString(TextView list, int index) {
  int position = 0;
  for (; index > 0 && position >= 0; --index) nextItem(list, position, u',');
  const TextView item = nextItem(list, position, u',');
  // The position tells a missing item from an empty one, as both come back as an empty text.
  if (position < 0) return std::nullopt;
  return Text(item);
}

Text getSubStringWithDefault(TextView list, int index, TextView defaultItem) {
  return getSubString(list, index).value_or(Text(defaultItem));
}

bool insertSubStringAt(Text& list, TextView item, int index, char16_t separator) {
  return edit(list, index, separator, [=](Items& items) { insertAt(items, index, item); });
}

bool removeSubStringAt(Text& list, int index, char16_t separator) {
  return edit(list, index, separator, [=](Items& items) { removeAt(items, index); });
}

bool replaceSubString(Text& list, TextView item, int index, char16_t separator) {
  return edit(list, index, separator, [=](Items& items) {
    // Later items move up and then back again, so they keep their places. Behind the end there is
    // nothing to remove, and the list grows.
    removeAt(items, index);
    insertAt(items, index, item);
  });
}

Text quoteListItem(TextView item, char16_t separator) {
  // Without quotes nextItem would cut such an item in two.
  if (item.find(separator) == TextView::npos) return Text(item);
  return u'"' + Text(item) + u'"';
}

}  // namespace app::KlBATool
