// Who is overbooked, against a sum in whole tenths: shares and capacities come in tenths, of which
// no double has any but the halves.
#include <gtest/gtest.h>

#include <array>
#include <random>
#include <set>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;
using namespace std::chrono_literals;

// Days are counted from 0, which is the 1st of March, so index 27 is the 28th.
constexpr int kDays = 28;
// The index that the added field "Share" gets in the main table, asserted in the test, and also
// its place in a node record.
constexpr int kShare = 8;

// Writes 17 as "1.7" without a detour through a double. Meant for values from 0 up, as a negative
// one would put its sign behind the point.
std::string inTenths(int value) {
  return std::to_string(value / 10) + '.' + std::to_string(value % 10);
}

// The load of all tasks, on which a reserve stands, and a limit that comes and goes.
class Crew {
 public:
  // Uses the histogram of that name if there is one and creates it otherwise. The chart is kept by
  // reference, so it has to outlive the crew.
  Crew(YcGantt& chart, const std::string& name) : chart_(chart), name_(name) {
    const YcHistogramCollection histograms = chart.HistogramCollection();
    const YcHistogram given = histograms.HistogramByName(name);
    histogram_ = given ? given : histograms.CreateHistogram(name);
    histogram_.SetVisible(true);
    const YcCurveCollection curves = histogram_.CurveCollection();
    curves.CurveByName("Load").SetValencyDataFieldIndex(kShare);
    for (const char* const curve : {"Reserve", "Limit"}) {
      if (!curves.CurveByName(curve)) curves.Add(curve);
    }
    // The reserve stands on the load, so its height, and with it its overloads, include that of
    // the tasks.
    curves.CurveByName("Reserve").SetStackReferenceName("Load");
    for (const char* const curve : {"Load", "Reserve"}) {
      // Prefixing the crew's name gives each curve of each crew a calendar of its own, so an entry
      // made by the wrong curve shows up.
      chart.CalendarCollection().Add(name + curve);
      curves.CurveByName(curve).SetOverloadResultsCalendarName(name + curve);
    }
    setValues("Reserve", reserve_, 5);
    setValues("Limit", limit_, 20);
  }

  // One random step. Whatever it does to the chart is also noted in reserve_, limit_ or limited_,
  // from which check works out what to expect.
  void change(std::mt19937& dice) {
    // In tenths, so up to 5.9 for the limit; the reserve gets a quarter, at most 1.4.
    const int value = static_cast<int>(dice() % 60);
    switch (dice() % 6) {
      case 0:
        return setValues("Reserve", reserve_, value / 4);
      case 1:
        return setValues("Limit", limit_, value);
      case 2:
        // Hiding and showing again must bring back the same overloads, so there is nothing to
        // note.
        histogram_.SetVisible(false);
        return histogram_.SetVisible(true);
      case 3:
        // Whether the limit is drawn has no influence on who is overbooked, so check is not told.
        return histogram_.CurveCollection().CurveByName("Limit").SetVisible(value % 2 == 0);
      case 4:
        // Takes the limit away if the curve has one and gives it back if not.
        return limited_.count("Load") ? forget("Load") : obey("Load");
      default:
        return limited_.count("Reserve") ? forget("Reserve") : obey("Reserve");
    }
  }

  // Compares three strings with an x for each overbooked day: the sum in whole tenths, the walk
  // through the curve's overloads, and the closed days of its calendar. Expects one entry per day,
  // in tenths.
  void check(const std::array<int, kDays>& load) const {
    for (const std::string curve : {"Load", "Reserve"}) {
      std::string expected, found, closed;
      for (int day = 0; day < kDays; ++day) {
        const int height = load[day] + (curve == "Reserve" ? reserve_[day] : 0);
        // Just reaching the limit is allowed: 20 against 20 is no overload, 21 is. A curve without
        // a limit has none at all.
        expected += limited_.count(curve) && height > limit_[day] ? 'x' : '.';
      }
      found = closed = std::string(kDays, '.');
      const YcCurve own = histogram_.CurveCollection().CurveByName(curve);
      for (auto overload = own.GetFirstOverload(); overload; overload = own.GetNextOverload()) {
        // The end of an overload is exclusive. A day outside the 28 makes at() throw, so an
        // overload beyond them can't go unnoticed.
        for (DateTime day = overload->FromDate; day < overload->ToDate; day += 24h)
          found.at((day - march(1)) / 24h) = 'x';
      }
      const YcCalendar calendar = chart_.CalendarCollection().CalendarByName(name_ + curve);
      for (int day = 0; day < kDays; ++day) {
        // Asks at noon, the middle of the day, as the overloads begin and end at midnight.
        if (!calendar.IsWorktime(march(1 + day) + 12h)) closed[day] = 'x';
      }
      EXPECT_EQ(found, expected) << name_ << ' ' << curve;
      EXPECT_EQ(closed, expected) << name_ << ' ' << curve;
    }
  }

