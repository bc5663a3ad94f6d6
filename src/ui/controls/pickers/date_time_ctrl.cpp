#include "ui/controls/pickers/date_time_ctrl.h"

#include <langinfo.h>

#include <algorithm>
#include <iterator>

#include "app/base/dates/date_time.h"
#include "app/base/dates/ole_date.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"

namespace ui {
namespace {

struct LayoutCode {
  TextView letters;
  DatePart::Kind kind;
};

// The longer ones first. A literal among these shows nothing.
constexpr LayoutCode kLayoutCodes[] = {
    {u"YYYY", DatePart::Kind::year},        {u"MMM", DatePart::Kind::shortMonthName},
    {u"DDD", DatePart::Kind::shortWeekday}, {u"YY", DatePart::Kind::shortYear},
    {u"MM", DatePart::Kind::month},         {u"DD", DatePart::Kind::day},
    {u"hh", DatePart::Kind::hour},          {u"HH", DatePart::Kind::hourOfTwelve},
    {u"mm", DatePart::Kind::minute},        {u"ss", DatePart::Kind::second},
    {u"TM", DatePart::Kind::monthName},     {u"TD", DatePart::Kind::weekday},
    {u"TH", DatePart::Kind::halfOfDay},     {u"TW", DatePart::Kind::literal},
    {u"WW", DatePart::Kind::literal},       {u"TQ", DatePart::Kind::literal},
    {u"Th", DatePart::Kind::literal},       {u"M", DatePart::Kind::shortMonthName},
    {u"D", DatePart::Kind::weekday},        {u"Q", DatePart::Kind::literal},
};

// The short date or the time of the locale, as a layout.
Text layoutOfLocale(nl_item item) {
  constexpr std::pair<TextView, TextView> kConversions[] = {
      {u"%d", u"DD"},         {u"%e", u"DD"},       {u"%m", u"MM"},         {u"%b", u"MMM"},
      {u"%B", u"TM"},         {u"%a", u"DDD"},      {u"%A", u"TD"},         {u"%y", u"YY"},
      {u"%Y", u"YYYY"},       {u"%H", u"hh"},       {u"%I", u"HH"},         {u"%M", u"mm"},
      {u"%S", u"ss"},         {u"%p", u"TH"},       {u"%Z", u""},           {u"%D", u"MM/DD/YY"},
      {u"%F", u"YYYY-MM-DD"}, {u"%T", u"hh:mm:ss"}, {u"%r", u"HH:mm:ss TH"}};
  Text layout = app::fromUtf8(nl_langinfo_l(item, app::processLocale()));
  for (const auto& [conversion, letters] : kConversions)
    layout = app::replaceAll(layout, conversion, letters);
  return layout;
}

std::optional<Text> expansionOf(TextView code) {
  if (code == u"TL") return u"TD, DD TM YYYY";
  if (code == u"TS") return layoutOfLocale(D_FMT);
  if (code == u"TT") return layoutOfLocale(T_FMT);
  return {};
}

std::optional<DateTime> toDate(app::RyGlobalDataHolder& holder, uint32_t seconds) {
  const double date = holder.getGfClient().seconds2DATE(seconds);
  return date == 0 ? std::nullopt : app::fromOleDate(date);
}

uint32_t toSeconds(app::RyGlobalDataHolder& holder, std::optional<DateTime> date) {
  return date ? holder.getGfClient().DATE2Seconds(app::toOleDate(*date).value_or(0)) : 0;
}

}  // namespace

DateFormat convertToPickerFormat(TextView layout) {
  DateFormat format;
  while (!layout.empty()) {
    const auto code = std::ranges::find_if(
        kLayoutCodes, [&](const LayoutCode& one) { return layout.starts_with(one.letters); });
    if (code != std::end(kLayoutCodes)) {
      if (code->kind != DatePart::Kind::literal) format.push_back({code->kind});
      layout.remove_prefix(code->letters.size());
    } else if (const std::optional<Text> expansion = expansionOf(layout.substr(0, 2))) {
      std::ranges::move(convertToPickerFormat(*expansion), std::back_inserter(format));
      layout.remove_prefix(2);
    } else {
      if (layout[0] == u'\\' && layout.size() > 1) layout.remove_prefix(1);
      format.push_back({DatePart::Kind::literal, {layout[0]}});
      layout.remove_prefix(1);
    }
  }
  return format;
}

RyDateTimeCtrl::RyDateTimeCtrl(app::RyGlobalDataHolder& holder,
                               Value<std::optional<DateTime>> value)
    : DatePicker(std::move(value)),
      holder_(holder),
      baseYear_(holder.getMasterSettingsData().getGenBaseYear()) {
  setDisplayLayout(holder.getMasterSettingsData().getGenDateInputFormat());
  resetRange();
}

void RyDateTimeCtrl::setDisplayLayout(TextView layout) {
  displayLayout_ = layout;
  setFormat(convertToPickerFormat(layout));
}

// Texts

// A time of day alone lies on the day that is set. Years outside of the usual range are dates too.
std::optional<DateTime> RyDateTimeCtrl::read(TextView text, TextView layout) const {
  if (app::trim(text).empty()) return {};
  Text whole(text), wholeLayout(layout);
  if (!namesDate(convertToPickerFormat(layout))) {
    constexpr TextView kDayLayout = u"DD.MM.YYYY;";
    whole.insert(0, write(range().nearest(getDate().value_or(today())), kDayLayout));
    wholeLayout.insert(0, kDayLayout);
  }
  app::KlBADateTime date(baseYear_);
  const app::DateError error = date.parseDateString(whole, wholeLayout);
  const bool isRead = error == app::DateError::none || error == app::DateError::tooOld ||
                      error == app::DateError::tooNew;
  return isRead ? date.getLocalTime() : std::nullopt;
}

Text RyDateTimeCtrl::write(std::optional<DateTime> date, TextView layout) {
  Text text;
  if (!date) return text;
  app::KlBADateTime writer;
  writer.setLocalTime(*date);
  writer.formatDateString(text, layout);
  return text;
}

bool RyDateTimeCtrl::setValueText(TextView text) {
  const std::optional<DateTime> date = read(text, valueLayout_);
  if (!date && !(mayBeEmpty && app::trim(text).empty())) return false;
  setDate(date);
  return true;
}

DateRange RyDateTimeCtrl::usualRange() const {
  using namespace std::chrono_literals;
  if (baseYear_ < 0) return {Day(1970y / 1 / 2), Day(2035y / 12 / 31)};
  return {Day(std::chrono::year(baseYear_) / 1 / 1),
          Day(std::chrono::year(baseYear_ + 99) / 12 / 31)};
}

void RyDateTimeCtrl::setRangeText(const RangeText& bounds) {
  range() = {bounds.minimum.empty() ? usualRange().earliest : read(bounds.minimum, valueLayout_),
             bounds.maximum.empty() ? usualRange().latest : read(bounds.maximum, valueLayout_)};
}

RyDateTimeCtrl::RangeText RyDateTimeCtrl::getRangeText() const {
  return {write(range().earliest, valueLayout_), write(range().latest, valueLayout_)};
}

// Numbers

std::optional<DateTime> RyDateTimeCtrl::dateOf(uint32_t seconds) const {
  return toDate(holder_, seconds);
}

bool RyDateTimeCtrl::setValueNumber(uint32_t seconds) {
  const std::optional<DateTime> date = dateOf(seconds);
  if (!date && !mayBeEmpty) return false;
  setDate(date);
  return true;
}

std::pair<uint32_t, uint32_t> RyDateTimeCtrl::getRangeNumber() const {
  return {secondsOf(range().earliest), secondsOf(range().latest)};
}

uint32_t RyDateTimeCtrl::secondsOf(std::optional<DateTime> date) const {
  return toSeconds(holder_, date);
}

void RyDateTimeCtrl::setRangeNumber(uint32_t minimum, uint32_t maximum) {
  range() = {minimum == 0 ? usualRange().earliest : dateOf(minimum),
             maximum == 0 ? usualRange().latest : dateOf(maximum)};
}

Value<std::optional<DateTime>> asDate(app::RyGlobalDataHolder& holder, Value<uint32_t> seconds) {
  return {[=, &holder] { return toDate(holder, seconds.get()); },
          [=, &holder](std::optional<DateTime> date) { seconds.set(toSeconds(holder, date)); }};
}

}  // namespace ui
