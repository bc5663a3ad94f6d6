/*
 * Carries values between the members of a record and a configuration, row by row of the record's
 * table. A row's two functions refer to the member itself, so a table must not be used after its
 * record is gone. The section is selected before its rows, because they are looked up in whichever
 * one is current. SettingsRecord adds access by id and looks after the mark "modified".
 */
#include "app/settings/setting.h"

#include "app/base/messenger.h"
#include "app/base/texts/number_text.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

void readSetting(const KlBAIniFile& ini, const SettingKey& setting) {
  if (setting.key.empty() || setting.use == SettingKey::Use::writeOnly) return;
  // The message doesn't end the reading: a row made by symbolicValue then finds no such name and
  // keeps its value.
  if (const Text text = ini.readString(setting.key); RyDefineMapper::isMisspelt(text))
    KlBAMessenger::showError(unusableSetting(ini.getSection(), setting.key, text));
  if (setting.choices) {
    // Dereferencing `missing` is sound because the overload of ifMissing that sets `choices` sets
    // it too, if only to an empty tag.
    setting.value.parse(KlBAData::readStringOrResourceDefault(
        ini, setting.key, static_cast<int>(*setting.choices), *setting.missing));
  } else {
    setting.take(ini.readString(setting.key));
  }
}

void writeSetting(KlBAIniFile& ini, const SettingKey& setting) {
  if (setting.key.empty() || setting.use == SettingKey::Use::readOnly) return;
  const Text text = setting.value.format();
  // Without an `omitted` text the comparison is false even for an empty value, which is then
  // written as an empty key.
  if (setting.use == SettingKey::Use::older || text == setting.omitted) {
    ini.deleteKey(setting.key);
  } else {
    ini.writeString(setting.key, text);
  }
}

std::optional<SettingValue> findSettingValue(const SettingsTable& table, int id) {
  for (const SettingsSection& section : table) {
    for (const SettingKey& setting : section.settings) {
      // Rows without an id have 0, so a search for 0 would otherwise hit the first of them. The
      // copy returned outlives the table, as it refers to the member.
      if (id != 0 && setting.id == id) return setting.value;
    }
  }
  return std::nullopt;
}

}  // namespace

SettingValue::SettingValue(Text& text)
    : format([&text] { return text; }), parse([&text](TextView read) { text = read; }) {}

SettingValue::SettingValue(int& number)
    : format([&number] { return toText(number); }),
      parse([&number](TextView read) { number = toInt(read); }) {}

SettingValue::SettingValue(bool& flag)
    : format([&flag] { return flag ? u"YES" : u"NO"; }),
      parse([&flag](TextView read) { flag = KlBATool::evaluateYesString(read); }) {}

SettingValue symbolicValue(YCDefineContext category, std::function<int()> get,
                           std::function<void(int)> set) {
  // Captures copies of `get` and `set`, since the row calls them long after this function has
  // returned.
  return {[=] { return Text(RyDefineMapper::getYCDefineString(category, get())); },
          [=](TextView name) {
            if (const auto value = RyDefineMapper::getValueIn(category, name)) set(*value);
          }};
}

SettingKey&& SettingKey::used(Use how) && {
  use = how;
  return std::move(*this);
}

SettingKey&& SettingKey::reachedAs(int settingId) && {
  id = settingId;
  return std::move(*this);
}

SettingKey&& SettingKey::ifMissing(TextView text) && {
  // Keeps a view, not a copy: the text must live as long as the row, as a literal does.
  missing = text;
  return std::move(*this);
}

SettingKey&& SettingKey::ifMissing(ChoiceList list, TextView tag) && {
  choices = list;
  return std::move(*this).ifMissing(tag);
}

SettingKey&& SettingKey::omittedWhen(TextView text) && {
  omitted = text;
  return std::move(*this);
}

void SettingKey::take(TextView text) const {
  // An empty `missing` differs from none: it is parsed, and so clears a text.
  if (!text.empty() || missing) value.parse(text.empty() ? *missing : text);
}

void readTable(KlBAIniFile& ini, const SettingsTable& table) {
  for (const SettingsSection& section : table) {
    ini.setSection(section.name);
    for (const SettingKey& setting : section.settings) readSetting(ini, setting);
  }
}

void writeTable(KlBAIniFile& ini, const SettingsTable& table) {
  for (const SettingsSection& section : table) {
    ini.setSection(section.name);
    for (const SettingKey& setting : section.settings) writeSetting(ini, setting);
  }
}

Text SettingsRecord::getStringValue(int id) const {
  // Nothing is written through these rows.
  const auto value = findSettingValue(const_cast<SettingsRecord*>(this)->table(), id);
  return value ? value->format() : Text();
}

void SettingsRecord::setStringValue(int id, TextView text) {
  const auto value = findSettingValue(table(), id);
  if (!value) return;
  value->parse(text);
  // Marks the record even if parse has rejected the text.
  setModified(true);
}

void SettingsRecord::readSettings(KlBAIniFile& ini, TextView) {
  readTable(ini, table());
  setModified(false);
}

void SettingsRecord::writeSettings(KlBAIniFile& ini, TextView) {
  if (isModified()) writeAll(ini);
}

void SettingsRecord::writeAll(KlBAIniFile& ini) {
  writeTable(ini, table());
  setModified(false);
}

}  // namespace app
