/*
 * Checks how one layer definition appears differently from bar to bar when maps turn a field of
 * the record into a color, size, font, symbol or picture. Bars whose mapped values differ from the
 * definition show copies of its engine object, the others the object itself. The tests change a
 * definition or a map, pass the change on with modifyGfObject, applyToChart or updateChart, and
 * then look at the engine objects, the number of copies and the pixels drawn. TeamPlan supplies
 * the bars and the way from a record to its layer object.
 */
#include <gtest/gtest.h>

#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/maps/map_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/settings/client.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

// The first layer, "Task", takes its colour from the field "Team".
constexpr TextView kColoredByTeam =
    uR"([Map_1]
Name=Colors
1=A,RGB(255,0,0),Late
2=B,RGB(255,0,0),Other
3=C,RGB(0,0,255)
[Layer_Highlight_1]
PatternBackgroundField=7
PatternBackgroundFieldMap=Colors
)";

// Five bars; each but the last has its ID as its team.
struct TeamPlan : support::ChartFixture {
  // The settings go to the fixture first and the tasks are loaded afterwards. Z has a team that
  // the color map lacks and "Empty" has no team at all, so both ways of having no mapped value are
  // covered.
  explicit TeamPlan(TextView changes) : ChartFixture(changes) {
    std::vector<support::Task> tasks;
    for (const Text id : {u"A", u"B", u"C", u"Z"}) {
      tasks.push_back({.id = id, .start = 1, .end = 9, .team = id});
    }
    tasks.push_back({.id = u"Empty", .start = 1, .end = 9, .done = 50});
    load(tasks);
  }

  RyLayerHandler& layers() const { return chart().getLayerHandler(); }
  RyLayerBase& definition() const { return *layers().at(0); }
  // A node has several layers. The one wanted may be the definition's own engine object or a copy
  // of it, so isShownBy decides rather than a comparison of pointers.
  RyLayer& layerOf(TextView id) const {
    for (GfLayer* layer : chart().layers().getLayersOf(node(id))) {
      if (definition().isShownBy(*layer)) return static_cast<RyLayer&>(*layer);
    }
    throw std::runtime_error("the node lacks the layer");
  }
  // Changing the definition alone does not alter the chart; this hands the change to the engine.
  // The slot narrows a changed highlight or format down to one of its values.
  void modify(int change, int slotOfPart = kAllSlots) const {
    layers().modifyGfObject(chart().context(), definition(), change, slotOfPart);
  }
};

void defineGreenPicture(TeamPlan& plan, TextView name) {
  platform::Bitmap green(8, 8);
  green.clear(0xFFFFFFFF);  // the colour of the first pixel is transparent
  green.fill({1, 1, 7, 7}, 0xFF00FF00);
  plan.holder.defineImageResource(name, &green);
}

// A and B have different entries but the same red, so they share a copy, and its legend name comes
// from the first entry, "Late". C's entry has no legend and its key serves instead. Red and blue
// make two copies.
TEST(MappedLayers, RecordsWithEqualValuesShareOneCopy) {
  const TeamPlan plan(kColoredByTeam);
  EXPECT_EQ(&plan.layerOf(u"A"), &plan.layerOf(u"B"));
  EXPECT_EQ(&plan.layerOf(u"Z"), plan.definition().getGfObject());
  EXPECT_EQ(&plan.layerOf(u"Empty"), plan.definition().getGfObject());
  EXPECT_EQ(plan.definition().engine().countCopies(), 2u);
  EXPECT_EQ(plan.layerOf(u"B").getLegendName(), u"Late");
  EXPECT_EQ(plan.layerOf(u"C").getLegendName(), u"C");
  EXPECT_EQ(plan.layerOf(u"Z").getLegendName(), u"Task");
  EXPECT_EQ(plan.layers().searchElement(plan.layerOf(u"C")), &plan.definition());

  const support::Picture picture = plan.picture();
  EXPECT_GT(picture.count(0x0000FF), 500);
  // A and B are red and C is blue, with bars of equal length, so red should cover about twice the
  // area.
  EXPECT_NEAR(picture.count(0xFF0000), 2 * picture.count(0x0000FF), 200);
}

