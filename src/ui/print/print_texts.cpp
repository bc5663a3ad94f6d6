/*
 * Cuts list texts into items and turns decimal numbers into text and back.
 */
#include "ui/print/print_texts.h"

#include <algorithm>

#include "app/base/texts/text.h"

namespace ui {

std::vector<Text> itemsOfList(TextView list) {
  std::vector<Text> items;
  while (!list.empty()) {
    items.emplace_back(list.substr(0, list.find(u'|')));
    // The 1 is for the "|"; the last item may have none, so min() stops at the end.
    list.remove_prefix(std::min(items.back().size() + 1, list.size()));
  }
  return items;
}

Text decimalText(double number, char16_t decimalSign) {
  Text text = app::toText(number, 6);
  while (text.ends_with(u'0') && !text.ends_with(u".0")) text.pop_back();
  // Comes last, because the loop above looks for ".0" with a point.
  std::ranges::replace(text, u'.', decimalSign);
  return text;
}

double readDecimal(Text text) {
  std::ranges::replace(text, u',', u'.');
  return app::toDouble(text);
}

}  // namespace ui
