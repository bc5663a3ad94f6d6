/*
 * Ties a node to its links: a port derives its point from the node and its bands, and keeps a
 * chain of sections that lead to it. Links report themselves through addLink and removeLink, and
 * these counts by end and symbol decide which symbol is drawn, how much room it takes and how far
 * links run straight. The node and the connected section are bare pointers that have to be cleared
 * when either goes, and much of the code checks for a missing node first. Loading reads the fields
 * at once but checks those pointers later.
 */
#include "engine/links/port.h"

#include <algorithm>

#include "canvas/symbols/port_symbol.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/view.h"
#include "engine/graph/chart_node.h"
#include "engine/links/band_lines.h"
#include "engine/links/port_connector.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

// World units for each step in the size of a KlPortSymbol.
constexpr int32_t kSymbolUnit = 30;

// A missing band counts as centred, so create() then makes a plain port without a sub-band.
bool hasCenteredLinks(const YcBand* band) {
  const auto* const graphBand = dynamic_cast<const YcGraphObjBand*>(band);
  return !band || (graphBand && graphBand->isSymmetric() &&
                   graphBand->getAlignment() == BandAlignment::center);
}

bool holdsUniqueSection(const YcBand& band) {
  return std::ranges::any_of(band.getObjects(), [](const Ref<YcGraphObject>& object) {
    return object->isKindOf(YcUnqLinkSect::classId);
  });
}

YcLinkSection* unlessUnique(YcLinkSection* section) {
  return section && !section->asUnique() ? section : nullptr;
}

// Symbols are drawn in the colour and width of their link, but never dashed.
KlLineAttributes solidLike(const KlLineAttributes& line) {
  // A line without colour gets no outline at all, whatever its type was.
  return {.width = line.width,
          .type = line.color == Color::none ? LineType::none : LineType::solid,
          .color = line.color};
}

void drawLinkMark(KlPainter& painter, const KlPortSymbol& symbol, const YcChart& chart) {
  const HiliteSlot& marking = chart.hilites().marking;
  symbol.drawDot(painter, marking ? marking->getFillColor(0) : Color::black);
}

}  // namespace

YcPort::YcPort(KlSystem* system, PortCode code, LinkEnd kind, YcStructNode& node)
    : YcLinkableObj(system), node_(&node), code_(code), kind_(kind) {}

// Offset 0 on a centred band needs no sub-band. Anything else gets one, even offset 0 on a band
// that isn't symmetric, but the crossing class also needs an offset other than 0 and a band axis
// that differs from that of the link.
Ref<YcPort> YcPort::create(YcStructNode& node, const PortRequest& request) {
  const PortCode code = request.code;
  KlSystem* const system = node.getSystem();
  const YcBand* const band = code.isTopOrBottom() ? node.getColumn() : node.getRow();
  if (code.offset() == 0 && hasCenteredLinks(band)) {
    return make<YcPort>(system, code, request.kind, node);
  }
  const bool crosses = code.offset() != 0 && code.bandAxis() != request.linkAxis;
  const Ref<YcNonCenteredPort> port =
      crosses ? make<YcNonCenCrossPort>(system, code, request.kind, node)
              : make<YcNonCenteredPort>(system, code, request.kind, node);
  // Only possible after construction, since the new band asks the port for its chart, axis and
  // parent band.
  port->makeBand();
  return port;
}

YcChart* YcPort::getChart() const { return node_ ? node_->getChart() : nullptr; }

void YcPort::remove(Ref<YcPort> port) {
  // The initial 1, the node's reference and the parameter `port` make 3. One more holder, such as
  // a link, makes 4 and the port stays. Callers have to move their reference in, as a copy they
  // keep would count too.
  constexpr uint32_t heldByNodeAndCaller = 3;  // counts start at 1
  if (port && port->node_ && port->referenceCount() <= heldByNodeAndCaller) {
    port->node_->removePort(*port);
  }
}

// Bands

