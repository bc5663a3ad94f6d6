/*
 * Finds objects in a graph band by rectangle, by cross band or by a range across it, and measures
 * how close the band may come to its predecessor. The lookups by cross band or range bisect the
 * sorted objects to a place, look at the neighbours there, and turn to the port bands if that
 * settles nothing. The reach of a few bars and the index of a crowded row are kept for one layout
 * stamp of the chart. Measured extents are kept only while the extent cache is switched on, and
 * getOverlapRoom of the band behind draws on them through getTo.
 */
#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/layers/overlap.h"
#include "engine/links/annotated_section.h"
#include "engine/links/port.h"
#include "engine/links/port_connector.h"
#include "engine/raster/bands/band_contents.h"
#include "engine/raster/bands/graph_band_extras.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// Stands for an empty cross band. The end of 0 matters: measureOverlapRoom takes it to mean that
// nothing was found there and that the search has to go on further back.
constexpr Span noExtent{INT32_MAX, 0};

bool isSection(const YcGraphObject& object) { return object.isKindOf(YcLinkSection::classId); }

// The cell of a link's annotation stands for its section.
YcGraphObject* standInFor(YcGraphObject* object) {
  if (!object || object->isA() != YcLinkAnnCell::classId) return object;
  return static_cast<YcLinkAnnCell*>(object)->getOwnerSection();
}

// A sub-band that fills its parent counts as that.
bool isSamePlace(const YcBand* band, const YcBand& other) {
  // Bands of no width can share a coordinate with their neighbours, so equal spans prove nothing
  // for them and the root bands have to agree as well.
  return band && band->span() == other.span() &&
         (band->extent() != 0 || band->getRootBand() == other.getRootBand());
}

// The first answer of the sub-bands of a class.
template <class Ask>
YcGraphObject* askSubBands(const YcBand& band, ClassId kind, Ask ask) {
  for (const Ref<YcBand>& subBand : band.subBands()) {
    if (!subBand->isKindOf(kind)) continue;
    if (YcGraphObject* const found = ask(*subBand)) return found;
  }
  return nullptr;
}

// The numbers of the cross bands that a link section in a band passes. Where it turns into another
// section or ends at a port, that band is not its own.
std::optional<Span> numbersPassedBy(const YcLinkSection& section, const YcBand& band) {
  const YcBand* const start = section.getFromBand();
  const YcBand* const end = section.getEndBand();
  if (!start || !end) return std::nullopt;
  int first = band.getRaster().getBandNo(*start);
  int last = band.getRaster().getBandNo(*end);
  // The step makes both directions alike. From band 3 to band 7 in a root band, with no preceding
  // section and the next object in the same band, 4 to 6 remain; from 7 to 3 the step is -1 and
  // the result is again 4 to 6.
  const int step = first <= last ? 1 : -1;
  if (!band.getParentBand() && !section.getMidPrecObj()) first += step;
  YcLinkableObj* const next = section.getNextObj();
  if (asPort(next) || (next && next->getBand() == &band)) last -= step;
  // With both ends cut off, a section from band 3 to band 4 would run from 4 back to 3, so it
  // passes nothing.
  if ((last - first) * step < 0 || first < 0) return std::nullopt;
  return Span{std::min(first, last), std::max(first, last)};
}

}  // namespace

void YcGraphObjBand::forgetReaches() {
  if (extras_) extras_->reaches = nullptr;
  reachOfBars_.stamp = 0;
}

// True only means maybe: crowded rows and hidden ones say so without measuring. False is reliable
// for bars, since their united reach does not touch the range.
bool YcGraphObjBand::mayHaveBarsIn(Span x) const {
  const uint32_t stamp = chart_->getLayoutStamp();
  if (objects_.size() >= BarReaches::worthwhile) return true;
  if (reachOfBars_.stamp != stamp) {
    if (isHidden()) return true;  // its bars have no place as long as it is
    Span reach = kNowhereAlong;
    for (YcGraphObject* const object : objects_) {
      // A box of zeros belongs to a bar without a place, or to an object that is no bar. Uniting
      // it would stretch the reach to coordinate 0.
      const RectWd box = asBar(object) ? object->getBoundingBox() : RectWd{};
      if (box != RectWd{}) reach = unite(reach, along(box, Axis::x));
    }
    reachOfBars_ = {stamp, reach};
  }
  return touches(reachOfBars_.x, x);
}