// Green replaces the task color on Z and "Empty", which show the definition itself, and the mapped
// red keeps its pixel count.
TEST(MappedLayers, AChangedColorReachesOnlyTheBarsWithoutOneOfTheirOwn) {
  const TeamPlan plan(kColoredByTeam);
  const int red = plan.picture().count(0xFF0000);
  const RyLayer* copy = &plan.layerOf(u"A");

  RyHighlight& look = *plan.definition().getHighlight();
  look.setString(RyHighlight::kPatternBackground, u"RGB(0,255,0)");
  plan.modify(RyLayerBase::kHighlightChanged, RyHighlight::kPatternBackground);
  const support::Picture picture = plan.picture();
  EXPECT_EQ(picture.count(0xFF0000), red);
  EXPECT_GT(picture.count(0x00FF00), 500);
  EXPECT_EQ(picture.count(support::PlanColor::task), 0);

  // No map sets the line thickness, so a change of it must reach the copies as well. They are
  // changed in place: A still has the same object afterwards.
  look.setLineThickness(3);
  plan.modify(RyLayerBase::kHighlightChanged, RyHighlight::kLineThickness);
  EXPECT_EQ(&plan.layerOf(u"A"), copy);
  EXPECT_EQ(copy->get(LayerAttr::hilite)->get(HighlightAttr::lineThickness), 3);
}

// A's mapped 300 equals the first number of the fixed height. A comparison of values would take it
// for unmapped and raise it to 500 with B and Z; it must stay 300.
TEST(MappedLayers, AMappedSizeStaysEvenWhenItWasTheFixedOne) {
  const TeamPlan plan(
      u"[Map_1]\nName=Heights\nType=MillimeterMap\n1=A,300\n"
      u"[Map_2]\nName=Offsets\nType=MillimeterMap\n1=B,50\n"
      u"[Layer_1]\nHeight=300,400\nHeightField=7\nHeightFieldMap=Heights\n"
      u"Offset=50\nOffsetField=7\nOffsetFieldMap=Offsets\n");
  plan.definition().setHeight(500);
  plan.modify(RyLayerBase::kHeight);
  EXPECT_EQ(plan.layerOf(u"A").get(LayerAttr::height), 300);
  EXPECT_EQ(plan.layerOf(u"B").get(LayerAttr::height), 500);
  EXPECT_EQ(plan.layerOf(u"Z").get(LayerAttr::height), 500);
  EXPECT_EQ(plan.layerOf(u"A").get(LayerAttr::verticalOffset), 50);
  // B's offset comes from the map, and the mapped 50 arrives as -50, whereas the fixed 50 keeps
  // its sign for A.
  EXPECT_EQ(plan.layerOf(u"B").get(LayerAttr::verticalOffset), -50);
}

// The key comes first, so A stays "Late". Z has no key in the map, fails the milestone filter and
// takes the entry for tasks. "Empty" is a task too, but without a text in its field even the
// filter entries are not used.
TEST(MappedLayers, AFilterEntryServesWhereTheTextHasNone) {
  const TeamPlan plan(Text(kColoredByTeam) +
                      u"[Map_1]\nConsiderFilterEntries=YES\n4=<FILTER>Milestones,RGB(1,1,1),Never\n"
                      u"5=<FILTER>Tasks,RGB(0,255,0),Any task\n");
  EXPECT_EQ(plan.layerOf(u"Z").getLegendName(), u"Any task");
  EXPECT_EQ(plan.layerOf(u"A").getLegendName(), u"Late");
  EXPECT_EQ(&plan.layerOf(u"Empty"), plan.definition().getGfObject());
}

