#pragma once

#include <optional>
#include <span>

#include "app/base/texts/text.h"

namespace app {

// The same number has different names in different places: 2 is "YC_BOTTOM" as an alignment and
// "YC_SOLID" as a line type.
enum class YCDefineContext {
  alignment = 1,
  ribbonTextAlignment = 2,
  lineType = 3,
  layerType = 4,
  yesNo = 5,
  onOff = 6,
  nonWorkShape = 7,
  color = 8,
  fillPattern = 9,
  formatType = 10,
  fontStyle = 11,
  timeUnit = 12,
  positionOrNone = 13,
  portObject = 14,
  curveType = 15,
  ribbonType = 16,
  scaleUnit = 17,
  border = 18,
  frameShape = 19,
  profileType = 20,
  unitSeparation = 21,
  layerShape = 22,
  textOverflow = 23,
  moveMode = 24,
  zeroValues = 25,
  shiftOrCalendar = 26,
  aboveOrBelow = 27,
  referencePoint = 28,
  linkRouting = 29,
  beforeOrAfter = 30,
  strikePattern = 31,
  boxResizing = 32,
  connectionType = 33,
  weekday = 34,
  month = 35,
  yesNoOrNotSet = 36,
  pageBreak = 37,
};

// Translates between the engine's values and the names, such as "YC_LEFT", by which a configuration
// knows them. The tables are constant: any thread may ask at any time, and nothing is allocated.
namespace RyDefineMapper {

struct SymbolicName {
  TextView name;
  int value = 0;
};

// All names share one name space. Case counts; blanks in front are skipped, those behind are not.
std::optional<int> getValue(TextView name);

// Only for a name of that category.
std::optional<int> getValueIn(YCDefineContext category, TextView name);

// For numbers and enums: getValue(text, TimeUnit::day).
template <class Value>
Value getValue(TextView name, Value unknown) {
  const std::optional<int> value = getValue(name);
  return value ? static_cast<Value>(*value) : unknown;
}

// Whether a text is written as a name or a colour, and is none: "YC_REDD". "YC_Late" may be
// somebody's filter.
bool isMisspelt(TextView name);

// Empty when the category has no name for the value.
TextView getYCDefineString(YCDefineContext category, int value);

template <class Enum>
TextView getYCDefineString(YCDefineContext category, Enum value) {
  return getYCDefineString(category, static_cast<int>(value));
}

// For people: "center left", or else the number.
Text inWords(YCDefineContext category, int value);

// Empty for what is no category.
std::span<const SymbolicName> namesOf(YCDefineContext category);
std::span<const SymbolicName> allNames();

}  // namespace RyDefineMapper
}  // namespace app
