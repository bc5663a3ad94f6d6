/*
 * Drives the nested dialogs for tables with scripted clicks and keys, then checks the chart's
 * settings or its rendered picture. A test queues its steps in the script first; the later call of
 * AdminElements opens the dialog, which plays them and returns true after the outermost OK. Cells
 * are addressed by column, then row, then the number of the grid in the dialog, so the steps
 * depend on the order in which the rows stand.
 */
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
  // The copy arrives as row 1 and is selected before row 0, the original, is removed, so the table
  // that remains is the one named with an added 1.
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
  // Three times OK closes the dialogs from the inside out: the format, the table, the list of
  // tables.
  script.cell(kCombined, 0).click(u"OK").click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  const app::RyTable& table = *tables.at(0);
  ASSERT_TRUE(table.getHighlight(u"Late"));
  EXPECT_EQ(table.getHighlight(u"Late")->getString(app::RyHighlight::kFilterName), u"<NEVER>");
  ASSERT_TRUE(table.getFormat(u"Late"));
  EXPECT_NE(table.getFormat(u"Late")->getString(app::RyFormat::kFieldCombifield),
            table.getStandardListFormat()->getString(app::RyFormat::kFieldCombifield));
}

TEST_F(Tables, ACellTakesItsColorFromTheData) {
  const YcMapEntry survey = chart.MapCollection().Add("Colors").CreateEntry();
  survey.SetDataFieldValue("Survey");
  survey.SetColor(0xFFC0504D);

  const controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  // Looked up when the click is played, because the dialog that has these buttons does not exist
  // while the script is written. The topmost window counts, and in it the last control with this
  // tip.
  const auto backgroundMapping = [&] {
    std::vector<controls::Control*> all = desktop.windows().back()->descendants();
    std::erase_if(all, [](auto* one) { return one->toolTip != u"Configure mapping"; });
    return middleOf(*all.back());
  };
  script.cell(kName, 0).click(u"Edit table").cell(0, 1, kRows).click(u"Edit table format");
  script.clickAt(cellUnder(desktop, u"Pattern")).key(Key::space).clickAt(backgroundMapping);
  script.click(u"Data field:").type(u"Name").key(Key::enter);
  script.click(u"Map:").type(u"Colors").key(Key::enter).click(u"OK").click(u"OK");
  script.click(u"OK").click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  const Png picture(chart.RenderPng());
  // Only the upper band may have the color, since the map's one entry is for the text Survey. The
  // entry's color carries an opaque alpha byte, which is left out here.
  EXPECT_TRUE(picture.boxOf(0xC0504D, {0, 48, 200, 78}));
  EXPECT_FALSE(picture.boxOf(0xC0504D, {0, 80, 200, 140}));
}

// The line between it and the histogram was covered by its last row.
TEST_F(Tables, ANewOneLooksLikeThatOfANewControl) {
  constexpr int kOuterLines = 2, kOrdinaryRow = 1;
  chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
  script.click(u"Add table").cell(kSelected, 1).cell(kName, 1).click(u"Edit table");
  script.cell(kOuterLines, kOrdinaryRow, kRows).click(u"OK").click(u"OK");
  EXPECT_TRUE(chart.TableCollection().AdminElements());
  EXPECT_TRUE(areSame(chart.RenderPng(), smallPlan(chart.ConfigurationStorage()).RenderPng()));
}

// In the built-in configuration all rows of groups have the same one.
TEST_F(Tables, AChangedRowNoLongerSharesItsFormat) {
  // Row and column numbers are mixed here: kSubtitle and kCollapsed are rows of the grid and also
  // indices of formats, whereas kInnerLines is a column, so the two values of 3 are unrelated.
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
