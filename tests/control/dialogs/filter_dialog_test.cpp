/*
 * Tests the editing of a filter from the user's input to the nodes that pass it. A test records
 * steps in the script, then filter.Edit() opens the dialog, plays them and tells whether the
 * filter was changed, and passing() evaluates the result. Steps must be recorded before the call
 * that opens a dialog. Further tests cover filters that ask for a value when they are used, and
 * the last one checks the reading and showing of numbers without any dialog.
 */
#include <gtest/gtest.h>

#include "app/filters/filter_handler.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "control/dialogs/dialog_host.h"
#include "support/controls/gallery.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"
#include "ui/dialogs/filters/filter_model.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;
using enum ui::FilterRows::Column;
using Ids = std::vector<std::string>;

// Starts with a new filter "Mine" without conditions. The script is declared after the desktop
// because it is built from it.
class FilterDialog : public InteractionTest {
 protected:
  // Picks an entry by its place in the list: Home goes to the first, then Down is pressed as often
  // as the index says, so index 2 takes two presses. The index is looked up while the script is
  // played, since the entries can depend on what was chosen before. A missing entry fails the
  // check and sends no Down at all.
  Script& choose(int column, int row, controls::TextView entry) {
    script.cell(column, row).look([this] { grid().pressEditorButton(ui::CellButton::dropDown); });
    script.key(Key::home).step([=, this] {
      const int index = grid().getColumnDescription(column).entries.find(entry);
      EXPECT_GE(index, 0);
      return Script::Inputs(std::max(index, 0),
                            {.kind = controls::Input::Kind::keyDown, .key = Key::down});
    });
    return script.key(Key::enter);
  }
  Script& enter(int column, int row, controls::TextView text) {
    script.cell(column, row).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return script.type(text).key(Key::enter);
  }
  // The cell clicked last has given its grid the focus. If something else has it, the cast throws
  // std::bad_cast.
  ui::KlBAGridCtrl& grid() { return dynamic_cast<ui::KlBAGridCtrl&>(*desktop.getFocus()); }
  void picture(const char* name) {
    script.look([=, this] {
      // The Cancel button serves to find the dialog, so this works for the list of values as well
      // as for the filter itself.
      writeGalleryPicture(*script.find(u"Cancel").window(), name);
      expectTidy(*script.find(u"Cancel").window());
    });
  }
  // Tries the three nodes in the order of their IDs, so the expected lists have to be in that
  // order too.
  Ids passing() {
    Ids ids;
    for (const char* id : {"1", "2", "3"}) {
      if (filter.Evaluate(chart.NodeByID(id))) ids.push_back(id);
    }
    return ids;
  }

  YcFilter filter = chart.FilterCollection().Add("Mine");
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script script{desktop};
};

TEST_F(FilterDialog, BuildsAConditionAndKeepsItsMeaningWhenTheLastRowsSwap) {
  // The choice of a field also fills in the operator and leaves a further line for the next
  // subcondition.
  choose(kField, 0, u"[Done]").look([&] {
    EXPECT_TRUE(grid().getText({kOperator, 0}) == u"equal");
    EXPECT_EQ(grid().getNoOfRows(), 2);
  });
  // Escape gives up the refused text, so that the next entry starts from a cell that is not being
  // edited.
  enter(kOperand, 0, u"abc").expectMessage(u"Field (3,1) is invalid").key(Key::escape);
  enter(kOperand, 0, u"40");
  choose(kOperator, 0, u"greater or");
  choose(kField, 1, u"[Name]");
  enter(kOperand, 1, u"F*");
  // The connection stands in the upper of the two lines that it joins.
  choose(kConnection, 0, u"and");
  picture("edit_filter");
  script.click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_EQ(passing(), Ids{"2"});

  const Snapshot before = snapshot();
  // Recorded for two dialogs. Cancel ends the first Edit() and discards the deletion; the last OK
  // ends the second, in which nothing was changed. Both therefore return false.
  script.cell(kField, 1).click(u"Delete subcondition").click(u"Cancel").click(u"OK");
  EXPECT_FALSE(filter.Edit());
  EXPECT_FALSE(filter.Edit());
  EXPECT_TRUE(areSame(snapshot(), before));

  // Moves the line with the name before the other. The two are joined by "and", so the order has
  // changed but not the nodes that pass.
  script.cell(kField, 1).click(u"Evaluate subcondition earlier").click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_EQ(filter.SubCondition(0).DataFieldIndex(), kName);
  EXPECT_EQ(passing(), Ids{"2"});

  const bool wasCaseSensitive = filter.StringsCaseSensitive();
  script.click(u"Case sensitive").click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_NE(filter.StringsCaseSensitive(), wasCaseSensitive);
}

TEST_F(FilterDialog, AFieldOfAnotherTypeMayLeaveALineIncomplete) {
  choose(kField, 0, u"[Name]");
  choose(kOperator, 0, u"contains");
  // "contains" does not suit a date, so the line has lost a part. OK is refused and the dialog
  // stays open for the steps that follow.
  choose(kField, 0, u"[Start]").click(u"OK").expectMessage(u"Line 1 is incomplete");
  choose(kOperator, 0, u"later than");
  choose(kOperand, 0, u"[End]").click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_TRUE(filter.IsValid());
  // No node starts after its own end, so a valid condition lets nothing through.
  EXPECT_EQ(passing(), Ids{});
}

