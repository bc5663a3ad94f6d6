/*
 * Divides the bands of an axis into units that pages are made of, and shows a page by hiding the
 * units of the others. The calls build on each other: measure saves positions and collects units,
 * cut finds the page starts among them, and showPage turns these into hidden flags. Bands that are
 * in no unit and not left out are not touched, and so appear on every page. The saved positions
 * keep describing the whole chart while the raster is cut down, and the difference between both is
 * a page's offset.
 */
#include "engine/core/output/pagination.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

constexpr int32_t kHairlineRow = 2;  // an empty row

}  // namespace

bool holdsScale(const YcBand& row) {
  const auto* const band = kindCast<const YcGraphObjBand>(&row);
  return band && has(band->getContentKinds(), ContentKinds::scales);
}

Pagination::Pagination(YcChart& chart, const RectWd& printRange)
    : chart_(chart), printRange_(printRange) {}

Pagination::~Pagination() = default;

// Measuring

void Pagination::measure(Axis axis) {
  // Drops the entries of this axis alone, since the other may be measured at another time.
  std::erase_if(saved_, [&](const auto& entry) { return entry.first->getOrientation() == axis; });
  for (YcBand* const band : chart_.getRaster().bands(axis)) save(*band);
  Direction& direction = directions_[axis];
  // The cuts are carried over, but they are indexes into the units. If the units have changed, cut
  // has to run again before showPage. The reset also marks the axis as fully shown.
  direction = {.units{}, .bands{}, .leftOut{}, .cuts = std::move(direction.cuts)};
  axis == Axis::row ? collectRows(direction) : collectColumns(direction);
}

void Pagination::save(YcBand& band) {
  saved_.emplace(&band, SavedBand{&band, band.span()});
  // A top-level band brings its sub-bands along just if it is a nodes row or a rank column. Below
  // such a band, the sub-bands are saved at every depth.
  if (!band.getParentBand() && !band.is(band.isRow() ? BandType::nodes : BandType::rank)) return;
  for (const Ref<YcBand>& subBand : band.subBands()) save(*subBand);
}

std::optional<Span> Pagination::getSavedPosition(const YcBand& band) const {
  const auto found = saved_.find(&band);
  return found != saved_.end() ? std::optional(found->second.span) : std::nullopt;
}

// An x2 of zero means that there is no print range, and then nothing is left out.
bool Pagination::isLeftOut(Axis axis, Span span) const {
  return printRange_.x2 != 0 && !overlaps(span, along(printRange_, axis));
}

void Pagination::collectColumns(Direction& columns) {
  const YcRaster& raster = chart_.getRaster();
  const BandList& bands = raster.bands(Axis::column);
  int32_t reached = 0;  // the columns of a tree overlap
  // The first and the last column are passed over, so they belong to no unit and stay on every
  // page.
  for (int index = 1; index < bands.size() - 1; ++index) {
    YcBand& first = *bands.at(index);
    if (first.is(BandType::adjust)) continue;
    Bands group;
    group.bands.push_back(&first);
    // Joins the columns up to the end of the group into one unit, which can't be cut apart. An end
    // at or before this column leaves it alone in its unit.
    for (const int end = raster.getBandIndex(chart_.getPageGroupEnd(first)); index < end;) {
      group.bands.push_back(bands.at(++index));
    }
    // Counts an overlap once: after a column that reaches 100, one from 80 to 150 adds 50. One
    // that lies wholly within the reach would be negative, and is taken as zero below.
    const Span span{std::max(first.from(), reached), bands.at(index)->to()};
    if (isLeftOut(Axis::column, span)) {
      columns.leftOut.insert(columns.leftOut.end(), group.bands.begin(), group.bands.end());
      continue;
    }
    reached = span.to;
    columns.units.push_back({{std::max(span.length(), 0), bands.at(index)->look.pageBreak}});
    columns.bands.push_back(std::move(group));
  }
}

