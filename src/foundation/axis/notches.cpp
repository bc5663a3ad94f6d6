/*
 * Collects the times that sources report and finds the nearest one before or after a given time.
 * Changes of sources are only noted; each search first calls update, which asks the noted ones
 * through collectTimeMarks and gets their answers in addNotch. Each source keeps iterators to its
 * own notches, so these can be taken out of the sorted set without a search.
 */
#include "foundation/axis/notches.h"

#include <algorithm>
#include <utility>

namespace foundation {

bool KlTimeNotchHandler::addSource(KlObject* source) {
  if (!source || places_.contains(source)) return false;
  // List iterators stay valid while other sources come and go, so the map can keep them.
  places_.emplace(source, sources_.insert(sources_.end(), {source}));
  changed_.insert(source);
  return true;
}

bool KlTimeNotchHandler::removeSource(KlObject* source) {
  const auto place = places_.extract(source);
  if (!place) return false;
  // Moves a caller's walk on, or its iterator would be left pointing to the erased element.
  if (walked_ == place.mapped()) ++walked_;
  // Everything in changed_ must also be in places_, as update looks it up there with at.
  changed_.erase(source);
  forgetNotches(*place.mapped());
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
  // Only gathered here. The notch is filed under the source being asked, which need not be the
  // object.
  if (time && object) told_.push_back({{time, object}, asked_});
}

void KlTimeNotchHandler::forgetNotches(Source& source) {
  // Erased by iterator and not by time, as other sources may have notches at the same time.
  for (const Notches::iterator notch : source.notches) notches_.erase(notch);
  source.notches.clear();
}

void KlTimeNotchHandler::ask(Source& source) {
  asked_ = &source;
  source.object->collectTimeMarks(*this);
}

void KlTimeNotchHandler::update() {
  // Emptied before a source is asked, so a change reported meanwhile waits for the next update.
  const auto changed = std::exchange(changed_, {});
  if (std::exchange(haveAllChanged_, false)) {
    notches_.clear();
    // The set is already empty, so the old iterators may only be dropped, not used to erase.
    for (Source& source : sources_) source.notches.clear(), ask(source);
  } else {
    for (const KlObject* const object : changed) {
      Source& source = *places_.at(object);
      forgetNotches(source);
      ask(source);
    }
  }
  std::vector<NewNotch> told = std::exchange(told_, {});
  // In order of time, the end is the right hint for filling an empty set. The sort is stable, so
  // notches of equal time keep the order in which they were told.
  std::ranges::stable_sort(told, {}, [](const NewNotch& added) { return added.notch.time; });
  for (const auto& [notch, source] : told)
    source->notches.push_back(notches_.insert(notches_.end(), notch));
}

const Notch* KlTimeNotchHandler::findNotchBefore(Seconds time, bool wrap) {
  if (time == 0) return nullptr;
  update();
  // With notches at 10, 20 and 30, time 20 finds 20 here, and the one before it is 10. Time 10
  // finds the beginning, which gives null, or 30 with wrap.
  const auto found = notches_.lower_bound(time);
  if (found != notches_.begin()) return &*std::prev(found);
  return wrap && !notches_.empty() ? &*notches_.rbegin() : nullptr;
}

const Notch* KlTimeNotchHandler::findNotchAfter(Seconds time, bool wrap) {
  if (time == 0) return nullptr;
  update();
  const auto found = notches_.upper_bound(time);
  if (found != notches_.end()) return &*found;
  return wrap && !notches_.empty() ? &*notches_.begin() : nullptr;
}

const Notch* KlTimeNotchHandler::findNotch(Direction direction, Seconds time, bool wrap) {
  const Notch* notch =
      direction == Direction::before ? findNotchBefore(time, wrap) : findNotchAfter(time, wrap);
  // With wrap, a lone notch at the time itself would come back as its own neighbour.
  return notch && notch->time != time ? notch : nullptr;
}

const Notch* KlTimeNotchHandler::findNotchWithin(Direction direction, Seconds time,
                                                 Seconds distance, bool otherSideToo) {
  const Notch* notch = findNotch(direction, time);
  // Nothing on this side ends the search, a notch too far away turns it round.
  if (!notch) return nullptr;
  // Smaller from larger, so the difference can't fall below zero. For time 100 and distance 10, a
  // notch at 80 turns the search round, and one at 105 will do.
  if (std::max(notch->time, time) - std::min(notch->time, time) <= distance) return notch;
  if (!otherSideToo) return nullptr;
  const Direction other = direction == Direction::before ? Direction::after : Direction::before;
  // Passing false keeps the search from turning round a second time.
  return findNotchWithin(other, time, distance, false);
}

}  // namespace foundation
