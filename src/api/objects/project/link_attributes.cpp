/*
 * Reads and sets the attributes of a link, both those it has in its project and those it has in
 * one chart. accessLink takes a call, turns away what a bundle link may not be set to, and hands
 * the rest to the table kLink. Before a row runs, findChartLinkFor checks the chart and, for rows
 * that need a chart link, puts that link into the call in place of the project's link. The small
 * functions above the table do the work of single rows. setEndsOf and setLookOf go past the table
 * for callers in C++, and show the equal calls of the public API one by one.
 */
#include "api/commands/shown_calls.h"
#include "api/objects/project/items.h"
#include "api/typed/links.h"
#include "calendar/calendar.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/layer_definition.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/links/link_changes.h"
#include "engine/links/link_type.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/rect.h"
#include "foundation/core/kind_cast.h"

namespace api {
namespace {

using enum LinkEnd;

// Ends

int moveLinkEnd(YcProjectLink& link, LinkEnd which, YcProjectNode* node) {
  // A link without a project is a template and has no ends to move.
  if (!link.getProject()) return Result::wrongClass;
  const auto* const carrier = kindCast<const YcBundleLink>(&link);
  // Of a bundle link only the outer end can be moved; the other end is refused whatever node is
  // given.
  if (carrier && which != carrier->getOuterEnd()) return Result::unknownAttribute;
  if (node && node->getProject() != link.getProject()) return Result::foreignObject;
  // With a node, the test is whether it is a bundle node, which no link may be tied to by hand.
  // Without one, the test is whether the link is a bundle link: an ordinary link may lose an end,
  // a bundle link may not.
  if (node ? is<YcBundleNode>(*node) : carrier != nullptr) return Result::wrongObject;
  return setLinkEnd(link, which, node);
}

// One row for one end. Setting goes through moveLinkEnd and so keeps its checks, and a null node
// clears the end of an ordinary link.
template <LinkEnd which>
constexpr Attribute linkEnd(const auto& name) {
  return value(
      name, [](YcProjectLink& link, YcProjectNode* node) { return moveLinkEnd(link, which, node); },
      [](YcProjectLink& link) { return link.getEnd(which); });
}

// Ports and routes

template <LinkEnd which>
int setPort(YcChartLink& link, int decimal) {
  // Two refusals share one code: a number that gives no port code at all, and one that gives a
  // code with a tolerance. Only an exact port is stored.
  const std::optional<PortCode> code = PortCode::fromDecimal(decimal);
  if (!code || code->tolerance() != 0) return Result::unknownAttribute;
  // Invalidated before and after, because the port decides where the link runs: the first call
  // covers the old course, the second the new one.
  link.invalidate();
  link.setPortCode(which, *code);
  link.invalidate();
  return Result::ok;
}

template <LinkEnd which>
int portOf(const YcChartLink& link) {
  return link.getPortCode(which).decimal();
}

template <LinkEnd which>
constexpr Attribute portFixed(const auto& name) {
  // Only 1 fixes the port. Any other number, 2 as well as 0, releases it.
  return value(
             name, [](YcChartLink& link, int on) { link.setPortFixed(which, on == 1); },
             [](YcChartLink& link) { return link.isPortFixed(which); })
      .on(Needs::chartLink);
}

template <LinkEnd which>
constexpr Attribute portSymbol(const auto& name) {
  return value(
             name, [](YcChartLink& link, int symbol) { link.setPortSymbol(which, symbol); },
             [](YcChartLink& link) { return link.getPortSymbol(which); })
      .on(Needs::chartLink);
}

template <LinkEnd which>
constexpr Attribute portLayer(const auto& name) {
  // A null layer is passed on to changeLinkLayer, so the row can also take a layer away.
  return value(
             name,
             [](YcChartLink& link, YcLayerDef* layer) { changeLinkLayer(link, which, layer); },
             [](YcChartLink& link) { return link.getLayerDef(which); })
      .on(Needs::chartLink);
}

// The value is read in two ways. From 1 to 20 it is the number of a type predefined in the chart,
// so 5 asks the chart for its type 5. Outside that range, as with 21 or 0, it goes to findOrNull
// as a handle. The range is tested first, so a handle from 1 to 20 could not be reached here.
void setLinkType(YcChartLink& link, Call& call) {
  constexpr int32_t lastPredefined = 20;
  changeLinkType(link, call.value >= 1 && call.value <= lastPredefined
                           ? link.getChart()->getPredefinedLinkType(call.value)
                           : findOrNull<YcLinkType>(call.system, call.value));
}

// The two defaults belong to no project.
YcLinkType* linkTypeOf(const YcChartLink& link) {
  // A type without a table manager is one of the defaults and is told as none.
  YcLinkType* const type = link.getOwnLinkType();
  return type && type->getTableManager() ? type : nullptr;
}

// Null takes the link off its given route. Otherwise the position is turned into the row and
// column that cross there, and both are checked before anything is routed, so a refused position
// leaves the link as it was. A band that is missing from the crossing passes the check; one that
// is there must be of the kind for nodes or links.
int routeThrough(YcChartLink& link, YcPosition* position) {
  if (!position) return link.detach(), Result::ok;
  const Crossing bands = channelAt(*position, *link.getChart());
  for (const YcBand* band : {bands.row, bands.column}) {
    if (band && !band->is(BandType::nodesOrLinks)) return Result::noLinkChannel;
  }
  routeLink(*link.getChart(), *link.getProjectLink(), {.row = bands.row, .column = bands.column});
  return Result::ok;
}

// The annotation

PointWd& pairOf(YcPosition& position, const YcChartLink& link) {
  // Gives a reference into the position itself, so the same function serves for reading a pair and
  // for writing one. ofChart ties the position to the chart of the link first.
  return ofChart(position, link.getChart()).stored;
}

// The pair holds columns in x and rows in y. tellOffsets writes them back in the same order, and
// the two must stay in step.
YcChartLink::AnnotationOffsets offsetsIn(YcPosition& position, const YcChartLink& link) {
  const PointWd pair = pairOf(position, link);
  return {.columns = pair.x, .rows = pair.y};
}

// Three meanings of the value: -1 takes the offsets as the annotation lies now, 0 puts them back
// to their defaults, and anything else is the handle of a position that holds the pair. The two
// special values are tested before the handle is looked up.
void setOffsets(YcChartLink& link, Call& call) {
  constexpr int32_t asTheyAre = -1;
  if (call.value == asTheyAre) return measureAnnotationOffsets(link);
  link.annotationOffsets = call.value == 0
                               ? YcChartLink::AnnotationOffsets()
                               : offsetsIn(find<YcPosition>(call.system, call.value), link);
}

YcPosition& tellOffsets(YcChartLink& link, YcPosition& position) {
  pairOf(position, link) = {link.annotationOffsets.columns, link.annotationOffsets.rows};
  return position;
}

// Stops the functions that follow for a link without a project. They go straight on after the
// call, so they rely on refuse not returning.
void refuseTemplate(const YcChartLink& link) {
  if (!link.getProjectLink()->getProject()) refuse(Result::unknownAttribute);
}

void routeAtPosition(YcChartLink& link, YcPosition& position) {
  refuseTemplate(link);
  routeAtOffsets(link, offsetsIn(position, link));
}

// Reading changes the link: if it is drawn, its offsets are measured anew and stored before they
// are told. If it is not drawn, the offsets stored last are told as they are.
void fillPresentOffsets(YcChartLink& link, YcPosition& position) {
  refuseTemplate(link);
  if (link.isDrawn()) measureAnnotationOffsets(link);
  tellOffsets(link, position);
}

void fillAnnotationCell(YcChartLink& link, YcPosition& position) {
  const YcAreaObject* const annotation = link.getAnnotation();
  // The annotation is used right after this test, which is sound only because refuse does not
  // return.
  if (!link.isDrawn() || !annotation) refuse(Result::linkNotShown);
  position.setPositionViaBands({annotation->getRow(), annotation->getColumn()});
}

// Works on a copy of the rectangle and writes it back only on success, so the caller's rectangle
// keeps its content after a failure. The chart link is looked up and not made: a link that the
// chart does not have yet counts as not shown.
int fillLinkFieldRect(YcProjectLink& link, YcRect& rect, Call& call) {
  const YcChartLink* const chartLink = link.findChartLink(*call.chart);
  RectWd box = rect.getRect();
  const int result = chartLink ? chartLink->getFieldRect(box, call.text()) : Result::linkNotShown;
  if (result == Result::ok) rect.setRect(box);
  return result;
}

// Looks

void setLinkFormat(YcChartLink& link, YcNodeFormat* format) {
  // Null passes through as no format. A given format is tied to the chart of the link before it is
  // set.
  changeLinkFormat(link, format ? &ofChart(*format, link.getChart()) : nullptr);
}

// The default format belongs to no chart.
YcFormat* linkFormatOf(const YcChartLink& link) {
  // Both a missing format and the default come out as null, which the row for the format turns
  // into Result::noFormat.
  YcFormat* const format = link.getFormat() ? link.getFormat()->getSharedFormat() : nullptr;
  return format && format->getChart() ? format : nullptr;
}

void suppressLink(YcChartLink& link, int on) { link.setSuppressed(on == 1); }

// Serves the first step and the later ones. The flag goes on to nextHiliteOf together with the
// link's present hilite.
template <bool first>
YcHilite* walkLinkHilites(YcChartLink& link) {
  return nextHiliteOf(*link.getProjectLink(), link.getHilite(), first);
}

void markLink(YcChartLink& link, MarkType type) { link.setMarkType(markFor(link, type)); }

// The setter is a template argument, so marking the active field and setting the mark type of a
// field share one body. Both send the type through markFor first, as markLink does.
template <auto mark>
void markLinkField(YcChartLink& link, MarkType type, std::u16string_view field) {
  (link.*mark)(markFor(link, type), field);
}

// Bundles

int markBundle(YcBundleLink& link, Call& call) {
  // The call goes on to the bundle node unchanged, id included. A bundle link without a bundle
  // node has nothing to mark, and that is no error.
  YcBundleNode* const bundle = link.getBundleNode();
  return bundle ? accessNode(*bundle, call) : Result::ok;  // ChartNodeAttr::markWithLinks
}
// markBundle hands its call on without translating the id, so the two numbers must be equal. If
// they drifted apart, the node would carry out another attribute.
static_assert(ChartLinkAttr::markBundle == ChartNodeAttr::markWithLinks);

// Each call finds the collection anew and only then takes its step, so the place in the walk is
// kept by the collection and not here. Asking for the next link goes on from the last step only
// while getReplacementLinks hands out the same collection. A missing structure, chart structure or
// collection ends the walk with null.
template <auto step>
KlObject* walkBundleLinks(YcProjectLink& link, Call& call) {
  const YcStructure* const structure = link.getStructure();
  const YcChartStructure* const net =
      structure ? structure->findChartStructure(*call.chart) : nullptr;
  KlOrdCltn* const carriers = net ? net->getReplacementLinks(link) : nullptr;
  return carriers ? (carriers->*step)() : nullptr;
}

// The list of what can be set on a bundle link; accessLink asks it for setting only, so reading is
// not narrowed. Both ends are in it, and moveLinkEnd then refuses the one that is not the outer
// end. A new attribute is refused for bundle links until it is added here.
bool isSetOnBundleLinks(int32_t id) {
  using Link = ChartLinkAttr;
  return isOneOf(id, Link::successor, Link::predecessor, Link::outerEnd, Link::markBundle,
                 Link::addHilite, Link::removeHilite, Link::routeThrough, Link::routeAtOffsets) ||
         id == Link::markType;
}

// Each row ties an attribute to its getter, setter or both, and to what it needs. A row whose
// functions take a YcChartLink must ask for Needs::chartLink, for that is what makes
// findChartLinkFor exchange the object. Rows that ask only for a chart get the project's link and
// look for the chart link themselves.
constexpr AttributeRows kLinkRows = attributes({
    gets<&YcProjectLink::getKind>(LinkAttr::kind),
    sets<setItemID>(LinkAttr::id),
    linkEnd<predecessor>(LinkAttr::predecessor),
    linkEnd<successor>(LinkAttr::successor),
    sets(LinkAttr::outerEnd,
         [](YcBundleLink& link, YcProjectNode& node) {
           // The node comes as a reference, so this row cannot clear the end. Which end is meant
           // is asked of the link, so the caller need not know its direction.
           return moveLinkEnd(link, link.getOuterEnd(), &node);
         }),
    value<setDataContainer, dataContainerOf>(LinkAttr::dataContainer),
    value<&ProjectItem::currentDCIndex>(LinkAttr::dataContainerIndex),
    value<&ProjectItem::setTimeUnit, &ProjectItem::getTimeUnit>(LinkAttr::timeUnit)
        .in<TimeUnit::day, TimeUnit::second>(),
    value<&ProjectItem::setCalendar, &ProjectItem::getCalendar>(LinkAttr::calendar)
        .wrongKindIs(Result::wrongClass),
    value<&YcProjectLink::relationType>(LinkAttr::relationType),
    value<&YcProjectLink::level>(LinkAttr::level),
    value<&YcProjectLink::layoutCode>(LinkAttr::layoutCode).in<1, 6>(),
    value<&YcProjectLink::reversed>(LinkAttr::sense)
        .map<LinkSense::forward, false, LinkSense::reversed, true>(),

    gets(ChartLinkAttr::isInChart,
         [](YcProjectLink& link, Call& call) { return link.findChartLink(*call.chart) != nullptr; })
        .on(Needs::chart),
    sets(ChartLinkAttr::removeFromChart,
         [](YcProjectLink& link, Call& call) { link.removeChartLink(*call.chart); })
        .on(Needs::chart | Needs::noTemplate),
    value(
        ChartLinkAttr::visible, [](YcChartLink& link, int shown) { showLink(link, shown > 0); },
        [](YcChartLink& link) { return link.getVisibility() == Visibility::shown; })
        .on(Needs::chartLink),
    sets(ChartLinkAttr::visibleWithoutRepaint,
         [](YcChartLink& link, int shown) {
           // Sets the flag alone, where the row for visible goes through showLink. Any number
           // above 0 shows the link; 0 and below hide it.
           link.setVisibility(shown > 0 ? Visibility::shown : Visibility::hidden);
         })
        .on(Needs::chartLink),
    value<suppressLink, &YcChartLink::isSuppressed>(ChartLinkAttr::suppressed).on(Needs::chartLink),

    value(
        ChartLinkAttr::routingKind,
        [](YcChartLink& link, RoutingKind kind) {
          setRoutingKind(*link.getChart(), *link.getProjectLink(), kind);
        },
        [](YcChartLink& link) { return link.getLinkKind(); })
        .oneOf<RoutingKind::byChart, RoutingKind::corridor, RoutingKind::bands,
               RoutingKind::direct>()
        .on(Needs::chartLink),
    value<setLinkType, linkTypeOf>(ChartLinkAttr::linkType).on(Needs::chartLink),
    value<setPort<start>, portOf<start>>(ChartLinkAttr::startPort).on(Needs::chartLink),
    value<setPort<end>, portOf<end>>(ChartLinkAttr::endPort).on(Needs::chartLink),
    portFixed<start>(ChartLinkAttr::startPortFixed),
    portFixed<end>(ChartLinkAttr::endPortFixed),
    portSymbol<start>(ChartLinkAttr::startSymbol),
    portSymbol<end>(ChartLinkAttr::endSymbol),
    portLayer<start>(ChartLinkAttr::startLayer),
    portLayer<end>(ChartLinkAttr::endLayer),
    value<&YcChartLink::coordinateMode>(ChartLinkAttr::pathPoints).on(Needs::chartLink),

    value<setLinkFormat, linkFormatOf>(ChartLinkAttr::format)
        .on(Needs::chartLink)
        .noneIs(Result::noFormat),
    sets(ChartLinkAttr::addHilite,
         [](YcChartLink& link, YcHilite& hilite) {
           link.addHilite(&ofChart(hilite, link.getChart()));
         })
        .on(Needs::chartLink),
    sets(ChartLinkAttr::removeHilite,
         [](YcChartLink& link, YcHilite& hilite) {
           link.removeHilite(&ofChart(hilite, link.getChart()));
         })
        .on(Needs::chartLink),
    gets<walkLinkHilites<true>>(ChartLinkAttr::firstHilite).on(Needs::chartLink),
    gets<walkLinkHilites<false>>(ChartLinkAttr::nextHilite).on(Needs::chartLink),

    value<markLink, &YcChartLink::getMarkType>(ChartLinkAttr::markType).on(Needs::chartLink),
    sets<markBundle>(ChartLinkAttr::markBundle),
    sets<markLinkField<&YcChartLink::setActiveField>>(ChartLinkAttr::markedField)
        .on(Needs::chartLink),
    gets(
        ChartLinkAttr::markedField,
        [](YcChartLink& link, Call& call) { return answerMarkedField(link.getAnnotation(), call); })
        .on(Needs::chartLink),
    value<markLinkField<&YcChartLink::setFieldMarkType>, &YcChartLink::getFieldMarkType>(
        ChartLinkAttr::fieldMarkType)
        .on(Needs::chartLink),
    gets<fillLinkFieldRect>(ChartLinkAttr::fieldRect).on(Needs::chart),

    value(
        ChartLinkAttr::labelPoint,
        [](YcChartLink& link, YcPosition& position) { link.labelPoint = pairOf(position, link); },
        [](YcChartLink& link, YcPosition& position) {
          // The position is the caller's own object: it is filled and then returned as the answer.
          pairOf(position, link) = link.labelPoint;
          return &position;
        })
        .on(Needs::chartLink),
    value<setOffsets, tellOffsets>(ChartLinkAttr::annotationOffsets).on(Needs::chartLink),
    sets<routeAtPosition>(ChartLinkAttr::routeAtOffsets).on(Needs::chartLink),
    gets<fillPresentOffsets>(ChartLinkAttr::presentOffsets).on(Needs::chartLink),
    sets<routeThrough>(ChartLinkAttr::routeThrough).on(Needs::chartLink),
    gets<fillAnnotationCell>(ChartLinkAttr::annotationCell).on(Needs::chartLink),
    gets(ChartLinkAttr::stored6, [](YcChartLink&, int input) { return input; })
        .on(Needs::chartLink),
    gets<walkBundleLinks<&KlOrdCltn::getFirst>>(ChartLinkAttr::firstBundleLink).on(Needs::chart),
    gets<walkBundleLinks<&KlOrdCltn::getNext>>(ChartLinkAttr::nextBundleLink).on(Needs::chart),
});

// Reading makes a chart link too.
int findChartLinkFor(Call& call, uint32_t needs) {
  // Runs before a row does. The chart is checked first, because the lines below dereference it.
  // Exchanging the object comes last, since the template test needs the project's link. Any result
  // other than 0 stops the access.
  auto& link = static_cast<YcProjectLink&>(*call.object);
  if (const int result = checkChart(link, call, needs)) return result;
  if (asks(needs, Needs::noTemplate) && !link.getProject()) return Result::wrongClass;
  if (asks(needs, Needs::chartLink)) call.object = &link.getChartLink(*call.chart);
  return Result::ok;
}

constexpr Attributes kLink{.rows = kLinkRows, .before = findChartLinkFor};

// See YcChartLink::setOnlyHilite.
void showOnlyHilite(YcClient& client, Handle chart, const YcChartLink& link, YcHilite& hilite) {
  const Handle handle = handleOf(link.getProjectLink());
  const YcHilite* const own = link.getHilite();
  bool isThere = false;
  // A default hilite is not taken apart, so nothing is shown as removed for it.
  if (own && !own->isDefault()) {
    for (YcHilite* const present : own->getComponents()) {
      isThere |= present == &hilite;
      // With A and B present and B wanted, only the removal of A is shown. With C wanted, both
      // removals are shown and then the adding of C.
      if (present != &hilite) showCall(client, "ycRemoveLinkHlt", chart, handle, handleOf(present));
    }
  }
  if (!isThere) showCall(client, "ycAddLinkHlt", chart, handle, handleOf(&hilite));
}

}  // namespace

int getEndsOf(YcClientId clientId, Handle handle, Handle* predecessor, Handle* successor) {
  return query(blind(kReading), clientId, {}, [&](YcClient& client) {
    const YcProjectLink& link = client.find<YcProjectLink>(handle);
    *predecessor = handleOf(link.getPredecessor());
    *successor = handleOf(link.getSuccessor());
  });
}

// Moves the predecessor's end first. If that fails, the successor's end is neither shown nor
// touched. Both handles must name nodes, as find gives references; an end cannot be cleared this
// way. The parameters hide the enumerators of the same names, so the ends are called start and end
// here.
int setEndsOf(YcClientId clientId, Handle handle, Handle predecessor, Handle successor) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    showSetting(client, "ycSetLinkAttr", 0, handle, LinkAttr::predecessor, predecessor);
    YcProjectLink& link = client.find<YcProjectLink>(handle);
    const int result = moveLinkEnd(link, start, &client.find<YcProjectNode>(predecessor));
    if (result != Result::ok) return result;
    showSetting(client, "ycSetLinkAttr", 0, handle, LinkAttr::successor, successor);
    return moveLinkEnd(link, end, &client.find<YcProjectNode>(successor));
  });
}

