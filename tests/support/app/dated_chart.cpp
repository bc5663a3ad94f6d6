/*
 * Sets the chart fixture in January 2024 with a fixed time zone, and converts between short
 * written times and the engine's seconds. It also measures whether objects stay behind in the
 * engine, and whether a handler's last element survives being written out and read back. Those two
 * checks change the handler they are given.
 */
#include "support/app/dated_chart.h"

#include <algorithm>
#include <deque>

#include "app/base/configuration/ini_file.h"
#include "app/elements/handler.h"
#include "app/elements/portable_text.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"

namespace support {
namespace {

using namespace app;

constexpr TextView kJanuary =
    uR"(
[Settings]
ErrorHandler=1
ObserveDST=YES
DSTAutomatism=NO
TimeZoneBias=-60
DSTStartDateAndTime=3,5,7,2,0
DSTEndDateAndTime=10,5,7,3,0
[ProjectData]
ProjectStart=01.01.2024;00:00:00;
ProjectEnd=31.01.2024;00:00:00;
)";

// Added to a day of January it gives a day for planDay(): 1 January becomes -1154, which is 1155
// days before 1 March 2027.
constexpr int kPlanDayBeforeJanuary = -1155;

// The handler must not be empty, as the index would be -1.
RyAttribute& lastOf(RyHandler& handler) {
  int index = handler.size() - 1;
  return *handler.getNextElement(index);
}

}  // namespace

// The test's changes follow January's settings, so its own values for the same keys are written
// last.
DatedChart::DatedChart(TextView changes, TextView configuration)
    : ChartFixture(
          Texts{.changes = Text(kJanuary) + Text(changes), .configuration = configuration}) {}

// "05.01. 14:00" becomes "05.01.2024 14:00" and then "05.01.2024;14:00:00;", the form the engine
// parses. "05.01." alone means midnight.
uint32_t DatedChart::at(std::string_view time) const {
  std::string full(time);
  if (full.size() == 6 || full[6] == ' ') full.insert(6, "2024");
  if (full.size() == 10) full += " 00:00";
  full[10] = ';';
  return RyTool::dateStringToULong(project(), fromUtf8(full + ":00;"));
}

// Undoes at(): seconds are cut off, then a midnight time and the year 2024 are left out. A result
// too short to hold date and time is returned as it is.
std::string DatedChart::text(uint32_t time) const {
  std::string full = toUtf8(RyTool::dateULongToString(project(), time)).substr(0, 16);
  if (full.size() < 16) return full;
  full[10] = ' ';
  if (full.ends_with("00:00")) full.resize(10);
  return full.substr(6, 4) == "2024" ? full.erase(6, 4) : full;
}

Task DatedChart::task(Text id, int startDay, int endDay, int value, Text team) {
  return {.id = std::move(id),
          .start = kPlanDayBeforeJanuary + startDay,
          .end = kPlanDayBeforeJanuary + endDay,
          .done = value,
          .team = std::move(team)};
}

// The probes are held together so that each takes another handle, filling the gaps left by
// released ones. There must be more probes than gaps, or objects left behind would not raise the
// highest handle. A test compares the results of two calls.
Handle DatedChart::highestFreeHandle() const {
  constexpr int kMoreThanAreFree = 500;
  std::deque<GfInterval> probes;
  Handle highest = 0;
  for (int i = 0; i < kMoreThanAreFree; ++i) {
    highest = std::max(highest, probes.emplace_back(project()).getHandle());
  }
  return highest;
}

Text savedText(RyHandler& handler) {
  KlBAIniFile ini = KlBAIniFile::scratch();
  handler.writeSettings(ini);
  return ini.getContents();
}

bool survivesSaving(RyHandler& handler) {
  // Reading replaces the elements, so the comparison needs a copy made beforehand, and the last
  // element is looked up anew.
  const std::unique_ptr<RyAttribute> before = handler.cloneElement(lastOf(handler));
  const Text saved = savedText(handler);
  KlBAIniFile ini = KlBAIniFile::scratch(saved);
  return handler.readSettings(ini) && lastOf(handler).isEqual(*before) &&
         savedText(handler) == saved;
}

bool survivesPortableText(RyHandler& handler) {
  const Text saved = savedText(handler);
  // The text has to be taken before the element is deleted. Comparing the whole saved text
  // afterwards also covers the handler's other elements.
  const ExportedElement exported = getElementAsText(handler, lastOf(handler).getName());
  handler.deleteElement(lastOf(handler));
  return createElementFromText(handler, exported.text).element && savedText(handler) == saved;
}

}  // namespace support
