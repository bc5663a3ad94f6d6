/*
 * Shows stored whole numbers as the text of a spin field and reads typed text back into them, as a
 * KlBASpinControlInfo says. Both ways begin by splitting the printf format into a number part and
 * a unit. For showing, the stored number is divided by the factor; for reading, the typed one is
 * multiplied by it and rounded to whole steps. Limits are compared in steps too, so typing and
 * stepping agree on what can be reached. The control joins these functions to a Value, and asks
 * for the info again at each use, since limits may change.
 */
#include "ui/controls/dialog/spin.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "app/base/texts/resource_text.h"
#include "foundation/core/format_number.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {
namespace {

using app::ValueMessage;

// The unit is kept apart from the blanks before it, so that a typed unit can be compared with it
// alone. "%.1f mm" gives "%.1f", a blank and "mm".
struct SpinFormat {
  std::string number;  // the conversion alone
  bool isWhole;
  Text blanks;
  Text unit;
};

std::optional<SpinFormat> analyseFormat(TextView format) {
  format = app::trimLeft(format);
  // The blank is among the characters looked for so that one between the percent sign and the
  // conversion is found first and the format refused, as in "% d".
  const std::size_t conversion = format.find_first_of(u" diEefGg");
  if (!format.starts_with(u'%') || conversion == TextView::npos || format[conversion] == u' ')
    return {};
  std::string number = app::toUtf8(format.substr(1, conversion - 1));
  // Drops what does not belong to flags, width or precision, such as the length letter in "%ld".
  std::erase_if(number, [](char c) {
    return std::string_view("0123456789.+-#").find(c) == std::string::npos;
  });
  const bool isWhole = format[conversion] == u'd' || format[conversion] == u'i';
  // Whole numbers are formatted as a double as well, so their own precision goes and ".0f" takes
  // its place: "%03d" becomes "%03.0f".
  if (isWhole) number = number.substr(0, number.find('.'));
  const TextView rest = format.substr(conversion + 1), unit = app::trimLeft(rest);
  return SpinFormat{'%' + number + (isWhole ? ".0f" : std::string(1, char(format[conversion]))),
                    isWhole, Text(rest.substr(0, rest.size() - unit.size())),
                    app::replaceAll(unit, u"%%", u"%")};
}

struct Positions {
  double least, most;
};

// Rounds inwards, to the multiples of the step that lie within the limits. From 5 to 98 with a
// step of 10 gives the positions 1 to 9, that is 10 to 90. Where no multiple fits, least is above
// most.
Positions positionsOf(const KlBASpinControlInfo& info) {
  return {std::ceil(double(info.minimum) / info.step),
          std::floor(double(info.maximum) / info.step)};
}

// Takes it from the front of the text.
std::optional<double> takeNumber(TextView& text, bool isWhole) {
  // std::from_chars takes no leading plus, so it is skipped here. "+-5" keeps its plus and is
  // therefore no number.
  const std::size_t sign = text.starts_with(u'+') && !text.starts_with(u"+-") ? 1 : 0;
  // Only these characters reach std::from_chars, which would otherwise read words such as "inf" as
  // numbers. They are all ASCII, so the bytes it has read can be counted off the UTF-16 text
  // below.
  const TextView front =
      text.substr(0, text.find_first_not_of(isWhole ? u"-0123456789" : u"+-0123456789.,eE", sign));
  const std::string digits = app::toUtf8(app::replaceAll(front.substr(sign), u",", u"."));
  double number = 0;
  const auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  if (error == std::errc::invalid_argument) return {};
  text.remove_prefix(sign + (stop - digits.data()));
  // A number out of a double's range becomes infinite, so that readSpinValue reports a limit
  // instead of a missing number.
  return error == std::errc() ? number : digits[0] == '-' ? -HUGE_VAL : HUGE_VAL;
}

// How many of the field's units one of the typed ones is, where both are lengths: 10 for "cm" in
// a field that shows millimetres. 0: they have nothing in common.
double ratioOfLengths(TextView typed, TextView shown) {
  const auto millimetresIn = [](TextView unit) {
    return app::equalIgnoringCase(unit, u"mm") ? 1.0 : app::equalIgnoringCase(unit, u"cm") ? 10 : 0;
  };
  // An unknown shown unit is caught here, as it would divide by 0; an unknown typed one gives 0 by
  // itself. Millimetres typed where centimetres are shown give 0.1.
  return millimetresIn(shown) > 0 ? millimetresIn(typed) / millimetresIn(shown) : 0;
}

}  // namespace

Text formatSpinValue(const KlBASpinControlInfo& info, int value) {
  const std::optional<SpinFormat> format = analyseFormat(info.format);
  if (!format) return {};
  // Whole formats divide as integers, which cuts off the rest: 19 with a factor of 10 is shown as
  // 1, but as 1.9 by "%.1f". The factor must not be 0.
  const double shown = format->isWhole ? value / info.factor : double(value) / info.factor;
  Text number(
      app::trimLeft(app::fromUtf8(foundation::formatNumber(format->number.c_str(), shown))));
  std::ranges::replace(number, u'.', info.decimalSign);
  return number + format->blanks + format->unit;
}

