/*
 * Checks that a main frame starts in arrow mode, takes over another mode, and adds no menu section
 * to a configuration held in memory.
 */
#include "app/base/dialogs/main_frame.h"

#include <gtest/gtest.h>

#include "app/base/configuration/global_data_holder.h"
#include "app/base/configuration/ini_file.h"

namespace app {
namespace {

TEST(MainFrame, StartsWithTheArrowAndWritesNothingUnchanged) {
  KlBAGlobalDataHolder holder;
  holder.readConfigurationContentsFromMemory(u"plan.ini", u"[Settings]\nA=1");
  {
    RyMainFrame frame(holder);
    EXPECT_EQ(frame.getOperationMode(), OperationMode::arrow);
    frame.setOperationMode(OperationMode::stamp);
    EXPECT_EQ(frame.getOperationMode(), OperationMode::stamp);
  }
  // The frame is already destroyed here, so anything stored at its end would show.
  EXPECT_FALSE(KlBAIniFile(holder).existsSection(u"MenuItems"));
}

}  // namespace
}  // namespace app
