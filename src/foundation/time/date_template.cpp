/*
 * Takes a date format apart into plain text and the tokens that mark its fields. parseDateTemplate
 * first lets withPatterns replace "TS" and "TT" by patterns translated from the operating system's
 * letters, then feeds the result letter by letter to takeLastLetter, which opens or lengthens
 * tokens. What one letter leaves as `previous` decides what the next may join. Token positions
 * refer to the finished text, in which backslashes and "/e" no longer occur.
 */
#include "foundation/time/date_template.h"

#include <algorithm>
#include <optional>

#include "foundation/core/characters.h"

namespace foundation {
namespace {

// Translates an operating system's pattern into the letters of date formats.
std::u16string translate(std::u16string_view pattern) {
  struct Letters {
    std::u16string_view from;
    std::u16string_view to;
  };
  // The first match wins, so longer runs must stand before their own beginnings, or "MMM" would be
  // taken as "MM" and "M". "yyyy" matches "yy" twice and becomes "YYYY". The two hour letters swap
  // case, because here h counts to 24 and H to twelve.
  static constexpr Letters table[] = {
      {u"MMMM", u"TM"}, {u"dddd", u"TD"}, {u"MMM", u"MMM"}, {u"ddd", u"DDD"}, {u"yy", u"YY"},
      {u"ss", u"ss"},   {u"mm", u"mm"},   {u"MM", u"MM"},   {u"HH", u"hh"},   {u"hh", u"HH"},
      {u"dd", u"DD"},   {u"tt", u"TH"},   {u"M", u"MM"},    {u"d", u"DD"},    {u"h", u"HH"},
      {u"H", u"hh"},    {u"m", u"mm"},    {u"s", u"ss"},
  };
  std::u16string translated;
  for (bool isQuoted = false; !pattern.empty();) {
    const auto* letters = std::find_if(std::begin(table), std::end(table), [&](const Letters& l) {
      return !isQuoted && pattern.starts_with(l.from);
    });
    if (letters != std::end(table)) {
      translated += letters->to;
      pattern.remove_prefix(letters->from.size());
      continue;
    }
    if (pattern.front() == u'\'') {
      isQuoted = !isQuoted;
    } else {
      // Quoted letters are escaped one by one so that the parser does not take them for fields: "d
      // 'de' MMMM" becomes "DD \d\e TM".
      if (isQuoted) translated += u'\\';
      translated += pattern.front();
    }
    pattern.remove_prefix(1);
  }
  return translated;
}

std::u16string withPatterns(std::u16string_view format, const DatePatterns& patterns) {
  std::u16string result;
  while (!format.empty()) {
    if (format.starts_with(u"TS") || format.starts_with(u"TT")) {
      result += translate(format[1] == u'S' ? patterns.shortDate : patterns.time);
      format.remove_prefix(2);
      continue;
    }
    // A backslash is copied together with the sign behind it, so an escaped T cannot begin "TS" or
    // "TT". The limit covers a backslash at the very end.
    const std::size_t length =
        std::min<std::size_t>(format.front() == u'\\' ? 2 : 1, format.size());
    result += format.substr(0, length);
    format.remove_prefix(length);
  }
  return result;
}

std::optional<DateField> fieldOf(char16_t letter) {
  // In the order of DateField; N is another letter for the minute.
  constexpr std::u16string_view letters = u"YQMWDhHmNsXx";
  // N has the index 8, which DateField does not name, so it must be caught before the cast.
  if (letter == u'N') return DateField::minute;
  const std::size_t index = letters.find(letter);
  if (index == letters.npos) return std::nullopt;
  return static_cast<DateField>(index);
}

DateField counterField(char16_t digit) {
  return static_cast<DateField>(static_cast<int>(DateField::counter0) + digit - u'0');
}

// Makes the last letter of the text part of a token, unless it stands for itself. Answers what the
// next letter may join.
char16_t takeLastLetter(DateTemplate& result, char16_t previous) {
  std::vector<DateToken>& tokens = result.tokens;
  const char16_t letter = result.text.back();
  const std::size_t position = result.text.size() - 1;
  const std::optional<DateField> field = fieldOf(letter);
  // This test comes first, or the M of "TM" would open a month token without prefix. The token
  // also covers the T, which is already in the text. Returning 0 keeps a further M from
  // lengthening it.
  if (previous == u'T' && (field || letter == u'L')) {
    tokens.push_back({field.value_or(DateField::longDate), true, position - 1, 2});
    return 0;
  }
  if (previous == u'C' && isDigit(letter)) {
    // The digit is an offset from counter0: "C3" gives the value 18.
    tokens.push_back({counterField(letter), true, position - 1, 2});
  } else if (previous == letter && !tokens.empty() &&
             tokens.back().position + tokens.back().length == position) {
    // The last token must end right before this letter. Otherwise the second sign of a repeated
    // literal, as in "D--", could lengthen a field it does not belong to.
    ++tokens.back().length;
  } else if (field) {
    tokens.push_back({*field, false, position, 1});
  }
  return letter;
}

// Locales have no long date without a time, but it has the order of the short one.
std::u16string inWords(const std::u16string& shortDate) {
  if (shortDate.starts_with(u'y')) return shortDate + u" dddd";
  if (shortDate.starts_with(u'M')) return u"dddd, MMMM d, yyyy";
  return shortDate.find(u'.') == shortDate.npos ? u"dddd, d MMMM yyyy" : u"dddd, d. MMMM yyyy";
}

}  // namespace

const DateToken* DateTemplate::find(DateField field) const {
  // Searches from the back, so of several tokens for a field the last one is found.
  const auto found = std::find_if(tokens.rbegin(), tokens.rend(), [field](const DateToken& token) {
    return token.field == field && !token.isPrefixed;
  });
  return found == tokens.rend() ? nullptr : &*found;
}

DatePatterns DatePatterns::usualIn(Language language, locale_t locale) {
  const std::u16string usual = language == Language::german ? u"dd.MM.yyyy" : u"M/d/yyyy";
  // Only the date follows the locale; the time pattern is the same for all.
  const std::u16string date = isPlainLocale(locale) ? usual : patternOfLocale(D_FMT, locale);
  return {date, u"HH:mm:ss", inWords(date)};
}

DateTemplate parseDateTemplate(std::u16string_view format, const DatePatterns& patterns) {
  const std::u16string source = withPatterns(format, patterns);
  DateTemplate result;
  char16_t previous = 0;  // the letter that the next one may join; 0 when it may not
  for (std::size_t i = 0; i < source.size(); ++i) {
    if (source[i] == u'\\') {
      // An escaped sign goes into the text without a look at its meaning, and nothing may join it.
      // A backslash at the end of the format adds nothing.
      if (++i < source.size()) result.text += source[i];
      previous = 0;
    } else if (source[i] == u'e' && previous == u'/') {
      // The slash was taken as a literal one step earlier and has to leave the text again. An
      // escaped slash sets `previous` to 0, so it does not lead here.
      result.text.pop_back();
      result.endOfPeriod = true;
      previous = 0;
    } else {
      result.text += source[i];
      previous = takeLastLetter(result, previous);
    }
  }
  return result;
}

}  // namespace foundation
