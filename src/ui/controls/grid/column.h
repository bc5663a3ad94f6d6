#pragma once

#include <unordered_set>
#include <vector>

#include "ui/controls/dialog/spin.h"
#include "ui/controls/grid/cell.h"
#include "ui/controls/grid/column_traits.h"

namespace ui {

struct ComboEntry {
  Text text = {};
  std::int64_t data = 0;
  CellValue value = {};
};

// The entries of a column's list. Texts are looked for whatever their case.
class ComboEntries {
 public:
  int size() const { return static_cast<int>(entries_.size()); }
  const ComboEntry& at(int index) const { return inOrder().at(index); }
  bool contains(TextView text) const;
  // The entry with this text, or else the first that begins with it; −1 without one.
  int find(TextView text) const;

  void add(ComboEntry entry);
  void remove(TextView text);
  void clear();
  // By the code units of their texts, when they are next read.
  void keepSorted(bool sorted) { keepsSorted_ = sorted; }

 private:
  const std::vector<ComboEntry>& inOrder() const;
  int findWhole(TextView text) const;

  mutable std::vector<ComboEntry> entries_;
  mutable bool isSorted_ = true;
  bool keepsSorted_ = false;
  std::unordered_multiset<Text> capitals_;
};

// What the values of a column are, in a RyGridCtrl. Its header tells how each is edited.
enum class ColumnKind {
  plain,
  color,
  colorOrNone,
  translucentColor,
  translucentColorOrNone,
  font,
  fontWithoutColor,
  lineList,
  lineDialog,
  patternList,
  patternDialog,
  translucentPatternDialog,
  patternDialogOrNone,
  position,
  predecessorSymbol,
  successorSymbol,
  layerShape,
  dataTable,
  dateTime,
  dateTimeOrNone,
  time,
  timeOrNone,
};

struct GridColumn {
  static constexpr int kNoId = -1;

  Text heading;
  Align alignment = Align::near;  // of the heading
  int id = kNoId;                 // the owner's, such as that of the property which it shows
  Traits traits = Traits::none;
  ColumnKind kind = ColumnKind::plain;
  bool isMapped = false;  // its cells have a button for their map

  ComboEntries entries;
  std::optional<KlBASpinControlInfo> spin;
  int maxChecked = 1;  // for `limitedChecks`

  Argb cellColor = 0;
  Argb headingColor = 0;
  Argb lineColor = 0;  // of connectors
  Text connectorText;  // a cell with this text shows only the connector
};

}  // namespace ui
