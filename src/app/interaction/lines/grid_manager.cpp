/*
 * Recognises calendar grids under the pointer and handles clicks on them. Both methods repeat the
 * same search, and handleClick dereferences its result, so it needs a hit that determineAction has
 * accepted.
 */
#include "app/interaction/lines/grid_manager.h"

#include "app/grouping/group_handler.h"
#include "app/interaction/clicks/marking.h"
#include "app/model/chart/bar_chart.h"
#include "app/scales/time_scale_handler.h"
#include "app/views/bar_view.h"

namespace app {
namespace {

// One of the time scale, or one that the grouping lays over its rows.
RyGrid* searchGrid(RyBarChart& chart, const GfObject& shown) {
  const RyScale* const scale = chart.getTimeScaleHandler().getCurrRyScale();
  // There may be no current scale; then, as when the scale does not know the object, the
  // grouping's grids are searched.
  if (RyGrid* const grid = scale ? scale->findGrid(shown, GridKind::calendar).grid : nullptr) {
    return grid;
  }
  return chart.getGroupHandler().getRySection().getGridHandler(GridKind::calendar)->findGrid(shown);
}

}  // namespace

std::optional<Offer> RyGridInteractionManager::determineAction(const MouseInput& input) {
  return searchGrid(chart(), *input.hit.object) ? std::optional(Offer()) : std::nullopt;
}

void RyGridInteractionManager::handleClick(RyClickType type, Action, const MouseInput& input) {
  RyGrid& grid = *searchGrid(chart(), *input.hit.object);
  const bool isAccepted = accepts(view().eventCalendarGridClick({type, input.at}, grid));
  // Only a plain left click clears the selection; with a modifier key held down it stays.
  if (isAccepted && type == RyClickType::left && !input.keys.any()) unmarkAll(view());
}

}  // namespace app
