/*
 * Groups the bands of a net chart's rank axis into layout ranks, by a key taken from the nodes in
 * them. The list of ranks owns them and is sorted by their first bands, while two maps of plain
 * pointers lead to a rank from its key and from a band; what adds or removes a band must keep all
 * three in step. Placing and removing nodes changes one band at a time, and regrouping rebuilds
 * everything. Separators and titles follow these changes. Loading fills only the list, so
 * reorganize() must run before the maps can be used.
 */
#include "engine/netchart/net/layout_ranks.h"

#include <algorithm>

#include "calendar/time_math.h"
#include "calendar/times.h"
#include "engine/core/data/data_container.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Both kinds of time give the same type of key. Null and other kinds of object give the empty key.
RankKey keyOfValue(const KlObject* value) {
  if (const auto* const number = dynamic_cast<const KlInteger*>(value)) return number->value();
  if (const auto* const text = dynamic_cast<const KlString*>(value)) {
    return std::u16string(text->view());
  }
  if (const auto* const time = dynamic_cast<const KlTime*>(value)) return time->value();
  if (const auto* const time = dynamic_cast<const calendar::GsUniqueTime*>(value)) {
    return time->getSeconds();
  }
  return {};
}

// Undoes keyOfValue, so that the value stored in a rank leads back to its entry in byKey_.
Ref<KlObject> valueOfKey(const RankKey& key, KlSystem* system) {
  if (const auto* const number = std::get_if<int32_t>(&key)) return make<KlInteger>(*number);
  if (const auto* const time = std::get_if<Seconds>(&key)) return make<KlTime>(system, *time);
  if (const auto* const text = std::get_if<std::u16string>(&key)) return make<KlString>(*text);
  return nullptr;
}

// Days and shorter periods begin by the local clock.
Seconds startOfPeriod(Seconds time, int32_t code, const LocalClock& clock) {
  const auto [count, unitCode] = calendar::splitResolutionCode(code);
  const auto unit = static_cast<TimeUnit>(unitCode);
  if (unit == TimeUnit::quarter) return clock.truncateToUnit(time, 3 * count, TimeUnit::month);
  if (unit < TimeUnit::day) return clock.truncateToUnit(time, count, unit);
  const Seconds local = clock.getLocalSeconds(time);
  const Seconds start = clock.truncateToUnit(local, count, unit);
  // Taking the elapsed local time from `time` keeps the result on the scale of `time`: at 14:40
  // local, an hour begins 40 minutes earlier. For a day that would fail when the clock has changed
  // since midnight. With an hour skipped, noon is 11 hours after midnight, not 12, so the clock is
  // asked for the start.
  return unit == TimeUnit::day ? clock.startOfDay(clock.dayOf(time)) : time - (local - start);
}

RankKey keyOfField(const YcDataContainer& data, const LayoutRankKey& rule) {
  if (rule.entry < 0 || data.getEntryKind(rule.entry) == EntryKind::none) return {};
  switch (ExtraValueType{rule.type}) {
    case ExtraValueType::text:
      return std::u16string(data.getEntryText(rule.entry).view());
    case ExtraValueType::time: {
      const Seconds time = data.getTimeValue(rule.entry);
      // Time 0 counts as no time and leaves the choice to the extra value, whereas the number 0 is
      // a key like any other.
      if (time == 0) return {};
      return startOfPeriod(time, rule.timeUnit, KlBaseSystem::of(data.getSystem()).clock);
    }
    default:
      // With a divisor of 10, values from 20 to 29 share key 2, and -9 to 9 share key 0, as
      // division cuts toward zero. A divisor of 0 counts as 1.
      return limited(int64_t{data.getLongValue(rule.entry)} / (rule.divisor ? rule.divisor : 1));
  }
}

const YcProjectNode* nodeShownBy(const YcGraphObject& object) {
  const auto* const area = dynamic_cast<const YcAreaObject*>(&object);
  return area ? dynamic_cast<const YcProjectNode*>(area->getOwner()) : nullptr;
}

