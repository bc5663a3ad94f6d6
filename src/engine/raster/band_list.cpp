/*
 * Keeps the bands of one axis in a gap list and tells each its slot and its drift through settler,
 * which goes along with the changes of that list. Borders of clusters are also kept in a list of
 * their own, from which sections are found by bisection. Each arrival or departure is noted as a
 * shift, so that indexes remembered earlier can be translated.
 */
#include "engine/raster/band_list.h"

#include <algorithm>
#include <ranges>

#include "foundation/core/guards.h"

namespace engine {

// Tells a band that has got a slot where it is, and whether it drifts.
auto BandList::settler() {
  return [this](Ref<YcBand>& band, int slot) {
    band->slot_ = slot;
    band->driftWith(slot >= bands_.gap() ? &drift_ : &YcBand::noDrift);
  };
}

int BandList::firstReaching(int32_t coordinate) const {
  return bands_.partitionPoint([=](const Ref<YcBand>& band) { return band->to() < coordinate; });
}

void BandList::insert(int index, YcBand& band) {
  const OnFailure unlisted([&] { std::erase(clusterBorders_, &band); });
  if (band.is(BandType::clusterBorder)) {
    // sectionOf needs the indexes from before the insertion, so this comes first; if the insertion
    // fails, the guard takes the border out again.
    clusterBorders_.insert(clusterBorders_.begin() + sectionOf(index), &band);
  }
  bands_.insert(index, &band, settler());
  band.list_ = this;
  noteShift({index, 1});
}

Ref<YcBand> BandList::take(int index) {
  Ref<YcBand> band = bands_.take(index, settler());
  band->list_ = nullptr;
  noteShift({index, -1});
  if (band->is(BandType::clusterBorder)) std::erase(clusterBorders_, band.get());
  return band;
}

void BandList::reorder(int first, std::span<const Ref<YcBand>> bands) {
  bands_.moveGapTo(size(), settler());
  for (const Ref<YcBand>& band : bands) {
    bands_[first] = band;
    settler()(bands_[first], first);
    ++first;
  }
  // Counting on with no shifts left makes remembers() deny all earlier numbers, as an order cannot
  // be told by shifts.
  ++changes_;
  shifts_.clear();
}

void BandList::noteShift(Shift shift) noexcept {
  constexpr std::size_t kMostRemembered = 4096;
  ++changes_;
  if (shifts_.size() == kMostRemembered)
    shifts_.erase(shifts_.begin(), shifts_.begin() + kMostRemembered / 2);
  try {
    shifts_.push_back(shift);
  } catch (...) {
    shifts_.clear();
  }
}

int BandList::indexAt(uint64_t changes, int index) const {
  // Undoes the changes, latest first. After an insertion at 3, the present index 5 was 4; after a
  // removal at 3, the present 3 was 4.
  for (uint64_t since = changes_ - changes; const Shift& shift : shifts_ | std::views::reverse) {
    if (since-- == 0) break;
    if (shift.by < 0 ? index >= shift.index : index > shift.index) index -= shift.by;
  }
  return index;
}

int BandList::indexSince(uint64_t changes, int index) const {
  const auto since = static_cast<std::ptrdiff_t>(changes_ - changes);
  for (const Shift& shift : std::span(shifts_).last(since)) {
    if (shift.by > 0 ? index >= shift.index : index > shift.index) index += shift.by;
  }
  return index;
}

void BandList::clear() {
  clusterBorders_.clear();
  while (size() > 0) take(size() - 1);
}

void BandList::driftFrom(int index, int32_t delta) {
  // The last few move by themselves: each printed page pads both ends of the list in turn.
  if (index > bands_.gap() && size() - index < index - bands_.gap()) {
    // With a shared drift of 30, a band at 100 has the origin 70. Under own it becomes 100, a
    // delta of 5 moves it to 105, and back under drift_ the origin is 75. The second loop must
    // run, since own ends with this block.
    uint32_t own = 0;
    for (int i = index; i < size(); ++i) at(i)->driftWith(&own);
    own += delta;
    for (int i = index; i < size(); ++i) at(i)->driftWith(&drift_);
    return;
  }
  bands_.moveGapTo(index, settler());
  drift_ += delta;
}

int BandList::sectionOf(int index) const {
  const auto liesBefore = [&](const YcBand* border) { return indexOf(*border) < index; };
  return static_cast<int>(std::ranges::partition_point(clusterBorders_, liesBefore) -
                          clusterBorders_.begin());
}

std::vector<int> BandList::sectionSizes() const {
  std::vector<int> sizes;
  int start = 0;
  for (const YcBand* border : clusterBorders_) {
    // Borders at 3 and 7 in a list of 10 give the sizes 4, 4 and 2.
    sizes.push_back(indexOf(*border) + 1 - start);
    start += sizes.back();
  }
  sizes.push_back(size() - start);
  return sizes;
}

}  // namespace engine
