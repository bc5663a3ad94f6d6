#pragma once

#include "app/base/texts/text.h"

// Date formats that a program sets. A refusal (YcNoValidDateFormatException) names what is wrong.
namespace gantt::detail {

void checkShownDates(app::TextView format);  // any part of a date will do
// Of the dates in data files, which have to be read as they were written.
void checkStoredDates(app::TextView format);

}  // namespace gantt::detail
