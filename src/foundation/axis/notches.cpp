#include "foundation/axis/notches.h"

#include <algorithm>
#include <utility>

namespace foundation {

bool KlTimeNotchHandler::addSource(KlObject* source) {
  if (!source || places_.contains(source)) return false;
  places_.emplace(source, sources_.emplace(sources_.end(), source));
  changed_.insert(source);
  return true;
}

bool KlTimeNotchHandler::removeSource(KlObject* source) {
  const auto place = places_.extract(source);
  if (!place) return false;
  if (walked_ == place.mapped()) ++walked_;
  changed_.insert(source);
  sources_.erase(place.mapped());
  return true;
}

bool KlTimeNotchHandler::removeAllSources() {
  const bool hadSources = !sources_.empty();
  notches_.clear();
  places_.clear();
  changed_.clear();
  sources_.clear();
  walked_ = sources_.end();
  return hadSources;
}

void KlTimeNotchHandler::sourceMayHaveChanged(const KlObject& object) {
  if (!haveAllChanged_ && places_.contains(&object)) changed_.insert(&object);
}

void KlTimeNotchHandler::addNotch(Seconds time, const KlObject* object) {
  if (time && object) notches_.push_back({{time, object}, asked_});
}

// Mostly a few change among very many.
void KlTimeNotchHandler::update() {
  const bool haveAll = std::exchange(haveAllChanged_, false);
  const auto changed = std::exchange(changed_, {});
  if (!haveAll && changed.empty()) return;
  const auto hasChanged = [&](const KlObject* source) {
    return haveAll || changed.contains(source);
  };
  std::erase_if(notches_, [&](const SourcedNotch& notch) { return hasChanged(notch.source); });
  const std::ptrdiff_t kept = std::ssize(notches_);
  for (const Ref<KlObject>& source : sources_) {
    if (!hasChanged(source.get())) continue;
    asked_ = source.get();
    source->collectTimeMarks(*this);
  }
  const auto firstNew = notches_.begin() + kept;
  std::ranges::sort(firstNew, notches_.end(), {}, &SourcedNotch::time);
  std::ranges::inplace_merge(notches_, firstNew, {}, &SourcedNotch::time);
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
