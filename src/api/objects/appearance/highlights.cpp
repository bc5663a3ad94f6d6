/*
 * Serves the attributes of highlights, and puts highlights on nodes, links and boxes of a chart or
 * takes them off. A value to be set passes prepareHiliteValue, which converts colors, then its
 * row, then showHiliteChange, which updates the combinations and repaints. The add and remove
 * functions go through runOverlay, which checks that the chart owns the highlight and passes an
 * Overlay to the function for the kind of target. A target handle of 0 stands for the default
 * node, link or box.
 */
#include "api/objects/appearance/highlights.h"

#include "api/commands/object_kind.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/formats/highlight.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/areas/box.h"

namespace api {
namespace {

constexpr ObjectKind kHighlightKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcHilite>(&client.system());
    },
    .includes = is<YcHilite>,
};

// What a row needs: of the caller's value only the low 16 bits.
constexpr uint32_t kHiliteColor = 1;

// A value that reads as it is stored.
template <auto... path>
constexpr Attribute ownValue(const auto& name) {
  return member<&YcHilite::values, path...>(name);
}

// Follows the member pointers from left to right through the highlight filled up with defaults:
// the path kLine, &HiliteLine::color, &BoundColor::index reads withDefaults().line.color.index.
template <auto... path>
int32_t readWithDefault(YcHilite& hilite) {
  return (hilite.withDefaults().*....*path);
}

// One that reads as the default highlight's while it is not set.
template <auto... path>
constexpr Attribute valueOrDefault(const auto& name) {
  Attribute row = ownValue<path...>(name);
  // Only the getter is replaced. The setter still writes the highlight's own value, so reading a
  // default does not store it.
  row.get = gets<readWithDefault<path...>>(name).get;
  return row;
}

template <auto line>
constexpr Attribute colorOfLine(const auto& name) {
  return valueOrDefault<line, &HiliteLine::color, &BoundColor::index>(name).on(kHiliteColor);
}

template <auto line>
constexpr Attribute colorFieldOfLine(const auto& name) {
  return valueOrDefault<line, &HiliteLine::color, &BoundColor::field>(name).template atLeast<-1>();
}

// Of one slot as it is stored, or of a range of slots from that one on with the defaults.
template <std::size_t slot, auto part>
constexpr Attribute ofFill(const auto& name) {
  // The slot of the row and the index of the call add up: furtherFillColorFields starts at slot 1,
  // so index 2 means fill[3].
  return value(
      name,
      [](YcHilite& hilite, RangeIndex index, int32_t value) {
        hilite.values.fill[slot + index.value].*part = value;
      },
      [](YcHilite& hilite, Call& call) {
        // A row with a last attribute covers a range and reads with the defaults; a single one
        // reads the highlight's own value.
        const HiliteValues values = call.row->last ? hilite.withDefaults() : hilite.values;
        return values.fill[slot + call.index].*part;
      });
}

constexpr auto kLine = &HiliteValues::line;
constexpr auto kSeparator = &HiliteValues::separator;
constexpr auto kStrike = &HiliteValues::strike;

