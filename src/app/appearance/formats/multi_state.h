#pragma once

#include <optional>

#include "app/engine_names.h"

// A picture field of a format can be a switch: a click gives its data field the next value of its
// map.
namespace app {

class RyFormat;
class RyMapHandler;
class RyMapStringToString;

// The data field behind a switch; kNoField when the field of that name is none.
int getMultiStateFieldDataIndex(const RyFormat& format, TextView fieldName);

// The value that a click would give it; nothing when the field is no switch.
std::optional<Text> getNextMultiStateValue(const RyMapHandler& maps, const GfDCUser& record,
                                           const RyFormat& format, TextView fieldName);

// The next value, going round, whose picture is another than that of `value`; else `value`. What
// the map lacks shows the fixed file. If no entry shows that too, the empty value is a state behind
// the last.
Text stepMultiState(const RyMapHandler& maps, const RyMapStringToString& map, TextView value,
                    TextView fixedFile);

}  // namespace app
