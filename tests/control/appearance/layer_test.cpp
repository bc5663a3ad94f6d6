/*
 * Checks how layers draw the bars of a chart, which values they refuse, and how their collection
 * adds, orders and removes them. Much of the evidence is pictures: a test renders the chart,
 * changes a layer and compares, or looks for a color in an area. Another recurring check reloads
 * the changed chart and expects the same result, which catches a gap between what is drawn and
 * what is saved. Changes made through the collection or its layers are mixed with hidden bars,
 * groups and suspended updates, where rebuilding is easiest to get wrong.
 */
#include <gtest/gtest.h>

#include "looks.h"

namespace gantt {
namespace {

using namespace support;

YcLayer done(YcGantt& chart) { return chart.LayerCollection().LayerByName("Done"); }

// A pattern color can be seen only where there is a pattern, so the cross hatching comes with it.
void hatchTasks(YcGantt& chart) {
  task(chart).SetPattern(YcFillPattern::ycCrossPattern);
  task(chart).SetPatternColor(0xFF000000);
}

// The maps must be there before a test names one, as an unknown map name is refused.
const Stage kHatchedBars{.shape = [](YcGantt& chart) {
  addMaps(chart);
  hatchTasks(chart);
}};

std::vector<std::string> namesOfLayers(YcGantt& chart) {
  std::vector<std::string> names;
  for (const YcLayer& layer : chart.LayerCollection()) names.push_back(layer.Name());
  return names;
}

TEST(Layer, PropertiesShowAndAreSaved) {
  using enum YcLayerShape;
  // The duration determines the length of the bar when there is no end date, so the end field is
  // unset first.
  const auto withoutEnd = [](YcGantt& chart) { task(chart).SetEndDataFieldIndex(-1); };
  // A picture file has an effect only on a layer drawn as a bitmap.
  const auto asBitmap = [](YcGantt& chart) { milestone(chart).SetShape(ycBitmapLayer); };
  // At size 30 the label is tall enough for its height to influence the layer, so making the layer
  // independent of it shows.
  const auto withLargeLabel = [](YcGantt& chart) {
    milestone(chart).Format().FormatField(1).SetTextFont({.Size = 30});
  };
  // The legend and snap target entries are expected to leave the picture as it is, but they still
  // have to be saved. The legend text carries spaces, quotes, a comma and brackets to test that
  // storing it loses none of them.
  checkProperties(kHatchedBars,
                  {
                      PROPERTY(task, Visible, false, kShows),
                      PROPERTY(task, FilterName, "Milestones", kShows),
                      PROPERTY(done, UsedAsOverlapLayer, true, kShows),
                      PROPERTY(task, StartDataFieldIndex, kEnd, kShows),
                      PROPERTY(task, EndDataFieldIndex, kStart, kShows),
                      PROPERTY(task, DurationDataFieldIndex, kDuration, kShows).after(withoutEnd),
                      PROPERTY(task, CompletionDataFieldIndex, kDone, kShows),
                      PROPERTY(task, Shape, ycNWAndSERoundedRectangleLayer, kShows),
                      PROPERTY(task, Shape, ycSummaryBar3, kShows),
                      PROPERTY(task, Shape, ycLineLayer, kShows),
                      PROPERTY(task, Shape, ycSymbolLayer3, kShows),
                      PROPERTY(milestone, Shape, ycSymbolLayer3, kShows),
                      PROPERTY(milestone, GraphicsFileName, pictureFile(), kShows).after(asBitmap),
                      PROPERTY(task, Height, 1200, kShows),
                      PROPERTY(task, Height, -5, kShows),
                      PROPERTY(task, VerticalOffset, -400, kShows),
                      PROPERTY(milestone, HorizontalOffset, 50, kShows),
                      PROPERTY(task, BackgroundColor, 0x80FF0000, kShows),
                      PROPERTY(task, Pattern, YcFillPattern::ycWavePattern, kShows),
                      PROPERTY(task, PatternColor, 0xFF00FF00, kShows),
                      PROPERTY(task, ThreeDEffect, true, kShows),
                      PROPERTY(task, LineColor, 0xFFFF0000, kShows),
                      PROPERTY(task, LineType, YcLineType::ycDotted, kShows),
                      PROPERTY(task, LineThickness, 3, kShows),
                      PROPERTY(milestone, LabelSizeDependence,
                               YcLabelSizeDependence::ycTextHeightIndependent, kShows)
                          .after(withLargeLabel),
                      PROPERTY(task, VisibleInLegend, false, kInvisible),
                      PROPERTY(task, LegendText, " \"Work\", [planned] ", kInvisible),
                      PROPERTY(task, StartSnapTarget, true, kInvisible),
                      PROPERTY(task, EndSnapTarget, true, kInvisible),
                      MAPPED(task, BackgroundColor, "Colors"),
                      MAPPED(task, PatternColor, "Colors"),
                      MAPPED(task, LineColor, "Colors"),
                      MAPPED(task, Pattern, "Patterns"),
                      MAPPED(task, Height, "Lengths"),
                      MAPPED(task, VerticalOffset, "Lengths"),
                  });
  // Picture names from a map need the bitmap shape too, so this check has a stage of its own.
  checkProperties({.shape = [&](YcGantt& chart) { addMaps(chart), asBitmap(chart); }},
                  {MAPPED(milestone, GraphicsFileName, "Pictures")});
}

TEST(Layer, ShowsTheTimeWithoutWorkInItsShape) {
  // Both switches are needed: the nodes must follow calendars before there is time without work to
  // show in a layer.
  const auto shape = [](YcGantt& chart) {
    chart.SetNodesUseCalendars(true);
    chart.SetLayersWithNonWorkInterval(true);
  };
  checkProperties(
      {.shape = shape},
      {PROPERTY(task, NonWorkIntervalShape, YcNonWorkIntervalShape::ycLine, kShows),
       PROPERTY(task, NonWorkIntervalShape, YcNonWorkIntervalShape::ycEmptyArea, kShows)});
}

TEST(Layer, RefusesWhatDoesNotFit) {
  // Layer names clash regardless of case, as "done" meets "Done", but filters are looked up by
  // exact case, so "tasks" is not found. An offset of 50 is accepted above, and 51 and -51 lie
  // just outside the range. "None" does not clear a map; it is taken as the name of one that does
  // not exist.
  checkRefusals(
      kHatchedBars,
      {
          REFUSED(task, Name, "done", YcElementNameAlreadyInSpecificationException),
          REFUSED(task, HorizontalOffset, 51, YcOutOfRangeException),
          REFUSED(task, HorizontalOffset, -51, YcOutOfRangeException),
          REFUSED(task, LineThickness, 0, YcOutOfRangeException),
          REFUSED(task, Shape, YcLayerShape{1862}, YcOutOfRangeException),
          REFUSED(task, Shape, YcLayerShape{4098}, YcOutOfRangeException),
          REFUSED(task, StartDataFieldIndex, 8, YcIndexOutOfRangeException),
          REFUSED(task, EndDataFieldIndex, -5, YcIndexOutOfRangeException),
          REFUSED(task, FilterName, "tasks", YcElementDoesNotExistException),
          REFUSED(task, HeightMapName, "None", YcElementDoesNotExistException),
          REFUSED(task, HeightMapName, "Colors", YcInvalidMapTypeException),
          REFUSED(milestone, UsedAsOverlapLayer, true, YcInvalidOverlapLayerTypeException),
      });
}

TEST(Layer, StoresRoundedCornersByName) {
  YcGantt chart(testLook());
  task(chart).SetShape(YcLayerShape::ycNWAndSERoundedRectangleLayer);
  // The shape is stored as a word after the equals sign, not as a number.
  EXPECT_NE(chart.ConfigurationStorage().Configuration.find("=YC_RECTANGLE_NW_SE"),
            std::string::npos);
}

TEST(Layer, ASymbolHasOnlyAStart) {
  YcGantt chart = chartOn({});
  // Taken before the call, so the comparison proves that the ignored end date leaves no trace in
  // the stored configuration either.
  const YcConfigurationStorage before = chart.ConfigurationStorage();
  // Setting an end on a symbol neither throws nor takes effect.
  milestone(chart).SetEndDataFieldIndex(kEnd);
  EXPECT_EQ(milestone(chart).EndDataFieldIndex(), -1);
  EXPECT_TRUE(chart.ConfigurationStorage() == before);
}

TEST(Layer, TheOverlapLayerKeepsItsRoleUnderANewName) {
  YcGantt chart = chartOn({});
  const YcLayer overlap = done(chart);
  overlap.SetUsedAsOverlapLayer(true);
  // The role belongs to the layer and not to its name, so it survives the renaming.
  overlap.SetName("Overlap");
  EXPECT_TRUE(overlap.UsedAsOverlapLayer());
  // An overlap layer cannot become a symbol, just as the milestone cannot become an overlap layer.
  EXPECT_THROW(overlap.SetShape(YcLayerShape::ycSymbolLayer1), YcInvalidOverlapLayerTypeException);
  expectSameWhenReloaded({}, chart, "overlap");

  chart.LayerCollection().Remove("Overlap");
  // A new layer under the old name must not inherit the role of the removed one.
  EXPECT_FALSE(chart.LayerCollection().Add("Overlap").UsedAsOverlapLayer());
}

TEST(Layer, MeasuresItselfInABar) {
  YcGantt chart = chartOn({});
  const YcNode foundations = chart.NodeByID("2");
  // A day is 286 units wide, so twelve days give 3432, with a tolerance of 1 for rounding.
  const int day = 286;
  EXPECT_NEAR(task(chart).CalculateCurrentWidth(foundations), 12 * day, 1);
  // The result is -1 where there is nothing to measure: the layer does not appear for this node,
  // the node is empty, or it belongs to another chart. The last case has the same ID "2", so
  // comparing IDs would not be enough.
  EXPECT_EQ(milestone(chart).CalculateCurrentWidth(foundations), -1);
  EXPECT_EQ(task(chart).CalculateCurrentWidth({}), -1);
  EXPECT_EQ(task(chart).CalculateCurrentWidth(smallPlan().NodeByID("2")), -1);
}

TEST(Layer, HasTheSameLinesAfterZooming) {
  YcGantt chart = chartOn({});
  task(chart).SetLineColor(0xFFFF0000);
  task(chart).SetLineThickness(52);  // two pixels
  const std::string before = chart.RenderPng();
  const int zoom = chart.ZoomFactor();
  // Visits fifteen zoom factors from 50 to 148 and returns to the first one after each. Rendering
  // in between makes the chart really draw at the other size, so rounding that piles up in the
  // line widths would show.
  for (int percent = 50; percent < 150; percent += 7) {
    chart.SetZoomFactor(percent);
    chart.RenderPng();
    chart.SetZoomFactor(zoom);
    EXPECT_TRUE(areSame(chart.RenderPng(), before)) << percent;
  }
}

TEST(Layer, ShowsNothingWhereNothingIsDone) {
  YcGantt chart(testLook());
  // Line and background are both red, so even the bare outline of an empty bar would be found.
  done(chart).SetLineColor(0xFFFF0000);
  done(chart).SetBackgroundColor(0xFFFF0000);
  // The same node is updated from 0 to 40 percent, so the second pass also proves that the layer
  // appears once something is done.
  for (const int percent : {0, 40}) {
    chart.UpdateNodeRecord({"1", "Survey", march(2), march(9), 5, percent});
    chart.EndLoading();
    const Png picture(chart.RenderPng());
    const YcRect all{0, 0, picture.width(), picture.height()};
    // boxOf gives an empty result when the color is absent, which must be the case at 0 percent.
    EXPECT_EQ(bool(picture.boxOf(0xFF0000, all)), percent > 0);
  }
}

TEST(Layer, TakesAColorFromAPseudoField) {
  YcGantt chart = chartOn({});
  // The value "0" stands for a group that is not collapsed, so an open group should take this
  // color.
  const YcMapEntry expanded = chart.MapCollection().Add("Groups").CreateEntry();
  expanded.SetDataFieldValue("0");
  expanded.SetColor(0xFFC00000);
  // The last value puts the node into the group "Masons", which gives the summary layer a group to
  // draw.
  chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "", "Masons"});
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);

  const YcLayer summary = chart.LayerCollection().LayerByName("Summary");
  // Pseudo fields share the index parameter with real data fields, so the enum value has to be
  // cast to int.
  const int collapsed = static_cast<int>(YcFilterSubConditionBarDataField::ycGroupCollapsed);
  summary.SetBackgroundColorMapName("Groups");
  summary.SetBackgroundColorDataFieldIndex(collapsed);
  EXPECT_EQ(summary.BackgroundColorDataFieldIndex(), collapsed);
  EXPECT_TRUE(Png(chart.RenderPng()).boxOf(0xC00000, {0, 0, 1000, 240}));
}

