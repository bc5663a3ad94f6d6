/*
 * Keeps three holders of the print settings in step: the configuration, the settings in memory and
 * the engine's page layout. Single changes go into the configuration and only clear a flag; the
 * next synchronizing reads all of it and fills the layout anew. An open dialog turns this round,
 * since the layout then has the latest state, which is written back as a whole at the end. Hosts
 * use the same settings and layout, but exchange them as lines of text and leave the configuration
 * alone.
 */
#include "app/settings/print/print_control.h"

#include <unordered_map>

#include "app/base/configuration/ini_file.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/print/picker_format.h"
#include "app/settings/print/setting_lines.h"
#include "app/settings/print/settings_file.h"

namespace app {
namespace {

constexpr TextView kPrintSection = u"PrinterSettings";
// Older configurations have one section for each kind of chart, and one for all.
constexpr TextView kOlderPrintSection = u"BarOutputSettings";
constexpr TextView kOlderCommonSection = u"OutputSettings";
constexpr TextView kDateFormatKey = u"DateTimePickerYCFormat";

void selectSectionForReading(KlBAIniFile& ini) {
  if (!ini.existsSection(kOlderPrintSection)) ini.setSection(kPrintSection);
}

// The keys of the older section move over first.
void selectSectionForWriting(KlBAIniFile& ini) {
  // The entries are read before their section goes, and written once the new one is selected.
  // Afterwards the older section is missing, so this happens once for a configuration.
  if (ini.existsSection(kOlderPrintSection)) {
    const auto entries = ini.readAll();
    ini.deleteSection(kOlderPrintSection);
    ini.deleteSection(kOlderCommonSection);
    ini.setSection(kPrintSection);
    for (const IniEntry& entry : entries) ini.writeString(entry.key, entry.value);
  }
  ini.setSection(kPrintSection);
}

}  // namespace

RyPrintControl::RyPrintControl(RyGlobalDataHolder& holder) : holder_(holder) {}
RyPrintControl::~RyPrintControl() = default;

// The configuration

PrintSettings RyPrintControl::stored() {
  KlBAIniFile ini(holder_);
  selectSectionForReading(ini);
  PrintSettings settings = settings_;
  settings.read([&](TextView key) { return ini.readString(key); },
                PrintSettings::Source::configuration);
  return settings;
}

// The layout gets printer, paper and orientation first, for what is asked of it afterwards depends
// on them.
PrintSettings RyPrintControl::storedOrOfPrinter() {
  synchronizeSettings();
  PrintSettings settings = stored();
  settings.completeFrom(holder_.getGfClient(), pageLayout());
  return settings;
}

// The flag is cleared in any case, so that the next synchronizing reads what is written here.
void RyPrintControl::store(const PrintSettings& given) {
  isUpToDate_ = false;
  KlBAIniFile ini(holder_);
  selectSectionForWriting(ini);
  for (const auto& [key, value] : given.changes()) {
    // A key without a value has been replaced by another one and must not stay beside it.
    value ? ini.writeString(key, *value) : void(ini.deleteKey(key));
  }
  // A dialog stores what it has at its end.
  if (!isInDialog_ || isAtWork_) return;
  // With a dialog open, synchronizing does nothing, so the change has to reach the settings and
  // the layout from here.
  settings_.takeFrom(given);
  given.applyTo(holder_.getGfClient(), pageLayout());
}

void RyPrintControl::setDateFormat(TextView format) {
  dateFormat_ = format;
  set(&PrintSettings::dateTimePickerFormat, convertToPickerFormat(format));
}

// The page layout

RyPrintControl::Device& RyPrintControl::device() {
  return device_ ? *device_ : device_.emplace(holder_.getGfClient());
}

void RyPrintControl::synchronizeSettings() {
  if (isUpToDate_ || isInDialog_) return;
  isUpToDate_ = true;
  settings_ = stored();
  bringOntoPage();
}

void RyPrintControl::bringOntoPage() {
  GfPageLayout& layout = pageLayout();
  // As it is declared before the guard that ends the deferring, it is destroyed after it and still
  // covers the updates made then.
  const QuietErrors quiet(holder_.getGfClient());
  layout.set(PageLayoutAttr::reset);  // would end the deferring
  layout.set(PageLayoutAttr::updatesDeferred, true);
  const OnExit update([&] { layout.set(PageLayoutAttr::updatesDeferred, false); });
  settings_.applyTo(holder_.getGfClient(), layout);
}

void RyPrintControl::takeOverSettings() {
  isUpToDate_ = false;
  const PrintSettings former = stored();
  settings_.colors = former.colors;  // the layout doesn't know these
  settings_.multiChart = former.multiChart;
  settings_.showsAllBorderBoxes = former.showsAllBorderBoxes;
  settings_.takeFrom(holder_.getGfClient(), pageLayout());

  Text lines;
  for (const auto& [key, value] : settings_.write(PrintSettings::Source::configuration)) {
    lines += settingLine(key, toStoredValue(value));
  }
  KlBAIniFile ini(holder_);
  selectSectionForWriting(ini);
  // The lines don't contain this key. It is read before the section is replaced, and written again
  // behind it.
  if (dateFormat_.empty()) dateFormat_ = ini.readString(kDateFormatKey);
  holder_.replaceSectionContentsByMemoryStream(ini.getFileName(), kPrintSection, lines);
  ini.writeString(kDateFormatKey, dateFormat_);
}

// A host

void RyPrintControl::setSettings(TextView lines) {
  std::unordered_map<TextView, TextView, IgnoringCase, IgnoringCase> texts;  // the first one counts
  for (const auto& [key, value] : splitSettingLines(lines)) texts.emplace(key, value);
  // A key that the host left out gives an empty text, which counts as missing.
  settings_.read([&](TextView key) { return Text(texts[key]); }, PrintSettings::Source::host);
  bringOntoPage();
}

Text RyPrintControl::getSettings() {
  // The layout may have been changed since it was filled, so its values go first into the
  // settings.
  settings_.takeFrom(holder_.getGfClient(), pageLayout());
  Text lines;
  for (const auto& [key, value] : settings_.write(PrintSettings::Source::host)) {
    lines += settingLine(key, value);
  }
  return lines;
}

void RyPrintControl::pcReadSettings(TextView file, TextView section) {
  setSettings(readSettingsSection(file, section));
}

int RyPrintControl::pcWriteSettings(TextView file, TextView section) {
  const bool written =
      writeSettingsSection(file, section, getSettings(), settings_.encodingOfNewFiles);
  return written ? Result::ok : Result::deviceFailed;
}

}  // namespace app
