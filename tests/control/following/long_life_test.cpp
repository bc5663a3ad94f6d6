// A chart that is kept for weeks shows what a new one would.

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "control/following/clock.h"
#include "platform/graphics/formats/image_codec.h"

namespace support {
namespace {

using namespace gantt;
using std::chrono::days;

using LongLife = ClockTest;

// Two tasks, of which one has ended in ten days and the other in thirty.
YcGantt planFrom(DateTime day, void (*nameToday)(YcGantt&, const std::string& filter)) {
  YcGantt chart(testLook());
  chart.SetSize(900, 300);
  chart.SetVisibleProjectStart(day - days{10});
  chart.SetVisibleProjectEnd(day + days{60});
  const YcFilter ended = chart.FilterCollection().Add("Ended");
  // With the clock at day, neither task has ended. Twenty days later Survey, which ended at day +
  // 10, passes this filter, and House, which runs to day + 30, still does not.
  require(ended, kEnd, YcOperator::ycDateEarlier, "<TODAY>");
  chart.DateLineCollection().DateLineByName("Today").SetVisible(false);
  chart.InsertNodeRecord({"1", "Survey", day, day + days{10}});
  chart.InsertNodeRecord({"2", "House", day, day + days{30}});
  nameToday(chart, "Ended");
  chart.EndLoading();
  return chart;
}

TEST_F(LongLife, WhatNamesTodayFollowsIt) {
  const struct {
    const char* what;
    void (*nameToday)(YcGantt& chart, const std::string& filter);
  } cases[] = {
      {"a date line",
       [](YcGantt& chart, const std::string&) {
         chart.DateLineCollection().DateLineByName("Today").SetVisible(true);
       }},
      {"the filter of a layer",
       [](YcGantt& chart, const std::string& filter) {
         chart.LayerCollection().LayerByName("Task").SetFilterName(filter);
       }},
      {"the data filter",
       [](YcGantt& chart, const std::string& filter) {
         chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
       }},
      {"the filter of a curve",
       [](YcGantt& chart, const std::string& filter) {
         const YcHistogram load = chart.HistogramCollection().HistogramByIndex(0);
         load.SetVisible(true);
         load.CurveCollection().CurveByName("Load").SetFilterName(filter);
       }},
  };
  for (const auto& [what, nameToday] : cases) {
    setClockBack();
    const DateTime day = today();
    YcGantt living = planFrom(day, nameToday);
    // This first picture makes the chart work out what it shows for the old day. Without it the
    // chart might first look at the clock after the twenty days, and a result kept too long would
    // go unnoticed.
    const std::string before = living.RenderPng();
    pass(days{20});
    const std::string fresh = planFrom(day, nameToday).RenderPng();
    // If the two days looked the same, the next check would also pass for a chart that never looks
    // at the clock again.
    EXPECT_NE(fresh, before) << what;
    EXPECT_EQ(living.RenderPng(), fresh) << what;
  }
}

// The line of today, or a task that is shown once it has ended.
TEST_F(LongLife, WhatNamesTheHourFollowsIt) {
  using std::chrono::hours;
  // Only one thing names the hour at a time: the line, or the condition that the configuration
  // gives to a filter.
  const auto dayPlan = [](DateTime day, bool hasLine) {
    const char* const ended = "[Filter_1]\nCondition=[3]<TODAY^DD.MM.YYYY;hh:mm$";
    YcGantt chart(testLookWith(hasLine ? "" : ended));
    chart.SetSize(900, 300);
    chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(12'000);
    chart.SetVisibleProjectStart(day);
    chart.SetVisibleProjectEnd(day + days{1});
    chart.DateLineCollection().DateLineByName("Today").SetVisible(hasLine);
    chart.LayerCollection().LayerByName("Task").SetFilterName("Tasks");
    chart.InsertNodeRecord({"1", "Survey", day, day + hours{9}});
    chart.EndLoading();
    return chart;
  };
  for (const bool hasLine : {true, false}) {
    // At six, Survey, which ends at nine, has not ended; at noon it has. The date stays the same
    // in between, so only the hour can change the picture.
    passTo(hours{6});
    const DateTime day = today();
    YcGantt living = dayPlan(day, hasLine);
    const std::string before = living.RenderPng();
    pass(hours{6});
    const std::string fresh = dayPlan(day, hasLine).RenderPng();
    EXPECT_NE(fresh, before) << hasLine;
    EXPECT_EQ(living.RenderPng(), fresh) << hasLine;
  }
}

// It lays out all its pages for that, so not for each minute, unless the line tells that.
TEST_F(LongLife, APrintPreviewShowsHowTheDayPasses) {
  using std::chrono::hours, std::chrono::minutes;
  for (const bool tellsMinute : {false, true}) {
    passTo(hours{1});
    YcGantt chart = planFrom(today(), [](YcGantt& plan, const std::string&) {
      plan.DateLineCollection().DateLineByName("Today").SetVisible(true);
    });
    // The plan spans seventy days, so a minute moves the line by about a hundred-thousandth of
    // that width, which cannot be seen. Only a text with hours and minutes makes it visible.
    // Twenty hours move the line by more than a hundredth.
    if (tellsMinute) {
      chart.SetDateOutputFormat("hh:mm");
      const YcDateLine line = chart.DateLineCollection().DateLineByName("Today");
      line.SetText("YC_USE_DATE");
      line.SetLabelPosition(YcLabelPosition::ycLPCenterRight);
      chart.DateLineCollection().Update();
    }
    std::vector<std::string> shown;
    // The preview asks for input until it gets none, so the test runs from inside this function:
    // it takes a picture, moves the clock and returns an input without content, after which the
    // preview asks again. From one o'clock this leads to 1:01 and to 21:01, still on the same day.
    // The third picture ends it.
    chart.SetInputSource([&](auto) -> std::optional<YcInput> {
      shown.push_back(chart.RenderDesktopPng());
      if (shown.size() == 3) return {};
      pass(shown.size() == 1 ? minutes{1} : hours{20});
      return YcInput{};
    });
    chart.OpenPrintPreview();
    ASSERT_EQ(shown.size(), 3u);
    EXPECT_EQ(shown[1] != shown[0], tellsMinute) << "after a minute";
    EXPECT_TRUE(shown[2] != shown[0]) << "in the evening";
  }
}

// Rendering comes first, so that the range is read as the chart shows it at the present time of
// the clock. A living chart is taken as well as a temporary one.
auto shownTime(auto&& chart) {
  chart.RenderPng();
  return std::pair(chart.VisibleProjectStart(), chart.VisibleProjectEnd());
}

TEST_F(LongLife, AScaleWithoutDatesIsThatOfToday) {
  using Change = void (*)(YcGantt&);
  constexpr Change nothing = [](YcGantt&) {};
  constexpr Change removeTask = [](YcGantt& chart) { chart.DeleteNodeRecord({"1"}); };
  const struct {
    const char* what;
    Change prepare, change;
  } cases[] = {
      {"the last task goes", nothing, removeTask},
      {"it loses its dates", nothing,
       [](YcGantt& chart) {
         chart.UpdateNodeRecord({"1", "Survey", {}, {}});
       }},
      {"the start is set", [](YcGantt& chart) { chart.SetVisibleProjectStart(today() - days{9}); },
       removeTask},
      {"the end is set", [](YcGantt& chart) { chart.SetVisibleProjectEnd(today() + days{30}); },
       removeTask},
      {"both ends are set, and no longer",
       [](YcGantt& chart) {
         chart.SetVisibleProjectStart(today() + days{400});
         chart.SetVisibleProjectEnd(today() + days{500});
         chart.SetVisibleProjectStart(kNoDate);
         chart.SetVisibleProjectEnd(kNoDate);
       },
       removeTask},
      {"the task lies before the start",
       [](YcGantt& chart) { chart.SetVisibleProjectStart(today() + days{50}); }, nothing},
  };
  for (const auto& [what, prepare, change] : cases) {
    setClockBack();
    YcGantt living;
    prepare(living);
    const YcConfigurationStorage configuration = living.ConfigurationStorage();
    pass(days{20});
    EXPECT_EQ(shownTime(living), shownTime(YcGantt(configuration))) << "before " << what;
    // The clock is at day 20 here, so the task runs to day 29. In the last case the range starts
    // at day 50, as set on day 0, so the task lies wholly before it, and the scale must be that of
    // a chart without tasks.
    living.InsertNodeRecord({"1", "Survey", today(), today() + days{9}});
    living.EndLoading();
    const YcConfigurationStorage withTask = living.ConfigurationStorage();
    change(living);
    pass(days{20});
    EXPECT_EQ(shownTime(living), shownTime(YcGantt(configuration))) << what;
    // What the task did to the scale must not enter the configuration: one saved while the task
    // was there gives the same range as one saved before it.
    EXPECT_EQ(shownTime(YcGantt(withTask)), shownTime(living)) << "saved before " << what;
  }
}

TEST_F(LongLife, AScaleStandsStillWhileItsTasksAreHidden) {
  YcGantt chart;
  chart.InsertNodeRecord({"1", "Survey", today(), today() + days{9}});
  chart.EndLoading();
  const auto before = shownTime(chart);
  // The tasks keep their dates while no layer draws them. So the scale still rests on them and not
  // on today, unlike that of a chart without tasks.
  for (const YcLayer& layer : chart.LayerCollection()) layer.SetVisible(false);
  pass(days{20});
  EXPECT_EQ(shownTime(chart), before);
}

TEST_F(LongLife, WhoAsksWhereTasksAreSeesThoseOfToday) {
  const struct {
    const char* what;
    bool (*shows)(const YcGantt& chart);
  } questions[] = {
      {"rows",
       [](const YcGantt& chart) {
         return chart.NodeCollection().SelectNodes(YcSelectionType::ycAllVisible) == 1;
       }},
      {"a row", [](const YcGantt& chart) { return chart.NodeByID("1").NodeRowInView(); }},
      {"a bar",
       [](const YcGantt& chart) {
         return chart.NodeByID("1")
             .GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                YcNodeReferencePoint::ycNRPCenterLeft)
             .has_value();
       }},
  };
  for (const auto& [what, shows] : questions) {
    setClockBack();
    const YcGantt chart = planFrom(today(), [](YcGantt& plan, const std::string& filter) {
      plan.SetDataFilter(plan.FilterCollection().FilterByName(filter));
    });
    EXPECT_FALSE(shows(chart)) << what;
    // Nothing renders the chart between the two questions, so the question itself has to find that
    // the day has changed and apply the data filter anew. At first no task has ended, then only
    // Survey has.
    pass(days{20});
    EXPECT_TRUE(shows(chart)) << what;
  }
}

// So that no bar leaves under the hand that holds it.
// But the hand may have left.
TEST_F(LongLife, ADragOverMidnightGoesOnInTheDayInWhichItBegan) {
  using std::chrono::hours, std::chrono::minutes;
  passTo(hours{24} - minutes{1});
  // At 23:59 Survey ends on the present day, so its end is not yet earlier than today. Two minutes
  // later it is, but the drag holds the old day until the button is released.
  YcGantt chart = planFrom(today() - days{10}, [](YcGantt& plan, const std::string& filter) {
    plan.SetDataFilter(plan.FilterCollection().FilterByName(filter));
  });
  const auto countAfter = [&](const std::string& command) {
    const std::string id = chart.ID();
    chart.HandleRequest({{id + ".cmd", command}, {id + ".x", "500"}, {id + ".y", "100"}});
    return chart.NodeCollection().SelectNodes(YcSelectionType::ycAllVisible);
  };
  EXPECT_EQ(countAfter("mouseldown"), 0);
  pass(minutes{2});
  EXPECT_EQ(countAfter("paint"), 0);
  EXPECT_EQ(countAfter("mouselup"), 1);

  EXPECT_EQ(countAfter("mouseldown"), 1);
  // No release follows this time. After twenty more days House has ended too, and the chart no
  // longer waits for the mouse, so painting shows both tasks.
  pass(days{20});
  EXPECT_EQ(countAfter("paint"), 2);
}

std::string squareOf(uint32_t color) {
  platform::Bitmap square(40, 40, platform::Bitmap::Format::rgb);
  square.clear(0xFFFFFFFF);  // the colour of the first pixel is transparent
  // The fill starts at 1, so the first pixel stays white and the colour itself is not made
  // transparent.
  square.fill({1, 1, 38, 38}, 0xFF000000 | color);
  std::string file;
  platform::encodeDrawing(square, square.bounds(), [&](std::span<const std::byte> bytes) {
    file.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  });
  return file;
}

// In the cell of its name.
YcGantt planWithPicture(const std::string& file) {
  YcGantt chart;
  const YcTableFormat rows =
      chart.TableCollection().Active().TableFormatCollection().FormatByName("StandardList");
  rows.FormatField(0).SetTextAndGraphicsCombined(true);
  rows.FormatField(0).SetGraphicsFileNameDataFieldIndex(kTeam);
  chart.InsertNodeRecord({"1", "Survey", march(1), march(9), 8, 0, {}, file});
  chart.EndLoading();
  return chart;
}

TEST_F(LongLife, ARecordThatIsWrittenAgainShowsItsPictureAsItIsNow) {
  const ScratchFolder folder;
  const std::string file = folder / "state.png";
  YcGantt living = planWithPicture(file);  // there is none yet
  std::string before = living.RenderPng();
  for (const uint32_t color : {0x00AA00, 0xDD0000}) {
    writeBytes(file, squareOf(color));
    const std::string fresh = planWithPicture(file).RenderPng();
    EXPECT_NE(fresh, before);
    const YcNode node = living.NodeByID("1");
    // The value is the one that the field already has. Still, writing it must make the chart read
    // the file again, although neither the name nor the record differs.
    node.SetDataField(kTeam, file);
    node.Update();
    EXPECT_EQ(living.RenderPng(), fresh);
    before = fresh;
  }
}

}  // namespace
}  // namespace support
