/*
 * Builds the texts that differ from page to page, from the settings and the current state of the
 * chart's output. Placeholders are replaced in a fixed order: numbers, date, then page variables.
 * The line at the foot is gathered in parts, which a caller can use one by one or joined. The
 * output must already stand on the page in question, since number and place are read from it at
 * the time of the call.
 */
#include "engine/core/output/page_texts.h"

#include <string>
#include <utility>

#include "engine/core/chart/chart.h"
#include "engine/core/data/data_container.h"
#include "engine/core/output/chart_output.h"
#include "foundation/time/date_format.h"
#include "foundation/time/time.h"

namespace engine {
namespace {

KlString numberText(int32_t number) { return KlString(std::to_string(number)); }

KlString getCurrentDateText(KlSystem* system) {
  return Local<KlDateFormat>(system, u"TS", false).timeToString(KlTime(system).value());
}

// Replaces in place, from left to right. In "a{PAGEVAR3}b" the opening is at 1, the number at 9
// and the brace at 10, so 10 characters are removed at 1 and entry 3 is put there.
void expandPageVariables(KlString& text, const YcStoredDC& variables) {
  constexpr std::u16string_view opening = u"{PAGEVAR";
  for (int start = text.find(opening); start >= 0; start = text.find(opening, start)) {
    const int number = start + int(opening.size());
    const int end = text.find(u"}", number);
    // Covers a missing closing brace as well as an empty number. Such text stays as it is, and the
    // search goes on behind the opening, or it would find the same one again.
    if (end <= number) {
      start = number;
      continue;
    }
    const int32_t variable = text.subString(number, end - number).toLong();
    const std::u16string_view value = variables.getSubString(variable);
    text.remove(start, end + 1 - start);
    text.insertString(start, value);
    // Goes on behind the inserted value. A value that contains its own placeholder would otherwise
    // be expanded without end.
    start += int(value.length());
  }
}

KlString pageNumberText(const ChartOutput& output) {
  const auto joined = [](int32_t first, const char* between, int32_t second) {
    return KlString(std::to_string(first) + between + std::to_string(second));
  };
  const PerAxis<int32_t> place = output.getPagePlace();
  switch (output.settings().numbering) {
    case PageNumbering::pageOfPages:
      return joined(output.getCurrentPage(), "/", output.getPageCount());
    case PageNumbering::rowAndColumn:
      return joined(place.row, ".", place.column);
    case PageNumbering::columnAndRow:
      return joined(place.column, ".", place.row);
    // Other kinds of numbering give an empty text, for which PageLine::text leaves out the gap.
    default:
      return {};
  }
}

}  // namespace

KlString expandPagePlaceholders(YcChart& chart, std::u16string_view text) {
  const ChartOutput& output = chart.output();
  const std::pair<std::u16string_view, int32_t> numbers[] = {
      {u"{PAGE}", output.getCurrentPage()},
      {u"{NUMPAGES}", output.getPageCount()},
      {u"{ROW}", output.getPagePlace().row},
      {u"{COLUMN}", output.getPagePlace().column},
  };
  KlString expanded = text;
  for (const auto& [placeholder, number] : numbers) {
    expanded.replaceAll(placeholder, numberText(number));
  }
  if (expanded.find(u"{DATE}") >= 0) {
    expanded.replaceAll(u"{DATE}", getCurrentDateText(chart.getSystem()));
  }
  // Comes last, so that a {PAGE} within a variable's value is kept as text, while {PAGEVAR{ROW}}
  // picks entry 2 on a page in row 2.
  expandPageVariables(expanded, chart.getPageVariables());
  return expanded;
}

KlString PageLine::text() const {
  KlString line = number;
  // The gap is set just between two texts that aren't empty: without a number, the line begins
  // directly with the description.
  const auto add = [&line](std::u16string_view gap, const KlString& text) {
    if (!line.isEmpty() && !text.isEmpty()) line.append(gap);
    line.append(text);
  };
  add(u" ", description);
  add(u"  ", date);
  return line;
}

PageLine pageLineOf(YcChart& chart) {
  const PageSettings& settings = chart.output().settings();
  PageLine line;
  if (settings.showsPageNumbers) line.number = pageNumberText(chart.output());
  if (settings.showsDescription) {
    line.description = expandPagePlaceholders(chart, settings.description);
  }
  if (settings.showsDate) {
    // An empty date line stands for the bare date. One without %1 is shown unchanged, with no date
    // in it.
    line.date = settings.dateLine.isEmpty() ? KlString("%1") : settings.dateLine;
    line.date.replaceAll(u"%1", getCurrentDateText(chart.getSystem()));
  }
  return line;
}

}  // namespace engine
