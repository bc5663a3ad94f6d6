/*
 * Rewrites one row of an export in place. convert empties date placeholders and a fixed set of
 * columns, shortens durations, and then hands the row to numberTask. That one carries state from
 * row to row: the current project, the main project's last task number, and the task each
 * sub-project hangs under. Rows must therefore come in file order, with a sub-project's row in the
 * main project before its own tasks.
 */
#include "app/data/interface/project_export.h"

#include <utility>

namespace app {
namespace {

constexpr std::size_t kProjectColumn = 0;
constexpr std::size_t kTaskNumberColumn = 6;
constexpr std::size_t kSubProjectColumn = 124;
constexpr std::size_t kDroppedColumns[] = {21, 25, 28, 31, 32, 63, 87, 208};

constexpr std::size_t kNoCodeColumn = Text::npos;
struct DurationColumn {
  std::size_t value;
  std::size_t code = kNoCodeColumn;  // of its unit
};
// Ascending by value column, because convert stops at the first one that lies beyond the row.
constexpr DurationColumn kDurationColumns[] = {
    {4},        {5},        {7},        {9},        {11},       {13},       {14},       {36},
    {41},       {43, 44},   {45},       {46},       {47, 48},   {50, 51},   {71},       {72},
    {73},       {74},       {80},       {81},       {148, 178}, {149, 179}, {150, 180}, {151, 181},
    {152, 182}, {153, 183}, {154, 184}, {155, 185}, {156, 186}, {157, 187}};

struct DurationUnit {
  char16_t letter;  // with which its English or German word begins; 'i' for minutes
  int code;
  char16_t suffix;
};
constexpr int kDayCode = 7;
constexpr int kEstimatedCode = 1;
constexpr int kElapsedCode = 32;
// The codes are odd and below 32, so adding the estimated and elapsed codes never makes two cases
// collide.
constexpr DurationUnit kDurationUnits[] = {
    {u'i', 1, u'm'},        {u'm', 3, u'M'},        {u'h', 5, u'h'}, {u's', 5, u'h'},
    {u'd', kDayCode, u'd'}, {u't', kDayCode, u't'}, {u'w', 9, u'W'}};

// "mi" has to be told from months first, as both begin with "m". An unknown letter becomes its own
// suffix and counts as days.
DurationUnit durationUnitOf(TextView word) {
  const char16_t letter = word.starts_with(u"mi") ? u'i' : word.empty() ? u'd' : word[0];
  for (const DurationUnit& unit : kDurationUnits) {
    if (unit.letter == letter) return unit;
  }
  return {letter, kDayCode, letter};
}

// "3 days" becomes "3d". Answers the code of the unit; none for a value without one.
Text shortenDuration(Text& value) {
  const std::size_t blank = value.find(u' ');
  if (blank == value.npos) return {};
  // Three letters suffice for the elapsed mark and "mi": "3 fMin?" yields "fmi", so the value
  // becomes "3m" and the code 1 + 1 + 32 = 34.
  Text word = value.substr(blank + 1, 3);
  for (char16_t& letter : word) {
    if (letter >= u'A' && letter <= u'Z') letter += u'a' - u'A';
  }
  const bool elapsed = word.starts_with(u'f');
  // Must be read before the value is cut at the blank, which drops the question mark.
  const bool estimated = value.ends_with(u'?');
  const DurationUnit unit = durationUnitOf(TextView(word).substr(elapsed ? 1 : 0));

  value.resize(blank);
  if (value != u"0") value += unit.suffix;
  return toText(unit.code + (estimated ? kEstimatedCode : 0) + (elapsed ? kElapsedCode : 0));
}

}  // namespace

void ProjectExportConverter::convert(const GqTableInfo& table, CsvRow& values) {
  for (std::size_t column = 0; column < values.size(); ++column) {
    const bool isDate = table.fields()[column].type == DataFieldType::dateTime;
    if (isDate && (values[column] == u"NA" || values[column] == u"NV")) values[column].clear();
  }
  for (const std::size_t column : kDroppedColumns) {
    if (column < values.size()) values[column].clear();
  }
  for (const auto [value, code] : kDurationColumns) {
    if (value >= values.size()) break;
    Text unit = shortenDuration(values[value]);
    // A value without a unit empties its code column too.
    if (code < values.size()) values[code] = std::move(unit);
  }
  numberTask(values);
}

void ProjectExportConverter::numberTask(CsvRow& values) {
  const auto has = [&](std::size_t column) {
    return column < values.size() && !values[column].empty();
  };
  if (has(kProjectColumn)) project_ = values[kProjectColumn];
  if (std::exchange(isFirstTask_, false)) mainProject_ = project_;

  // If task "4" of the main project names "C:\plans\Cellar.mpp", "4" is kept under "Cellar", and
  // task "1.2" of project "Cellar" later becomes "4.1.2". Rows of sub-projects register nothing,
  // so projects nested in them keep their own numbers.
  if (project_ == mainProject_) {
    if (has(kTaskNumberColumn)) taskNumber_ = values[kTaskNumberColumn];
    if (has(kSubProjectColumn)) {
      taskOfSubProject_[Text(projectNameOf(values[kSubProjectColumn]))] = taskNumber_;
    }
  } else if (const auto task = taskOfSubProject_.find(project_);
             task != taskOfSubProject_.end() && has(kTaskNumberColumn)) {
    values[kTaskNumberColumn].insert(0, task->second + u'.');
  }
}

TextView projectNameOf(TextView path) {
  constexpr TextView kExtension = u".mpp";
  path.remove_prefix(path.rfind(u'\\') + 1);
  // The minimum keeps a name shorter than the extension from wrapping below zero.
  const std::size_t stem = path.size() - std::min(path.size(), kExtension.size());
  return equalIgnoringCase(path.substr(stem), kExtension) ? path.substr(0, stem) : path;
}

}  // namespace app
