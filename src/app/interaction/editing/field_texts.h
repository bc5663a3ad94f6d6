#pragma once

#include <optional>

#include "app/engine_names.h"

// The fields of records as the user reads and types them.
namespace app {

class RyBarView;
class RyMultiProject;
class RyNode;

// `field` counts within the record's table. A date has the format of its field, a floating-point
// number the decimals of the settings' output format.
Text readFieldText(const RyMultiProject& project, const RyNode& record, int field);

// Converts the text, asks the application, and lets the chart follow. A date may also be written as
// the tables show it, or as the settings say for input. Answers why nothing was written, or nothing
// after a success.
std::optional<Text> commitFieldText(RyBarView& view, RyNode& record, int field, TextView text);

// What the user is told when the application has refused.
inline constexpr TextView kChangeRefusedText = u"The change was not accepted.";

}  // namespace app
