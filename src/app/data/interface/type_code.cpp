/*
 * Translates between the type codes of a definition and the type, length, decimals and date format
 * of a field. Reading and writing share one table of letters, filtered by grammar, while dates
 * branch off into functions of their own. Text that matches no letter is taken as a date format,
 * so the writing side has to guard formats that would be mistaken for something else. The on/off
 * flags of a field are handled separately at the end.
 */
#include "app/data/interface/type_code.h"

#include <optional>

namespace app {
namespace {

using DateSubtype = GqDefinitionField::DateSubtype;

struct TypeLetter {
  char16_t letter;
  DataFieldType type;
  bool hasDecimals = false;
  // Empty when the letter counts in both grammars.
  std::optional<Grammar> onlyIn = {};

  bool isIn(Grammar grammar) const { return !onlyIn || *onlyIn == grammar; }
  bool begins(TextView code, Grammar grammar) const {
    // Older files may hold date formats that begin with this letter.
    const bool needsLength = type == DataFieldType::decimal && grammar == Grammar::generated;
    return isIn(grammar) && code.starts_with(letter) &&
           (!needsLength || (code.size() > 1 && isDigit(code[1])));
  }
};

// The first entry doubles as the fallback for types without a letter, so the text type has to stay
// in front.
constexpr TypeLetter kTypeLetters[] = {
    {u'A', DataFieldType::string},
    {u'I', DataFieldType::integer},
    {u'F', DataFieldType::fixedPoint, true},
    {u'O', DataFieldType::dateTime, false, Grammar::generated},
    {u'S', DataFieldType::smallInteger, false, Grammar::generated},
    {u'P', DataFieldType::floatingPoint, true, Grammar::generated},
    {u'G', DataFieldType::decimal, true},
    {u'B', DataFieldType::binary},
};

constexpr TextView kCustomDateCode = u"O4:";
constexpr std::size_t kLongestFlagsText = 19;

const TypeLetter* letterOf(TextView code, Grammar grammar) {
  for (const TypeLetter& each : kTypeLetters) {
    if (each.begins(code, grammar)) return &each;
  }
  return nullptr;
}

const TypeLetter& letterOf(DataFieldType type) {
  for (const TypeLetter& each : kTypeLetters) {
    if (each.type == type && each.isIn(Grammar::generated)) return each;
  }
  return kTypeLetters[0];
}

void setDateFormat(GqDefinitionField& field, DateSubtype subtype, TextView format) {
  field.type = DataFieldType::dateTime;
  field.dateSubtype = subtype;
  field.dateFormat = format;
  field.length = static_cast<int>(format.size());
}

void parseDateCode(GqDefinitionField& field, TextView code) {
  if (code.starts_with(u"O4")) {
    // "O4:DD.MM.YY" leaves "DD.MM.YY" with length 8. A bare "O4" is shorter than the prefix, hence
    // the minimum; it leaves an empty format.
    code.remove_prefix(std::min(code.size(), kCustomDateCode.size()));
    return setDateFormat(field, DateSubtype::custom, code);
  }
  const DateSubtype subtype = code.starts_with(u"O2")   ? DateSubtype::second
                              : code.starts_with(u"O3") ? DateSubtype::third
                                                        : DateSubtype::standard;
  setDateFormat(field, subtype, kDefaultDateFormat);
}

Text dateCodeOf(const GqDefinitionField& field) {
  const Text& format = field.dateFormat;
  if (format == kDefaultDateFormat) {
    if (field.dateSubtype == DateSubtype::standard) return u"O20";
    if (field.dateSubtype == DateSubtype::second) return u"O2";
    if (field.dateSubtype == DateSubtype::third) return u"O3";
  }
  // A format may stand without the prefix only if reading it back wouldn't find a type or flags.
  // "IW/YY" would pass for an integer, so it is written as "O4:IW/YY".
  const bool standsAlone = field.dateSubtype == DateSubtype::spelledOut &&
                           !letterOf(format, Grammar::generated) && !looksLikeFlags(format);
  return standsAlone ? format : Text(kCustomDateCode) + format;
}

}  // namespace

void parseTypeCode(GqDefinitionField& field, TextView code, Grammar grammar) {
  const TypeLetter* const letter = letterOf(code, grammar);
  if (!letter) {
    setDateFormat(field, DateSubtype::spelledOut, code);
    // The plus sign stays in the format but doesn't count: "DD.MM.YY+" has nine characters and
    // gets length 8.
    if (grammar == Grammar::numbered && code.ends_with(u'+')) --field.length;
    return;
  }
  if (letter->type == DataFieldType::dateTime) return parseDateCode(field, code);

  field.type = letter->type;
  field.length = toInt(code.substr(1));
  const std::size_t point = code.find(u'.');
  // Without a point the field keeps the decimals it had before.
  if (letter->hasDecimals && point != code.npos) field.decimals = toInt(code.substr(point + 1));
}

Text typeCodeOf(const GqDefinitionField& field) {
  if (field.type == DataFieldType::dateTime) return dateCodeOf(field);
  const TypeLetter& letter = letterOf(field.type);
  Text code = letter.letter + toText(field.length);
  // Length 8 with 2 decimals gives "F8.2", and with negative decimals just "F8". A length of zero
  // drops the decimals as well.
  if (letter.hasDecimals && field.length > 0 && field.decimals >= 0) {
    code += u'.' + toText(field.decimals);
  }
  return code;
}

void setFlagsText(GqDefinitionField& field, TextView text) {
  if (text.size() > kLongestFlagsText || text.find_first_not_of(u"01 ") != text.npos) return;
  // A short text leaves the remaining flags as they were: "1 1" sets the first and third, clears
  // the second, and touches no others.
  for (std::size_t i = 0; i < text.size() && i < field.flags.size(); ++i) {
    field.flags[i] = text[i] == u'1';
  }
}

// Blanks aren't restored; a flag that is off comes out as "0".
Text getFlagsText(const GqDefinitionField& field) {
  Text text;
  for (std::size_t i = 0; i < field.flags.size(); ++i) text += field.flags[i] ? u'1' : u'0';
  return text;
}

}  // namespace app