// A bundle has no data, and no say in the rank that it lies in.
bool hasKey(const YcProjectNode& node) { return !node.isKindOf(YcBundleNode::classId); }

// The key of the first node in the band, unless one of them has the `usual` one.
std::optional<RankKey> keyOfBand(YcBand& band, const std::optional<RankKey>& usual = {}) {
  const auto* const nodes = dynamic_cast<YcGraphObjBand*>(band.getNodeBand());
  std::optional<RankKey> first;
  for (int i = 0; nodes && i < nodes->objects().size(); ++i) {
    const YcProjectNode* const node = nodeShownBy(*nodes->objects().at(i));
    if (!node || !hasKey(*node)) continue;
    RankKey key = getLayoutRankKey(*node);
    if (!usual || key == usual) return key;
    if (!first) first = std::move(key);
  }
  return first;
}

int indexOfBand(const Ref<YcBand>& band) { return band->getRaster().getBandIndex(*band); }

void showSeparator(YcBand& band, SeparatorKind kind) {
  if (band.look.separators == kind) return;
  YcChart& chart = *band.getChart();
  // Repainted before and after, since the geometry is asked anew once the separators have changed.
  chart.invalidateRectWd(band.getSeparatorGeometry().rect, band.getSeparatorGeometry().lineWidth);
  band.look.separators = kind;
  chart.invalidateRectWd(band.getSeparatorGeometry().rect, band.getSeparatorGeometry().lineWidth);
}

}  // namespace

RankKey getLayoutRankKey(const YcProjectNode& node) {
  const YcProject* const project = node.getProject();
  if (!project || project->layoutRankKey.type <= int(ExtraValueType::none)) return {};
  const YcDataContainer* const data = node.getDC(project->layoutRankKey.container);
  const RankKey key = data ? keyOfField(*data, project->layoutRankKey) : RankKey();
  // The extra value is reached only if the project names a type of key; without one, all nodes
  // have the empty key.
  return key != RankKey() ? key : keyOfValue(project->getExtraValue(node));
}

RankKey keyOf(const YcLayoutRankBandElement& rank) { return keyOfValue(rank.getValue()); }

LayoutRanks::LayoutRanks(YcNetChart& chart) : chart_(chart) {}
LayoutRanks::~LayoutRanks() = default;

const YcLayoutRankBandElement* LayoutRanks::find(const YcBand& band, bool nearest) const {
  if (const auto own = byBand_.find(band.getRootBand()); own != byBand_.end()) return own->second;
  // If the first rank begins at band 3 and the last ends at band 9, band 1 counts to the first and
  // band 12 to the last. A band between them without a rank gives null.
  if (!nearest || ranks_.empty()) return nullptr;
  const int index = chart_.getRaster().getBandIndex(band);
  if (index < indexOfBand(ranks_.front()->bands.front())) return ranks_.front().get();
  return index > indexOfBand(ranks_.back()->bands.back()) ? ranks_.back().get() : nullptr;
}

// Bands

void LayoutRanks::noteNodePlaced(YcBand& band, const YcProjectNode& node) {
  if (hasKey(node) && !find(band))
    assignBandToLayoutRank(*band.getRootBand(), getLayoutRankKey(node));
}

void LayoutRanks::updateLayoutRankOfBand(YcBand& band) {
  const Rank* const rank = find(band);
  if (!rank) return;
  // The key is a copy, because the rank may be gone after the band has left it. Without a key the
  // band stays outside all ranks.
  const std::optional<RankKey> key = keyOfBand(*band.getRootBand(), keyOf(*rank));
  if (key == keyOf(*rank)) return;
  removeBandFromLayoutRank(*band.getRootBand());
  if (key) assignBandToLayoutRank(*band.getRootBand(), *key);
}