YcGraphObject* YcGraphObjBand::findLastNear(Span x,
                                            const std::function<bool(YcGraphObject&)>& test) {
  const uint32_t stamp = chart_->getLayoutStamp();
  // The plain scan ignores the range and offers each object to the test, from the last to the
  // first. The test must therefore check the place itself and not rely on x.
  if (objects_.size() < BarReaches::worthwhile || !isRow() || !chart_->isBarChart() || stamp == 0) {
    for (int index = objects_.size() - 1; index >= 0; --index) {
      if (test(*objects_.at(index))) return objects_.at(index);
    }
    return nullptr;
  }

  std::unique_ptr<BarReaches>& reaches = extras().reaches;
  // The index holds positions in the sorted list, so it is built anew as soon as the layout stamp
  // differs from the one it was made for.
  if (!reaches || reaches->stamp() != stamp) {
    reaches = std::make_unique<BarReaches>(*this, objects_);
  }
  return objects_.at(reaches->findLast(x, [&](int index) { return test(*objects_.at(index)); }));
}

Hit YcGraphObjBand::identifyOwnObject(const RectWd& rect) {
  // The thinnest bars are also hit from the pixel beside them.
  const auto pixel = static_cast<int32_t>(KlTGISystem::of(chart_->getSystem()).getPixelSizeWd().x);
  Hit hit;
  // The answer leaves through the captured hit, not through the object that is found. The widened
  // range only selects candidates; the hit itself is tested with the original rectangle.
  findLastNear(along(widened(rect, pixel), Axis::x), [&](YcGraphObject& object) {
    if (object.getDrawingPriority() == 0 && !isGuestIn(*this, object)) hit = hitOf(object, rect);
    return bool(hit);
  });
  return hit;
}

Hit YcGraphObjBand::identify(const RectWd& rect) {
  // A hidden band skips its own objects but still asks its sub-bands. One with nothing but guests
  // is skipped too, as identifyOwnObject would turn each of them down.
  if (!isSelfHidden() && !isHidden() && !objects_.hasOnlyGuests()) {
    if (const Hit hit = identifyOwnObject(rect)) return hit;
  }
  for (const Ref<YcBand>& subBand : subBands()) {
    if (const Hit hit = subBand->identify(rect)) return hit;
  }
  return {};
}

// The indexes between the frames and the overlap bar; `to` is the first one behind.
Span YcGraphObjBand::getOrderedPart() const {
  Span part{0, objects_.size()};
  while (part.from < part.to && objects_.at(part.from)->isKindOf(YcFrame::classId)) ++part.from;
  // With two frames, three bars and an overlap bar the part is 2 to 5. The check against an empty
  // part keeps last() from being asked of an empty list, and `to` from falling below `from`.
  if (part.from < part.to && objects_.last()->isA() == YcOverlapBar::classId) --part.to;
  return part;
}

// The first answer of those that may have something in a range of cross bands.
template <class Ask>
YcGraphObject* YcGraphObjBand::askPortBands(Span range, Ask ask) const {
  // Without the cache each port band is asked in turn; with it, only those that it lists near the
  // range.
  if (!extras_ || !extras_->extentCache) return askSubBands(*this, YcPortBand::classId, ask);
  for (YcBand* const portBand : extras_->extentCache->portBandsNear(range)) {
    if (YcGraphObject* const found = ask(*portBand)) return found;
  }
  return nullptr;
}

YcGraphObject* YcGraphObjBand::getObjectInRect(const RectWd& rect) {
  // Frames are passed over but an overlap bar is included, and the first match in sorted order
  // wins, whereas identify prefers the last.
  for (int index = getOrderedPart().from; index < objects_.size(); ++index) {
    if (objects_.at(index)->overlapsRect(rect)) return objects_.at(index);
  }
  return askSubBands(*this, YcPortBand::classId,
                     [&](YcBand& port) { return port.getObjectInRect(rect); });
}

