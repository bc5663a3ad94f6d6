/*
 * Matches the bands of a tree chart to the lines of a computed layout and styles them. TreeBands
 * first notes the band in which each line's nodes already lie, then walks each axis from its
 * start, reusing a band where the order permits and inserting one elsewhere. Once the nodes have
 * moved, tidyUp clears away what is left over. Styling is separate and reads only the chart and
 * its raster, while takeCellsFrom goes the other way and derives a layout from the bands of
 * another chart.
 */
#include "engine/netchart/tree/tree_bands.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/core/chart/suspension.h"
#include "engine/core/handles.h"
#include "engine/core/project/project_node.h"
#include "engine/netchart/tree/shown_tree.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

YcBand* bandBeside(const YcBand& band, int step) {
  const YcRaster& raster = band.getRaster();
  return raster.getBandAtIndex(band.getOrientation(), raster.getBandIndex(band) + step);
}

bool isLinkBand(const YcBand* band) { return band && band->is(BandType::link); }

// Null for the other kinds of band.
YcGraphObjBand* asContentBand(YcBand* band) {
  return band->is(BandType::content) ? dynamic_cast<YcGraphObjBand*>(band) : nullptr;
}

// The largest distance that a node in the row asks for, or 0 if none does. A vertical node counts
// as such even when it has children, so the parent distance does not apply to it.
int32_t distanceBelow(const YcBand& row, const TreeSettings& settings) {
  int32_t distance = 0;
  for (const YcWBSNode* node : treeNodesIn(row)) {
    if (node->isDrawnVertical()) {
      distance = std::max(distance, settings.verticalRowDistance);
    } else if (node->hasChildNodes()) {
      distance = std::max(distance, settings.parentRowDistance);
    }
  }
  return distance;
}

// Two rows share the distance between them, but a symmetric one has its own on both sides.
void styleRows(const YcWBSChart& chart, bool withMargins) {
  const BandAlignment alignment{chart.getRowBandFlag()};
  int32_t above = 0;
  for (YcBand* const band : chart.getRaster().bands(Axis::row)) {
    YcGraphObjBand* const row = asContentBand(band);
    if (!row) continue;
    row->setSymmetric(alignment == BandAlignment::end);
    row->setAlignment(alignment);
    if (!withMargins) continue;
    const int32_t half = distanceBelow(*row, chart.treeSettings) / 2;
    // Each row takes over the half that the row before it left and leaves its own half to the
    // next. With 200 below the first row and 100 below the second, the margins at their ends are
    // 100 and 50, and those at the starts of the second and third are also 100 and 50.
    row->setMargin(Edge::start, std::exchange(above, half));
    row->setMargin(Edge::end, half);
  }
}

void styleColumns(const YcWBSChart& chart, bool withMargins) {
  const TreeSettings& settings = chart.treeSettings;
  for (YcBand* const band : chart.getRaster().bands(Axis::column)) {
    if (isLinkBand(band)) band->setOverlap(0);
    YcGraphObjBand* const column = asContentBand(band);
    if (!column) continue;
    const bool isList = column->isVerticalAligned();
    // A link column, or one that a caller has left empty, is to be seen.
    const YcBand& before = *bandBeside(*column, -1);
    const bool isGap =
        before.is(BandType::content) && before.isEmpty() && !before.isVerticalAligned();
    // After a link column or a gap the overlap is 0, since sliding over it would cover it.
    // Elsewhere lists use their own percentage and the other columns that of the chart.
    const bool keepsOff = isLinkBand(&before) || isGap;
    column->setSymmetric(false);
    column->setAlignment(isList ? settings.listAlignment : BandAlignment::center);
    column->setOverlap(keepsOff ? 0 : isList ? settings.listOverlap : chart.getOverlap());
    if (!withMargins) continue;
    column->setMargin(Edge::start, isList ? std::max(settings.verticalIndent, 0) : 0);
    column->setMargin(Edge::end, std::max(settings.columnDistance, 0));
  }
}

}  // namespace

