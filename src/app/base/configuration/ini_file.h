#pragma once

#include <memory>

#include "app/base/configuration/configuration_file.h"

namespace app {

class KlBAGlobalDataHolder;

// Reads and writes the values of a configuration, one section at a time. An accessor is made on
// the stack for one pass. A missing section or key is no error: reading gives the default, writing
// makes it.
//
// An accessor stays with the configuration that it was made on, also when the holder drops or
// replaces that one meanwhile. At its end it saves a changed file that came from the disk. A
// failure then goes to the messenger; close() throws it instead.
class KlBAIniFile {
 public:
  // What writing an empty value does.
  enum class EmptyValue { isStored, deletesKey };

  // On a configuration that the holder has in memory, or loads now; without a name, on its own.
  explicit KlBAIniFile(KlBAGlobalDataHolder& holder, TextView fileName = {});
  // On a file that only this accessor knows.
  explicit KlBAIniFile(TextView path);
  // On a text that ends with this accessor.
  static KlBAIniFile scratch(TextView text = {}) { return KlBAIniFile(Scratch(), text); }

  ~KlBAIniFile();
  KlBAIniFile(const KlBAIniFile&) = delete;
  KlBAIniFile& operator=(const KlBAIniFile&) = delete;

  void close();

  // False for a file that is opened by its path: several programs may share it, so older layouts
  // of it are not converted.
  bool isInMemory() const { return holder_ || file_->origin == ConfigurationFile::Origin::scratch; }
  const Text& getFileName() const { return file_->name; }
  bool isEmpty() const { return file_->ini.isEmpty(); }
  Text getContents() const { return file_->ini.toText(); }

  const Text& getSection() const { return section_; }
  void setSection(TextView name);
  bool existsSection(TextView name);  // makes it the current one
  // Without a name: the current section.
  bool deleteSection(TextView name = {});
  bool renameSection(TextView oldName, TextView newName);
  std::vector<int> numbersBehind(TextView baseName, int last) const {
    return file_->ini.numbersBehind(baseName, last);
  }
  // A comment above a section is no change for which a file would be saved. False where it stands
  // already.
  bool addCommentAbove(TextView section, TextView comment);
  void removeCommentAbove(TextView section, TextView comment);
  void moveSections(const std::function<std::optional<IniText::Move>(const Text& name)>& moveOf);

  bool existsKey(TextView key) const;
  bool deleteKey(TextView key);

  // In memory, an empty value reads as the default.
  Text readString(TextView key, TextView defaultValue = {}) const;
  void writeString(TextView key, TextView value, EmptyValue empty = EmptyValue::isStored);
  int readInt(TextView key, int defaultValue) const;
  void writeInt(TextView key, int value);
  bool readBool(TextView key, bool defaultValue) const;
  void writeBool(TextView key, bool value);

  // All keys of the current section with their values, in their order.
  std::vector<IniEntry> readAll() const;

  // "YES:text" and "NO:text". Without a prefix the result is the default, without a colon the text
  // stays as it is too.
  bool readYesNoPrefixedString(TextView key, bool defaultValue, Text& text) const;
  void writeYesNoPrefixedString(TextView key, bool value, TextView text);

  // Comma lists, item by item. Texts: an empty one behind the last. Numbers: −1.
  Text readFirstSubString(TextView key, char16_t separator = u',');
  Text readNextSubString(char16_t separator = u',');
  int readFirstSubInt(TextView key, TextView defaultList = {});
  int readNextSubInt();
  Text getRemainingSubString() const;

  // The configuration file of this installation: the one named, which stands beside this library
  // unless the name is a full path, or the one that its key "INIFile" of "Registration" names.
  static Text getRegisteredIniFileName(TextView fileName);

 private:
  struct Scratch {};
  KlBAIniFile(Scratch, TextView text);

  IniSection* currentSection() const;
  const IniEntry* ask(TextView key) const;  // in the current section
  bool noteChange(bool changed);            // answers the same

  KlBAGlobalDataHolder* holder_ = nullptr;
  std::shared_ptr<ConfigurationFile> file_;
  Text section_;
  // Others may change the sections meanwhile, so it holds for this many changes of names.
  mutable IniSection* found_ = nullptr;
  mutable int foundAt_ = -1;
  Text list_;
  int listPosition_ = 0;
};

}  // namespace app
