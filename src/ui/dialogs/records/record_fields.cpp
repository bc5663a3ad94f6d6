/*
 * Translates between the values of a record and the texts of the editor, depending on the kind of
 * field. show() and parse() are counterparts, so a text offered by show() or choices() has to be
 * one that parse() can turn back. For parse(), no result means that the text can't be read, while
 * an empty value means that the field is cleared. Number and date formats come from the project's
 * settings at each call.
 */
#include "ui/dialogs/records/record_fields.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/base/dates/date_format.h"
#include "app/base/dates/date_time.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/data/interface.h"
#include "app/data/record_transfer.h"
#include "app/model/document/project.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "ui/dialogs/typed_number.h"

namespace ui {
namespace {

using app::FieldValue;

// Stands for an empty calendar field in show() and choices(), and parse() turns it back into an
// empty value, so all three must use this one text.
constexpr TextView kNoCalendar = u"<not specified>";
constexpr TextView kNumberCharacters = u"0123456789+-,.";

// Only a value held as text can have a unit. "EUR 12.50" gives "EUR " with its blank, while
// "12.50" and a text without number characters give nothing.
Text unitBefore(const FieldValue& value) {
  const Text* const text = std::get_if<Text>(&value);
  const std::size_t start = text ? text->find_first_of(kNumberCharacters) : Text::npos;
  return start == Text::npos ? Text() : text->substr(0, start);
}

template <class Number>
std::optional<FieldValue> parseFieldNumber(const app::NumberFormat& format, TextView typed,
                                           const FieldValue& present) {
  // The unit comes from the present value, not from what is typed. With "EUR 12.50" present, both
  // "20" and "EUR 20" lead to "EUR 20".
  const Text unit = unitBefore(present);
  const TextView word = app::trim(unit);
  TextView number = app::trim(typed);
  if (number.empty()) return FieldValue();
  if (!word.empty()) {
    if (number.starts_with(word)) number = app::trim(number.substr(word.size()));
    // Cuts off whatever follows the number, so that "20 pcs" is read as "20". This happens only
    // for values with a unit.
    number = number.substr(0, number.find_first_not_of(kNumberCharacters));
  }
  const std::optional<Text> digits = format.read(number);
  const std::optional<Number> value = readTypedNumber<Number>(digits.value_or(Text()));
  if (!value || word.empty()) return value;
  // With a unit the field stays a text; the parsed number has only served as a test.
  return unit + *digits;
}

std::optional<FieldValue> parseFieldDate(TextView text) {
  if (text.empty()) return FieldValue();
  constexpr int kAnyBaseYear = 1970;  // without one, the years end with 2035
  const auto date = app::KlBADateTime(text, app::kDefaultDateFormat, kAnyBaseYear).getLocalTime();
  return date ? std::optional<FieldValue>(*date) : std::nullopt;
}

}  // namespace

Text FieldTexts::dateFormat(const FieldValue& value) const {
  app::RyGlobalDataHolder& holder = project_.getGlobalDataHolder();
  const Text form = app::formToEdit(holder, holder.getSettingsData().getDateOutputFormat());
  const auto* const date = std::get_if<std::chrono::local_seconds>(&value);
  // Whether the format includes the time is decided by the date itself, so two dates can be shown
  // differently.
  return date ? app::formWithTime(form, *date) : form;
}

app::NumberFormat FieldTexts::numberFormat() const {
  return app::NumberFormat(
      project_.getGlobalDataHolder().getSettingsData().getDoubleOutputFormat());
}

Text FieldTexts::show(FieldKind kind, const FieldValue& value) const {
  // Decided by the value and not by the kind, so a date is written as one in whatever field it
  // stands.
  if (const auto* const date = std::get_if<std::chrono::local_seconds>(&value))
    return app::writeShownDate(project_.getGlobalDataHolder(), *date, dateFormat(value));
  Text text = app::toDisplayText(value);
  if (std::holds_alternative<double>(value)) return numberFormat().withOwnSign(text);
  if (kind == FieldKind::calendar && text.empty()) {
    text = kNoCalendar;
  } else if (kind == FieldKind::linkType) {
    // A type that isn't found is shown as it is stored.
    if (const auto* const type = project_.getInterface().relationTypes().find(text))
      return type->displayName;
  }
  return text;
}

std::optional<FieldValue> FieldTexts::parse(FieldKind kind, TextView typed,
                                            const FieldValue& present) const {
  switch (kind) {
    case FieldKind::integer:
      return parseFieldNumber<int>(numberFormat(), typed, present);
    case FieldKind::decimal:
      return parseFieldNumber<double>(numberFormat(), typed, present);
    case FieldKind::floatingPoint:
      // Clearing the text keeps the present value, whereas integers and decimals become empty. No
      // present value is passed on, so a unit plays no part here.
      return app::trim(typed).empty() ? present
                                      : parseFieldNumber<double>(numberFormat(), typed, {});
    case FieldKind::date:
      return parseFieldDate(typed);
    case FieldKind::linkType:
      for (const auto& type : project_.getInterface().relationTypes().all()) {
        // Text that matches no display name isn't refused; it is passed on below as typed.
        if (type.displayName == typed) return type.valueString;
      }
      break;
    case FieldKind::calendar:
      if (typed == kNoCalendar) return FieldValue();
      break;
    case FieldKind::text:
      break;
  }
  return typed.empty() ? FieldValue() : Text(typed);
}

// Kinds other than link types and calendars have no choices and get an empty list.
std::vector<Text> FieldTexts::choices(FieldKind kind) const {
  std::vector<Text> names;
  if (kind == FieldKind::linkType) {
    for (const auto& type : project_.getInterface().relationTypes().all()) {
      names.push_back(type.displayName);
    }
  } else if (kind == FieldKind::calendar) {
    const app::RyCalendarHandler& calendars = project_.getCalendarHandler();
    for (int i = 0; i < calendars.size(); ++i) names.emplace_back(calendars.at(i)->getName());
    names.emplace_back(kNoCalendar);
  }
  return names;
}

KlBASpinControlInfo FieldTexts::spinOf(FieldKind kind) const {
  constexpr int kLimit = std::numeric_limits<int>::max() - 1;
  if (kind == FieldKind::integer) return {u"%d", 1, 1, -kLimit, kLimit};
  const char16_t sign = numberFormat().decimalSign();
  if (kind == FieldKind::decimal) return {u"%.2f", 100, 10, -kLimit, kLimit, sign};

  constexpr std::ptrdiff_t kMostDecimals = 6;
  const Text& format = project_.getGlobalDataHolder().getSettingsData().getDoubleOutputFormat();
  // Each D in the output format stands for a decimal: three give "%.3f" and 1000. The upper limit
  // keeps the power within an int, since ten decimals would need 10,000,000,000.
  const auto decimals = std::min(std::ranges::count(format, u'D'), kMostDecimals);
  return {u"%." + app::toText(decimals) + u'f',
          static_cast<int>(std::pow(10, decimals)),
          1,
          -kLimit,
          kLimit,
          sign};
}

}  // namespace ui
