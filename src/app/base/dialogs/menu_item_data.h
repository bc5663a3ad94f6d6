#pragma once

#include <map>
#include <vector>

#include "app/base/configuration/settings_record.h"

namespace app {

// The states of menu items: switches, and groups of which one item is chosen. They are known by
// their command numbers; unknown ones are off and can't be changed.
class KlBAMenuItemData : public KlBAData {
 public:
  // Whether a change asks for saving.
  enum class KlBAMenuItemDataFlags { keepUnmodified = 0, setModified = 1 };

  void addCheckItem(unsigned command, bool checked, TextView key);
  // The chosen item of a group is stored under the group's key, if it is one to be stored.
  void addRadioItem(unsigned command, bool checked, TextView group, TextView value, bool stored);

  bool isItemChecked(unsigned command) const;
  void setCheckItem(unsigned command, bool checked, KlBAMenuItemDataFlags flags);
  bool toggleCheckItem(unsigned command);  // answers the new state

  bool isRadioItemChecked(unsigned command) const;
  unsigned getCheckedRadioItem(TextView group) const;  // 0: none
  bool setRadioItem(unsigned command);                 // false when nothing changed

  int getItemEnableState(unsigned command) const;  // 1 unless set otherwise
  void setItemEnableState(unsigned command, int state, KlBAMenuItemDataFlags flags);

  // In "MenuItems" unless another section is named. Writing does nothing without a change.
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;

 private:
  struct CheckItem {
    unsigned command;
    bool checked;
    Text key;
  };
  struct RadioItem {
    unsigned command;
    bool checked;
    Text group;
    Text value;
    bool stored;
  };

  std::vector<CheckItem> checkItems_;
  std::vector<RadioItem> radioItems_;
  std::map<unsigned, int> enableStates_;
};

}  // namespace app
