/*
 * Drives the dialogs for layers, filters and maps with scripted input and checks what they leave
 * behind. A test queues clicks and keys on the script first and then opens a dialog, which plays
 * them; the checks inside a look() run at their place in that queue, while the dialog is still
 * open. Some edits show in a layer at once, others arrive with OK or commit(), so there are checks
 * on both sides of that moment. The last test walks through the nodes of the chart without any
 * dialog.
 */
#include "ui/elements/layers/layers.h"

#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/maps/map_handler.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/settings/parameters.h"
#include "support/app/chart_fixture.h"
#include "support/controls/script.h"
#include "support/ui/grids.h"
#include "ui/elements/base/assignment_dialog.h"
#include "ui/elements/filters/filters.h"
#include "ui/elements/layers/layer_dialog.h"
#include "ui/elements/layers/shown_node.h"
#include "ui/elements/maps/map_dialog.h"

namespace ui {
namespace {

using app::RyFormat;
using app::RyHotRegionType;
using app::RyLayerBase;

// Members are built in the order written, and later ones take references to earlier ones: the
// dialog context needs the desktop and the plan, the edit context needs the dialog context. Keep
// that order. The handler is the chart's own, so it shows the result of a dialog without being
// fetched again.
struct Layers : testing::Test {
  support::ChartFixture plan;
  Desktop desktop;
  DialogContext dialog{desktop, plan.holder};
  EditContext context{dialog, plan.chart()};
  support::Script user{desktop};
  app::RyLayerHandler& layers = plan.chart().getLayerHandler();

  Layers() { plan.load({{u"A", 1, 4}, {u"M", 4, 4}, {u"B", 4, 6}}); }

