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
  IniText ini;

  // Both tell the messenger of what is wrong with the text or its file. A file that doesn't exist
  // is empty.
  void parse(TextView text);
  void load();

  // Throw FileError. The file is ANSI text, unless it needs UTF-16 and may have it.
  void save(bool ansiOnly);
  void saveCopyAs(TextView path, bool ansiOnly) const;
};

}  // namespace app
