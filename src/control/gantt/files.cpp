/*
 * Loads and saves the data of a chart, and exports or imports its configuration as a pair of
 * texts: the settings, and the definition of the data tables in an `.ifd` file beside them.
 * `presentTexts` produces the pair from a running chart, and an import reopens the session with a
 * new pair. An import by a visitor takes a longer way: some settings stay as they are, the rest is
 * tried out in a separate control, and the records are kept where the tables allow it.
 */
#include "app/appearance/visitor_pictures.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/files/text_file.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "control/dialogs/dialog_host.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

Text readTextFile(TextView name) {
  KlBAStdioTextFile file;
  file.open(name, KlBAStdioTextFile::Mode::read);
  return file.readRest();
}

// Only a dot after the last slash starts an extension. `chart.ini` gives `chart.ifd`, while
// `plans.v2/chart` has its last separator at the slash and becomes `plans.v2/chart.ifd`.
Text definitionFileFor(TextView configurationFile) {
  const std::size_t dot = configurationFile.find_last_of(u"./\\");
  const bool hasExtension = dot != TextView::npos && configurationFile[dot] == u'.';
  return Text(configurationFile.substr(0, hasExtension ? dot : TextView::npos)) + u".ifd";
}

using Keys = std::initializer_list<std::pair<TextView, TextView>>;

// Where the server reads, and which files it writes.
constexpr Keys kFilesOfServer = {{u"Settings", u"WorkingDirectory"},
                                 {u"Settings", u"InstallDirectory"},
                                 {u"Parameter", u"YCLogFile"},
                                 {u"ResourceScheduling", u"Debug"},
                                 {u"ResourceScheduling", u"InternalDebugFileForFamilies"}};
// What the durations of the records count.
constexpr Keys kTimeUnits = {{u"ProjectData", u"TimeUnit"},
                             {u"ProjectData", u"TimeStepUnit"},
                             {u"ProjectData", u"TimeUnitsPerStep"}};

// Copies the values of `keys` from `present` over those in `imported`. A key that is empty or
// absent in `present` is deleted from the result, so the imported text can't bring in a value of
// its own for it.
Text withKeysOf(TextView present, TextView imported, const Keys& keys) {
  KlBAIniFile from = KlBAIniFile::scratch(present);
  KlBAIniFile to = KlBAIniFile::scratch(imported);
  for (const auto& [section, key] : keys) {
    from.setSection(section);
    to.setSection(section);
    to.writeString(key, from.readString(key), KlBAIniFile::EmptyValue::deletesKey);
  }
  return to.getContents();
}

// The settings as a visitor may have them. He doesn't see the file yet, so its pictures stay
// closed.
ConfigurationTexts asVisitorsMayChange(DnSessionContent& session, ConfigurationTexts texts) {
  // What is allowed is taken from the chart as it stands now, before the trial control is opened.
  const VisitorPictures allowed(session.control().chart());
  texts.opensPictures = false;
  // The trial gets a set of handlers of its own, so the caller's handlers hear nothing of it.
  const std::shared_ptr<ActXBaseControl> trial =
      ActXBaseControl::open(texts, std::make_shared<EventHandlers>());
  trial->holder().setVisitorFolder(session.dialogHost().fileFolder);
  trial->run([&] {
    // Taking the definition from the trial, not from the file, gives it the same form as in
    // `presentTexts`. The caller compares the two as texts, and a mere difference in layout would
    // otherwise look like other tables.
    texts.definition = trial->project().getInterface().getDefinitionText();
    // With any other verdict the settings are written out anew from the trial chart after `judge`
    // has dealt with it. An allowed text stays as it was read.
    if (allowed.judge(trial->chart()) != VisitorPictures::Change::allowed) {
      texts.configuration = presentTexts(*trial).configuration;
    }
  });
  // Pictures were closed for the trial only, so the real opening gets them back.
  texts.opensPictures = true;
  texts.pictureFields = session.control().holder().pictureFields();
  return texts;
}

}  // namespace