std::vector<YcWBSNode*> treeNodesIn(const YcBand& band) {
  std::vector<YcWBSNode*> nodes;
  for (const Ref<YcGraphObject>& object : band.getObjects()) {
    // The class is compared before the static_cast, which does not check anything itself.
    if (object->isA() != YcCell::classId) continue;
    const KlObject* const owner = static_cast<const YcCell&>(*object).getOwner();
    if (YcWBSNode* const node = treeNodeOf(owner, *band.getChart())) nodes.push_back(node);
  }
  return nodes;
}

// Until the count has been checked, this only reads the chart. Inserting starts afterwards, and
// the columns are marked last, because by then each entry of lines_ holds a band.
TreeBands::TreeBands(YcChart& chart, const ShownTree& tree, const TreeLayout& layout)
    : chart_(chart) {
  PerAxis<std::vector<bool>> hasLinkBand{layout.rows, {}};
  for (const TreeColumn column : layout.columns) {
    hasLinkBand.column.push_back(column == TreeColumn::wrapped);
  }
  // One entry for each line, null until a placed node names its band. A null entry makes
  // takeOrInsert insert a new one.
  for (const Axis axis : bothAxes) lines_[axis].resize(hasLinkBand[axis].size());
  // The last node of a column is its lowest, which moves less than the parents above it.
  for (std::size_t i = 0; i < tree.nodes.size(); ++i) {
    if (!tree.nodes[i]->isPlaced()) continue;
    lines_.row[layout.cells[i].row] = tree.nodes[i]->getRow();
    lines_.column[layout.cells[i].column] = tree.nodes[i]->getColumn();
  }
  for (const Axis axis : bothAxes) {
    constexpr int outerBands = 8;  // and some to spare
    // Three columns of which one is wrapped need 3 + 1 bands, so with the spare ones 12 must not
    // exceed the maximum.
    const auto needed = std::ssize(lines_[axis]) + std::ranges::count(hasLinkBand[axis], true);
    if (needed + outerBands > YcRaster::maxBands) refuse(Result::tooManyBands);
  }

  // Without an extent, a new band pushes no others aside.
  const OverrideSuspension unmeasured(chart, Updates::layout, false);
  for (const Axis axis : bothAxes) provide(axis, hasLinkBand[axis]);
  for (std::size_t i = 0; i < layout.columns.size(); ++i) {
    lines_.column[i]->setVerticalAligned(layout.columns[i] != TreeColumn::plain);
  }
}

// A link row lies behind its row, a link column before its column.
void TreeBands::provide(Axis axis, const std::vector<bool>& hasLinkBand) {
  for (std::size_t line = 0; line < lines_[axis].size(); ++line) {
    // A reference into lines_: it comes in as the band that was found, if there was one, and is
    // replaced by the band that is used.
    YcBand*& band = lines_[axis][line];
    // The link column has to be asked for before its column, and the link row after its row,
    // because takeOrInsert only moves forward along the axis.
    if (axis == Axis::column && hasLinkBand[line]) {
      takeOrInsert(axis, band ? bandBeside(*band, -1) : nullptr, BandType::link);
    }
    band = &takeOrInsert(axis, band, BandType::content);
    if (axis == Axis::row && hasLinkBand[line]) {
      takeOrInsert(axis, bandBeside(*band, 1), BandType::link);
    }
  }
}