// The lists are read by position, one place for each label field. Only the second field has a font
// field, and only the first a color field, so A changes the font of "01" and C the color of "00".
// B is in neither map and needs no copy.
TEST(MappedLayers, LabelsTakeFontsAndColorsFieldByField) {
  const TeamPlan plan(
      u"[Map_1]\nName=Colors\n1=C,RGB(0,0,255),Blue\n"
      u"[Map_2]\nName=Fonts\nType=FontMap\n1=A,\"Courier New,14,YC_BOLD\"\n"
      u"[Layer_Format_1]\nLayoutString=[[$00/$01]]\nFields=0,1\nFieldFontsSizes=8,8\n"
      u"FieldFontFields=,7\nFieldFontFieldMaps=,Fonts\n"
      u"ForegroundColorFields=7,-1\nForegroundColorFieldMaps=Colors,Colors\n");
  const auto field = [&plan](TextView id, TextView name) {
    return plan.layerOf(id).get(LayerAttr::labelFormat)->field(name);
  };
  const auto expectMappedValues = [&] {
    const int blue = plan.chart().getClient().getColorIndex(0xFF0000FF);
    EXPECT_EQ(field(u"A", u"00").get(FieldAttr::fontSize), 8);
    EXPECT_EQ(field(u"A", u"01").get(FieldAttr::fontSize), 14);
    EXPECT_EQ(field(u"A", u"01").get(FieldAttr::fontName), u"Courier New");
    EXPECT_EQ(field(u"C", u"00").get(FieldAttr::fontColor), blue);
    EXPECT_NE(field(u"C", u"01").get(FieldAttr::fontColor), blue);
  };
  expectMappedValues();
  EXPECT_EQ(plan.layerOf(u"C").getLegendName(), u"Blue");
  EXPECT_EQ(&plan.layerOf(u"B"), plan.definition().getGfObject());

  // A new layout builds the label's fields anew, and the mapped fonts and colors must be put on
  // them again.
  plan.definition().getRyFormat().setString(RyFormat::kLayoutString, u"[[$00-$01]]");
  plan.modify(RyLayerBase::kFormatChanged, RyFormat::kLayoutString);
  expectMappedValues();
}

TEST(MappedLayers, SymbolsAndPicturesComeFromAMap) {
  TeamPlan plan(
      u"[Map_1]\nName=Symbols\nType=LayerSymbolMap\n1=A,101005\n"
      u"[Map_2]\nName=Pictures\nType=LayerSymbolMap\n1=A,FILE:*green\n"
      u"[Layer_1]\nType=YC_SYMBOL_LAYER\nSymbol=101007\nSymbolField=7\nSymbolFieldMap=Symbols\n");
  EXPECT_EQ(plan.layerOf(u"A").get(LayerAttr::symbol), 101005);
  EXPECT_EQ(plan.layerOf(u"B").get(LayerAttr::symbol), 101007);

  defineGreenPicture(plan, u"*green");
  // The layer now shows graphics, and its map changes from symbols to files. B has no entry there
  // and the layer names no file of its own, so B is left without a graphic.
  plan.definition().setSymbolType(kGraphicsSymbol);
  plan.definition().setString(RyLayerBase::kSymbolFieldMap, u"Pictures");
  plan.modify(RyLayerBase::kShapeChanged);
  plan.layers().applyToChart(plan.chart());
  EXPECT_NE(plan.layerOf(u"A").get(LayerAttr::graphic), nullptr);
  EXPECT_EQ(plan.layerOf(u"B").get(LayerAttr::graphic), nullptr);
  EXPECT_GT(plan.picture().count(0x00FF00), 50);
}

