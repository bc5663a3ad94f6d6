// All kinds of elements, each in the dialog that administers them.

#include <gtest/gtest.h>

#include "app/base/texts/resource_list.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/global_data.h"
#include "control/dialogs/dialog_host.h"
#include "control/dialogs/element_kinds.h"
#include "support/controls/gallery.h"
#include "support/interaction/user.h"
#include "support/ui/cells.h"
#include "support/ui/grids.h"
#include "ui/elements/base/assignment_dialog.h"

namespace support {

// googletest finds this by the namespace of its argument, so it has to stay beside ElementsRow and
// outside the unnamed namespace. PrintToStringParamName makes the end of each test name from it.
void PrintTo(const ElementsRow& row, std::ostream* out) { *out << row.name; }

namespace {

using namespace gantt;
using controls::Key;
using Names = std::vector<std::string>;

// Numbers of the button captions in the text resources. click() turns them into the caption that
// the kind at hand shows.
enum ButtonText { kAdd = 14621, kCopy = 14623, kRemove = 14624, kEdit = 14622 };

// Every test records its input first and then calls open(), which plays it in the dialog and tells
// whether anything was changed. Whatever has to be checked while the dialog is open therefore
// stands in a look() step.
class Elements : public testing::TestWithParam<ElementsRow>, public User {
 protected:
  // Asks GetParam() because the base is built before the member kind is set.
  Elements() : User(planWithAllElements(GetParam().extendedTables)) {}

  const ElementsRow& kind = GetParam();
  controls::Desktop& desktop = desktopOf(chart);

