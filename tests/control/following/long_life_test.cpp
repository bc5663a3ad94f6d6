// A chart that is kept for weeks shows what a new one would.

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <malloc.h>

#include <chrono>
#include <ctime>
#include <filesystem>

#include "platform/graphics/formats/image_codec.h"
#include "support/control/plans.h"

namespace {
std::time_t secondsGone = 0;
}

// The clock of the whole program, so that days can pass in it.
extern "C" int clock_gettime(clockid_t clock, timespec* time) noexcept {
  using Function = int (*)(clockid_t, timespec*);
  static const auto original = reinterpret_cast<Function>(dlsym(RTLD_NEXT, "clock_gettime"));
  const int result = original(clock, time);
  if (clock == CLOCK_REALTIME) time->tv_sec += secondsGone;
  return result;
}
extern "C" std::time_t time(std::time_t* out) noexcept {
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  if (out) *out = now.tv_sec;
  return now.tv_sec;
}

namespace support {
namespace {

using namespace gantt;
using std::chrono::days;

class LongLife : public testing::Test {
 protected:
  ~LongLife() override { secondsGone = 0; }
  static void pass(std::chrono::seconds time) { secondsGone += time.count(); }
  static void passTo(std::chrono::seconds timeOfDay) {  // of another day
    pass(days{1} + timeOfDay - std::chrono::seconds{std::time(nullptr) % 86400});
  }
};

DateTime today() {
  return DateTime{std::chrono::floor<days>(
      std::chrono::local_seconds{std::chrono::seconds{std::time(nullptr)}})};
}

// Two tasks, of which one has ended in ten days and the other in thirty.
YcGantt planFrom(DateTime day, void (*nameToday)(YcGantt&, const std::string& filter)) {
  YcGantt chart(testLook());
  chart.SetSize(900, 300);
  chart.SetVisibleProjectStart(day - days{10});
  chart.SetVisibleProjectEnd(day + days{60});
  const YcFilter ended = chart.FilterCollection().Add("Ended");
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
    secondsGone = 0;
    const DateTime day = today();
    YcGantt living = planFrom(day, nameToday);
    const std::string before = living.RenderPng();
    pass(days{20});
    const std::string fresh = planFrom(day, nameToday).RenderPng();
    EXPECT_NE(fresh, before) << what;
    EXPECT_EQ(living.RenderPng(), fresh) << what;
  }
}

// The line of today, or a task that is shown once it has ended.
TEST_F(LongLife, WhatNamesTheHourFollowsIt) {
  using std::chrono::hours;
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

TEST_F(LongLife, AScaleWithoutTasksBeginsToday) {
  for (const bool hadTasks : {false, true}) {
    YcGantt living;
    if (hadTasks) {
      living.InsertNodeRecord({"1", "Survey", today(), today() + days{9}});
      living.EndLoading();
      living.DeleteNodeRecord({"1"});
    }
    pass(days{20});
    living.RenderPng();
    EXPECT_EQ(std::chrono::floor<days>(living.VisibleProjectStart()), today()) << hadTasks;
  }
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
    secondsGone = 0;
    const YcGantt chart = planFrom(today(), [](YcGantt& plan, const std::string& filter) {
      plan.SetDataFilter(plan.FilterCollection().FilterByName(filter));
    });
    EXPECT_FALSE(shows(chart)) << what;
    pass(days{20});
    EXPECT_TRUE(shows(chart)) << what;
  }
}

// So that no bar leaves under the hand that holds it.
// But the hand may have left.
TEST_F(LongLife, ADragOverMidnightGoesOnInTheDayInWhichItBegan) {
  using std::chrono::hours, std::chrono::minutes;
  passTo(hours{24} - minutes{1});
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
  pass(days{20});
  EXPECT_EQ(countAfter("paint"), 2);
}

// Of twenty tasks, the oldest goes each time that one comes.
TEST(Replaced, TasksAndLinksLeaveNoMemoryBehind) {
  const std::string outline = "[Grouping]\nGroupingOn=YES\n";
  const struct {
    const char* what;
    std::string configuration;
    std::string (*placeOf)(int task);
  } cases[] = {
      {"in a list", "", [](int) { return std::string(); }},
      {"by codes", outline, [](int task) { return std::to_string(task); }},
      {"below parents",
       outline + "[Parameter]\nStructureType=PARENT-CHILD\n"
                 "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n",
       [](int task) { return task % 3 == 0 ? std::string() : std::to_string(task - 1); }}};
  for (const auto& [what, configuration, placeOf] : cases) {
    YcGantt chart(testLookWith(configuration));
    int count = 0;
    const auto bytesAfter = [&](int tasks) {
      for (const int last = count + tasks; count < last; ++count) {
        const std::string before = std::to_string(count - 1), id = std::to_string(count);
        chart.InsertNodeRecord({id, "Task", march(1), march(3), {}, {}, placeOf(count)});
        if (count > 0) chart.InsertLinkRecord({before, id});
        chart.DeleteNodeRecord({std::to_string(count - 20)});
        chart.EndLoading();
      }
      const auto used = mallinfo2();
      return static_cast<std::int64_t>(used.uordblks + used.hblkhd);
    };
    const std::int64_t before = bytesAfter(500);
    EXPECT_LT((bytesAfter(2000) - before) / 2000, 40) << what << ", in bytes for each";
  }
}

std::string squareOf(uint32_t color) {
  platform::Bitmap square(40, 40, platform::Bitmap::Format::rgb);
  square.clear(0xFFFFFFFF);  // the colour of the first pixel is transparent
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
    node.SetDataField(kTeam, file);
    node.Update();
    EXPECT_EQ(living.RenderPng(), fresh);
    before = fresh;
  }
}

}  // namespace
}  // namespace support
