/*
 * Eats a date format from the left and builds the picker's pattern from it: known codes are
 * translated by a table, the locale's patterns are put in as they are, and what remains is quoted.
 */
#include "app/settings/print/picker_format.h"

#include <algorithm>
#include <iterator>

#include "foundation/time/user_locale.h"

namespace app {
namespace {

struct PickerCode {
  TextView code;
  TextView picker;
};

// The first that fits counts.
constexpr PickerCode kApplicationCodes[] = {
    {u"MMM", u"MMM"}, {u"DDD", u"ddd"}, {u"YY", u"yy"},   {u"ss", u"ss"},
    {u"mm", u"mm"},   {u"MM", u"MM"},   {u"hh", u"HH"},   {u"HH", u"hh"},
    {u"DD", u"dd"},   {u"TM", u"MMMM"}, {u"TD", u"dddd"}, {u"TH", u"tt"},
    {u"TW", u""},     {u"WW", u""},     {u"TQ", u""},     {u"Th", u""},
    {u"M", u"MMM"},   {u"D", u"dddd"},  {u"Q", u""},      {u"TL", u"dddd', 'dd' 'MMMM' 'yyyy"},
};

// An apostrophe has to be doubled within its quotes, hence four of them.
Text asPickerLiteral(char16_t character) {
  return character == u'\'' ? Text(u"''''") : Text{u'\'', character, u'\''};
}

// Takes one code or character from the start of the format.
Text takePickerCode(TextView& format) {
  // Order matters here: were "MM" tried before "MMM", a month's name would become a number and a
  // rest. "YYYY" matches "YY" twice and gives "yyyy".
  const auto* const known = std::ranges::find_if(
      kApplicationCodes, [format](const PickerCode& one) { return format.starts_with(one.code); });
  if (known != std::end(kApplicationCodes)) {
    format.remove_prefix(known->code.size());
    return Text(known->picker);
  }
  // After a backslash the next character is text, even where a code starts there: "\DD" is a
  // quoted D, then the code "D". A single backslash at the end stands for itself.
  if (format.front() == u'\\' && format.size() > 1) format.remove_prefix(1);
  const char16_t character = format.front();
  format.remove_prefix(1);
  return asPickerLiteral(character);
}

}  // namespace

Text convertToPickerFormat(TextView format) {
  Text picker;
  while (!format.empty()) {
    if (format.starts_with(u"TS") || format.starts_with(u"TT")) {
      picker += foundation::patternOfLocale(format[1] == u'S' ? D_FMT : T_FMT);
      format.remove_prefix(2);
    } else {
      picker += takePickerCode(format);
    }
  }
  return picker;
}

}  // namespace app
