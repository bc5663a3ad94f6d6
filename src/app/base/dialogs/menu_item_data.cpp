#include "app/base/dialogs/menu_item_data.h"

#include <algorithm>

namespace app {
namespace {

Text sectionName(TextView section) { return section.empty() ? u"MenuItems" : Text(section); }

}  // namespace

void KlBAMenuItemData::addCheckItem(unsigned command, bool checked, TextView key) {
  checkItems_.push_back({command, checked, Text(key)});
}

bool KlBAMenuItemData::isItemChecked(unsigned command) const {
  const auto item = std::ranges::find(checkItems_, command, &CheckItem::command);
  return item != checkItems_.end() && item->checked;
}

void KlBAMenuItemData::setCheckItem(unsigned command, bool checked) {
  const auto item = std::ranges::find(checkItems_, command, &CheckItem::command);
  if (item == checkItems_.end()) return;
  item->checked = checked;
  setModified(true);
}

void KlBAMenuItemData::readSettings(KlBAIniFile& ini, TextView section) {
  ini.setSection(sectionName(section));
  for (CheckItem& item : checkItems_) {
    const Text value = ini.readString(item.key);
    if (!value.empty()) item.checked = value == u"YES";
  }
  setModified(false);
}

void KlBAMenuItemData::writeSettings(KlBAIniFile& ini, TextView section) {
  if (!isModified()) return;
  setModified(false);
  ini.setSection(sectionName(section));
  for (const CheckItem& item : checkItems_) ini.writeBool(item.key, item.checked);
}

}  // namespace app
