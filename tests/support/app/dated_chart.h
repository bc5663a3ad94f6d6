#pragma once

#include <string>

#include "support/app/chart_fixture.h"

namespace app {
class RyCalendarHandler;
class RyHandler;
}  // namespace app

namespace support {

// A chart of January 2024, which begins with a Monday, in Central European Time. The engine's
// errors reach the view.
class DatedChart : public ChartFixture {
 public:
  explicit DatedChart(app::TextView changes = {}, app::TextView configuration = kPlanConfiguration);

  // Times are written as "05.01. 14:00" in 2024, or in full as "05.01.2025 14:00".
  uint32_t at(std::string_view time) const;
  std::string text(uint32_t time) const;

  // A bar between the starts of two days of January, with `value` as its field "Done".
  static Task task(app::Text id, int startDay, int endDay, int value = 0, app::Text team = {});

  app::RyCalendarHandler& calendars() const { return project().getCalendarHandler(); }
  // Grows with each object that is left behind in the engine, as handles are used again.
  app::Handle highestFreeHandle() const;
};

// The sections that a handler writes into an empty configuration.
app::Text savedText(app::RyHandler& handler);

// Whether the last element comes back as it was: from saving and reading, and from its portable
// text. It has been replaced by then.
bool survivesSaving(app::RyHandler& handler);
bool survivesPortableText(app::RyHandler& handler);

}  // namespace support
