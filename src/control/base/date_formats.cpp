/*
 * Each check asks the application what is wrong with a format: no answer lets it pass, and an
 * answer is thrown together with the format, so that the message can name both.
 */
#include "control/base/date_formats.h"

#include "app/base/dates/date_format.h"
#include "app/data/field_dates.h"
#include "control/base/refusals.h"

namespace gantt::detail {

using namespace app;

namespace {

void refuseFor(const std::optional<Text>& reason, TextView format) {
  if (reason) refuse<YcNoValidDateFormatException>({format, *reason});
}

}  // namespace

void checkShownDates(TextView format) {
  using enum KlBATool::KlBACheckDateFormatEnum;
  refuseFor(KlBATool::explainDateFormat(format, anyPart), format);
}

void checkStoredDates(TextView format) { refuseFor(explainFormatOfField(format), format); }

}  // namespace gantt::detail
