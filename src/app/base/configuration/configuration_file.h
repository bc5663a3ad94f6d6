#pragma once

#include "app/base/configuration/ini_text.h"

namespace app {

// A configuration that is held in memory, and where it came from.
struct ConfigurationFile {
  // Handed over as text (or read from the web), made here, or read from the disk. Only the last
  // kind is saved when an accessor that changed it ends.
  enum class Origin { text, scratch, disk };

  Text name;  // of the file, as it was given
  Origin origin = Origin::disk;
  bool incomplete = false;  // the file is there, but can't be read: it is never written over
  bool modified = false;
  bool utf8 = false;  // the file was read as UTF-8
  IniText ini;

  // For a program that wants a value: the entry of the section with that key, or null.
  const IniEntry* ask(IniSection& section, TextView key);
  // Tells the messenger of keys for which nobody has asked, and that seem to mean one which is
  // missing. Call it when those who have begun to read have asked for all that they want.
  void tellMisspeltKeys();

  // Both tell the messenger of what is wrong with the text or its file. A file that doesn't exist
  // is empty.
  void parse(TextView text);
  void load();

  // Throw FileError. Unless only ANSI is allowed, UTF-8 stays UTF-8; other files are ANSI text,
  // or UTF-16 when they need it.
  void save(bool ansiOnly);
  void saveCopyAs(TextView path, bool ansiOnly) const;

 private:
  struct Guess {
    Text section;
    Text key;  // as it stands there
    Text meant;
  };
  std::vector<Guess> misspelt_;
};

}  // namespace app
