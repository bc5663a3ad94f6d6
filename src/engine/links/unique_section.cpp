/*
 * Runs a whole link from its one unshared section, from which one chain of objects leads to the
 * start port and another to the end port. A layouter builds the chains, then joinChains counts the
 * link on them, passes on its suppression, visibility and highlight, and enters it at the ports;
 * removeSections undoes this in reverse and drops what no other link needs. In between, changes of
 * highlight, visibility and suppression go to every other section. The flags isJoined_, atPorts_
 * and marksPorts_ record what has been counted, so that each count is taken back once. Changes to
 * the port counts go through changeAtPorts where other links or labels may have to move.
 */
#include "engine/links/unique_section.h"

#include <algorithm>
#include <numeric>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/output/diagram_clip.h"
#include "engine/core/project/project_link.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/links/band_lines.h"
#include "engine/links/port.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// Hides and suppresses what no link that is shown runs through any more.
void settleSharedSections(YcLinkSection* first) {
  for (YcLinkSection* section = first; section; section = asSection(section->getNextObj())) {
    const bool wasSuppressed = section->isSuppressed();
    section->setVisibility(Visibility::hidden);
    section->setSuppressed(true);
    // A shared section may not follow the request, so its state is read back, and the band is
    // measured again only if it really changed.
    if (section->isSuppressed() != wasSuppressed) {
      section->getChart()->getRaster().updateBandWidth(section->getBand());
    }
  }
}

// Up to the first section that another link needs, or to the port.
void removeChain(Ref<YcLinkableObj> object) {
  while (YcLinkSection* const section = asSection(object.get())) {
    // Held before remove(), which may cut the section off from the rest of its chain.
    Ref<YcLinkableObj> next = section->getNextObj();
    if (!section->remove()) {
      // A section that has lost its band is passed over, and settling begins with the one after
      // it.
      settleSharedSections(section->getBand() ? section : asSection(next.get()));
      return;
    }
    object = std::move(next);
  }
  Ref<YcPort> port = asPort(object.get());
  // Lets go of the second reference, so that the one moved into YcPort::remove is the only one
  // this function still had.
  object = nullptr;
  YcPort::remove(std::move(port));
}

}  // namespace

YcUnqLinkSect::YcUnqLinkSect(KlSystem* system, YcBand* fromBand, YcProjectLink* link)
    : YcLinkSection(system, fromBand), projectLink_(link) {}

YcUnqLinkSect::~YcUnqLinkSect() noexcept { leavePorts(); }

// The chains

YcLinkableObj* YcUnqLinkSect::chainTowards(LinkEnd end) const {
  return end == LinkEnd::start ? getFirstObj() : getNextObj();
}

std::vector<YcLinkSection*> YcUnqLinkSect::sectionsTowards(LinkEnd end) const {
  std::vector<YcLinkSection*> sections;
  // Goes outwards from this section and stops at the first object that is not a section, which is
  // normally the port.
  for (auto* next = asSection(chainTowards(end)); next; next = asSection(next->getNextObj())) {
    sections.push_back(next);
  }
  return sections;
}

std::vector<YcLinkSection*> YcUnqLinkSect::otherSections() const {
  // The end side comes first, then the start side, each outwards from this section. This is not
  // the order of the path; getPoints builds that itself.
  std::vector<YcLinkSection*> sections = sectionsTowards(LinkEnd::end);
  for (YcLinkSection* const section : sectionsTowards(LinkEnd::start)) sections.push_back(section);
  return sections;
}

std::vector<YcLinkSection*> YcUnqLinkSect::collectLinkSections() {
  std::vector<YcLinkSection*> sections = otherSections();
  sections.insert(sections.begin(), this);
  return sections;
}

YcPort* YcUnqLinkSect::getPort(LinkEnd end) const {
  YcLinkableObj* object = chainTowards(end);
  while (asSection(object)) object = object->getNextObj();
  return asPort(object);
}

bool YcUnqLinkSect::replaceNextObj(YcLinkableObj& old, YcLinkableObj& replacement) {
  // The next object is tried first, then the first object; false means that neither was `old`.
  if (YcLinkSection::replaceNextObj(old, replacement)) return true;
  if (getFirstObj() != &old) return false;
  setFirstObj(&replacement, true);
  return true;
}

