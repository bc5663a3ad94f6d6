#include "app/base/configuration/ini_file.h"
#include "app/base/files/text_file.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/model/document/control_project.h"
#include "app/settings/global_data.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

Text readTextFile(TextView name) {
  KlBAStdioTextFile file;
  file.open(name, KlBAStdioTextFile::Mode::read);
  return file.readRest();
}

Text definitionFileFor(TextView configurationFile) {
  const std::size_t dot = configurationFile.find_last_of(u"./\\");
  const bool hasExtension = dot != TextView::npos && configurationFile[dot] == u'.';
  return Text(configurationFile.substr(0, hasExtension ? dot : TextView::npos)) + u".ifd";
}

}  // namespace

ConfigurationTexts detail::presentTexts(ActXBaseControl& control) {
  RyGlobalDataHolder& holder = control.holder();
  KlBAIniFile ini(holder);
  control.project().dumpConfiguration(ini);
  return {holder.getConfigurationName(), ini.getContents(),
          control.project().getInterface().getDefinitionText()};
}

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
    control.finishChanges();
    if (!control.project().OnSaveDocument(fromUtf8(file))) control.fail();
  });
}

YcConfigurationStorage YcGantt::ConfigurationStorage() const {
  const ConfigurationTexts texts = call(*this, presentTexts);
  return {toUtf8(texts.configuration), toUtf8(texts.definition)};
}

void detail::exportConfiguration(ActXBaseControl& control, TextView file) {
  checkRange(definitionFileFor(file) != file);
  KlBAStdioTextFile configuration, definition;
  configuration.open(file, KlBAStdioTextFile::Mode::write, Encoding::utf8);
  configuration.writeBytes(toUtf8(presentTexts(control).configuration));
  control.project().getInterface().getModule().writeDefinitionFile(definition,
                                                                   definitionFileFor(file));
  KlBAStdioTextFile::close(configuration, definition);
}

void detail::importConfiguration(DnSessionContent& session, TextView file) {
  session.control().run([&] {
    session.reOpen({Text(file), readTextFile(file), readTextFile(definitionFileFor(file))},
                   Text(session.control().project().getPathName()));
  });
}

void YcGantt::ExportConfiguration(const std::string& file) const {
  call(*this, [&](ActXBaseControl& control) { exportConfiguration(control, fromUtf8(file)); });
}

void YcGantt::ImportConfiguration(const std::string& file) {
  importConfiguration(*DnSessionContent::of(*this), fromUtf8(file));
}

}  // namespace gantt
