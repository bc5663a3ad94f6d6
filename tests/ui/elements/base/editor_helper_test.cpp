/*
 * Checks how a list that a user edits is joined with changes the program makes to the same chart
 * meanwhile. RyEditorHelper is built while the handler holds its starting elements; then the
 * user's changes go to the helper and the program's to the handler, and commit() brings both
 * together in the handler. The helper has to be created before either change, as it can tell them
 * apart only by what it saw at the start.
 */
#include "ui/elements/base/editor_helper.h"

#include <gtest/gtest.h>

#include "app/appearance/maps/map_handler.h"
#include "support/app/chart_fixture.h"
#include "ui/elements/maps/maps.h"

namespace ui {
namespace {

using app::RyMapHandler;
using app::RyMapStringToString;

struct EditedList : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  DialogContext dialog{desktop, plan.holder};
  EditContext context{dialog, plan.chart()};
  RyMapHandler& maps = plan.project().getMapHandler();

  void startWithThree() {
    // Removes what the fixture brings along, so that rows and names are known.
    maps.deleteAllElements();
    for (const TextView name : {u"A", u"B", u"C"}) maps.addWithDefaults(name);
  }
  Text names() const {
    Text all;
    for (const RyMapStringToString& map : maps) all += (all.empty() ? u"" : u" ") + map.getName();
    return all;
  }
};

void rename(RyEditorHelper& list, int row, TextView name) {
  EXPECT_TRUE(list.renameElement(*list.getElement(row), name));
}
void remove(RyMapHandler& maps, TextView name) { maps.deleteElement(*maps.find(name)); }

TEST_F(EditedList, JoinsTheChangesOfItsUserAndOfTheProgram) {
  const struct {
    const char* what;
    std::function<void(RyEditorHelper&)> user;
    std::function<void(RyMapHandler&)> program;
    TextView names;
  } cases[] = {
      {"one that the program adds stands behind the same one as in the chart",
       [](auto& list) { list.moveElement(0, 1); },
       [](auto& maps) {
         maps.addWithDefaults(u"D");
         // D goes from the end to the second place: A B C D, A B D C, A D B C. The user has made B
         // A C of the same list, so D lands behind A, giving B A D C.
         maps.getElementList().swapObjects(3, 2), maps.getElementList().swapObjects(2, 1);
       },
       u"B A D C"},
      {"the order of the program counts until the user has one",
       [](auto& list) { list.addElement(u"D"); },
       [](auto& maps) { maps.getElementList().swapObjects(0, 2); }, u"C B A D"},
      {"one that the program removes goes unless the user has changed it",
       [](auto& list) { rename(list, 0, u"Mine"); },
       [](auto& maps) { remove(maps, u"A"), remove(maps, u"B"); }, u"C Mine"},
      {"one that the user removes goes", [](auto& list) { list.deleteElement(1); },
       [](auto& maps) { maps.find(u"B")->setConsiderFilterEntries(true); }, u"A C"},
      {"a name that the program has given stays free for it",
       [](auto& list) { rename(list, 0, u"New"), list.addElement(u"New1"); },
       [](auto& maps) { maps.addWithDefaults(u"New"), maps.find(u"B")->setName(u"New1"); },
       u"New3 New1 C New New2"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    startWithThree();
    // The namespace is needed because the member maps hides the function of that name.
    RyEditorHelper list(context, ui::maps());
    c.user(list);
    c.program(maps);
    EXPECT_TRUE(list.commit());
    EXPECT_EQ(names(), c.names);
    EXPECT_FALSE(list.isModified());
  }
}

TEST_F(EditedList, JoinsTheEntriesOfAMap) {
  startWithThree();
  maps.at(0)->addEntry(u"one", u"1");
  maps.at(0)->addEntry(u"two", u"2");
  RyEditorHelper list(context, ui::maps());
  auto& copy = static_cast<RyMapStringToString&>(*list.getElement(0));
  copy.update(u"one", u"", u"first");
  // The copy was changed directly, so the helper has to be told, or commit() would not know of it.
  list.noteChange(copy);
  maps.at(0)->update(u"two", u"", u"second");
  maps.at(0)->addEntry(u"three", u"3");
  EXPECT_TRUE(list.commit());
  using Entry = RyMapStringToString::Entry;
  // Entries are joined one by one: the user's "first", the program's "second" and its new third
  // entry all remain.
  EXPECT_EQ(maps.at(0)->entries(),
            (std::vector<Entry>{{u"one", u"first"}, {u"two", u"second"}, {u"three", u"3"}}));
}

}  // namespace
}  // namespace ui