TEST(Layer, ShowsItsTextInTheLegendOfTheNextExport) {
  YcGantt chart = chartOn(kHatchedBars);
  chart.BorderArea()
      .BorderBox(YcBorderBoxPosition::ycBBXPBottomTopLeft)
      .SetType(YcBorderBoxType::ycBBXTLegend);
  const ScratchFolder folder;
  std::string last;
  // Each call compares the new export with the previous one: exchange stores the new bytes in last
  // and returns the old ones. A call whose result is ignored just sets a new starting point.
  const auto exportDiffers = [&] {
    chart.ExportToFile(folder / "chart.png", YcPrintOutputFormat::ycPNG);
    const std::string before = std::exchange(last, readBytes(folder / "chart.png"));
    return before != last;
  };
  exportDiffers();
  // Two exports without a change in between must be equal byte for byte, or the later differences
  // would prove nothing.
  EXPECT_FALSE(exportDiffers());

  done(chart).SetLegendText("Planned");
  EXPECT_TRUE(exportDiffers());
  // With the legend text cleared the layer's name takes its place, which is why the renaming below
  // changes the export.
  done(chart).SetLegendText("");
  exportDiffers();
  done(chart).SetName("Finished");
  EXPECT_TRUE(exportDiffers());
  milestone(chart).SetVisibleInLegend(false);
  EXPECT_TRUE(exportDiffers());
  // A layer colored by a map brings the map's entries into the legend, so the entry's text matters
  // below.
  task(chart).SetBackgroundColorDataFieldIndex(kName);
  task(chart).SetBackgroundColorMapName("Colors");
  EXPECT_TRUE(exportDiffers());
  chart.MapCollection().MapByName("Colors").FirstMapEntry().SetLegendText("Late");
  chart.MapCollection().Update();
  EXPECT_TRUE(exportDiffers());
  chart.LayerCollection().Remove("Finished");
  EXPECT_TRUE(exportDiffers());
}

