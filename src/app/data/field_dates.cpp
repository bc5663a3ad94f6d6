#include "app/data/field_dates.h"

#include <algorithm>

#include "app/base/dates/date_format.h"
#include "app/base/dates/date_time.h"

namespace app {
namespace {

using std::chrono::days;
using std::chrono::local_seconds;

constexpr TextView kCommonFormat = u"YYYY-MM-DD hh:mm:ss";
constexpr TextView kEndOfPeriod = u"/e";

struct Format {
  Text letters;
  bool endsPeriod;
};

Format formatOf(TextView format) {
  if (format.empty()) format = kDefaultDateFormat;
  const std::size_t mark = format.find(kEndOfPeriod);
  if (mark == format.npos) return {Text(format), false};
  return {Text(format).erase(mark, kEndOfPeriod.size()), true};
}

// "24/12/2027 8:30" and "24.12.2027;8:30" look the same then, as do "2027-12-24 08:30" and
// "2027-12-24T08:30".
Text withEqualSeparators(TextView text) {
  Text equal(text);
  for (std::size_t i = 0; i < equal.size(); ++i) {
    if (equal[i] == u'/' || equal[i] == u'-') equal[i] = u'.';
    if (equal[i] == u';' || (equal[i] == u'T' && i > 0 && isDigit(equal[i - 1]))) equal[i] = u' ';
  }
  return equal;
}

// What the format lacks is taken from today, and behind a part that it has, from the start.
std::optional<local_seconds> completed(const KlBADateTime& read, TextView format) {
  const auto names = [&](TextView letters) { return format.find_first_of(letters) != format.npos; };
  const bool hasYear = names(u"YJ"), hasMonth = names(u"M"), hasDay = names(u"D");
  const auto& presence = read.presence();
  if (presence.year != hasYear || presence.month != hasMonth || presence.day != hasDay)
    return std::nullopt;
  KlBADateTime today;
  today.setToNow();
  using namespace std::chrono;
  const std::tm& fields = read.fields();
  const std::tm& now = today.fields();
  const year_month_day date = year((hasYear ? fields : now).tm_year + 1900) /
                              (hasMonth  ? fields.tm_mon + 1
                               : hasYear ? 1
                                         : now.tm_mon + 1) /
                              (hasDay                ? fields.tm_mday
                               : hasMonth || hasYear ? 1
                                                     : now.tm_mday);
  if (!date.ok()) return std::nullopt;
  return local_days(date) + hours(fields.tm_hour) + minutes(fields.tm_min) + seconds(fields.tm_sec);
}

Text textIn(TextView format, local_seconds date) {
  KlBADateTime time;
  time.setLocalTime(date);
  Text text;
  time.formatDateString(text, format);
  return text;
}

Text withHour24(Text format) {
  const std::size_t start = format.find(u'h');
  if (start == format.npos) return format;
  const std::size_t end = std::min(format.find_first_not_of(u'h', start), format.size());
  return format.replace(start, end - start, u"24");
}

std::optional<local_seconds> readInFormat(TextView text, const Format& format, int firstYear) {
  KlBADateTime read(firstYear);
  const DateError error = read.parseDateString(text, format.letters);
  const std::tm& fields = read.fields();
  switch (error) {
    case DateError::none:
      break;
    case DateError::hour:
      if (fields.tm_hour != 24 || fields.tm_min != 0 || fields.tm_sec != 0) return std::nullopt;
      break;
    case DateError::yearMissing:
    case DateError::monthMissing:
    case DateError::dayMissing:
      return completed(read, format.letters);
    default:
      return std::nullopt;
  }
  if (!read.presence().day) return completed(read, format.letters);
  const std::optional<local_seconds> date = read.getLocalTime();
  return date && format.endsPeriod && !read.presence().hour ? *date + days(1) : date;
}

}  // namespace

std::optional<local_seconds> readFieldDate(TextView text, TextView format, int firstYear) {
  const Format own = formatOf(format);
  if (const auto date = readInFormat(text, own, firstYear)) return date;

  const Text equal = withEqualSeparators(text);
  const bool beginsWithYear = std::ranges::find_if_not(text, isDigit) - text.begin() == 4;
  if (beginsWithYear) {
    return readInFormat(equal, {withEqualSeparators(kCommonFormat), false}, firstYear);
  }
  if (!own.letters.starts_with(u'Y')) {
    const Format any{withEqualSeparators(own.letters), own.endsPeriod};
    if (const auto date = readInFormat(equal, any, firstYear)) return date;
  }
  return readInFormat(text, {Text(kDefaultDateFormat), false}, firstYear);
}

Text writeFieldDate(local_seconds date, TextView format, int firstYear) {
  const Format own = formatOf(format);
  const bool endsPeriod = own.endsPeriod && date == std::chrono::floor<days>(date);
  const Text text =
      endsPeriod ? textIn(withHour24(own.letters), date - days(1)) : textIn(own.letters, date);
  return readInFormat(text, own, firstYear) == date ? text : textIn(kCommonFormat, date);
}

}  // namespace app
