/*
 * Ties each working copy of a chart element to its original and to a snapshot of that original,
 * and uses these ties to merge later changes of the chart into the copies. The note functions fill
 * one map, keyed by address, and descend through owned parts, so that parts have ties of their
 * own. Following reads that map, so ties must be noted first: a copy without them takes over no
 * changed values.
 */
#include "ui/elements/base/origins.h"

#include <algorithm>

namespace ui {

using app::OwnedPart;
using app::RyAttribute;
using app::RyHandler;

namespace {

RyAttribute* elementAt(const RyHandler& list, int row) {
  return static_cast<RyAttribute*>(list.getElementList().getObjectByIndex(row));
}

// With those of another element of the same class, or null in their places.
void forEachPart(RyAttribute& element, RyAttribute* other,
                 const std::function<void(RyAttribute&, RyAttribute*)>& visit) {
  // Parts are paired by position, and `resize` pads a shorter list, so that one index is valid in
  // both.
  const std::vector<OwnedPart> own = element.ownedParts();
  std::vector<OwnedPart> others = other ? other->ownedParts() : std::vector<OwnedPart>();
  others.resize(own.size());
  for (std::size_t part = 0; part < own.size(); ++part) {
    if (own[part].attribute) visit(*own[part].attribute, others[part].attribute);
    for (int row = 0; own[part].list && row < own[part].list->size(); ++row) {
      visit(*elementAt(*own[part].list, row),
            others[part].list ? elementAt(*others[part].list, row) : nullptr);
    }
  }
}

// New ones count as the last.
bool hasUserMovedAny(const RyHandler& copies, const RyHandler& formers, const Origins& origins) {
  std::unordered_map<const RyAttribute*, int> places;
  for (int row = 0; row < formers.size(); ++row) places.emplace(elementAt(formers, row), row);
  // The former places must never fall. With formers A, B, C, the copies A, C, B give 0, 2, 1,
  // which is a move. A, C alone gives 0, 2: removing an element is none.
  int last = 0;
  for (int row = 0; row < copies.size(); ++row) {
    const auto found = places.find(origins.findFormer(*elementAt(copies, row)));
    const int place = found == places.end() ? formers.size() : found->second;
    if (place < last) return true;
    last = place;
  }
  return false;
}

void moveTo(RyHandler& list, const RyAttribute& element, int row) {
  if (elementAt(list, row) == &element) return;
  // Swapping neighbours step by step keeps the order of all the others. From row 3 to row 1 it
  // swaps 3 with 2, then 2 with 1.
  for (int at = list.indexOf(element); at != row;) {
    const int next = at < row ? at + 1 : at - 1;
    list.getElementList().swapObjects(std::exchange(at, next), next);
  }
}

}  // namespace

const Origins::Entry* Origins::entryOf(const RyAttribute& copy) const {
  const auto entry = entries_.find(&copy);
  // The key is a bare address, which a later element may get again. So an entry counts only while
  // its watched copy is still there.
  return entry != entries_.end() && entry->second.copy.get() ? &entry->second : nullptr;
}

RyAttribute* Origins::find(const RyAttribute& copy) const {
  const Entry* const entry = entryOf(copy);
  return entry ? entry->original.get() : nullptr;
}

RyAttribute* Origins::findFormer(const RyAttribute& copy) const {
  const Entry* const entry = entryOf(copy);
  return entry ? entry->former.get() : nullptr;
}

void Origins::noteLists(RyHandler& originals, RyHandler& copies, RyHandler& formers) {
  for (int row = 0; row < originals.size(); ++row) {
    noteElement(*elementAt(originals, row), *elementAt(copies, row), *elementAt(formers, row));
  }
}

void Origins::noteElement(RyAttribute& original, RyAttribute& copy, RyAttribute& former) {
  const std::function<void(RyAttribute&, RyAttribute*)> noteOriginal = [&](RyAttribute& element,
                                                                           RyAttribute* then) {
    // An original is entered as its own copy, together with its snapshot. `noteCopy` finds both
    // there, which is why originals have to be noted before their copies.
    entries_.insert_or_assign(&element, Entry{&element, &element, then});
    forEachPart(element, then, noteOriginal);
  };
  noteOriginal(original, &former);
  noteCopy(copy, original);
}

void Origins::noteCopy(RyAttribute& copy, RyAttribute& from) {
  const Entry* const source = entryOf(from);
  // A copy of a copy inherits the ties of its source and so leads straight to the chart. A source
  // without an entry becomes the original itself, with no snapshot.
  entries_.insert_or_assign(
      &copy, Entry{&copy, source ? source->original : &from, source ? source->former : nullptr});
  forEachPart(copy, &from, [this](RyAttribute& part, RyAttribute* other) {
    other ? noteCopy(part, *other) : noteNew(part);
  });
}

void Origins::noteNew(RyAttribute& element) {
  entries_.insert_or_assign(&element, Entry{&element, nullptr, nullptr});
  forEachPart(element, nullptr, [this](RyAttribute& part, RyAttribute*) { noteNew(part); });
}

void Origins::copyElements(RyHandler& to, const RyHandler& from) {
  to.copyElements(from);
  for (int row = 0; row < to.size(); ++row) noteCopy(*elementAt(to, row), *elementAt(from, row));
}

// What the program has changed

void Origins::follow(RyAttribute& copy) {
  const Entry* const entry = entryOf(copy);
  const RyAttribute* const former = entry ? entry->former.get() : nullptr;
  const RyAttribute* const original = entry ? entry->original.get() : nullptr;
  if (!former || !original) return;
  copy.followChanges(*former, *original);
  followParts(copy, *former, *original);
}

void Origins::followParts(RyAttribute& copy, const RyAttribute& former,
                          const RyAttribute& original) {
  const std::vector<OwnedPart> own = copy.ownedParts();
  const std::vector<OwnedPart> before = former.ownedParts();
  const std::vector<OwnedPart> now = original.ownedParts();
  // Only positions that all three have are followed: with 3, 3 and 2 parts, the first two.
  for (std::size_t i = 0; i < std::min({own.size(), before.size(), now.size()}); ++i) {
    if (own[i].attribute) follow(*own[i].attribute);
    if (own[i].list) follow(*now[i].list, *own[i].list, *before[i].list);
  }
}

bool Origins::leavesWithOriginal(const RyAttribute& copy) const {
  const RyAttribute* const former = findFormer(copy);
  return former && !find(copy) && copy.hasSameSettings(*former);
}

void Origins::follow(const RyHandler& originals, RyHandler& copies, const RyHandler& formers,
                     const std::vector<const RyAttribute*>& used) {
  // This has to be asked before the loops below add, delete and move copies.
  const bool isReordered = hasUserMovedAny(copies, formers, *this);
  std::unordered_map<const RyAttribute*, RyAttribute*> copyOf;
  // Going backwards, a deletion doesn't shift the rows still to come. If several copies stand for
  // one original, each is followed, but `emplace` keeps the one furthest down for the placing
  // below.
  for (int row = copies.size(); row-- > 0;) {
    RyAttribute& copy = *elementAt(copies, row);
    if (RyAttribute* const original = find(copy)) {
      copyOf.emplace(original, &copy);
      follow(copy);
    } else if (leavesWithOriginal(copy)) {
      copies.deleteElement(copy);
    }
  }
  const RyAttribute* previous = nullptr;
  int place = 0;
  for (int row = 0; row < originals.size(); ++row) {
    RyAttribute& original = *elementAt(originals, row);
    const auto known = copyOf.find(&original);
    const bool isNew = known == copyOf.end();
    // An original with an entry was there when the copies were made, so a missing copy means that
    // it was removed from them. One without an entry has been added to the chart since.
    const bool isRemoved = isNew && entryOf(original) && !std::ranges::count(used, &original);
    if (isRemoved) continue;  // by the user
    RyAttribute& copy = isNew ? copies.addElement(copies.cloneElement(original)) : *known->second;
    if (isNew) noteCopy(copy, original);
    // In an unchanged order, each copy moves to the next place of the chart's order. After a
    // reordering, only new ones are placed, right behind the copy of their predecessor: with
    // originals A, N, B and copies B, A, the new N makes it B, A, N.
    if (isNew && isReordered) place = previous ? copies.indexOf(*previous) + 1 : 0;
    if (isNew || !isReordered) moveTo(copies, copy, place++);
    previous = &copy;
  }
}

}  // namespace ui
