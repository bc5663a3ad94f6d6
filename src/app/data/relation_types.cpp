/*
 * Builds the table of link types from a configuration section and looks texts up in it. The four
 * standard types go in first and those of the user follow, so the front element is
 * finish-to-start. The settings must be read before a lookup, because an empty text is answered
 * with that front element. Turning a text into a code or into its stored form rests on the same
 * tolerant lookup.
 */
#include "app/data/relation_types.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/settings/text_entries.h"

namespace app {
namespace {

struct StandardRelation {
  TextView code;
  TextView germanCode;
  TextView displayName;
};
constexpr StandardRelation kStandardRelations[] = {
    {u"FS", u"EA", u"Finish-to-start (FS)"},
    {u"FF", u"EE", u"Finish-to-finish (FF)"},
    {u"SS", u"AA", u"Start-to-start (SS)"},
    {u"SF", u"AE", u"Start-to-finish (SF)"},
};
constexpr int kMostUserRelations = 99;

// The key holds the display name and the short text.
RelationTypes::Type readRelationNames(const KlBAIniFile& ini, TextView prefix) {
  const Text list = ini.readString(Text(prefix) + u"String");
  return {.code = {},
          .germanCode = {},
          .displayName = KlBATool::getSubStringWithDefault(list, 0),
          .shortText = KlBATool::getSubStringWithDefault(list, 1),
          .valueString = {}};
}

}  // namespace

void RelationTypes::readSettings(KlBAIniFile& ini) {
  ini.setSection(u"Relationships");
  types_.clear();
  for (const StandardRelation& standard : kStandardRelations) {
    Type& type = types_.emplace_back(readRelationNames(ini, standard.code));
    type.code = standard.code;
    type.germanCode = standard.germanCode;
    if (type.displayName.empty()) type.displayName = standard.displayName;
    if (type.shortText.empty()) type.shortText = standard.code;
    type.valueString = ini.readString(type.code + u"ValueString");
    if (type.valueString.empty()) type.valueString = type.shortText;
  }
  // The keys run from "00String" to "98String". The first one without a display name ends the
  // reading, so types behind a gap in the numbers are left out.
  for (int number = 0; number < kMostUserRelations; ++number) {
    Type type = readRelationNames(ini, (number < 10 ? u"0" : u"") + toText(number));
    if (type.displayName.empty()) break;
    if (type.shortText.empty()) type.shortText = type.displayName;
    type.code = type.valueString = type.shortText;
    types_.push_back(std::move(type));
  }
}

void RelationTypes::takeSuppliedNames(const KlBATextEntryHandler& texts) {
  for (int index = 0; index < std::ssize(types_); ++index) {
    texts.retrieveSuppliedText(TextContext::linkType, index, types_[index].displayName);
  }
}

const RelationTypes::Type* RelationTypes::findByValueString(TextView text) const {
  const auto found = std::ranges::find(types_, text, &Type::valueString);
  return found == types_.end() || text.empty() ? nullptr : &*found;
}

const RelationTypes::Type* RelationTypes::find(TextView text) const {
  if (text.empty()) return &finishToStart();
  // The spelling is the outer loop, so the value string of a later type wins over the short text
  // of an earlier one. All spellings are tried in exact case before case is ignored.
  const auto findSpelled = [&](const auto& isText) -> const Type* {
    for (const auto spelling : {&Type::valueString, &Type::shortText, &Type::code,
                                &Type::germanCode, &Type::displayName}) {
      const auto found = std::ranges::find_if(types_, isText, spelling);
      if (found != types_.end()) return &*found;
    }
    return nullptr;
  };
  const Type* const exact = findSpelled([&](TextView other) { return other == text; });
  return exact ? exact
               : findSpelled([&](TextView other) { return equalIgnoringCase(other, text); });
}

Text RelationTypes::normalise(TextView text) const {
  const Type* const type = find(text);
  return type ? type->code : Text(text);
}

Text RelationTypes::asStored(TextView text) const {
  // Only an exact value string is replaced by the short text. The tolerant lookup below just
  // decides whether the result means finish-to-start.
  const Type* const known = findByValueString(text);
  Text type = known ? known->shortText : Text(text);
  return find(type) == &finishToStart() ? Text() : type;
}

// Looks at the leading run of blanks, signs, digits and marks: "+0,0d" gives "+0,0", with a zero
// and no other digit, so it is no lag. "10d" has a 1 and is one.
bool isNoLag(TextView lag) {
  const TextView number = lag.substr(0, lag.find_first_not_of(u" +-0123456789.,"));
  return number.find(u'0') != number.npos && number.find_first_of(u"123456789") == number.npos;
}

}  // namespace app
