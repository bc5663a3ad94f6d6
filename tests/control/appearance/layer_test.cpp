#include <gtest/gtest.h>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;

YcLayer task(YcGantt& chart) { return chart.LayerCollection().LayerByName("Task"); }
YcLayer done(YcGantt& chart) { return chart.LayerCollection().LayerByName("Done"); }
YcLayer milestone(YcGantt& chart) { return chart.LayerCollection().LayerByName("Milestone"); }

TEST(Layer, PropertiesShowAndAreSaved) {
  const auto hatch = [](YcGantt& chart) {
    task(chart).SetPattern(YcFillPattern::ycCrossPattern);
    task(chart).SetPatternColor(0xFF000000);
  };
  checkProperties({},
                  {
                      PROPERTY(task, Visible, false, kShows),
                      PROPERTY(task, FilterName, "Milestones", kShows),
                      PROPERTY(done, UsedAsOverlapLayer, true, kShows),
                      PROPERTY(task, StartDataFieldIndex, kEnd, kShows),
                      PROPERTY(task, EndDataFieldIndex, kStart, kShows),
                      PROPERTY(task, CompletionDataFieldIndex, kDone, kShows),
                      PROPERTY(task, Shape, YcLayerShape::ycNWAndSERoundedRectangleLayer, kShows),
                      PROPERTY(task, Shape, YcLayerShape::ycLineLayer, kShows),
                      PROPERTY(task, Shape, YcLayerShape::ycSymbolLayer3, kShows),
                      PROPERTY(milestone, Shape, YcLayerShape::ycSymbolLayer3, kShows),
                      PROPERTY(task, Height, 1200, kShows),
                      PROPERTY(task, VerticalOffset, -400, kShows),
                      PROPERTY(milestone, HorizontalOffset, 50, kShows),
                      PROPERTY(task, BackgroundColor, 0x80FF0000, kShows),
                      PROPERTY(task, Pattern, YcFillPattern::ycCrossPattern, kShows),
                      PROPERTY(task, PatternColor, 0xFF00FF00, kShows).after(hatch),
                      PROPERTY(task, ThreeDEffect, true, kShows),
                      PROPERTY(task, LineColor, 0xFFFF0000, kShows),
                      PROPERTY(task, LineType, YcLineType::ycDotted, kShows),
                      PROPERTY(task, LineThickness, 3, kShows),
                      PROPERTY(task, VisibleInLegend, false, kInvisible),
                      PROPERTY(task, LegendText, "Work, planned", kInvisible),
                      PROPERTY(task, StartSnapTarget, true, kInvisible),
                      PROPERTY(task, EndSnapTarget, true, kInvisible),
                  });
}

TEST(Layer, RefusesWhatDoesNotFit) {
  checkRefusals(
      {}, {
              REFUSED(task, Name, "done", YcElementNameAlreadyInSpecificationException),
              REFUSED(task, HorizontalOffset, 51, YcOutOfRangeException),
              REFUSED(task, HorizontalOffset, -51, YcOutOfRangeException),
              REFUSED(task, LineThickness, 0, YcOutOfRangeException),
              REFUSED(task, StartDataFieldIndex, 8, YcIndexOutOfRangeException),
              REFUSED(task, EndDataFieldIndex, -5, YcIndexOutOfRangeException),
              REFUSED(task, FilterName, "tasks", YcElementDoesNotExistException),
              REFUSED(task, HeightMapName, "None", YcElementDoesNotExistException),
              REFUSED(milestone, UsedAsOverlapLayer, true, YcInvalidOverlapLayerTypeException),
          });
}

}  // namespace
}  // namespace gantt
