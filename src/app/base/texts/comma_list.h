#pragma once

#include <optional>
#include <vector>

#include "app/base/texts/text.h"

// Lists in one text, such as `red,"x, y",,blue`. An item that holds the separator stands in double
// quotes; there is no other escape. An empty text is a list without items, and "a," has two.
namespace app::KlBATool {

std::vector<Text> splitList(TextView list);
Text joinList(const std::vector<Text>& items, char16_t separator = u',');

// The next item. The scan starts at position 0; −1 afterwards means that there was none left.
Text getNextSubString(TextView list, int& position, char16_t separator = u',');

// All that such a scan has not yet read, as it stands.
inline TextView getRemainingSubStrings(TextView list, int position) {
  return position < 0 || position >= std::ssize(list) ? TextView() : list.substr(position);
}

// The item with that index, counted from 0.
std::optional<Text> getSubString(TextView list, int index);
Text getSubStringWithDefault(TextView list, int index, TextView defaultItem = {});

// Each writes the list anew, with the separator, and answers false for a negative index. A list
// that is too short gets empty items; past the end there is nothing to remove.
bool insertSubStringAt(Text& list, TextView item, int index, char16_t separator = u',');
bool removeSubStringAt(Text& list, int index, char16_t separator = u',');
bool replaceSubString(Text& list, TextView item, int index, char16_t separator = u',');

// The item as it stands in a list: in quotes when it needs them.
Text quoteListItem(TextView item, char16_t separator = u',');

}  // namespace app::KlBATool
