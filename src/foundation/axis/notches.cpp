#include "foundation/axis/notches.h"

#include <algorithm>
#include <utility>

namespace foundation {

bool KlTimeNotchHandler::addSource(KlObject* source) {
  if (!source || places_.contains(source)) return false;
  places_.emplace(source, sources_.emplace(sources_.end(), source));
  isUpToDate_ = false;
  return true;
}

// A drag takes back as many as there are bars, so their notches go together.
bool KlTimeNotchHandler::removeSource(KlObject* source) {
  const auto place = places_.extract(source);
  if (!place) return false;
  if (walked_ == place.mapped()) ++walked_;
  const Ref<KlObject> leaving = std::move(*place.mapped());
  sources_.erase(place.mapped());
  haveSomeLeft_ = true;
  if (sources_.empty()) notches_.clear();
  return true;
}

bool KlTimeNotchHandler::removeAllSources() {
  const bool hadSources = !sources_.empty();
  notches_.clear();
  places_.clear();
  sources_.clear();
  walked_ = sources_.end();
  return hadSources;
}

void KlTimeNotchHandler::addNotch(Seconds time, KlObject* object) {
  if (time && object) notches_.push_back({{time, object}, asked_});
}

void KlTimeNotchHandler::update() {
  if (std::exchange(haveSomeLeft_, false) && isUpToDate_) {
    std::erase_if(notches_, [&](auto& notch) { return !places_.contains(notch.source); });
  }
  if (isUpToDate_) return;
  notches_.clear();
  for (const Ref<KlObject>& source : sources_) {
    asked_ = source.get();
    source->collectTimeMarks(*this);
  }
  std::ranges::stable_sort(notches_, {}, &SourcedNotch::time);
  isUpToDate_ = true;
}

const Notch* KlTimeNotchHandler::findNotchBefore(Seconds time, bool wrap) {
  if (time == 0) return nullptr;
  update();
  const auto found = std::ranges::lower_bound(notches_, time, {}, &SourcedNotch::time);
  if (found != notches_.begin()) return &*std::prev(found);
  return wrap && !notches_.empty() ? &notches_.back() : nullptr;
}

const Notch* KlTimeNotchHandler::findNotchAfter(Seconds time, bool wrap) {
  if (time == 0) return nullptr;
  update();
  const auto found = std::ranges::upper_bound(notches_, time, {}, &SourcedNotch::time);
  if (found != notches_.end()) return &*found;
  return wrap && !notches_.empty() ? &notches_.front() : nullptr;
}

const Notch* KlTimeNotchHandler::findNotch(Direction direction, Seconds time, bool wrap) {
  const Notch* notch =
      direction == Direction::before ? findNotchBefore(time, wrap) : findNotchAfter(time, wrap);
  return notch && notch->time != time ? notch : nullptr;
}

const Notch* KlTimeNotchHandler::findNotchWithin(Direction direction, Seconds time,
                                                 Seconds distance, bool otherSideToo) {
  const Notch* notch = findNotch(direction, time);
  // Nothing on this side ends the search, a notch too far away turns it round.
  if (!notch) return nullptr;
  if (std::max(notch->time, time) - std::min(notch->time, time) <= distance) return notch;
  if (!otherSideToo) return nullptr;
  const Direction other = direction == Direction::before ? Direction::after : Direction::before;
  return findNotchWithin(other, time, distance, false);
}

}  // namespace foundation
