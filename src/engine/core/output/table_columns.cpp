/*
 * Decides how much of the table before a chart's time band reaches an output. Either a column list
 * is parsed into one flag per column, or a width is measured on the leftmost pane on screen; flags
 * hide whole bands, a width hides or narrows them from the right. TableColumns remembers the bands
 * that it changed, so that restore() can undo both. It has room for one narrowed band and its
 * width, so restore() has to come before another cut.
 */
#include "engine/core/output/table_columns.h"

#include <algorithm>

#include "engine/core/chart/parent_chart.h"
#include "engine/core/views/chart_view.h"
#include "engine/raster/raster.h"
#include "foundation/core/text.h"

namespace engine {
namespace {

// Anything but a digit after the blanks gives nothing, a minus sign included. That is how "-2"
// comes to have no first number in parseColumnList().
std::optional<int32_t> leadingNumberOf(std::u16string_view text) {
  const std::size_t digit = text.find_first_not_of(u' ');
  if (digit == text.npos || text[digit] < u'0' || text[digit] > u'9') return {};
  return KlString(text).toLong();
}

int32_t endOfTable(const YcChart& chart) {
  for (const YcBand* const column : chart.getRaster().bands(Axis::column)) {
    if (column->is(BandType::time)) return column->from();
  }
  return INT32_MAX;
}

}  // namespace

std::vector<bool> parseColumnList(std::u16string_view list, int count) {
  std::vector<bool> named(count, list.empty());
  while (!list.empty()) {
    const std::u16string_view item = list.substr(0, list.find_first_of(u";,"));
    // The last item has no separator behind it, hence the limit.
    list.remove_prefix(std::min(item.size() + 1, list.size()));
    const std::size_t dash = item.find(u'-');
    const std::optional<int32_t> first = leadingNumberOf(item);
    // With a count of 12, "4" runs from 4 to 4, "-2" from 1 to 2 and "11-" from 11 to 12. An item
    // with neither number nor dash ends at 0, so nothing is marked.
    const int32_t last = dash == item.npos ? first.value_or(0)
                                           : leadingNumberOf(item.substr(dash + 1)).value_or(count);
    for (int32_t column = std::max(first.value_or(1), 1); column <= std::min(last, count);
         ++column) {
      named[column - 1] = true;
    }
  }
  return named;
}

std::optional<int32_t> tableWidthOnScreen(const YcChart& chart) {
  // Charts that are printed together have their tables as wide as the first one's.
  const YcParentChart* const parent = chart.getParentChart();
  const YcChart& shown = parent ? *parent->getChildren().front() : chart;
  const KlCanvas* leftmost = nullptr;
  for (const YcView* const view : shown.getViews()) {
    const auto* const pane = dynamic_cast<const YcChartView*>(view);
    if (!pane || !pane->getParentView()) continue;
    const KlCanvas& canvas = pane->getCanvas();
    if (!leftmost || canvas.getRectDv().x < leftmost->getRectDv().x) leftmost = &canvas;
  }
  if (!leftmost) return {};
  if (leftmost->getOrigin(OriginLevel::startBands).x >= endOfTable(shown)) return 0;
  // Rounds down to an even number: 301 becomes 300.
  return leftmost->lengthDvToWdX(leftmost->getRectDv().width) / 2 * 2;
}

TableColumns::TableColumns(YcChart& chart) : chart_(chart) {}
TableColumns::~TableColumns() = default;

// The raster's order is kept: showOnly() matches flags by index, and cutAt() starts from the last.
std::vector<YcBand*> TableColumns::columns() const {
  std::vector<YcBand*> found;
  for (YcBand* const band : chart_.getRaster().bands(Axis::column)) {
    if (band->is(BandType::time)) break;
    if (band->is(BandType::content | BandType::table)) found.push_back(band);
  }
  return found;
}

void TableColumns::hide(YcBand& column) {
  hidden_.emplace_back(&column);
  column.setHiddenFlag(true);
  chart_.getRaster().updateBandWidth(&column);
}

void TableColumns::showOnly(const std::vector<bool>& shown) {
  const std::vector<YcBand*> all = columns();
  for (std::size_t index = 0; index < all.size(); ++index) {
    // at() throws if there are fewer flags than columns; count() tells how many are needed.
    if (!shown.at(index)) hide(*all[index]);
  }
}

void TableColumns::cutAt(int32_t width) {
  const std::vector<YcBand*> all = columns();
  if (all.empty()) return;
  // Added in 64 bits, since the sum can exceed 32.
  const int32_t end = limited(int64_t{all.front()->from()} + width);
  // With columns 0-100, 100-250 and 250-300 and a width of 180, the third is hidden, the second
  // narrowed to 80, and the first ends the loop.
  for (auto column = all.rbegin(); column != all.rend() && (*column)->to() > end; ++column) {
    YcBand& band = **column;
    if (band.from() >= end) {
      hide(band);
      continue;
    }
    narrowed_ = &band;
    fullWidth_ = band.getWidth();
    band.setWidth(end - band.from());
    chart_.getRaster().remeasureBand(&band);
  }
}

std::optional<int32_t> TableColumns::getCut() const {
  return narrowed_ ? std::optional(narrowed_->to()) : std::nullopt;
}

void TableColumns::restore() {
  YcRaster& raster = chart_.getRaster();
  if (narrowed_ && narrowed_->isInRaster()) {
    narrowed_->setWidth(fullWidth_);
    raster.remeasureBand(narrowed_.get());
  }
  narrowed_ = nullptr;
  for (const Ref<YcBand>& band : hidden_) {
    band->setHiddenFlag(false);
    // A band may have left the raster meanwhile; its flag is cleared all the same, but there is
    // nothing to measure.
    if (band->isInRaster()) raster.remeasureBand(band.get());
  }
  hidden_.clear();
}

}  // namespace engine
