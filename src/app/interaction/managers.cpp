/*
 * Holds the managers in a fixed order and finds the one that answers for an input. A cheap test of
 * the hit and the mode comes first, and the managers that pass it are asked until one returns an
 * offer. The order is therefore a ranking: moving an entry changes who gets a place that two of
 * them would take.
 */
#include "app/interaction/managers.h"

#include "app/interaction/bars/bar_managers.h"
#include "app/interaction/boxes/box_manager.h"
#include "app/interaction/curves/curve_manager.h"
#include "app/interaction/lines/caption_manager.h"
#include "app/interaction/lines/date_line_manager.h"
#include "app/interaction/lines/grid_manager.h"
#include "app/interaction/lines/sash_manager.h"
#include "app/interaction/lines/scale_manager.h"
#include "app/interaction/links/link_manager.h"
#include "app/interaction/mouse_handler.h"
#include "app/interaction/world/world_view_manager.h"

namespace app {
namespace {

using Component = RyBarChartComponent;

bool anywhere(const Hit&, BasicMode) { return true; }

template <Component... components>
bool inComponent(const Hit& hit, BasicMode) {
  // True if the hit lies in one of the listed components.
  return ((hit.component == components) || ...);
}

template <ObjectType type>
bool onObject(const Hit& hit, BasicMode) {
  return hit.type == type;
}

// A tool takes the whole of its component.
template <ObjectType type, BasicMode tool, Component component>
bool onObjectOrWithTool(const Hit& hit, BasicMode mode) {
  // With the stamp, for example, an empty spot of the diagram concerns the bar manager although no
  // node was hit there.
  return hit.type == type || (mode == tool && hit.component == component);
}

}  // namespace

template <class Manager>
void Managers::add(Concerns concerns) {
  entries_.push_back({std::make_unique<Manager>(mouse_), concerns});
}

Managers::Managers(RyMouseHandler& mouse) : mouse_(mouse) {
  using enum Component;
  // These first three are asked about each input wherever it lies, ahead of the managers for
  // single components, and have to decline what is not theirs.
  add<RyWorldViewInteractionManager>(anywhere);

  add<DropManager>(anywhere);

  add<RySashInteractionManager>(anywhere);

  add<RyTableHeaderFooterInteractionManager>(
      inComponent<ListTitle, BottomListTitle, RightListTitle, BottomRightListTitle>);

  add<RyTableBodyInteractionManager>(inComponent<List, RightList>);

  add<RyScaleInteractionManager>(inComponent<TimeScale, BottomTimeScale, HistogramVerScale>);

  add<RyObjectContainerInteractionManager>(
      onObjectOrWithTool<ObjectType::container, BasicMode::createBox, Diagram>);

  add<RyValueLineInteractionManager>(onObject<ObjectType::valueLine>);

  add<RyCurveInteractionManager>(
      onObjectOrWithTool<ObjectType::curve, BasicMode::insertCurvePoint, Histogram>);

  // Stands before the bar manager so that a pencil drag on a bar makes a link. It declines nodes
  // in other modes, and they reach the bar manager below.
  add<RyLinkInteractionManager>(inComponent<Diagram>);

  add<RyBarNodeInteractionManager>(onObjectOrWithTool<ObjectType::node, BasicMode::stamp, Diagram>);

  add<RyGridInteractionManager>(onObject<ObjectType::grid>);
}

Managers::Choice Managers::choose(const MouseInput& input) const {
  for (const auto& [manager, concerns] : entries_) {
    if (!concerns(input.hit, mouse_.getBasicMode())) continue;
    // An offer without an action also ends the search; a manager has to return no value to let the
    // next one be asked.
    if (std::optional<Offer> offer = manager->determineAction(input)) {
      return {manager.get(), std::move(*offer)};
    }
  }
  // With no manager found, the default offer still supplies a cursor to callers.
  return {};
}

}  // namespace app
