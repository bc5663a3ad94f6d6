#include "app/interaction/editing/field_texts.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/base/dates/date_format.h"
#include "app/base/dates/date_time.h"
#include "app/base/dialogs/dialog_exchange.h"
#include "app/base/texts/number_format.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/refusal_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/field_reference.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/record_transfer.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/document/visitor_pictures.h"
#include "app/model/records/record_writer.h"
#include "app/model/selection/selection.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "app/views/bar_view.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

Text takeReasonOfRefusal(RyBarView& view) {
  const auto [error, text] = std::exchange(view.lastError(), {});
  const RyGlobalDataHolder& holder = view.getGlobalDataHolder();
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

Text formatOfCells(const RyMultiProject& project) {
  return project.getGlobalDataHolder().getSettingsData().getDateOutputFormat(
      RyGetDateOutputFormatEnum::wholeDate);
}

// As the cells show it, as the field has it, as the settings want dates typed, or in the form that
// all machines know.
std::vector<Text> formatsOfTypedDates(const RyMultiProject& project, const Text& ofField) {
  return {formatOfCells(project), ofField,
          project.getGlobalDataHolder().getMasterSettingsData().getGenDateInputFormat(),
          u"YYYY-MM-DD hh:mm:ss"};
}

// In the first format that the text fits; but what the cells' own format reads as a day that there
// is not, such as a month 15, is no date in another order. Answers why it is no date.
std::optional<Text> readTypedDate(const RyMultiProject& project, const Text& formatOfField,
                                  TextView text, app::FieldValue& value) {
  const std::vector<Text> formats = formatsOfTypedDates(project, formatOfField);
  DateError fault = DateError::syntax;
  for (const Text& format : formats) {
    const DateReader reader = readerOfTypedDates(project.getGlobalDataHolder(), format);
    if (const auto date = reader.read(text)) {
      value = *date;
      return std::nullopt;
    }
    if (fault == DateError::syntax) fault = reader.findFault(text);
    if (fault == DateError::month || fault == DateError::day) break;
  }
  KlBADDXErrorHandler reporter;
  reporter.setTextProvider(&project.getGlobalDataHolder());
  return reporter.explain(fault, text, formats[0]);
}

// A number as the cells show it.
std::optional<Text> readTypedNumber(const RyMultiProject& project, const RyDataTableField& field,
                                    TextView text, app::FieldValue& value) {
  const RyGlobalDataHolder& holder = project.getGlobalDataHolder();
  const NumberFormat format(holder.getSettingsData().getDoubleOutputFormat());
  if (std::optional<Text> number = format.read(text)) {
    value = std::move(*number);
    return std::nullopt;
  }
  const int reason = isWholeType(field.getType()) ? RefusalText::notWhole : RefusalText::notNumber;
  return formatText(holder.getText(reason), {field.getName(), text, format.example()});
}

// Answers why the text does not fit.
std::optional<Text> readTypedValue(const RyMultiProject& project, const RyDataTableField& field,
                                   TextView text, app::FieldValue& value) {
  value = Text(text);
  if (trim(text).empty()) return std::nullopt;
  if (isNumberType(field.getType())) return readTypedNumber(project, field, text, value);
  if (field.getType() != DataFieldType::dateTime) return std::nullopt;
  const Text& own = field.getDateFormat();
  return readTypedDate(project, own.empty() ? Text(kDefaultDateFormat) : own, trim(text), value);
}

app::FieldValue readFieldValue(const RyMultiProject& project, const RyNode& record, int field) {
  return project.getInterface().copyDataContainerToOCXData(
      record.getDataTable().getInterfaceTableIndex(), record, field);
}

}  // namespace

std::optional<std::chrono::local_seconds> readFieldDate(const RyMultiProject& project,
                                                        const RyNode& record, int field) {
  const app::FieldValue value = readFieldValue(project, record, field);
  const auto* const date = std::get_if<std::chrono::local_seconds>(&value);
  return date ? std::optional(*date) : std::nullopt;
}

Text readFieldText(const RyMultiProject& project, const RyNode& record, int field) {
  const app::FieldValue value = readFieldValue(project, record, field);
  const RyDataTableField& definition = *record.getDataTable().getDataTableFieldByID(field);

  if (const auto* const date = std::get_if<std::chrono::local_seconds>(&value)) {
    const Text format = formatOfCells(project);
    const auto write = [&](TextView parts) {
      return RyTool::dateULongToShownString(project, record.readSecondsEntry(field).value_or(0),
                                            parts);
    };
    const bool isMidnight = *date == std::chrono::floor<std::chrono::days>(*date);
    const bool hidesTime = !isMidnight && format.find(u'h') == Text::npos;
    return write(format) + (hidesTime ? u' ' + write(u"hh:mm:ss") : Text());
  }
  if (definition.getType() == DataFieldType::floatingPoint &&
      std::holds_alternative<double>(value)) {
    const Text& format = project.getGlobalDataHolder().getSettingsData().getDoubleOutputFormat();
    return NumberFormat(format).withOwnSign(RyTool::formatNumberForEditing(
        toDisplayText(value), static_cast<int>(DataFieldType::floatingPoint),
        KlBATool::countLetterD(format)));
  }
  return record.getText(field);
}

Text readSelectedRow(RyBarChart& chart) {
  const Selection& selection = chart.selection();
  RyLogicNode* const last = selection.getCurrent();
  RyLogicNode* const node =
      last && selection.isSelected(*last) ? last : selection.getSingleSelectedNode();
  RyBandBox* const row = node ? node->getBandBox(RyTablePosition::left) : nullptr;
  if (!row) return {};
  const GfFormat& format = *row->get(BoxAttr::format);
  Text cells;
  for (const Text& name : format.fieldNames()) {
    const AspectOf<FieldAttr> field = format.field(name);
    if (field.get(FieldAttr::kind) != FieldKind::text) continue;
    const int entry = field.get(FieldAttr::dataField);
    if (entry < 0) continue;
    const auto* const record = dynamic_cast<RyNode*>(node->getDataContainer(tableOfEntry(entry)));
    const Text text =
        record ? readFieldText(chart.getProject(), *record, fieldOfEntry(entry)) : u"";
    if (!text.empty()) cells += (cells.empty() ? u"" : u", ") + text;
  }
  return cells;
}

std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text) {
  RyBarChart& chart = view.getChart();
  const RyDataTable& table = record.getDataTable();
  if (!mayVisitorEnter(chart, record, field, text)) {
    return chart.getGlobalDataHolder().getText(RefusalText::closedPicture);
  }
  const std::unique_ptr<RyNode> values = record.makeLooseCopy();
  app::FieldValue value;
  if (auto reason =
          readTypedValue(chart.getProject(), *table.getDataTableFieldByID(field), text, value)) {
    return reason;
  }

  const bool written =
      chart.getInterface().copyOCXDataToDataContainer(table.getInterfaceTableIndex(), *values,
                                                      field, value) &&
      RecordWriter(chart).updateObjectAtLast(record, values.get(), RecordWriter::By::user);
  if (!written) return takeReasonOfRefusal(view);
  return std::nullopt;
}

}  // namespace app
