#pragma once

#include <chrono>
#include <optional>

namespace app {

// Dates as other programs hand them over: days since 30 December 1899, the time of day as their
// fraction, which counts forward before that day too. Years 100 to 9999.
std::optional<std::chrono::local_seconds> fromOleDate(double date);
std::optional<double> toOleDate(std::chrono::local_seconds time);

}  // namespace app
