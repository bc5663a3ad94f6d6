#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "app/base/dates/date_format.h"
#include "app/engine_names.h"
#include "vocabulary/client.h"
#include "vocabulary/time_unit.h"

namespace app {

class KlBAListItemObList;

// Stands for the present moment where a date text is read.
inline constexpr TextView kToday = u"<TODAY>";

// Small helpers of the whole application.
namespace RyTool {

// Dates are the engine's seconds, where 0 is no date and stays so. `context` is a project, or any
// other wrapper of a RyClient, such as the client itself or its system. A result that leaves the
// engine's time base is 0 too.

// Seconds as the engine counts them, or as the clocks show them, without the offset of daylight
// saving: there every day is equally long.
enum class Seconds { engine, withoutDST };

uint32_t convertToDateSeconds(const GfObject& context, uint32_t withoutDST);
uint32_t convertFromDateSeconds(const GfObject& context, uint32_t seconds);

// Days, hours and minutes have their lengths; any other unit counts as a second.
constexpr int secondsOf(TimeUnit unit) {
  return unit == TimeUnit::day      ? 86400
         : unit == TimeUnit::hour   ? 3600
         : unit == TimeUnit::minute ? 60
                                    : 1;
}
[[nodiscard]] uint32_t addTimeUnits(uint32_t seconds, TimeUnit unit, int count);
// The same by the clocks: a day later, they show the same hour.
[[nodiscard]] uint32_t addClockUnits(const GfObject& context, uint32_t date, TimeUnit unit,
                                     int count);
// The end of the first of so many equal parts, cut down to a whole unit.
uint32_t getIntermediateDate(uint32_t start, uint32_t end, int parts, TimeUnit unit);

// Moves both ends outwards by so many units, and on to whole ones. False, and no change, when that
// leaves the time base.
bool extendByTimeUnits(const GfObject& context, uint32_t& start, uint32_t& end, TimeUnit unit,
                       int count);

// The engine reports a text that is no date; the answer is 0 then. After another format than the
// default one, the client has the default one, whichever it had before.
uint32_t dateStringToULong(const GfObject& context, TextView text,
                           TextView format = kDefaultDateFormat, Seconds kind = Seconds::engine);
Text dateULongToString(const GfObject& context, uint32_t seconds,
                       TextView format = kDefaultDateFormat, Seconds kind = Seconds::engine);
// The same in a format for display, which may hold words. The client's format isn't touched.
Text dateULongToShownString(const GfObject& context, uint32_t seconds, TextView format,
                            Seconds kind = Seconds::engine);

enum class DateText { exchanged, shown };  // which of the two above writes it
Text convertDateString(const GfObject& context, TextView text, TextView inputFormat,
                       TextView outputFormat, DateText output = DateText::exchanged);

// From one format to another without the engine; empty for what is no date.
Text rewriteDate(TextView text, TextView inputFormat, TextView outputFormat);

// Between texts and the dates of ole_date.h, without the engine. What is no date gives nothing, or
// an empty text.
std::optional<double> convertYcTimeStringToDATE(TextView text,
                                                TextView format = kDefaultDateFormat);
Text convertDATEToYcTimeString(double date, TextView format = kDefaultDateFormat);

// Texts, fonts and lists.

struct FontAttributes {
  Text name;
  int size;
  int style;  // a value of YCDefineContext::fontStyle
};
// What is empty or unreadable is that of a regular Arial of 10 points.
FontAttributes inquireFontAttributesWithDefaults(TextView name, TextView size, TextView style);

// KlBATool::createNumberFormatString for the kinds that it knows.
Text getNumberFormatString(TextView sample, int kind, int decimals);

// A number as the editor of a field of that kind shows it; empty when the text holds none.
Text formatNumberForEditing(TextView number, int kind, int decimals);

// That of the built-in texts.
DateLanguage getLanguage();

// In double quotes, with a backslash before each quote and backslash.
Text quoteString(TextView text);

// A layout without blanks, and without the parentheses that change nothing: "(a/b)/c" is "a/b/c".
[[nodiscard]] Text simplifyLayoutText(TextView layout);

// Names the elements "<base>_1", "<base>_2" and so on. Among `references`, former names follow.
void renumberElements(TextView base, KlBAListItemObList& elements,
                      std::vector<Text>* references = nullptr);

// Gives the target the source's column and row, each at least 1.
void copyBandNumbersAtLeastOne(const GfPosition& source, GfPosition& target);

}  // namespace RyTool
}  // namespace app
