/*
 * Keeps a short sorted list of the bars that reach furthest to one side, so that the range of all
 * bars can be told without reading them again. New bars are filtered by limit_, cut down by date
 * and then by letters, and merged with the list; nothing that is dropped reaches beyond limit_.
 * OuterDates joins the lists of both sides to one range.
 */
#include "app/model/chart/dates/outer_bars.h"

#include <algorithm>
#include <functional>

#include "app/grouping/rows/logic_node.h"
#include "foundation/core/kind_cast.h"

namespace app {
namespace {

constexpr std::size_t kShareInReserve = 32;

}  // namespace

// The start is negated so that further out is the larger value on both sides: -100 beats -200.
int64_t OuterBars::dateOf(DateSpan dates) const {
  return side_ == Side::first ? -int64_t{dates.start} : int64_t{dates.end};
}

void OuterBars::clear() {
  bars_.clear();
  limit_ = kNoLimit;
  areTrusted_ = true;
}

bool OuterBars::add(std::span<const DatedNode> nodes, const CountLetters& countLetters) {
  std::vector<Candidate> bars;
  bars.reserve(nodes.size());
  for (const auto& [node, dates] : nodes) {
    const int64_t date = dateOf(dates);
    if (date < limit_.date) continue;
    // Summary bars reach no further than those that they stand for.
    if (auto* const own = foundation::kindCast<RyLogicNode>(node))
      bars.push_back({own, dates, {date, 0}});
  }
  // Settled only while nothing has been dropped: 10,000 bars added to an empty list give 312, and
  // 500 give the minimum of 64.
  if (limit_ == kNoLimit)
    most_ = std::max(2 * kFirstOnes, (bars.size() + bars_.size()) / kShareInReserve);
  const bool areTooMany = bars.size() > most_;
  if (areTooMany) {
    const auto date = [](const Candidate& bar) { return bar.reach.date; };
    const auto last = bars.begin() + static_cast<std::ptrdiff_t>(most_) - 1;
    std::ranges::nth_element(bars, last, std::greater(), date);
    // Bars that share the date of the last place stay for now, since their letters decide between
    // them.
    std::erase_if(bars, [&, end = date(*last)](const Candidate& bar) { return date(bar) < end; });
  }
  if (countLetters)
    for (Candidate& bar : bars) bar.reach.letters = countLetters(*bar.node);
  std::erase_if(bars, [this](const Candidate& bar) { return bar.reach < limit_; });
  if (bars.empty()) return false;

  const bool isAnyOutermost =
      bars_.size() < kFirstOnes || std::ranges::any_of(bars, [this](const Candidate& bar) {
        return bar.reach >= bars_[kFirstOnes - 1].reach;
      });
  for (const auto& [node, dates, reach] : bars_)
    if (node.get()) bars.push_back({node.get(), dates, reach});
  const std::size_t kept = std::min(bars.size(), most_);
  std::ranges::partial_sort(bars, bars.begin() + static_cast<std::ptrdiff_t>(kept), std::greater(),
                            &Candidate::reach);
  // Those cut off reach no further than the last one kept.
  if (areTooMany || kept < bars.size()) limit_ = bars[kept - 1].reach;
  bars.resize(kept);
  bars_.clear();
  for (const auto& [node, dates, reach] : bars) bars_.push_back({node, dates, reach});
  return isAnyOutermost;
}

std::vector<DatedNode> OuterBars::get() const {
  std::vector<DatedNode> nodes;
  for (const Bar& bar : bars_) {
    if (nodes.size() == kFirstOnes) break;
    if (bar.node.get()) nodes.push_back({bar.node.get(), bar.dates});
  }
  return nodes;
}

// While nothing was dropped the list is complete, even if short or empty; after that it takes a
// full set of living bars.
bool OuterBars::areOutermost() const {
  return areTrusted_ && (limit_ == kNoLimit || get().size() == kFirstOnes);
}

bool OuterDates::add(std::span<const DatedNode> nodes,
                     const OuterBars::CountLetters& countLetters) {
  const bool isAnyFirst = first.add(nodes, countLetters);
  return last.add(nodes, countLetters) || isAnyFirst;
}

std::optional<DateSpan> OuterDates::range() const {
  const std::optional<DateSpan> starts = rangeOf(first.get()), ends = rangeOf(last.get());
  return starts && ends ? std::optional(DateSpan{starts->start, ends->end}) : std::nullopt;
}

}  // namespace app
