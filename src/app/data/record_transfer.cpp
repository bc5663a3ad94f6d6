#include "app/data/record_transfer.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "app/base/dates/date_time.h"
#include "wrapper/project.h"

namespace app {
namespace {

using std::chrono::local_seconds;

constexpr uint32_t kSecondsPerDay = 86400;
constexpr uint32_t kLastEngineDay = UINT32_MAX / kSecondsPerDay - 1;  // the last whole one
constexpr int kSavedDecimals = 6;

bool isWholeType(DataFieldType type) {
  return type == DataFieldType::integer || type == DataFieldType::smallInteger;
}

bool isDecimalType(DataFieldType type) {
  return type == DataFieldType::fixedPoint || type == DataFieldType::decimal;
}

// Without blanks, and without a percent sign behind it.
TextView bareNumber(TextView text) {
  text = trim(text);
  return text.ends_with(u'%') ? trimRight(text.substr(0, text.size() - 1)) : text;
}

TextView withoutSign(TextView text) {
  return text.substr(text.starts_with(u'-') || text.starts_with(u'+') ? 1 : 0);
}

bool isWholeNumber(TextView text) {
  const TextView digits = withoutSign(bareNumber(text));
  return !digits.empty() && std::ranges::all_of(digits, isDigit);
}

// Of the whole text. A comma serves as the point.
template <class Number>
std::optional<Number> numberOf(TextView text) {
  std::string digits = toUtf8(text.substr(text.starts_with(u'+') ? 1 : 0));
  std::ranges::replace(digits, ',', '.');
  Number number{};
  const char* const end = digits.data() + digits.size();
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  if (error != std::errc() || stop != end || !std::isfinite(number)) return std::nullopt;
  return number;
}

// The shortest text that reads back as this number.
Text shortestText(double number) {
  char digits[400];  // for the smallest, which has over 300 zeros behind its point
  return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}

Text savedText(double number) {
  const Text fixed = toText(number, kSavedDecimals);
  return numberOf<double>(fixed) == number ? fixed : shortestText(number);
}

Text withoutLeadingZeros(TextView text) {
  text = trimLeft(text);
  while (text.size() > 1 && text[0] == u'0' && isDigit(text[1])) text.remove_prefix(1);
  return Text(text);
}

bool hasPoint(TextView text) { return text.find_first_of(u".,") != text.npos; }

// Without a point, the last digits are the decimals.
Text withImpliedPoint(TextView text, int decimals) {
  Text number(trim(text));
  if (!hasPoint(number) && isWholeNumber(number)) {
    const auto digits = static_cast<int>(withoutSign(number).size());
    number.insert(number.size() - std::clamp(decimals, 0, digits), 1, u'.');
  }
  return withoutLeadingZeros(number);
}

// Takes the next run of digits off the front.
std::optional<int> takeNumber(TextView& text) {
  const auto start = std::ranges::find_if(text, isDigit);
  if (start == text.end()) return std::nullopt;
  const auto end = std::find_if_not(start, text.end(), isDigit);
  const int number = toInt({start, end});
  text = {end, text.end()};
  return number;
}

// Whether a date that was written back says what was read, as far as both go. A year may have got
// its century.
bool haveSameNumbers(TextView read, TextView written) {
  while (const std::optional<int> before = takeNumber(read)) {
    const std::optional<int> after = takeNumber(written);
    if (after && *after != *before && *after % 100 != *before) return false;
  }
  return true;
}

// "10/3/27" is no "YYYY-MM-DD": neither its year nor its separators are.
bool hasYearElsewhere(TextView text, TextView format) {
  if (!format.starts_with(u"YYYY") || format.size() == 4) return false;
  const auto end = std::ranges::find_if_not(text, isDigit);
  return end - text.begin() < 3 && end != text.end() && *end != format[4];
}

local_seconds originOf(const GfClient& client) {
  return std::chrono::local_days(std::chrono::year(client.get(ClientAttr::originYear)) / 1 / 1);
}

}  // namespace

RecordTransfer::RecordTransfer(GfProject& project)
    : project_(project), client_(*project.getClient()) {}

RecordTransfer::~RecordTransfer() {
  if (clientsFormat_ && format_ != *clientsFormat_) {
    client_.set(ClientAttr::dateFormat, *clientsFormat_);
  }
}

// A format that the engine can't read dates by counts as the standard one.
void RecordTransfer::useDateFormatOf(const GqDefinitionField& field) {
  if (!clientsFormat_) {
    quiet_.emplace(client_);
    clientsFormat_ = format_ = client_.get(ClientAttr::dateFormat);
  }
  const TextView format = field.dateFormat.empty() ? kDefaultDateFormat : field.dateFormat;
  if (format == format_) return;
  format_ = format;
  if (client_.set(ClientAttr::dateFormat, format) != Result::ok) {
    client_.set(ClientAttr::dateFormat, kDefaultDateFormat);
  }
}

local_seconds RecordTransfer::origin() const { return originOf(client_); }

const GqDefinitionField* RecordTransfer::copyInterfaceRecordToDataContainer(
    const GqTableInfo& table, const CsvRow& values, GfDataContainer& record) {
  const GqDefinitionField* unreadable = nullptr;
  auto text = values.begin();
  for (auto field = table.fields().begin(); field != table.fields().end() && text != values.end();
       ++field, ++text) {
    if (!field->defined) continue;
    const std::optional<Stored> value = convertText(*field, *text);
    if (value) {
      store(record, field->id, *value);
    } else {
      record.writeEntry(field->id, *text);
      if (!unreadable) unreadable = &*field;
    }
  }
  return unreadable;
}

std::optional<RecordTransfer::Stored> RecordTransfer::convertText(const GqDefinitionField& field,
                                                                  TextView text) {
  switch (field.type) {
    case DataFieldType::integer:
      return withoutLeadingZeros(text);
    case DataFieldType::decimal:
      return withImpliedPoint(text, field.decimals);
    case DataFieldType::floatingPoint:
      if (trim(text).empty()) return Text();
      return numberOf<double>(bareNumber(text));
    case DataFieldType::dateTime:
      if (trim(text).empty()) return Text();
      return convertDateText(field, trim(text));
    default:
      return Text(text);
  }
}

// The engine moves a date outside of its time base to the first or last day of that, and lets 61
// minutes pass. So the date is written back and compared; but midnight has two spellings.
std::optional<RecordTransfer::Stored> RecordTransfer::convertDateText(
    const GqDefinitionField& field, TextView text) {
  useDateFormatOf(field);
  if (hasYearElsewhere(text, format_)) return std::nullopt;
  if (!scratch_) scratch_ = std::make_unique<GfSetDataContainer>(project_);
  if (!scratch_->writeEntry(0, text, EntryCode::dateText)) return std::nullopt;
  const uint32_t seconds = scratch_->readSecondsEntry(0).value_or(0);
  if (seconds == 0) return std::nullopt;

  if (!haveSameNumbers(text, scratch_->readEntry(0).value_or(Text()))) {
    const uint32_t local = scratch_->readSecondsEntry(0, EntryCode::localSeconds).value_or(0);
    const uint32_t day = local / kSecondsPerDay;
    if (local % kSecondsPerDay != 0 || day <= 1 || day >= kLastEngineDay) return std::nullopt;
  }
  return Time{seconds, EntryCode::seconds};
}

std::optional<RecordTransfer::Stored> RecordTransfer::convertDate(local_seconds date) const {
  const local_seconds first = origin();
  if (date <= first || date >= first + std::chrono::days(kLastEngineDay + 1)) return std::nullopt;
  return Time{static_cast<uint32_t>((date - first).count()), EntryCode::localSeconds};
}

std::optional<RecordTransfer::Stored> RecordTransfer::convert(const GqDefinitionField& field,
                                                              const FieldValue& value) {
  const bool isNumeric = isWholeType(field.type) || isDecimalType(field.type) ||
                         field.type == DataFieldType::floatingPoint;
  if (std::holds_alternative<std::monostate>(value)) return Text();

  if (const Text* const text = std::get_if<Text>(&value)) {
    if (!isNumeric) return convertText(field, *text);
    const TextView number = trim(*text);
    const bool fits = number.empty() ||
                      (isWholeType(field.type) ? isWholeNumber(number)
                                               : numberOf<double>(bareNumber(number)).has_value());
    return fits ? convertText(field, number) : std::nullopt;
  }

  if (const local_seconds* const date = std::get_if<local_seconds>(&value)) {
    if (field.type == DataFieldType::dateTime) return convertDate(*date);
    return isNumeric ? std::nullopt : std::optional<Stored>(toDisplayText(value));
  }

  const int* const whole = std::get_if<int>(&value);
  const double number = whole ? *whole : std::get<double>(value);
  if (field.type == DataFieldType::dateTime || !std::isfinite(number)) return std::nullopt;
  if (field.type == DataFieldType::floatingPoint) return number;
  if (isWholeType(field.type) && number != std::trunc(number)) return std::nullopt;
  return toDisplayText(value);
}

void RecordTransfer::copyRecord(const GqTableInfo& table, const GfDataContainer& source,
                                GfDataContainer& record) {
  const local_seconds foreignOrigin = originOf(*source.getClient());
  for (const GqDefinitionField& field : table.fields()) {
    switch (EntryKind{source.readNumberEntry(field.id, EntryCode::kind).value_or(0)}) {
      case EntryKind::time: {
        const uint32_t seconds =
            source.readSecondsEntry(field.id, EntryCode::localSeconds).value_or(0);
        const std::optional<Stored> date =
            seconds == 0 ? std::nullopt
                         : convertDate(foreignOrigin + std::chrono::seconds(seconds));
        if (date) store(record, field.id, *date);
        break;
      }
      case EntryKind::integer:
        record.writeEntry(field.id, source.readNumberEntry(field.id).value_or(0));
        break;
      case EntryKind::number:
        store(record, field.id, source.readDoubleEntry(field.id).value_or(0));
        break;
      default:
        if (const std::optional<Text> text = source.readEntry(field.id); text && !text->empty())
          store(record, field.id, *text);
    }
  }
}

void RecordTransfer::store(GfDataContainer& record, int field, const Stored& value) {
  if (const Time* const time = std::get_if<Time>(&value)) {
    record.writeSecondsEntry(field, time->seconds, time->code);
  } else if (const double* const number = std::get_if<double>(&value)) {
    record.writeDoubleEntry(field, *number);
  } else {
    record.writeEntry(field, std::get<Text>(value));
  }
}

FieldValue RecordTransfer::load(const GqDefinitionField& field,
                                const GfDataContainer& record) const {
  const EntryKind kind{record.readNumberEntry(field.id, EntryCode::kind).value_or(0)};
  if (kind == EntryKind::time && field.type == DataFieldType::dateTime) {
    const uint32_t seconds = record.readSecondsEntry(field.id, EntryCode::localSeconds).value_or(0);
    return seconds == 0 ? FieldValue() : origin() + std::chrono::seconds(seconds);
  }
  Text text = kind == EntryKind::number
                  ? toDisplayText(record.readDoubleEntry(field.id).value_or(0))
                  : record.readEntry(field.id).value_or(Text());
  if (text.empty()) return {};
  if (isWholeType(field.type)) {
    if (const std::optional<int> number = numberOf<int>(trim(text))) return *number;
  } else if (isDecimalType(field.type) || field.type == DataFieldType::floatingPoint) {
    if (const std::optional<double> number = numberOf<double>(trim(text))) return *number;
  }
  return text;
}

void RecordTransfer::copyDataContainerToInterfaceRecord(const GqTableInfo& table,
                                                        const GfDataContainer& record,
                                                        CsvRow& values) {
  values.clear();
  for (const GqDefinitionField& field : table.fields()) {
    values.push_back(field.defined ? textOf(field, record) : Text());
  }
}

Text RecordTransfer::textOf(const GqDefinitionField& field, const GfDataContainer& record) {
  const EntryKind kind{record.readNumberEntry(field.id, EntryCode::kind).value_or(0)};
  if (kind == EntryKind::time) useDateFormatOf(field);
  Text text;
  if (kind != EntryKind::number) {
    text = record.readEntry(field.id).value_or(Text());
  } else if (const double number = record.readDoubleEntry(field.id).value_or(0);
             field.type == DataFieldType::floatingPoint) {
    text = savedText(number);
  } else {
    text = toDisplayText(number);
  }
  // Without a point its last digits would come back as decimals.
  if (field.type == DataFieldType::decimal && isWholeNumber(text)) text += u'.';
  return text;
}

std::optional<double> readNumber(const GfEntries& object, int field) {
  const std::optional<Text> text = object.readEntry(field);
  if (text && text->find(u',') != text->npos) return toDouble(replaceAll(*text, u",", u"."));
  return object.readDoubleEntry(field);
}

Text toDisplayText(const FieldValue& value) {
  if (const int* const number = std::get_if<int>(&value)) return toText(*number);
  if (const double* const number = std::get_if<double>(&value)) {
    return shortestText(*number);
  }
  Text text;
  if (const local_seconds* const date = std::get_if<local_seconds>(&value)) {
    KlBADateTime time;
    time.setLocalTime(*date);
    time.formatDateString(text, kDefaultDateFormat);
  } else if (std::holds_alternative<Text>(value)) {
    text = std::get<Text>(value);
  }
  return text;
}

}  // namespace app