TEST(Layer, BarsThatWereHiddenFollowAChangeToo) {
  YcGantt chart = smallPlan();
  std::string errors;
  // Collects error messages, because a failed rebuild might be reported here without an exception.
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text; });
  // With milestones alone in view, the bars of the tasks are hidden while a layer changes and
  // another is removed. Lifting the filter must then bring them back in their new form.
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Milestones"));
  chart.RenderPng();
  done(chart).SetHeight(100);
  chart.LayerCollection().Remove("Task");
  chart.SetDataFilter({});
  expectSameWhenReloaded({}, chart, "layer.hidden");
  EXPECT_EQ(errors, "");
}

TEST(LayerCollection, AddsOrdersAndRemovesLayers) {
  YcGantt chart = chartOn({});
  const YcLayerCollection layers = chart.LayerCollection();
  const std::string first = chart.RenderPng();
  const auto showsGreen = [&] {
    return Png(chart.RenderPng()).boxOf(0x00C000, {0, 0, 1000, 240}).has_value();
  };

  // The copy lies over the task bars, so its green shows after the update.
  const YcLayer cover = layers.Copy("Task", "Cover");
  cover.SetBackgroundColor(0xFF00C000);
  layers.Update();
  EXPECT_TRUE(showsGreen());
  // An empty name puts the layer first, where the others cover it. Order matters here because
  // layers later in the collection are drawn over earlier ones.
  cover.PutInOrderAfter("");
  EXPECT_FALSE(showsGreen());
  cover.PutInOrderAfter("Task");
  EXPECT_EQ(namesOfLayers(chart),
            (std::vector<std::string>{"Task", "Cover", "Done", "Milestone", "Summary"}));
  expectSameWhenReloaded({}, chart, "cover");

  // Has to be read before the removal, since the handle is dead afterwards.
  const std::string specification = cover.Specification();
  EXPECT_TRUE(layers.Remove("Cover"));
  EXPECT_TRUE(areSame(chart.RenderPng(), first));
  // The name of a removed layer reads as empty, while changing the layer throws.
  EXPECT_EQ(cover.Name(), "");
  EXPECT_THROW(cover.SetHeight(1), YcObjectDisposedException);

  layers.AddBySpecification(specification);
  layers.Update();
  EXPECT_TRUE(showsGreen());
}