 private:
  // From a day in the middle on, another value.
  void setValues(const char* curve, std::array<int, kDays>& values, int value) {
    const YcCurve own = histogram_.CurveCollection().CurveByName(curve);
    own.Clear();
    for (int day = 0; day < kDays; ++day) {
      // Halved as a whole number, so 5 tenths become 2. Array and chart get the same rounded
      // value, which keeps the two in step.
      values[day] = day < 14 ? value : value / 2;
      own.SetValues(march(1 + day), inTenths(values[day]));
    }
  }
  void obey(const std::string& curve) {
    limited_.insert(curve);
    histogram_.CurveCollection().CurveByName(curve).SetFillReference2Name("Limit");
  }
  void forget(const std::string& curve) {
    limited_.erase(curve);
    histogram_.CurveCollection().CurveByName(curve).SetFillReference2Name("");
  }

  // The chart is shared by both crews. The arrays hold tenths per day, and limited_ the names of
  // the curves that have a limit at present.
  YcGantt& chart_;
  std::string name_;
  YcHistogram histogram_;
  std::array<int, kDays> reserve_{}, limit_{};
  std::set<std::string> limited_;
};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST(Overloads, AreThoseOfAnIndependentSum) {
  constexpr int kRuns = 6;
  // Without shuffling the seeds are 0 to 5 on each run. With it, the seed of the test program
  // picks another block of six: 3 gives 18 to 23.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    std::mt19937 dice(seed);
    YcGantt chart;
    const YcDataTableField field = chart.DataTableCollection()
                                       .DataTableByName("Maindata")
                                       .DataTableFieldCollection()
                                       .Add("Share");
    field.SetType(YcDataTableFieldType::ycDataTableFieldDoubleType);
    ASSERT_EQ(field.DataFieldIndex(), kShare);
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(1 + kDays));
    // Two crews over the same tasks, so that a change to one can be seen to leave the other alone.
    Crew crews[] = {{chart, "Load"}, {chart, "Crew"}};

    struct Task {
      int start, end, tenths;
    };
    std::array<Task, 8> tasks;
    const auto write = [&](int number) {
      Task& task = tasks[number];
      task.start = static_cast<int>(dice() % (kDays - 1));
      // The end is exclusive, at least a day after the start and at most 28, so the sum below
      // stays within its array.
      task.end = task.start + 1 + static_cast<int>(dice() % (kDays - task.start));
      task.tenths = 1 + static_cast<int>(dice() % 17);
      // Also creates the task the first time; later calls overwrite the record with the same
      // number.
      chart.UpdateNodeRecord({std::to_string(number),
                              "Task",
                              march(1 + task.start),
                              march(1 + task.end),
                              {},
                              {},
                              {},
                              {},
                              task.tenths / 10.0});
    };
    for (int number = 0; number < std::ssize(tasks); ++number) write(number);
    // Stops at the first failure, before further steps bury the state that caused it.
    for (int step = 0; step < 25 && !testing::Test::HasFailure(); ++step) {
      if (dice() % 2 == 0) write(static_cast<int>(dice() % tasks.size()));
      crews[dice() % 2].change(dice);
      // Added up from nothing in each step, so a mistake in the expected values can't carry over.
      std::array<int, kDays> load{};
      for (const Task& task : tasks) {
        for (int day = task.start; day < task.end; ++day) load[day] += task.tenths;
      }
      // Both are checked, though one at most was changed, as a new task concerns both and a change
      // to one must not reach the other.
      for (const Crew& crew : crews) crew.check(load);
    }
    ASSERT_FALSE(testing::Test::HasFailure()) << "seed " << seed;
  }
}

