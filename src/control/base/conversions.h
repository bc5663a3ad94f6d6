#pragma once

#include <optional>

#include "app/data/field_reference.h"
#include "app/data/field_value.h"
#include "control/base/control.h"
#include "gantt/values.h"

// Between the values of the public classes and those of the application.
namespace gantt::detail {

// A text that isn't UTF-8, or has a zero character, is refused: it could not be stored as it is.
app::FieldValue toAppValue(const gantt::FieldValue& value);
app::FieldValues toAppValues(const gantt::FieldValues& values);
gantt::FieldValue toPublicValue(const app::FieldValue& value);
gantt::FieldValues toPublicValues(const app::FieldValues& values);

// The engine's seconds; kNoDate is 0. A date outside of the engine's time base is refused.
uint32_t toSeconds(ActXBaseControl& control, DateTime date);
DateTime toDateTime(ActXBaseControl& control, uint32_t seconds);
DateTime withinTimeBase(ActXBaseControl& control, DateTime date);  // as the engine would have it

// Records of settings keep dates as texts; kNoDate is an empty one.
DateTime fromStoredDate(TextView text);
Text toStoredDate(DateTime date);

// A public index of a data field is −1 for none, a reference as in field_reference.h, or one of the
// negative YcFilterSubConditionBarDataField. The first refuses an index that names no field, and
// one of another table than that of the given kind.
int toFieldReference(ActXBaseControl& control, int index, std::optional<TableKind> table = {});
int toFieldIndex(ActXBaseControl& control, int reference);

}  // namespace gantt::detail
