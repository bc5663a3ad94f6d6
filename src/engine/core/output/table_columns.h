#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/geometry.h"

namespace engine {

class YcBand;
class YcChart;

// Which of so many columns a list such as "-2;4,6-8;11-" names, counted from 1. An empty list names
// all, an item that is no number none.
std::vector<bool> parseColumnList(std::u16string_view list, int count);

// The width of the leftmost pane that shows the chart, or 0 when that begins behind the table;
// nothing when no pane shows it.
std::optional<int32_t> tableWidthOnScreen(const YcChart& chart);

// Leaves columns before the time band out of an output, and gives them back as they were.
class TableColumns {
 public:
  explicit TableColumns(YcChart& chart);
  ~TableColumns();

  int count() const { return static_cast<int>(columns().size()); }
  void showOnly(const std::vector<bool>& shown);
  // The column at that distance from the table's start is cut there.
  void cutAt(int32_t width);
  std::optional<int32_t> getCut() const;  // the x at which that column ends now
  void restore();

 private:
  std::vector<YcBand*> columns() const;
  void hide(YcBand& column);

  YcChart& chart_;
  std::vector<Ref<YcBand>> hidden_;
  Ref<YcBand> narrowed_;
  int32_t fullWidth_ = 0;  // of that one
};

}  // namespace engine
