/*
 * Packs extents into sub-rows by first fit. packSubRows takes items sorted by isPackedBefore and
 * hands each run of one key to a SubRowPacker, which asks its YcBarRows for room, with liesBefore
 * deciding what is clear. The rows keep pointers into the caller's items, which must therefore
 * stay in place during the packing. anyOverlap places nothing and only compares extents pair by
 * pair.
 */
#include "engine/core/bars/first_fit.h"

#include <algorithm>
#include <functional>
#include <queue>
#include <set>
#include <tuple>
#include <utility>

namespace engine {
namespace {

RowPlace startOf(const BarExtent& extent) { return {extent.box.x1, extent.dates.start}; }
RowPlace endOf(const BarExtent& extent) { return {extent.box.x2, extent.dates.end}; }

// Extents that lie clear of each other, from left to right.
class YcBarRow {
 public:
  explicit YcBarRow(Touching touching) : touching_(touching) {}

  // The member that is in its way, or null.
  const BarExtent* findObstacle(const BarExtent& extent) const {
    // One member is enough to test: all before it end clear of the extent, and all after it start
    // farther right. With members 10-20 and 40-50, the extent 25-35 fits before the second, while
    // 25-45 is stopped by it.
    const auto next = firstNotBefore(extent);
    const bool fits =
        next == members_.end() || liesBefore(endOf(extent), startOf(**next), touching_);
    return fits ? nullptr : *next;
  }
  // Keeps the members sorted, provided that findObstacle has found nothing in the way.
  void add(const BarExtent& extent) { members_.insert(firstNotBefore(extent), &extent); }

  // All of them or none.
  bool tryAddAll(std::span<const PackItem> items) {
    // Each item is also tested against those of the group just added, so a group that overlaps
    // itself fits nowhere. On failure these are taken out again by address.
    for (std::size_t i = 0; i < items.size(); ++i) {
      if (findObstacle(items[i].extent)) {
        for (const PackItem& added : items.first(i)) std::erase(members_, &added.extent);
        return false;
      }
      add(items[i].extent);
    }
    return true;
  }

 private:
  std::vector<const BarExtent*>::const_iterator firstNotBefore(const BarExtent& extent) const {
    return std::ranges::partition_point(members_, [&](const BarExtent* member) {
      return liesBefore(endOf(*member), startOf(extent), touching_);
    });
  }

  Touching touching_;
  std::vector<const BarExtent*> members_;
};

// Items of one key come from left to right. A sub-row that has taken one, or turned one away, is
// not asked again until they have passed the member that it has there.
class SubRowPacker {
 public:
  explicit SubRowPacker(Touching touching) : touching_(touching) {}

  // The items start at the left again.
  void restart() { reopenBefore(INT64_MAX); }

  int place(const BarExtent& extent) {
    // A sub-row taken up to 20 is asked again from 21 on or, if dates may decide, from 20 on. The
    // sum is made in 64 bits because x1 may be the largest int32_t.
    reopenBefore(int64_t{extent.box.x1} + (touching_ == Touching::always ? 0 : 1));
    while (!open_.empty()) {
      const int row = open_.extract(open_.begin()).value();
      const BarExtent* const obstacle = rows_[row].findObstacle(extent);
      if (!obstacle) return put(extent, row);
      // The sub-row waits until the items have passed the obstacle, which may be a bar of an
      // earlier key farther right.
      busy_.emplace(obstacle->box.x2, row);
    }
    return put(extent, newRow());
  }

  // Into the first sub-row that takes them all, else into a new one as far as they fit.
  void placeGroup(std::span<const PackItem> group, std::vector<int>& result) {
    // Sub-rows that take the group stay open, which does no harm as place() looks for obstacles
    // itself.
    for (std::size_t row = 0; row < rows_.size(); ++row) {
      if (rows_[row].tryAddAll(group)) {
        result.insert(result.end(), group.size(), static_cast<int>(row));
        return;
      }
    }
    // The new sub-row is kept out of open_ until the group is done, so place() does not offer it
    // to items that it has just turned away.
    const int own = newRow();
    for (const PackItem& item : group) {
      result.push_back(rows_[own].tryAddAll({&item, 1}) ? own : place(item.extent));
    }
    open_.insert(own);
  }

 private:
  // The new sub-row is in neither open_ nor busy_; the caller must enter it in one, or place()
  // will not find it again.
  int newRow() {
    rows_.emplace_back(touching_);
    return static_cast<int>(rows_.size()) - 1;
  }
  int put(const BarExtent& extent, int row) {
    rows_[row].add(extent);
    busy_.emplace(extent.box.x2, row);
    return row;
  }
  void reopenBefore(int64_t x) {
    for (; !busy_.empty() && busy_.top().first < x; busy_.pop()) open_.insert(busy_.top().second);
  }

  using BusyRow = std::pair<int32_t, int>;  // until which x, and the sub-row

  Touching touching_;
  std::vector<YcBarRow> rows_;
  std::set<int> open_;
  std::priority_queue<BusyRow, std::vector<BusyRow>, std::greater<>> busy_;
};

}  // namespace

bool liesBefore(RowPlace first, RowPlace second, Touching touching) {
  // Equal places are clear only if dates may decide, the first has a time and that is not after
  // the second's: an end at 100 and a start at 100 are clear, an end without time is not.
  if (first.x != second.x || touching == Touching::always) return first.x < second.x;
  return first.time != 0 && first.time <= second.time;
}

bool isPackedBefore(const PackItem& a, const PackItem& b) {
  const auto rank = [](const PackItem& item) {
    const RectWd& box = item.extent.box;
    // Values are widened before they are negated, since the smallest int32_t has no positive
    // counterpart. For one key and x1 = 10, the ends 10, 50 and 20 come in just this order.
    return std::tuple(-int64_t{item.key}, box.x1, box.x1 != box.x2, -int64_t{box.x2},
                      item.sequence);
  };
  return rank(a) < rank(b);
}

// The result at i belongs to the item at i. Under one key the extents 10-30, 20-40 and 35-50 get
// 0, 1 and 0, as the first sub-row is free again at 35.
std::vector<int> packSubRows(std::span<const PackItem> items, Touching touching, bool groupByKey) {
  SubRowPacker packer(touching);
  std::vector<int> subRows;
  subRows.reserve(items.size());
  while (!items.empty()) {
    const int32_t key = items.front().key;
    const auto run = items.first(
        std::ranges::find_if(items, [key](const PackItem& item) { return item.key != key; }) -
        items.begin());
    // The next key starts at the left again, where sub-rows that are still busy farther right may
    // have room.
    packer.restart();
    if (groupByKey && key != 0) {
      packer.placeGroup(run, subRows);
    } else {
      for (const PackItem& item : run) subRows.push_back(packer.place(item.extent));
    }
    items = items.subspan(run.size());
  }
  return subRows;
}

bool anyOverlap(std::vector<BarExtent> extents, Touching touching) {
  // Sorting by x1 lets the inner loop stop at the first extent that starts right of this one's
  // end.
  std::ranges::sort(extents, {}, [](const BarExtent& extent) {
    return std::pair(extent.box.x1, extent.dates.start);
  });
  for (auto first = extents.begin(); first != extents.end(); ++first) {
    for (auto later = first + 1; later != extents.end() && later->box.x1 <= first->box.x2;
         ++later) {
      if (touches(along(first->box, Axis::y), along(later->box, Axis::y)) &&
          liesBefore(startOf(*first), endOf(*later), touching)) {
        return true;
      }
    }
  }
  return false;
}

}  // namespace engine
