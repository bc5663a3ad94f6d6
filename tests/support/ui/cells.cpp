/*
 * Supplies tests of editable cells with values to put in and a way to compare what comes out.
 * otherContents() picks by the kind of the present content a value that differs from it, and
 * areEqual() compares highlights by their settings, where all other contents use plain equality.
 */
#include "support/ui/cells.h"

#include "app/elements/highlight.h"

namespace support {

using namespace ui;
using app::RyHighlight;

std::vector<CellContent> otherContents(const ColumnCell& cell) {
  if (!cell.enabled || !cell.set || !cell.get) return {};
  const CellContent present = cell.get();
  std::vector<CellContent> others;
  if (cell.offer) {
    // The present choice is among these; the erase at the end takes it out.
    for (const auto& choice : cell.offer()) others.push_back(choice.value);
  } else if (const bool* const isOn = std::get_if<bool>(&present)) {
    others = {!*isOn};
  } else if (const int* const number = std::get_if<int>(&present)) {
    // The maximum, or the minimum when the cell is there already. If both limits are the same, the
    // erase leaves nothing.
    others = {*number == cell.limits.maximum ? cell.limits.minimum : cell.limits.maximum};
  } else if (std::holds_alternative<Text>(present)) {
    others = {Text(cell.dateFormat.empty() ? u"a, b" : u"17.03.2027;00:00:00;")};
  } else if (CellValue value = std::get<CellValue>(present); true) {
    // Works on a copy of the value, and changes whichever kind it holds.
    if (auto* const color = std::get_if<ColorValue>(&value)) color->color = 0xFF102030;
    if (auto* const font = std::get_if<FontValue>(&value)) {
      font->face = u"Courier New";
      font->size = 17;
      font->style = 4;
    }
    if (auto* const look = std::get_if<HighlightValue>(&value)) {
      // The highlight is shared and constant, so a copy is changed and put in its place.
      RyHighlight changed(**look);
      changed.setLineThickness(3);
      changed.setString(RyHighlight::kLineColor, u"RGB(10,20,30)");
      changed.setString(RyHighlight::kPatternBackground, u"RGB(40,50,60)");
      *look = std::make_shared<const RyHighlight>(changed);
    }
    others = {value};
  }
  std::erase(others, present);
  return others;
}

bool areEqual(const CellContent& one, const CellContent& other) {
  const auto lookOf = [](const CellContent& content) {
    const auto* const value = std::get_if<CellValue>(&content);
    const auto* const look = value ? std::get_if<HighlightValue>(value) : nullptr;
    return look ? look->get() : nullptr;
  };
  const RyHighlight* const mine = lookOf(one);
  const RyHighlight* const theirs = lookOf(other);
  if (!mine || !theirs) return one == other;
  // Copies just the line or just the fill onto fresh highlights, so that differences in the other
  // part don't count. One matching part is enough.
  const auto isSame = [&](auto copy) {
    RyHighlight a, b;
    copy(*mine, a);
    copy(*theirs, b);
    return a.hasSameSettings(b);
  };
  return isSame(copyLine) || isSame(copyFill);
}

}  // namespace support