void YcUnqLinkSect::insertIntoRaster(YcBand* band, YcBand*) {
  if (band) band->getRaster().insertGraphObject(*this, band);
}

// All of it or nothing: what other links have at shared sections is counted, and leaves with these.
void YcUnqLinkSect::joinChains() {
  const MemoryReserve::Use memory(getChart()->getChartSystem().reserve);
  for (const LinkEnd end : bothEnds) {
    const int32_t zero = end == LinkEnd::start ? startSide : 0;
    for (YcLinkableObj* object = chainTowards(end); object; object = object->getNextObj()) {
      if (object->linkValue == 0 || object->linkValue == startSide) object->linkValue = zero;
      if (linkValue != 0) ++object->linkValue;
    }
  }
  isJoined_ = true;
  for (YcLinkSection* const section : otherSections()) {
    const bool wasSuppressed = section->isSuppressed();
    // Suppression and visibility come before the highlight, which is added only if the link is
    // shown; followShown keeps to the same rule later.
    section->setSuppressed(isSuppressed());
    section->setVisibility(getVisibility());
    if (isShown()) section->addHilite(getHilite());
    if (section->isSuppressed() != wasSuppressed) {
      getChart()->getRaster().updateBandWidth(section->getBand());
    }
  }
  changeAtPorts([this] { enterPorts(); });
}

// What can fail comes first, so that it can be tried again.
void YcUnqLinkSect::withdrawLinkFromChains() {
  if (!isJoined_) return;
  if (isShown()) {
    for (YcLinkSection* const section : otherSections()) section->removeHilite(getHilite(), false);
  }
  for (const LinkEnd end : bothEnds) {
    for (YcLinkableObj* object = chainTowards(end); object; object = object->getNextObj()) {
      // Mirrors joinChains, so this link's own linkValue must not switch between zero and nonzero
      // while it is joined, or the counts would drift. An object left by its last link is back at
      // its base and can be given either side again.
      if (linkValue != 0) --object->linkValue;
    }
  }
  isJoined_ = false;
}

void YcUnqLinkSect::removeSections() {
  if (!isPlaced()) return;
  // Leaving the chart may drop the last other reference to this section, and its members are still
  // used below.
  const Ref<YcUnqLinkSect> self = this;
  // The ports come first because they can be found only while the chains still lead to them.
  changeAtPorts([this] { leavePorts(); });
  withdrawLinkFromChains();
  // Holds both chains, which would otherwise lose their owner when this section is removed and its
  // first object cleared.
  Ref<YcLinkableObj> chains[] = {getNextObj(), getFirstObj()};
  remove();
  setFirstObj(nullptr);
  for (Ref<YcLinkableObj>& chain : chains) removeChain(std::move(chain));
}

// The ports

void YcUnqLinkSect::enterPorts() {
  // Both ports must be there before either is told, so a link is never counted at one end only.
  if (atPorts_ || isHidden() || !getEndPort() || !getStartPort()) return;
  const MemoryReserve::Use memory(getChart()->getChartSystem().reserve);
  atPorts_ = true;
  // Kept for leavePorts, which must hand back the same value even if runsOnBands() answers
  // differently by then.
  countsOnBands_ = runsOnBands();
  for (const LinkEnd end : bothEnds) getPort(end)->addLink(end, getSymbol(end), countsOnBands_);
  updatePortMarks();
}

void YcUnqLinkSect::leavePorts() {
  // The marks go while the ports can still be reached. Both steps test their flag, so a second
  // call, such as the one from the destructor, does nothing.
  setPortMarks(false);
  if (!std::exchange(atPorts_, false)) return;
  for (const LinkEnd end : bothEnds) {
    if (YcPort* const port = getPort(end)) port->removeLink(end, getSymbol(end), countsOnBands_);
  }
}

void YcUnqLinkSect::updatePortMarks() {
  const YcAreaObject* const annotation = getAnnotationObject();
  // A link that is not counted at its ports never marks them, whatever its annotation says.
  setPortMarks(atPorts_ && annotation && annotation->isMarked());
}