// The band must be in no rank yet: nothing here takes it out of an earlier one. Callers pass root
// bands, as find() looks them up.
void LayoutRanks::assignBandToLayoutRank(YcBand& band, const RankKey& key) {
  const auto known = byKey_.find(key);
  Rank& rank = known != byKey_.end() ? *known->second : addRank(band, key);
  if (known != byKey_.end()) {
    const auto place = std::ranges::lower_bound(rank.bands, indexOfBand(&band), {}, indexOfBand);
    rank.bands.insert(place, &band);
    if (rank.bands.front() == &band) sortIn(rank);
  }
  byBand_[&band] = &rank;
  if (borderMode_ != 0) showSeparator(band, separatorOf(rank, band));
  showSeparators(rank);
}

LayoutRanks::Rank& LayoutRanks::addRank(YcBand& band, const RankKey& key) {
  // The rank needs its band from the start, since sortIn reads the first one. References to it
  // outlast the sorting, which moves only the Refs.
  Rank& rank = *ranks_.emplace_back(make<Rank>(valueOfKey(key, chart_.getSystem()).get(), &band));
  byKey_[key] = &rank;
  sortIn(rank);
  for (const Ref<YcLayoutRankBorderBox>& box : chart_.objectsOf<YcLayoutRankBorderBox>()) {
    if (box->isPlaced()) box->makeRankTitle(rank);
  }
  return rank;
}

// It is new, or has another first band. Mostly it belongs near the end.
void LayoutRanks::sortIn(Rank& rank) {
  const auto firstIndex = [](const Ref<Rank>& each) { return indexOfBand(each->bands.front()); };
  const Ref<Rank> held = &rank;
  // The rank must be in the list, as base() - 1 turns the reverse hit into the element itself. It
  // is taken out first so that the search runs over a sorted list, and `held` keeps it alive
  // meanwhile.
  ranks_.erase(std::find(ranks_.rbegin(), ranks_.rend(), held).base() - 1);
  ranks_.insert(std::ranges::lower_bound(ranks_, firstIndex(held), {}, firstIndex), held);
}

void LayoutRanks::removeBandFromLayoutRank(YcBand& band) {
  const auto entry = byBand_.extract(&band);
  if (!entry) return;
  const Ref<Rank> rank = entry.mapped();
  const bool wasFirst = rank->bands.front() == &band;
  if (borderMode_ != 0) showSeparator(band, SeparatorKind::none);
  std::erase(rank->bands, &band);
  if (rank->bands.empty()) {
    const auto named = byKey_.find(keyOf(*rank));
    // Loaded ranks can share a key, and then the entry may belong to another rank, which must keep
    // it.
    if (named != byKey_.end() && named->second == rank.get()) byKey_.erase(named);
    std::erase(ranks_, rank);
  } else if (wasFirst) {
    sortIn(*rank);
  }
  showSeparators(*rank);
}

// Nothing is repainted here. The maps go before the list, which holds the ranks that they point
// to.
void LayoutRanks::clear() {
  for (const Ref<Rank>& rank : ranks_) {
    for (const Ref<YcBand>& band : rank->bands) {
      if (borderMode_ != 0) band->look.separators = SeparatorKind::none;
    }
  }
  byBand_.clear();
  byKey_.clear();
  ranks_.clear();
}

void LayoutRanks::regroup() {
  clear();
  for (YcBand* const band : chart_.getRaster().bands(chart_.getRankAxis())) {
    if (const std::optional<RankKey> key = keyOfBand(*band)) assignBandToLayoutRank(*band, *key);
  }
  chart_.invalidateAll();
}

// Separators

