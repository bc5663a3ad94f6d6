/*
 * Finds the zone of the process and turns its POSIX rule into biases and daylight saving moments.
 * The setting leads to a compiled zone file that ends with such a rule, or is itself parsed when
 * no file yields one. The reader remembers a failure, so the parser can ask once after several
 * steps. A failure up to the standard offset gives nothing, a later one a zone without daylight
 * saving.
 */
#include "foundation/time/time_zone.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>
#include <utility>

#include "foundation/core/characters.h"

namespace foundation {
namespace {

// Takes the parts of a rule from the front of its text; a part that is missing ends the reading.
class RuleReader {
 public:
  explicit RuleReader(std::string_view text) : rest_(text) {}

  bool isDone() const { return rest_.empty(); }
  bool failed() const { return failed_; }
  bool isAtNumber() const {
    return !rest_.empty() &&
           (isDigit(rest_.front()) || rest_.front() == '-' || rest_.front() == '+');
  }

  bool accept(char c) {
    if (rest_.empty() || rest_.front() != c) return false;
    rest_.remove_prefix(1);
    return true;
  }
  void expect(char c) { failed_ |= !accept(c); }

  int number() {
    if (rest_.empty() || !isDigit(rest_.front())) failed_ = true;
    int value = 0;
    // Stops once the value reaches 1000, so it cannot pass 9999 and the sums made from it stay
    // small.
    for (; !rest_.empty() && isDigit(rest_.front()) && value < 1000; rest_.remove_prefix(1)) {
      value = value * 10 + rest_.front() - '0';
    }
    return value;
  }

  // "CET" or "<+03>".
  void name() {
    const bool quoted = accept('<');
    std::size_t length = 0;
    while (length < rest_.size() && (quoted ? rest_[length] != '>' : isLetter(rest_[length]))) {
      ++length;
    }
    if (length < 3) failed_ = true;
    rest_.remove_prefix(length);
    if (quoted) expect('>');
  }

  // "2", "-1:30" or "26:00:00", in minutes.
  int minutes() {
    // The sign applies to the whole sum: "-1:30" is −90, not −30.
    const bool negative = accept('-');
    if (!negative) accept('+');
    int value = number() * 60;
    if (accept(':')) value += number();
    if (accept(':')) number();
    return negative ? -value : value;
  }

  // "M3.5.0/3": month, week, weekday from 0 for Sunday, and the hour.
  DaylightRule change() {
    expect(',');
    expect('M');
    DaylightRule rule{};
    rule.month = static_cast<std::int16_t>(number());
    expect('.');
    rule.week = static_cast<std::int16_t>(number());
    expect('.');
    const int dayOfWeek = number();
    rule.dayOfWeek = static_cast<std::int16_t>(dayOfWeek ? dayOfWeek : 7);
    const int minutes = accept('/') ? this->minutes() : 2 * 60;
    rule.hour = static_cast<std::int16_t>(minutes / 60);
    rule.minute = static_cast<std::int16_t>(minutes % 60);
    return rule;
  }

 private:
  static constexpr bool isLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

  std::string_view rest_;
  bool failed_ = false;
};

// The last line of a compiled zone file is the rule for all years to come.
std::string ruleInFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string bytes{std::istreambuf_iterator<char>(file), {}};
  if (bytes.size() < 2 || bytes.back() != '\n') return "";
  // The search starts before the final line end and so finds the one that precedes the last line;
  // if there is none, npos + 1 wraps to 0, the start of the text.
  const std::size_t start = bytes.rfind('\n', bytes.size() - 2) + 1;
  return bytes.substr(start, bytes.size() - 1 - start);
}

}  // namespace

std::optional<TimeZone> parseTimeZone(std::string_view text) {
  RuleReader reader(text);
  reader.name();
  TimeZone zone;
  // POSIX gives what is added to local time to reach universal time, so "CET-1" means 60 minutes
  // ahead.
  zone.bias = -reader.minutes();
  if (reader.failed()) return std::nullopt;

  reader.name();
  int daylightBias = reader.isAtNumber() ? -reader.minutes() : zone.bias + 60;
  DaylightRule start = reader.change();
  DaylightRule end = reader.change();
  // The zone still has daylightBias 0 here, so "CET-1" alone ends as standard time all year.
  if (reader.failed() || !reader.isDone()) return zone;
  if (daylightBias < zone.bias) {  // Ireland calls its winter the time that is saved
    // "IST-1GMT0" gives 60 and 0. Swapped, standard time is 0, and the change that ended the
    // winter now starts daylight saving.
    std::swap(daylightBias, zone.bias);
    std::swap(start, end);
  }
  zone.daylightBias = zone.bias - daylightBias;
  zone.start = start;
  zone.end = end;
  return zone;
}

TimeZone readSystemTimeZone() {
  const char* variable = std::getenv("TZ");
  std::string zone = variable ? variable : "/etc/localtime";
  if (zone.starts_with(':')) zone.erase(0, 1);
  // A rule given in TZ normally names no file, so this is empty and the text itself is parsed.
  const std::string rule = ruleInFile(zone.starts_with('/') ? zone : "/usr/share/zoneinfo/" + zone);
  return parseTimeZone(rule.empty() ? zone : rule).value_or(TimeZone());
}

}  // namespace foundation