ConfigurationTexts detail::presentTexts(ActXBaseControl& control) {
  RyGlobalDataHolder& holder = control.holder();
  KlBAIniFile ini(holder);
  control.project().dumpConfiguration(ini);
  return {.name = holder.getConfigurationName(),
          .configuration = ini.getContents(),
          .definition = control.project().getInterface().getDefinitionText(),
          .pictureFields = holder.pictureFields()};
}

// The tables are emptied before loading, so that old and new records don't mix. If loading fails,
// the old records are gone all the same.
void detail::openDataFile(ActXBaseControl& control, TextView file) {
  control.project().getInterface().getModule().openDataFile(file);
  emptyAllDataTables(control);
  if (!control.project().loadData(file)) control.fail();
}

void YcGantt::Open(const std::string& file) {
  call(*this, [&](ActXBaseControl& control) { openDataFile(control, fromUtf8(file)); });
}

void YcGantt::Save(const std::string& file) {
  call(*this, [&](ActXBaseControl& control) {
    // Changes still in progress have to be finished first, or they would be missing from the file.
    control.finishChanges();
    if (!control.project().OnSaveDocument(fromUtf8(file))) control.fail();
  });
}

YcConfigurationStorage YcGantt::ConfigurationStorage() const {
  const ConfigurationTexts texts = call(*this, presentTexts);
  return {toUtf8(texts.configuration), toUtf8(texts.definition)};
}

void detail::exportConfiguration(ActXBaseControl& control, TextView file) {
  // For `chart.ifd` the definition file would have the same name, and the two texts would go into
  // one file.
  checkRange(definitionFileFor(file) != file, u"the tables go into the .ifd file");
  KlBAStdioTextFile configuration, definition;
  configuration.open(file, KlBAStdioTextFile::Mode::write, Encoding::utf8);
  configuration.writeBytes(toUtf8(presentTexts(control).configuration));
  control.project().getInterface().getModule().writeDefinitionFile(definition,
                                                                   definitionFileFor(file));
  KlBAStdioTextFile::close(configuration, definition);
}

void detail::importConfiguration(DnSessionContent& session, TextView file) {
  session.control().run([&] {
    // Both files are read in full before the session reopens, so one that can't be read leaves the
    // chart as it is. The path is copied because reopening replaces the project that it comes
    // from.
    session.reOpen({Text(file), readTextFile(file), readTextFile(definitionFileFor(file))},
                   Text(session.control().project().getPathName()));
  });
}

// Returns false only if the user declines to lose records, and then nothing has been changed. The
// same tables keep the records in memory, while other tables have them read again from the data
// file, if there is one.
bool detail::importVisitorsConfiguration(DnSessionContent& session, TextView file,
                                         const std::function<bool()>& mayLoseRecords) {
  return session.control().run([&] {
    const RyMultiProject& project = session.control().project();
    const ConfigurationTexts present = presentTexts(session.control());
    ConfigurationTexts texts = asVisitorsMayChange(
        session, {Text(file), withKeysOf(present.configuration, readTextFile(file), kFilesOfServer),
                  readTextFile(definitionFileFor(file))});
    const Text dataFile(project.getPathName());
    const bool isSameDefinition = texts.definition == present.definition;
    // Records that survive the import were counted in the present time units, so these stay. With
    // an empty project, or when the records will be lost, the imported units apply.
    if (!project.isEmpty() && (isSameDefinition || !dataFile.empty()))
      texts.configuration = withKeysOf(present.configuration, texts.configuration, kTimeUnits);
    if (isSameDefinition) return session.reOpenWithRecords(texts), true;
    // The question comes up only when records would really be lost: the tables differ, there are
    // records, and no file holds them.
    if (dataFile.empty() && !project.isEmpty() && !mayLoseRecords()) return false;
    return session.reOpen(texts, dataFile), true;
  });
}

void YcGantt::ExportConfiguration(const std::string& file) const {
  call(*this, [&](ActXBaseControl& control) { exportConfiguration(control, fromUtf8(file)); });
}

void YcGantt::ImportConfiguration(const std::string& file) {
  importConfiguration(*DnSessionContent::of(*this), fromUtf8(file));
}

}  // namespace gantt
