#include "app/base/dates/date_format.h"

#include <algorithm>

#include "app/base/texts/resource_text.h"
#include "foundation/core/characters.h"

namespace app::KlBATool {
namespace {

constexpr bool isLetter(char16_t unit) {
  return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
}

// Whether a component may be written with that many letters.
bool isRunAllowed(char16_t letter, std::size_t length) {
  switch (letter) {
    case u'D':
    case u'M':
      return length <= 3;
    case u'Y':
      return length == 2 || length == 4;
    case u'X':
    case u'x':
      return length == 1;
    default:
      return length == 2;
  }
}

bool isPartOfDate(char16_t letter) {
  return TextView(u"DMYWHhmsXx").find(letter) != TextView::npos;
}

// "YY or YYYY"
Text allowedRuns(char16_t letter) {
  constexpr std::size_t kLongest = 4;
  Text runs;
  for (std::size_t length = 1; length <= kLongest; ++length) {
    if (isRunAllowed(letter, length)) runs += (runs.empty() ? u"" : u" or ") + Text(length, letter);
  }
  return runs;
}

Text explainPart(TextView part, TextView allowed) {
  return formatText(
      u"\"%1\" is no part of a date, but %2 is. A letter that stands for itself needs a "
      u"backslash before it.",
      {part, allowed});
}

// Of a script whose words have several.
bool isLetterOfWord(char16_t unit) {
  constexpr char16_t kFirstOfEastAsia = 0x2E80;
  return foundation::isAlphanumeric(unit) && !isDigit(unit) && unit < kFirstOfEastAsia;
}

// As in the Swedish "född", but not as in "yyyy年" or "yyyyг".
bool areOfOneWord(char16_t a, char16_t b) {
  constexpr char16_t kFirstBehindLatin = 0x250;
  return isLetterOfWord(a) && isLetterOfWord(b) &&
         (a < kFirstBehindLatin) == (b < kFirstBehindLatin);
}

// "dd" or "yyyy", as many other systems have them, or "JJJJ", as people write it in other
// languages. In a word such as "added" they are letters. N and Q are parts, whatever their number.
bool isForeignPart(char16_t before, TextView run, TextView after) {
  const char16_t letter = run[0];
  const bool isEscaped = after.size() > 1 && after[0] == u'\\';
  const char16_t next = after.empty() ? u'\0' : after[isEscaped];
  const bool goesOn = areOfOneWord(letter, next) && (isEscaped || !isPartOfDate(next));
  return run.size() > 1 && isLetterOfWord(letter) && letter != u'N' && letter != u'Q' &&
         !areOfOneWord(before, letter) && !goesOn;
}

// What a format names, as far as it has been read.
class FormatParts {
 public:
  explicit FormatParts(bool inWords) : inWords_(inWords) {}

  // Takes the next part, or a letter that stands for itself. Answers why it can't be.
  std::optional<Text> take(TextView& format) {
    const char16_t letter = format.front();
    const char16_t next = format.size() > 1 ? format[1] : u'\0';
    const std::size_t run = std::min(format.find_first_not_of(letter), format.size());
    std::size_t length = 1;
    char16_t literal = u'\0';
    if (letter == u'\\') {
      length = 2;
      literal = next;
    } else if (letter == u'C') {
      if (!isDigit(next)) return explainPart(u"C", u"C0 to C9");
      length = 2;
    } else if (letter == u'T') {
      length = 2;
      if (!noteWords(next)) return explainPart(format.substr(0, length), u"TD, TM, TQ or TW");
    } else if (isPartOfDate(letter)) {
      length = run;
      if (!isRunAllowed(letter, length))
        return explainPart(format.substr(0, length), allowedRuns(letter));
      letters_ += letter;
    } else if (isForeignPart(literal_, format.substr(0, run), format.substr(run))) {
      const TextView part = format.substr(0, run);
      if (letter == u'd' || letter == u'y') return explainPart(part, allowedRuns(foldCase(letter)));
      if (!foreign_) foreign_ = explainPart(part, u"DD, MM or YYYY");
      literal = letter;
    } else {
      literal = letter;
    }
    literal_ = literal;
    format.remove_prefix(std::min(length, format.size()));
    return {};
  }

  // Why they are no date, once all have been taken.
  std::optional<Text> explainWhole(bool anyPart) const {
    const bool namesDayAndYear = names(u"D") && names(u"Y");
    if (namesDayAndYear && names(u"m") && !names(u"MhH"))
      return u"\"mm\" stands for the minutes, and MM for the month.";
    if (isWholeDate_ || (namesDayAndYear && names(u"M"))) return {};
    if (foreign_) return foreign_;
    if (hasTime_ && !hasDay_ && !names(u"D") && names(u"MY"))
      return u"\"TT\" stands for the time, and DD for the day.";
    if (anyPart) return {};
    return u"It has to name the day, the month and the year.";
  }

 private:
  bool names(TextView letters) const { return letters_.find_first_of(letters) != letters_.npos; }

  // Of a "T" and the letter behind it. False when they mean nothing.
  bool noteWords(char16_t letter) {
    if (letter == u'M') letters_ += letter;
    hasTime_ = hasTime_ || letter == u'T';
    hasDay_ = hasDay_ || letter == u'D';
    const bool isDate = letter == u'S' || (letter == u'L' && !inWords_);
    isWholeDate_ = isWholeDate_ || isDate;
    if (isDate || letter == u'\0') return isDate;
    return !inWords_ || TextView(u"TWYQMDhHms").find(letter) != TextView::npos;
  }

  const bool inWords_;
  Text letters_;  // of the parts of a date that it names
  bool isWholeDate_ = false;
  bool hasTime_ = false;
  bool hasDay_ = false;          // in words
  std::optional<Text> foreign_;  // why the first such part is none: in a whole date it is a text
  char16_t literal_ = u'\0';     // the last letter, if it stands for itself
};

}  // namespace

std::optional<Text> explainDateFormat(TextView format, KlBACheckDateFormatEnum mode) {
  using Mode = KlBACheckDateFormatEnum;
  if (format.empty()) return u"It is empty.";
  const bool inWords = mode == Mode::wholeDateInWords || mode == Mode::anyPartInWords;
  const bool anyPart = mode == Mode::anyPart || mode == Mode::anyPartInWords;
  FormatParts parts(inWords);
  while (!format.empty())
    if (std::optional<Text> reason = parts.take(format)) return reason;
  return parts.explainWhole(anyPart);
}

bool checkDateFormat(TextView format, KlBACheckDateFormatEnum mode) {
  return !explainDateFormat(format, mode);
}

Text withPlainWords(TextView format) {
  const auto beginsCounter = [&](std::size_t at) {
    return format[at] == u'C' && at + 1 < format.size() && isDigit(format[at + 1]);
  };
  Text plain;
  for (std::size_t at = 0; at < format.size();) {
    std::size_t end = at;
    while (end < format.size() && isLetter(format[end]) && !beginsCounter(end)) ++end;
    const TextView word = format.substr(at, end - at);
    const bool isPart =
        std::ranges::all_of(word, [](char16_t c) { return c == u'T' || isPartOfDate(c); }) &&
        checkDateFormat(word, KlBACheckDateFormatEnum::anyPartInWords);
    for (const char16_t letter : word) plain += isPart ? Text{letter} : Text{u'\\', letter};
    if (end == format.size()) break;
    const std::size_t length = format[end] == u'\\' || beginsCounter(end) ? 2 : 1;
    plain += format.substr(end, length);
    at = std::min(end + length, format.size());
  }
  return plain;
}

}  // namespace app::KlBATool
