// Where the line of a section runs, and what lies on it.
#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project_link.h"
#include "engine/graph/chart_node.h"
#include "engine/core/views/painting.h"
#include "engine/links/band_lines.h"
#include "engine/links/branch_mark.h"
#include "engine/links/port.h"
#include "engine/links/track_section.h"
#include "engine/links/tree_section.h"
#include "engine/links/unique_section.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

constexpr int32_t kSuppressedWidth = 2;
// On each side of the trunk of a tree, for its buttons.
constexpr int32_t kButtonRoom = 50;

// Where the next object lets a line from that band end.
PointWd endPointOn(const YcLinkableObj& next, const YcBand* asking) {
  if (!next.isKindOf(YcPort::classId)) return next.getRefPoint(asking);
  // A port has one point whichever band asks. Without a place it gives kNowhere, which callers
  // must test before they use the line.
  return static_cast<const YcPort&>(next).findPoint().value_or(kNowhere);
}

// Else at the centre of its from band. A slanted section takes the whole width of its own.
bool startsAtBandEdge(const YcLinkSection& section) {
  const LinkSettings& links = section.getChart()->settings.links;
  // The setting for band edges wins, and without straight tracks the answer is no. Only straight
  // tracks without that setting depend on the section before, of which the first one counts.
  if (links.atBandEdges || !links.straightTracks) return links.atBandEdges;
  const auto& before = section.getPredecessors();
  return !before.empty() && before.front()->isA() == YcStraightTrackSection::classId;
}

YcProjectNode* bundleAt(const YcPort* port) {
  const YcStructNode* const node = port ? port->getNode() : nullptr;
  return node ? dynamic_cast<YcBundleNode*>(node->getCompoundObject()->getOwner()) : nullptr;
}

}  // namespace

// A band's orientation is the axis on which its place is measured, so the line in it runs along
// the other one. It needs band_, which callers test.
Axis YcLinkSection::getRunAxis() const { return across(band_->getOrientation()); }

PointWd YcLinkSection::getCrossing() const {
  return pointOf(getRunAxis(), centerForLinks(*fromBand_), centerForLinks(*band_));
}

int32_t YcLinkSection::getCornerRadius() const {
  if (isSuppressed()) return 0;
  // At most half the from band, so that corners on both sides of its centre stay within it: a
  // radius of 100 in a band 60 wide becomes 30.
  return std::min(chart_->getLinkCornerRadius(), extentForLinks(*fromBand_).length() / 2);
}

YcBand* YcLinkSection::getEndBand() const {
  YcLinkableObj* const next = getNextObj();
  if (!next || !band_) return nullptr;
  YcBand* end = next->getBand();
  // A next object whose band is parallel to this one lies at the crossing with its from band, so
  // that is where this line ends.
  if (end && end->getOrientation() == band_->getOrientation()) end = next->getFromBand();
  if (!end || !end->is(BandType::time) || !asPort(next) || !fromBand_) return end;

  // A bar can lie anywhere in its time band: an outer band tells on which side of the from band.
  const YcRaster& raster = end->getRaster();
  // A port left of the middle gives the first fixed column, any other the last. No band needs to
  // ask, since a port ignores it.
  return extentForLinks(*fromBand_).middle() > endPointOn(*next, nullptr).x
             ? raster.getFirstBand(Axis::column, BandType::fixed)
             : raster.getLastBand(Axis::column, BandType::fixed);
}

Direction YcLinkSection::getDirection() const {
  if (!fromBand_ || !band_) return Direction::none;
  const int order = fromBand_->compare(getEndBand());
  // Decides when both ends lie in the same band. Without a default such a section counts as
  // running backwards, up or left.
  if (order == 0 && defaultDirection != Direction::none) return defaultDirection;
  const Direction forwards = isVertical() ? Direction::down : Direction::right;
  return order < 0 ? forwards : opposite(forwards);
}

PointWd YcLinkSection::getStartPoint(PointWd towards) const {
  PointWd start = getCrossing();
  // A reference into the point, so that the assignments below move the start along the run only.
  int32_t& at = along(start, getRunAxis());
  const int32_t goal = along(towards, getRunAxis());
  if (startsAtBandEdge(*this)) {
    const Span edges = extentForLinks(*fromBand_);
    // The edge that faces the goal: in a band from 100 to 140 a goal at 300 starts the line at
    // 140, a goal at 20 at 100.
    at = at > goal ? edges.from : edges.to;
  } else {
    // Leaves room for the corner: from a centre at 200 with radius 30 towards 500 the line begins
    // at 230.
    at = stepTowards(at, goal, getCornerRadius());
  }
  return start;
}

PointWd YcLinkSection::getRefPoint(const YcBand* asking) const {
  if (!band_ || !fromBand_) return kNowhere;
  PointWd point = getCrossing();
  if (const YcBand* const end = startsAtBandEdge(*this) ? getEndBand() : nullptr) {
    const Span edges = extentForLinks(*fromBand_);
    const int32_t limit = isVertical() ? extentForLinks(*end).to : extentForLinks(*end).from;
    int32_t& at = along(point, getRunAxis());
    // The edge towards the end band, as for the start of the line, so that a line coming in meets
    // it there.
    at = at < limit ? edges.to : edges.from;
  } else if (asking && !band_->isHidden()) {
    // Moves along the axis of the asking band, towards the side from which the line comes. The
    // corner is drawn between this point and the start. Without an asking band, or if its own band
    // is hidden, the crossing itself stands.
    int32_t& at = along(point, asking->getOrientation());
    at = stepTowards(at, centerForLinks(*asking), getCornerRadius());
  }
  return point;
}

