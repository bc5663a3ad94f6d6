/*
 * Keeps the sub-rows of a bar chart's row: it finds them, makes new ones, places them and spaces
 * them. A code falls into one of three zones, above, below or with all the others, and a sub-row
 * has the zone of its first bar, read afresh at each question. getSubRowBand looks for a sub-row
 * that suits a code and falls back on insertSubRow, then has keepApart set the margins between
 * zones. createSubRowBand and applySubRowGap space neighbours by a gap instead.
 */
#include "engine/core/bars/sub_rows.h"

#include <algorithm>
#include <optional>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/layers/compound.h"
#include "engine/raster/bands/graph_band.h"

namespace engine {
namespace {

// Above, below, or with all the others.
int32_t zoneOf(int32_t code) {
  // A code that makes a cluster counts as automatic here, so such bars may share a sub-row with
  // ordinary ones.
  const bool own = code == SubRowCode::ownRowAbove || code == SubRowCode::ownRowBelow;
  return own ? code : SubRowCode::automatic;
}

// That of its first bar; nothing without one.
std::optional<int32_t> zoneOf(const YcBand& subRow) {
  const auto* const band = dynamic_cast<const YcGraphObjBand*>(&subRow);
  if (!band) return std::nullopt;
  // One bar is enough to tell the zone only as long as bars of different zones are not mixed in a
  // sub-row. Whoever puts bars in should ask matchesSubRowCode first.
  for (YcGraphObject* object : band->objects()) {
    if (asBar(object)) return zoneOf(getSubRowCodeOf(*object));
  }
  return std::nullopt;
}

// Only the two edges that face each other change. The halves add up to the gap, and an odd unit
// goes to the upper row: a gap of 5 becomes 3 and 2.
void shareGap(YcBand& upper, YcBand& lower, int32_t gap) {
  upper.setMargin(Edge::end, (gap + 1) / 2);
  lower.setMargin(Edge::start, gap / 2);
}

}  // namespace

YcGraphObjBand* asSubRow(YcBand* band) {
  // Both tests come before the static_cast, which checks nothing itself. A null band passes
  // through as null, so siblings can be handed in unchecked.
  const bool suits = band && band->is(BandType::content) && band->isKindOf(YcGraphObjBand::classId);
  return suits ? static_cast<YcGraphObjBand*>(band) : nullptr;
}

std::vector<YcGraphObjBand*> subRowsOf(const YcBand& row) {
  std::vector<YcGraphObjBand*> subRows;
  for (const Ref<YcBand>& band : row.subBands()) {
    if (YcGraphObjBand* const subRow = asSubRow(band.get())) subRows.push_back(subRow);
  }
  return subRows;
}

// The list is a copy of pointers, so a caller can move bars between sub-rows while going through
// it.
std::vector<YcCompoundObj*> barsOfRow(const YcBand& row) {
  std::vector<YcCompoundObj*> bars;
  const auto collect = [&bars](const YcGraphObjBand& band) {
    for (YcGraphObject* object : band.objects()) {
      if (YcCompoundObj* const bar = asBar(object)) bars.push_back(bar);
    }
  };
  if (const auto* const own = dynamic_cast<const YcGraphObjBand*>(&row)) collect(*own);
  for (const YcGraphObjBand* subRow : subRowsOf(row)) collect(*subRow);
  return bars;
}

int32_t getSubRowCodeOf(const YcGraphObject& object) {
  const auto* const bar = dynamic_cast<const YcCompoundObj*>(&object);
  return bar && bar->getBarNode() ? bar->getBarNode()->subRowCode : SubRowCode::automatic;
}

bool matchesSubRowCode(const YcBand& subRow, int32_t code) {
  // A sub-row without bars has no zone and takes on that of the code, so it matches every code.
  return zoneOf(subRow).value_or(zoneOf(code)) == zoneOf(code);
}

YcGraphObjBand& insertSubRow(YcBand& row, bool symmetric, Placement placement, YcBand* reference) {
  const auto subRow = make<YcGraphObjBand>(row.getChart(), Axis::row, BandType::content);
  subRow->setSymmetric(symmetric);
  row.insertSubBand(*subRow, placement, reference);
  // The local handle ends here; the reference stays good because the row now holds the band.
  return *subRow;
}

void keepApart(YcGraphObjBand& subRow, int32_t code) {
  if (zoneOf(code) == SubRowCode::automatic) return;
  const Edge inner = code == SubRowCode::ownRowAbove ? Edge::end : Edge::start;
  // Just the inner edge gets the row's margin, so the two sides may differ. The sub-row must
  // already be in its row, as the margin is read from the parent.
  subRow.setSymmetric(false);
  subRow.setMargin(inner, subRow.getParentBand()->getMargin(inner));
}

YcGraphObjBand& getSubRowBand(YcBarChart& chart, YcBand& band, int32_t code) {
  YcGraphObjBand* const asked = band.getParentBand() ? asSubRow(&band) : nullptr;
  if (asked && matchesSubRowCode(*asked, code)) return *asked;

  YcBand& row = *band.getRootBand();
  YcBand* next = nullptr;
  for (const Ref<YcBand>& subBand : row.subBands()) {
    YcGraphObjBand* const subRow = asSubRow(subBand.get());
    if (!subRow) continue;
    if (matchesSubRowCode(*subRow, code)) return *subRow;
    // The sub-row to insert before: for a bar above all others the very first one, else the first
    // of the zone below. An automatic bar thus lands between an upper and a lower sub-row, and a
    // bar for below finds none and goes to the end.
    if (!next && (code == SubRowCode::ownRowAbove || zoneOf(*subRow) == SubRowCode::ownRowBelow))
      next = subRow;
  }
  // Collected before the insertion, so that the new sub-row is not among them.
  const std::vector<YcGraphObjBand*> others = subRowsOf(row);
  for (YcGraphObjBand* const other : others) {
    keepApart(*other, zoneOf(*other).value_or(SubRowCode::automatic));
    other->calcMaxWidth();  // one that was alone has taken all the room of the row
  }
  const Placement place = next ? Placement::before : Placement::atEnd;
  YcGraphObjBand& subRow = insertSubRow(row, chart.getSubRowMarginMode(), place, next);
  // A sub-row alone in its row needs no margin towards others. It gets one from the loop above
  // when a second zone joins it.
  if (!others.empty()) keepApart(subRow, code);
  return subRow;
}

YcGraphObjBand& createSubRowBand(YcBarChart& chart, YcBand& row, Placement placement,
                                 YcBand* reference) {
  YcGraphObjBand& subRow = insertSubRow(row, false, placement, reference);
  subRow.optimizationState = PackingState::packed;
  const int32_t gap = chart.getSubRowGap();
  // A missing neighbour, or one that is no sub-row, gives null and leaves that edge alone. Between
  // two sub-rows, both of their facing margins are set anew.
  if (YcBand* const above = asSubRow(subRow.getPrevSibling())) shareGap(*above, subRow, gap);
  if (YcBand* const below = asSubRow(subRow.getNextSibling())) shareGap(subRow, *below, gap);
  return subRow;
}

bool applySubRowGap(YcBand& row, int32_t gap) {
  const std::vector<YcGraphObjBand*> subRows = subRowsOf(row);
  // The first sub-row's upper margin and the last one's lower margin stay as they are.
  for (std::size_t i = 1; i < subRows.size(); ++i) shareGap(*subRows[i - 1], *subRows[i], gap);
  return subRows.size() > 1;
}

}  // namespace engine
