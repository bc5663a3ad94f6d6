/*
 * Decides whether a link is shown in the chart, with which line, symbols and router, and when the
 * engine lays its path. Requests for links with a record end in refreshLink, which checks the
 * switches and the ends, has applyLinkAppearances choose the look, and routes the link where
 * needed. Requests for all links can be deferred while updates are suspended, and those for the
 * links of one node are dropped when a refresh of all is owed anyway. Flags remember that links
 * may have tracks or layer anchors, so that work for these is skipped until there are some.
 */
#include "app/model/links/chart_links.h"

#include <optional>

#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/elements/references.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/applicability.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/links/link.h"
#include "app/model/links/link_routers.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/layouters.h"

namespace app {
namespace {

using LinkInChart = AspectOf<ChartLinkAttr>;

// Setting an attribute repaints the link, or routes it again, also when the value stays.
template <class Attribute, class Value>
void setIfOther(LinkInChart link, const Attribute& attribute, Value value) {
  if (link.get(attribute) != value) link.set(attribute, value);
}

// The engine layer by which a node shows that definition; null when it doesn't.
GfLayer* layerOfNode(const RyBarChart& chart, const GfNode* node, const RyLayerBase* definition) {
  if (!node || !definition) return nullptr;
  for (GfLayer* const layer : chart.layers().getLayersOf(*node)) {
    // Layers of other types have no definition to compare and are passed over.
    const auto* const own = dynamic_cast<const RyLayer*>(layer);
    if (own && &own->getLayerBase() == definition) return layer;
  }
  return nullptr;
}

}  // namespace

ChartLinks::ChartLinks(RyBarChart& chart)
    : chart_(chart),
      selection_(chart),
      standardLook_(std::make_unique<GfHighlight>(chart.getGfChart())),
      filteredLook_(std::make_unique<GfHighlight>(chart.getGfChart())),
      markedLook_(std::make_unique<GfHighlight>(chart.getGfChart())) {
  // The chart is given this highlight only once. updateColors changes the highlight itself, so it
  // needn't be set again.
  chart.getGfChart().set(ChartAttr::linkMarkingHilite, markedLook_.get());
}

// The links still use the routers and highlights: those end with the project and the chart.
ChartLinks::~ChartLinks() {
  // The guard lasts until the end of this body. That is why the members are reset here explicitly:
  // left to their own destruction, they would end after the guard.
  const KeepEngineObjects kept(chart_.getClient(), {ObjectType::layouter, ObjectType::highlight});
  routers_.reset();
  standardLook_.reset();
  filteredLook_.reset();
  markedLook_.reset();
}

// Once made, the routers are kept until the destructor, so later changes of the settings they were
// read from don't reach them.
const LinkRouters& ChartLinks::routers() {
  if (!routers_) {
    KlBAIniFile ini(chart_.getGlobalDataHolder());
    routers_ = std::make_unique<LinkRouters>(chart_.getProject(), ini);
  }
  return *routers_;
}

void ChartLinks::updateColors() {
  const RyMasterSettingsData& settings = chart_.getGlobalDataHolder().getMasterSettingsData();
  for (const auto& [look, kind] : {std::pair(standardLook_.get(), LinkAppearanceKind::normal),
                                   std::pair(filteredLook_.get(), LinkAppearanceKind::interface),
                                   std::pair(markedLook_.get(), LinkAppearanceKind::marked)}) {
    const LineAppearance line = settings.getLinkAppearance(kind);
    look->set(HighlightAttr::lineType, line.style);
    look->set(HighlightAttr::lineThickness, line.width);
    look->set(HighlightAttr::lineColor, line.color);
  }
}

bool ChartLinks::showsLinks() const {
  return chart_.getLayoutAttributesData().getShowLogicFlag() &&
         chart_.getGlobalDataHolder().getMasterSettingsData().getBarLinksVisibleFlag();
}

// The ends are set before anything else, since the steps after it are given only the link. When
// the record cannot be entered, the ends stay set, but neither the relation lists are rewritten
// nor a change is reported.
bool ChartLinks::connectLink(RyLink& link, RyLogicNode& predecessor, RyLogicNode& successor,
                             Lists lists) {
  const RyMultiProject& project = chart_.getProject();
  RelationLists& relations = project.getLogicModule().relations();
  link.setEnds(predecessor, successor);
  if (isList(project.getInterface().getRelationType())) relations.writeLinkEndIDs(link);
  if (RyNode* const record = link.getRecord(); !record || !record->ensureInCollection()) {
    return false;
  }
  if (lists == Lists::rewritten) relations.updateRelationListsOfLink(link);
  chart_.changes().linkChanged(link);
  return true;
}

void ChartLinks::removeLinkFromCollections(RyLink& link) {
  // settlePaths has to learn of this, because the paths beside the lost link may now run
  // differently.
  hasLostLink_ = true;
  selection_.deselectLink(link);
}

// Without a record there is no relationship to look up and no filter to pass, so the phantom gets
// the standard look and the router for "FS", and is routed at once.
void ChartLinks::showPhantomLink(GfLink& link) {
  if (!showsLinks()) return;
  link.addHighlight(chart_.getGfChart(), *standardLook_);
  LinkInChart inChart = link.in(chart_.getGfChart());
  inChart.set(ChartLinkAttr::linkType,
              routers().getLinkRouter(u"FS", RoutingKind::corridor).engine.get());
  inChart.set(ChartLinkAttr::routingKind, RoutingKind::corridor);
  chart_.getGfChart().routeLink(link);
}

void ChartLinks::updateLink(RyLink& link) { refreshLink(link, Path::laidOut); }

void ChartLinks::updateLinksOfNode(const GfNode& node) {
  // Otherwise links follow their bars by themselves.
  const RyParameterData& parameters = chart_.getParameterData();
  // When ports are chosen by special routing, the path is laid anew. When only the look can depend
  // on the node, the path is kept, except that refreshLink still routes a link that was hidden
  // until now. When neither holds, nothing is done.
  const bool choosesPorts = parameters.getFlag(ParameterFlag::specialLinkRouting);
  const bool looksDependOnNodes = parameters.getFlag(ParameterFlag::calculateLinkDirection) ||
                                  parameters.getFlag(ParameterFlag::extendedDataTables) ||
                                  chart_.getLinkAppearanceHandler().usesPortLayers() ||
                                  chart_.nodes().areInterfaceNodesShown();
  if ((!choosesPorts && !looksDependOnNodes) || chart_.updates().isOwed(Update::links)) return;
  for (RyLink* const link : chart_.getProject().records().getLinksOfNode(node)) {
    refreshLink(*link, choosesPorts ? Path::laidOut : Path::kept);
  }
}

void ChartLinks::routeLinksOfNode(const GfNode& node) {
  if (chart_.updates().isOwed(Update::links)) return;
  for (RyLink* const link : chart_.getProject().records().getLinksOfNode(node)) {
    refreshLink(*link, Path::laidOut);
  }
}

void ChartLinks::updateAllLinks() {
  // A true answer from defer means that the update has been put off, so nothing may be done here.
  if (!chart_.updates().defer(Update::links)) refreshAllLinks();
}

void ChartLinks::updateAllLinkAppearances() {
  if (!chart_.updates().defer(Update::linkAppearances)) refreshEveryLink(Path::kept);
}

void ChartLinks::refreshAllLinks() { refreshEveryLink(Path::laidOut); }

void ChartLinks::refreshEveryLink(Path path) {
  const std::vector<RyLink*> links = chart_.getProject().records().getAllLinks();
  if (links.empty()) return;
  // The engine objects of the appearances are brought up to date first, because refreshLink takes
  // its highlights from them. The groups follow last, when the links have their new state. The
  // suspension spans all of it, so that the links don't set off updates one by one.
  chart_.updates().whileSuspended([&] {
    chart_.getLinkAppearanceHandler().updateAllGfObjects(chart_.context());
    for (RyLink* const link : links) refreshLink(*link, path);
    chart_.getGroupHandler().updateAllOptimizedGroups();
  });
}

void ChartLinks::routeAllLinks() {
  if (!showsLinks()) return;
  GfOrderedCollection links(chart_.getGfProject());
  for (const RyLink* const link : chart_.getProject().records().getAllLinks()) {
    // Links that no appearance shows are left out. One that is hidden only by the other condition
    // is still routed.
    if (link->isConditionMet(RyLink::Condition::appearance)) links.add(*link);
  }
  chart_.getGfChart().routeLink(links);
}

void ChartLinks::settlePaths() {
  // The single bar is needed: both sides must be evaluated, as each also resets what it reads.
  // With a short-circuit, a lost link would stay noted whenever something else had changed, and
  // the next call would settle again for nothing.
  const bool hasChanged = chart_.updates().takeHasChanged() | std::exchange(hasLostLink_, false);
  if (!hasChanged || !hasTracks_ || !showsLinks()) return;
  chart_.updates().whileSuspended([this] { chart_.getGfChart().settleLinks(); }, Hold::updatesOnly);
  // Settling may itself count as a change. That is taken away here, or else the next call would
  // settle once more.
  chart_.updates().takeHasChanged();
}

// Ends in one of three states: untouched when an end is missing, hidden and removed from the
// chart, or visible with a look. While links are switched off, only those still in the chart are
// hidden.
void ChartLinks::refreshLink(RyLink& link, Path path) {
  GfChart& gfChart = chart_.getGfChart();
  // The rows lose the room that its path has taken.
  const auto hide = [&] {
    link.setVisibleFlag(RyLink::Condition::appearance, gfChart, false);
    link.in(gfChart).set(ChartLinkAttr::removeFromChart);
  };
  if (!showsLinks()) {
    if (link.in(gfChart).get(ChartLinkAttr::isInChart)) hide();
    return;
  }
  if (!link.hasBothEnds()) return;
  // The direction is written before the appearances are tried, because their filters may test it.
  // It reads both ends without a check, so it must stay behind the test for them.
  if (chart_.getParameterData().getFlag(ParameterFlag::calculateLinkDirection)) {
    updateLinkDateRelation(link);
  }
  // Must be read before the flag is set below. Hiding has removed the link from the chart, so a
  // link that reappears needs a path even when paths are to be kept.
  const bool wasHidden = !link.isConditionMet(RyLink::Condition::appearance);
  if (!applyLinkAppearances(link)) return hide();
  link.setVisibleFlag(RyLink::Condition::appearance, gfChart, true);
  if (path == Path::laidOut || wasHidden) gfChart.routeLink(link);
}

// −1 when the successor starts before the predecessor ends, 0 when just then, 1 when later.
void ChartLinks::updateLinkDateRelation(RyLink& link) {
  const RyParameterData& fields = chart_.getParameterData();
  if (fields.getEncryptedYcDCEntry(PseudoField::start) < 0) return;
  const auto dateOf = [](const GfNode& node, int field) {
    return node.readSecondsEntry(field).value_or(0);
  };
  const RyLogicNode& predecessor = *link.getPredecessor();
  const uint32_t start =
      dateOf(*link.getSuccessor(), fields.getEncryptedYcDCEntry(PseudoField::start));
  uint32_t end = dateOf(predecessor, fields.getEncryptedYcDCEntry(PseudoField::finish));
  if (end == 0) {
    end = chart_.getProject().nodeCalendars().addDuration(
        dateOf(predecessor, fields.getEncryptedYcDCEntry(PseudoField::start)),
        durationIn(predecessor, fields.getEncryptedYcDCEntry(PseudoField::duration),
                   chart_.getProject().getProjectData().getTimeUnit())
            .value_or(0),
        &predecessor);
  }
  // Comparing avoids a difference of unsigned numbers, which would wrap. With an end of 500, a
  // start of 400 gives 0 - 1 = -1, 500 gives 0 and 600 gives 1.
  link.writeEntry(chart_.getInterface().getAdditionalFieldIndex(AdditionalField::linkDirection),
                  (start > end) - (start < end));
}

// The last appearance that applies counts, with the last routing that any of them has. False when
// there are appearances, but none for this link.
bool ChartLinks::applyLinkAppearances(RyLink& link) {
  RyLinkAppearanceHandler& appearances = chart_.getLinkAppearanceHandler();
  const RyGraphicAttributesData& defaults = chart_.getGlobalDataHolder().getGraphicAttributesData();
  RyLinkAppearance* last = nullptr;
  std::optional<RoutingKind> routing;
  for (RyLinkAppearance& appearance : appearances) {
    const Text& filter = appearance.getString(RyLinkAppearance::kFilterName);
    if (!appearance.isVisible() || !passesFilterEntry(chart_, filter, link, true)) continue;
    last = &appearance;
    // An appearance without a routing of its own leaves the earlier one in force. When the first
    // that applies asks for bands and the second for nothing, the link gets the second's look, but
    // runs in bands.
    if (const auto own = appearance.getRoutingType()) routing = own;
  }
  if (!last && !appearances.isEmpty()) return false;

  if (last) updateLinkLayerAnchors(link, *last);
  const GfHighlight* highlight = standardLook_.get();
  if (last) highlight = &RyLinkAppearanceHandler::prepareGfObjects(chart_.context(), *last);
  // A link to an interface node gets the filtered line even when an appearance applies, unless
  // that appearance has the filter kInterfaceCollapsed. Symbols and routing still come from the
  // appearance.
  const bool isMeantForIt =
      last && last->getString(RyLinkAppearance::kFilterName) == kInterfaceCollapsed;
  if (!isMeantForIt && chart_.nodes().isInterfaceLink(link)) highlight = filteredLook_.get();
  if (!routing) routing = defaults.getBARLinkRoutingType();
  // From here on the kind must be a definite one, since it chooses the router and is handed to the
  // link.
  if (*routing == RoutingKind::byChart) routing = RoutingKind::corridor;
  // Only ever raised: one link in bands is enough for settlePaths to have work from then on.
  hasTracks_ |= *routing == RoutingKind::bands;
  const Text relationship = chart_.getProject().records().getRelationTypeText(link);
  link.setLook(chart_.getGfChart(),
               {.highlight = *highlight,
                .startSymbol = last ? last->getPrePortSymbol() : 0,
                .endSymbol = last ? last->getSucPortSymbol() : defaults.getNETSucPortSymbol(),
                .router = *routers().getLinkRouter(relationship, *routing).engine,
                .routing = *routing});
  return true;
}

void ChartLinks::updateLinkLayerAnchors(RyLink& link, RyLinkAppearance& appearance) {
  // Handles one end; the attribute, the slot with the layer's name and the getter of the node say
  // which. Until a definition has been found for some link, the attribute isn't touched. After
  // that it is also set to null where there is no definition or the node doesn't show it, which
  // clears an earlier anchor.
  const auto anchor = [&](const auto& attribute, Slot name, auto nodeOf) {
    const RyLayerBase* const definition =
        appearance.getString(name).empty()
            ? nullptr
            : chart_.getLayerHandler().findReferredBy(appearance, {name});
    hasLayerAnchors_ |= definition != nullptr;
    if (!hasLayerAnchors_) return;
    setIfOther(link.in(chart_.getGfChart()), attribute,
               definition ? layerOfNode(chart_, (link.*nodeOf)(), definition) : nullptr);
  };
  anchor(ChartLinkAttr::startLayer, RyLinkAppearance::kPrePortLayerName, &RyLink::getPredecessor);
  anchor(ChartLinkAttr::endLayer, RyLinkAppearance::kSucPortLayerName, &RyLink::getSuccessor);
}

void ChartLinks::removeLayerAnchors() {
  // Lowering the flag makes further calls free until an anchor is set again. It doesn't tell which
  // links have one, so all are gone through.
  if (!std::exchange(hasLayerAnchors_, false)) return;
  for (RyLink* const link : chart_.getProject().records().getAllLinks()) {
    for (const auto& anchor : {ChartLinkAttr::startLayer, ChartLinkAttr::endLayer}) {
      setIfOther(link->in(chart_.getGfChart()), anchor, nullptr);
    }
  }
}

}  // namespace app
