#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "foundation/core/time_unit.h"

namespace foundation {

// The number that a text tells as a duration in these units: "5", "5.0" or, in days, "5 days".
// Nothing for one that means something else, such as "80h" among days, "2 wks" or "9.5".
std::optional<std::int32_t> readDuration(std::u16string_view text, TimeUnit unit);

// "5.0" and "5,00" are written for 5. "1.000" may be a thousand, and stays as it is.
std::u16string_view withoutZeroDecimals(std::u16string_view number);

}  // namespace foundation