// Rows that are skipped here are in no unit and stay on every page: fixed and adjust rows, rows up
// to the hairline height and those with a scale.
void Pagination::collectRows(Direction& rows) {
  for (YcBand* const row : chart_.getRaster().bands(Axis::row)) {
    if (row->is(BandType::fixed | BandType::adjust) || row->extent() <= kHairlineRow ||
        holdsScale(*row)) {
      continue;
    }
    if (isLeftOut(Axis::row, row->span())) {
      rows.leftOut.emplace_back(row);
      continue;
    }
    PageUnit& unit = rows.units.emplace_back(PageUnit{{row->extent(), row->look.pageBreak}});
    Bands& bands = rows.bands.emplace_back();
    bands.bands.push_back(row);
    // Just content rows of a bar chart with several sub-rows can be divided between pages. Other
    // rows have no parts and move as a whole.
    if (chart_.isBarChart() && row->is(BandType::content) && row->subBands().size() > 1) {
      addSubRows(*row, unit, bands);
    }
  }
}

void Pagination::addSubRows(YcBand& row, PageUnit& unit, Bands& bands) const {
  unit.margins = row.getMargin(Edge::start) + row.getMargin(Edge::end);
  unit.leastLength = chart_.getRowBandHeight(row);
  for (const Ref<YcBand>& subRow : row.subBands()) {
    if (subRow->extent() == 0 || !subRow->is(BandType::content)) continue;
    if (isLeftOut(Axis::row, subRow->span())) {
      // What is outside of the print range makes the unit shorter, but not shorter than the row's
      // own height: 90 less a sub-row of 40, with a least length of 60, gives 60.
      unit.length = std::max(unit.length - subRow->extent(), unit.leastLength);
      bands.partsLeftOut = true;
    } else {
      unit.parts.push_back({subRow->extent(), subRow->look.pageBreak});
      bands.parts.push_back(subRow);
    }
  }
}

const PageCuts& Pagination::cut(Axis axis, int32_t pageLength, bool honoursBreaks) {
  Direction& direction = directions_[axis];
  return direction.cuts = cutIntoPages(direction.units, pageLength, honoursBreaks);
}

// Gives one value more than there are pages, the last being the end of the last unit. It reads
// saved positions, as most bands may be hidden by now.
std::vector<int32_t> Pagination::getPageEdges(Axis axis) const {
  const Direction& direction = directions_[axis];
  std::vector<int32_t> edges;
  if (direction.bands.empty()) return edges;
  for (int32_t page = 1; page <= direction.cuts.pages(); ++page) {
    edges.push_back(saved_.at(&getLeadingBand(direction, page)).span.from);
  }
  const auto& last = direction.bands.back().bands;
  edges.push_back(saved_.at(last[last.size() - 1].get()).span.to);
  return edges;
}

// Showing and hiding

void Pagination::setHidden(YcBand& band, bool hidden) {
  // The flag is set first, and a band that comes back finds its width before the raster adjusts to
  // it. A band outside the raster needs no more than the flag. While the layout is suspended, the
  // raster isn't adjusted here.
  band.setHiddenFlag(hidden);
  if (!band.isInRaster()) return;
  YcRaster& raster = chart_.getRaster();
  if (!hidden) band.calcMaxWidth();
  raster.overlaps.noteChange(band, RecalcState::needed);
  if (!chart_.isLayoutSuspended() && !band.is(BandType::center)) raster.adjustBandWidth(&band);
}

void Pagination::hideShownUnits(Direction& direction) {
  // On the first cut since everything was shown, all units count as shown, so that the loop below
  // hides them. Later calls hide just those of the previous page. Afterwards firstShown equals
  // endShown, which means that no unit is shown.
  if (!std::exchange(direction.cutDown, true)) {
    for (const Ref<YcBand>& band : direction.leftOut) setHidden(*band, true);
    direction.firstShown = 0;
    direction.endShown = direction.bands.size();
  }
  for (; direction.firstShown < direction.endShown; ++direction.firstShown) {
    for (const Ref<YcBand>& band : direction.bands[direction.firstShown].bands) {
      setHidden(*band, true);
    }
  }
}

