/*
 * Writes the text of the info window for a bar. Each line that has a format in the layout is
 * written by the engine's time object and then offered to the application, which may replace it.
 * If nothing comes of that, the start and the end are written in the general date format.
 */
#include "app/interaction/bars/info_text.h"

#include "app/base/dates/date_format.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/date_texts.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/settings_data.h"
#include "app/settings/text_entries.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/project.h"

namespace app {
namespace {

constexpr int kStartText = 25085, kEndText = 25086, kDurationText = 25087, kDateText = 25088;

// A format can also tell how far the date lies from the reference; see TimeAttr::referenceTime.
Text writeDate(RyBarChart& chart, uint32_t date, TextView format, uint32_t reference) {
  GfTime time(chart.getGfProject(), TimeKind::moment);
  time.set(TimeAttr::seconds, date);
  time.set(TimeAttr::shownDateFormat, format);
  // A reference of 0 means that there is none, and the attribute stays untouched.
  if (reference != 0) time.set(TimeAttr::referenceTime, reference);
  return time.get(TimeAttr::shownText);
}

}  // namespace

Text writeInfoText(RyBarChart& chart, DateSpan bar) {
  const RyLayoutAttributesData& layout = chart.getLayoutAttributesData();
  const Text& referenceDate = layout.getInfoWindowReferenceDate();
  // The reference date counts only if it is switched on and a text is given for it.
  const uint32_t reference = layout.getInfoWindowUseReferenceDate() && !referenceDate.empty()
                                 ? RyTool::dateStringToULong(chart.getGfProject(), referenceDate)
                                 : 0;
  // The duration is written as the end date with the start as its reference, so the same function
  // serves all lines. For a bar from 100 to 160 the centre is 100 + 60 / 2 = 130, which can't
  // overflow as the sum of both could.
  const struct {
    InfoWindowText which;
    int textId;  // by which the application may write it in its own way
    uint32_t date;
    uint32_t reference;
  } lines[] = {
      {InfoWindowText::startDate, kStartText, bar.start, reference},
      {InfoWindowText::centerDate, kDateText, bar.start + (bar.end - bar.start) / 2, reference},
      {InfoWindowText::endDate, kEndText, bar.end, reference},
      {InfoWindowText::duration, kDurationText, bar.end, bar.start}};
  const auto write = [&](int textId, uint32_t date, TextView format, uint32_t from) {
    Text text = writeDate(chart, date, format, from);
    chart.getGlobalDataHolder().getTextEntryHandler()->retrieveSuppliedText(TextContext::infoWindow,
                                                                            textId, text);
    return text;
  };
  Text text;
  for (const auto& [which, textId, date, from] : lines) {
    Text format = layout.getInfoWindowOutputFormat(which);
    // Only the duration's format is converted, and before the test for emptiness, so the converted
    // one decides whether there is a line.
    if (which == InfoWindowText::duration) format = KlBATool::withPlainWords(format);
    if (!format.empty()) text += (text.empty() ? u"" : u"\n") + write(textId, date, format, from);
  }
  if (!text.empty()) return text;
  Text format = chart.getGlobalDataHolder().getSettingsData().getDateOutputFormat();
  // The format passes through both dates, so what the start changes in it is kept for the end, and
  // both are written in one form.
  for (const uint32_t date : {bar.start, bar.end}) {
    const std::chrono::seconds shown(RyTool::convertFromDateSeconds(chart.getGfProject(), date));
    format = formWithTime(format, std::chrono::local_seconds(shown));
  }
  return write(kStartText, bar.start, format, 0) + u" – " + write(kEndText, bar.end, format, 0);
}

}  // namespace app
