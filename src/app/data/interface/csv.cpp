#include "app/data/interface/csv.h"

#include <algorithm>

namespace app {
namespace {

constexpr char16_t kQuote = u'"';
constexpr std::size_t kHeaderWordLength = 3;

bool beginsLikeHeader(TextView text) {
  return text.starts_with(u"CSV") || text.starts_with(u"MPX");
}

// Whether a value that has come this far is at its end.
bool endsValue(TextView rest, char16_t separator) {
  return rest.empty() || rest[0] == separator || rest[0] == u'\n' || rest.starts_with(u"\r\n") ||
         rest == u"\r";
}

bool needsQuotes(TextView value, char16_t separator, bool isFirst) {
  const char16_t special[] = {separator, kQuote, u'\r', u'\n'};
  return value.find_first_of(special, 0, std::size(special)) != value.npos ||
         (isFirst && (value.starts_with(kTableMark) || beginsLikeHeader(value)));
}

}  // namespace

TextView GqCSVLineParser::peekLine() const {
  TextView line = rest_.substr(0, rest_.find(u'\n'));
  if (line.ends_with(u'\r')) line.remove_suffix(1);
  return line;
}

TextView GqCSVLineParser::readLine() {
  const TextView line = peekLine();
  const std::size_t end = rest_.find(u'\n', line.size());
  rest_.remove_prefix(end == rest_.npos ? rest_.size() : end + 1);
  ++lineNumber_;
  return line;
}

void GqCSVLineParser::readRow(char16_t separator, CsvRow& row) {
  row.clear();
  for (;; rest_.remove_prefix(1)) {
    Text& value = row.emplace_back();
    const bool quoted = rest_.starts_with(kQuote) &&
                        (readWellQuoted(separator, value) || readLooselyQuoted(separator, value));
    if (!quoted) readPlain(separator, value);
    if (!rest_.starts_with(separator)) break;
  }
  readLine();
}

bool GqCSVLineParser::readWellQuoted(char16_t separator, Text& value) {
  std::size_t close = rest_.find(kQuote, 1);
  while (close != rest_.npos && rest_.substr(close + 1).starts_with(kQuote)) {
    close = rest_.find(kQuote, close + 2);
  }
  if (close == rest_.npos || !endsValue(rest_.substr(close + 1), separator)) return false;

  value = replaceAll(rest_.substr(1, close - 1), u"\"\"", u"\"");
  lineNumber_ += static_cast<int>(std::count(value.begin(), value.end(), u'\n'));
  rest_.remove_prefix(close + 1);
  return true;
}

// Here every quote switches between inside and outside.
bool GqCSVLineParser::readLooselyQuoted(char16_t separator, Text& value) {
  const TextView line = peekLine();
  std::size_t end = 0;
  for (bool inside = false; end < line.size() && (inside || line[end] != separator); ++end) {
    inside ^= line[end] == kQuote;
  }
  if (end < 2 || line[end - 1] != kQuote) return false;
  value = line.substr(1, end - 2);
  rest_.remove_prefix(end);
  return true;
}

void GqCSVLineParser::readPlain(char16_t separator, Text& value) {
  std::size_t end = 0;
  while (!endsValue(rest_.substr(end), separator)) ++end;
  value = rest_.substr(0, end);
  rest_.remove_prefix(end);
}

CsvRow splitRecordText(TextView text, char16_t separator) {
  GqCSVLineParser parser(text);
  CsvRow values;
  parser.readRow(separator, values);
  for (CsvRow more; !parser.atEnd();) {
    const TextView read = text.substr(0, text.size() - parser.rest().size());
    parser.readRow(separator, more);
    values.back().append(read.ends_with(u"\r\n") ? u"\r\n" : u"\n").append(more.front());
    values.insert(values.end(), more.begin() + 1, more.end());
  }
  return values;
}

void appendCsvRow(Text& text, std::span<const Text> values, char16_t separator,
                  TextView alsoQuoted) {
  for (const Text& value : values) {
    const bool isFirst = &value == values.data();
    if (!isFirst) text += separator;
    if (needsQuotes(value, separator, isFirst) || value.find_first_of(alsoQuoted) != value.npos) {
      text.append(1, kQuote).append(replaceAll(value, u"\"", u"\"\"")).append(1, kQuote);
    } else {
      text += value;
    }
  }
}

std::optional<CsvHeader> parseHeader(TextView line) {
  if (!beginsLikeHeader(line) || line.size() == kHeaderWordLength) return std::nullopt;
  line.remove_prefix(kHeaderWordLength);
  const char16_t separator = line[0];
  if (std::count(line.begin(), line.end(), separator) < 3) return std::nullopt;
  return CsvHeader{separator, Text(line.substr(1, line.find(separator, 1) - 1))};
}

}  // namespace app
