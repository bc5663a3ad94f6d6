#pragma once

#include <chrono>
#include <optional>

#include "app/engine_names.h"

// The fields of records as the user reads and types them.
namespace app {

class RyBarChart;
class RyBarView;
class RyMultiProject;
class RyNode;

// `field` counts within the record's table. A date is written as in the cells, with its time of day
// if it has one. So is a floating-point number, but without groups.
Text readFieldText(const RyMultiProject& project, const RyNode& record, int field);

// The cells of the table row that was selected last, one after the other; empty without one.
Text readSelectedRow(RyBarChart& chart);

// Nothing for an empty field, and for one of another type.
std::optional<std::chrono::local_seconds> readFieldDate(const RyMultiProject& project,
                                                        const RyNode& record, int field);

// Converts the text, asks the application, and lets the chart follow. A date may also be written as
// its field has it, as the settings say for input, or as "2027-03-08 14:00". Answers why nothing
// was written, or nothing after a success.
std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text);

}  // namespace app
