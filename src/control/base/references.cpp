// Whether a name is that of an element.
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/maps/map_handler.h"
#include "app/base/messenger.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/grids/grid.h"
#include "app/settings/interaction/update_behaviors.h"
#include "app/settings/parameter_flags.h"
#include "control/base/element.h"

namespace gantt::detail {
namespace {

// Looks for the exact name and throws if there is none, so the returned reference is always to a
// found element. The handler keeps the element.
const KlBAListItemObject& needElement(const RyHandler& handler, TextView name) {
  const KlBAListItemObject* const element =
      handler.getElementList().getObjectByName(name, Match::exact);
  if (!element) refuseNaming<YcElementDoesNotExistException>(name);
  return *element;
}

// kNoSubType accepts an element of any subtype; the existence of the name is checked first in
// either case.
template <class WrongType>
void needElement(const RyHandler& handler, TextView name, int subType) {
  const int actual = needElement(handler, name).getElementSubType();
  if (subType != kNoSubType && actual != subType) refuse<WrongType>();
}

// Somebody may still finish it. Until then it would pass everything without a word.
void tellIfUnfinished(const RyFilter& filter) {
  const RyFilterValueArr& values = filter.getEditedValues();
  const int count = values.getNoOfSubconditions();
  // Ends as the index of the first sub-condition that isn't valid, or as the count if there is
  // none.
  int faulty = 0;
  while (faulty < count && values.isSubConditionValid(faulty)) ++faulty;
  if (faulty == count) return;
  // Only a sub-condition with a successor can lack its connection: of three, index 1 can (2 < 3),
  // but index 2 can't (3 < 3 fails).
  const bool isLoose = faulty + 1 < count && values.subconditions[faulty].connection == ConnOp::end;
  KlBAMessenger::showError(
      formatText(u"The condition of the filter \"%1\" isn't valid, and doesn't count yet: in "
                 u"sub-condition %2, %3.",
                 {filter.getName(), toText(faulty),
                  isLoose ? u"the connection to the next one is missing"
                          : u"field, operator and value don't fit together"}));
}

// The handler must be the one for filters, as the cast is unchecked. A wrong table type throws,
// while an unfinished condition only shows a message and the name is still accepted.
void needFilter(const RyHandler& filters, TextView name, int table) {
  const auto& filter = static_cast<const RyFilter&>(needElement(filters, name));
  if (table != kNoSubType && filter.getTableType() != TableKind{table})
    refuse<YcInvalidFilterTypeException>();
  tellIfUnfinished(filter);
}

// Takes a comma list and throws at the first name that isn't found. Blanks before a name are
// dropped; empty items and kFromScale need no grid. Without a grid handler for the type, no name
// is checked.
void needGrids(RyBarChart& chart, TextView names, GridAndLineType type) {
  const RyGridHandler* const grids = chart.getGroupHandler().getGroupingGridHandler(type);
  for (const Text& item : KlBATool::splitList(names)) {
    const TextView name = trimLeft(item);
    if (grids && !name.empty() && name != kFromScale) needElement(*grids, name);
  }
}

}  // namespace

// Refuses by throwing; a plain return means the name may be stored. Reference::prepare calls this
// before the setter compares values, so setting the same filter name again repeats the message
// about an unfinished condition.
void checkReferenceElement(ActXBaseControl& control, TextView name, ElementType type, int subType) {
  RyMultiProject& project = control.project();
  // An empty name clears the reference, so there is nothing to look up.
  if (name.empty()) return;
  switch (type) {
    case ElementType::calendar:
      return needElement<YcInvalidCalendarTypeException>(project.getCalendarHandler(), name,
                                                         subType);
    case ElementType::map:
      return needElement<YcInvalidMapTypeException>(project.getMapHandler(), name, subType);
    case ElementType::filter:
      // These names stand for a filter without being in the handler's list, so a lookup would
      // refuse them.
      if (standsForFilter(name)) return;
      // With this flag set, a filter of either table type will do, as kNoSubType turns off the
      // comparison in needFilter.
      if (control.getFlag(ParameterFlag::extendedDataTables)) subType = kNoSubType;
      return needFilter(project.getFilterHandler(), name, subType);
    case ElementType::updateBehavior:
      return void(needElement(project.getUpdateBehaviorHandler(), name));
    case ElementType::lineGrid:
      return needGrids(control.chart(), name, GridAndLineType::lineGrid);
    case ElementType::calendarGrid:
      return needGrids(control.chart(), name, GridAndLineType::calendarGrid);
    default:
      // Other types are looked up among the formats and highlights; a type without a handler there
      // passes unchecked.
      if (const RyHandler* const formats = project.getFormatsHighlights().getHandler(type)) {
        needElement(*formats, name);
      }
  }
}

}  // namespace gantt::detail