YcBand* YcPort::getRow() const { return node_ ? node_->getRow() : nullptr; }
YcBand* YcPort::getColumn() const { return node_ ? node_->getColumn() : nullptr; }
YcBand* YcPort::getRowOrColumn(Axis axis) const {
  return axis == Axis::row ? getRow() : getColumn();
}

YcBand* YcPort::getBandFor(Axis axis) {
  if (axis == getOrientation()) return getBand();
  YcBand* const band = getConnectedFromBand();
  // Content and time bands aren't shared, nor is a band in which a unique section lies; callers
  // get null for these as they do without a connected section.
  const bool shareable =
      band && !band->is(BandType::content | BandType::time) && !holdsUniqueSection(*band);
  return shareable ? band : nullptr;
}

bool YcPort::isInHiddenBand() const {
  // A node in a placement container has its place from there, so the state of its bands doesn't
  // matter. For other nodes a missing band counts as hidden.
  if (node_ && node_->getPlacementContainer()) return false;
  return std::ranges::any_of(bothAxes, [&](Axis axis) {
    const YcBand* const band = getRowOrColumn(axis);
    return !band || band->isHidden();
  });
}

// The chain

YcBand* YcPort::getConnectedFromBand() const {
  return connected_ ? connected_->getFromBand() : nullptr;
}

void YcPort::predecessorLeft(YcLinkSection& section) {
  // The port doesn't own this section, so the pointer would dangle if it outlived it.
  if (connected_ == &section) connected_ = nullptr;
}

void YcPort::startLinkSection(YcBand& fromBand) {
  if (!node_ || fromBand.getOrientation() == getOrientation()) return;
  // Has to be asked before connected_ changes, because getMidPrecObj() prefers that one. The
  // reference keeps the section alive while it is tied to another successor.
  const Ref<YcLinkSection> before = getMidPrecObj();
  const auto section = make<YcLinkSection>(getSystem(), &fromBand);
  section->defaultDirection = opposite(code_.outward());
  section->setNextObj(this);
  getChart()->getRaster().insertGraphObject(*section, getPortBand(&fromBand));
  connected_ = section.get();
  if (!before) return;

  // The chain `before` -> port becomes `before` -> new section -> port. A section that doesn't
  // have the port as its next object must be a unique one that has it as its first object, and its
  // start moves to `fromBand` as well.
  if (before->getNextObj() == this) {
    before->setNextObj(section.get(), true);
  } else {
    before->asUnique()->setFirstObj(section.get(), true);
    before->setFromBand(&fromBand);
  }
  if (!before->isHidden() && !before->isSuppressed()) section->addHilite(before->getHilite());
}

YcLinkSection* YcPort::getMidPrecObj() const {
  if (connected_) return connected_;
  const YcBand* const band = getBand();
  // Without a connected section, the first predecessor in the port's own band counts; those in
  // other bands come from the side.
  const auto found = std::ranges::find(getPredecessors(), band, &YcLinkSection::getBand);
  return found == getPredecessors().end() ? nullptr : *found;
}

YcLinkSection* YcPort::getNeighbour(Direction direction) const {
  // Neighbours are sought from the far end of the connected section, or from the port itself
  // without one. One turn from outward asks for the left predecessor, minus one turn for the
  // right, and the direction back into the node has none.
  const YcLinkableObj& end = connected_ ? static_cast<const YcLinkableObj&>(*connected_) : *this;
  const Direction outward = code_.outward();
  if (direction == turned(outward, 1)) return unlessUnique(end.getLeftPrecObj());
  if (direction == turned(outward, -1)) return unlessUnique(end.getRightPrecObj());
  if (direction != outward) return nullptr;
  YcLinkSection* const straight = end.getMidPrecObj();
  // With nothing further straight on, the connected section itself is the last one, or null if
  // there is none.
  return straight ? unlessUnique(straight) : connected_;
}

bool YcPort::hasNeighbours() const {
  return getNeighbour(turned(code_.outward(), 1)) || getNeighbour(turned(code_.outward(), -1));
}