// Takes the candidate only if it has the right type and lies behind the band taken last; otherwise
// inserts one right behind that. With candidates at 5, 3 and 7, the first is taken, the second
// gets a new band at 6, and the third, now at 8, is taken again. A band wanted for two lines
// serves the first, as it does not lie behind itself.
YcBand& TreeBands::takeOrInsert(Axis axis, YcBand* candidate, BandType type) {
  YcRaster& raster = chart_.getRaster();
  YcBand*& last = lastTaken_[axis];
  const bool fits =
      candidate && candidate->is(type) &&
      raster.bands(axis).indexOf(*candidate) > (last ? raster.getBandIndex(*last) : 0);
  last = fits ? candidate
              : raster.insertBand(axis, type, last ? Placement::after : Placement::atStart, last);
  // This also registers the link bands, whose return value `provide` drops, so that tidyUp does
  // not delete them.
  taken_.insert(last);
  return *last;
}

void TreeBands::tidyUp() const {
  YcRaster& raster = chart_.getRaster();
  for (const Axis axis : bothAxes) {
    // Runs backwards, because a deletion shifts the indexes of the bands behind it.
    for (int index = raster.bands(axis).size() - 1; index >= 0; --index) {
      YcBand& band = *raster.getBandAtIndex(axis, index);
      if (!band.is(BandType::nodesOrLinks) || !band.isEmpty(Depth::withSubBands)) continue;
      if (includes(band)) {
        // An offset in a list leaves columns empty, which are as wide as their indent.
        const YcGraphObjBand* const content = asContentBand(&band);
        if (content) band.setWidth(content->isVerticalAligned() ? 0 : raster.getDefaultSize(axis));
      } else if (!band.hasUsers()) {
        band.setExtent(0);  // its followers close up when all have gone
        raster.deleteBandIfEmpty(&band);
      }
    }
  }
}

void styleTreeBands(YcWBSChart& chart, YcWBSChart::Margins margins) {
  const TreeSettings& settings = chart.treeSettings;
  const bool withMargins = margins == YcWBSChart::Margins::reset || settings.parentRowDistance ||
                           settings.verticalRowDistance || settings.columnDistance ||
                           settings.verticalIndent;
  styleRows(chart, withMargins);
  styleColumns(chart, withMargins);
  // Straight links only cross their link row.
  for (const Axis axis : bothAxes) {
    for (YcBand* const band : chart.getRaster().bands(axis)) {
      if (isLinkBand(band)) band->setWidth(chart.getLinkTrackWidth());
    }
  }
}

void takeCellsFrom(const YcChart& source, const ShownTree& tree, TreeLayout& layout) {
  const YcRaster& raster = source.getRaster();
  std::vector<PerAxis<int>> indexes;
  PerAxis<std::map<int, int>> lineOf;
  for (const YcWBSNode* node : tree.nodes) {
    // Each node of the tree must have a counterpart in the source, lying in a row and a column.
    const YcStructNode& original = *projectNodeOf(*node)->findChartNode(source);
    indexes.push_back(
        {raster.getBandIndex(*original.getRow()), raster.getBandIndex(*original.getColumn())});
    // The access alone creates the key. Its line is filled in below, once all indexes are known
    // and the map has sorted them.
    for (const Axis axis : bothAxes) lineOf[axis][indexes.back()[axis]];
  }

  layout.rows.clear();
  for (auto& [index, line] : lineOf.row) {
    line = static_cast<int>(layout.rows.size());
    layout.rows.push_back(isLinkBand(raster.getBandAtIndex(Axis::row, index + 1)));
  }
  layout.columns.clear();
  for (auto& [index, line] : lineOf.column) {
    const YcBand& column = *raster.getBandAtIndex(Axis::column, index);
    line = static_cast<int>(layout.columns.size());
    // The link band before it decides first: a wrapped column may be vertically aligned as well.
    layout.columns.push_back(isLinkBand(bandBeside(column, -1)) ? TreeColumn::wrapped
                             : column.isVerticalAligned()       ? TreeColumn::list
                                                                : TreeColumn::plain);
  }
  for (std::size_t i = 0; i < indexes.size(); ++i) {
    layout.cells[i].row = lineOf.row[indexes[i].row];
    layout.cells[i].column = lineOf.column[indexes[i].column];
  }
}

}  // namespace engine
