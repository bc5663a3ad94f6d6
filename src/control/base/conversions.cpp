/*
 * Values, dates and field indexes are translated here in both directions between the public
 * classes and the engine. On the way in they are checked, and what the engine could not keep is
 * refused by an exception. On the way out there are no refusals: a date that cannot be expressed
 * becomes kNoDate, and a negative reference without a public index becomes kNoField. Seconds and
 * field indexes need the control, since they depend on its client settings and its data tables;
 * the other conversions stand alone.
 */
#include "control/base/conversions.h"

#include <algorithm>

#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/filters/literals.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "gantt/enums/data.h"

namespace gantt::detail {
namespace {

struct PseudoIndex {
  YcFilterSubConditionBarDataField index;
  AdditionalField field;
};
using BarField = YcFilterSubConditionBarDataField;
// Read in both directions, by toFieldReference and toFieldIndex, so each index and each field may
// stand here only once.
constexpr PseudoIndex kPseudoIndexes[] = {
    {BarField::ycBarGroupLevel, AdditionalField::groupingLevel},
    {BarField::ycGroupCollapsed, AdditionalField::groupCollapsed},
    {BarField::ycNodesInSeparateRows, AdditionalField::nodesInSeparateRows},
    {BarField::ycNodesOverlaid, AdditionalField::nodesOverlaid},
    {BarField::ycRowNumberInGroup, AdditionalField::rowNumberInGroup},
    {BarField::ycGroupNodeOrSummaryNode, AdditionalField::groupOrSummaryNode},
    {BarField::ycLinkDirection, AdditionalField::linkDirection},
};

// Bytes from 1 to 127 are the same in UTF-8 and ASCII, so a text of nothing else needs no further
// check.
Text toStoredText(const std::string& value) {
  Text text = fromUtf8(value);
  const auto isPlain = [](char byte) { return static_cast<signed char>(byte) > 0; };
  if (std::ranges::all_of(value, isPlain)) return text;
  // U+FFFD stands for bytes that could not be decoded, but the caller may also have written that
  // very character. Converting back tells them apart: the bytes EF BF BD come back as they were,
  // while a lone FF does not.
  const bool mayBeDamaged = text.find(u'\uFFFD') != text.npos;
  if (text.find(u'\0') != text.npos || (mayBeDamaged && toUtf8(text) != value)) {
    // The message has to show the text, so its zero characters are made visible first.
    std::ranges::replace(text, u'\0', u'\uFFFD');
    refuseWith<YcOutOfRangeException>(formatText(
        u"\"%1\" cannot be stored: a text is UTF-8, and has no zero character.", {text}));
  }
  return text;
}

Text textOf(DateTime date) {
  KlBADateTime time;
  time.setLocalTime(date);
  Text text;
  time.formatDateString(text, u"YYYY-MM-DD hh:mm:ss");
  return text;
}

}  // namespace

app::FieldValue toAppValue(const gantt::FieldValue& value) {
  return std::visit(
      []<class T>(const T& held) -> app::FieldValue {
        // Only two types change: texts are checked and converted, and kNoDate becomes an empty
        // value instead of a date.
        if constexpr (std::is_same_v<T, std::string>)
          return toStoredText(held);
        else if constexpr (std::is_same_v<T, DateTime>)
          return held == kNoDate ? app::FieldValue() : held;
        else
          return held;
      },
      value);
}

gantt::FieldValue toPublicValue(const app::FieldValue& value) {
  return std::visit(
      []<class T>(const T& held) -> gantt::FieldValue {
        if constexpr (std::is_same_v<T, Text>)
          return toUtf8(held);
        else
          return held;
      },
      value);
}

app::FieldValues toAppValues(const gantt::FieldValues& values) {
  app::FieldValues converted(values.size());
  std::ranges::transform(values, converted.begin(), toAppValue);
  return converted;
}

gantt::FieldValues toPublicValues(const app::FieldValues& values) {
  gantt::FieldValues converted(values.size());
  std::ranges::transform(values, converted.begin(), toPublicValue);
  return converted;
}

uint32_t toSeconds(ActXBaseControl& control, DateTime date) {
  if (date == kNoDate) return 0;
  const std::optional<double> days = toOleDate(date);
  const uint32_t seconds = days ? control.holder().getGfClient().DATE2Seconds(*days) : 0;
  // Zero means no date to the engine, so a real date that comes out as zero is refused as well,
  // like one that has no OLE date at all.
  if (seconds == 0) refuseNaming<YcOutOfRangeException>(textOf(date));
  return seconds;
}

DateTime toDateTime(ActXBaseControl& control, uint32_t seconds) {
  if (seconds == 0) return kNoDate;
  return fromOleDate(control.holder().getGfClient().seconds2DATE(seconds)).value_or(kNoDate);
}

DateTime withinTimeBase(ActXBaseControl& control, DateTime date) {
  // The way there and back leaves what whole engine seconds can hold. kNoDate passes through as 0,
  // and a date outside throws in toSeconds.
  return toDateTime(control, toSeconds(control, date));
}

DateTime fromStoredDate(TextView text) {
  if (text.empty()) return kNoDate;
  // A text that cannot be read as a date counts as no date; nothing is thrown.
  return KlBADateTime(text, kDefaultDateFormat).getLocalTime().value_or(kNoDate);
}

Text toStoredDate(DateTime date) {
  return date == kNoDate ? Text() : convertDateToDateString(date);
}

int toFieldReference(ActXBaseControl& control, int index, std::optional<TableKind> table) {
  RyMultiProject& project = control.project();
  if (index == kNoField) return index;
  // These come before the check for negative indexes, which would refuse them. They return at
  // once, so the table asked for does not matter to them.
  for (const auto& [pseudo, field] : kPseudoIndexes) {
    if (index == static_cast<int>(pseudo))
      return project.getInterface().getAdditionalFieldIndex(field);
  }
  if (index < 0 || !project.getDataTableHandler().checkEncryptedYcDCEntry(index)) {
    refuse<YcIndexOutOfRangeException>({toText(index)});
  }
  if (table && tableOfEntry(index) != project.getParameterData().getDataTableYcDCIndex(*table)) {
    refuse<YcDataTableFieldFromWrongDataTableUsedException>();
  }
  return index;
}

int toFieldIndex(ActXBaseControl& control, int reference) {
  // The special fields are looked up first, so that none is answered as kNoField or as a plain
  // index. Other references from 0 up are public indexes already.
  for (const auto& [pseudo, field] : kPseudoIndexes) {
    if (reference == control.project().getInterface().getAdditionalFieldIndex(field)) {
      return static_cast<int>(pseudo);
    }
  }
  return reference < 0 ? kNoField : reference;
}

}  // namespace gantt::detail