YcGraphObject* YcGraphObjBand::getObjectInCrossband(const YcBand& cross) {
  const Axis axis = cross.getOrientation();
  const Span part = getOrderedPart();
  const auto at = [&](int index) {
    return index >= part.from && index < part.to ? objects_.at(index) : nullptr;
  };
  // Finds the first object whose band does not lie before the cross band. Objects without a band
  // count as lying before it, and the overlap bar, being last, has to answer false or the
  // bisection would lose its order.
  const int place = objects_.partitionPoint(
      [&](const YcGraphObject& object) {
        if (object.isA() == YcOverlapBar::classId) return false;
        const YcBand* const band = object.getRowOrColumn(axis);
        return !band || band->compare(cross) < 0;
      },
      part.from);

  // A link section yields to everything else in the cell.
  YcGraphObject* section = nullptr;
  for (int i = place; at(i) && isSamePlace(at(i)->getRowOrColumn(axis), cross); ++i) {
    if (!isSection(*at(i))) return at(i);
    if (!section) section = at(i);
  }
  if (!section) {
    // No object has exactly this place, but one nearby may extend into the cross band. Those that
    // start earlier are just before the place, hence the two steps back.
    for (const int neighbor : {place, place - 1, place - 2}) {
      YcGraphObject* const object = standInFor(at(neighbor));
      if (object && object->liesInBand(cross)) return object;
    }
  }
  // An object of a port band still takes precedence over a section that was found at the very
  // place.
  YcGraphObject* const atPort =
      askPortBands(cross.span(), [&](YcBand& port) { return port.getObjectInCrossband(cross); });
  return atPort ? atPort : section;
}

YcGraphObject* YcGraphObjBand::getObjectInCrossrange(Span range, const ObjectSet* except) {
  // An empty band answers at once, without asking its port bands.
  if (objects_.empty()) return nullptr;
  const Axis axis = across(getOrientation());
  const Span part = getOrderedPart();
  const auto fits = [&](const YcGraphObject* object) {
    return object && !(except && except->contains(object)) && object->overlapsRange(range, axis);
  };
  const auto at = [&](int index) {
    return index >= part.from && index < part.to ? objects_.at(index) : nullptr;
  };
  // Bars share their cross band, and stand in the order of their dates.
  const int place = objects_.partitionPoint(
      [&](const YcGraphObject& object) {
        if (object.isA() == YcOverlapBar::classId) return false;
        const YcBand* const band = object.getRowOrColumn(axis);
        // Elsewhere the start of the band decides, but in a time band many bars share one, so
        // there the box of each object has to.
        if (band && !band->is(BandType::time)) return band->from() <= range.from;
        return along(object.getBoundingBox(), axis).from <= range.from;
      },
      part.from);

  // Those that start before the range may reach into it; a link section yields to a cell.
  YcGraphObject* section = nullptr;
  const bool passesSome = except && !except->empty();
  // Normally four indexes are enough, such as 3 to 6 for place 5. If some objects are excepted,
  // these four may all be among them, so the whole ordered part is searched.
  const int last = passesSome ? part.to - 1 : place + 1;
  for (int i = passesSome ? part.from : place - 2; i <= last; ++i) {
    // An annotation cell that fits is taken itself; only if it does not fit is its section tried
    // in its stead.
    YcGraphObject* const object = fits(at(i)) ? at(i) : standInFor(at(i));
    if (!fits(object)) continue;
    if (!isSection(*object)) return object;
    if (!section) section = object;
  }
  if (section) return section;
  return askPortBands(range,
                      [&](YcBand& port) { return port.getObjectInCrossrange(range, except); });
}

YcGraphObject* YcGraphObjBand::askSubBandsForCrossband(const YcBand& cross) {
  return askSubBands(*this, YcGraphObjBand::classId,
                     [&](YcBand& subBand) { return subBand.getObjectInCrossband(cross); });
}

YcGraphObject* YcGraphObjBand::askSubBandsForCrossrange(Span range, const ObjectSet* except) {
  return askSubBands(*this, YcGraphObjBand::classId,
                     [&](YcBand& subBand) { return subBand.getObjectInCrossrange(range, except); });
}

void YcGraphObjBand::setExtentCache(bool on) {
  // Switching off creates no extras for a band that has none. Switching on always starts with a
  // fresh cache, also in the sub-bands below.
  if (on || extras_) extras().extentCache = on ? std::make_unique<ExtentCache>(*this) : nullptr;
  for (const Ref<YcBand>& subBand : subBands()) {
    if (auto* const graph = dynamic_cast<YcGraphObjBand*>(subBand.get())) graph->setExtentCache(on);
  }
}

Span YcGraphObjBand::getExtentIn(const YcBand& cross) {
  if (!extras_ || !extras_->extentCache) return measureExtentIn(cross);
  auto& extents = extras_->extentCache->extents;
  // The address of the cross band is the key, and an empty result is remembered like any other.
  if (const auto known = extents.find(&cross); known != extents.end()) return known->second;
  return extents[&cross] = measureExtentIn(cross);
}

