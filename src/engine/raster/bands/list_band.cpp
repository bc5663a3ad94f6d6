/*
 * Holds objects in two lists: all that lie in the band, and those that it draws itself because
 * they are not guests. Adding, removing and reordering keep the two in step, while identify looks
 * only at the shown ones. Only the full list is saved. After loading, takeLoadedObjects fills it,
 * and reorganize derives the shown list from it.
 */
#include "engine/raster/bands/list_band.h"

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band_contents.h"
#include "foundation/collections/linked_list.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {

ListBand::ListBand(YcChart* chart, BandType type) : YcBand(chart, Axis::column, type) {}

bool ListBand::shows(const YcGraphObject& object) const { return !isGuestIn(*this, object); }

void ListBand::addGraphObj(YcGraphObject& object) {
  enter(*this, object, [&] {
    // The guard stands before the first add, so a failure in either one takes the object out of
    // the full list again.
    const OnFailure unlisted([&] { objects_.remove(object); });
    objects_.add(object);
    if (shows(object)) shown_.add(object);
  });
  noteObjectAdded();
}

void ListBand::removeGraphObj(YcGraphObject& object) {
  if (!objects_.includes(object)) return;
  // Keeps the object alive until the end of the call, even if the band held the last reference.
  const Ref<YcGraphObject> leaving = &object;
  objects_.remove(object);
  shown_.remove(object);
  object.clearBand(*this);
  if (objects_.empty()) noteLastObjectLeft();
}

void ListBand::changedPosition(YcGraphObject& object) {
  // Only the order of those that it draws can be seen.
  if (!shown_.includes(object)) return;
  objects_.moveToEnd(object);
  shown_.moveToEnd(object);
}

void ListBand::removeGraphObjects() {
  // Walks a copy, since each removal changes the list itself.
  for (const Ref<YcGraphObject>& object : getObjects()) ListBand::removeGraphObj(*object);
  for (const Ref<YcBand>& subBand : OneOrMany(subBands())) subBand->removeGraphObjects();
}

std::vector<Ref<YcGraphObject>> ListBand::getObjects() const {
  std::vector<Ref<YcGraphObject>> all;
  all.reserve(objects_.size());
  for (YcGraphObject* const object : objects_) all.emplace_back(object);
  return all;
}

bool ListBand::isEmpty(Depth depth) const { return objects_.empty() && YcBand::isEmpty(depth); }

Hit ListBand::identify(const RectWd& rect) {
  if (isHidden()) return {};
  for (YcGraphObject* const object : shown_) {
    if (leavesToChart(*object)) continue;
    if (const Hit hit = hitOf(*object, rect)) return hit;
  }
  return {};
}

void ListBand::objectFields(Fields& f) {
  Ref<KlCollection> list;
  if (!f.loading()) {
    list = make<KlDoubleLinkedList>();
    for (YcGraphObject* const object : objects_) list->add(object);
  }
  f.required(list, 1);
  if (!f.loading()) return;
  objects_.clear();
  shown_.clear();
  loadedObjects_ = list;
  f.archive().whenLoaded([this] { takeLoadedObjects(); });
  f.archive().addToReorganize(this, 1);
}

void ListBand::takeLoadedObjects() {
  for (KlObject* const member : as<KlObject>(*loadedObjects_)) {
    auto* const object = dynamic_cast<YcGraphObject*>(member);
    // A member that is no graph object, or that cannot lie in bands, makes loading fail.
    if (!object || !canLieInBands(*object)) fail(Result::corruptedArchive, this, "");
    objects_.add(*object);
  }
}

// The lists of old files are of other classes, or complete only now.
void ListBand::reorganize() {
  takeLoadedObjects();
  // The raw list has served its purpose once its members are taken over.
  loadedObjects_ = nullptr;
  for (YcGraphObject* const object : objects_) {
    if (shows(*object)) shown_.add(*object);
  }
}

}  // namespace engine