// Both have the third overbooked, and the crew the second, the tasks of all the tenth.
TEST(Overloads, OfAllCurvesThatNameIt_FillACalendar) {
  using Change = void (*)(YcGantt & chart, const YcHistogram& crew);
  // The lambdas capture nothing, so they convert to the plain function pointer. The closed days
  // are the 2nd, the 3rd and the 10th, in this order.
  const struct {
    const char* what;
    Change change;
    std::string closed;  // x for a closed day
  } cases[] = {
      {"nothing", [](auto&, auto&) {}, "xxx"},
      {"a crew that is hidden", [](auto&, auto& crew) { crew.SetVisible(false); }, "xxx"},
      {"a task that starts later",
       [](auto& chart, auto&) {
         // The load on the 2nd falls from 2 to 1, which the crew's limit of 1 allows.
         chart.UpdateNodeRecord({"2", "Task", march(3), march(5)});
       },
       ".xx"},
      {"no calendar",
       [](auto&, auto& crew) {
         crew.CurveCollection().CurveByName("Load").SetOverloadResultsCalendarName("");
       },
       ".xx"},
      {"no limit",
       [](auto&, auto& crew) {
         crew.CurveCollection().CurveByName("Load").SetFillReference2Name("");
       },
       ".xx"},
      {"no limit of a crew that is hidden",
       [](auto&, auto& crew) {
         crew.SetVisible(false);
         crew.CurveCollection().CurveByName("Load").SetFillReference2Name("");
       },
       ".xx"},
      {"a crew that has taken it anew while hidden, and no other limit",
       [](auto& chart, auto& crew) {
         crew.SetVisible(false);
         // Giving the calendar up removes the crew's entries, and taking it again while hidden
         // adds none. As the other curve then loses its limit, nothing is left closed.
         for (const char* const calendar : {"", "Shared"})
           crew.CurveCollection().CurveByName("Load").SetOverloadResultsCalendarName(calendar);
         const YcHistogram load = chart.HistogramCollection().HistogramByName("Load");
         load.CurveCollection().CurveByName("Load").SetFillReference2Name("");
       },
       "..."},
      {"a crew that was saved while it was hidden, and a task that starts later",
       [](auto& chart, auto& crew) {
         crew.SetVisible(false);
         const ScratchFolder folder;
         chart.ExportConfiguration(folder / "plan.ini");
         chart.ImportConfiguration(folder / "plan.ini");
         // The hidden crew keeps the overloads that were saved, which hold the 2nd and 3rd closed.
         // The visible histogram counts anew from this one task and gives the 10th free.
         chart.UpdateNodeRecord({"3", "Task", march(4), march(5)});  // the others have gone
       },
       "xx."},
      {"the same with an overload whose start can't be read",
       [](auto& chart, auto& crew) {
         crew.SetVisible(false);
         YcConfigurationStorage saved = chart.ConfigurationStorage();
         const std::string key = "\nOverloads=";
         // Looks for the list that starts on the 2nd, which is the crew's, and puts a pair with an
         // unreadable start in front. That pair must be skipped without an error event, and the
         // rest of the list still count.
         saved.Configuration.insert(saved.Configuration.find(key + "02.03") + key.size(),
                                    "soon,03.03.2027;00:00:00;,");
         chart = YcGantt(saved);
         chart.YcErrorOccurred([](auto& error) { ADD_FAILURE() << error.Text; });
         chart.UpdateNodeRecord({"3", "Task", march(4), march(5)});
       },
       "xx."},
      {"no curve", [](auto&, auto& crew) { crew.CurveCollection().Remove("Load"); }, ".xx"},
      {"no curve that names it",
       [](auto& chart, auto& crew) {
         crew.CurveCollection().Remove("Load");
         chart.HistogramCollection().HistogramByName("Load").CurveCollection().Remove("Load");
       },
       "..."},
      {"no histogram",
       [](auto& chart, auto&) { chart.HistogramCollection().DeleteHistogram("Crew"); }, ".xx"},
  };
  for (const auto& c : cases) {
    YcGantt chart;
    chart.CalendarCollection().Active().Clear();
    // The ID is also the day of the start, so the load is 1, 2 and 3 on the 1st, 2nd and 3rd, and
    // 0 from the 5th on.
    for (const char* const id : {"1", "2", "3"})
      chart.InsertNodeRecord({id, "Task", march(id[0] - '0'), march(5)});
    chart.EndLoading();
    chart.CalendarCollection().Add("Shared");
    const YcHistogramCollection histograms = chart.HistogramCollection();
    histograms.CreateHistogram("Crew");
    // On the 10th no task is left, but a limit of -1 lies below even a load of 0, so the tasks of
    // all are overbooked there. The crew's limit stays at 1.
    for (const auto& [name, capacity, later] :
         {std::tuple("Load", "2", "-1"), {"Crew", "1", "1"}}) {
      histograms.HistogramByName(name).SetVisible(true);
      const YcCurveCollection curves = histograms.HistogramByName(name).CurveCollection();
      const YcCurve limit = curves.Add("Limit");
      limit.SetValues(march(1), capacity);
      limit.SetValues(march(10), later);
      limit.SetValues(march(11), capacity);
      curves.CurveByName("Load").SetFillReference2Name("Limit");
      // Both curves write to the same calendar, so a day has to stay closed as long as one of them
      // still has it overbooked.
      curves.CurveByName("Load").SetOverloadResultsCalendarName("Shared");
    }
    c.change(chart, histograms.HistogramByName("Crew"));
    // Looked up after the change, since one of the cases replaces the whole chart.
    const YcCalendar shared = chart.CalendarCollection().CalendarByName("Shared");
    std::string closed;
    for (const int day : {2, 3, 10}) closed += shared.IsWorktime(march(day)) ? '.' : 'x';
    EXPECT_EQ(closed, c.closed) << c.what;
  }
}

}  // namespace
}  // namespace gantt
