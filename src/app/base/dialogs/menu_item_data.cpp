#include "app/base/dialogs/menu_item_data.h"

#include <algorithm>

namespace app {
namespace {

template <class Items, class Test>
auto* findItem(Items& items, Test test) {
  const auto found = std::find_if(items.begin(), items.end(), test);
  return found == items.end() ? nullptr : &*found;
}

template <class Items>
auto* findCommand(Items& items, unsigned command) {
  return findItem(items, [command](const auto& item) { return item.command == command; });
}

Text sectionName(TextView section) { return section.empty() ? u"MenuItems" : Text(section); }

}  // namespace

void KlBAMenuItemData::addCheckItem(unsigned command, bool checked, TextView key) {
  checkItems_.push_back({command, checked, Text(key)});
}

void KlBAMenuItemData::addRadioItem(unsigned command, bool checked, TextView group, TextView value,
                                    bool stored) {
  radioItems_.push_back({command, checked, Text(group), Text(value), stored});
}

bool KlBAMenuItemData::isItemChecked(unsigned command) const {
  const CheckItem* item = findCommand(checkItems_, command);
  return item && item->checked;
}

void KlBAMenuItemData::setCheckItem(unsigned command, bool checked, KlBAMenuItemDataFlags flags) {
  CheckItem* item = findCommand(checkItems_, command);
  if (!item) return;
  item->checked = checked;
  if (flags == KlBAMenuItemDataFlags::setModified) setModified(true);
}

bool KlBAMenuItemData::toggleCheckItem(unsigned command) {
  setCheckItem(command, !isItemChecked(command), KlBAMenuItemDataFlags::setModified);
  return isItemChecked(command);
}

bool KlBAMenuItemData::isRadioItemChecked(unsigned command) const {
  const RadioItem* item = findCommand(radioItems_, command);
  return item && item->checked;
}

unsigned KlBAMenuItemData::getCheckedRadioItem(TextView group) const {
  const RadioItem* item =
      findItem(radioItems_, [group](const RadioItem& i) { return i.checked && i.group == group; });
  return item ? item->command : 0;
}

bool KlBAMenuItemData::setRadioItem(unsigned command) {
  RadioItem* item = findCommand(radioItems_, command);
  if (!item || item->checked) return false;
  RadioItem* former = findCommand(radioItems_, getCheckedRadioItem(item->group));
  if (former) former->checked = false;
  item->checked = true;
  if (item->stored || (former && former->stored)) setModified(true);
  return true;
}

int KlBAMenuItemData::getItemEnableState(unsigned command) const {
  const auto found = enableStates_.find(command);
  return found == enableStates_.end() ? 1 : found->second;
}

void KlBAMenuItemData::setItemEnableState(unsigned command, int state,
                                          KlBAMenuItemDataFlags flags) {
  enableStates_[command] = state;
  if (flags == KlBAMenuItemDataFlags::setModified) setModified(true);
}

void KlBAMenuItemData::readSettings(KlBAIniFile& ini, TextView section) {
  ini.setSection(sectionName(section));
  for (CheckItem& item : checkItems_) {
    const Text value = ini.readString(item.key);
    if (!value.empty()) item.checked = value == u"YES";
  }
  for (const RadioItem& item : radioItems_) {
    if (!item.checked || !item.stored) continue;
    const Text value = ini.readString(item.group);
    const RadioItem* chosen = findItem(radioItems_, [&](const RadioItem& other) {
      return !value.empty() && other.group == item.group && other.value == value;
    });
    if (chosen) setRadioItem(chosen->command);
  }
  setModified(false);
}

void KlBAMenuItemData::writeSettings(KlBAIniFile& ini, TextView section) {
  if (!isModified()) return;
  setModified(false);
  ini.setSection(sectionName(section));
  for (const CheckItem& item : checkItems_) ini.writeBool(item.key, item.checked);
  for (const RadioItem& item : radioItems_) {
    if (item.checked && item.stored) ini.writeString(item.group, item.value);
  }
}

}  // namespace app
