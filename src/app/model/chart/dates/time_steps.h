#pragma once

#include <cstdint>
#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;

// The steps in which the dates of a chart go, and what its time scale leaves out.

enum class Rounding { none, nearest, down };
enum class RoundTo { step, unit };  // a step of the project is several of its time units

// With a step below 1 the date stays, and 0 always does.
uint32_t roundToStep(uint32_t date, int64_t step, Rounding rounding);

uint32_t roundDateToTimeStep(RyBarChart& chart, uint32_t date,
                             Rounding rounding = Rounding::nearest, RoundTo to = RoundTo::step);
// Of a position in the diagram; nothing outside of it.
std::optional<uint32_t> roundDateToTimeStep(RyBarChart& chart, const GfPosition& position,
                                            Rounding rounding = Rounding::nearest,
                                            RoundTo to = RoundTo::step);

// The step nearest to a place of the diagram. Where time is left out of the scale, several share
// one: a start is the last of them, and an end the first one.
uint32_t stepForStart(RyBarChart& chart, uint32_t dateThere);
uint32_t stepForEnd(RyBarChart& chart, uint32_t dateThere);
std::optional<DateSpan> leftOutAround(RyBarChart& chart, uint32_t date);  // of the scale

}  // namespace app
