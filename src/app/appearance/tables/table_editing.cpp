/*
 * Keeps a table's formats, column counts and stored widths in step while columns are copied,
 * removed, swapped or resized. A column is the same field index in each format, so an edit runs
 * over all formats first and then adjusts the widths, which the table holds once. The row
 * functions work on the pairing of highlights and formats: they fill in missing formats, drop
 * unreferenced ones and add the group rows.
 */
#include "app/appearance/tables/table_editing.h"

#include <algorithm>
#include <functional>

#include "app/appearance/tables/table.h"
#include "app/base/texts/number_text.h"

namespace app {
namespace {

constexpr int kNoColumn = -1;

// `moved` answers where a column has gone.
void moveTreeColumns(RyFormat& format, const std::function<int(int)>& moved) {
  // A slot whose text doesn't begin with a digit names no column and stays as it is. The answer
  // kNoColumn empties the slot.
  for (const Slot slot : {RyFormat::kCollapseField, RyFormat::kIndentField}) {
    const Text& name = format.getString(slot);
    if (!KlBATool::beginsWithDigit(name)) continue;
    const int column = moved(getFieldIndexByName(name));
    format.setString(slot, column == kNoColumn ? Text() : getFieldNameByIndex(column));
  }
}

void setColumnCount(RyTable& table, int count) {
  for (RyFormat& format : table.formats()) format.setNoOfTableColumns(count);
}

}  // namespace

// Columns

bool hasSeveralLines(const RyFormat& format) {
  return format.getLayoutString().find(u'-') != Text::npos;
}

bool hasRowOfSeveralLines(const RyTable& table) {
  // Only formats that a highlight uses count here; a highlight without a format is passed over.
  return std::ranges::any_of(table.highlights(), [&](const RyHighlight& row) {
    const RyFormat* const format = table.getFormatOf(&row);
    return format && hasSeveralLines(*format);
  });
}

// The copy gets the index `count`: copying column 1 of 4 gives column 4, with the width of column
// 1. No existing index shifts, so the tree columns need no change.
void copyColumn(RyTable& table, int column) {
  const int count = table.getNoOfColumns();
  if (column < 0 || column >= count || count >= kMaxTableColumns) return;
  for (RyFormat& format : table.formats()) {
    format.insertField({.position = FieldPosition::endOfRegion,
                        .reference = column,
                        .content = NewField::copyOfReference,
                        .separatorsVisible = format.areFieldSeparatorsVisible()});
  }
  setColumnCount(table, count + 1);
  table.setInteractiveColumnWidth(count, table.getInteractiveColumnWidth(column));
}

void removeColumn(RyTable& table, int column) {
  const int count = table.getNoOfColumns();
  // The last remaining column can't be removed.
  if (column < 0 || column >= count || count < 2) return;
  for (RyFormat& format : table.formats()) {
    format.deleteField(column);
    moveTreeColumns(format, [column](int own) {
      // With column 1 removed, a mark on 0 stays, one on 1 is cleared and one on 3 becomes 2.
      return own == column ? kNoColumn : own > column ? own - 1 : own;
    });
  }
  setColumnCount(table, count - 1);
  std::vector<Text> widths = table.getItems(RyTable::kInteractiveColumnWidth);
  // The list of widths can be shorter than the number of columns; then there is nothing to erase.
  if (column < std::ssize(widths)) widths.erase(widths.begin() + column);
  table.setItems(RyTable::kInteractiveColumnWidth, widths);
}

void swapColumns(RyTable& table, int one, int other) {
  const int count = table.getNoOfColumns();
  if (std::min(one, other) < 0 || std::max(one, other) >= count) return;
  for (RyFormat& format : table.formats()) {
    format.swapFields(one, other);
    moveTreeColumns(format, [=](int own) { return own == one ? other : own == other ? one : own; });
  }
  const int width = table.getInteractiveColumnWidth(one);
  table.setInteractiveColumnWidth(one, table.getInteractiveColumnWidth(other));
  table.setInteractiveColumnWidth(other, width);
}

void setColumnWidth(RyTable& table, int column, int width) {
  table.setInteractiveColumnWidth(column, width);
  // While this switch is on, the stored widths are ignored, so the new one would have no effect.
  if (table.evaluateYesNoString(RyTable::kStartWithDefaults)) {
    table.setYesNoString(RyTable::kStartWithDefaults, false);
  }
}

// Rows

void completeFormats(RyTable& table) {
  for (RyHighlight& highlight : table.highlights()) {
    if (table.getFormatOf(&highlight)) continue;
    const Text& name = highlight.getName();
    if (!table.getFormat(name)) {
      // Needs the standard list's format as the model. A format that already bears the highlight's
      // name is used instead of a clone.
      table.formats().add(table.formats().cloneElementNamed(*table.getStandardListFormat(), name));
    }
    highlight.setString(RyHighlight::kFormatName, name);
  }
}

void dropUnusedFormats(RyTable& table) {
  // Runs backwards, since a deletion shifts the indexes behind it.
  for (int index = table.formats().size() - 1; index >= 0; --index) {
    RyFormat& format = *table.formats().at(index);
    const bool isUsed = std::ranges::any_of(table.highlights(), [&](const RyHighlight& highlight) {
      return table.getFormatOf(&highlight) == &format;
    });
    if (!isUsed) table.formats().deleteElement(format);
  }
}

bool lacksGroupRows(const RyTable& table, int levels) {
  const auto lacks = [&](TextView id) { return !table.highlights().findById(id); };
  // The IDs count levels from 1, whereas createLevelAppearance counts from 0.
  for (int level = 1; level <= levels; ++level) {
    if (lacks(numberedSection(kGroupedLevelId, level)) ||
        lacks(numberedSection(kCollapsedLevelId, level))) {
      return true;
    }
  }
  return lacks(kHierarchyId) || lacks(kHierarchyCollapsedId);
}

void createGroupRows(RyTable& table, int levels) {
  using enum RyTable::GroupRows;
  // Levels go upwards because each one is modelled on the level above.
  for (int level = 0; level < levels; ++level) {
    table.createLevelAppearance(level, expanded);
    table.createLevelAppearance(level, collapsed);
  }
  table.createHierarchyAppearance(expanded);
  table.createHierarchyAppearance(collapsed);
}

}  // namespace app