// Geometry

PointWd YcPort::getRefPoint(const YcBand*) const {
  if (!node_) return kNowhere;
  if (!node_->isShown()) {
    fail(Result::notInBand, this, "YcPort::getRefPoint:areaObject not in Band");
  }
  // While output is active, a saved position goes before all that the node or its bands would say
  // now.
  if (const YcChart& chart = *getChart(); chart.isOutputActive()) {
    if (const auto saved = chart.output().getSavedPosition(*this)) return *saved;
  }
  if (node_->getPlacementContainer()) return node_->getPortPoint(*this);
  return node_->isSuppressed() ? getSuppressedPoint() : getRefPointInBands();
}

std::optional<PointWd> YcPort::findPoint() const {
  if (!node_ || !node_->isShown()) return {};
  const PointWd point = getRefPoint();
  if (point == kNowhere) return {};
  return point;
}

// In a hidden band it lies where that band has shrunk to.
PointWd YcPort::getRefPointInBands() const {
  PointWd point = node_->getPortPoint(*this);
  // Has to return before the loop: with one coordinate replaced by that of a hidden band, the
  // point would no longer equal kNowhere and would pass for a real place.
  if (point == kNowhere) return point;
  for (const Axis axis : bothAxes) {
    const YcBand& band = *getRowOrColumn(axis);
    if (band.isHidden()) along(point, axis) = band.span().middle();
  }
  return point;
}

// The node has shrunk to the crossing of its bands, and its links stay in theirs.
PointWd YcPort::getSuppressedPoint() const {
  PointWd point{centerForLinks(*getColumn()), centerForLinks(*getRow())};
  // Replaces one of the two centres. For a port with a sub-band, getBand() is that sub-band, so
  // its links keep their own line beside the centre.
  along(point, getOrientation()) = extentForLinks(*getBand()).middle();
  return point;
}

KlPortSymbol YcPort::symbolAt(PointWd point, int32_t lineWidth) const {
  KlPortSymbol symbol;
  symbol.code = getSymbolType();
  symbol.position = point;
  const int32_t size = node_ ? getChart()->getPortSymbolSize() : 0;
  // Each part is rounded down by itself: a symbol size of 100 and a line width of 50 give 3 + 1 =
  // 4, not 150 / 30 = 5.
  symbol.size = static_cast<int16_t>(size / kSymbolUnit + lineWidth / kSymbolUnit);
  symbol.orientation = int32_t(code_.outward());
  return symbol;
}

RectWd YcPort::getSymbolBox(PointWd point) const {
  // Without a symbol the box shrinks to the point, so a stub from there is only as long as the
  // distance asked for.
  return getSymbolType() == 0 ? rectAround(point, point) : symbolAt(point).getBoundingBox();
}

PointWd YcPort::getStubEnd(PointWd point, int32_t distance) const {
  const Axis axis = across(getOrientation());
  // The box is measured across the port's band, the way the stub runs. With 60 for the symbol and
  // a distance of 40 the end lies 100 away, on the side that outwardSign() tells.
  const int32_t length = along(getSymbolBox(point), axis).length() + distance;
  along(point, axis) += code_.outwardSign() * length;
  return point;
}

std::optional<Join> YcPort::getJoinCoord(const YcBand*, bool) const {
  if (!node_) return {};
  const YcChart& chart = *getChart();
  const YcLinkSection* const section = getMidPrecObj();
  // Straight tracks and suppressed sections have no rounded corner to leave room for, so the stub
  // ends where the symbol does.
  const bool direct = chart.settings.links.straightTracks || (section && section->isSuppressed());
  const PointWd point = getRefPoint();
  return Join{point, getStubEnd(point, direct ? 0 : chart.getLinkCornerRadius())};
}

RectWd YcPort::getBoundingBox() const {
  const std::optional<PointWd> point = findPoint();
  return point ? getSymbolBox(*point) : RectWd{};
}

// The symbol