std::variant<int, Text> readSpinValue(const KlBASpinControlInfo& info, TextView typed,
                                      const app::KlBADDXErrorHandler& reporter) {
  const auto message = [&](ValueMessage id, std::initializer_list<TextView> values = {}) {
    return app::formatText(reporter.loadMessage(static_cast<int>(id)), values);
  };
  const std::optional<SpinFormat> format = analyseFormat(info.format);
  if (!format) return message(ValueMessage::wrongFormat);

  TextView rest = app::trim(typed);
  // A whole field still takes decimals before a length, since "1.5 cm" is 15 whole millimetres.
  // Without one, "12.5" is read as 12, and the ".5" left over is refused as a unit.
  const bool isLength =
      rest.size() > 2 && ratioOfLengths(rest.substr(rest.size() - 2), format->unit);
  std::optional<double> number = takeNumber(rest, format->isWhole && !isLength);
  rest = app::trim(rest);
  const double ratio = ratioOfLengths(rest, format->unit);
  if (number && ratio > 0) *number *= ratio;
  const bool hasOtherUnit =
      !rest.empty() && !app::equalIgnoringCase(rest, format->unit) && ratio == 0;
  // Reached by an empty text or a unit alone. A foreign word without a number goes on, to be
  // refused for its unit.
  if (!number && !hasOtherUnit) return message(ValueMessage::noValue);

  // A hair makes up for decimals such as 1.005, which a double has a little below the half.
  const double position = std::round(number.value_or(0) * info.factor / info.step * (1 + 1e-14));
  const auto [least, most] = positionsOf(info);
  // Names the limit that can be reached, which may differ from info.maximum or info.minimum when
  // that is no multiple of the step.
  const auto limit = [&](double at) {
    return formatSpinValue(info, static_cast<int>(at * info.step));
  };
  // The limits come before the unit, so a number beyond them is reported as such even with a
  // foreign unit.
  if (number && position > most) return message(ValueMessage::tooHigh, {typed, limit(most)});
  if (number && position < least) return message(ValueMessage::tooLow, {typed, limit(least)});
  if (hasOtherUnit) {
    return message(ValueMessage::unitNotAllowed, {rest}) +
           (format->unit.empty() ? message(ValueMessage::takeNoUnit)
                                 : message(ValueMessage::takeUnit, {format->unit}));
  }
  // There is a number by now, and it lies within the limits. With a factor of 100 and a step of 5,
  // "12.34" is 246.8 steps, rounded to 247 and stored as 1235.
  return static_cast<int>(position * info.step);
}

std::optional<int> spinValueOf(const KlBASpinControlInfo& info, TextView typed) {
  const std::variant<int, Text> read = readSpinValue(info, typed, app::KlBADDXErrorHandler());
  const int* const value = std::get_if<int>(&read);
  return value ? std::optional(*value) : std::nullopt;
}

std::optional<int> stepSpinValue(const KlBASpinControlInfo& info, int value, int steps) {
  const auto [least, most] = positionsOf(info);
  const double from = double(value) / info.step;
  // A value between two multiples goes to the next one in the direction of the step: with a step
  // of 5, 12 goes up to 15 and down to 10.
  const double to = (steps > 0 ? std::floor(from) : std::ceil(from)) + steps;
  const bool isOutside = value < info.minimum || value > info.maximum;
  // From inside, steps that would pass a limit are refused as a whole, not shortened. From outside
  // the result is clamped: with limits of 0 and 100, 250 goes to 100.
  if (least > most || (!isOutside && (to < least || to > most))) return {};
  return static_cast<int>(std::clamp(to, least, most) * info.step);
}

namespace {

// An unreadable format gives an empty text, and then the usual width remains.
int widthOfLongest(const KlBASpinControlInfo& info) {
  constexpr std::size_t kUsual = 9;
  return static_cast<int>(std::max(kUsual, formatSpinValue(info, info.maximum).size()));
}

}  // namespace

// The info is already called here, for the width, which does not follow later changes of it. The
// value is set only by an accepted text or a possible step.
KlBASpinControl::KlBASpinControl(Value<int> value, std::function<KlBASpinControlInfo()> info)
    : SpinEdit({[=] { return formatSpinValue(info(), value.get()); },
                [=, this](const Text& typed) {
                  const std::variant<int, Text> read =
                      readSpinValue(info(), typed, reporterOf(*this));
                  if (const Text* const refusal = std::get_if<Text>(&read))
                    return Refusal(*refusal);
                  value.set(std::get<int>(read));
                  return Refusal();
                }},
               [=](int steps) {
                 const std::optional<int> next = stepSpinValue(info(), value.get(), steps);
                 if (next) value.set(*next);
                 return next.has_value();
               },
               {.characters = widthOfLongest(info())}) {}

Layout spin(Value<int> value, std::function<KlBASpinControlInfo()> info) {
  return std::make_shared<KlBASpinControl>(std::move(value), std::move(info));
}

}  // namespace ui