// The colors of line, separator and strike read with the defaults, while their types and
// thicknesses read as stored. In the same way fillColor reads as stored and the range fillColors
// with the defaults.
constexpr AttributeRows kHighlightRows = attributes({
    valueOrDefault<&HiliteValues::priority>(HighlightAttr::priority).in<0, 100>(),

    colorOfLine<kLine>(HighlightAttr::lineColor),
    colorFieldOfLine<kLine>(HighlightAttr::lineColorField),
    ownValue<kLine, &HiliteLine::type>(HighlightAttr::lineType)
        .in<LineType::unset, LineType::dashDot, LineType::firstNumbered, LineType::lastNumbered>(),
    ownValue<kLine, &HiliteLine::thickness>(HighlightAttr::lineThickness).atLeast<0>(),

    ownValue<&HiliteValues::fillPattern>(HighlightAttr::fillPattern)
        .map<FillPattern::noPattern, FillPattern::solidSecondColor>()
        .othersKept(),
    ofFill<0, &BoundColor::index>(HighlightAttr::fillColor).on(kHiliteColor),
    ofFill<1, &BoundColor::index>(HighlightAttr::patternBackgroundColor).on(kHiliteColor),
    ofFill<0, &BoundColor::index>(HighlightAttr::fillColors).on(kHiliteColor),
    ofFill<0, &BoundColor::field>(HighlightAttr::fillColorField).atLeast<-1>(),
    ofFill<1, &BoundColor::field>(HighlightAttr::patternBackgroundColorField).atLeast<-1>(),
    ofFill<1, &BoundColor::field>(HighlightAttr::furtherFillColorFields),
    ownValue<&HiliteValues::fieldFill>(HighlightAttr::fieldFill),

    colorOfLine<kSeparator>(HighlightAttr::separatorColor),
    colorFieldOfLine<kSeparator>(HighlightAttr::separatorColorField),
    ownValue<kSeparator, &HiliteLine::type>(HighlightAttr::separatorLineType),
    ownValue<kSeparator, &HiliteLine::thickness>(HighlightAttr::separatorThickness).atLeast<0>(),

    ownValue<&HiliteValues::strikePattern>(HighlightAttr::strikePattern)
        .in<StrikePattern::unset, StrikePattern::doubleBackslashed>(),
    colorOfLine<kStrike>(HighlightAttr::strikeColor),
    colorFieldOfLine<kStrike>(HighlightAttr::strikeColorField),
    ownValue<kStrike, &HiliteLine::type>(HighlightAttr::strikeLineType),
    ownValue<kStrike, &HiliteLine::thickness>(HighlightAttr::strikeThickness).atLeast<0>(),

    answers<Result::notSupported>(HighlightAttr::retired7),
    answers<Result::notSupported>(HighlightAttr::retired9To13),
});

// Converts only when a value is being set, as a getter has none from the caller. It answers ok in
// every case, so it refuses no value itself.
int prepareHiliteValue(Call& call, uint32_t needs) {
  if (call.sets && needs == kHiliteColor)
    call.value = Color::fromCaller(static_cast<int>(call.value));
  return Result::ok;
}

// Updates the combinations first, also for a highlight that is not in use or has no chart, so that
// a repaint already finds the new values in them. The chart is repainted whole, but not while it
// suspends format relayouts.
void showHiliteChange(Call& call, uint32_t) {
  auto& hilite = static_cast<YcHilite&>(*call.object);
  hilite.updateCombinations();
  YcChart* const chart = ownerOf<YcChart>(hilite);
  if (chart && hilite.isUsed() && !chart->isSuspended(Updates::formatRelayout)) {
    chart->invalidateAll();
  }
}

// Adding a highlight to objects, or taking it from them.
struct Overlay {
  YcChart& chart;
  YcHilite& hilite;
  bool adds;

  // The parameter is auto because the targets are of unlike classes: chart nodes, chart links and
  // band objects.
  void on(auto& shown) const { adds ? shown.addHilite(&hilite) : shown.removeHilite(&hilite); }
  void checkProjectOf(const ProjectItem& item) const {
    if (item.getProject() != chart.getProject()) refuse(Result::foreignObject);
  }
};

// What a handle of one object, of a collection or of a selector stands for.
template <class T>
YcDispatcher<T> targetsOf(YcClient& client, Handle handle) {
  // A group passes here because its own class says nothing about its members; a single object must
  // already be a T.
  const KlObject& object = client.find(handle);
  if (!isGroup(object) && !is<T>(object)) refuse(Result::unsuitableObject);
  return {client.system(), handle};
}

// Adding asks for the chart's node with getChartNode, while removal only looks for one with
// findChartNode. A node that the chart does not have carries no highlight to remove, so it is
// passed over without an error.
void overlayNode(const Overlay& overlay, YcProjectNode& node) {
  YcStructNode* const shown =
      overlay.adds ? node.getChartNode(overlay.chart) : node.findChartNode(overlay.chart);
  if (!shown) return;
  overlay.on(*shown);
  overlay.chart.invalidateGraphObject(shown->getCompoundObject());
}