TEST(LayerCollection, ANewLayerSpansTheDatesThatItIsGiven) {
  YcGantt chart = chartOn({});
  const YcLayer layer = chart.LayerCollection().Add("Plain");
  layer.SetStartDataFieldIndex(kStart);
  layer.SetEndDataFieldIndex(kEnd);
  chart.LayerCollection().Update();
  // The layer was given dates but no color, so gray is what it has by default.
  EXPECT_TRUE(Png(chart.RenderPng()).boxOf(0x808080, {0, 0, 1000, 240}));
  expectSameWhenReloaded({}, chart, "plain");
}

// Engine objects go, and others come, while the rebuilding is still owed.
TEST(LayerCollection, TakesAnyChangesWhileUpdatesAreSuspended) {
  YcGantt chart = chartOn(kHatchedBars);
  chart.RenderPng();
  chart.SuspendUpdate(true);
  for (const YcLayer& layer : chart.LayerCollection()) {
    layer.SetHeightDataFieldIndex(kName);
    layer.SetHeightMapName("Lengths");
    const YcLayerFormatField field =
        layer.Format().CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0);
    field.SetTextDataFieldIndex(kName);
    field.SetTextFontColorDataFieldIndex(kName);
    field.SetTextFontColorMapName("Colors");
    // Updating a node between two changes to the same field replaces objects in the middle of the
    // work, and the handle must still accept the margin that follows.
    chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40});
    field.SetLeftMargin(2);
    // Removes the layer at which the loop stands, so the iterator must find its way to the next
    // one.
    if (layer.Name() == "Done") chart.LayerCollection().Remove("Done");
  }
  chart.SuspendUpdate(false);
  expectSameWhenReloaded(kHatchedBars, chart, "suspended");
}