TEST_F(FilterDialog, PicksADate) {
  const YcFilterSubCondition one = filter.AddSubCondition(-1);
  one.SetDataFieldIndex(kStart);
  one.SetOperator(YcOperator::ycDateEqual);
  one.SetComparisonValueAsString("#07.03.2027#");
  script.cell(kOperand, 0).key(Key::f4).key(Key::up).key(Key::enter).click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_EQ(passing(), Ids{"2"});

  // Back to the old day, or typing 8 March would change nothing and Edit() would return false.
  one.SetComparisonValueAsString("#07.03.2027#");
  chart.SetDateOutputFormat("MM/DD/YYYY");
  // Month first, as the output format set above decides how typed dates are read. It is 8 March,
  // the same day as the one picked before.
  enter(kOperand, 0, u"03/08/2027");
  script.click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_EQ(passing(), Ids{"2"});
}

TEST_F(FilterDialog, EditsAListOfValues) {
  choose(kField, 0, u"[Duration]");
  choose(kOperator, 0, u"in").cell(kOperand, 0).key(Key::f4);
  enter(0, 0, u"7");
  enter(0, 1, u"5");
  picture("filter_values");
  // The first OK closes the list of values, the second the filter dialog.
  script.click(u"OK").click(u"OK");
  EXPECT_TRUE(filter.Edit());
  EXPECT_EQ(passing(), Ids{"1"});
}

TEST_F(FilterDialog, AsksOnceForInput) {
  choose(kField, 0, u"[Done]");
  choose(kOperand, 0, u"<input>").click(u"OK");
  EXPECT_TRUE(filter.Edit());

  // Answers the question that the first SetDataFilter() brings up. The second call has no step
  // left, so it must not ask again, and after Cancel no row passes.
  script.click(u"Cancel");
  chart.SetDataFilter(filter);
  chart.SetDataFilter(filter);
  EXPECT_EQ(rows(), Ids{});

  // Taking the filter away ends the validity of the answer, and its next use asks anew. Without a
  // value OK is refused, so a number has to be entered.
  chart.SetDataFilter({});
  script.click(u"OK").expectMessage(u"Line 1 is incomplete");
  enter(kOperand, 0, u"40").click(u"OK");
  chart.SetDataFilter(filter);
  EXPECT_EQ(rows(), Ids{"2"});
  chart.SetDataFilter(filter);
  // The configuration keeps the request for input and not merely the 40 that was given.
  EXPECT_NE(chart.ConfigurationStorage().Configuration.find("INPUTBOX"), std::string::npos);
}

// Its filter is that of a layer, in this chart and in one with the same configuration.
TEST_F(FilterDialog, AsksForTheInputOfEveryFilterInUse) {
  choose(kField, 0, u"[Done]");
  choose(kOperand, 0, u"<input>").click(u"OK");
  EXPECT_TRUE(filter.Edit());
  // Recorded ahead for the question that comes when the layer starts to use the filter.
  enter(kOperand, 0, u"40").click(u"OK");
  (*chart.LayerCollection().begin()).SetFilterName("Mine");
  EXPECT_EQ(passing(), Ids{"2"});

  User other(chart.ConfigurationStorage());
  Script person(detail::DnSessionContent::of(other.chart)->dialogHost().desktop);
  // Draws the desktop while the question is still open, and only then cancels it.
  person.look([&] { other.chart.RenderDesktopPng(); }).click(u"Cancel");
  const std::string picture = other.chart.RenderPng();
  // No steps are left, so a second question would find no answer, and the picture has to stay the
  // same.
  EXPECT_EQ(other.chart.RenderPng(), picture);
}

TEST_F(FilterDialog, HasNumbersAsTheChartHasThem) {
  using enum app::FilterType;
  // Works on the cells directly, using the handler only to look up the filter.
  const app::RyFilterHandler& filters = control().project().getFilterHandler();
  const ui::FilterCells cells(*filters.find(u"Mine"), filters);
  app::RySettingsData& settings = control().holder().getSettingsData();
  // Each case gives the format, the typed text, the type, the expected value and how it is shown.
  // Fixed-point numbers count hundredths, so "-12.5" is -1250 and appears as "-12.50". With
  // "I.III,DD" the point separates thousands: "1.000" is 1000, while "1000.5" is no number and
  // gives no value. An empty integer counts as 0.
  const struct {
    const char16_t *format, *typed;
    app::FilterType type;
    std::optional<app::SingleOperand> value;
    const char16_t* shown;
  } cases[] = {
      {u"I.DD", u"-12.5", fixedPoint, app::FixedPoint{-1250}, u"-12.50"},
      {u"I.III,DD", u"-12,5", fixedPoint, app::FixedPoint{-1250}, u"-12,50"},
      {u"I.III,DD", u"1.000", integer, 1000, u"1000"},
      {u"I.III,DD", u"1.000,5", real, 1000.5, u"1000,500000"},
      {u"I.III,DD", u"1000.5", real, {}, u""},
      {u"I.III,DD", u"", integer, 0, u"0"},
  };
  for (const auto& one : cases) {
    // The cells were made before the loop, so they have to follow a format that is changed later.
    settings.setDoubleOutputFormat(one.format);
    const std::optional<app::SingleOperand> value = cells.parse(one.type, one.typed);
    EXPECT_TRUE(value == one.value) << platform::toUtf8(one.typed);
    EXPECT_EQ(value ? cells.show(app::Operand(*value)) : ui::Text(), one.shown);
  }
}

}  // namespace
}  // namespace gantt
