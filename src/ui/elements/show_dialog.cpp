/*
 * Opens the dialog that belongs to a type of element. A table links each type to a function, and
 * showDialog looks up the row and runs it with a new EditContext. Most rows use administer, which
 * turns an ElementKind into a RyAssignmentDialog, while hierarchies and grouping levels share
 * editGrouping.
 */
#include "ui/elements/show_dialog.h"

#include <algorithm>

#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/boxes/boxes.h"
#include "ui/elements/calendars/calendars.h"
#include "ui/elements/calendars/profiles.h"
#include "ui/elements/data/data_tables.h"
#include "ui/elements/filters/filters.h"
#include "ui/elements/formats/formats.h"
#include "ui/elements/grouping/grouping_dialog.h"
#include "ui/elements/histograms/histograms.h"
#include "ui/elements/layers/layers.h"
#include "ui/elements/links/link_appearances.h"
#include "ui/elements/maps/maps.h"
#include "ui/elements/scales/date_lines.h"
#include "ui/elements/scales/time_scales.h"
#include "ui/elements/tables/tables.h"
#include "ui/elements/updates/update_behaviors.h"

namespace ui {
namespace {

using app::ElementType;

template <ElementKind (*describe)()>
DialogOutcome administer(EditContext& context, const DialogRequest& request) {
  ElementKind kind = describe();
  // The kind is a fresh copy for each call, so a requested sub type replaces the usual one for
  // this dialog only.
  if (request.subType != app::kNoSubType) kind.subType = request.subType;
  return RyAssignmentDialog(context, std::move(kind), request.selected).administer();
}

// As describe is a template argument, each administer<...> has the same signature as editGrouping
// and fits into the table. A type without a row can't be shown.
constexpr struct {
  ElementType type;
  DialogOutcome (*run)(EditContext& context, const DialogRequest& request);
} kDialogs[] = {
    {ElementType::layer, administer<layers>},
    {ElementType::calendar, administer<calendars>},
    {ElementType::hierarchy, editGrouping},
    {ElementType::groupingLevel, editGrouping},
    {ElementType::timeScale, administer<timeScales>},
    {ElementType::calendarProfile, administer<profiles>},
    {ElementType::box, administer<boxes>},
    {ElementType::boxFormat, administer<boxFormats>},
    {ElementType::lineFormat, administer<lineFormats>},
    {ElementType::table, administer<tables>},
    {ElementType::map, administer<maps>},
    {ElementType::dateLine, administer<dateLines>},
    {ElementType::filter, administer<filters>},
    {ElementType::linkAppearance, administer<linkAppearances>},
    {ElementType::dataTable, administer<dataTables>},
    {ElementType::updateBehavior, administer<updateBehaviors>},
    {ElementType::histogram, administer<histograms>},
};

}  // namespace

bool canShowDialog(app::RyBarChart& chart, ElementType type) {
  // A row in the table isn't enough: the chart must also have a handler for the type.
  return std::ranges::count(kDialogs, type, [](const auto& row) { return row.type; }) > 0 &&
         handlerOf(chart, type);
}

DialogOutcome showDialog(const DialogContext& dialog, app::RyBarChart& chart,
                         const DialogRequest& request, EditContext* from) {
  // The outcome returned here says that nothing has changed and nothing was chosen. This check
  // also guarantees that the search below finds a row, so its result needs no test.
  if (!canShowDialog(chart, request.type)) return {};
  EditContext context(dialog, chart, from);
  const auto row =
      std::ranges::find(kDialogs, request.type, [](const auto& one) { return one.type; });
  return row->run(context, request);
}

}  // namespace ui
