// How an attribute is read from the configuration and written to it.

#include "app/base/configuration/ini_file.h"
#include "app/base/dates/date_time.h"
#include "app/base/messenger.h"
#include "app/base/texts/color_text.h"
#include "app/base/texts/resource_text.h"
#include "app/elements/attribute.h"
#include "app/elements/handler.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

Text withoutQuotes(TextView text) { return replaceAll(text, u"\"", {}); }

// A text that is no date in the one format is kept.
Text inDateFormat(TextView to, const Text& text, TextView from) {
  // A text that begins with '<' is not treated as a date and passes unchanged, like an empty one.
  if (from == to || text.empty() || text.starts_with(u'<')) return text;
  Text converted;
  KlBADateTime::convertDateString(converted, to, text, from);
  return converted.empty() ? text : converted;
}

}  // namespace

// The base name "Row" and the number 1 give "Row_1".
Text numberedSection(TextView baseName, int number) {
  return Text(baseName) + u'_' + toText(number);
}

// Brings a stored text into the form used in memory; writeKey is the way back. The section must
// already be set in ini.
void RyAttribute::readKey(KlBAIniFile& ini, const Key& key) {
  Text value = ini.readString(key.name);
  if (key.kind == Key::color) {
    value = KlBATool::quoteColorList(value);
    if (!key.list) value = withoutQuotes(value);
  } else if (key.kind == Key::date) {
    value = inDateFormat(kDefaultDateFormat, value, getFileDateFormat());
  }
  // The value is stored before it is checked, so an unusable one is reported but kept. An absent
  // one gets key.missing without conversion, which must therefore be in the internal form already.
  setString(key.slot, value.empty() ? key.missing : value);
  if (!value.empty() && isOfVariant(key) && !key.understands(value))
    KlBAMessenger::showError(unusableSetting(section_, key.name, value));
}

// A key that is skipped here is not deleted either: what the section holds under it stays.
void RyAttribute::writeKey(KlBAIniFile& ini, const Key& key) const {
  if (key.name.empty() || key.storage == Key::onlyRead || !isOfVariant(key)) return;
  Text value = getString(key.slot);
  // This comes before the conversions, so that a default date is also written in the format of the
  // file.
  if (value.empty()) value = key.missing;  // as it would be read
  if (key.kind == Key::color) value = withoutQuotes(value);
  if (key.kind == Key::date) value = inDateFormat(getFileDateFormat(), value, kDefaultDateFormat);
  using Empty = KlBAIniFile::EmptyValue;
  ini.writeString(key.name, value, key.keepsEmpty ? Empty::isStored : Empty::deletesKey);
}

// Reads from the section currently set in ini. A text that the mapper does not know leaves the
// subtype as it was.
void RyAttribute::readSubType(KlBAIniFile& ini, YCDefineContext category) {
  const std::optional<int> type = RyDefineMapper::getValueIn(category, ini.readString(u"Type"));
  if (type) setElementSubType(*type);
}

void RyAttribute::writeSubType(KlBAIniFile& ini, YCDefineContext category) const {
  ini.writeString(u"Type", RyDefineMapper::getYCDefineString(category, getElementSubType()));
}

// Without a name the answer is false, and no key has been read. If a required part fails, the
// answer is also false, but the values read so far remain, and neither afterReading nor the reset
// of modified_ takes place.
bool RyAttribute::readSettings(KlBAIniFile& ini, TextView section, TextView nameKey) {
  section_ = section;
  ini.setSection(section_);
  const Text name = ini.readString(nameKey.empty() ? keys_->nameKey() : nameKey);
  if (name.empty()) return false;

  setName(name);
  for (const Key& key : keys_->keys()) {
    if (!key.name.empty() && key.storage != Key::onlyWritten) readKey(ini, key);
  }
  // The extras must come before the parts, because reading a part moves ini on to another section.
  readExtras(ini);
  for (const OwnedPart& part : parts(section_)) {
    if (part.list) part.list->setSectionBaseName(part.section);
    const bool read = part.attribute ? part.attribute->readSettings(ini, part.section)
                                     : part.list->readSettings(ini);
    if (!read && part.required) return false;
  }
  afterReading();
  // Reset last, so that values set while reading do not leave the attribute marked as modified.
  modified_ = false;
  return true;
}

// Answers whether anything was written. With force, an attribute without changes is written too.
bool RyAttribute::writeSettings(KlBAIniFile& ini, TextView section, bool force) {
  if (!force && !needsSaving()) return false;
  section_ = section;
  ini.setSection(section_);
  ini.writeString(keys_->nameKey(), getName());
  for (const Key& key : keys_->keys()) writeKey(ini, key);
  // As in reading, this has to happen while ini is still at this attribute's own section.
  writeExtras(ini);
  for (const OwnedPart& part : parts(section_)) {
    if (part.attribute) {
      // Owned attributes are forced, since the decision to save was made for the whole and a part
      // need not have changed itself.
      part.attribute->writeSettings(ini, part.section, true);
    } else {
      part.list->setSectionBaseName(part.section);
      part.list->writeSettings(ini);
    }
  }
  modified_ = false;
  return true;
}

// Writes a selection of the keys, so section_ and modified_ are left alone and a full
// writeSettings is still due afterwards.
void RyAttribute::writeInteractiveSettings(KlBAIniFile& ini, TextView section) {
  ini.setSection(section);
  for (const Key& key : keys_->keys()) {
    if (key.interactive) writeKey(ini, key);
  }
  for (const OwnedPart& part : parts(section)) {
    if (part.attribute) {
      part.attribute->writeInteractiveSettings(ini, part.section);
    } else {
      part.list->setSectionBaseName(part.section);
      part.list->writeInteractiveSettings(ini);
    }
  }
}

Text RyAttribute::explainUnusable(Slot slot) const {
  // The name stands in for the section as long as the attribute has been neither read nor written.
  return unusableSetting(section_.empty() ? getName() : section_, keys_->at(slot).name,
                         getString(slot));
}

Text RyAttribute::explainMissing(KlBAIniFile& ini, TextView section) {
  if (!ini.existsSection(section)) return formatText(u"[%1] is missing", {section});
  if (ini.readString(keys_->nameKey()).empty()) {
    return formatText(u"[%1] has no \"%2\"", {section, keys_->nameKey()});
  }
  for (const OwnedPart& part : parts(section)) {
    if (!part.required) continue;
    // A required list is judged by its first section: a new element, made only to be asked,
    // explains what "_1" lacks. The first gap found ends the search.
    const Text missing = part.attribute ? part.attribute->explainMissing(ini, part.section)
                                        : part.list->newElement()->explainMissing(
                                              ini, numberedSection(part.section, 1));
    if (!missing.empty()) return missing;
  }
  return {};
}

// The own section comes first, then those of the parts in their order, with owned attributes
// adding theirs recursively. A list contributes only its first section: "A" with an attribute in
// "B" and a list at "C" gives "A", "B", "C_1".
std::vector<Text> RyAttribute::getSectionsFor(TextView section) {
  std::vector<Text> all{Text(section)};
  for (const OwnedPart& part : parts(section)) {
    if (part.list) {
      all.push_back(numberedSection(part.section, 1));
      continue;
    }
    const std::vector<Text> more = part.attribute->getSectionsFor(part.section);
    all.insert(all.end(), more.begin(), more.end());
  }
  return all;
}

}  // namespace app
