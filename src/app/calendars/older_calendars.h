#pragma once

namespace app {

class KlBAIniFile;

// Older configurations keep the profiles and intervals of a calendar as keys of the calendar's own
// section: "Profile1", "Profile1Interval1", "CalendarInterval1". This gives each of them a section.
void convertOlderCalendars(KlBAIniFile& file);

}  // namespace app