int32_t YcPort::getSymbolType(LinkEnd end) const {
  int32_t highest = 0;
  for (const LinkCount& count : links_) {
    if (count.end == end) highest = std::max(highest, count.symbol);
  }
  return highest;
}

std::vector<YcPort::LinkCount>::const_iterator YcPort::findCount(LinkEnd end,
                                                                 int32_t symbol) const {
  return std::ranges::find_if(
      links_, [&](const LinkCount& count) { return count.end == end && count.symbol == symbol; });
}

// One entry stands for each pair of end and symbol. Two links with the same pair, one of them on
// bands, give links = 2 and onBands = 1.
void YcPort::addLink(LinkEnd end, int32_t symbol, bool onBands) {
  const auto present = findCount(end, symbol);
  if (present == links_.end()) return links_.push_back({end, symbol, 1, onBands});
  LinkCount& count = links_[present - links_.begin()];
  ++count.links;
  count.onBands += onBands;
}

// Takes the same three values that addLink() got, or the counts drift apart; an unknown pair is
// ignored. An entry that reaches 0 must go, since getSymbolType() looks at entries and not at
// their counts.
void YcPort::removeLink(LinkEnd end, int32_t symbol, bool onBands) noexcept {
  const auto present = findCount(end, symbol);
  if (present == links_.end()) return;
  LinkCount& count = links_[present - links_.begin()];
  count.onBands -= onBands;
  if (--count.links == 0) links_.erase(present);
}

void YcPort::invalidateAroundLink(LinkEnd end, int32_t symbol) {
  if (symbol == 0 || links_.empty()) return;
  const auto present = findCount(end, symbol);
  // A symbol that is new here, or has one link left, can change the room for the others. With
  // three links of symbol 2, adding one of symbol 5 redraws them both before and after. If its
  // entry is the only one, there are no others to move.
  const bool isOnly = present == links_.end() || present->links == 1;
  const bool isAlone = links_.size() == 1 && present != links_.end();
  if (isOnly && !isAlone) invalidateLinks();
}

void YcPort::invalidateLinks() {
  if (!node_) return;
  for (YcLinkSection* const section : getPredecessors()) getChart()->invalidateGraphObject(section);
}

int32_t YcPort::getReachOfLinks() const {
  if (!node_ || links_.empty()) return 0;
  // A single link on bands is enough to give all links here the room for tracks.
  return std::ranges::any_of(links_, &LinkCount::onBands)
             ? getRoomForTracks()
             : getReachOfConnector(*getChart(), isSymbolShown());
}

int32_t YcPort::getReachOfConnector(const YcChart& chart, bool withSymbol) {
  return (withSymbol ? chart.getPortSymbolSize() : 0) + stubLengthIn(chart);
}

int32_t YcPort::getRoomForTracks(const YcChart& chart) {
  return chart.getPortSymbolSize() + 2 * chart.getLinkTrackWidth();
}

bool YcPort::isSymbolShown() const {
  if (!node_ || getSymbolType() == 0) return false;
  const LinkSettings& links = getChart()->settings.links;
  // The settings for the end that is shown decide; a symbol at the other end has no say.
  return has(shownEnd() == LinkEnd::start ? links.startSymbols : links.endSymbolsFor(linkValue),
             SymbolPlaces::atPort);
}

void YcPort::drawJoin(YcView& view, const YcBand*, YcHilite& hilite) {
  const LinkEnd end = shownEnd();
  if (const auto point = findPoint())
    drawJoinAt(view, *point, end, getSymbolType(end), hilite.getLineStyle());
}