TEST(MappedLayers, AChangedMapShowsAndLeavesNoCopiesBehind) {
  const TeamPlan plan(kColoredByTeam);
  RyMapHandler& maps = plan.project().getMapHandler();
  // C now has the same red as A and B. All three share one copy, and the blue one must be gone
  // rather than linger unused.
  maps.at(0)->update(u"C", {}, u"RGB(255,0,0)");
  maps.applyToChart(plan.chart());
  EXPECT_EQ(plan.picture().count(0x0000FF), 0);
  EXPECT_EQ(plan.definition().engine().countCopies(), 1u);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(MappedLayers, CopiesGoWithTheLastNodeThatShowsThem) {
  const TeamPlan plan(kColoredByTeam);
  NodeChanges& changes = plan.chart().changes();
  const auto copiesWithout = [&](TextView id) {
    // Deleting a node does not by itself settle the count; the release that follows drops the
    // copies that no node shows any more. Red survives A because of B, and goes with B.
    changes.deleteNode(plan.node(id));
    changes.releaseUnusedPictures();
    return plan.definition().engine().countCopies();
  };
  EXPECT_EQ(copiesWithout(u"A"), 2u) << "B shows it, too";
  EXPECT_EQ(copiesWithout(u"B"), 1u);
  EXPECT_GT(plan.picture().count(0x0000FF), 500);
}

TEST(MappedLayers, ALayerCanBeDeletedWhileBarsAndLegendShowIt) {
  const TeamPlan plan(Text(kColoredByTeam) + u"[TextPlotBox4]\nContents=LEGEND\n");
  // Counted before the legend is updated, so that the increase afterwards can only come from the
  // legend's sample.
  const int inBars = plan.picture().count(0x0000FF);
  plan.chart().decoration().updateTextPlotLegend();
  EXPECT_GT(plan.picture().count(0x0000FF), inBars);

  // The order matters: the chart lets go of the engine objects while the definition still exists,
  // then the definition is deleted, and only then are chart and legend brought up to date.
  // Afterwards definition() would return the next layer.
  plan.layers().releaseChartObjects(plan.definition(), plan.chart());
  plan.layers().deleteElement(plan.definition());
  plan.layers().updateChart(plan.chart());
  plan.chart().decoration().updateTextPlotLegend();
  EXPECT_EQ(plan.picture().count(0x0000FF), 0);
  EXPECT_GT(plan.picture().count(support::PlanColor::done), 100);
  EXPECT_EQ(plan.view.errors, std::vector<std::string>());
}

TEST(MappedLayers, ALabelShowsThePictureThatItsRecordNames) {
  TeamPlan plan(u"[Layer_Format_1]\nLayoutString=[[@00]]\nObjectWidth=300\nObjectHeight=300\n");
  defineGreenPicture(plan, u"C");
  defineGreenPicture(plan, u"fixed");
  RyFormat& format = plan.definition().getRyFormat();
  format.setString(RyFormat::kNewBitmapFilenames, u"fixed");
  plan.modify(RyLayerBase::kFormatChanged);
  plan.layers().applyToChart(plan.chart());
  // Every bar shows the same picture at this point, so the engine object of the definition is
  // enough.
  EXPECT_EQ(plan.definition().engine().countCopies(), 0u) << "a fixed picture is no mapping";
  EXPECT_GT(plan.picture().count(0x00FF00), 50);

  plan.project()
      .getMapHandler()
      .addWithDefaults(u"Pictures", int(MapKind::graphicsFile))
      .addEntry(u"A", u"C");
  // From here field 7 is looked up in the new map: team A gets the picture "C", while B has no
  // entry and falls back to "fixed", as "Empty" does without a team. Both pictures look alike, so
  // the objects are compared and not the pixels.
  format.setString(RyFormat::kBitmapFilenameFields, u"7");
  format.setString(RyFormat::kSymbolFieldMap, u"Pictures");
  plan.layers().applyToChart(plan.chart());
  const auto pictureOf = [&plan](TextView id) {
    return plan.layerOf(id).get(LayerAttr::labelFormat)->field(u"00").get(FieldAttr::graphic);
  };
  ASSERT_NE(pictureOf(u"A"), nullptr);
  EXPECT_NE(pictureOf(u"A"), pictureOf(u"B"));
  EXPECT_EQ(pictureOf(u"B"), pictureOf(u"Empty"));
}

TEST(MappedLayers, ACloneNeverReachesTheEngine) {
  const TeamPlan plan(kColoredByTeam);
  const support::Picture before = plan.picture();
  {
    // The copied definition has no engine objects, and modifyGfObject refuses it. The block ends
    // before the pictures are compared, so destroying the clone must leave the chart untouched as
    // well.
    RyLayerBase clone = plan.definition();
    clone.setHeight(100);
    EXPECT_FALSE(plan.layers().modifyGfObject(plan.chart().context(), clone));
    EXPECT_EQ(clone.getGfHighlight(), nullptr);
    EXPECT_EQ(clone.getGfFormat(), nullptr);
  }
  EXPECT_TRUE(areSame(plan.picture(), before));
}

}  // namespace
}  // namespace app