SeparatorKind LayoutRanks::separatorOf(const Rank& rank, const YcBand& band) const {
  // For ranks over bands 1, 2 and 3, band 1 has the line at its start, and bands 2 and 3 have one
  // at their ends if band 3 is a rank of its own.
  const bool atStart = borderMode_ != 0 && ranks_.front() == &rank && rank.bands.front() == &band;
  const bool atEnd = borderMode_ != 0 && rank.bands.back() == &band;
  if (atStart) return atEnd ? SeparatorKind::both : SeparatorKind::atStart;
  return atEnd ? SeparatorKind::atEnd : SeparatorKind::none;
}

// One band has come or gone: only those near the ends of its rank, and of the first two, can
// change.
void LayoutRanks::showSeparators(const Rank& changed) {
  if (borderMode_ == 0) return;
  const auto atEndsOf = [&](const Rank& rank) {
    const int count = static_cast<int>(rank.bands.size());
    // A band added at either end pushes the former end band to place 1 or count - 2, where it must
    // lose its line. In the same way, a new first rank pushes the former one to second place.
    // Places met twice cost nothing, as showSeparator stops at an unchanged kind.
    for (const int i : {0, 1, count - 2, count - 1}) {
      if (i >= 0 && i < count) showSeparator(*rank.bands[i], separatorOf(rank, *rank.bands[i]));
    }
  };
  atEndsOf(changed);
  for (std::size_t i = 0; i < 2 && i < ranks_.size(); ++i) atEndsOf(*ranks_[i]);
}

void LayoutRanks::setBorderMode(int32_t mode) {
  if (std::exchange(borderMode_, mode) == mode) return;
  for (const Ref<Rank>& rank : ranks_) {
    for (const Ref<YcBand>& band : rank->bands) band->look.separators = separatorOf(*rank, *band);
  }
  chart_.invalidateAll();
}

// Titles

void LayoutRanks::makeTitles(YcBox& box) {
  auto* const titles = dynamic_cast<YcLayoutRankBorderBox*>(&box);
  if (!titles) return;
  for (const Ref<Rank>& rank : ranks_) titles->makeRankTitle(*rank);
}

void LayoutRanks::dropTitles(const YcBox& box) {
  for (const Ref<Rank>& rank : ranks_) rank->dropTitle(box);
}

// Files

void LayoutRanks::fields(Fields& f) {
  f.i32(borderMode_);
  f.since(28, 3, 2001).elements(ranks_, [&](Ref<Rank>& rank) {
    if (f.loading()) rank = make<Rank>();
    rank->fieldsWithin(f);
  });
}

void LayoutRanks::adoptRanksOfOldBoxes() {
  for (const Ref<YcLayoutRankBorderBox>& box : chart_.objectsOf<YcLayoutRankBorderBox>()) {
    if (box->loadedBorderMode) borderMode_ = *box->loadedBorderMode;
    std::vector<Ref<Rank>> loaded = std::exchange(box->loadedRanks, {});
    // The first ranks found win, those of the chart itself before those of a box. The ranks of
    // later boxes are dropped, while the last border mode found is the one that stays.
    if (ranks_.empty()) ranks_ = std::move(loaded);
  }
}

void LayoutRanks::reorganize() {
  adoptRanksOfOldBoxes();
  for (const Ref<Rank>& rank : ranks_) {
    // A band belongs to one rank, and to this chart.
    std::erase_if(rank->bands, [&](const Ref<YcBand>& band) {
      // The membership test comes first, so a foreign band never enters the map. A band listed
      // twice stays with the rank that came first.
      return chart_.getRaster().bands(band->getOrientation()).indexOf(*band) < 0 ||
             !byBand_.try_emplace(band.get(), rank.get()).second;
    });
    // Of two ranks with one key, the first gets the bands that come later; the second stays with
    // those it has.
    if (!rank->bands.empty()) byKey_.try_emplace(keyOf(*rank), rank.get());
  }
  // Empty ranks can go now without leaving pointers behind, since neither map has an entry for
  // them.
  std::erase_if(ranks_, [](const Ref<Rank>& rank) { return rank->bands.empty(); });
}

}  // namespace engine
