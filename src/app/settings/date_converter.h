#pragma once

#include "app/settings/tools.h"
#include "wrapper/calendars.h"

namespace app::RyTool {

// One of the engine's times, for any number of conversions. That of a project knows the project's
// own names of months and weekdays. Texts have the client's date format.
class DateConverter : public GfTime {
 public:
  explicit DateConverter(const GfObject& context);

  // False for no date.
  bool setSeconds(uint32_t seconds, Seconds kind = Seconds::engine);
  uint32_t getSeconds(Seconds kind = Seconds::engine) const;

  // Empty for no date, and 0 for what is none.
  Text toText(uint32_t seconds);
  uint32_t toSeconds(TextView text);
};

}  // namespace app::RyTool
