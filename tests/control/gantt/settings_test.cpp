/*
 * Checks the settings of a chart from three sides: that a changed value survives a trip through
 * the stored configuration, that it changes the picture, and that bad values are refused. Two
 * tables of getter and setter pointers drive the first tests, so another switch or measure needs
 * just one more entry. Reloading means building a second chart from the first one's
 * ConfigurationStorage(). Each round starts from a new chart, so no setting leaks from one entry
 * into the next.
 */
#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;
using enum YcComponentType;

// Couples the getter and setter of one setting with its name for failure messages. The bounds are
// inclusive; entries for switches leave them at their defaults, as the switch test doesn't read
// them.
template <class Value>
struct Setting {
  const char* name;
  Value (YcGantt::*get)() const;
  void (YcGantt::*set)(Value);
  Value least{};
  Value most{};
};
// Relies on the setter being called Set plus the getter's name. The variable arguments carry the
// two bounds; without them the initializer merely ends in a comma, which C++ allows.
#define SETTING(Name, ...) \
  { #Name, &YcGantt::Name, &YcGantt::Set##Name, __VA_ARGS__ }

constexpr Setting<bool> kSavedSwitches[] = {
    SETTING(ExtendedDataTablesEnabled),
    SETTING(NodesUseCalendars),
    SETTING(LayersWithNonWorkInterval),
    SETTING(RowHeightReductionEnabled),
    SETTING(FontAntiAliasingEnabled),
    SETTING(RoundedLinkSlantsEnabled),
    SETTING(InPlaceEditingOnNodesInTableEnabled),
    SETTING(MultipleBoxMarkingAllowed),
    SETTING(TimeScaleRescalingAllowed),
    SETTING(SelectedNodesMovingTogether),
    SETTING(AllLayersMovingTogether),
    SETTING(AllLayersMovingTogetherAlways),
    SETTING(MovingLayersAsNodeWithShiftKeyAllowed),
    SETTING(VerticalNodeMovementAllowed),
    SETTING(VerticalNodeMovementViaTableAllowed),
    SETTING(UseSnapTargetsInInteractions),
    SETTING(GroupOptimizationOnInteractionsEnabled),
    SETTING(AjaxExtensionsEnabled),
    SETTING(WaitCursorEnabled),
    SETTING(ToolTipTextSupplyingEventEnabled),
    SETTING(TextEntrySupplyingEventEnabled),
    SETTING(ScrollEventsEnabled),
    SETTING(InInteractionEventsEnabled),
    SETTING(EventsSecurityCheck),
};

constexpr Setting<int> kMeasures[] = {
    SETTING(InitialRowCount, 0, 2000),
    SETTING(MinimumRowHeight, 2, 32767),
    SETTING(RowMargins, 0, 10000),
    SETTING(SubRowMargins, 0, 10000),
    SETTING(LeftTableDiagramWidthRatio, -1, 100),
    SETTING(DiagramHistogramHeightRatio, -1, 1000),
};

// Gives the values in the order of kSavedSwitches, so a position in the result and one in the
// table mean the same switch.
std::vector<bool> switchesOf(const YcGantt& chart) {
  std::vector<bool> values;
  for (const auto& one : kSavedSwitches) values.push_back((chart.*one.get)());
  return values;
}

TEST(Settings, EachSwitchIsSavedAndLeavesTheOthers) {
  for (std::size_t index = 0; const auto& one : kSavedSwitches) {
    YcGantt chart(support::testLook());
    std::vector<bool> expected = switchesOf(chart);
    // Flipping the current value works whichever way the switch stands by default. The index moves
    // on only in the setter call below, after its last use for this entry.
    expected[index].flip();
    (chart.*one.set)(expected[index++]);
    // Comparing the whole list also catches a setter that disturbs another switch.
    EXPECT_EQ(switchesOf(chart), expected) << one.name;
    EXPECT_EQ(switchesOf(YcGantt(chart.ConfigurationStorage())), expected) << one.name;
  }
}

TEST(Settings, MeasuresKeepToTheirRangesAndAreSaved) {
  for (const auto& one : kMeasures) {
    SCOPED_TRACE(one.name);
    YcGantt chart = smallPlan();
    // The least value has to come last, because the end of the loop expects it to be still there
    // after both refusals.
    for (const int value : {one.most, one.least}) {
      (chart.*one.set)(value);
      EXPECT_EQ((YcGantt(chart.ConfigurationStorage()).*one.get)(), value);
      // The ends of a range must also be drawable, not just storable.
      EXPECT_NO_THROW(chart.RenderPng());
    }
    EXPECT_THROW((chart.*one.set)(one.least - 1), YcOutOfRangeException);
    EXPECT_THROW((chart.*one.set)(one.most + 1), YcOutOfRangeException);
    EXPECT_EQ((chart.*one.get)(), one.least);
  }
}

TEST(Settings, ALoadedChartLooksAsIfItHadStartedWithThem) {
  const std::pair<const char*, void (*)(YcGantt&)> changes[] = {
      {"height", [](YcGantt& chart) { chart.SetMinimumRowHeight(1200); }},
      {"margins", [](YcGantt& chart) { chart.SetRowMargins(400); }},
      {"rows", [](YcGantt& chart) { chart.SetInitialRowCount(40); }},
      {"table", [](YcGantt& chart) { chart.SetLeftTableDiagramWidthRatio(20); }},
      {"fonts", [](YcGantt& chart) { chart.SetFontAntiAliasingEnabled(false); }},
      {"dates", [](YcGantt& chart) { chart.SetDateOutputFormat("DD/MM/YY"); }},
      {"corners",
       [](YcGantt& chart) {
         // Inverts what is there, since a fixed value might equal the default and change nothing
         // in the picture.
         chart.SetRoundedLinkSlantsEnabled(!chart.RoundedLinkSlantsEnabled());
       }},
      {"weekends", [](YcGantt& chart) { chart.SetLayersWithNonWorkInterval(false); }},
      {"overlaps", [](YcGantt& chart) { chart.SetOverlapLayerName("Done"); }},
  };
  for (const auto& [name, change] : changes) {
    // The configuration gives the first layer a line as its shape for non-work intervals, which
    // the "weekends" change then turns off.
    YcGantt chart = smallPlan(testLookWith("[Layer_1]\nNonWorkIntervalShape=YC_LINE"));
    // Drawing before the change also means that the setter acts on a chart that has been drawn
    // once, unlike the reloaded chart below.
    const std::string before = chart.RenderPng();
    change(chart);
    const std::string after = chart.RenderPng();
    // Without this check a setter with no effect would pass the comparison with the reloaded
    // chart.
    EXPECT_TRUE(after != before) << name;
    EXPECT_TRUE(areSame(after, smallPlan(chart.ConfigurationStorage()).RenderPng())) << name;
  }
}

TEST(Settings, TheBuiltInDatesReachIntoTheNextCentury) {
  using namespace std::chrono;
  // In February no clocks change that could move a weekend by a pixel.
  const DateTime nearMonday = local_days{2027y / 2 / 1};
  for (const year_month_day date : {1970y / 2 / 2, 2105y / 2 / 2}) {
    const DateTime monday = local_days{date};
    YcGantt chart(support::testLook());
    const YcNode node = chart.InsertNodeRecord({"1", "Far", monday, monday + days{5}, 5, 100});
    EXPECT_EQ(node.DataField(kStart), FieldValue(monday));
    YcGantt near(support::testLook());
    near.InsertNodeRecord({"1", "Near", nearMonday, nearMonday + days{5}, 5, 100});
    // Reads a single line of pixels, at height 62 from x 410 to 799, so differing dates elsewhere
    // in the picture don't count.
    const auto rowOf = [](YcGantt& of) {
      const Png png(of.RenderPng());
      std::vector<uint32_t> pixels;
      for (int x = 410; x < 800; ++x) pixels.push_back(png.rgbAt(x, 62));
      return pixels;
    };
    EXPECT_TRUE(rowOf(chart) == rowOf(near)) << "the bar and the weekends of " << int(date.year());
  }
  // The dates of early February 2105 are accepted above, while the start of 2107 is past the end
  // of the range.
  EXPECT_THROW(YcGantt().InsertNodeRecord({"1", "Late", local_days{2107y / 1 / 1}}),
               YcOutOfRangeException);
}

TEST(Settings, RefusesWhatCannotHold) {
  YcGantt chart = smallPlan();
  // The plan already has its data here, and this switch can be set only before that.
  EXPECT_THROW(chart.SetExtendedDataTablesEnabled(true), YcOnlyAvailableForInitializingException);
  EXPECT_THROW(chart.SetDateOutputFormat("soon"), YcNoValidDateFormatException);
  // "Milestone" and "None" fail differently: the first is refused for its type, the second because
  // no such layer is found.
  EXPECT_THROW(chart.SetOverlapLayerName("Milestone"), YcInvalidOverlapLayerTypeException);
  EXPECT_THROW(chart.SetOverlapLayerName("None"), YcElementNotExistsException);
  // An untouched plan serves as the measure that none of the refused calls left a trace.
  EXPECT_TRUE(areSame(chart.RenderPng(), smallPlan().RenderPng()));
}

}  // namespace
}  // namespace support
