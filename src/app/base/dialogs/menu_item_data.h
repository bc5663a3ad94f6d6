#pragma once

#include <vector>

#include "app/base/configuration/settings_record.h"

namespace app {

// The switches of a menu, known by their command numbers; unknown ones are off and can't be
// changed.
class KlBAMenuItemData : public KlBAData {
 public:
  void addCheckItem(unsigned command, bool checked, TextView key);
  bool isItemChecked(unsigned command) const;
  void setCheckItem(unsigned command, bool checked);

  // In "MenuItems" unless another section is named. Writing does nothing without a change.
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;

 private:
  struct CheckItem {
    unsigned command;
    bool checked;
    Text key;
  };
  std::vector<CheckItem> checkItems_;
};

}  // namespace app