  bool open() { return open(chart); }
  // Takes the chart as an argument so that a second chart, such as a twin or a reopened one, can
  // be driven in the same way.
  bool open(const YcGantt& any) {
    return detail::callDialog(any, [&](auto& control, const ui::DialogContext& context) {
      return ui::showDialog(context, control.chart(), {kind.type}).changed;
    });
  }
  static controls::Desktop& desktopOf(const YcGantt& chart) {
    return detail::DnSessionContent::of(chart)->dialogHost().desktop;
  }
  // Read from the handler of the chart, in the order of its list. Called while recording, it gives
  // the names from before the dialog.
  Names names() {
    Names all;
    for (const auto& element : ui::handlerOf(control().chart(), kind.type)->getElementList()) {
      all.push_back(platform::toUtf8(element->getName()));
    }
    return all;
  }
  // The captions contain the word for the kind, so the list of replacements for that kind is
  // needed to find the button.
  Script& click(Script& user, int button) {
    app::RyGlobalDataHolder& holder = control().holder();
    return user.click(app::KlBATool::loadStringWithKeywordReplacements(
        button, &holder.getOrCreateKeywordReplacementsList(kind.type)));
  }
  Script& rename(Script& user, int row, controls::TextView name) {
    user.cell(kind.nameColumn, row).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return user.type(name).key(Key::enter);
  }
  // Leaves one more element, a copy of the first.
  void changeAll(Script& user) {
    // Taken before the dialog opens, so later rows are worked out from it. With 3 elements the
    // added one is row 3 and the copy row 4. Moving the copy up swaps the two, row 4 is then the
    // added one and is removed, and row 3, the copy, is what gets edited.
    const int count = static_cast<int>(names().size());
    kind.change(user);
    click(user, kAdd);
    rename(user, count, u"Added");
    click(user.cell(kind.nameColumn, 0), kCopy);
    rename(user, count + 1, u"Copied");
    // Acts on the row that rename() has just left, which is the copy.
    click(user, kind.moveUp);
    click(user.cell(kind.nameColumn, count + 1), kRemove);
    if (kind.edit) kind.edit(click(user.cell(kind.nameColumn, count), kEdit));
  }
  std::string configuration() {
    const YcConfigurationStorage storage = chart.ConfigurationStorage();
    std::string text = storage.Configuration + storage.InterfaceDefinition;
    // The expected texts span lines with a bare \n, as in "Name=Night\nType=", and would not be
    // found across \r\n.
    std::erase(text, '\r');
    return text;
  }
  // Takes the two ways by which a chart is kept, the configuration storage and the saved file,
  // into a control that has seen nothing else. Its size has to equal that of the chart under test,
  // or the pictures could not be compared.
  YcGantt reopened() {
    const ScratchFolder folder;
    chart.Save(folder / "plan.csv");
    YcGantt fresh(chart.ConfigurationStorage());
    fresh.SetSize(1000, 240);
    fresh.Open(folder / "plan.csv");
    return fresh;
  }
};

TEST_P(Elements, AreAsBeforeAfterCancel) {
  const Snapshot before = snapshot();
  Script user(desktop);
  changeAll(user);
  user.click(u"Cancel");
  EXPECT_FALSE(open());
  EXPECT_TRUE(areSame(snapshot(), before));
}

TEST_P(Elements, AreShownAndStoredAfterOk) {
  const std::string before = chart.RenderPng();
  // Of the two elements that changeAll() makes only the copy is left, at the end of the list.
  Names expected = names();
  expected.push_back("Copied");
  Script user(desktop);
  changeAll(user);
  user.click(u"OK");
  EXPECT_TRUE(open());

  EXPECT_EQ(names(), expected);
  EXPECT_NE(configuration().find(kind.stored), std::string::npos) << kind.stored;
  const std::string picture = chart.RenderPng();
  // Checks both directions: a kind marked as not shown must leave the picture exactly as it was.
  EXPECT_EQ(picture != before, kind.isShown);
  EXPECT_TRUE(areSame(picture, reopened().RenderPng())) << "a new control shows something else";
}

// Whatever column the user was in before.
TEST_P(Elements, GetTheNameThatIsTypedAtOnce) {
  Script user(desktop);
  kind.change(user);
  // No cell is clicked between the button and the typing, so the text reaches the name only if
  // adding moves the user there.
  click(user, kAdd).type(u"Typed").key(Key::enter).click(u"OK");
  EXPECT_TRUE(open());
  EXPECT_EQ(names().back(), "Typed");
}

// What the last Apply has written is that of the same change with OK.
TEST_P(Elements, KeepOnlyWhatWasApplied) {
  const auto change = [&](YcGantt& any, bool isApplied) {
    Script user(desktopOf(any));
    kind.change(user);
    if (isApplied) {
      // Adds an element after Apply and then cancels. That element must be gone, while open()
      // still reports a change because of what was applied.
      click(user.click(u"Apply"), kAdd);
      user.click(u"Cancel");
    } else {
      user.click(u"OK");
    }
    EXPECT_TRUE(open(any));
    return std::pair(any.ConfigurationStorage(), any.RenderPng());
  };
  // Needs a chart of its own, built in the same way, since the first one already has the change.
  YcGantt twin = planWithAllElements(kind.extendedTables);
  EXPECT_TRUE(change(chart, true) == change(twin, false));
}

TEST_P(Elements, SayWhatHasBecomeOfThem) {
  const auto status = [&](int row) {
    controls::Control& grid = findGrid(desktop);
    // cellUnder() gives a function that finds the cell when called. Here it is called at once, as
    // status() itself runs only while the dialog is open.
    const controls::Point cell = cellUnder(desktop, u"Status", row)();
    const controls::Rect bounds = grid.boundsOnDesktop();
    // The tip is asked for in coordinates of the grid. A cell at (120, 80) in a grid that starts
    // at (100, 50) becomes (20, 30).
    return grid.toolTipAt({cell.x - bounds.x, cell.y - bounds.y}).text;
  };
  const int count = static_cast<int>(names().size());
  Script user(desktop);
  user.look([&] { EXPECT_EQ(status(0), u""); });
  click(user, kAdd).look([&] { EXPECT_EQ(status(count), u"added"); }).click(u"Apply");
  // Apply makes the new element part of the chart, so the next change counts as "modified" and no
  // longer as "added".
  rename(user, count, u"Renamed").look([&] { EXPECT_EQ(status(count), u"modified"); });
  user.click(u"Cancel");
  open();
}

// The program may add and change elements while the dialog is open.
TEST_P(Elements, KeepWhatTheProgramHasDoneMeanwhile) {
  Names expected = names();
  expected.push_back("Of the program");
  Script user(desktop);
  kind.change(user);
  // Runs when the user's change is made but not yet confirmed, so both the dialog and the program
  // have something new when OK comes.
  user.look([&] {
    app::RyHandler& list = *ui::handlerOf(control().chart(), kind.type);
    const auto& last =
        static_cast<app::RyAttribute&>(*list.getElementList().getObjectByIndex(list.size() - 1));
    std::unique_ptr<app::RyAttribute> copy = list.cloneElementNamed(last, u"Of the program");
    copy->setIDString({});
    // The list takes over the copy, and the pointer is empty afterwards.
    list.addElement(std::move(copy));
    list.noteChange();
    list.updateChart(control().chart());
  });
  user.click(u"OK");
  EXPECT_TRUE(open());

  EXPECT_EQ(names(), expected);
  EXPECT_NE(configuration().find(kind.stored), std::string::npos) << kind.stored;
  EXPECT_TRUE(areSame(chart.RenderPng(), reopened().RenderPng()))
      << "a new control shows something else";
}

// All cells of that row, in the lists of the topmost dialog from the last to the first.
std::vector<std::pair<ui::RyAssignmentDialogGridCtrl*, int>> rowsIn(controls::Desktop& desktop) {
  std::vector<std::pair<ui::RyAssignmentDialogGridCtrl*, int>> all;
  for (controls::Control* const one : desktop.windows().back()->descendants()) {
    if (auto* const grid = dynamic_cast<ui::RyAssignmentDialogGridCtrl*>(one)) {
      // The first grid found gives its last row, where a new copy stands, and the others their
      // first row. If that first grid is empty the row is -1, which the callers pass over.
      all.emplace_back(grid, all.empty() ? grid->getNoOfRows() - 1 : 0);
    }
  }
  return all;
}

// By the headings of their columns.
std::vector<std::pair<std::string, ui::CellContent>> contentsIn(controls::Desktop& desktop) {
  std::vector<std::pair<std::string, ui::CellContent>> all;
  for (const auto& [grid, row] : rowsIn(desktop)) {
    for (int column = 0; row >= 0 && column < grid->getNoOfColumns(); ++column) {
      const ui::ColumnCell cell = grid->cellAt({column, row});
      // A cell without a getter still adds an empty content, so that two results can be compared
      // position by position.
      all.emplace_back(platform::toUtf8(grid->getColumnDescription(column).heading),
                       cell.get ? cell.get() : ui::CellContent());
    }
  }
  return all;
}

// Those of a copy, which the chart need not use.
TEST_P(Elements, KeepWhatTheirCellsAreGiven) {
  std::vector<std::pair<std::string, ui::CellContent>> given, loaded;
  const int count = static_cast<int>(names().size());
  Script user(desktop);
  click(user.cell(kind.nameColumn, 0), kCopy);
  user.look([&] {
    for (const auto& [grid, row] : rowsIn(desktop)) {
      for (int column = 0; row >= 0 && column < grid->getNoOfColumns(); ++column) {
        SCOPED_TRACE(platform::toUtf8(grid->getColumnDescription(column).heading));
        EXPECT_NE(grid->getColumnDescription(column).heading, u"");
        const ui::ColumnCell cell = grid->cellAt({column, row});
        const std::vector<ui::CellContent> others = otherContents(cell);
        // No other content means that there is nothing to change in this cell.
        if (others.empty()) continue;
        EXPECT_EQ(grid->take({column, row}, others.back()), ui::Answer::accept);
        // Fetches the cell again, so that what the grid now holds is compared and not what was
        // read before the change.
        EXPECT_TRUE(areEqual(grid->cellAt({column, row}).get(), others.back()));
      }
    }
    // Read after all cells have been changed, as a later one may have an effect on an earlier one.
    given = contentsIn(desktop);
  });
  kind.answer(user);
  user.click(u"OK");
  EXPECT_TRUE(open());

  const YcGantt fresh = reopened();
  Script reader(desktopOf(fresh));
  // Choosing the row of the copy makes the other lists show what belongs to it, as they did when
  // the values were given.
  reader.cell(kind.nameColumn, count).look([&] { loaded = contentsIn(desktopOf(fresh)); });
  reader.click(u"Cancel");
  open(fresh);
  // Stops here if the sizes differ, because the loop uses one index for both.
  ASSERT_EQ(given.size(), loaded.size());
  for (std::size_t cell = 0; cell < given.size(); ++cell) {
    EXPECT_TRUE(areEqual(given[cell].second, loaded[cell].second)) << given[cell].first;
  }
}

// The empty prefix keeps the names short, for example Elements.KeepOnlyWhatWasApplied/Layers.
INSTANTIATE_TEST_SUITE_P(, Elements, testing::ValuesIn(elementsRows()),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace support