// Bars that are not to be seen have layers too.
TEST(LayerCollection, RebuildsTheLayersOfGroupsAndOfTheirHiddenNodes) {
  Stage teams = kHatchedBars;
  // The collapsed groups are part of the stage and not set later, so the reloaded chart starts
  // from them too.
  teams.configuration = "[GroupingLevel_1]\nGroupsCollapsed=YES\n";
  teams.load = [](YcGantt& chart) {
    loadSmallPlan(chart);
    chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "", "Masons"});
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    chart.GroupNodes(true);
  };
  YcGantt chart = chartOn(teams);
  for (const YcLayer& layer : chart.LayerCollection()) {
    layer.SetBackgroundColorDataFieldIndex(kName);
    layer.SetBackgroundColorMapName("Colors");
    // Rendering in each pass forces a rebuild after every single layer, instead of one rebuild for
    // the lot.
    chart.RenderPng();
  }
  chart.LayerCollection().Remove("Done");
  expectSameWhenReloaded(teams, chart, "teams");
}

TEST(LayerCollection, TakesALayerWhoseFieldsMapsAndFilterAreUnknown) {
  // These settings name a map and data fields that the receiving chart does not have, along with
  // an odd height and symbol.
  YcGantt other(
      testLookWith("[Layer_2]\nName=Foreign\nDates=300,20005\nHeightField=1\n"
                   "HeightFieldMap=Nowhere\nHeight=-7\nSymbol=99999999\n"));
  YcGantt chart = chartOn({});
  // Index 1 is the layer configured as Layer_2, since indices start at 0. Adding it must not
  // throw, and the chart has to look the same after a reload.
  chart.LayerCollection().AddBySpecification(
      other.LayerCollection().LayerByIndex(1).Specification());
  chart.LayerCollection().Update();
  expectSameWhenReloaded({}, chart, "foreign");
}

}  // namespace
}  // namespace gantt
