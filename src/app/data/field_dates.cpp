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

TextView orDefault(TextView format) { return format.empty() ? kDefaultDateFormat : format; }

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

}  // namespace

DateReader readerOfFieldDates(TextView format, int firstYear) {
  return DateReader(orDefault(format), firstYear);
}

Text writeFieldDate(local_seconds date, TextView format, const DateReader& reader) {
  Text own(orDefault(format));
  local_seconds shown = date;
  if (const std::size_t mark = own.find(kEndOfPeriod); mark != own.npos) {
    own.erase(mark, kEndOfPeriod.size());
    if (date == std::chrono::floor<days>(date)) {
      own = withHour24(own);
      shown -= days(1);
    }
  }
  const Text text = own.find(u'T') == own.npos ? textIn(own, shown) : Text();
  return reader.read(text) == date ? text : textIn(kCommonFormat, date);
}

}  // namespace app
