/*
 * Ties the attributes of phantoms, the shapes drawn while something is dragged, to the code that
 * reads and sets them. phantomAttributesOf picks a table by the kind of the phantom, and each
 * table names a more general one as its base, down to the attributes of all objects. A set first
 * passes checkPhantomAccess, then the row's own function, then afterPhantomChange. The bits given
 * with on and then steer these two hooks: unless a row says otherwise, its setting can be changed
 * only while the phantom is hidden, and the phantom is told of the change.
 */
#include "api/objects/phantoms/phantom_attributes.h"

#include "api/objects/places/places.h"
#include "calendar/calendar.h"
#include "engine/core/command_system.h"
#include "engine/core/project/project_link.h"
#include "engine/core/structure/structure.h"
#include "engine/core/views/view.h"
#include "engine/feedback/curve_phantom.h"
#include "engine/feedback/nets/frame_phantom.h"
#include "engine/feedback/nets/link_phantom.h"
#include "engine/feedback/node/node_phantom.h"
#include "engine/feedback/rubber.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/frame.h"
#include "engine/raster/rect.h"
#include "engine/scales/curves/curve.h"

namespace api {
namespace {

// What a row needs.
enum PhantomNeeds : uint32_t { kAnyTime = 1, kInBarChart = 2 };
// What a set does not: it leaves the phantom's settings as they are.
constexpr uint32_t kOnlyShows = 1;

// Reading passes at once. For a set the shown state is tested first, so a shown phantom in the
// wrong chart reports phantomIsShown unless the row has kAnyTime. With both bits, 1 | 2 = 3, as
// for the calendar, a shown phantom is accepted, but outside a bar chart the result is
// unknownAttribute.
int checkPhantomAccess(Call& call, uint32_t needs) {
  if (!call.sets) return Result::ok;
  // The cast holds because these tables are handed out only for phantoms.
  const auto& phantom = static_cast<const YcPhantom&>(*call.object);
  if (phantom.isShown() && !(needs & kAnyTime)) return Result::phantomIsShown;
  // A phantom without a chart counts as being outside a bar chart.
  const bool isInBarChart = phantom.getChart() && phantom.getChart()->isBarChart();
  return (needs & kInBarChart) && !isInBarChart ? Result::unknownAttribute : Result::ok;
}

// An effect of 0, the case without then, reports a changed setting. Rows with kOnlyShows skip
// this, so showing, hiding or moving the start does not count as one.
void afterPhantomChange(Call& call, uint32_t effect) {
  if (!(effect & kOnlyShows)) static_cast<YcPhantom&>(*call.object).settingChanged();
}

// Gives each phantom table the same two hooks, so that the bits mean the same in every table.
constexpr Attributes phantomTable(Attributes::Rows rows, const Attributes& base) {
  return {.rows = rows, .base = &base, .before = checkPhantomAccess, .after = afterPhantomChange};
}

// ---- All kinds

YcPhantom::Place placeOfPosition(const YcPosition& position) {
  // World point and pixel are both copied from the position; neither is computed from the other.
  return {position.getWorldPosition(), position.devicePoint};
}

// Moves the position to the place and, for curves, adds the point of the curve. ofCurve is null
// for phantoms of other kinds.
void fillPlace(YcPosition& position, const YcPhantom::Place& place, const CurvePoint* ofCurve) {
  moveWithoutNewBands(position, place.world);
  // Written after the move, so that the pixel of the place is the one that stays.
  position.devicePoint = place.pixel;
  auto* const point = dynamic_cast<YcCurvePointPosition*>(&position);
  // Key, value and index are filled only if the caller passed a curve point position and the
  // phantom is a curve. Otherwise the plain position is the whole answer.
  if (!point || !ofCurve) return;
  point->key = ofCurve->time;
  point->value = ofCurve->value;
  point->index = ofCurve->entry;
}

// For a curve the start goes with the original point, before dragging.
void fillStartPosition(YcPhantom& phantom, YcPosition& position) {
  const auto* const curve = dynamic_cast<const YcPhantomCurve*>(&phantom);
  fillPlace(position, phantom.getStart(), curve ? &curve->getOriginal() : nullptr);
}

// The counterpart of fillStartPosition: the current place, and for a curve the dragged point.
void fillCurrentPosition(YcPhantom& phantom, YcPosition& position) {
  const auto* const curve = dynamic_cast<const YcPhantomCurve*>(&phantom);
  fillPlace(position, phantom.getCurrent(), curve ? &curve->getDragged() : nullptr);
}

// Empty for phantoms that are no node phantoms and for node phantoms without dates. The time
// getters below turn this into kNoPhantomTime, while fillPhantomRect passes it on as empty.
template <Bound bound>
std::optional<Seconds> dateOfPhantom(YcPhantom& phantom) {
  const auto* const node = dynamic_cast<const YcPhantomNode*>(&phantom);
  return node && node->getDates() ? std::optional((*node->getDates())[bound]) : std::nullopt;
}

// The two rectangle attributes differ only for node phantoms: queriedRect uses peekRect,
// boundingRect uses getRect. Other kinds give the same rectangle for both.
template <bool asQuery>
void fillPhantomRect(YcPhantom& phantom, YcRect& rect) {
  auto* const node = dynamic_cast<YcPhantomNode*>(&phantom);
  rect.setRect(node && asQuery ? node->peekRect() : phantom.getRect());
  // The corners take the dates of the phantom itself, not times worked out from the rectangle.
  // Without dates they are emptied.
  rect.first.time = dateOfPhantom<Bound::start>(phantom);
  rect.second.time = dateOfPhantom<Bound::end>(phantom);
}

template <Bound bound>
uint32_t phantomTime(YcPhantom& phantom) {
  return dateOfPhantom<bound>(phantom).value_or(kNoPhantomTime);
}

// Only a real date is converted to local seconds; kNoPhantomTime is returned as it is, because
// converting it would make it look like a date.
template <Bound bound>
uint32_t phantomTimeWithoutDst(YcPhantom& phantom, Call& call) {
  const std::optional<Seconds> time = dateOfPhantom<bound>(phantom);
  return time ? YcCmdSystem::of(&call.system).toLocalSeconds(*time) : kNoPhantomTime;
}

// Other kinds of phantom, and a node phantom without an anchor, share the same answer.
uint32_t phantomAnchorTime(YcPhantom& phantom) {
  const auto* const node = dynamic_cast<const YcPhantomNode*>(&phantom);
  return node ? node->getAnchorTime().value_or(kNoPhantomTime) : kNoPhantomTime;
}

// Only the device points of the two corners count; their times and world points are not read. Both
// corners pass through ordered before they are stored.
void setPhantomClip(YcPhantom& phantom, YcRect& rect) {
  const PointDv first = rect.first.devicePoint, second = rect.second.devicePoint;
  phantom.clipRectDv = ordered({first.x, first.y, second.x, second.y});
}

constexpr AttributeRows kPhantomRows = attributes({
    gets<&YcPhantom::getKind>(PhantomAttr::kind),
    sets(PhantomAttr::startAt,
         [](YcPhantom& phantom, YcPosition& start) { phantom.startAt(placeOfPosition(start)); })
        .on(kAnyTime)
        .then(kOnlyShows),
    gets<fillStartPosition>(PhantomAttr::startPosition),
    gets<fillCurrentPosition>(PhantomAttr::currentPosition),
    gets<fillPhantomRect<false>>(PhantomAttr::boundingRect),
    gets<fillPhantomRect<true>>(PhantomAttr::queriedRect),
    value<&YcPhantom::constraintMode>(PhantomAttr::mode)
        .in<DragMode::horizontal, DragMode::byStart>()
        .on(kAnyTime),
    value<&YcPhantom::positioningMode>(PhantomAttr::positioning)
        .oneOf<PhantomPositioning::exact, PhantomPositioning::inCells>(),

    sets<&YcPhantom::erase>(PhantomAttr::erase).on(kAnyTime).then(kOnlyShows),
    value<&YcPhantom::setVisibility, &YcPhantom::isVisible>(PhantomAttr::visibility)
        .in<PhantomVisibility::hidden, PhantomVisibility::thawed>()
        .on(kAnyTime)
        .then(kOnlyShows),
    sets(PhantomAttr::addView, [](YcPhantom& phantom, YcView& view) { phantom.showInView(view); })
        .on(kAnyTime)
        .then(kOnlyShows),
    sets<&YcPhantom::removeFromView>(PhantomAttr::removeView).on(kAnyTime).then(kOnlyShows),
    value<&YcPhantom::order>(PhantomAttr::drawingOrder)
        .in<-1000, 1000>()
        .othersIgnored()
        .on(kAnyTime)
        .then(kOnlyShows),

    value<&YcPhantom::lineColor>(PhantomAttr::lineColor),
    value<&YcPhantom::lineType>(PhantomAttr::lineType)
        .in<LineType::none, LineType::dashDot, LineType::firstNumbered, LineType::lastNumbered>(),
    value<&YcPhantom::xorMode>(PhantomAttr::drawing),
    value<&YcPhantom::scrollMode>(PhantomAttr::scrolling),

    gets<phantomAnchorTime>(PhantomAttr::anchorTime),
    gets<phantomTime<Bound::start>>(PhantomAttr::startTime),
    gets<phantomTime<Bound::end>>(PhantomAttr::endTime),
    gets<phantomTimeWithoutDst<Bound::start>>(PhantomAttr::startTimeWithoutDst),
    gets<phantomTimeWithoutDst<Bound::end>>(PhantomAttr::endTimeWithoutDst),
    sets(PhantomAttr::stored1199, [](YcPhantom&) {}).onOff(),
    value<&KlRObj::setUserNumber, &KlRObj::getUserNumber>(PhantomAttr::userValue)
        .numberForm()
        .then(kOnlyShows),

    // What other kinds answer in the place of a node phantom.
    gets<fillCurrentPosition>(NodePhantomAttr::dropPosition),
    answers<Result::wrongPhantomKind>(NodePhantomAttr::limitRect),
    gets(NodePhantomAttr::changeCallback, [](YcPhantom&) {}),
    gets(NodePhantomAttr::changeCallbackData, [](YcPhantom&) {}),
});
// Last of the phantom tables; what it does not know is left to the attributes common to all
// objects.
constexpr Attributes kPhantom = phantomTable(kPhantomRows, kObjectAttributes);

// ---- Rubber shapes

constexpr AttributeRows kRubberRows = attributes({
    sets(RubberAttr::moveTo,
         [](YcPhantom& rubber, YcPosition& end) { rubber.moveTo(placeOfPosition(end)); })
        .on(kAnyTime),
    gets<fillCurrentPosition>(RubberAttr::movingEnd),
});
// Serves rubber rectangles directly and rubber lines as their base. Its moveTo has no kOnlyShows,
// so unlike startAt each move is reported through settingChanged.
constexpr Attributes kRubber = phantomTable(kRubberRows, kPhantom);

// The template argument chooses which end is meant. A null position is valid and puts that end at
// YcRubberLine::atEdge, which is why the position comes as a pointer.
template <PointWd YcRubberLine::*end>
void setRubberLineEnd(YcRubberLine& line, YcPosition* position) {
  line.*end = position ? position->getWorldPosition() : YcRubberLine::atEdge;
}

// Only the world point is handed back; the pixel is not written here, unlike in fillPlace.
template <PointWd YcRubberLine::*end>
void fillRubberLineEnd(YcRubberLine& line, YcPosition& position) {
  moveWithoutNewBands(position, line.*end);
}

// Both ends can be set while the line is visible; the direction and the clipping rectangle need it
// hidden.
constexpr AttributeRows kRubberLineRows = attributes({
    value<&YcRubberLine::direction>(RubberLineAttr::direction)
        .oneOf<LineDirection::free, LineDirection::horizontal, LineDirection::vertical>(),
    sets<setRubberLineEnd<&YcRubberLine::lineStart>>(RubberLineAttr::setLineStart).on(kAnyTime),
    sets<setRubberLineEnd<&YcRubberLine::lineEnd>>(RubberLineAttr::setLineEnd).on(kAnyTime),
    gets<fillRubberLineEnd<&YcRubberLine::lineStart>>(RubberLineAttr::lineStart),
    gets<fillRubberLineEnd<&YcRubberLine::lineEnd>>(RubberLineAttr::lineEnd),
    sets<setPhantomClip>(RubberLineAttr::clipRect),
});
// Looks in the rubber table next, so moveTo and movingEnd work for lines too.
constexpr Attributes kRubberLine = phantomTable(kRubberLineRows, kRubber);

// ---- Curves and frames

constexpr AttributeRows kCurvePhantomRows = attributes({
    value<&YcPhantomCurve::curve>(CurvePhantomAttr::curve),
    value<&YcPhantomCurve::setPointId, &YcPhantomCurve::getPointId>(CurvePhantomAttr::point),
    value<&YcPhantomCurve::showsMarker>(CurvePhantomAttr::showsMarker).onOff(),
    value<&YcPhantomCurve::snapValueToGrid>(CurvePhantomAttr::snapsToGrid).onOff(),
});
// Falls back straight to the general table, so a curve phantom has neither the rubber nor the drop
// attributes.
constexpr Attributes kCurvePhantom = phantomTable(kCurvePhantomRows, kPhantom);

// The framed object is the one setting that frames add to the general ones.
constexpr AttributeRows kFramePhantomRows =
    attributes({value<&YcPhantomFrame::frame>(FramePhantomAttr::frame)});
constexpr Attributes kFramePhantom = phantomTable(kFramePhantomRows, kPhantom);

// ---- What is dropped into cells

constexpr AttributeRows kDropPhantomRows = attributes({
    member<&DropPhantom::trackSnapEnabled, &PerAxis<bool>::row>(DropPhantomAttr::snapsBetweenRows),
    member<&DropPhantom::trackSnapEnabled, &PerAxis<bool>::column>(
        DropPhantomAttr::snapsBetweenColumns),
    member<&DropPhantom::getDrop, &DropTarget::onTrack, &PerAxis<bool>::row>(
        DropPhantomAttr::isBetweenRows),
    member<&DropPhantom::getDrop, &DropTarget::onTrack, &PerAxis<bool>::column>(
        DropPhantomAttr::isBetweenColumns),
    value<&DropPhantom::stopsAtClusterBorders>(DropPhantomAttr::stopsAtClusterBorders),
    member<&DropPhantom::getDrop, &DropTarget::sideOfClusterBorder>(
        DropPhantomAttr::sideOfClusterBorder),
    value<&DropPhantom::lines>(DropPhantomAttr::lines)
        .oneOf<PhantomLines::single, PhantomLines::doubled>(),
});
// No kind of phantom gets this table directly: it is the shared base of link and node phantoms.
// The rows that go through getDrop tell where the phantom would land, the others are settings.
constexpr Attributes kDropPhantom = phantomTable(kDropPhantomRows, kPhantom);

// A region outside the known range is not refused but becomes atEndPort. The test compares enum
// values, so atStartPort has to stay the lowest and behindOwnSection the highest of the known
// regions.
void setDraggedRegion(YcPhantomLinkAnn& phantom, LinkRegion region) {
  const bool isKnown = region >= LinkRegion::atStartPort && region <= LinkRegion::behindOwnSection;
  phantom.region = isKnown ? region : LinkRegion::atEndPort;
}

// The region is set through setDraggedRegion but read directly from the field, so after an unknown
// number the caller reads back atEndPort.
constexpr AttributeRows kLinkPhantomRows = attributes({
    value<&YcPhantomLinkAnn::setLink, &YcPhantomLinkAnn::getLink>(LinkPhantomAttr::link),
    value<setDraggedRegion, &YcPhantomLinkAnn::region>(LinkPhantomAttr::region),
    value<&YcPhantomLinkAnn::showsRoute>(LinkPhantomAttr::showsRoute),
    value<&YcPhantomLinkAnn::orthogonalRoute>(LinkPhantomAttr::orthogonalRoute),
    value<&YcPhantomLinkAnn::staysOnSection>(LinkPhantomAttr::staysOnSection),
    value<&YcPhantomLinkAnn::showsBox>(LinkPhantomAttr::showsBox),
});
// Built on the drop table, so link phantoms also have snapping and cluster borders.
constexpr Attributes kLinkPhantom = phantomTable(kLinkPhantomRows, kDropPhantom);

// ---- Nodes

int setPhantomMaster(YcPhantomNode& phantom, YcPhantomNode* master) {
  // The masters are linked through the group members of the phantoms, not the phantoms themselves.
  // Null is passed on as no master, and a master that setMaster turns down gives outOfRange.
  return phantom.group().setMaster(master ? &master->group() : nullptr) ? Result::ok
                                                                        : Result::outOfRange;
}

// The way back from the group member to its phantom; null if there is no master.
YcPhantomNode* masterOfPhantom(YcPhantomNode& phantom) {
  const GroupMember* const master = phantom.group().getMaster();
  return master ? &master->phantom() : nullptr;
}

// Clearing comes first, since addLayer alone would keep the earlier layers. A null layer therefore
// leaves the phantom with none.
void setOnlyPhantomLayer(YcPhantomNode& phantom, YcLayerDef* layer) {
  phantom.clearLayers();
  if (layer) phantom.addLayer(*layer);
}

// Adding or removing needs a layer, so null is an error here, while setOnlyPhantomLayer takes it
// as "none".
template <auto change>
int changePhantomLayers(YcPhantomNode& phantom, YcLayerDef* layer) {
  if (!layer) return Result::outOfRange;
  (phantom.*change)(*layer);
  return Result::ok;
}

// A switch, or the handle of a structure.
void setPhantomLinks(YcPhantomNode& phantom, Call& call) {
  // The values 0 and 1 are switches, any other is the handle of a structure. 0 gives no structure
  // and no links, 1 gives no structure but links, and 57 gives the structure with handle 57 and
  // links.
  const bool isSwitch = call.value == 0 || call.value == 1;
  // The lookup comes before showsLinks is set, so a handle that is refused does not change the
  // switch.
  phantom.linkStructure = isSwitch ? nullptr : &find<YcStructure>(call.system, call.value);
  phantom.showsLinks = call.value != 0;
}

// The reverse of setPhantomLinks: the handle if a structure is set, otherwise the switch as 0 or
// 1.
int32_t linksOfPhantom(YcPhantomNode& phantom) {
  return phantom.linkStructure ? handleOf(phantom.linkStructure.get()) : phantom.showsLinks;
}

// Takes the column under the position as the fixed time band. A place without a column, or a
// column of another type, leaves the earlier band in force without an error.
void setPhantomTimeBand(YcPhantomNode& phantom, YcPosition& position) {
  YcBand* const column = position.getRasterPosition(chartOfPlace(position).getRaster()).column;
  // The raster comes from the position's own chart, which need not be that of the phantom; a
  // column found there is refused.
  if (column && column->getChart() != phantom.getChart()) refuse(Result::foreignObject);
  if (column && column->is(BandType::time)) phantom.fixedTimeBand = column;
}

// A side without a limit reads as kNoPhantomTime, just like a missing date.
template <Bound bound>
uint32_t limitOfPhantom(YcPhantomNode& phantom) {
  return phantom.getLayerLimits()[bound].value_or(kNoPhantomTime);
}

// The same question asked for a move and for a copy; the result may be empty.
template <bool asCopy>
std::optional<Placement> insertPositionOf(YcPhantomNode& phantom) {
  return phantom.getInsertPosition(asCopy);
}

using Settings = NodeDragSettings;

// Rows with Settings reach the members of NodeDragSettings. The subject and the notch snapping may
// change while the phantom is visible and are then reported as changed settings; the change
// callback is not, but needs a bar chart. For linksAtPorts only 1 switches on, so 2 switches off
// like 0.
constexpr AttributeRows kNodePhantomRows = attributes({
    value<&YcPhantomNode::setNode, &YcPhantomNode::getNode>(NodePhantomAttr::node),
    value<&Settings::showsEachOfList>(NodePhantomAttr::showsEachOfList).onOff(),
    value<&YcPhantomNode::setSubject, &YcPhantomNode::getSubject>(NodePhantomAttr::subject)
        .on(kAnyTime),
    value<&Settings::showsSubject>(NodePhantomAttr::showsSubject).on(kAnyTime),
    value<&Settings::phantomLayer>(NodePhantomAttr::phantomLayer),
    value<setPhantomMaster, masterOfPhantom>(NodePhantomAttr::master),

    value<setOnlyPhantomLayer, &YcPhantomNode::getFirstLayer>(NodePhantomAttr::onlyLayer),
    sets<changePhantomLayers<&YcPhantomNode::addLayer>>(NodePhantomAttr::addLayer),
    sets<changePhantomLayers<&YcPhantomNode::removeLayer>>(NodePhantomAttr::removeLayer),
    sets<&YcPhantomNode::clearLayers>(NodePhantomAttr::clearLayers),
    gets<&YcPhantomNode::getFirstLayer>(NodePhantomAttr::firstLayer),
    gets<&YcPhantomNode::getNextLayer>(NodePhantomAttr::nextLayer),

    value<setPhantomLinks, linksOfPhantom>(NodePhantomAttr::showsLinksOf),
    value(
        NodePhantomAttr::linksAtPorts,
        [](YcPhantomNode& phantom, int32_t on) { phantom.linksAtPorts = on == 1; },
        [](YcPhantomNode& phantom) { return phantom.linksAtPorts; }),

    sets<&YcPhantomNode::setCalendar>(NodePhantomAttr::calendar).on(kAnyTime | kInBarChart),
    value<&Settings::timeUnitCount>(NodePhantomAttr::timeUnitCount),
    value<&Settings::intervalCalendar>(NodePhantomAttr::intervalCalendar)
        .wrongKindIs(Result::wrongClass),
    value<&Settings::intervalSnapping>(NodePhantomAttr::intervalSnapping)
        .oneOf<IntervalSnapping::none, IntervalSnapping::start, IntervalSnapping::end>(),
    value<&Settings::notchSnapping>(NodePhantomAttr::snapsToNotches).on(kAnyTime),
    value<&Settings::notchSnapDistance>(NodePhantomAttr::notchDistance),
    value<&Settings::durationSource>(NodePhantomAttr::durationSource)
        .oneOf<DurationSource::once, DurationSource::atEachStart>(),
    value<&Settings::durationAsDrawn>(NodePhantomAttr::durationAsDrawn),
    value<&Settings::keepsGrab>(NodePhantomAttr::keepsGrab),
    sets<setPhantomTimeBand>(NodePhantomAttr::timeBandAt),
    value<&Settings::leavesOutSymbols>(NodePhantomAttr::leavesOutSymbols),

    sets(NodePhantomAttr::setLimitRect,
         [](YcPhantomNode& phantom, YcRect& rect) { phantom.limitRectWd = rect.getRect(); }),
    gets(NodePhantomAttr::limitRect,
         [](YcPhantomNode& phantom, YcRect& rect) { rect.setRect(phantom.limitRectWd); }),
    sets<setPhantomClip>(NodePhantomAttr::clipRect),
    gets<limitOfPhantom<Bound::start>>(NodePhantomAttr::lowerLimit),
    gets<limitOfPhantom<Bound::end>>(NodePhantomAttr::upperLimit),

    value<&Settings::changeCallback>(NodePhantomAttr::changeCallback)
        .on(kAnyTime | kInBarChart)
        .then(kOnlyShows),
    value<&Settings::changeCallbackData>(NodePhantomAttr::changeCallbackData)
        .on(kAnyTime | kInBarChart)
        .then(kOnlyShows),

    gets(NodePhantomAttr::layerArea,
         [](YcPhantomNode& phantom, YcRect& rect) { rect.setRect(phantom.getLayerArea()); }),
    gets(NodePhantomAttr::dropPosition,
         [](YcPhantomNode& phantom, YcPosition& position) {
           // World point and pixel have different sources: the first is where the drop lands, the
           // second is the phantom's current pixel. The two need not mark the same spot.
           fillPlace(position, {phantom.getDrop().point, phantom.getCurrent().pixel}, nullptr);
         }),
    gets<insertPositionOf<false>>(NodePhantomAttr::insertPosition),
    gets<insertPositionOf<true>>(NodePhantomAttr::insertPositionOfCopy),

    value<&Settings::dropsOnLinksOnly>(NodePhantomAttr::dropsOnLinksOnly),
    member<&DropPhantom::getDrop, &DropTarget::isOnLink>(NodePhantomAttr::isOnLink),
    value<&Settings::showsDropArrow>(NodePhantomAttr::showsDropArrow),
});
// Built on the drop table; its rows for limitRect, dropPosition and the callbacks take the place
// of the general answers in kPhantomRows.
constexpr Attributes kNodePhantom = phantomTable(kNodePhantomRows, kDropPhantom);

}  // namespace

// Objects that are no phantoms are refused by objectAs before the kind is read. The tables are
// constants of the program, so the returned reference stays valid after the phantom is gone.
const Attributes& phantomAttributesOf(KlObject& object) {
  switch (objectAs<YcPhantom>(object).getKind()) {
    // Rubber rectangles have no table of their own.
    case PhantomKind::rubberRect:
      return kRubber;
    case PhantomKind::rubberLine:
      return kRubberLine;
    case PhantomKind::node:
      return kNodePhantom;
    // Both kinds are the same class and differ only in the kind they were made with.
    case PhantomKind::linkSection:
    case PhantomKind::linkAnnotation:
      return kLinkPhantom;
    case PhantomKind::frame:
      return kFramePhantom;
    case PhantomKind::curve:
      return kCurvePhantom;
  }
  // Placed behind the switch instead of in a default, so it catches a kind that has no case above.
  refuse(Result::wrongPhantomKind);
}

}  // namespace api
