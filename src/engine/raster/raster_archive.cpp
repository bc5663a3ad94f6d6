/*
 * Writes a raster to an archive and restores it in stages. The bands travel as plain collections,
 * which loading at first only reads. Once the archive is loaded, a callback checks both
 * collections and then fills the lists from them. Reorganizing makes sure that the chart really
 * holds this raster before its bands join the chart. The raster, band and frame classes are
 * registered with the class factory at the end.
 */
#include <algorithm>
#include <unordered_set>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/net_bands.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/table_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/classes.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "foundation/collections/ordered.h"
#include "foundation/collections/values.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

Ref<KlOrdCltn> storedBands(const BandList& list) {
  auto stored = make<KlOrdCltn>(list.size());
  for (YcBand* band : list) stored->add(band);
  return stored;
}

Ref<KlOrdCltnOfLong> storedSections(const BandList& list) {
  auto stored = make<KlOrdCltnOfLong>();
  for (const int size : list.sectionSizes()) stored->add(size);
  return stored;
}

// Each band once, of that axis and of no other raster, and the adjust band in its place.
bool areBandsOfAxis(const KlOrdCltn& loaded, Axis axis) {
  std::unordered_set<const YcBand*> seen;
  // Follows from the size alone, so a short list puts it too far forward or below 0. Four rows
  // would have it at 1, in front of the second fixed band, and the last line of this function
  // refuses them. An empty list fails there too.
  const int adjust = adjustBandIndex(axis, loaded.size());
  for (KlObject* member : loaded) {
    // A null member and an object of another class both become null here and spoil the whole list.
    const auto* const band = dynamic_cast<YcBand*>(member);
    if (!band || band->getOrientation() != axis || band->getParentBand() || band->isInRaster()) {
      return false;
    }
    // The count of bands seen so far is the index of this one, because a repeated band ends the
    // check at once.
    if (std::ssize(seen) == adjust && !dynamic_cast<const YcAdjustBand*>(band)) return false;
    if (!seen.insert(band).second) return false;
  }
  return adjust >= fixedBandsOf(axis);
}

void takeLoadedBands(BandList& list, const KlOrdCltn& loaded) {
  list.clear();
  // The unchecked cast relies on areBandsOfAxis having passed this collection before.
  for (KlObject* band : loaded) list.insert(list.size(), static_cast<YcBand&>(*band));
}

}  // namespace

void YcRaster::fields(Fields& f) {
  PerAxis<Ref<KlOrdCltn>> lists;
  PerAxis<Ref<KlOrdCltnOfLong>> sections;  // they follow from the lists, and are only written
  for (const Axis axis : bothAxes) {
    lists[axis] = f.loading() ? nullptr : storedBands(bands(axis));
    sections[axis] = f.loading() ? nullptr : storedSections(bands(axis));
  }
  Direction& rows = of(Axis::row);
  Direction& columns = of(Axis::column);

  // The order of these calls is the order in the archive, here columns before rows and below rows
  // before columns. Changing it would make existing archives unreadable.
  f.i32(deleteEmptiedBands.column).i32(deleteEmptiedBands.row);
  // The flags just read are overridden for archives from before this point: there, emptied bands
  // stay.
  if (f.since(24, 7, 1992).absent()) deleteEmptiedBands = {false, false};
  f.i32(rows.extent).i32(columns.extent).link(chart_).required(lists.row).required(lists.column);
  f.since(18, 4, 1996)
      .ref(columns.references[1])
      .ref(columns.references[0])
      .ref(rows.references[1])
      .ref(rows.references[0]);
  f.since(2, 9, 1996).ref(sections.row).ref(sections.column);
  if (!f.loading()) return;

  Archive& archive = f.archive();
  // The lists are captured by value, since the locals are gone by the time this runs.
  archive.whenLoaded([this, lists, &archive] {
    // All or nothing: a chart that is given up takes a raster with any bands to be whole.
    const auto isWhole = [&](Axis axis) { return areBandsOfAxis(*lists[axis], axis); };
    if (!chart_ || !std::ranges::all_of(bothAxes, isWhole)) archive.corrupted();
    for (const Axis axis : bothAxes) {
      takeLoadedBands(of(axis).bands, *lists[axis]);
    }
    overlaps.areAllowed = chart_->isTreeChart();
  });
  overlaps.noteLoaded();
  archive.addToReorganize(this, 0);
}

void YcRaster::reorganize() {
  // What lies in the bands of another one would be left with them when that goes.
  if (&chart_->getRaster() != this) {
    fail(Result::corruptedArchive, this, "YcRaster::readFrom: corrupted input stream !");
  }
  for (const Axis axis : bothAxes) {
    for (YcBand* band : bands(axis)) band->joinChart(*chart_);
  }
}

void registerRasterClasses(ClassFactory& factory) {
  factory.add<YcRaster>();
  factory.add<YcGraphObjBand>();
  factory.add<YcAdjustBand>();
  factory.add<YcCenterBand>();
  factory.add<YcPortBand>();
  factory.add<YcTimeBand>();
  factory.add<YcNumericBand>();
  factory.add<YcTableBand>();
  factory.add<YcRankBand>();
  factory.add<YcClusterBand>();
  factory.add<YcBarSuperRowBand>();
  factory.add<YcBarSubColumnBand>();
  // A frame is constructed with its system, so it needs a maker of its own.
  factory.add(YcFrame::classId,
              [](KlSystem* system) -> Ref<KlObject> { return make<YcFrame>(system); });
}

}  // namespace engine
