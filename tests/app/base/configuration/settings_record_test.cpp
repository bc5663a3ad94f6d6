/*
 * Checks that settings fall back to defaults where the INI text has nothing usable, and that menu
 * states are written only after a change. The menu tests share a fixture with one check item and
 * two radio groups, and go through readSettings and writeSettings on scratch files. The last test
 * finds the mouse modes of the main frame among its radio items.
 */
#include "app/base/configuration/settings_record.h"

#include <gtest/gtest.h>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/dialogs/main_frame.h"

namespace app {
namespace {

TEST(SettingsRecord, ReadsDefaultsForEmptyValues) {
  KlBAIniFile ini = KlBAIniFile::scratch(u"[s]\nempty=\nmark=YC_INVERT\n");
  ini.setSection(u"s");
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"mark", 10131, u"N"), u"YC_INVERT");
  // With N an empty value gives way to the text of resource 10131; with X it stays empty.
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"empty", 10131, u"N"), u"YC_PICKMARKS");
  EXPECT_EQ(KlBAData::readStringOrResourceDefault(ini, u"empty", 10131, u"X"), u"");
}

class MenuItems : public testing::Test {
 protected:
  // The last argument of addRadioItem tells whether the group is stored: Mode is, Zoom isn't.
  MenuItems() {
    items_.addCheckItem(1, true, u"Grid");
    items_.addRadioItem(11, true, u"Mode", u"Select", true);
    items_.addRadioItem(12, false, u"Mode", u"Create", true);
    items_.addRadioItem(21, true, u"Zoom", u"In", false);
    items_.addRadioItem(22, false, u"Zoom", u"Out", false);
  }
  KlBAMenuItemData items_;
};

TEST_F(MenuItems, ReadStoredStates) {
  KlBAIniFile ini =
      KlBAIniFile::scratch(u"[MenuItems]\nGrid=yes\nMode=Create\nZoom=Out\n[Odd]\nMode=Other\n");
  items_.readSettings(ini);
  EXPECT_FALSE(items_.isItemChecked(1)) << "only YES counts";
  EXPECT_EQ(items_.getCheckedRadioItem(u"Mode"), 12u);
  EXPECT_EQ(items_.getCheckedRadioItem(u"Zoom"), 21u) << "isn't stored";
  items_.readSettings(ini, u"Odd");
  // No item of the group is called Other, so Create stays checked.
  EXPECT_EQ(items_.getCheckedRadioItem(u"Mode"), 12u);
  EXPECT_FALSE(items_.isModified());
}

TEST_F(MenuItems, WriteOnlyWhatChanged) {
  using Flags = KlBAMenuItemData::KlBAMenuItemDataFlags;
  KlBAIniFile ini = KlBAIniFile::scratch();
  // None of these three calls may count as a change to be stored: 11 is checked already, Zoom
  // isn't stored, and the last call asks for it by its flag.
  EXPECT_FALSE(items_.setRadioItem(11));
  EXPECT_TRUE(items_.setRadioItem(22));
  items_.setItemEnableState(1, 0, Flags::keepUnmodified);
  items_.writeSettings(ini);
  EXPECT_EQ(ini.getContents(), u"");
  EXPECT_EQ(items_.getItemEnableState(1), 0);
  EXPECT_EQ(items_.getItemEnableState(2), 1) << "unless set otherwise";

  EXPECT_TRUE(items_.setRadioItem(12));
  EXPECT_TRUE(items_.isRadioItemChecked(12));
  // The result is the new state, so Grid goes from checked to false; an unknown id gives false
  // too.
  EXPECT_FALSE(items_.toggleCheckItem(1));
  EXPECT_FALSE(items_.toggleCheckItem(99));
  items_.writeSettings(ini, u"BarMenuItems");
  EXPECT_EQ(ini.getContents(), u"[BarMenuItems]\nGrid=NO\nMode=Create\n");
  EXPECT_FALSE(items_.isModified());
}

TEST(MainFrame, HasOneModeOfTheMouse) {
  KlBAGlobalDataHolder holder;
  RyMainFrame frame(holder);
  EXPECT_EQ(frame.getOperationMode(), OperationMode::arrow);
  frame.setOperationMode(OperationMode::scissors);
  EXPECT_EQ(frame.getOperationMode(), OperationMode::scissors);
  EXPECT_FALSE(frame.getMenuItemData().isRadioItemChecked(int(OperationMode::arrow)));
  EXPECT_FALSE(frame.getMenuItemData().isModified()) << "modes aren't stored";
}

}  // namespace
}  // namespace app
