#pragma once

#include <optional>

#include "app/filters/filter.h"

// The right side of a sub-condition as programs write it; gantt/filter.h shows the forms.
namespace gantt::detail {

app::Text comparisonValueText(const app::RyFilter& filter, const app::Operand& value);

// Nothing for a faulty text. What follows a complete value is ignored. Dates compare by days.
std::optional<app::Operand> parseComparisonValue(const app::RyFilter& filter, app::TextView text);

}  // namespace gantt::detail
