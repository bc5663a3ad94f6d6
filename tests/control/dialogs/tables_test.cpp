#include <gtest/gtest.h>

#include "app/appearance/tables/table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/script.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;

class Tables : public InteractionTest {
 protected:
  enum Column { kSelected = 0, kName = 1, kCombined = 2 };
  static constexpr int kRows = 1;  // the second grid of the dialog for one table

  app::RyTableHandler& tables = control().chart().getTableHandler();
  Script script{detail::DnSessionContent::of(chart)->dialogHost().desktop};
};

TEST_F(Tables, TheSelectedOneIsShownAlsoWhereTheFormerOneHasGone) {
  const std::string former = chart.TableCollection().Active().Name();
  script.click(u"Copy table").cell(kSelected, 1).cell(kName, 0).click(u"Remove table");
  script.click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  EXPECT_EQ(chart.TableCollection().Count(), 1);
  EXPECT_EQ(chart.TableCollection().Active().Name(), former + "1");
  EXPECT_TRUE(tables.getCurrentTable(app::RyTablePosition::right));
}

TEST_F(Tables, KindsOfRowsAreCopiedRenamedAndEditedWithTheirFormats) {
  script.cell(kName, 0).click(u"Edit table");
  script.cell(0, 1, kRows).click(u"Copy table format");
  script.key(Key::f2).key(controls::keyOf('A'), {.control = true});
  script.type(u"Late").key(Key::enter).click(u"Edit table format");
  script.cell(kCombined, 0).click(u"OK").click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  const app::RyTable& table = *tables.at(0);
  ASSERT_TRUE(table.getHighlight(u"Late"));
  EXPECT_EQ(table.getHighlight(u"Late")->getString(app::RyHighlight::kFilterName), u"<NEVER>");
  ASSERT_TRUE(table.getFormat(u"Late"));
  EXPECT_NE(table.getFormat(u"Late")->getString(app::RyFormat::kFieldCombifield),
            table.getStandardListFormat()->getString(app::RyFormat::kFieldCombifield));
}

// In the built-in configuration all rows of groups have the same one.
TEST_F(Tables, AChangedRowNoLongerSharesItsFormat) {
  constexpr int kSubtitle = 2, kCollapsed = 3, kInnerLines = 3;
  script.cell(kName, 0).click(u"Edit table");
  script.cell(kInnerLines, kSubtitle, kRows).click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  const YcTableFormatCollection rows = chart.TableCollection().Active().TableFormatCollection();
  EXPECT_FALSE(rows.FormatByIndex(kSubtitle).FieldsSeparatedByLines());
  EXPECT_TRUE(rows.FormatByIndex(kCollapsed).FieldsSeparatedByLines());
}

}  // namespace
}  // namespace gantt