  bool edit(RyLayerBase& layer, bool isOverlapLayer = false) {
    return RyLayerModify(context, layer, isOverlapLayer).edit();
  }
  // Among the entries of a combo box.
  void choose(TextView combo, int index) {
    // Home makes the count start at the first entry, whatever was chosen before. Index 3 is Home,
    // three times Down and Enter; index 0 is Home and Enter alone.
    user.click(combo).key(Key::home);
    for (int step = 0; step < index; ++step) user.key(Key::down);
    user.key(Key::enter);
  }
};

TEST_F(Layers, AreEditedInTheirList) {
  // Column numbers of the grid. cell() takes the column first and the row second.
  enum { kName = 0, kOverlap = 3, kOffset = 5, kVisible = 7 };
  user.click(u"Add layer").click(u"Add layer");
  // Ctrl+A selects the old value, so that the typed one replaces it. The stored offset has the
  // opposite sign and a hundred times the size: 1.5 becomes -150.
  user.cell(kOffset, 0).key(Key::f2).key(keyOf('A'), {.control = true}).type(u"1.5");
  // Overlap is clicked in row 0 and then in row 1. The chart keeps a single overlap layer by name,
  // so the later click wins, and the 7 typed into that row's offset below must have no effect.
  user.key(Key::enter).cell(kVisible, 1).cell(kOverlap, 0).cell(kOverlap, 1);
  user.cell(kOffset, 1).key(Key::f2).type(u"7").click(u"OK");
  const DialogOutcome outcome = RyAssignmentDialog(context, ui::layers()).administer();
  EXPECT_TRUE(outcome.changed);
  EXPECT_EQ(layers.at(0)->getVerOffset(), -150);
  EXPECT_FALSE(layers.at(1)->isVisible());
  EXPECT_EQ(layers.at(1)->getVerOffset(), 0) << "the overlap layer can't be edited";
  EXPECT_EQ(plan.chart().getParameterData().getOverlapLayerName(), layers.at(1)->getName());
  // The plan starts with three layers, so the two added ones are at 3 and 4, the second with a
  // number to keep the names distinct.
  EXPECT_EQ(layers.at(3)->getName(), u"NewLayer");
  EXPECT_EQ(layers.at(4)->getName(), u"NewLayer1");
}

TEST_F(Layers, LetOtherBarsSnapWhereTheDialogSaysSo) {
  user.cell(0, 0).click(u"Edit layer").click(u"Other bars snap to the start");
  // The first OK closes the dialog of the one layer, the second one the list.
  user.click(u"OK").click(u"OK");
  EXPECT_TRUE(RyAssignmentDialog(context, ui::layers()).administer().changed);
  EXPECT_TRUE(layers.at(0)->getGfObject()->get(app::LayerAttr::leftNotched));
  EXPECT_FALSE(layers.at(0)->getGfObject()->get(app::LayerAttr::rightNotched));
}

TEST_F(Layers, KeepTheFiltersThatAreRenamedMeanwhile) {
  app::RyFilterHandler& filters = plan.project().getFilterHandler();
  filters.addWithDefaults(u"Spare");
  enum { kName = 0, kFilter = 4 };
  // Searches the topmost window when it is called, because the list of filters lies above the list
  // of layers and has a grid of its own.
  const auto currentGrid = [this]() -> KlBAGridCtrl& {
    for (Control* const control : desktop.windows().back()->descendants()) {
      if (auto* const grid = dynamic_cast<KlBAGridCtrl*>(control)) return *grid;
    }
    throw std::runtime_error("no grid");
  };
  const auto openFilters = [&] {
    // The position is worked out when the click is played. While the script is being written, no
    // window is open and there is no grid to ask.
    user.clickAt([=] { return support::pointOf(currentGrid(), CellButton::ellipsis)(); });
  };
  const auto renameTo = [&](TextView name) {
    user.key(Key::f2).key(keyOf('A'), {.control = true}).type(name).key(Key::enter);
  };
  // F4 and the letter S choose Spare for the first layer, which is not yet confirmed when the list
  // of filters opens on top of it.
  user.cell(kFilter, 0).key(Key::f4).type(u"S").key(Key::enter), openFilters();
  // Spare is in row 2. Removing it must be refused although just the unconfirmed edit uses it.
  user.cell(kName, 2).click(u"Remove filter").expectMessage(u"used");
  user.cell(kName, 2), renameTo(u"Chosen"), user.click(u"OK").click(u"OK");
  RyAssignmentDialog(context, ui::layers()).administer();
  EXPECT_EQ(layers.at(0)->getFilterName(), u"Chosen");

  // Two filters exchange their names.
  user.cell(kFilter, 0), openFilters();
  // X is a stopgap that keeps the two names from being equal halfway. Row 0 goes from Milestones
  // over X to Tasks, row 1 from Tasks to Milestones.
  user.cell(kName, 0), renameTo(u"X"), user.cell(kName, 1), renameTo(u"Milestones");
  // The filters are confirmed but the list of layers is cancelled. The layers must follow the new
  // names all the same, or they would now point at each other's filter.
  user.cell(kName, 0), renameTo(u"Tasks"), user.click(u"OK").click(u"Cancel");
  EditContext again(dialog, plan.chart());
  RyAssignmentDialog(again, ui::layers()).administer();
  EXPECT_EQ(layers.at(1)->getFilterName(), u"Milestones");
  EXPECT_EQ(layers.at(2)->getFilterName(), u"Tasks");
}

TEST_F(Layers, KeepTheirFilterWhenOnlyTheListOfFiltersIsEdited) {
  layers.at(0)->setString(RyLayerBase::kFilterName, app::kAlways);
  enum { kName = 0, kFilter = 4 };
  user.cell(kFilter, 0).clickAt([this] {
    return support::pointOf(support::findGrid(desktop), CellButton::ellipsis)();
  });
  // Changes a condition inside a filter, without choosing that filter for the layer. The two OKs
  // close the filter and the list of filters, Cancel closes the list of layers.
  user.cell(kName, 0).click(u"Edit filter").cell(1, 0).key(Key::f4).key(Key::end);
  user.key(Key::enter).click(u"OK").click(u"OK").click(u"Cancel");
  RyAssignmentDialog(context, ui::layers()).administer();
  EXPECT_EQ(layers.at(0)->getFilterName(), app::kAlways);
}

// An edit dialog stays open meanwhile. Whether it is cancelled or not, no name is left behind.
TEST_F(Layers, AreRenamedToInElementsAndInTheirEditedCopies) {
  plan.project().getFilterHandler().addWithDefaults(u"Spare");
  app::RyMapStringToString& map = plan.project().getMapHandler().addWithDefaults(u"Colors");
  // A map entry can name a filter too, behind the prefix <FILTER>, so a rename has to reach this
  // key as well.
  map.setMapEntry(0, {u"<FILTER>Spare", u"RGB(1,2,3)"});

  RyEditorHelper list(context, ui::layers());
  auto& layer = static_cast<RyLayerBase&>(*list.getElement(0));
  layer.setString(RyLayerBase::kFilterName, u"Spare");
  RyLayerBase copy(layer);
  // Makes the pair of layer and copy known to the context for as long as this object lives, as an
  // open edit dialog would.
  const EditContext::EditedCopy editing(context, layer, copy);

  // The inner context has the outer one as its parent. That is the way by which a commit of the
  // filters reaches the layers being edited there.
  EditContext inner(dialog, plan.chart(), &context);
  RyEditorHelper filters(inner, ui::filters());
  EXPECT_TRUE(filters.renameElement(*filters.getElement(2), u"Chosen"));
  // Until the commit the new name stays within the inner list.
  EXPECT_EQ(layer.getFilterName(), u"Spare");
  EXPECT_TRUE(filters.commit());
  EXPECT_EQ(layer.getFilterName(), u"Chosen");
  EXPECT_EQ(copy.getFilterName(), u"Chosen");
  EXPECT_EQ(plan.project().getMapHandler().find(u"Colors")->getMapEntry(0)->key, u"<FILTER>Chosen");
}

TEST_F(Layers, AMapThatIsChosenMayBeRenamedOrRemovedBeforeOk) {
  const MapValue present{1, u"Teams", int(app::MapKind::color)};
  app::RyMapHandler& maps = plan.project().getMapHandler();
  // Taken before the maps are added, so it is the row of Teams; Widths follows at row + 1.
  const int row = maps.size();
  maps.addWithDefaults(u"Teams");
  maps.addWithDefaults(u"Widths", int(app::MapKind::millimeter));

  user.click(u"Maps...").cell(0, row).key(Key::f2).key(keyOf('A'), {.control = true});
  // The row of Widths is current when OK is pressed, but it holds lengths and a colour map is
  // wanted, so the choice stays with the renamed map.
  user.type(u"Halls").key(Key::enter).cell(0, row + 1).click(u"OK").click(u"OK");
  const std::optional<MapValue> renamed = editMapReference(context, present);
  ASSERT_TRUE(renamed);
  EXPECT_EQ(renamed->name, u"Halls") << "one for lengths can't be chosen";

  user.click(u"Maps...").cell(0, row).click(u"Remove map").click(u"OK").click(u"OK");
  const std::optional<MapValue> removed = editMapReference(context, *renamed);
  ASSERT_TRUE(removed);
  // A result with an empty name says that no map is chosen any more. It differs from an empty
  // optional, which the line before rules out.
  EXPECT_EQ(removed->name, u"");
}

TEST_F(Layers, ASymbolHasNoEndsAndABarGetsThemBack) {
  RyLayerBase layer(*layers.at(0));
  layer.setSizingHotRegion(RyHotRegionType::leftRight);
  layer.getRyFormat().setString(RyFormat::kTextLength, u"YC_FIXED_TO_BAR");
  const RyLayerBase before(layer);
  constexpr int kLine = 22;
  // Three entries after the line comes a symbol. The dialog writes into the layer at once, which
  // is why the look() below can check it before OK.
  choose(u"Shape:", kLine + 3);
  user.look([&] {
    EXPECT_EQ(layer.getLayerType(), app::LayerKind::symbol);
    EXPECT_EQ(layer.getSizingHotRegion(), RyHotRegionType::none);
    EXPECT_EQ(layer.getRyFormat().getString(RyFormat::kTextLength), u"YC_INDEPENDENT");
    EXPECT_FALSE(user.find(u"End:").isEnabled());
  });
  choose(u"Shape:", kLine);
  user.click(u"OK");
  EXPECT_TRUE(edit(layer));
  EXPECT_EQ(layer.getLayerType(), app::LayerKind::line);
  // The values set at the start are back, although the layer itself held none and YC_INDEPENDENT
  // in between.
  EXPECT_EQ(layer.getSizingHotRegion(), RyHotRegionType::leftRight);
  EXPECT_EQ(layer.getRyFormat().getString(RyFormat::kTextLength), u"YC_FIXED_TO_BAR");
}

TEST_F(Layers, ABarAlwaysHasAnEnd) {
  RyLayerBase layer(*layers.at(0));
  choose(u"End:", 0);
  user.look([&] {
    // A bar ends either at a second date or after a duration, and -1 stands for no entry. Clearing
    // one makes the dialog fill in the other, here and in the next look().
    EXPECT_EQ(layer.getSecondDateDCEntry(), -1);
    EXPECT_GE(layer.getDurationDCEntry(), 0);
  });
  choose(u"Duration:", 0);
  choose(u"Percent complete:", 1);
  user.look([&] {
    EXPECT_GE(layer.getSecondDateDCEntry(), 0);
    EXPECT_EQ(layer.getSizingHotRegion(), RyHotRegionType::left);
    EXPECT_FALSE(user.find(u"End date").isEnabled());
  });
  choose(u"Percent complete:", 0);
  user.click(u"OK");
  // Set after the script was written but before edit() plays it, so the dialog starts with both
  // ends movable and must return to that once percent complete is cleared.
  layer.setSizingHotRegion(RyHotRegionType::leftRight);
  EXPECT_TRUE(edit(layer));
  EXPECT_EQ(layer.getSizingHotRegion(), RyHotRegionType::leftRight);
}

TEST_F(Layers, NodesAreShownOneByOne) {
  ShownNode node(plan.chart());
  using enum ShownNode::Step;
  std::string way = app::toUtf8(node.name());
  // Starts at A and adds a letter after each step: on gives M and B, the third on is not possible
  // and repeats B, toFirst gives A, back repeats A, toLast gives B and back gives M.
  for (const auto step : {on, on, on, toFirst, back, toLast, back}) {
    if (node.canMake(step)) node.make(step);
    way += app::toUtf8(node.name());
  }
  EXPECT_EQ(way, "AMBBAABM");
  const auto isB = [](const app::RyLogicNode& one) {
    return one.getRecord()->getIDString() == u"B";
  };
  node.makeFit(isB);
  EXPECT_EQ(node.name(), u"B");
  node.makeFit([](const app::RyLogicNode&) { return false; });
  EXPECT_EQ(node.name(), u"B") << "there is none";
  node.make(toFirst);
  node.make(on);
  // M is the node being shown. Once it is deleted, the object must give null instead of a stale
  // pointer and allow no further step.
  plan.deleteNode(u"M");
  EXPECT_EQ(node.get(), nullptr);
  EXPECT_FALSE(node.canMake(on));

  plan.deleteNode(u"A");
  plan.deleteNode(u"B");
  EXPECT_EQ(ShownNode(plan.chart()).get(), nullptr);
}

}  // namespace
}  // namespace ui
