#pragma once

#include "app/filters/condition.h"

namespace app {

// The data of the object that is tested. What isn't there reads as empty, or as 0. Texts stay as
// long as this.
class FilterSubject {
 public:
  virtual ~FilterSubject() = default;

  virtual TextView getText(int code) const = 0;  // dates as "DD.MM.YYYY;hh:mm:ss;"
  virtual std::int32_t getInteger(int code) const = 0;
  virtual double getDouble(int code) const = 0;
  // Of a field that holds a date as such. Without one, the field's text is read.
  virtual std::optional<std::chrono::local_seconds> getTime(int /*code*/) const { return {}; }
};

// How many sides of the last subcondition that was looked at were empty dates.
enum class MissingDates { none = 0, one = 1, both = 2 };

inline constexpr int kNoSummaryBar = -1;

struct EvaluationOptions {
  bool ignoresCase = false;
  int level = kNoSummaryBar;  // of the summary bar that is tested
  int baseYear = -1;
};

struct Verdict {
  bool passes = true;
  MissingDates missingDates = MissingDates::none;
};

// Reads only the fields that decide. Without subconditions every object passes.
Verdict evaluate(const RyFilterValueArr& condition, const FilterSubject& object,
                 const EvaluationOptions& options = {});

}  // namespace app