void YcUnqLinkSect::setPortMarks(bool marked) {
  // Only a real change reaches the ports, so repeated calls do not add up in their counts of
  // marked links.
  if (std::exchange(marksPorts_, marked) == marked) return;
  for (const LinkEnd end : bothEnds) {
    if (YcPort* const port = getPort(end)) port->countMarkedLink(marked ? 1 : -1);
  }
}

// Geometry

// A bar can lie anywhere in its time band: an outer band tells on which side of the next section.
const YcBand* YcUnqLinkSect::getAskingBand() const {
  const YcBand* const from = getFromBand();
  const YcLinkSection* const next = asSection(getNextObj());
  const YcPort* const port =
      from->is(BandType::time) && from->isInRaster() ? getStartPort() : nullptr;
  // Any other kind of band, and a time band without a start port or a placed next section, simply
  // asks for itself.
  if (!port || !next || !next->getBand()) return from;
  const BandList& columns = from->getRaster().bands(Axis::column);
  const int32_t x = port->findPoint().value_or(kNowhere).x;
  // A port at x 500 with the next section centred at 300 gives the last column, one at x 200 the
  // first.
  return x >= centerForLinks(*next->getBand()) ? columns.last() : columns.first();
}

PointWd YcUnqLinkSect::getStartPoint(PointWd) const {
  if (const YcPort* const port = asPort(getFirstObj())) return port->findPoint().value_or(kNowhere);
  // A start inside the chart is where the first object meets the band at this section's end.
  return getFirstObj() ? getFirstObj()->getRefPoint(getEndBand()) : kNowhere;
}

std::vector<PointWd> YcUnqLinkSect::getPoints() const {
  std::vector<PointWd> points;
  const auto append = [&](const YcLinkSection& section) {
    const Line line = section.getEndPoints();
    points.insert(points.end(), {line.start, line.end});
  };
  for (const YcLinkSection* const section : sectionsTowards(LinkEnd::start)) append(*section);
  // The start side was collected outwards, so reversing turns round both the order of the sections
  // and each line: a1 a2 b1 b2 becomes b2 b1 a2 a1, which leads from the port to this section.
  std::ranges::reverse(points);
  append(*this);
  for (const YcLinkSection* const section : sectionsTowards(LinkEnd::end)) append(*section);
  // One unknown point empties the whole path, so callers get all of it or nothing.
  if (std::ranges::count(points, kNowhere) > 0) points.clear();
  return points;
}

RectWd YcUnqLinkSect::calcBoundingRect(bool forUpdate) const {
  const RectWd rect = YcLinkSection::calcBoundingRect(forUpdate);
  if (rect == RectWd{}) return rect;
  if (const YcPort* const port = asPort(getFirstObj())) {
    // The port belongs to the area to redraw but not to the section's own box, which identify
    // tests.
    return forUpdate ? unite(rect, port->getBoundingBox()) : rect;
  }
  // Without a port the section begins at a join, which is drawn with it and so belongs to its box.
  const std::optional<Join> join = getFirstObj()->getJoinCoord(getEndBand(), forUpdate);
  return join ? unite(rect, rectAround(join->own, join->other)) : rect;
}

Span YcUnqLinkSect::getTrackRange() const {
  if (!getBand()) return {};
  // An upright section takes up the whole width of its band, wherever in it the line runs.
  if (isVertical()) return getBand()->span();
  const Line line = getEndPoints();
  return along(rectAround(line.start, line.end), Axis::x);
}

bool YcUnqLinkSect::overlapsRange(Span range, Axis axis) const {
  if (!getBand() || !getFromBand()) return false;
  // In a time band the line's own x range decides, as the band is far wider than the bar the link
  // leaves.
  if (axis == Axis::x && getFromBand()->is(BandType::time)) return touches(getTrackRange(), range);
  if (!YcLinkSection::overlapsRange(range, axis)) return false;
  const bool startsAtPort = asPort(getFirstObj()) && axis == getRunAxis();
  // Along its run, a section that starts at a port must pass the test of YcGraphObject as well.
  return !startsAtPort || YcGraphObject::overlapsRange(range, axis);
}

