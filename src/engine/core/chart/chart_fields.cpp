/*
 * Lists the values of a chart in the order of their places in a file, one list for loading and
 * saving alike. The order of the calls is the file format: a line that is moved, added or dropped
 * without a date shifts all that follows it. Values that later files added are guarded by a date,
 * and places that later files gave up are still stepped over. Loading ends with an entry in the
 * archive for reorganize, which links up what was read.
 */
#include "canvas/pictures/included_graphic.h"
#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/chart_tables.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/data/data_container.h"
#include "engine/layout/link_layouter.h"
#include "engine/raster/raster.h"
#include "foundation/collections/array.h"
#include "foundation/collections/set.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Places in the record whose values nothing uses any more. They are written as they always were.

void unusedLong(Fields fields, int32_t value = 0) { fields.i32(value); }
// The value is a copy: saving writes the argument, and what loading reads into it is dropped on
// return.
void unusedByte(Fields fields, int8_t value = 0) { fields.i8(value); }
void unusedObject(Fields fields, Ref<KlObject> object = nullptr) { fields.ref(object); }

// True for a file older than the date. It guards places that newer files no longer have, where
// since alone guards those that older files lack yet.
bool isFileBefore(const Fields& fields, int day, int month, int year) {
  return fields.since(day, month, year).absent();
}

}  // namespace

void YcChart::fields(Fields& f) {
  firstFields(f);
  KlRObj::fields(f);
  laterFields(f);
  if (f.loading()) f.archive().addToReorganize(this, 1);
}

void YcChart::firstFields(Fields& f) {
  f.i32(autoExtend_);
  if (isFileBefore(f, 14, 12, 1999)) unusedByte(f);
  f.i8(rowAlignment_);
  unusedLong(f);
  f.i32(subRowMarginMode_);
  unusedByte(f, 2);
  unusedLong(f);
  f.i8(overlap_).i32(settings.framesCollapsedNodes);
  unusedLong(f);
  f.i32(settings.links.corners);
  unusedLong(f);
  unusedLong(f);
  unusedObject(f, make<KlArrayOfObj>());
  if (isFileBefore(f, 2, 7, 1993)) unusedObject(f);

  tables_->fields(f);
  borderBoxes_->fields(f);
  f.i32(settings.frameShown).i32(settings.frameColor).i16(settings.frameLineWidth);
  unusedLong(f);
  unusedLong(f, 2);
  f.required(raster_);
  if (isFileBefore(f, 1, 11, 1992)) unusedObject(f);

  unusedByte(f.since(2, 10, 1992));
  f.since(2, 10, 1992).i32(settings.newBandSize.row);
  // Files before the next date hold one size for both axes. A file of 1995 with 500 gives 500 for
  // rows and columns; one of 2001 with 500 and 800 ends with 800 for columns.
  if (f.loading()) settings.newBandSize.column = settings.newBandSize.row;
  f.since(27, 10, 1999).i32(settings.newBandSize.column);
  if (f.loading()) settings.links.bandOption = 0;
  f.since(2, 2, 1994).i8(settings.links.bandOption);
  f.since(9, 2, 1994).i32(settings.links.atBandEdges);
  drawList_->fields(f.since(26, 3, 1994));
  RectWd& back = settings.backgroundRect;
  f.since(1, 1, 1997).i32(back.x1).i32(back.y1).i32(back.x2).i32(back.y2).ref(backgroundGraphic_);
}

void YcChart::laterFields(Fields& f) {
  LinkSettings& links = settings.links;
  f.since(3, 3, 1997).i32(links.showsSuppressed).i32(links.hasLinkBands);
  f.since(12, 3, 1997).i32(settings.marksInside);
  hilites_->marking.fields(f.since(17, 3, 1997));
  f.since(21, 5, 1997).i8(links.startSymbols).i8(links.endSymbols);
  // The dates do not rise from line to line. The place in the file counts, so these lines must not
  // be sorted by date.
  f.since(27, 6, 2000).i8(links.plainEndSymbols);
  f.since(12, 11, 1997).i16(settings.zmfColors[0]).i16(settings.zmfColors[1]);
  f.since(14, 1, 1998).required(chartNodes_);
  f.since(6, 12, 1997).i32(links.bundlingThreshold);
  f.since(20, 3, 1998).ref(linkLayouter_);
  f.since(22, 4, 1998).i8(settings.links.bundleCriteria);
  f.since(7, 5, 1998).i32(links.straightTracks).i32(links.maxTrackWidth).i32(links.slantAngle);
  f.since(10, 6, 1998).i32(links.startLayer).i32(links.endLayer);
  // Two dates bound this place: a file of January 1999 has it, one of 1997 or 2000 does not.
  if (isFileBefore(f, 14, 12, 1999)) unusedLong(f.since(4, 8, 1998));
  f.since(29, 9, 1998).ref(dateTexts_);
  f.since(23, 11, 1998).i32(settings.stored.value1415);
  hilites_->linkMarking.fields(f.since(26, 11, 1998));
  f.since(4, 12, 1998).i32(links.marksPorts);
  f.since(5, 2, 1999).i8(settings.subChartCopy);
  f.since(16, 2, 1999).i32(settings.defaultSeparator.row).i32(settings.defaultSeparator.column);
  hilites_->band.fields(f.since(16, 2, 1999));
  f.since(26, 8, 1999).i32(settings.curveStacking);
  f.since(14, 12, 1999).u32(suspended_);
  // Older files have no priority, so they get the initial one whatever the chart held before.
  if (f.loading()) links.priority = LinkSettings{}.priority;
  f.since(29, 4, 2003).i16(links.priority).i32(settings.stored.switch1603);
  f.since(20, 10, 2004).i32(settings.markingColor).i32(settings.markingWidth);
  hilites_->tableMarking.fields(f.since(17, 1, 2007));
}

void YcChart::reorganize() {
  // Nothing holds a chart but its project, which comes first. What refers to another one would
  // outlive it.
  if (!getProject()) {
    fail(Result::corruptedArchive, this, "YcChart::readFrom: corrupted input stream !");
  }
  // The tables come first: they move old frames out of the boxes and register their objects with
  // this chart.
  tables_->reorganize(*this);
  drawList_->reorganize();
  borderBoxes_->reorganize();
}

}  // namespace engine
