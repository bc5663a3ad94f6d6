#pragma once

#include <chrono>
#include <optional>

#include "app/data/field_value.h"
#include "app/engine_names.h"

// The fields of records as the user reads and types them.
namespace app {

class RyBarChart;
class RyBarView;
class RyMultiProject;
class RyNode;
class ShownField;

// How a cell or label shows its dates; see TypedDates for what people may type there. They are
// edited as they are shown, but one of which only a week is seen, with the whole date.
Text formOfDates(const RyMultiProject& project, const GfFormat& format, TextView fieldName);
Text formOfEditedDates(const RyMultiProject& project, const GfFormat& format, TextView fieldName);

// `field` counts within the record's table. A date is written in this form, with its time of day if
// it has one. A floating-point number is written as in the cells, but without groups.
Text readFieldText(const RyMultiProject& project, const RyNode& record, int field,
                   TextView formOfDate);

// For who can't see it: what was selected last. The table says it cell after cell, or else the bar
// with its label and its dates, and a group also tells whether it is collapsed.
Text describeLastSelected(RyBarView& view);

// What a cell or label says, if it has no room for all of it.
Text readCutText(RyBarView& view, const ShownField& field);

// Nothing for an empty field, and for one of another type.
std::optional<std::chrono::local_seconds> readFieldDate(const RyMultiProject& project,
                                                        const RyNode& record, int field);

// Converts the text, asks the application, and lets the chart follow. Answers why nothing was
// written, or nothing after a success.
std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text,
                                    TextView formOfDate = {});
// The same for a value as the application gives it, such as one of a map.
std::optional<Text> commitFieldValue(RyBarView& view, RyNode& record, int field,
                                     const FieldValue& value);

// What the view's last error means to the user. It is forgotten.
Text takeReasonOfRefusal(RyBarView& view);

}  // namespace app
