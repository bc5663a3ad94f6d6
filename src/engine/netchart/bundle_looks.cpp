/*
 * Decides when two links are alike enough to share a bundle, and dresses a finished bundle in the
 * looks of its members. Both halves read the chart's bundle criteria: linksAlike compares symbols,
 * formats, highlights and data only where their criterion is set, and takeOverLooks builds on that
 * when it lets the first member link of a carrier stand for the others. Highlights go two ways:
 * copied when they had to match, otherwise reduced to the one of highest priority. The carriers
 * must have their member links before takeOverLooks runs.
 */
#include "engine/netchart/bundle_looks.h"

#include <algorithm>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"

namespace engine {
namespace {

bool goesBy(const YcChart& chart, BundleCriteria criterion) {
  return has(chart.settings.links.bundleCriteria, criterion);
}

YcFormat* sharedFormatOf(const YcChartLink& link) {
  return link.getOwnFormat() ? link.getOwnFormat()->getSharedFormat() : nullptr;
}

const YcHilite& hiliteOrDefault(const YcChartLink& link) {
  const YcHilite* const own = link.getHilite();
  return own ? *own : YcHilite::getDefaultHilite(link.getChart()->getSystem());
}

// Compares only the entries that the format's text fields display. A missing container counts as
// empty texts, so it matches one whose shown entries are empty; a container of another class than
// YcStoredDC makes the links differ at once.
bool showSameData(const YcFormat& format, const YcDataContainer* first,
                  const YcDataContainer* second) {
  for (const YcDataContainer* data : {first, second}) {
    if (data && data->isA() != YcStoredDC::classId) return false;
  }
  return std::ranges::all_of(format.getFieldList(), [&](const YcFmtLeaf* leaf) {
    const auto* const field = dynamic_cast<const YcTextField*>(leaf);
    if (!field || field->dataField < 0) return true;
    const auto textIn = [&](const YcDataContainer* data) {
      return data ? data->getEntryText(DataField(field->dataField).entry) : KlString();
    };
    return textIn(first) == textIn(second);
  });
}

void copyEndSettings(const YcChartLink& member, YcChartLink& carrier, LinkEnd end) {
  if (goesBy(*member.getChart(), BundleCriteria::symbols)) {
    carrier.setPortSymbol(end, member.getPortSymbol(end));
  }
  // Only a fixed port is copied; where the member's port is free, the carrier's stays as it was.
  if (member.isPortFixed(end)) {
    carrier.setPortFixed(end, true);
    carrier.setPortCode(end, member.getPortCode(end));
  }
  carrier.setLinkType(member.getOwnLinkType());
}

void copyData(const YcProjectLink& member, YcBundleLink& carrier) {
  const auto* const data = dynamic_cast<const YcStoredDC*>(member.getDC());
  if (!data) return;
  const auto copy = make<YcStoredDC>(member.getSystem());
  copy->copyEntries(*data);
  carrier.setDC(copy.get());
}

// The first of those with the highest priority.
void keepTopmost(YcHilite*& topmost, YcHilite* other) {
  // The strict comparison keeps the earlier one on a tie: of priorities 3, 5 and 5, the first 5
  // stays.
  if (other && (!topmost || other->getPriority() > topmost->getPriority())) topmost = other;
}

YcHilite* topmostHiliteOf(const YcBundleLink& carrier, const YcChart& chart) {
  YcHilite* topmost = nullptr;
  for (const YcProjectLink* member : carrier.getMemberLinks()) {
    const YcChartLink* const shown = member->findChartLink(chart);
    const YcHilite* const hilite = shown ? shown->getHilite() : nullptr;
    if (hilite && !hilite->isDefault()) keepTopmost(topmost, hilite->getLastComponent());
  }
  return topmost;
}

// What lines have in common; the rest is unset.
void narrow(std::optional<HiliteLine>& common, const HiliteLine& line) {
  // The first line is taken whole; later ones can only clear attributes. Thicknesses 2, 2 and 3
  // end as 0, and a further 3 differs from that 0 and so leaves it.
  if (!common) common = line;
  if (common->color != line.color) common->color = {};
  if (common->type != line.type) common->type = LineType::unset;
  if (common->thickness != line.thickness) common->thickness = 0;
}

YcHilite& addNewHilite(YcChartLink& link) {
  const auto hilite = make<YcHilite>(link.getChart()->getSystem());
  link.addHilite(hilite.get());
  return *hilite;
}

}  // namespace

bool linksAlike(const YcChart& chart, const YcProjectLink& first, const YcProjectLink& second,
                LinkEnd end) {
  const YcChartLink* const a = first.findChartLink(chart);
  const YcChartLink* const b = second.findChartLink(chart);
  // Two links that the chart does not show are alike; a shown one and one that is not shown
  // differ.
  if (!a || !b) return !a && !b;
  if (a->getLinkType() != b->getLinkType() || a->isPortFixed(end) != b->isPortFixed(end))
    return false;
  // Port codes count only for fixed ports; by now either both ports are fixed or neither is.
  if (a->isPortFixed(end) && a->getPortCode(end) != b->getPortCode(end)) return false;

  using enum BundleCriteria;
  const YcFormat* const format = sharedFormatOf(*a);
  return (!goesBy(chart, symbols) || a->getPortSymbol(end) == b->getPortSymbol(end)) &&
         (!goesBy(chart, formats) || format == sharedFormatOf(*b)) &&
         (!goesBy(chart, hilites) || hiliteOrDefault(*a).attributesEqual(hiliteOrDefault(*b))) &&
         (!goesBy(chart, data) || !format || showSameData(*format, first.getDC(), second.getDC()));
}

void takeOverLooks(const YcChartStructure& net, YcBundleNode& bundle, LinkEnd shared) {
  YcChart& chart = net.getChart();
  const bool byHilites = goesBy(chart, BundleCriteria::hilites);
  std::vector<YcChartLink*> toNeighbours;
  std::optional<HiliteLine> commonLine;
  YcHilite* topmostOfAll = nullptr;

  for (YcProjectLink* link : net.graph().links(bundle)) {
    auto& carrier = static_cast<YcBundleLink&>(*link);
    YcChartLink& shown = carrier.getChartLink(chart);
    // front() needs at least one member link; BundlePlan::tie adds one to each carrier before it
    // calls this.
    const YcProjectLink& member = *carrier.getMemberLinks().front();
    const YcChartLink* const pattern = member.findChartLink(chart);
    if (pattern) copyEndSettings(*pattern, shown, carrier.getOuterEnd());
    // Without the criterion, highlights may differ among the members, so the carrier shows the
    // topmost one, and the topmost of all carriers goes to the bundle's node after the loop.
    if (YcHilite* const topmost = byHilites ? nullptr : topmostHiliteOf(carrier, chart)) {
      if (!hiliteOrDefault(shown).containsComponent(topmost)) shown.addHilite(topmost);
      keepTopmost(topmostOfAll, topmost);
    }
    // A carrier to a neighbour has to wait, since its line depends on all carriers on the members'
    // side, and the loop may not have seen them all yet.
    if (carrier.getOuterEnd() == shared) {
      toNeighbours.push_back(&shown);
      continue;
    }

    if (goesBy(chart, BundleCriteria::data)) copyData(member, carrier);
    if (!pattern) continue;
    if (goesBy(chart, BundleCriteria::formats)) shown.setFormat(sharedFormatOf(*pattern));
    if (!byHilites) continue;
    const YcHilite* const hilite = pattern->getHilite();
    if (hilite) hilite->copyResolvedTo(addNewHilite(shown));
    // A member without a highlight takes part with a default line, and so clears what the others
    // share but it lacks.
    narrow(commonLine, hilite ? hilite->values.line : HiliteLine());
  }

  if (commonLine && *commonLine != HiliteLine()) {
    for (YcChartLink* link : toNeighbours) {
      YcHilite& hilite = addNewHilite(*link);
      hilite.values.line = *commonLine;
      hilite.updateCombinations();
    }
  }
  YcStructNode* const dot = bundle.findChartNode(chart);
  if (dot && topmostOfAll && !dot->getHilite()->containsComponent(topmostOfAll)) {
    dot->addHilite(topmostOfAll);
  }
}

}  // namespace engine
