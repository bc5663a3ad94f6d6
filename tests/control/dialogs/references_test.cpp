// Elements that are renamed or deleted in a dialog while others name them.

#include <gtest/gtest.h>

#include "control/dialogs/dialog_host.h"
#include "support/interaction/user.h"
#include "support/ui/grids.h"

namespace gantt {
namespace {

using namespace support;
using controls::Key;
using controls::TextView;

// Steps are only recorded when a test writes them. AdminElements() opens the dialog, plays them
// and returns once it has closed, so a test writes its script first, opens the dialog next and
// checks the chart last.
class References : public InteractionTest {
 protected:
  // Ctrl+A selects the old name, so that typing replaces it. Enter ends the edit of the cell, not
  // the dialog, and further steps can follow.
  Script& rename(int row, TextView name) {
    script.cell(0, row).key(Key::f2).key(controls::keyOf('A'), {.control = true});
    return script.type(name).key(Key::enter);
  }
  std::string filterOf(const char* layer) {
    return chart.LayerCollection().LayerByName(layer).FilterName();
  }

  YcFilterCollection filters = chart.FilterCollection();
  controls::Desktop& desktop = detail::DnSessionContent::of(chart)->dialogHost().desktop;
  Script script{desktop};
};

TEST_F(References, FollowAnExchangeOfNamesAtTheEnd) {
  const Snapshot before = snapshot();
  // The passing name T keeps the two names distinct at each step: Tasks and Milestones become T
  // and Milestones, then T and Tasks, then Milestones and Tasks.
  const auto exchange = [this] {
    rename(0, u"T");
    rename(1, u"Tasks");
    rename(0, u"Milestones");
  };
  exchange();
  for (const int row : {0, 1}) {
    script.cell(0, row).click(u"Remove filter").expectMessage(u"neither be deleted nor renamed");
  }
  script.click(u"Cancel");
  EXPECT_FALSE(filters.AdminElements());
  EXPECT_TRUE(areSame(snapshot(), before));

  exchange();
  script.click(u"OK");
  EXPECT_TRUE(filters.AdminElements());
  EXPECT_EQ(filterOf("Task"), "Milestones");
  EXPECT_EQ(filterOf("Milestone"), "Tasks");
  EXPECT_EQ(snapshot().picture, before.picture);
}

// The program begins to use what the user has just renamed and removed.
TEST_F(References, KeepWhatTheProgramUsesMeanwhile) {
  filters.Add("Late");
  filters.Add("Spare");
  rename(filters.Count() - 2, u"Mine");
  // The second click removes the row that is current once Spare has gone, which is Mine, the
  // former Late.
  script.cell(0, filters.Count() - 1).click(u"Remove filter").click(u"Remove filter");
  // look() runs its function at this point of the script, with the dialog still open. The layer
  // takes Late here, so OK keeps that filter under its old name, while Spare, which nobody uses,
  // goes.
  script.look([this] { chart.LayerCollection().LayerByName("Task").SetFilterName("Late"); });
  script.click(u"OK");
  EXPECT_TRUE(filters.AdminElements());
  EXPECT_TRUE(filters.FilterByName("Late"));
  EXPECT_FALSE(filters.FilterByName("Spare"));
  EXPECT_EQ(filterOf("Task"), "Late");
}

// The program has renamed the element too, and uses it by the name that it gave.
TEST_F(References, FollowTheUserWhenTheProgramHasRenamedTheSame) {
  filters.Add("Late");
  rename(filters.Count() - 1, u"Mine");
  script.look([this] {
    filters.FilterByName("Late").SetName("Overdue");
    chart.LayerCollection().LayerByName("Task").SetFilterName("Overdue");
  });
  // The user's name wins: the filter is Overdue for the program and Mine in the dialog, and after
  // OK the filter and the layer's reference both read Mine.
  script.click(u"OK");
  EXPECT_TRUE(filters.AdminElements());
  EXPECT_TRUE(filters.FilterByName("Mine"));
  EXPECT_EQ(filterOf("Task"), "Mine");
}

// A dialog further out has chosen a filter that nobody else uses.
TEST_F(References, OfOpenDialogsCountAndFollow) {
  filters.Add("Late").SetDataDefinitionTable(YcDataTableType::ycRelations);
  constexpr int kFilterColumn = 3;
  script.cell(kFilterColumn, 0).key(Key::f4).key(Key::home).key(Key::enter);
  script.key(Key::space);  // opens the filters
  script.click(u"Remove filter").expectMessage(u"Link appearance");
  // Late stands in row 3, after the filters that the chart already had. The first OK closes the
  // filters and the second the link appearances.
  rename(3, u"Later").click(u"OK").click(u"OK");
  const YcLinkAppearanceCollection links = chart.LinkAppearanceCollection();
  EXPECT_TRUE(links.AdminElements());
  EXPECT_EQ(links.LinkAppearanceByIndex(0).FilterName(), "Later");
}

// The user has just chosen one that nobody else uses.
TEST_F(References, FollowWhatTheProgramDoesWithAChosenElement) {
  const YcLinkAppearanceCollection links = chart.LinkAppearanceCollection();
  const auto chosenWhile = [&](void (*change)(const YcFilterCollection& filters)) -> Script& {
    for (const char* const name : {"Late", "Spare"}) {
      if (!filters.FilterByName(name))
        filters.Add(name).SetDataDefinitionTable(YcDataTableType::ycRelations);
    }
    constexpr int kFilterColumn = 3;
    script.cell(kFilterColumn, 0).key(Key::f4).key(Key::home).key(Key::enter);
    // The step holds a copy of change, because it runs only after chosenWhile has returned.
    return script.look([=, this] { change(filters); }).click(u"OK");
  };
  const auto filterOfLinks = [&] { return links.LinkAppearanceByIndex(0).FilterName(); };

  chosenWhile([](auto& all) { all.FilterByName("Late").SetName("Overdue"); });
  EXPECT_TRUE(links.AdminElements());
  EXPECT_EQ(filterOfLinks(), "Overdue");

  links.LinkAppearanceByIndex(0).SetFilterName("");
  filters.Remove("Overdue");
  filters.Remove("Spare");
  // Late and Spare trade names by way of Other. The chosen filter is called Spare afterwards, so
  // looking it up by the name Late would find the wrong one.
  chosenWhile([](auto& all) {
    all.FilterByName("Late").SetName("Other");
    all.FilterByName("Spare").SetName("Late");
    all.FilterByName("Other").SetName("Spare");
  });
  EXPECT_TRUE(links.AdminElements());
  EXPECT_EQ(filterOfLinks(), "Spare");

  links.LinkAppearanceByIndex(0).SetFilterName("");
  filters.Remove("Spare");
  filters.Remove("Late");
  // The first OK meets the message and leaves the dialog open; the second closes it, and the link
  // is left without a filter.
  chosenWhile([](auto& all) { all.Remove("Late"); })
      .expectMessage(u"A filter of the name \"Late\" does not exist.")
      .click(u"OK");
  links.AdminElements();
  EXPECT_EQ(filterOfLinks(), "");
}

// Both are in the list that is edited, and follow the program only at its commit.
TEST_F(References, BetweenCurvesFollowTheProgramToo) {
  const YcHistogramCollection histograms = chart.HistogramCollection();
  const auto curves = [&] { return histograms.HistogramByIndex(0).CurveCollection(); };
  curves().Add("Crew");
  script.cell(0, 0).click(u"Edit histogram");
  script.clickAt(cellUnder(desktop, u"Stack Reference")).key(Key::f4).key(Key::home);
  // Each rename falls into another dialog: Crew becomes People while the curves are open, and
  // People becomes Staff when only the histograms are. The first curve's reference has to follow
  // both.
  script.key(Key::enter).look([&] { curves().CurveByName("Crew").SetName("People"); });
  script.click(u"OK");
  rename(0, u"Work").look([&] { curves().CurveByName("People").SetName("Staff"); }).click(u"OK");
  EXPECT_TRUE(histograms.AdminElements());
  EXPECT_EQ(histograms.HistogramByIndex(0).Name(), "Work");
  EXPECT_EQ(curves().CurveByIndex(0).StackReferenceName(), "Staff");
}

// Only by a click, when the cell names none of them, and only one for the right records.
TEST_F(References, AreChosenInTheirDialog) {
  const YcLayerCollection layers = chart.LayerCollection();
  layers.LayerByIndex(0).SetFilterName("");
  constexpr int kFilterOfLink = 3;
  const auto filterOfLayer = cellUnder(desktop, u"Filter");
  // Both dialogs end with OK, yet no filter was clicked, so nothing has changed and the call
  // returns false.
  script.clickAt(filterOfLayer).key(Key::space).click(u"OK").click(u"OK");
  EXPECT_FALSE(layers.AdminElements());
  script.clickAt(filterOfLayer).key(Key::space).cell(0, 0).click(u"OK").click(u"OK");
  EXPECT_TRUE(layers.AdminElements());
  EXPECT_EQ(layers.LayerByIndex(0).FilterName(), filters.FilterByIndex(0).Name());

  const YcLinkAppearanceCollection links = chart.LinkAppearanceCollection();
  // The layer could take filter 0, but it does not suit links, so even a click on it chooses
  // nothing.
  script.cell(kFilterOfLink, 0).key(Key::space).cell(0, 0).click(u"OK").click(u"OK");
  EXPECT_FALSE(links.AdminElements());
  script.cell(kFilterOfLink, 0).key(Key::space).click(u"Add filter").click(u"OK").click(u"OK");
  EXPECT_TRUE(links.AdminElements());
  EXPECT_EQ(links.LinkAppearanceByIndex(0).FilterName(), "NewFilter");
}

}  // namespace
}  // namespace gantt