KlObject* YcUnqLinkSect::identify(const RectWd& rect) {
  // A hit yields the project link and not the section, so that the link as a whole is picked.
  return isShown() && overlaps(rect, getBoundingBox()) ? projectLink_ : nullptr;
}

bool YcUnqLinkSect::touchesRectAlongLink(const RectWd& rect, Reach reach) {
  const std::vector<YcLinkSection*> sections = collectLinkSections();
  const auto test = [&](const YcLinkSection* section) { return section->touchesRect(rect, reach); };
  // To be contained, the link needs every section inside the rectangle; for any other reach one
  // section is enough.
  return reach == Reach::contains ? std::ranges::all_of(sections, test)
                                  : std::ranges::any_of(sections, test);
}

// Highlights and visibility. The other sections have the link's highlight while it is shown.

void YcUnqLinkSect::addHilite(YcHilite* hilite, bool refresh) {
  YcLinkSection::addHilite(hilite, refresh);
  // While the link is not shown only this section keeps the highlight; followShown hands it on
  // once it is.
  if (isShown()) addHiliteToLink(hilite);
}

void YcUnqLinkSect::removeHilite(YcHilite* hilite, bool refresh) {
  if (!hilite || !getHilite()) return;
  // Keeps the highlight alive, since the loop may take away the last other reference while still
  // going through its components.
  const Ref<YcHilite> held = hilite;
  for (YcHilite* const component : hilite->getComponents()) {
    // A shared section may have it from another link.
    if (!getHilite() || !getHilite()->containsComponent(component)) continue;
    if (isShown()) removeHiliteFromLink(component);
    YcLinkSection::removeHilite(component, refresh);
  }
}

void YcUnqLinkSect::addHiliteToLink(YcHilite* hilite) {
  for (YcLinkSection* const section : otherSections()) section->addHilite(hilite);
}

void YcUnqLinkSect::removeHiliteFromLink(YcHilite* hilite) {
  for (YcLinkSection* const section : otherSections()) section->removeHilite(hilite);
}

// Callers take wasShown before their change. Nothing happens unless the state flips, so the
// highlight is not passed on twice.
void YcUnqLinkSect::followShown(bool wasShown) {
  if (isShown() && !wasShown) addHiliteToLink(getHilite());
  if (wasShown && !isShown()) removeHiliteFromLink(getHilite());
}

void YcUnqLinkSect::setVisibility(Visibility visibility) {
  const bool wasShown = isShown();
  YcGraphObject::setVisibility(visibility);
  for (YcLinkSection* const section : otherSections()) section->setVisibility(visibility);
  followShown(wasShown);
  // True when a hidden link is still counted at its ports or a visible one is not yet. Suppression
  // does not matter here: a suppressed link stays counted.
  if (isJoined_ && isHidden() == atPorts_) {
    changeAtPorts([this] { isHidden() ? leavePorts() : enterPorts(); });
  }
}

void YcUnqLinkSect::setSymbol(LinkEnd end, int32_t symbol) {
  if (symbol == getSymbol(end)) return;
  const bool isCounted = atPorts_;
  // The ports are told the symbol on leaving as well, so the link must leave with the old one and
  // enter again with the new. The flag is read beforehand because leavePorts clears it.
  if (isCounted) changeAtPorts([this] { leavePorts(); });
  symbols_[int(end)] = symbol;
  if (isCounted) changeAtPorts([this] { enterPorts(); });
}

// A node hears only of what moves its label: it may have thousands of links.
void YcUnqLinkSect::changeAtPorts(const std::function<void()>& change) {
  YcPort* const ports[] = {getPort(LinkEnd::start), getPort(LinkEnd::end)};
  const auto reachAt = [&](LinkEnd end) {
    return ports[int(end)] ? ports[int(end)]->getReachOfLinks() : 0;
  };
  const int32_t reaches[] = {reachAt(LinkEnd::start), reachAt(LinkEnd::end)};
  const auto invalidateOthers = [&] {
    for (const LinkEnd end : bothEnds) {
      if (ports[int(end)]) ports[int(end)]->invalidateAroundLink(end, getSymbol(end));
    }
  };
  invalidateOthers();
  change();
  for (const LinkEnd end : bothEnds) {
    const YcPort* const port = ports[int(end)];
    if (!port || !port->getNode() || reachAt(end) == reaches[int(end)]) continue;
    port->getNode()->reachOfLinksChangedAt(*port);
  }
  invalidateOthers();
}

