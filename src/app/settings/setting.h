#pragma once

#include <functional>
#include <optional>
#include <type_traits>
#include <vector>

#include "app/base/configuration/settings_record.h"

// Every record of settings describes its keys in one table, by which it is read and written.
namespace app {

enum class YCDefineContext;

// The numbers by which some values can be reached as texts: getStringValue(SettingId::timeUnit).
struct SettingId {
  // Of the settings record.
  static constexpr int settingsDateOutputFormat = 14070;

  // Of the graphic attributes.
  static constexpr int boxMarkType = 14118;
  static constexpr int boxFieldMarkType = 14119;
  static constexpr int groupMarkType = 14120;
  static constexpr int nodeFieldMarkType = 14121;
  static constexpr int nodeMarkType = 14122;
  static constexpr int linkMarkType = 14123;
  static constexpr int nodeVerticalAlignment = 14124;
  static constexpr int nodeHorizontalAlignment = 14125;
  static constexpr int borderColor = 14126;
  static constexpr int borderThickness = 14128;
  static constexpr int borderExistence = 14130;
  static constexpr int clientFontThreshold = 14131;
  static constexpr int branchingSymbol = 14132;
  static constexpr int connectionType = 14133;
  static constexpr int viewZoomFactorRelative = 14137;
  static constexpr int areaMarkType = 15048;
  static constexpr int boxMarkColor = 15052;
  static constexpr int nodeMarkColor = 15053;

  // Of the master settings.
  static constexpr int zoomFactorRelative = 14557;
  static constexpr int fontThreshold = 14560;
  static constexpr int doubleOutputFormat = 14575;
  static constexpr int barChartBorder = 14611;
  static constexpr int barBaselineMarkType = 14613;
  static constexpr int barGrouplineMarkType = 14614;
  static constexpr int barNodeMarkType = 14615;
  static constexpr int barFieldMarkType = 14616;
  static constexpr int barMarkedLink = 14617;
  static constexpr int barNormalLink = 14619;
  static constexpr int barCriticalLink = 14621;
  static constexpr int barLinksVisible = 14623;
  static constexpr int barNodeChangeGroup = 14624;
  static constexpr int barCriticalFilter = 14625;
  static constexpr int netNodeMoveable = 14626;
  static constexpr int outputLanguage = 14627;
  static constexpr int barPaneColor = 14631;
  static constexpr int barPaneBorderColor = 14632;
  static constexpr int timeUnitsPerStep = 14639;
  static constexpr int useComponents = 14665;
  static constexpr int timeUnit = 14681;
  static constexpr int standardsIntoNew = 14685;
  static constexpr int barInterfaceNodes = 14828;
  static constexpr int barInterfaceLink = 14830;
  static constexpr int componentsInUse = 14837;
  static constexpr int barPaneAlternateColor = 14870;
  static constexpr int autoTimescalingPlus25Percent = 14911;
  static constexpr int calendarDirectory = 14923;
  static constexpr int dateInputFormat = 15011;
  static constexpr int dateOutputFormat = 15013;
  static constexpr int barSelectedRowColor = 15051;
  static constexpr int moveNodeAlways = 15055;
};

// A member of a record, as the text that a configuration has for it.
struct SettingValue {
  SettingValue(Text& text);
  SettingValue(int& number);
  SettingValue(bool& flag);  // "YES" or "NO"
  SettingValue(std::function<Text()> format, std::function<void(TextView)> parse)
      : format(std::move(format)), parse(std::move(parse)) {}

  std::function<Text()> format;
  std::function<void(TextView)> parse;
};

// The lists of choices that dialogs offer, by their first built-in text. They also mark defaults.
enum class ChoiceList {
  colors = 10071,
  thicknesses = 10091,
  graphicMarkTypes = 10111,
  markTypes = 10131,
  languages = 10151,
  alignments = 10161,
  zoomFactors = 10171,
  fontThresholds = 10191,
};

// One row of a table. Unless it says otherwise its key is read and written, and a missing or empty
// one leaves the value as it is. Rows are read and written in their order.
struct SettingKey {
  enum class Use { readAndWritten, readOnly, writeOnly, older };

  SettingKey(TextView key, SettingValue value) : key(key), value(std::move(value)) {}

  SettingKey&& readOnly() && { return std::move(*this).used(Use::readOnly); }
  SettingKey&& writeOnly() && { return std::move(*this).used(Use::writeOnly); }
  // A key of older configurations: it is read, and removed when the record is written.
  SettingKey&& older() && { return std::move(*this).used(Use::older); }
  SettingKey&& used(Use how) &&;
  SettingKey&& reachedAs(int settingId) &&;
  // What a missing key reads as: a text, or the choice that a list marks with this tag.
  SettingKey&& ifMissing(TextView text) &&;
  SettingKey&& ifMissing(ChoiceList list, TextView tag = {}) &&;
  // In place of this text the key is removed.
  SettingKey&& omittedWhen(TextView text) &&;

  // Gives the member what was read for it; an empty text is a missing key.
  void take(TextView text) const;

  Text key;  // empty for a value that isn't stored
  SettingValue value;
  Use use = Use::readAndWritten;
  int id = 0;
  std::optional<TextView> missing;  // with `choices`, the tag
  std::optional<ChoiceList> choices;
  std::optional<TextView> omitted;
};

struct SettingsSection {
  TextView name;
  std::vector<SettingKey> settings;
};
using SettingsTable = std::vector<SettingsSection>;

void readTable(KlBAIniFile& ini, const SettingsTable& table);
void writeTable(KlBAIniFile& ini, const SettingsTable& table);

// A number or an enum as its symbolic name. One that no value of the category has changes nothing.
SettingValue symbolicValue(YCDefineContext category, std::function<int()> get,
                           std::function<void(int)> set);
template <class Value>
SettingValue asSymbolicName(Value& member, YCDefineContext category) {
  return symbolicValue(
      category, [&member] { return static_cast<int>(member); },
      [&member](int value) { member = static_cast<Value>(value); });
}

// A record with a table. Reading it clears the mark "modified"; it is written only while marked.
class SettingsRecord : public KlBAData {
 public:
  using KlBAData::KlBAData;

  // The rows refer to this record's members.
  virtual SettingsTable table() = 0;

  // By a SettingId. One that the record doesn't have reads as empty, and isn't set.
  Text getStringValue(int id) const override;
  void setStringValue(int id, TextView text) override;

  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;
  // Writes it, marked or not, into any configuration; the mark stays as it is.
  void dumpSettings(KlBAIniFile& ini) {
    const bool marked = isModified();
    setModified(true);
    writeSettings(ini);
    setModified(marked);
  }

 protected:
  void writeAll(KlBAIniFile& ini);  // marked or not

  // What setters do: the record is marked also when the value stays the same.
  template <class Member, class Value>
  void change(Member& member, const Value& value) {
    member = value;
    setModified(true);
  }
};

}  // namespace app
