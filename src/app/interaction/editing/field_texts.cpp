/*
 * Converts between the stored fields of records and the texts that people read and type. Reading
 * goes through the project's interface, which yields a typed value: dates and floating-point
 * numbers are then written in the form of the cell or the settings, and the rest comes from the
 * record's own text. On the way back, a typed text is checked and converted, put into a loose copy
 * of the record, and handed to RecordWriter. A refusal comes back as a text for the user, so an
 * empty optional means success.
 */
#include "app/interaction/editing/field_texts.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/appearance/visitor_pictures.h"
#include "app/base/dialogs/input_messages.h"
#include "app/base/texts/number_format.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/field_dates.h"
#include "app/data/field_reference.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/record_transfer.h"
#include "app/grouping/group.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/info_text.h"
#include "app/interaction/editing/shown_field.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/project.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/record_writer.h"
#include "app/model/selection/selection.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

// Answers why it is no date.
std::optional<Text> readTypedDate(const RyMultiProject& project, const RyDataTableField& field,
                                  TextView text, TextView form,
                                  std::optional<std::chrono::local_seconds> former,
                                  app::FieldValue& value) {
  RyGlobalDataHolder& holder = project.getGlobalDataHolder();
  const TypedDates typed(holder, form, formatOfDates(field.getDateFormat()));
  if (const auto date = typed.read(text, former)) {
    value = *date;
    return std::nullopt;
  }
  // The text is looked at a second time here, because `read` answers just that it is no date, and
  // not what is wrong with it.
  KlBADDXErrorHandler reporter;
  reporter.setTextProvider(&holder);
  return reporter.explain(typed.findFault(text), text, form);
}

// A number as the cells show it.
std::optional<Text> readTypedNumber(const RyMultiProject& project, const RyDataTableField& field,
                                    TextView text, app::FieldValue& value) {
  const RyGlobalDataHolder& holder = project.getGlobalDataHolder();
  const NumberFormat format(holder.getSettingsData().getDoubleOutputFormat());
  // The number stays a Text in `value`. No double is made here, so turning it into the field's
  // type is left to the interface that writes it.
  if (std::optional<Text> number = format.read(text)) {
    value = std::move(*number);
    return std::nullopt;
  }
  const int reason = isWholeType(field.getType()) ? RefusalText::notWhole : RefusalText::notNumber;
  return formatText(holder.getText(reason), {field.getName(), text, format.example()});
}

app::FieldValue readFieldValue(const RyMultiProject& project, const RyNode& record, int field) {
  return project.getInterface().copyDataContainerToOCXData(
      record.getDataTable().getInterfaceTableIndex(), record, field);
}

// A date as the table shows it, which may hide its time of day.
Text textOfCell(const RyMultiProject& project, const RyNode& record, const GfFormat& format,
                TextView fieldName) {
  const int field = fieldOfEntry(format.field(fieldName).get(FieldAttr::dataField));
  const Text form = formOfDates(project, format, fieldName);
  // A date is written in the cell's form as it stands, so its time is left out where the form has
  // none. readFieldText would add the time, and serves here for what is no date.
  const auto date = readFieldDate(project, record, field);
  return date ? writeShownDate(project.getGlobalDataHolder(), *date, form)
              : readFieldText(project, record, field, form);
}

// Empty for a symbol, and for a text that belongs to no record.
Text textOfCell(const RyMultiProject& project, const RyLogicNode& node, const ShownField& field) {
  // The format is used without a check, so a caller must pass a field that has one. Fields from
  // ShownField::ofLastSelected are made out of a format, and isCut answers false without one.
  const AspectOf<FieldAttr> shown = field.getGfFormat()->field(field.getName());
  const int entry = shown.get(FieldAttr::dataField);
  if (shown.get(FieldAttr::kind) != FieldKind::text || entry < 0) return {};
  const auto* const record =
      dynamic_cast<const RyNode*>(node.getDataContainer(tableOfEntry(entry)));
  return record ? textOfCell(project, *record, *field.getGfFormat(), field.getName()) : Text();
}

}  // namespace

Text takeReasonOfRefusal(RyBarView& view) {
  // Read and reset in one step, so that an old refusal can't be reported for a later write.
  const auto [error, text] = std::exchange(view.lastError(), {});
  const RyGlobalDataHolder& holder = view.getGlobalDataHolder();
  // The text beside the error has two roles: for badValue it is the finished message, for
  // keyNotUnique it is what gets filled into one.
  switch (error) {
    case DataError::badValue:
      return text;
    case DataError::keyNotUnique:
      return formatText(holder.getText(RefusalText::idInUse), {text});
    case DataError::keyEmpty:
      return holder.getText(RefusalText::idEmpty);
    default:
      return holder.getText(RefusalText::notAccepted);
  }
}

std::optional<std::chrono::local_seconds> readFieldDate(const RyMultiProject& project,
                                                        const RyNode& record, int field) {
  const app::FieldValue value = readFieldValue(project, record, field);
  const auto* const date = std::get_if<std::chrono::local_seconds>(&value);
  return date ? std::optional(*date) : std::nullopt;
}

Text formOfDates(const RyMultiProject& project, const GfFormat& format, TextView fieldName) {
  // A field without a date format of its own takes that of the settings.
  const Text own = format.field(fieldName).get(FieldAttr::dateFormat);
  return own.empty() ? project.getGlobalDataHolder().getSettingsData().getDateOutputFormat() : own;
}