void YcUnqLinkSect::setSuppressed(bool suppressed) {
  const bool wasShown = isShown();
  const bool changes = suppressed != isSuppressed();
  YcGraphObject::setSuppressed(suppressed);
  // Measured only when the flag changes, as suppressing decides whether the link takes up room in
  // its band.
  if (changes && getBand()) getBand()->calcMaxWidth();
  for (YcLinkSection* const section : otherSections()) section->setSuppressed(suppressed);
  followShown(wasShown);
}

// Drawing

void YcUnqLinkSect::drawItself(YcView& view) {
  if (!view.showsLinks || !isShown() || !getBand() || !getFirstObj()) return;
  // Stays in force to the end of the method, so it covers the join as well as the line.
  const Clip clip = clipToDiagram(*getChart(), view.getPainter());
  drawSection(view);
  getFirstObj()->drawJoin(view, getEndBand(), getDrawnHilite());
}

void YcUnqLinkSect::adjustLineStyle(KlLineAttributes& style) const {
  // A round cap would stick out half a line width beyond the port's point; a flat one ends on it.
  if (asPort(getFirstObj())) style.startCap = KlLineAttributes::flat;
}

void YcUnqLinkSect::drawAlongLine(YcView& view, const Line& line) {
  const LinkSettings& links = getChart()->settings.links;
  // An upright line counts as backwards too, since its x values are equal.
  const bool backwards = line.end.x <= line.start.x;
  if (has(links.startSymbols, SymbolPlaces::atSections)) {
    drawArrow(view, LinkEnd::start, line.start, backwards);
  }
  const SymbolPlaces ends = links.endSymbolsFor(linkValue);
  if (has(ends, SymbolPlaces::atSections)) drawArrow(view, LinkEnd::end, line.end, backwards);
  if (has(ends, SymbolPlaces::inMiddle) && line.start != line.end) drawMiddleArrow(view, line);
}

// That of the link's end, as it would stand there if the line led straight into a node.
void YcUnqLinkSect::drawMiddleArrow(YcView& view, const Line& line) const {
  const YcPort* const port = getPort(LinkEnd::end);
  if (!port) return;
  const auto [start, end] = line;
  // The side is where the line comes from, and x decides before y: from (0,0) to (100,50) the
  // symbol stands at (50,25) with side left.
  const Direction side = start.x < end.x   ? Direction::left
                         : start.x > end.x ? Direction::right
                         : start.y < end.y ? Direction::up
                                           : Direction::down;
  port->drawSymbolAt(view, getDrawnHilite(), getSymbol(LinkEnd::end),
                     {std::midpoint(start.x, end.x), std::midpoint(start.y, end.y)}, side);
}

void YcUnqLinkSect::drawArrow(YcView& view, LinkEnd end, PointWd at, bool reversed) const {
  const YcPort* const port = getPort(end);
  if (!port) return;
  // The symbol follows the port's outward direction, turned right round when the line runs
  // backwards.
  const Direction direction = turned(port->getCode().outward(), reversed ? 2 : 0);
  port->drawSymbolAt(view, getDrawnHilite(), getSymbol(end), at, direction);
}

// Files

void YcUnqLinkSect::fields(Fields& fields) {
  YcLinkSection::fields(fields);
  // Loading fills this local copy, so projectLink_ is left as it was.
  YcProjectLink* projectLink = projectLink_;  // it claims a loaded section itself
  fields.link(projectLink);
  first_.fields(fields);
  fields.since(21, 5, 1997).i32(symbols_[int(LinkEnd::start)]).i32(symbols_[int(LinkEnd::end)]);
}

void YcUnqLinkSect::reorganize() {
  YcLinkSection::reorganize();
  // The flags are not among the fields, so they are rebuilt here: a placed section was joined
  // before it was saved, and its chains must not be counted a second time. The ports are entered
  // directly, with no invalidation around them.
  isJoined_ = isPlaced();
  if (isPlaced()) enterPorts();
}

}  // namespace engine