// The default node comes from the project system and is not compared with the chart's project.
// Other nodes are checked one by one during the walk, so the nodes ahead of a foreign one have
// already been changed when it is refused.
void overlayNodes(YcClient& client, const Overlay& overlay, Handle nodes) {
  if (!nodes) return overlayNode(overlay, YcProjectSystem::of(&client.system()).getDefaultNode());
  for (YcProjectNode& node : targetsOf<YcProjectNode>(client, nodes)) {
    overlay.checkProjectOf(node);
    overlayNode(overlay, node);
  }
}

void overlayLink(YcClient& client, const Overlay& overlay, Handle handle) {
  YcProjectLink& link = handle ? client.find<YcProjectLink>(handle)
                               : YcProjectSystem::of(&client.system()).getDefaultLink();
  if (handle) overlay.checkProjectOf(link);
  YcChartLink& shown = link.getChartLink(overlay.chart);
  const YcHilite* const present = shown.getHilite();
  // One comparison covers both refusals: adding with the highlight present is true == true,
  // removing with it absent is false == false. In the other two cases there is something to do.
  if ((present && present->containsComponent(&overlay.hilite)) == overlay.adds)
    refuse(overlay.adds ? Result::highlightAssigned : Result::highlightNotAssigned);
  overlay.on(shown);
}

void overlayBoxes(YcClient& client, const Overlay& overlay, Handle boxes) {
  if (!boxes) return overlay.on(overlay.chart.getChartSystem().getDefaultBox(true)->bandObject());
  for (YcBox& box : targetsOf<YcBox>(client, boxes)) {
    if (box.getChart() != &overlay.chart) refuse(Result::foreignObject);
    overlay.on(box.bandObject());
    overlay.chart.invalidateGraphObject(&box.bandObject());
  }
}

int runOverlay(CommandName function, YcClientId clientId, Handle chartHandle, Handle targets,
               Handle highlight, bool adds, void (*apply)(YcClient&, const Overlay&, Handle)) {
  return command(function, clientId, {chartHandle, targets, highlight}, [&](YcClient& client) {
    YcHilite& hilite = client.find<YcHilite>(highlight);
    YcChart& chart = client.find<YcChart>(chartHandle);
    // The highlight must be owned by the very chart that shows the targets. This is settled before
    // a target is touched.
    if (ownerOf<YcChart>(hilite) != &chart) refuse(Result::foreignObject);
    apply(client, {chart, hilite, adds}, targets);
  });
}

}  // namespace

// The header declares this constant extern, which gives it external linkage. Being constexpr, it
// would otherwise be internal to this source and could not be used from the box attributes.
constexpr Attributes kHighlightAttributes{
    .rows = kHighlightRows, .before = prepareHiliteValue, .after = showHiliteChange};

}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Hlt, kHighlightKind)
YC_ATTRIBUTE_FUNCTIONS(Hlt, only<YcHilite, kHighlightAttributes>)

int ycAddNodeHlt(YcClientId client, YcHandle chart, YcHandle nodes, YcHandle highlight) {
  return runOverlay(blind(__func__), client, chart, nodes, highlight, true, overlayNodes);
}

int ycRemoveNodeHlt(YcClientId client, YcHandle chart, YcHandle nodes, YcHandle highlight) {
  return runOverlay(blind(__func__), client, chart, nodes, highlight, false, overlayNodes);
}

int ycAddLinkHlt(YcClientId client, YcHandle chart, YcHandle link, YcHandle highlight) {
  return runOverlay(__func__, client, chart, link, highlight, true, overlayLink);
}

int ycRemoveLinkHlt(YcClientId client, YcHandle chart, YcHandle link, YcHandle highlight) {
  return runOverlay(__func__, client, chart, link, highlight, false, overlayLink);
}

int ycAddBoxHlt(YcClientId client, YcHandle chart, YcHandle boxes, YcHandle highlight) {
  return runOverlay(__func__, client, chart, boxes, highlight, true, overlayBoxes);
}

int ycRemoveBoxHlt(YcClientId client, YcHandle chart, YcHandle boxes, YcHandle highlight) {
  return runOverlay(__func__, client, chart, boxes, highlight, false, overlayBoxes);
}