Line YcLinkSection::getEndPoints() const {
  if (!band_ || !fromBand_ || !getNextObj()) return {kNowhere, kNowhere};
  // The end comes first, because the start moves towards it.
  const PointWd end = endPointOn(*getNextObj(), getAskingBand());
  return {getStartPoint(end), end};
}

std::optional<Join> YcLinkSection::getJoinCoord(const YcBand* asking, bool) const {
  if (!band_ || !fromBand_ || !getNextObj()) return {};
  // Names the class so that an override of getEndPoints is passed over: the corner ends where the
  // plain line would begin.
  return Join{YcLinkSection::getEndPoints().start, getRefPoint(asking)};
}

std::optional<RectWd> YcLinkSection::spanOfLine() const {
  const Line line = getEndPoints();
  if (line.start == kNowhere || line.end == kNowhere) return {};
  RectWd rect = rectAround(line.start, line.end);
  const YcLinkSection* const next = asSection(getNextObj());
  // The corner into the next section is drawn together with this line, so it belongs to its
  // extent. A from band with next to no width has no room for one.
  if (next && extentForLinks(*fromBand_).length() > 1) {
    if (const auto join = next->getJoinCoord(getAskingBand())) {
      rect = unite(rect, rectAround(join->own, join->other));
    }
  }
  return rect;
}

RectWd YcLinkSection::calcBoundingRect(bool forUpdate) const {
  const std::optional<RectWd> line = spanOfLine();
  if (!line) return {};
  // An update takes the full track width even for a suppressed line, which is itself only 2 wide:
  // with tracks of 80 that is 40 to each side instead of 1.
  int32_t half = (forUpdate && !band_->isHidden() ? chart_->getLinkTrackWidth() : getWidth()) / 2;
  if (isVertical() && chart_->getExpandButtons()) half += kButtonRoom;
  const int32_t middle = extentForLinks(*band_).middle();
  Span width{middle - half, middle + half};
  const YcBand* const parent = band_->getParentBand();
  // Tracks within a bar column are cut at its edges, so that a hit beyond them does not count. An
  // update keeps the full width.
  if (!forUpdate && parent && band_->isA() == YcBarSubColumnBand::classId) {
    width = {std::max(width.from, parent->from()), std::min(width.to, parent->to())};
  }
  return rectOf(getRunAxis(), along(*line, getRunAxis()), width);
}

// With the symbol that it has its port draw, or the mark at a branch.
UpdateBox YcLinkSection::getUpdateBox() const {
  RectWd box = calcBoundingRect(true);
  // Before the port is added, or a section without a line would get the box of its port.
  if (box == RectWd{}) return {box};
  if (const YcPort* const port = asPort(getNextObj())) {
    box = unite(box, port->getBoundingBox());
  } else if (chart_->isBarChart()) {
    box = widenedWithinLimits(box, kBranchMarkSize);
  }
  return {box, hilite_ ? hilite_->getLineThickness() : 0, false};
}

int32_t YcLinkSection::getWidth() const {
  if (!chart_ || (band_ && band_->isHidden())) return 0;
  return isSuppressed() ? kSuppressedWidth : chart_->getLinkTrackWidth();
}

bool YcLinkSection::overlapsRange(Span range, Axis axis) const {
  if (!band_ || !fromBand_ || !getEndBand()) return false;
  // Across the line its band's whole span counts, not just the width that is drawn.
  return axis == band_->getOrientation() ? overlaps(band_->span(), range)
                                         : overlapsLengthwise(range);
}

// It reaches from the middle of its from band to that of its end band, or only up to a port there.
bool YcLinkSection::overlapsLengthwise(Span range) const {
  YcLinkableObj& next = *getNextObj();
  // overlapsRange has made sure of both bands and the next object. The line can run either way,
  // hence the min and max below.
  const int32_t start = fromBand_->span().middle();
  const int32_t end = asPort(&next) ? along(endPointOn(next, nullptr), getRunAxis())
                                    : getEndBand()->span().middle();
  return overlaps(range, {std::min(start, end), std::max(start, end)});
}

bool YcLinkSection::liesInBand(const YcBand& band) const {
  if (!band_ || !fromBand_ || !getNextObj()) return false;
  // Its own band, or one that the line crosses or overlaps on its way.
  return band_ == &band || overlapsRange(band.span(), band.getOrientation());
}

bool YcLinkSection::touchesRect(const RectWd& rect, Reach reach) const {
  const RectWd box = getBoundingBox();
  // The rectangle contains the box if uniting the two does not make it grow. Otherwise a common
  // edge is enough.
  return reach == Reach::contains ? unite(rect, box) == rect : touches(rect, box);
}

KlObject* YcLinkSection::identify(const RectWd& rect) {
  if (!isShown() || !touchesRect(rect, Reach::touches)) return nullptr;
  // A bundle at the end goes before the link, so a click on such a line selects the bundle.
  if (YcProjectNode* const bundle = bundleAt(asPort(getNextObj()))) return bundle;
  const std::vector<YcUnqLinkSect*> heads = collectUniqueSections();
  // A section shared by several links names none of them, as there is no telling which was meant.
  return heads.size() == 1 ? heads.front()->getProjectLink() : nullptr;
}

}  // namespace engine
