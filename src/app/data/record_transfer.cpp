/*
 * Texts from data files and values of the application become entries that the engine keeps, and
 * are turned back again. convertText and convert check a value against its field and give a
 * Stored, which store writes as text, double or seconds; load, plainTextOf and textOf go the other
 * way. Two things held by a RecordTransfer decide what a text means: the client's first year, from
 * which seconds are counted, and the decimal marks, which setDecimalMarks gives and without which
 * amounts are read with no known mark. textOf imitates another text of the column only where holds
 * finds that the result still means the record's value.
 */
#include "app/data/record_transfer.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "app/base/dates/date_time.h"
#include "app/data/data_table.h"
#include "app/data/field_dates.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record.h"
#include "app/settings/client.h"
#include "foundation/core/kind_cast.h"
#include "foundation/time/duration_text.h"
#include "wrapper/project.h"

namespace app {
namespace {

using std::chrono::local_seconds;

// UINT32_MAX / 86400 is 49710, so days 0 to 49709 fit entirely into 32 bits of seconds. The last
// second of day 49709 is 4294943999, still below 4294967295.
constexpr uint32_t kLastEngineDay = UINT32_MAX / 86400 - 1;  // the last whole one

// Without blanks, and without a percent sign behind it.
TextView bareNumber(TextView text) {
  text = trim(text);
  return text.ends_with(u'%') ? trimRight(text.substr(0, text.size() - 1)) : text;
}

TextView withoutSign(TextView text) {
  return text.substr(text.starts_with(u'-') || text.starts_with(u'+') ? 1 : 0);
}

// Takes "-12 %" but not "5.0". A sign alone leaves no digits, and needs the check for empty, as
// all_of is true for an empty text.
bool isWholeNumber(TextView text) {
  const TextView digits = withoutSign(bareNumber(text));
  return !digits.empty() && std::ranges::all_of(digits, isDigit);
}

// Of the whole text. A comma serves as the point.
template <class Number>
std::optional<Number> numberOf(TextView text) {
  // from_chars reads a minus but no plus, so a leading plus has to go first.
  std::string digits = toUtf8(text.substr(text.starts_with(u'+') ? 1 : 0));
  std::ranges::replace(digits, ',', '.');
  Number number{};
  const char* const end = digits.data() + digits.size();
  const auto [stop, error] = std::from_chars(digits.data(), end, number);
  // Anything left over refuses the text: "1,234.5" has become "1.234.5", and reading stops at the
  // second point. A value out of range is an error as well, and isfinite keeps out the "inf" and
  // "nan" that from_chars accepts for doubles.
  if (error != std::errc() || stop != end || !std::isfinite(number)) return std::nullopt;
  return number;
}

// Data tools write "5.0" for 5.
TextView wholeNumberIn(TextView text) { return foundation::withoutZeroDecimals(bareNumber(text)); }

// For whole types the value must also fit an int: "3000000000" consists of digits and is still
// refused. "5.0" passes, "5.5" does not.
bool isNumberOf(DataFieldType type, TextView text) {
  return isWholeType(type)
             ? isWholeNumber(wholeNumberIn(text)) && numberOf<int>(wholeNumberIn(text))
             : numberOf<double>(bareNumber(text)).has_value();
}

// The shortest text that reads back as this number.
Text shortestText(double number) {
  char digits[400];  // for the smallest, which has over 300 zeros behind its point
  // Fixed notation has no exponent: 1e-7 comes out as "0.0000001".
  return {digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr};
}

constexpr TextView kPointAndComma = u".,";
bool hasPoint(TextView text) { return text.find_first_of(kPointAndComma) != text.npos; }

// With the percent sign of another number, and with its decimals where they are filled up with
// zeros.
Text numberLike(TextView other, Text number) {
  // Has to be found out before bareNumber takes the percent sign off the other text.
  const bool lacksPercent = trim(other).ends_with(u'%') && !number.ends_with(u'%');
  other = bareNumber(other);
  const std::size_t otherPoint = other.find_last_of(u".,");
  if (otherPoint != other.npos && other.ends_with(u'0') && !number.ends_with(u'%')) {
    if (!hasPoint(number)) number += other[otherPoint];
    // Counts the decimals of the other text from its point. For "12.50%" and "7", the number is
    // "7." by now, the end is 1 + 5 - 2 = 4, and "7.00" results, then "7.00%". The maximum keeps
    // longer decimals from being cut off.
    const std::size_t end = number.find_first_of(u".,") + other.size() - otherPoint;
    number.resize(std::max(number.size(), end), u'0');
  }
  return lacksPercent ? number + u'%' : number;
}

// Behind its decimals.
Text withFurtherZero(Text number) {
  // The zero goes behind the last digit and not to the end, as a percent sign may follow: "7.125%"
  // becomes "7.1250%". A number without a point stays as it is, since a zero would change its
  // value.
  if (hasPoint(number)) number.insert(number.find_last_of(u"0123456789") + 1, 1, u'0');
  return number;
}

// "007" becomes "7" and "000" becomes "0", but "0.5" keeps its zero because no digit follows it.
// Behind a sign nothing is removed.
Text withoutLeadingZeros(TextView text) {
  text = trimLeft(text);
  while (text.size() > 1 && text[0] == u'0' && isDigit(text[1])) text.remove_prefix(1);
  return Text(text);
}

// Only for a value that holds one of the two texts; std::get throws for a double or a time. The
// view may point into the value itself, which has to outlive it.
TextView textIn(const RecordTransfer::Stored& value) {
  const TextView* const view = std::get_if<TextView>(&value);
  return view ? *view : std::get<Text>(value);
}

// Its text stays with the value.
wrapper::EntryToWrite entryOf(int field, const RecordTransfer::Stored& value) {
  if (const auto* const time = std::get_if<RecordTransfer::ClockTime>(&value)) {
    // Seconds above 2147483647 become negative here but keep their 32 bits, which dateIn takes as
    // unsigned again.
    return {field, EntryCode::localSeconds, static_cast<int32_t>(time->localSeconds)};
  }
  if (const double* const number = std::get_if<double>(&value)) {
    return {.field = field, .code = EntryCode::number, .real = *number};
  }
  return {.field = field, .text = textIn(value)};
}

// The last digits of a number without any marks are its decimals.
Text withImpliedPoint(Text number, int decimals) {
  // The sign isn't counted, so the clamp keeps the point behind it: "-12345" with 2 decimals
  // becomes "-123.45".
  const auto digits = static_cast<int>(withoutSign(number).size());
  number.insert(number.size() - std::clamp(decimals, 0, digits), 1, u'.');
  return number;
}

// Also where one has further zeros or a percent sign.
bool areSameNumber(TextView a, TextView b) {
  // Beyond 15 digits, different decimal numbers may become the same double, so longer texts are
  // equal only when they match character by character. The sizes include sign and point, which
  // errs on the strict side.
  constexpr std::size_t kDigitsOfDouble = 15;
  if (a == b) return true;
  a = bareNumber(a);
  b = bareNumber(b);
  const std::optional<double> number = numberOf<double>(a);
  return number && std::max(a.size(), b.size()) <= kDigitsOfDouble && number == numberOf<double>(b);
}

}  // namespace

// The client has to be a RyClient, as its origin year is the zero point of all seconds that this
// object reads or writes. An origin of 1901 says nothing about years of two digits, which then
// follow the usual first year of DateReader.
RecordTransfer::RecordTransfer(const GfClient& client) {
  constexpr int kUsualOrigin = 1901;
  const int year = foundation::kindCast<const RyClient>(&client)->getOriginYear();
  origin_ = std::chrono::local_days(std::chrono::year(year) / 1 / 1);
  firstYear_ = year == kUsualOrigin ? DateReader::kUsualFirstYear : year;
}

// Pairs fields and texts by position and stops at the end of the shorter, so fields beyond a short
// line are not written. The answer points into the table's fields, and is null when every text
// could be read.
const GqDefinitionField* RecordTransfer::copyInterfaceRecordToDataContainer(
    const GqTableInfo& table, const CsvRow& values, GfDataContainer& record) const {
  const GqDefinitionField* unreadable = nullptr;
  auto text = values.begin();
  for (auto field = table.fields().begin(); field != table.fields().end() && text != values.end();
       ++field, ++text) {
    // The loop still steps over the text of an undefined field, or all later texts would land one
    // field off.
    if (!field->defined) continue;
    const std::optional<Stored> value = convertText(*field, *text, markFor(*field, *text));
    if (value) {
      store(record, field->id, *value);
    } else {
      // holds compares with the raw text in the same way when a text can't be converted, so such
      // an entry counts as unchanged later.
      record.writeEntry(field->id, *text);
      if (!unreadable) unreadable = &*field;
    }
  }
  return unreadable;
}

// Readers are made once for each format, and the last one is kept at hand for runs of the same
// field. Although const, this changes readers_ and lastReader_, so one RecordTransfer must not be
// used by two threads at once.
const DateReader& RecordTransfer::readerOf(const GqDefinitionField& field) const {
  const Text& format = field.dateFormat;
  if (!lastReader_ || lastReader_->first != format) {
    auto known = readers_.find(format);
    if (known == readers_.end())
      known = readers_.emplace(format, readerOfFieldDates(format, firstYear_)).first;
    // The pointer stays valid when further formats are added, since a std::map doesn't move its
    // elements.
    lastReader_ = &*known;
  }
  return lastReader_->second;
}

// Most texts mean the same with any.
char16_t RecordTransfer::markFor(const GqDefinitionField& field, TextView text) const {
  // Zero stands for an unknown mark. It is also the answer as long as no marks are set.
  return marks_ && isNumberType(field.type) && mayHaveGroups(text) ? marks_->of(table_, field)
                                                                   : u'\0';
}

// Nothing means that the text doesn't fit the field. Texts of other types come back untrimmed, as
// a view of the argument, so the result must be stored while that still lives.
std::optional<RecordTransfer::Stored> RecordTransfer::convertText(const GqDefinitionField& field,
                                                                  TextView text,
                                                                  char16_t decimalMark) const {
  const bool isNumber = isNumberType(field.type);
  if (!isNumber && field.type != DataFieldType::dateTime) return text;
  TextView bare = trim(text);
  // An empty text fits each date or number field, and is stored as empty rather than refused.
  if (bare.empty()) return TextView();
  if (!isNumber) {
    const auto date = readerOf(field).read(bare);
    return date ? convertDate(*date) : std::nullopt;
  }
  std::optional<Text> number = withoutGroups(bare, decimalMark);
  if (!number) return std::nullopt;
  if (field.type == DataFieldType::floatingPoint) return numberOf<double>(bareNumber(*number));
  if (!isNumberOf(field.type, *number)) return std::nullopt;
  // Digits without any marks have their decimals implied: "12345" with 2 decimals is "123.45". If
  // bare had group marks that withoutGroups took out, it was written in full, and the point goes
  // behind: "12,345" read as thousands becomes "12345.".
  if (field.type == DataFieldType::decimal && isWholeNumber(*number))
    number = withImpliedPoint(*number, isWholeNumber(bare) ? field.decimals : 0);
  if (isWholeType(field.type) && hasPoint(*number)) number = Text(wholeNumberIn(*number));
  return withoutLeadingZeros(*number);
}

std::optional<RecordTransfer::Stored> RecordTransfer::convertDate(local_seconds date) const {
  // The origin itself would be 0 seconds, which dateIn takes for no date, so the first date that
  // fits is one second later. The upper bound keeps the cast to 32 bits from overflowing.
  if (date <= origin_ || date >= origin_ + std::chrono::days(kLastEngineDay + 1)) {
    return std::nullopt;
  }
  return ClockTime{static_cast<uint32_t>((date - origin_).count())};
}

// An empty value becomes an empty text, which clears the field when it is stored. Texts are read
// without a mark, because they come from the application and not from the file whose marks are
// set.
std::optional<RecordTransfer::Stored> RecordTransfer::convert(const GqDefinitionField& field,
                                                              const FieldValue& value) const {
  if (std::holds_alternative<std::monostate>(value)) return TextView();
  if (const Text* const text = std::get_if<Text>(&value)) return convertText(field, *text, u'\0');

  if (const local_seconds* const date = std::get_if<local_seconds>(&value)) {
    if (field.type == DataFieldType::dateTime) return convertDate(*date);
    // A date has no meaning as a number, but a text field takes it as it is displayed.
    return isNumberType(field.type) ? std::nullopt : std::optional<Stored>(toDisplayText(value));
  }

  const int* const whole = std::get_if<int>(&value);
  const double number = whole ? *whole : std::get<double>(value);
  if (field.type == DataFieldType::dateTime || !std::isfinite(number)) return std::nullopt;
  if (field.type == DataFieldType::floatingPoint) return number;
  // A number in a decimal field skips withImpliedPoint, as its value is already known: 5 is stored
  // as "5" and means five. plainTextOf adds the decimals when it is written to a file.
  Text text = toDisplayText(value);
  // A double such as 2.5, or one beyond the range of int, is refused for a whole type. An int
  // needs no such check.
  if (!whole && isWholeType(field.type) && !isNumberOf(field.type, text)) return std::nullopt;
  return text;
}

void RecordTransfer::copyRecord(const GqTableInfo& table, const GfDataContainer& source,
                                GfDataContainer& record) const {
  // The seconds of the source count from the first year of its own client, which may differ from
  // this one's. So dates are read with that origin and converted to this one, not copied as
  // numbers.
  const RecordTransfer foreign(*source.getClient());
  for (const GqDefinitionField& field : table.fields()) {
    switch (EntryKind{source.readNumberEntry(field.id, EntryCode::kind).value_or(0)}) {
      case EntryKind::time: {
        const std::optional<local_seconds> date = foreign.dateIn(source, field.id);
        const std::optional<Stored> own = date ? convertDate(*date) : std::nullopt;
        // A date outside the range of this client is left out, and the field isn't written.
        if (own) store(record, field.id, *own);
        break;
      }
      case EntryKind::integer:
        record.writeEntry(field.id, source.readNumberEntry(field.id).value_or(0));
        break;
      case EntryKind::number:
        store(record, field.id, source.readDoubleEntry(field.id).value_or(0));
        break;
      default:
        // Texts are taken over as stored, without convertText, which could read implied decimals
        // into them a second time.
        if (const std::optional<Text> text = source.readEntry(field.id); text && !text->empty())
          store(record, field.id, *text);
    }
  }
}

void RecordTransfer::store(GfDataContainer& record, int field, const Stored& value) {
  const wrapper::EntryToWrite entry = entryOf(field, value);
  record.writeEntries({&entry, 1});
}

// values[i] belongs to the field at index i of the table, so there must not be more values than
// fields. The entries refer to texts inside the values, which have to live until writeEntries is
// done.
void RecordTransfer::store(GfDataContainer& record, const GqTableInfo& table,
                           std::span<const Stored> values) {
  std::vector<wrapper::EntryToWrite> entries;
  entries.reserve(values.size());
  // With the last one, a new record gets room for all.
  for (std::size_t i = values.size(); i-- > 0;) {
    entries.push_back(entryOf(table.fields()[i].id, values[i]));
  }
  record.writeEntries(entries);
}

std::optional<local_seconds> RecordTransfer::dateIn(const GfDataContainer& record,
                                                    int field) const {
  // A missing entry and 0 seconds both mean that there is no date.
  const uint32_t seconds = record.readSecondsEntry(field, EntryCode::localSeconds).value_or(0);
  return seconds == 0 ? std::nullopt : std::optional(origin_ + std::chrono::seconds(seconds));
}

// The counterpart of convert. A text that can't be read as its field's number comes back as a text
// instead of getting lost, and an empty one as an empty FieldValue.
FieldValue RecordTransfer::load(const GqDefinitionField& field,
                                const GfDataContainer& record) const {
  const EntryKind kind{record.readNumberEntry(field.id, EntryCode::kind).value_or(0)};
  if (kind == EntryKind::time && field.type == DataFieldType::dateTime) {
    const std::optional<local_seconds> date = dateIn(record, field.id);
    return date ? FieldValue(*date) : FieldValue();
  }
  // Doubles take the way over their text too, so that the type of the field decides below whether
  // an int or a double is answered.
  Text text = kind == EntryKind::number
                  ? toDisplayText(record.readDoubleEntry(field.id).value_or(0))
                  : record.readEntry(field.id).value_or(Text());
  if (text.empty()) return {};
  if (isWholeType(field.type)) {
    if (const std::optional<int> number = numberOf<int>(bareNumber(text))) return *number;
  } else if (isNumberType(field.type)) {
    if (const std::optional<double> number = numberOf<double>(bareNumber(text))) return *number;
  }
  return text;
}

// The text has to mean the record's value under the marks of both files. "1.200" is 1.2 with a
// decimal point but 1200 with a decimal comma, so where the files differ in this it doesn't count
// as held.
bool RecordTransfer::holds(const GfDataContainer& record, const GqDefinitionField& field,
                           TextView text) const {
  if (!marks_ || !isNumberType(field.type) || !mayHaveGroups(text))
    return holds(record, field, text, u'\0');
  // setDecimalMarks sets both pointers together, so the check of marks_ covers written_ too. A
  // text that can't be read with the first mark is kept as it came, and its second reading doesn't
  // matter.
  const char16_t read = marks_->of(table_, field), written = written_->of(table_, field);
  return holds(record, field, text, read) && (read == written || !convertText(field, text, read) ||
                                              holds(record, field, text, written));
}

// Converts the text as if it were to be stored, and compares the result with the entry in the same
// form: seconds with seconds, doubles exactly, and the rest as texts.
bool RecordTransfer::holds(const GfDataContainer& record, const GqDefinitionField& field,
                           TextView text, char16_t decimalMark) const {
  const EntryKind kind{record.readNumberEntry(field.id, EntryCode::kind).value_or(0)};
  const std::optional<Stored> value = convertText(field, text, decimalMark);
  if (const ClockTime* const time = value ? std::get_if<ClockTime>(&*value) : nullptr) {
    return kind == EntryKind::time &&
           record.readSecondsEntry(field.id, EntryCode::localSeconds) == time->localSeconds;
  }
  if (const double* const number = value ? std::get_if<double>(&*value) : nullptr)
    return kind == EntryKind::number && record.readDoubleEntry(field.id) == *number;
  // The text is no date here, so it can't stand for a stored time, whatever readEntry would give
  // for that.
  if (kind == EntryKind::time) return false;
  const Text held = record.readEntry(field.id).value_or(Text());
  const TextView wanted = value ? textIn(*value) : text;
  return held == wanted || (isNumberType(field.type) && areSameNumber(held, wanted));
}

// Builds two candidates: a plain one, and one that looks like the given text. The second is
// preferred, but is dropped when it no longer reads as the record's value.
Text RecordTransfer::textOf(const GqDefinitionField& field, const GfDataContainer& record,
                            TextView like) const {
  Text plain = plainTextOf(field, record);
  if (plain.empty()) return plain;
  Text alike;
  if (isNumberType(field.type)) {
    alike = amountLike(field, like, plain);
    // "1.250" may be taken for 1250, while a fourth decimal rules out a group of three: "1.2500".
    if (!readsBack(record, field, alike)) alike = withFurtherZero(alike);
    if (!holds(record, field, plain)) plain = withFurtherZero(plain);
  } else if (field.type == DataFieldType::dateTime && !like.empty()) {
    const std::optional<local_seconds> date = dateIn(record, field.id);
    if (date) alike = writeDateLike(like, *date, readerOf(field));
  }
  return !alike.empty() && holds(record, field, alike) ? alike : plain;
}

// With three decimals, it may read as thousands when others have gone.
bool RecordTransfer::readsBack(const GfDataContainer& record, const GqDefinitionField& field,
                               TextView number) const {
  // The second reading is with the usual mark of the target file, and takes place only when marks
  // are set.
  return holds(record, field, number) &&
         (!written_ || holds(record, field, number, written_->usual()));
}

// Expects a number with a point or without any mark, as plainTextOf gives it. The decimals and
// percent sign are matched first, because that may add the point which is then replaced by the
// right mark.
Text RecordTransfer::amountLike(const GqDefinitionField& field, TextView like, Text number) const {
  const Text other = withoutGroups(like, markFor(field, like)).value_or(Text());
  number = numberLike(other, std::move(number));
  const std::size_t point = number.find_first_of(kPointAndComma);
  if (point == number.npos) return number;
  // The mark for new amounts comes first, then the one that the other text shows. With neither,
  // the point stays.
  char16_t mark = marks_ ? marks_->ofNewAmounts(table_, field) : u'\0';
  if (mark == 0 && hasPoint(other)) mark = other[other.find_first_of(kPointAndComma)];
  if (mark != 0) number[point] = mark;
  return number;
}

// A decimal field with 2 decimals that holds "12" gives "12.00", since convertText would make
// ".12" of the bare digits.
Text RecordTransfer::plainTextOf(const GqDefinitionField& field,
                                 const GfDataContainer& record) const {
  const EntryKind kind{record.readNumberEntry(field.id, EntryCode::kind).value_or(0)};
  Text text;
  if (kind == EntryKind::time) {
    const std::optional<local_seconds> date = dateIn(record, field.id);
    if (date) text = writeFieldDate(*date, field.dateFormat, readerOf(field));
  } else if (kind != EntryKind::number) {
    text = record.readEntry(field.id).value_or(Text());
  } else {
    text = shortestText(record.readDoubleEntry(field.id).value_or(0));
  }
  // Without decimals its last digits would come back as these.
  if (field.type == DataFieldType::decimal && field.decimals > 0 && isWholeNumber(text))
    text += u'.' + Text(field.decimals, u'0');
  // One kind of mark is left for amountLike to replace.
  if (isNumberType(field.type)) std::ranges::replace(text, u',', u'.');
  return text;
}

// No record or client is at hand, so years of two digits follow the usual first year, and the
// range that convertDate demands isn't checked. For a text field, plain stays empty and the answer
// is false.
bool isValueOf(const GqDefinitionField& field, TextView text) {
  text = trim(text);
  if (field.type == DataFieldType::dateTime)
    return readerOfFieldDates(field.dateFormat, DateReader::kUsualFirstYear).read(text).has_value();
  const std::optional<Text> plain = isNumberType(field.type) ? withoutGroups(text) : std::nullopt;
  return plain && isNumberOf(field.type, *plain);
}

// A text without a readable amount counts as 0, and so does one whose meaning readAmount leaves
// open. Nothing is answered only when an entry of another kind gives no double.
std::optional<double> readNumber(const GfEntries& object, int field) {
  const EntryKind kind{object.readNumberEntry(field, EntryCode::kind).value_or(0)};
  if (kind != EntryKind::text) return object.readDoubleEntry(field);
  return readAmount(object, field, object.readEntry(field).value_or(Text())).value_or(0);
}

std::optional<double> readAmount(const GfEntries& object, int field, TextView text) {
  if (!mayHaveGroups(text)) return leadingAmount(text);
  // The object is either a record or a GfDCUser with containers of several tables. For the latter,
  // the field number also tells the table, by tableOfEntry.
  const auto* const user = dynamic_cast<const GfDCUser*>(&object);
  const auto* const record =
      dynamic_cast<const RyNode*>(user ? user->getDataContainer(tableOfEntry(field)) : &object);
  // Without a record there is no column to ask for its mark, and the text is read on its own.
  if (!record) return leadingAmount(text);
  const RyInterface& interface = record->getDataTable().getInterface();
  const int index = record->getDataTable().getInterfaceTableIndex();
  const GqTableInfo* const table = interface.getTableInfo(index);
  const GqDefinitionField* const definition =
      table ? table->getFieldByID(fieldOfEntry(field)) : nullptr;
  // What its field could read has no groups any more.
  if (!definition || (isNumberType(definition->type) && isNumberOf(definition->type, text)))
    return leadingAmount(text);
  const char16_t mark = interface.getModule().decimalMarks().of(table->number, *definition);
  // No fraction belongs there, but "1.200" may still be one.
  if (mark == 0 && isWholeType(definition->type)) return std::nullopt;
  // The mark may still be zero here for types that allow a fraction.
  return leadingAmount(text, mark);
}

// Gives an empty text for an empty value. Numbers get a decimal point and no exponent, which
// convert relies on when it stores this text.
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
