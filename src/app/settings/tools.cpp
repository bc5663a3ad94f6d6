/*
 * Converts dates between the engine's seconds, texts and OLE dates, and holds small helpers for
 * fonts, numbers, layouts and lists. The date functions with a `context` reach the engine through
 * a DateConverter, and for a text in another format they also switch the client's own date format
 * until they return. Reckoning by the clocks goes through convertFromDateSeconds(), is done in 64
 * bits, and comes back through convertToDateSeconds(). Both conversions pass 0 on unchanged.
 */
#include "app/settings/tools.h"

#include <algorithm>
#include <limits>
#include <span>

#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/base/elements/named_list.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/field_reference.h"
#include "app/settings/client.h"
#include "app/settings/date_converter.h"
#include "app/settings/symbolic_names.h"
#include "foundation/core/format_number.h"
#include "wrapper/appearance.h"
#include "wrapper/places.h"

namespace app::RyTool {
namespace {

constexpr int64_t kLastSecond = std::numeric_limits<uint32_t>::max();

// Gives the client another date format for a while, and then the default one.
class [[nodiscard]] ClientDateFormat {
 public:
  ClientDateFormat(const GfObject& context, TextView format)
      : client_(format == kDefaultDateFormat ? nullptr : context.getClient()) {
    if (client_) client_->set(ClientAttr::dateFormat, format);
  }
  // Runs after the holder's return value has been worked out, so the engine still reads or writes
  // the text in the other format.
  ~ClientDateFormat() {
    if (client_) client_->set(ClientAttr::dateFormat, kDefaultDateFormat);
  }
  ClientDateFormat(const ClientDateFormat&) = delete;
  ClientDateFormat& operator=(const ClientDateFormat&) = delete;

