/*
 * Connects the public link appearances to the engine's, mostly as rows that name a slot and how
 * its change is shown. Most rows share kOfAllLinks, which shows the list as a whole. Port symbols
 * and routing need more than a plain slot, so they derive from Number and Symbol and replace one
 * step of those.
 */
#include "gantt/link_appearance.h"

#include "app/appearance/links/link_appearance.h"
#include "app/model/chart/bar_chart.h"
#include "control/base/look_properties.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

constexpr Slots kOfAllLinks{showWholeList};

struct PortSymbolNumber : Number {
  // A symbol outside 0 to kLastPortSymbol is not refused but replaced by the present one, so the
  // setting stays: with symbol 1 stored, -1 yields 1 again.
  int prepare(Bound& appearance, int symbol) const {
    return symbol < 0 || symbol > RyLinkAppearance::kLastPortSymbol ? read(appearance) : symbol;
  }
};

constexpr auto portSymbol(Slot slot) { return kOfAllLinks.row(PortSymbolNumber{{{slot}}}); }

// Without a routing of its own, an appearance leaves that to the earlier ones.
struct LinkRouting : Symbol {
  bool holds(Bound& appearance, int routing) const {
    // Asks getRoutingType() for the comparison instead of taking the symbol from the slot.
    return appearance.as<RyLinkAppearance>().getRoutingType() == static_cast<RoutingKind>(routing);
  }
};

constexpr LinkRouting kLinkRouting{{{RyLinkAppearance::kRoutingType}, Symbol::asEmpty}};

}  // namespace

std::string YcLinkAppearance::Name() const { return getElementName(*this); }
// The filter is a reference to an element, looked for among those of the relation table, while the
// layer names of the ports are plain text.
GANTT_SPECIFICATION(YcLinkAppearance)
GANTT_PUT_IN_ORDER(YcLinkAppearance)

GANTT_PROPERTY(YcLinkAppearance, FilterName, std::string,
               kOfAllLinks.reference(RyLinkAppearance::kFilterName, ElementType::filter,
                                     static_cast<int>(TableKind::relation)))
GANTT_PROPERTY(YcLinkAppearance, Visible, bool, kOfAllLinks.yesNo(RyLinkAppearance::kVisible))
GANTT_LINE(YcLinkAppearance, Look{})
GANTT_PROPERTY(YcLinkAppearance, RoutingType, YcLinkRoutingType, kOfAllLinks.row(kLinkRouting))
GANTT_PROPERTY(YcLinkAppearance, PredecessorPortSymbol, YcLinkPredecessorPortSymbol,
               portSymbol(RyLinkAppearance::kPrePortSymbol))
GANTT_PROPERTY(YcLinkAppearance, SuccessorPortSymbol, YcLinkSuccessorPortSymbol,
               portSymbol(RyLinkAppearance::kSucPortSymbol))
GANTT_PROPERTY(YcLinkAppearance, PredecessorLayerName, std::string,
               kOfAllLinks.text(RyLinkAppearance::kPrePortLayerName))
GANTT_PROPERTY(YcLinkAppearance, SuccessorLayerName, std::string,
               kOfAllLinks.text(RyLinkAppearance::kSucPortLayerName))

GANTT_ELEMENTS(YcLinkAppearanceCollection, YcLinkAppearance, LinkAppearance)
GANTT_ADD_AND_COPY(YcLinkAppearanceCollection, YcLinkAppearance)
GANTT_ADD_BY_SPECIFICATION(YcLinkAppearanceCollection, YcLinkAppearance)
GANTT_REMOVE(YcLinkAppearanceCollection)
GANTT_UPDATE(YcLinkAppearanceCollection)
GANTT_ADMIN(YcLinkAppearanceCollection)

YcLinkAppearanceCollection YcGantt::LinkAppearanceCollection() const {
  // Each call makes a new list over the chart's one handler, so separate collections work on the
  // same appearances.
  return handleFor<YcLinkAppearanceCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<ElementList>(control, control.chart().getLinkAppearanceHandler());
  }));
}

}  // namespace gantt
