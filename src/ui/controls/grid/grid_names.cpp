#include <unordered_set>

#include "app/base/texts/text.h"
#include "ui/controls/grid/grid_table.h"

namespace ui {

bool GridTable::isTextUniqueInColumn(int column, int exceptRow, TextView text) const {
  for (int row = 0; row < getNoOfRows(); ++row) {
    if (row != exceptRow && app::equalIgnoringCase(getCell({column, row}).text, text)) return false;
  }
  return true;
}

Text GridTable::makeNameUnique(CellPosition name, TextView before, std::int64_t from,
                               TextView after) const {
  std::unordered_set<TextView, app::IgnoringCase, app::IgnoringCase> taken;
  for (int row = 0; row < getNoOfRows(); ++row) {
    if (row != name.row) taken.insert(getCell({name.column, row}).text);
  }
  for (std::int64_t number = from;; ++number) {
    const Text candidate = Text(before) + app::toText(number) + Text(after);
    if (!taken.contains(candidate)) return candidate;
  }
}

void GridTable::renameByNumber(CellPosition name) {
  const Text text = getText(name);
  const std::size_t digits = text.find_last_not_of(u"0123456789") + 1;
  setText(name, makeNameUnique(name, text.substr(0, digits), app::toInt(text.substr(digits))));
}

void GridTable::renameAsCopy(CellPosition name, TextView copy, TextView of) {
  const Text text = getText(name), opening = Text(copy) + u" (";
  const std::size_t closing = text.find(u')', opening.size());
  const bool isNumbered =
      closing != Text::npos && app::equalIgnoringCase(text.substr(0, opening.size()), opening);
  if (const std::int64_t number = isNumbered ? app::toInt(text.substr(opening.size())) : 0;
      number > 0) {
    return setText(name, makeNameUnique(name, opening, number + 1, text.substr(closing)));
  }
  const Text original = u' ' + Text(of) + u' ' + text, first = Text(copy) + original;
  setText(name, isTextUniqueInColumn(name.column, name.row, first)
                    ? first
                    : makeNameUnique(name, opening, 2, u')' + original));
}

}  // namespace ui
