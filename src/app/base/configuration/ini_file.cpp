/*
 * Gives access to a configuration one section at a time and converts its values to and from texts,
 * numbers and yes or no. setSection() chooses the section; reads then go through ask(), and writes
 * through writeString(), which marks the file as modified. The file may be shared with a holder
 * and its other accessors, who see a change at once. The disk is written when close() is called or
 * the accessor ends, and only for files that come from there.
 */
#include "app/base/configuration/ini_file.h"

#include <algorithm>
#include <utility>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/files/file_tools.h"
#include "app/base/messenger.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_text.h"

namespace app {

using Origin = ConfigurationFile::Origin;

// An empty file name stands for the holder's own configuration.
KlBAIniFile::KlBAIniFile(KlBAGlobalDataHolder& holder, TextView fileName)
    : holder_(&holder),
      file_(holder.loadConfigurationFile(fileName.empty() ? holder.getConfigurationName()
                                                          : fileName)) {}

// The file belongs to this accessor alone: no holder keeps it in its memory.
KlBAIniFile::KlBAIniFile(TextView path) : file_(std::make_shared<ConfigurationFile>()) {
  file_->name = path;
  file_->load();
}

KlBAIniFile::KlBAIniFile(Scratch, TextView text) : file_(std::make_shared<ConfigurationFile>()) {
  file_->origin = Origin::scratch;
  file_->parse(text);
}

// An exception that left a destructor would end the program, so a failed save is only shown here.
// Call close() before if the failure has to be handled.
KlBAIniFile::~KlBAIniFile() {
  try {
    close();
  } catch (const std::exception& failure) {
    try {
      KlBAMessenger::showError(failure);
    } catch (...) {
      // The page's own error handler failed: there is nobody left to tell.
    }
  }
}

void KlBAIniFile::close() {
  // A successful save clears modified, so the destructor writes nothing more after an explicit
  // close().
  if (!file_->modified || file_->incomplete || file_->origin != Origin::disk) return;
  file_->save(holder_ && holder_->isAnsiOnly());
}

void KlBAIniFile::setSection(TextView name) {
  section_ = name;
  // Makes the next currentSection() search again; otherwise it would return the section chosen
  // before.
  foundAt_ = -1;
}

// Remembers the section, or that there is none, for as long as the file's count of name changes
// stays the same. With a count of 5, the first call finds -1 and searches, the second finds 5 and
// doesn't; once another accessor has brought the count to 6, it searches again.
IniSection* KlBAIniFile::currentSection() const {
  const int changes = file_->ini.getNameChanges();
  if (std::exchange(foundAt_, changes) != changes) {
    found_ = section_.empty() ? nullptr : file_->ini.findSection(section_);
  }
  return found_;
}

const IniEntry* KlBAIniFile::ask(TextView key) const {
  IniSection* const section = currentSection();
  return section ? file_->ask(*section, key) : nullptr;
}

// Also selects that section for the calls that follow, even if it doesn't exist.
bool KlBAIniFile::existsSection(TextView name) {
  setSection(name);
  return currentSection() != nullptr;
}

bool KlBAIniFile::deleteSection(TextView name) {
  if (name.empty()) name = section_;
  return !name.empty() && noteChange(file_->ini.deleteSection(name));
}

// The accessor's own choice isn't renamed along: if it was the old name, call setSection() with
// the new one.
bool KlBAIniFile::renameSection(TextView oldName, TextView newName) {
  return noteChange(file_->ini.renameSection(oldName, newName));
}

// False if the section is missing or has that comment already. Comments don't mark the file as
// modified, so they reach the disk only with a save that something else brings about.
bool KlBAIniFile::addCommentAbove(TextView section, TextView comment) {
  IniSection* const found = file_->ini.findSection(section);
  if (!found || std::ranges::find(found->commentsAbove, comment) != found->commentsAbove.end())
    return false;
  found->commentsAbove.emplace_back(comment);
  return true;
}

void KlBAIniFile::removeCommentAbove(TextView section, TextView comment) {
  IniSection* const found = file_->ini.findSection(section);
  if (found) std::erase(found->commentsAbove, comment);
}

void KlBAIniFile::moveSections(
    const std::function<std::optional<IniText::Move>(const Text& name)>& moveOf) {
  file_->ini.moveSections(moveOf);
  // The file counts as changed even if no section has moved.
  noteChange(true);
}

bool KlBAIniFile::existsKey(TextView key) const { return ask(key) != nullptr; }

bool KlBAIniFile::deleteKey(TextView key) {
  IniSection* const section = currentSection();
  return section && noteChange(section->erase(key));
}

// Keeps a mark that is already set, and returns its argument so that callers can pass the result
// on.
bool KlBAIniFile::noteChange(bool changed) {
  file_->modified = file_->modified || changed;
  return changed;
}

Text KlBAIniFile::readString(TextView key, TextView defaultValue) const {
  const IniEntry* const entry = ask(key);
  // An entry without a value yields the default only if isInMemory() holds; otherwise the empty
  // text itself is the answer.
  if (!entry || (entry->value.empty() && isInMemory())) return Text(defaultValue);
  return fromStoredValue(entry->value, key);
}

void KlBAIniFile::writeString(TextView key, TextView value, EmptyValue empty) {
  if (key.empty() || section_.empty()) return;
  // Comes before the section is looked up, so that deleting a key never creates a section.
  if (value.empty() && empty == EmptyValue::deletesKey) {
    deleteKey(key);
    return;
  }
  IniSection* section = currentSection();
  // A section that was only selected comes into being with the first value written to it.
  if (!section) section = &file_->ini.addSection(section_);
  noteChange(section->set(key, toStoredValue(value, key)));
}

// The default stands in for a missing or empty value only; any other text goes to toInt().
// readBool() follows the same rule.
int KlBAIniFile::readInt(TextView key, int defaultValue) const {
  const Text value = readString(key);
  return value.empty() ? defaultValue : toInt(value);
}

void KlBAIniFile::writeInt(TextView key, int value) { writeString(key, toText(value)); }

bool KlBAIniFile::readBool(TextView key, bool defaultValue) const {
  const Text value = readString(key);
  return value.empty() ? defaultValue : KlBATool::evaluateYesString(value);
}

void KlBAIniFile::writeBool(TextView key, bool value) { writeString(key, value ? u"YES" : u"NO"); }

std::vector<IniEntry> KlBAIniFile::readAll() const {
  std::vector<IniEntry> all;
  const IniSection* const section = currentSection();
  if (!section) return all;
  for (const IniEntry& entry : section->entries) {
    // Of a key that stands twice the first counts.
    if (!entry.key.empty() && ask(entry.key) == &entry) {
      all.push_back({entry.key, fromStoredValue(entry.value, entry.key)});
    }
  }
  return all;
}

// YES:abc gives true and the text abc. Without a colon the default is returned and the text left
// untouched; with nothing before the colon the default is returned, but the text is set.
bool KlBAIniFile::readYesNoPrefixedString(TextView key, bool defaultValue, Text& text) const {
  const Text value = readString(key);
  if (value.find(u':') == Text::npos) return defaultValue;
  int position = 0;
  const Text prefix = KlBATool::getNextSubString(value, position, u':');
  // A position past the end, or a negative one, which turns into a huge number here, is cut to the
  // size, as substr() throws beyond it.
  text = value.substr(std::min<std::size_t>(position, value.size()));
  return prefix.empty() ? defaultValue : prefix == u"YES" || prefix == u"1";
}

void KlBAIniFile::writeYesNoPrefixedString(TextView key, bool value, TextView text) {
  writeString(key, (value ? u"YES:" : u"NO:") + Text(text));
}

// The list and the position in it belong to the accessor, so beginning another list, of texts or
// of numbers, gives up the rest of this one.
Text KlBAIniFile::readFirstSubString(TextView key, char16_t separator) {
  list_ = readString(key);
  listPosition_ = 0;
  return readNextSubString(separator);
}

Text KlBAIniFile::readNextSubString(char16_t separator) {
  return KlBATool::getNextSubString(list_, listPosition_, separator);
}

int KlBAIniFile::readFirstSubInt(TextView key, TextView defaultList) {
  list_ = readString(key, defaultList);
  listPosition_ = 0;
  return readNextSubInt();
}

// Returns -1 at the end of the list. In 12,34 the first call moves the position from 0 to 3,
// behind the comma, and the second to 5, which is the end.
int KlBAIniFile::readNextSubInt() {
  const Text rest = getRemainingSubString();
  if (rest.empty()) return -1;
  const std::size_t end = std::min(rest.find(u','), rest.size());
  listPosition_ += static_cast<int>(std::min(end + 1, rest.size()));
  return toInt(rest);
}

Text KlBAIniFile::getRemainingSubString() const {
  // The position may be negative or behind the last character once the list is used up; both count
  // as its end.
  const bool atEnd = listPosition_ < 0 || static_cast<std::size_t>(listPosition_) >= list_.size();
  return atEnd ? Text() : list_.substr(listPosition_);
}

// Looks for the name in the module's directory. The file there may name another one under INIFile;
// if it doesn't, or doesn't exist and so reads as empty, its own path is the answer.
Text KlBAIniFile::getRegisteredIniFileName(TextView fileName) {
  const Text path = fromPath(toPath(KlBATool::getModuleFileName(true)) / toPath(fileName));
  KlBAIniFile registration(path);
  registration.setSection(u"Registration");
  const Text redirected = registration.readString(u"INIFile");
  return redirected.empty() ? path : redirected;
}

}  // namespace app
