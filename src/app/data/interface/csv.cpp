/*
 * Splits separated text into values and quotes values for writing, so that readRow can tell them
 * apart again. For a value that begins with a quote, readRow tries the strict reading, then the
 * loose one, then the plain one. An attempt that fails leaves the rest of the text untouched, so
 * the next starts at the same place. The position and the line number advance together, also over
 * line ends within quoted values.
 */
#include "app/data/interface/csv.h"

#include <algorithm>

namespace app {
namespace {

constexpr char16_t kQuote = u'"';
constexpr TextView kLineEnds = u"\r\n";
constexpr std::size_t kHeaderWordLength = 3;

bool beginsLikeHeader(TextView text) {
  return text.starts_with(u"CSV") || text.starts_with(u"MPX");
}

// Whether a value that has come this far is at its end.
bool endsValue(TextView rest, char16_t separator) {
  return rest.empty() || rest[0] == separator || rest[0] == u'\n' || rest[0] == u'\r';
}

int lineEndsIn(TextView text) {
  int count = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // CR LF counts once, at its LF: "a\r\nb\rc" has two line ends.
    count += text[i] == u'\n' || (text[i] == u'\r' && !text.substr(i + 1).starts_with(u'\n'));
  }
  return count;
}

// The text has to end in a line end. splitRecordText keeps to that, as it only asks while more
// text follows the row it has read.
TextView lineEndOf(TextView line) {
  return line.substr(line.size() - (line.ends_with(kLineEnds) ? 2 : 1));
}

// Not what stands in a value, such as "CSV-1.2".
bool canSeparate(char16_t unit) {
  const char16_t letter = foldCase(unit);
  return !isDigit(unit) && (letter < u'A' || letter > u'Z') &&
         TextView(u"-_./: \"").find(unit) == TextView::npos;
}

}  // namespace

TextView GqCSVLineParser::readLine() {
  ++lineNumber_;
  return takeLine(rest_);
}

void GqCSVLineParser::readRow(char16_t separator, CsvRow& row, std::vector<TextView>* cells) {
  row.clear();
  if (cells) cells->clear();
  // The step drops a separator, and a value follows even if nothing is left: "a;b;" gives "a", "b"
  // and "". So a row has at least one value, also for an empty line.
  for (;; rest_.remove_prefix(1)) {
    Text& value = row.emplace_back();
    const TextView start = rest_;
    const bool quoted = rest_.starts_with(kQuote) &&
                        (readWellQuoted(separator, value) || readLooselyQuoted(separator, value));
    if (!quoted) readPlain(separator, value);
    if (cells) cells->push_back(start.substr(0, start.size() - rest_.size()));
    if (!rest_.starts_with(separator)) break;
  }
  readLine();
}

bool GqCSVLineParser::readWellQuoted(char16_t separator, Text& value) {
  std::size_t close = rest_.find(kQuote, 1);
  // Skips doubled quotes. In "a""b" the quote at 2 has another behind it, so the search goes on at
  // 4 and finds the closing one at 5.
  while (close != rest_.npos && rest_.substr(close + 1).starts_with(kQuote)) {
    close = rest_.find(kQuote, close + 2);
  }
  if (close == rest_.npos || !endsValue(rest_.substr(close + 1), separator)) return false;

  value = replaceAll(rest_.substr(1, close - 1), u"\"\"", u"\"");
  // readRow counts just the line end behind the row, so those inside the value are added here.
  lineNumber_ += lineEndsIn(value);
  rest_.remove_prefix(close + 1);
  return true;
}

// Here every quote switches between inside and outside.
bool GqCSVLineParser::readLooselyQuoted(char16_t separator, Text& value) {
  // Takes "say "hi" now" as say "hi" now: the quotes around hi leave and enter again, and the last
  // one stands right before the separator. A separator inside doesn't end the value.
  const auto isLineEnd = [&](std::size_t place) {
    return place == rest_.size() || rest_[place] == u'\n' || rest_[place] == u'\r';
  };
  std::size_t end = 0;
  for (bool inside = false; !isLineEnd(end) && (inside || rest_[end] != separator); ++end) {
    inside ^= rest_[end] == kQuote;
  }
  // A single quote can't be both the opening and the closing one; it is left to readPlain.
  if (end < 2 || rest_[end - 1] != kQuote) return false;
  value = rest_.substr(1, end - 2);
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
    // Taken before the next row is read, since it has to end with the break between the two.
    // "a;b\nc;d" becomes "a", "b\nc" and "d".
    const TextView read = text.substr(0, text.size() - parser.rest().size());
    parser.readRow(separator, more);
    values.back().append(lineEndOf(read)).append(more.front());
    values.insert(values.end(), more.begin() + 1, more.end());
  }
  return values;
}

bool needsQuotes(TextView value, char16_t separator, bool isFirst) {
  const char16_t special[] = {separator, kQuote, u'\r', u'\n'};
  return value.find_first_of(special, 0, std::size(special)) != value.npos ||
         (isFirst && (value.starts_with(kTableMark) || beginsLikeHeader(value)));
}

Text inQuotes(TextView value) { return kQuote + replaceAll(value, u"\"", u"\"\"") + kQuote; }

void appendCsvRow(Text& text, std::span<const Text> values, char16_t separator,
                  TextView alsoQuoted) {
  for (const Text& value : values) {
    // Compared by address, as a later value may equal the first.
    const bool isFirst = &value == values.data();
    if (!isFirst) text += separator;
    if (needsQuotes(value, separator, isFirst) || value.find_first_of(alsoQuoted) != value.npos) {
      text += inQuotes(value);
    } else {
      text += value;
    }
  }
}

std::optional<CsvHeader> parseHeader(TextView line) {
  if (!beginsLikeHeader(line) || line.size() == kHeaderWordLength) return std::nullopt;
  line.remove_prefix(kHeaderWordLength);
  const char16_t separator = line[0];
  if (!canSeparate(separator)) return std::nullopt;
  // With "CSV;Generated;1.1;ANSI" the character behind the word is ";", which occurs three times,
  // and the program is "Generated". Fewer than three make it an ordinary line.
  if (std::count(line.begin(), line.end(), separator) < 3) return std::nullopt;
  return CsvHeader{separator, Text(line.substr(1, line.find(separator, 1) - 1))};
}

}  // namespace app
