#include "app/base/configuration/settings_record.h"

#include <gtest/gtest.h>

#include "app/base/dialogs/menu_item_data.h"

namespace app {
namespace {

TEST(SettingsRecord, ReadsDefaultsForEmptyValues) {
  KlBAIniFile ini = KlBAIniFile::scratch(u"[s]\nempty=\nmark=YC_INVERT\n");
  ini.setSection(u"s");
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"mark", 10131, u"N"), u"YC_INVERT");
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"empty", 10131, u"N"), u"YC_PICKMARKS");
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"empty", 10131, u"X"), u"");
}

TEST(MenuItems, AreWrittenOnceTheyHaveChanged) {
  KlBAMenuItemData items;
  items.addCheckItem(1, true, u"Grid");
  KlBAIniFile ini = KlBAIniFile::scratch(u"[MenuItems]\nGrid=yes\n");
  items.readSettings(ini);
  EXPECT_FALSE(items.isItemChecked(1)) << "only YES counts";
  items.writeSettings(ini, u"BarMenuItems");
  EXPECT_FALSE(ini.existsSection(u"BarMenuItems"));

  items.setCheckItem(99, true);
  items.setCheckItem(1, true);
  EXPECT_TRUE(items.isItemChecked(1));
  EXPECT_FALSE(items.isItemChecked(99)) << "there is none";
  items.writeSettings(ini, u"BarMenuItems");
  EXPECT_TRUE(ini.getContents().ends_with(u"\n[BarMenuItems]\nGrid=YES\n"));
}

}  // namespace
}  // namespace app