void YcPort::drawJoinAt(YcView& view, PointWd point, LinkEnd end, int32_t symbolOfLink,
                        const KlLineAttributes& line) {
  // Negative coordinates are not drawn, and neither is a port whose row or column is hidden.
  if (isInHiddenBand() || point.x < 0 || point.y < 0) return;
  const YcChart& chart = *getChart();
  KlPainter& painter = view.getPainter();
  KlPortSymbol symbol = symbolAt(point, line.width);
  // Replaces the port's highest code by that of this link, so links that share a port can each
  // show their own symbol.
  symbol.code = symbolOfLink;
  if (end == shownEnd() && isSymbolShown() && symbol.size >= 1) {
    painter.setLineAttributes(solidLike(line));
    painter.setFillAttributes({FillPattern::solid, line.color});
    symbol.draw(painter);
  }
  // Comes after the symbol so that the dot lies on top, and doesn't depend on whether a symbol was
  // drawn.
  if (chart.settings.links.marksPorts && markedLinks_ > 0 && view.showsMarkings) {
    drawLinkMark(painter, symbol, chart);
  }
}

void YcPort::drawSymbolAt(YcView& view, YcHilite& hilite, int32_t type, PointWd point,
                          Direction direction) const {
  if (!node_) return;
  KlPainter& painter = view.getPainter();
  const KlLineAttributes line = hilite.getLineStyle();
  KlPortSymbol symbol = symbolAt(point, line.width);
  symbol.code = type;
  symbol.orientation = int32_t(direction);
  painter.setLineAttributes(solidLike(line));
  // The highlight's own fill counts only if its first fill colour is set; otherwise the symbol is
  // filled in the line's colour.
  const bool hasOwnFill = !hilite.isDefault() && hilite.values.fill[0].index != Color::unset;
  painter.setFillAttributes(hasOwnFill ? hilite.getFillStyle()
                                       : KlFillAttributes{FillPattern::solid, line.color});
  symbol.draw(painter);
  if (getChart()->settings.links.marksPorts && markedLinks_ > 0) {
    drawLinkMark(painter, symbol, *getChart());
  }
}

int YcPort::compare(const KlObject* other) const {
  const auto* const port = dynamic_cast<const YcPort*>(other);
  // Objects that aren't ports compare as equal, like ports with the same code.
  return !port || port->code_ == code_ ? 0 : code_ < port->code_ ? -1 : 1;
}

// Files

void YcPort::fields(Fields& fields) {
  YcLinkableObj::fields(fields);
  // Holds a place in the file layout. The order and widths of these fields must stay as they are,
  // or files can't be read any more.
  int16_t unused = 0;
  // Worked out for writing only; what a file says is read into this local and dropped, as the
  // links count themselves again.
  bool noArrivals =
      std::ranges::none_of(links_, [](auto& count) { return count.end == LinkEnd::end; });
  auto code = static_cast<int16_t>(code_.packed());
  int32_t symbol = getSymbolType();  // loaded links tell theirs anew
  fields.i16(unused).i32(noArrivals).i16(code).link(node_);
  fields.since(10, 5, 1993).i32(symbol);
  fields.since(10, 10, 1995).link(connected_);
  if (!fields.loading()) return;

  code_ = fields.archive().isVersionBefore(11, 12, 1998) ? PortCode::fromOldPortCode(code)
                                                         : PortCode::fromPacked(uint16_t(code));
  // Its node, which may have been read before it or after it, has to have its ports by then.
  Archive& archive = fields.archive();
  // Registering from within the first callback puts the check off a second time.
  archive.whenLoaded([this, &archive] { archive.whenLoaded([this] { checkLoaded(); }); });
}

void YcPort::oldConnectionFields(Fields& fields) {
  // Does nothing when saving or for newer files, where YcPort::fields() has already dealt with
  // this link.
  if (fields.loading() && fields.archive().isVersionBefore(10, 10, 1995)) fields.link(connected_);
}

// A port may only know those who will tell it when they go. Files do not keep its kind.
void YcPort::checkLoaded() {
  if (node_ && std::ranges::count(node_->getPorts(), this) == 0) node_ = nullptr;
  if (std::ranges::count(getPredecessors(), connected_) == 0) connected_ = nullptr;
  kind_ = LinkEnd::start;
}

void YcCrossPort::fields(Fields& fields) {
  YcPort::fields(fields);
  oldConnectionFields(fields);
}

}  // namespace engine
