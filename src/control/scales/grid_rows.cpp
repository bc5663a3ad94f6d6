/*
 * Makes a changed slot of a grid or date line visible: it turns the changed place into a change
 * code and passes the element to the handler that owns it.
 */
#include "control/scales/grid_rows.h"

#include "app/scales/grids/date_line.h"
#include "app/scales/grids/grid.h"

namespace gantt::detail {
namespace {

// A slot of the element itself is its own code. Slots of a highlight are reduced to two codes,
// since their numbers would be mistaken for the element's own slots.
int changeCodeOf(Place changed) {
  if (changed.highlight == Place::kOwn) return changed.slot;
  return isMappingOfHighlight(changed.slot) ? RyGridAndLineBase::kMappingChange
                                            : RyGridAndLineBase::kHighlightChange;
}

}  // namespace

void showGridOrLineChange(ElementBinding& element, Place changed) {
  if (auto* const lines = dynamic_cast<RyDateLineHandler*>(element.handler())) {
    // The label is made anew for any part of its font.
    const int change = changed.slot == kAllSlots ? RyDateLine::kFontName : changeCodeOf(changed);
    lines->applyElement(element.as<RyDateLine>(), change);
  } else {
    // Whatever is not a date line handler is taken for a grid handler unchecked, so these rows
    // must not be used for other elements.
    static_cast<RyGridHandler*>(element.handler())
        ->applyElement(element.as<RyGrid>(), element.chart(), changeCodeOf(changed));
  }
}

}  // namespace gantt::detail
