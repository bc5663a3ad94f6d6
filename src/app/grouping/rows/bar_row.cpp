/*
 * Packs bars into rows by first fit. packIntoRows takes the bars by ascending start, asks a tree
 * of minima for the next row that might accept one, and lets that row's tryPlace decide, as bars
 * already standing there can still be in the way.
 */
#include "app/grouping/rows/bar_row.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace app {
namespace {

// The earliest start that each row can still take, in a tree of minima. Rows that are yet to come
// take everything.
class RowsByEarliestStart {
 public:
  explicit RowsByEarliestStart(std::size_t rows)
      : leaves_(std::bit_ceil(rows)), least_(2 * leaves_) {}

  void set(std::size_t row, uint32_t start) {
    std::size_t node = leaves_ + row;
    least_[node] = start;
    for (node /= 2; node > 0; node /= 2)
      least_[node] = std::min(least_[2 * node], least_[2 * node + 1]);
  }

  // The first row from `row` on that can take this start. There must be one.
  std::size_t find(std::size_t row, uint32_t start) const {
    // Climbs past subtrees whose minimum is too late, then descends, preferring the left child to
    // get the lowest row.
    std::size_t node = leaves_ + row;
    while (least_[node] > start) {
      while (node % 2 == 1) node /= 2;
      ++node;
    }
    while (node < leaves_) node = least_[2 * node] <= start ? 2 * node : 2 * node + 1;
    return node - leaves_;
  }

 private:
  std::size_t leaves_;
  std::vector<uint32_t> least_;
};

}  // namespace

RyBarRow::RyBarRow(std::vector<DateSpan> fixedBars) {
  std::ranges::sort(fixedBars, {}, &DateSpan::start);
  for (const DateSpan& bar : fixedBars) {
    // Overlapping bars merge, touching ones do not: 1-4, 3-6 and 6-8 become 1-6 and 6-8.
    if (fixed_.empty() || bar.start >= fixed_.back().end) {
      fixed_.push_back(bar);
    } else {
      fixed_.back().end = std::max(fixed_.back().end, bar.end);
    }
  }
}

bool RyBarRow::tryPlace(DateSpan bar) {
  const auto ahead = fixed_.begin() + next_;
  const auto behindBar =
      std::ranges::lower_bound(ahead, fixed_.end(), bar.end, {}, &DateSpan::start);
  // With fixed bars 10-20 and 30-40, a bar 20-30 finds 30-40 behind it and the gap starting at 20,
  // so it fits. A refusal changes nothing.
  const uint32_t gapStart = behindBar == ahead ? filledUntil_ : std::prev(behindBar)->end;
  if (bar.start < gapStart) return false;
  next_ = behindBar - fixed_.begin();
  filledUntil_ = std::max(bar.start, bar.end);
  return true;
}

std::vector<int> packIntoRows(std::span<const DateSpan> bars, std::vector<RyBarRow> rows) {
  std::vector<std::size_t> byStart(bars.size());
  std::iota(byStart.begin(), byStart.end(), 0);
  std::ranges::stable_sort(byStart, {}, [&](std::size_t bar) { return bars[bar].start; });

  // Each bar opens at most one row, so an untouched leaf with minimum 0 is left for every search.
  RowsByEarliestStart candidates(rows.size() + bars.size());
  std::vector<int> rowOfBar(bars.size());
  for (const std::size_t bar : byStart) {
    std::size_t row = 0;
    for (;; ++row) {
      // Bars 0-5, 3-8 and 5-9 get rows 0, 1 and 0.
      row = candidates.find(row, bars[bar].start);
      if (row == rows.size()) rows.emplace_back();
      if (rows[row].tryPlace(bars[bar])) break;
    }
    candidates.set(row, rows[row].earliestStart());
    rowOfBar[bar] = static_cast<int>(row);
  }
  return rowOfBar;
}

}  // namespace app