int setLookOf(YcClientId clientId, Handle chartHandle, Handle handle, const LinkLook& look) {
  return command(kSeveral, clientId, {}, [&](YcClient& client) {
    const auto show = [&](int32_t attribute, int32_t value) {
      showSetting(client, "ycSetLinkAttr", chartHandle, handle, attribute, value);
    };
    YcChart& chart = client.find<YcChart>(chartHandle);
    YcProjectLink& projectLink = client.find<YcProjectLink>(handle);
    // Tested before getChartLink, so that no chart link is made for a link of another project.
    if (projectLink.getProject() != chart.getProject()) refuse(Result::foreignObject);
    YcChartLink& link = projectLink.getChartLink(chart);
    YcHilite& hilite = ofChart(client.find<YcHilite>(look.hilite), &chart);
    // Must come before setOnlyHilite: what to show is worked out from the hilites the link still
    // has.
    if (client.line) showOnlyHilite(client, chartHandle, link, hilite);
    link.setOnlyHilite(hilite);
    show(ChartLinkAttr::startSymbol, look.startSymbol);
    link.setPortSymbol(start, look.startSymbol);
    show(ChartLinkAttr::endSymbol, look.endSymbol);
    link.setPortSymbol(end, look.endSymbol);
    show(ChartLinkAttr::linkType, look.linkType);
    changeLinkType(link, client.findOrNull<YcLinkType>(look.linkType));
    // An equal routing kind ends the work here, so the link is not routed again for nothing.
    if (link.getLinkKind() == look.routingKind) return;
    show(ChartLinkAttr::routingKind, int32_t(look.routingKind));
    // Held until the end of the lambda, so it spans the change of the routing kind below.
    const HoldRouting routeOnce(chart);
    setRoutingKind(chart, projectLink, look.routingKind);
  });
}

int settleLinks(YcClientId clientId, Handle chart) {
  // The engine's function has the same name as this one, which would hide it without the
  // qualification.
  return command({nullptr}, clientId, {},
                 [&](YcClient& client) { engine::settleLinks(client.find<YcChart>(chart)); });
}

// Tests for the exact class, and for setting only. What passes still meets the rules of its row.
int accessLink(YcProjectLink& link, const Call& call) {
  if (call.sets && link.isA() == YcBundleLink::classId && !isSetOnBundleLinks(call.id)) {
    return Result::unknownAttribute;
  }
  return kLink.access(link, call);
}

}  // namespace api
