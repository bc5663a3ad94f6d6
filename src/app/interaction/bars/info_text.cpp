#include "app/interaction/bars/info_text.h"

#include "app/model/chart/bar_chart.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/settings_data.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/project.h"

namespace app {
namespace {

// A format can also tell how far the date lies from the reference; see TimeAttr::referenceTime.
Text writeDate(RyBarChart& chart, uint32_t date, TextView format, uint32_t reference) {
  GfTime time(chart.getGfProject(), TimeKind::moment);
  time.set(TimeAttr::seconds, date);
  time.set(TimeAttr::shownDateFormat, format);
  if (reference != 0) time.set(TimeAttr::referenceTime, reference);
  return time.get(TimeAttr::shownText);
}

}  // namespace

Text writeInfoText(RyBarChart& chart, DateSpan bar) {
  const RyLayoutAttributesData& layout = chart.getLayoutAttributesData();
  const Text& referenceDate = layout.getInfoWindowReferenceDate();
  const uint32_t reference = layout.getInfoWindowUseReferenceDate() && !referenceDate.empty()
                                 ? RyTool::dateStringToULong(chart.getGfProject(), referenceDate)
                                 : 0;
  const struct {
    InfoWindowText which;
    uint32_t date;
    uint32_t reference;
  } lines[] = {{InfoWindowText::startDate, bar.start, reference},
               {InfoWindowText::centerDate, bar.start + (bar.end - bar.start) / 2, reference},
               {InfoWindowText::endDate, bar.end, reference},
               {InfoWindowText::duration, bar.end, bar.start}};
  Text text;
  for (const auto& [which, date, from] : lines) {
    const Text format = layout.getInfoWindowOutputFormat(which);
    if (!format.empty())
      text += (text.empty() ? u"" : u"\n") + writeDate(chart, date, format, from);
  }
  if (!text.empty()) return text;
  const Text format = chart.getGlobalDataHolder().getSettingsData().getDateOutputFormat();
  return writeDate(chart, bar.start, format, 0) + u" – " + writeDate(chart, bar.end, format, 0);
}

}  // namespace app
