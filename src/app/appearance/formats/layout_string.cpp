#include "app/appearance/formats/layout_string.h"

#include <algorithm>

namespace app {
namespace {

constexpr TextView kFieldTypeCharacters = u"$@%&";

bool isFieldTypeCharacter(char16_t unit) {
  return kFieldTypeCharacters.find(unit) != TextView::npos;
}

std::size_t findFieldTypeCharacter(TextView layout, int index) {
  if (index < 0 || index >= kMaxFormatFields) return TextView::npos;
  const std::size_t name = layout.find(getFieldNameByIndex(index));
  const bool found = name != TextView::npos && name > 0 && isFieldTypeCharacter(layout[name - 1]);
  return found ? name - 1 : TextView::npos;
}

}  // namespace

Text getFieldNameByIndex(int index) {
  return (index >= 0 && index < 10 ? u"0" : u"") + toText(index);
}

int getFieldIndexByName(TextView name) { return toInt(name); }

int countFields(TextView layout) {
  int count = 0;
  for (std::size_t i = 0; i + 1 < layout.size(); ++i) {
    if (layout[i] != u'&' && isFieldTypeCharacter(layout[i])) count += isDigit(layout[++i]);
  }
  return std::min(count, kMaxFormatFields);
}

FormatFieldType getFieldType(TextView layout, int index) {
  const std::size_t at = findFieldTypeCharacter(layout, index);
  return at == TextView::npos ? FormatFieldType::none : FormatFieldType{layout[at]};
}

Text withFieldType(TextView layout, int index, FormatFieldType type) {
  Text changed(layout);
  const std::size_t at = findFieldTypeCharacter(layout, index);
  if (at != TextView::npos && isFieldTypeCharacter(char16_t(type))) changed[at] = char16_t(type);
  return changed;
}

bool hasSeparators(TextView layout) { return layout.find_first_of(u"/-") != TextView::npos; }

bool hasVisibleSeparators(TextView layout) {
  return layout.find(u"--") != TextView::npos || layout.find(u"//") != TextView::npos;
}

Text makeFieldSeparatorsVisible(TextView layout) {
  return replaceAll(replaceAll(makeFieldSeparatorsInvisible(layout), u"-", u"--"), u"/", u"//");
}

Text makeFieldSeparatorsInvisible(TextView layout) {
  return replaceAll(replaceAll(layout, u"--", u"-"), u"//", u"/");
}

Text completeBrackets(TextView layout) {
  Text complete(layout);
  for (const char16_t bracket : {u'[', u']'}) {
    if (std::ranges::count(complete, bracket) == 1) {
      complete.insert(complete.find(bracket), 1, bracket);
    }
  }
  return complete;
}

bool isInsideFrame(TextView layout, int index) {
  const Text complete = completeBrackets(layout);
  const TextView before = TextView(complete).substr(0, findFieldTypeCharacter(complete, index));
  return std::ranges::count(before, u'[') == 2 && before.find(u']') == TextView::npos;
}

Text renumberSymbolicFieldNames(TextView layout) {
  const auto isLetter = [](char16_t unit) {
    return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z');
  };
  if (std::ranges::none_of(layout, isLetter)) return Text(layout);

  Text numbered;
  int next = 0;
  for (std::size_t i = 0; i < layout.size();) {
    numbered += layout[i];
    if (!isFieldTypeCharacter(layout[i++])) continue;
    numbered += getFieldNameByIndex(next++);
    i = layout.find_first_of(u"()-/<>[]", i);
  }
  return numbered;
}

}  // namespace app
