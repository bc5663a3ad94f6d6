#include "app/settings/print/picker_format.h"

#include <langinfo.h>

#include <algorithm>
#include <span>

#include "app/base/dates/date_time.h"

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

constexpr PickerCode kLocaleCodes[] = {
    {u"%d", u"dd"},   {u"%e", u"d"},   {u"%m", u"MM"},           {u"%y", u"yy"},
    {u"%Y", u"yyyy"}, {u"%b", u"MMM"}, {u"%B", u"MMMM"},         {u"%a", u"ddd"},
    {u"%A", u"dddd"}, {u"%H", u"HH"},  {u"%I", u"hh"},           {u"%M", u"mm"},
    {u"%S", u"ss"},   {u"%p", u"tt"},  {u"%T", u"HH':'mm':'ss"}, {u"%r", u"hh':'mm':'ss' 'tt"},
    {u"%Z", u""},
};

Text asPickerLiteral(char16_t character) {
  return character == u'\'' ? Text(u"''''") : Text{u'\'', character, u'\''};
}

// Takes one code or character from the start of the format.
Text takePickerCode(TextView& format, std::span<const PickerCode> codes) {
  const auto known = std::ranges::find_if(
      codes, [format](const PickerCode& one) { return format.starts_with(one.code); });
  if (known != codes.end()) {
    format.remove_prefix(known->code.size());
    return Text(known->picker);
  }
  if (format.front() == u'\\' && format.size() > 1) format.remove_prefix(1);
  const char16_t character = format.front();
  format.remove_prefix(1);
  return asPickerLiteral(character);
}

Text pickerFormatOfLocale(nl_item which) {
  const Text whole = fromUtf8(nl_langinfo_l(which, processLocale()));
  Text picker;
  for (TextView format = whole; !format.empty();) picker += takePickerCode(format, kLocaleCodes);
  return picker;
}

}  // namespace

Text convertToPickerFormat(TextView format) {
  Text picker;
  while (!format.empty()) {
    if (format.starts_with(u"TS") || format.starts_with(u"TT")) {
      picker += pickerFormatOfLocale(format[1] == u'S' ? D_FMT : T_FMT);
      format.remove_prefix(2);
    } else {
      picker += takePickerCode(format, kApplicationCodes);
    }
  }
  return picker;
}

}  // namespace app