// Hides the content sub-rows if the row is shown in part, and then shows those of this page again.
// The band itself is shown after them, because setHidden measures it and adjusts the raster.
void Pagination::showUnit(Bands& unit, std::size_t firstPart, std::size_t endPart, int32_t page) {
  const bool partly = unit.partsLeftOut || firstPart > 0 || endPart < unit.parts.size();
  for (const Ref<YcBand>& band : unit.bands) {
    for (const Ref<YcBand>& subBand : band->subBands()) {
      subBand->setHiddenFlag(partly && subBand->is(BandType::content));
    }
    band->setHiddenFlag(false);
    for (std::size_t part = firstPart; part < endPart; ++part) {
      unit.parts[part]->setHiddenFlag(false);
      unit.parts[part]->calcMaxWidth();
    }
    setHidden(*band, false);
    if (band->isRow()) band->notifyDependents(Depth::withSubBands, page);
  }
}

const YcBand& Pagination::getLeadingBand(const Direction& direction, int32_t page) const {
  const PagePlace start = direction.cuts.starts[page - 1];
  const Bands& unit = direction.bands[start.unit];
  // A divided row is represented by the first of its parts on the page, as the row itself begins
  // on an earlier page.
  return unit.parts.empty() ? *unit.bands[0] : *unit.parts[start.part];
}

std::optional<PageStretch> Pagination::showPage(Axis axis, int32_t page) {
  Direction& direction = directions_[axis];
  hideShownUnits(direction);
  if (page < 1 || page > direction.cuts.pages()) return {};
  const PagePlace start = direction.cuts.starts[page - 1];
  const PagePlace end = direction.cuts.starts[page];
  direction.firstShown = start.unit;
  // The end is the start of the next page and not included. From unit 2 to unit 4, part 3, the
  // page shows units 2 to 4, the last with parts 0 to 2. If the next page starts at part 0 of unit
  // 4, the page ends with unit 3.
  direction.endShown = end.part > 0 ? end.unit + 1 : end.unit;
  for (std::size_t index = start.unit; index < direction.endShown; ++index) {
    Bands& unit = direction.bands[index];
    showUnit(unit, index == start.unit ? start.part : 0,
             index == end.unit ? end.part : unit.parts.size(), page);
  }

  const Bands& first = direction.bands[start.unit];
  const Bands& last = direction.bands[direction.endShown - 1];
  const YcBand& leading = getLeadingBand(direction, page);
  // A leading band that lay at 700 in the whole chart and lies at 50 now gives an offset of 650.
  return PageStretch{{first.bands[0]->from(), last.bands[last.bands.size() - 1]->to()},
                     saved_.at(&leading).span.from - leading.from()};
}

// Answers with raster indexes, both ends included. There is no range while all rows are shown, or
// when the page has none.
std::optional<RowRange> Pagination::getShownRows() const {
  const Direction& rows = directions_.row;
  if (!rows.cutDown || rows.firstShown == rows.endShown) return {};
  const int first = chart_.getRaster().getBandIndex(*rows.bands[rows.firstShown].bands[0]);
  const int last = chart_.getRaster().getBandIndex(*rows.bands[rows.endShown - 1].bands[0]);
  if (first < 0 || last < first) return {};
  return RowRange{uint32_t(first), uint32_t(last)};
}

void Pagination::showAll(Axis axis) {
  Direction& direction = directions_[axis];
  if (!direction.cutDown) return;
  for (const Ref<YcBand>& band : direction.leftOut) setHidden(*band, false);
  for (const Bands& unit : direction.bands) {
    for (const Ref<YcBand>& band : unit.bands) {
      band->setHiddenFlag(false);
      // Sub-bands are shown and measured before the band that holds them, as in showUnit.
      for (const Ref<YcBand>& subBand : band->subBands()) {
        subBand->setHiddenFlag(false);
        subBand->calcMaxWidth();
      }
      setHidden(*band, false);
    }
  }
  direction.cutDown = false;
}

}  // namespace engine