 private:
  GfClient* client_;
};

uint32_t convertSeconds(const GfObject& context, uint32_t seconds, Seconds from, Seconds to) {
  if (seconds == 0) return 0;
  DateConverter time(context);
  return time.setSeconds(seconds, from) ? time.getSeconds(to) : 0;
}

enum class Direction { none, sideBySide, stacked };

// Needs the index of an opening parenthesis, and counts nested pairs until that one closes: from
// index 0 of "(a(b))" it answers 5, not 4. An unclosed one gives npos.
std::size_t closingParenthesis(TextView layout, std::size_t open) {
  int depth = 0;
  for (std::size_t at = open; at < layout.size(); ++at) {
    if (layout[at] == u'(') ++depth;
    if (layout[at] == u')' && --depth == 0) return at;
  }
  return layout.npos;
}

// Appends the layout to `simple`, and answers in which direction its parts follow each other.
Direction simplifyInto(Text& simple, TextView layout) {
  Direction direction = Direction::none;
  for (std::size_t at = 0; at < layout.size(); ++at) {
    const std::size_t close = layout[at] == u'(' ? closingParenthesis(layout, at) : layout.npos;
    if (close == layout.npos) {
      if (layout[at] == u'/') direction = Direction::sideBySide;
      if (layout[at] == u'-') direction = Direction::stacked;
      simple += layout[at];
      continue;
    }
    Text group;
    const Direction inner = simplifyInto(group, layout.substr(at + 1, close - at - 1));
    // No separator has come before this group, so what follows decides: nothing more takes over
    // the direction within, a minus means stacked, and anything else side by side.
    if (direction == Direction::none) {
      direction = close + 1 == layout.size()  ? inner
                  : layout[close + 1] == u'-' ? Direction::stacked
                                              : Direction::sideBySide;
    }
    // Only a group that runs the other way needs its parentheses. In "(a-b)/c" the group is
    // stacked and the whole is side by side, so they stay; "a-(b-c)" is stacked throughout and
    // becomes "a-b-c".
    simple += inner != Direction::none && inner != direction ? u'(' + group + u')' : group;
    at = close;
  }
  return direction;
}

}  // namespace

uint32_t convertToDateSeconds(const GfObject& context, uint32_t withoutDST) {
  return convertSeconds(context, withoutDST, Seconds::withoutDST, Seconds::engine);
}

uint32_t convertFromDateSeconds(const GfObject& context, uint32_t seconds) {
  return convertSeconds(context, seconds, Seconds::engine, Seconds::withoutDST);
}

// A sum of 0 or less, or beyond kLastSecond, becomes 0: 100 seconds less 2 minutes would be -20.
// The product needs 64 bits, as many days overflow an int.
uint32_t addTimeUnits(uint32_t seconds, TimeUnit unit, int count) {
  const int64_t sum = seconds + int64_t{count} * secondsOf(unit);
  return sum > 0 && sum <= kLastSecond ? static_cast<uint32_t>(sum) : 0;
}

// Adds between the two conversions, so over a change of daylight saving the engine's seconds may
// move by more or less than 86400 a day.
uint32_t addClockUnits(const GfObject& context, uint32_t date, TimeUnit unit, int count) {
  return convertToDateSeconds(context,
                              addTimeUnits(convertFromDateSeconds(context, date), unit, count));
}

// Fewer than 2 parts give the start as it is, not cut down. From 7200 to 18000 in 4 parts, the
// first part ends at 9900, which whole hours cut to 7200.
uint32_t getIntermediateDate(uint32_t start, uint32_t end, int parts, TimeUnit unit) {
  if (parts < 2) return start;
  const int64_t date = start + (int64_t{end} - start) / parts;
  return static_cast<uint32_t>(date - date % secondsOf(unit));
}

bool extendByTimeUnits(const GfObject& context, uint32_t& start, uint32_t& end, TimeUnit unit,
                       int count) {
  const int64_t length = secondsOf(unit);
  // Both ends are moved by the clocks and then rounded, the start down and the end up. With one
  // hour, clock seconds 10000 and 20000 become 6400 and 23600, and then 3600 and 25200.
  const int64_t from = convertFromDateSeconds(context, start) - count * length;
  const int64_t to = convertFromDateSeconds(context, end) + count * length;
  const int64_t wholeTo = (to + length - 1) / length * length;
  // Tested before either reference is written, so that a refusal changes neither. The rounded end
  // counts, since rounding up can pass the last second.
  if (std::min(from, to) < 0 || std::max(from, wholeTo) > kLastSecond) return false;
  start = convertToDateSeconds(context, static_cast<uint32_t>(from / length * length));
  end = convertToDateSeconds(context, static_cast<uint32_t>(wholeTo));
  return true;
}

uint32_t dateStringToULong(const GfObject& context, TextView text, TextView format, Seconds kind) {
  if (text.empty()) return 0;
  DateConverter time(context);
  // Comes before the format is switched, so this case leaves the client's format alone.
  if (text == kToday) return time.set(TimeAttr::setToNow) == Result::ok ? time.getSeconds(kind) : 0;
  const ClientDateFormat layout(context, format);
  return time.set(TimeAttr::text, text) == Result::ok ? time.getSeconds(kind) : 0;
}

Text dateULongToString(const GfObject& context, uint32_t seconds, TextView format, Seconds kind) {
  DateConverter time(context);
  if (!time.setSeconds(seconds, kind)) return {};
  const ClientDateFormat layout(context, format);
  return time.get(TimeAttr::text);
}

Text dateULongToShownString(const GfObject& context, uint32_t seconds, TextView format,
                            Seconds kind) {
  DateConverter time(context);
  if (!time.setSeconds(seconds, kind)) return {};
  time.set(TimeAttr::shownDateFormat, format);
  return time.get(TimeAttr::shownText);
}

Text convertDateString(const GfObject& context, TextView text, TextView inputFormat,
                       TextView outputFormat, DateText output) {
  // The first call has given up its ClientDateFormat before the output format is set. A text that
  // is no date is passed on as 0.
  const uint32_t seconds = dateStringToULong(context, text, inputFormat);
  return output == DateText::shown ? dateULongToShownString(context, seconds, outputFormat)
                                   : dateULongToString(context, seconds, outputFormat);
}

Text rewriteDate(TextView text, TextView inputFormat, TextView outputFormat) {
  Text date;
  if (!text.empty()) KlBADateTime::convertDateString(date, outputFormat, text, inputFormat);
  return date;
}

std::optional<double> convertYcTimeStringToDATE(TextView text, TextView format) {
  if (text.empty()) return std::nullopt;
  const auto time = KlBADateTime(text, format).getLocalTime();
  return time ? toOleDate(*time) : std::nullopt;
}

Text convertDATEToYcTimeString(double date, TextView format) {
  Text text;
  if (const auto local = fromOleDate(date)) {
    KlBADateTime time;
    time.setLocalTime(*local);
    time.formatDateString(text, format);
  }
  return text;
}

FontAttributes inquireFontAttributesWithDefaults(TextView name, TextView size, TextView style) {
  return {.name = Text(name.empty() ? u"Arial" : name),
          .size = toInt(size) < 1 ? 10 : toInt(size),
          .style = std::max(RyDefineMapper::getValue(style, 1), 1)};
}

Text getNumberFormatString(TextView sample, int kind, int decimals) {
  return KlBATool::createNumberFormatString(sample, kind >= 1 && kind <= 8 ? kind : 0, decimals);
}

Text formatNumberForEditing(TextView number, int kind, int decimals) {
  // When the whole text is left after the number, it doesn't begin with one.
  if (KlBATool::getTextAfterNumber(number) == number) return {};
  const std::string format = toUtf8(getNumberFormatString(number, kind, decimals));
  const bool isWhole = DataFieldType{kind} == DataFieldType::integer;
  return fromUtf8(isWhole ? foundation::formatNumber(format, int64_t{toInt(number)})
                          : foundation::formatNumber(format, toDouble(number)));
}

DateLanguage getLanguage() {
  constexpr int kLanguageText = 14323;
  return RyDefineMapper::getValue(loadString(kLanguageText), DateLanguage::german);
}

Text quoteString(TextView text) {
  return u'"' + replaceAll(replaceAll(text, u"\\", u"\\\\"), u"\"", u"\\\"") + u'"';
}

Text simplifyLayoutText(TextView layout) {
  Text simple;
  // Blanks go first, because simplifyInto() looks at the character right behind a closing
  // parenthesis.
  simplifyInto(simple, replaceAll(layout, u" ", {}));
  return simple;
}

void renumberElements(TextView base, KlBAListItemObList& elements, std::vector<Text>* references) {
  const auto nameAt = [base](int index) { return Text(base) + u'_' + toText(index + 1); };
  // All references first: a new name may be the former one of a later element.
  for (Text& reference : references ? std::span(*references) : std::span<Text>()) {
    // With the base Row and the elements Row_2 and Row_1, a reference to Row_1 is found at index 1
    // and becomes Row_2. A reference that no element bears stays as it is.
    const int index = elements.getIndexByName(reference, Match::ignoreCase);
    if (index >= 0) reference = nameAt(index);
  }
  int index = 0;
  for (const auto& element : elements) element->setName(nameAt(index++));
}

void copyBandNumbersAtLeastOne(const GfPosition& source, GfPosition& target) {
  const BandNumbers bands = source.getBandNumbers().value_or(BandNumbers{});
  target.setViaBandNumbers(std::max(bands.column, 1), std::max(bands.row, 1));
}

}  // namespace app::RyTool