Span YcGraphObjBand::measureExtentIn(const YcBand& cross) {
  const YcGraphObject* object = getObjectInCrossband(cross);
  if (!object) return noExtent;
  // The start is that of the first object found, even if it turns out below to be a section that
  // does not count for the end.
  const int32_t start = along(object->getBoundingBox(), getOrientation()).from;

  // A link section counts only where it really runs through the cross band.
  ObjectSet passed;
  while (object && isSection(*object) &&
         !overlaps(along(object->getBoundingBox(), cross.getOrientation()), cross.span())) {
    // Each rejected section is excepted from the next search, so the loop gets on to another
    // object and comes to an end.
    passed.insert(object);
    object = getObjectInCrossrange(cross.span(), &passed);
  }
  if (!object) return {start, 0};
  const Span box = along(object->getBoundingBox(), getOrientation());
  // In a column a port connector counts with the width of one link track, whatever the width of
  // its box.
  const bool isConnector = !isRow() && object->isA() == YcPortConnector::classId;
  return {start, isConnector ? box.from + chart_->getLinkTrackWidth() : box.to};
}

YcBand::OverlapRoom YcGraphObjBand::getOverlapRoom(YcBand& predecessor) {
  int32_t room = INT32_MAX;
  const bool goesOn = measureOverlapRoom(predecessor, room);
  return {room - marginBefore_, goesOn};
}

// Lowers `room` to the least distance between its objects and those of the other band. Answers
// false when each of them has found one there, so that no band further back can be in its way.
bool YcGraphObjBand::measureOverlapRoom(YcBand& predecessor, int32_t& room) {
  // Such an empty band sets no limit of its own and leaves the room as it is.
  if (isEmpty() && (is(BandType::link) || isVerticalAligned())) return true;
  const BandType solid = BandType::area | BandType::fixed;
  if (isSelfHidden() || isHidden() || isEmpty() || is(solid) || predecessor.is(solid)) {
    const int32_t gap = from() - predecessor.to();
    // The margin is added because getOverlapRoom takes it off again. With a gap of 10 and a margin
    // of 4, the room is 14 here and 10 in the answer.
    if (gap < room) room = gap + marginBefore_;
    return true;
  }
  // The distance between the inner ranges serves as the floor: once the room is down to it,
  // looking further gains nothing, and the answer is true.
  const int32_t leastRoom = getInnerRange().from - predecessor.getInnerRange().to;
  if (room <= leastRoom) return true;

  const Axis crossAxis = across(getOrientation());
  bool goesOn = false;
  const auto measure = [&](int32_t start, const YcBand* cross) {
    // An end of 0 means that the predecessor has nothing in this cross band, so a band further
    // back may still be in the way. Otherwise a start of 120 and an end of 105 leave a room of 15.
    const int32_t end = cross ? predecessor.getTo(*cross) : 0;
    room = std::min(room, start - end);
    goesOn |= end == 0;
  };
  for (const YcGraphObject* object : objects_) {
    const RectWd box = object->getBoundingBox();
    // A box that ends at 0 has no place yet and would give a false distance.
    if (box.x2 == 0 || box.y2 == 0) continue;
    const int32_t start = along(box, getOrientation()).from;
    if (object->isKindOf(YcCell::classId)) {
      measure(start, object->getRowOrColumn(crossAxis));
    } else if (isSection(*object)) {
      const auto passed = numbersPassedBy(static_cast<const YcLinkSection&>(*object), *this);
      // A cell is measured in its own cross band alone, but a section in each one that it passes,
      // since the predecessor may reach further in some of them.
      for (int number = passed ? passed->from : 0; passed && number <= passed->to; ++number) {
        measure(start, getRaster().getBandByNo(crossAxis, number));
      }
    }
    if (room == leastRoom) return true;
  }
  for (const Ref<YcBand>& subBand : subBands()) {
    if (subBand->isA() != YcPortBand::classId || room <= leastRoom) continue;
    // Port bands lower the same room, so the result is the least over the band and its ports, and
    // one open cross band among them is enough to go on.
    goesOn |= static_cast<YcGraphObjBand&>(*subBand).measureOverlapRoom(predecessor, room);
  }
  return goesOn || room <= leastRoom;
}

}  // namespace engine
