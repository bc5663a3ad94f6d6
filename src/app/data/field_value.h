#pragma once

#include <chrono>
#include <variant>
#include <vector>

#include "app/base/texts/text.h"

namespace app {

// What an application writes into a field, or reads from it. A date is what the clocks show, in any
// time zone.
using FieldValue = std::variant<std::monostate, int, double, Text, std::chrono::local_seconds>;
using FieldValues = std::vector<FieldValue>;

// A whole record: its values in the order of the fields, or one text that holds them like a line
// of a CSV file, with the parameter "DataDelimiter" between them. Missing values are empty.
using RecordValue = std::variant<FieldValues, Text>;

}  // namespace app
