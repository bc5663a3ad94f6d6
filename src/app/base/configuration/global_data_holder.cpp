/*
 * Keeps configurations in memory under the names of their files and hands them out as shared
 * pointers. Most methods get a file through loadConfigurationFile(), which adds a missing one and
 * reads it from the disk if it comes from there and nothing is in it yet. Holders with a common
 * master work on the same shared state, so a new name or a dropped file counts for all of them.
 */
#include "app/base/configuration/global_data_holder.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/files/dir_manager.h"
#include "app/base/texts/resource_text.h"

namespace app {

using Origin = ConfigurationFile::Origin;

// The caption is set only here. After a change of the configuration it stays as it was until this
// is called again.
void KlBAGlobalDataHolder::initialize() {
  KlBAIniFile ini(*this);
  ini.setSection(u"Settings");
  shared_->caption = ini.readString(u"ApplicationName");
}

// The view reaches only a text entry handler that is already there, so set the handler first if it
// needs the view.
void KlBAGlobalDataHolder::setCurrentView(HostView* view) {
  getMessenger().setView(view);
  if (getTextEntryHandler()) getTextEntryHandler()->setView(view);
}

void KlBAGlobalDataHolder::setTextEntryHandler(std::unique_ptr<KlBATextEntryHandler> handler) {
  shared_->textEntryHandler = std::move(handler);
}

Text KlBAGlobalDataHolder::getText(int textId) const {
  // The built-in text is loaded first and stays if there is no handler or it supplies nothing.
  Text text(loadString(textId));
  if (const KlBATextEntryHandler* const texts = getTextEntryHandler()) {
    texts->retrieveSuppliedText(KlBATextEntryHandler::kMessages, textId, text);
  }
  return text;
}

Text KlBAGlobalDataHolder::getCaption(TextView defaultCaption) const {
  return shared_->caption.empty() ? Text(defaultCaption) : shared_->caption;
}

Text KlBAGlobalDataHolder::getInstallDirectory(bool withSlash) {
  return KlBADirManager::getInstallDirectory(*this, {}, withSlash);
}

Text KlBAGlobalDataHolder::getWorkingDirectory(bool withSlash) {
  return KlBADirManager::getWorkingDirectory(*this, {}, withSlash);
}

void KlBAGlobalDataHolder::setConfigurationName(TextView name) {
  // Without this return, setting the same name again would drop changes that are held in memory.
  if (shared_->configurationName == name) return;
  destroyFileMemory();
  shared_->configurationName = name;
}

// The name is taken over even if the text is empty. As no file is added then, the next
// loadConfigurationFile() reads the one on the disk.
bool KlBAGlobalDataHolder::readConfigurationContentsFromMemory(TextView name, TextView text) {
  destroyFileMemory();
  shared_->configurationName = name;
  if (text.empty()) return false;
  addFile(name, Origin::text)->parse(text);
  return true;
}

Text KlBAGlobalDataHolder::writeConfigurationContentsIntoMemory(TextView fileName) {
  return loadConfigurationFile(fileName)->ini.toText();
}

bool KlBAGlobalDataHolder::replaceSectionContentsByMemoryStream(TextView fileName, TextView section,
                                                                TextView text) {
  const auto file = loadConfigurationFile(fileName);
  // The deletion stands first in the condition because it must run in any case: the old section
  // has to be gone before parse() meets a header of the same name.
  if (file->ini.deleteSection(section) || !text.empty()) file->modified = true;
  if (text.empty()) return false;
  // For the section New, a text of [Old] and A=1 loses its first line and is parsed as [New] and
  // A=1.
  if (text.starts_with(u'[')) takeLine(text);
  file->parse(u'[' + Text(section) + u"]\n" + Text(text));
  return true;
}

// Replaces a file held under that name. Whoever still has the pointer to the former one goes on
// working with that.
std::shared_ptr<ConfigurationFile> KlBAGlobalDataHolder::addFile(TextView name, Origin origin) {
  const auto file = std::make_shared<ConfigurationFile>();
  file->name = name;
  file->origin = origin;
  return shared_->files[file->name] = file;
}

std::shared_ptr<ConfigurationFile> KlBAGlobalDataHolder::loadConfigurationFile(TextView fileName) {
  const auto found = shared_->files.find(fileName);
  const auto file = found != shared_->files.end()
                        ? found->second
                        : addFile(fileName, fileName.empty() ? Origin::scratch : Origin::disk);
  // A file that was emptied by a change isn't read again, which would bring back what was deleted,
  // nor is one whose reading failed. A file that didn't exist is tried anew at each call.
  const bool untouched = file->ini.isEmpty() && !file->modified && !file->incomplete;
  if (untouched && file->origin == Origin::disk) file->load();
  return file;
}

bool KlBAGlobalDataHolder::releaseConfigurationFile(TextView fileName) {
  const auto found = shared_->files.find(fileName);
  if (found == shared_->files.end()) return false;
  shared_->files.erase(found);
  return true;
}

void KlBAGlobalDataHolder::copyFileSpecifics(TextView source, TextView target) {
  if (source == target) return;
  const auto original = loadConfigurationFile(source);
  const auto former = shared_->files.find(target);
  // A target that is already held keeps its origin, so one from the disk can still be saved by
  // later changes.
  const Origin origin = former == shared_->files.end() ? Origin::scratch : former->second->origin;
  addFile(target, origin)->parse(original->ini.toText());
}

void KlBAGlobalDataHolder::save(TextView fileName) {
  loadConfigurationFile(fileName)->save(isAnsiOnly());
}

void KlBAGlobalDataHolder::saveCopyAs(TextView path) {
  loadConfigurationFile(getConfigurationName())->saveCopyAs(path, isAnsiOnly());
}

// Looks only at what is in memory and answers false if the own configuration isn't held. It uses
// find(), not ask(), so the key doesn't count as asked for.
bool KlBAGlobalDataHolder::isAnsiOnly() const {
  const auto found = shared_->files.find(getConfigurationName());
  if (found == shared_->files.end()) return false;
  const IniSection* settings = found->second->ini.findSection(u"Settings");
  const IniEntry* constraint = settings ? settings->find(u"EncodingConstraint") : nullptr;
  return constraint && fromStoredValue(constraint->value) == u"ANSI";
}

}  // namespace app
