/*
 * Defines how date lines appear in the element list: their columns, their dialog and their sample,
 * which dateLines() hands over together. A line takes its date from a fixed text, from the marker
 * app::kToday in that same text, or from the records when it has no fixed date. The small
 * predicates tell these cases apart, and the columns use them to enable just the cells that make
 * sense for a line.
 */
#include "ui/elements/scales/date_lines.h"

#include "app/base/dates/date_time.h"
#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/tools.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/samples/bar_previews.h"
#include "ui/elements/scales/date_line_dialog.h"
#include "ui/elements/scales/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyDateLine;

bool isOfToday(RyDateLine& line) { return line.getString(RyDateLine::kDate) == app::kToday; }
bool isOfRecords(RyDateLine& line) { return !line.hasFixDate(); }

Text now() { return app::KlBADateTime::getTimenowString(app::kDefaultDateFormat); }

// It shows the present date, and keeps that when it does not follow any more.
Value<bool> followsToday(RyDateLine& line) {
  // A line of the records also shows a tick, but its cell is disabled by isFixed. Switching the
  // tick off replaces the marker by the present date as text, so the line stays where it was and
  // no longer moves.
  return {[&line] { return isOfToday(line) || isOfRecords(line); },
          [&line](bool on) { line.setString(RyDateLine::kDate, on ? Text(app::kToday) : now()); }};
}

// For a line of today the date is worked out at each reading, and the stored text remains the
// marker. Writing a date would overwrite that marker, which is why the date column is disabled for
// such lines.
Value<Text> shownDate(RyDateLine& line) {
  return {[&line] { return isOfToday(line) ? now() : line.getString(RyDateLine::kDate); },
          [&line](const Text& date) { line.setString(RyDateLine::kDate, date); }};
}

Choices<int> dateFields(const EditContext& context) {
  const app::RyDataTableHandler& tables = context.project().getDataTableHandler();
  // Both functions keep a reference to the table handler, which has to outlive the choices.
  return Choices<int>(
      [&tables] { return listFields(tables, {.sorted = true, .emptyEntry = true}); },
      [&tables](int field) {
        // A negative field is the empty entry, which has no text to look up.
        return field < 0 ? Text() : tables.getFieldTextByEncryptedYcDCEntry(field, {});
      });
}

Columns<RyDateLine> dateLineColumns(RyEditorHelper& list) {
  using In = Column<RyDateLine>;
  EditContext& context = list.context();
  // Following today and snapping are offered only for lines with a fixed date, where today counts
  // as fixed. The date cell asks for more: it excludes today too.
  const auto isFixed = [](RyDateLine& line) { return line.hasFixDate(); };
  return {
      In::check(u"Visible", yesNo(RyDateLine::kVisible))
          .mappedBy(
              mapping(RyDateLine::kVisibleField, RyDateLine::kVisibleFieldMap, app::MapKind::text)),
      In::line(u"Line type", [](RyDateLine& line) { return line.getHighlight(); })
          .orNoLine()
          .withMaps()
          .width(90),
      In::spin(u"Priority", number(RyDateLine::kDrawingPriority), {.minimum = -99, .maximum = 100}),
      In::edit(u"Text", labelOfDateLine).width(120),
      In::choice(u"Data field", field(RyDateLine::kDateField), dateFields(context)).width(110),
      In::check(u"Today (dynamically)", followsToday).enabledIf(isFixed),
      In::date(u"Date", shownDate, context.holder().getMasterSettingsData().getGenDateInputFormat())
          .enabledIf([](RyDateLine& line) { return !isOfToday(line) && !isOfRecords(line); })
          .width(140),
      In::check(u"Identifiable", yesNo(RyDateLine::kIdentifiable)),
      In::check(u"Snap target", yesNo(RyDateLine::kCenterNotched)).enabledIf(isFixed),
      updateBehaviorColumn(list, RyDateLine::kUpdateBehaviorName),
  };
}

std::shared_ptr<Control> dateLineSample(ElementPane& pane) {
  // The callback asks the pane for its current element at each drawing, so the sample follows the
  // selection; without one, the list of lines is empty. The pane has to outlive the control.
  return std::make_shared<RyDateLinePreview>(pane.list().context().chart, [&pane] {
    RyDateLinePreview::Lines lines;
    if (pane.getCurrent()) lines.push_back(static_cast<const RyDateLine*>(pane.getCurrent()));
    return lines;
  });
}

}  // namespace

ElementKind dateLines() {
  return {.type = ElementType::dateLine,
          .columns = columnsOf<RyDateLine>(dateLineColumns),
          .edit =
              [](RyEditorHelper& list, app::RyAttribute& line) {
                // The cast relies on this kind being used with date lines alone, as its type says.
                // The dialog works on the very line it is given.
                return RyDateLineModify(list.context(), static_cast<RyDateLine&>(line))
                    .doModalWithFont();
              },
          .sample = dateLineSample};
}

}  // namespace ui
