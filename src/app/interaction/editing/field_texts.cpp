#include "app/interaction/editing/field_texts.h"

#include "app/base/dates/date_time.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/record_transfer.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "app/views/bar_view.h"

namespace app {
namespace {

constexpr int kKeyNotUniqueText = 18414;
constexpr int kKeyEmptyText = 18415;

Text takeReasonOfRefusal(RyBarView& view) {
  const auto [error, text] = std::exchange(view.lastError(), {});
  switch (error) {
    case DataError::badValue:
      return text;
    case DataError::keyNotUnique:
      return formatText(kKeyNotUniqueText, {text});
    case DataError::keyEmpty:
      return Text(loadString(kKeyEmptyText));
    default:
      return Text(kChangeRefusedText);
  }
}

app::FieldValue typedValue(const RyDataTableField& field, TextView text) {
  if (field.getType() != DataFieldType::dateTime) return Text(text);
  if (trim(text).empty()) return Text();
  if (KlBATool::matchesDateFormat(kDefaultDateFormat, trim(text))) {
    constexpr int anyBaseYear = 2000;  // without one, dates end with 2035
    KlBADateTime date(anyBaseYear);
    if (date.parseDateString(trim(text), kDefaultDateFormat) == DateError::none) {
      if (const auto time = date.getLocalTime()) return *time;
    }
  }
  return Text(text);
}

// The chart asks about the records of its nodes itself, but not about those of groups and related
// tables. The application sees the new values in the record, and may change them.
bool askAboutOtherRecord(RyBarView& view, RyNode& record, RyNode& values) {
  const Watched<RyNode> watched(&record);
  const std::unique_ptr<RyNode> before = record.makeLooseCopy();
  EventStatus status = EventStatus::byDefault;
  record.copyValuesFrom(values);
  view.eventDataRecordModify(before.get(), record, Modification::anything, status);
  if (!watched.get()) return false;
  values.copyValuesFrom(record);
  record.copyValuesFrom(*before);
  return status != EventStatus::refused;
}

void tellOfOtherRecord(RyBarView& view, RyNode& record) {
  RyEventInfoHandler& events = view.getEventInfoHandler();
  events.getEventInfo(EventType::dataRecordModified).addObject(record, Modification::anything);
  const RyLogicNode* const node = record.getLogicNode();
  if (node && node->getHeadedGroup()) {
    events.getEventInfo(EventType::groupModified).addObject(*node->getHeadedGroup());
  }
}

}  // namespace

Text readFieldText(const RyMultiProject& project, const RyNode& record, int field) {
  const RyDataTable& table = record.getDataTable();
  const app::FieldValue value = project.getInterface().copyDataContainerToOCXData(
      table.getInterfaceTableIndex(), record, field);
  const RyDataTableField& definition = *table.getDataTableFieldByID(field);

  if (std::holds_alternative<std::chrono::local_seconds>(value)) {
    const Text& format = definition.getDateFormat();
    return RyTool::dateULongToShownString(project, record.readSecondsEntry(field).value_or(0),
                                          format.empty() ? kDefaultDateFormat : format);
  }
  if (definition.getType() == DataFieldType::floatingPoint &&
      std::holds_alternative<double>(value)) {
    const Text& format = project.getGlobalDataHolder().getSettingsData().getDoubleOutputFormat();
    return RyTool::formatNumberForEditing(toDisplayText(value),
                                          static_cast<int>(DataFieldType::floatingPoint),
                                          KlBATool::countLetterD(format));
  }
  return record.getText(field);
}

std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text) {
  RyBarChart& chart = view.getChart();
  RyDataRecordCollection& records = record.getDataRecordCollection();
  const RyDataTable& table = record.getDataTable();
  const Watched<RyNode> watched(&record);
  const bool isOfNode = record.getDRObjectType() == DRObjectType::node;
  const std::unique_ptr<RyNode> values = record.makeLooseCopy();

  const bool written = chart.getInterface().copyOCXDataToDataContainer(
                           table.getInterfaceTableIndex(), *values, field,
                           typedValue(*table.getDataTableFieldByID(field), text)) &&
                       (!record.isEntered() || records.checkDataRecordID(*values, &record)) &&
                       (isOfNode || askAboutOtherRecord(view, record, *values)) &&
                       records.updateObjectAtLast(chart.getProject(), chart, record, values.get());
  if (!written) return takeReasonOfRefusal(view);
  if (!isOfNode && watched.get()) tellOfOtherRecord(view, record);
  return std::nullopt;
}

}  // namespace app