Text formOfEditedDates(const RyMultiProject& project, const GfFormat& format, TextView fieldName) {
  return formToEdit(project.getGlobalDataHolder(), formOfDates(project, format, fieldName));
}

Text readFieldText(const RyMultiProject& project, const RyNode& record, int field,
                   TextView formOfDate) {
  const app::FieldValue value = readFieldValue(project, record, field);
  const RyDataTableField* const definition = record.getDataTable().getDataTableFieldByID(field);
  if (!definition) return {};

  if (const auto* const date = std::get_if<std::chrono::local_seconds>(&value)) {
    // The cell's form may leave out the time of day. An editor has to show it, or writing the text
    // back would lose it.
    return writeShownDate(project.getGlobalDataHolder(), *date, formWithTime(formOfDate, *date));
  }
  // The value is tested besides the type: where the interface gives no double for such a field,
  // the record's own text answers at the end.
  if (definition->getType() == DataFieldType::floatingPoint &&
      std::holds_alternative<double>(value)) {
    const Text& format = project.getGlobalDataHolder().getSettingsData().getDoubleOutputFormat();
    return NumberFormat(format).withOwnSign(RyTool::formatNumberForEditing(
        toDisplayText(value), static_cast<int>(DataFieldType::floatingPoint),
        KlBATool::countLetterD(format)));
  }
  return record.getText(field);
}

Text describeLastSelected(RyBarView& view) {
  RyBarChart& chart = view.getChart();
  const RyLogicNode* const node = getLastSelected(chart);
  if (!node) return {};
  Text all;
  // Empty cells leave no gap: "7", "" and "Paint" become "7, Paint".
  const auto add = [&all](const Text& text) {
    if (!text.empty()) all += (all.empty() ? u"" : u", ") + text;
  };
  // The fields come in a fixed order: left table, right table, labels of the bar. So the position
  // of the first one settles which place is read out, and labels are told just for an object
  // without table cells.
  const std::vector<ShownField> fields = ShownField::ofLastSelected(chart);
  const RyTablePosition told =
      fields.empty() ? RyTablePosition::none : fields.front().getTablePosition();
  for (const ShownField& field : fields) {
    // The other table and the labels on its bar only repeat its row.
    if (field.getTablePosition() != told || field.isInHiddenColumn(view)) continue;
    add(textOfCell(chart.getProject(), *node, field));
  }
  if (told == RyTablePosition::none && chart.placement().isInChart(*node)) {
    if (const std::optional<DateSpan> dates = chart.dates().getNodeStartEnd(*node))
      add(writeInfoText(chart, *dates));
  }
  if (const RyBarGroup* const group = node->getHeadedGroup()) {
    constexpr int kCollapsed = 18469, kExpanded = 18470;
    add(chart.getGlobalDataHolder().getText(group->isCollapsed() ? kCollapsed : kExpanded));
  }
  return all;
}

Text readCutText(RyBarView& view, const ShownField& field) {
  // The field of a box has no node, and textOfCell needs one, so this is asked first.
  return field.getNode() && field.isCut(view)
             ? textOfCell(view.getChart().getProject(), *field.getNode(), field)
             : Text();
}

std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text,
                                    TextView formOfDate) {
  RyMultiProject& project = view.getChart().getProject();
  // The field must exist in the record's table, as its definition is used unchecked.
  const RyDataTableField& definition = *record.getDataTable().getDataTableFieldByID(field);
  // The text itself is the starting value. It goes on unchanged for text fields, and also for a
  // blank input to a number or date field, which would otherwise be refused as unreadable.
  app::FieldValue value = Text(text);
  std::optional<Text> reason = PlaceFields(project).explainTyped(record, field, text);
  if (reason || trim(text).empty()) {
    // An empty text empties the field.
  } else if (isNumberType(definition.getType())) {
    reason = readTypedNumber(project, definition, text, value);
  } else if (definition.getType() == DataFieldType::dateTime) {
    // Blanks around a date are cut off here, while readTypedNumber gets the text as typed. The
    // date stored so far goes along as `former`.
    reason = readTypedDate(project, definition, trim(text), formOfDate,
                           readFieldDate(project, record, field), value);
  }
  return reason ? reason : commitFieldValue(view, record, field, value);
}

std::optional<Text> commitFieldValue(RyBarView& view, RyNode& record, int field,
                                     const app::FieldValue& value) {
  RyBarChart& chart = view.getChart();
  const RyDataTable& table = record.getDataTable();
  // Dates and numbers can't name a picture, so the check is for texts.
  const Text* const text = std::get_if<Text>(&value);
  if (text && !mayVisitorEnter(chart, record, field, *text))
    return chart.getGlobalDataHolder().getText(RefusalText::closedPicture);
  // The new value goes into a copy first, so a failed conversion leaves the record as it was, and
  // && then skips the writing. After a success RecordWriter is told to take over this one field.
  // The copy is destroyed when the function returns, so it has to outlive the call of the writer.
  const std::unique_ptr<RyNode> values = record.makeLooseCopy();
  const bool written =
      chart.getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(), *values,
                                                      field, value) &&
      RecordWriter(chart).updateObjectAtLast(record, values.get(), RecordWriter::By::user,
                                             WrittenFields::only({field}));
  if (!written) return takeReasonOfRefusal(view);
  return std::nullopt;
}

}  // namespace app
