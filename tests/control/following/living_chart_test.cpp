// What follows a change: rows, curves, files and the time scale of a chart that visitors, programs
// and handlers have worked on are those of a new one with the same configuration and records.

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <memory>
#include <random>
#include <vector>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

constexpr const char* kCopy = "67";
constexpr const char* kPaste = "86";
constexpr const char* kCut = "88";

struct Variant {
  const char* name;
  std::string configuration;
  bool has(const char* key) const { return configuration.find(key) != std::string::npos; }
};

void PrintTo(const Variant& variant, std::ostream* out) { *out << variant.name; }

class Plan {
 public:
  explicit Plan(const Variant& variant)
      : chart(testLookWith(variant.configuration)),
        isOutline(variant.has("GroupingOn") && !variant.has("Arrangement")),
        savesOrder(!variant.has("StructureType") && !variant.has("Arrangement")),
        namesParents_(variant.has("PARENT-CHILD")),
        countsLevels_(variant.has("LEVEL\n")) {
    chart.YcErrorOccurred([](YcErrorOccurredEventArgs& error) {
      if (error.Text != "Project has cycled links!") ADD_FAILURE() << error.Text;
    });
    chart.SetSize(900, 640);
    const YcFilterSubCondition open = chart.FilterCollection().Add("Open").AddSubCondition(-1);
    open.SetDataFieldIndex(kDone);
    open.SetOperator(YcOperator::ycIntLessOrEqual);
    open.SetComparisonValueAsString("50");
    for (int i = 0; i < 9; ++i) chart.InsertNodeRecord(newRecord());
    for (int i = 0; i < 3; ++i) link();
    chart.EndLoading();
  }

  YcGantt chart{testLook()};
  const bool isOutline;
  const bool savesOrder;  // else the rows of a new chart have that of the records
  std::mt19937 dice;

  int upTo(int last) { return static_cast<int>(dice() % (last + 1)); }
  bool heads() { return upTo(1) == 1; }
  template <class T>
  T oneOf(std::initializer_list<T> values) {
    return values.begin()[dice() % values.size()];
  }

  YcNode anyNode() {
    const YcNodeCollection nodes = chart.NodeCollection();
    if (nodes.Count() == 0) return chart.UpdateNodeRecord(newRecord());
    return *std::next(nodes.begin(), upTo(nodes.Count() - 1));
  }

  FieldValue anyPlace() {
    if (countsLevels_) return std::to_string(1 + upTo(2));
    const YcNode node = anyNode();
    return namesParents_ ? (upTo(3) == 0 ? "" : node.ID()) : node.DataField(kCode);
  }

  // At the end, where it becomes nobody's parent.
  std::string topPlace() const { return countsLevels_ ? "1" : namesParents_ ? "" : "99"; }

  FieldValues newRecord() {
    while (chart.NodeByID(std::to_string(100 + count_))) ++count_;  // that of a copy
    const int number = count_++;
    const int start = 1 + upTo(30);
    const int length = upTo(9);
    const std::string place =
        countsLevels_   ? std::to_string(1 + number % 3)
        : namesParents_ ? number % 3 ? std::to_string(100 + number / 3 * 3) : ""
        : number % 3    ? std::to_string(number / 3 + 1) + '.' + std::to_string(number % 3)
                        : std::to_string(number / 3 + 1);
    return {std::to_string(100 + number),
            "Task " + std::to_string(number),
            march(start),
            march(start + length),
            length,
            upTo(100),
            place,
            std::string{'T', char('a' + upTo(2))}};
  }

  void insert() { chart.InsertNodeRecord(newRecord()); }

  // From an older node to a younger one, so that there is no cycle.
  void link() {
    std::string from = anyNode().ID(), to = anyNode().ID();
    if (from == to) return;
    if (from > to) std::swap(from, to);
    chart.UpdateLinkRecord({from, to, "FS", upTo(2)});
  }

  void write(NodeField field, const FieldValue& value) {
    const YcNode node = anyNode();
    node.SetDataField(field, value);
    node.Update();
  }

  void changeDates() {
    const YcNode node = anyNode();
    const int start = 1 + upTo(40);
    const int length = upTo(6);
    node.SetDataField(kStart, march(start));
    node.SetDataField(kEnd, march(start + length));
    node.SetDataField(kDuration, length);
    node.Update();
  }

  void updateRecord() {
    FieldValues values = anyNode().AllData();
    if (heads()) values[kCode] = anyPlace();
    if (heads()) values[kDone] = upTo(100);
    values[kStart] = march(1 + upTo(30));
    chart.UpdateNodeRecord(values);
  }

  void show(const char* filter) {
    if (isOutline) return;
    chart.SetDataFilter(chart.FilterCollection().FilterByName(filter));
  }

  void post(YcRequest fields) {
    YcRequest request;
    for (const auto& [name, value] : fields) request[chart.ID() + '.' + name] = value;
    chart.HandleRequest(request);
  }

  // In time only: the order of the rows is not saved.
  void drag(int x, int y, int by) {
    post({{"cmd", "mouseldown"}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
    post({{"cmd", "mouselup"}, {"x", std::to_string(x + by)}, {"y", std::to_string(y)}});
  }
  void drag() { drag(upTo(900), 48 + upTo(400), upTo(300) - 150); }
  // By the end of its bar; the scheduler would put a whole one back.
  void stretch(const std::string& id) {
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    const auto end = chart.NodeByID(id).GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                          YcNodeReferencePoint::ycNRPCenterRight);
    drag(diagram.Left + end->X - 1, diagram.Top + end->Y, 60);
  }

  void stretchAnd(const std::string& id,
                  const std::function<void(YcNodeModifyingEventArgs&)>& answer) {
    chart.YcNodeModifying([=](YcNodeModifyingEventArgs& event) {
      if (event.Node.ID() == id) answer(event);
    });
    stretch(id);
  }

  void press(const char* key) { post({{"cmd", "key"}, {"key", key}, {"control", "1"}}); }
  void paste() {
    if (countsLevels_) return;  // a file has the copies behind all others
    for (const YcNode& node : chart.NodeCollection()) node.SetMarked(upTo(4) == 0);
    press(heads() ? kCopy : kCut);
    press(kPaste);
  }

  void typeIntoCell() {
    const int y = 60 + upTo(300), x = 10 + upTo(350);
    for (int click = 0; click < 2; ++click)
      post({{"cmd", "click"}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
    post({{"cmd", "refresh"}, {"value", oneOf({"7", "12.03.27", "New", "1.1"})}});
  }

 private:
  const bool namesParents_;
  const bool countsLevels_;
  int count_ = 0;
};

struct Change {
  const char* name;
  void (*make)(Plan&);
};

#define CHANGE(name, ...)                 \
  {                                       \
    name, [](Plan& plan) { __VA_ARGS__; } \
  }

// clang-format off
constexpr Change kChanges[] = {
    CHANGE("insert", plan.insert()),
    CHANGE("insert three", for (int i = 0; i < 3; ++i) plan.insert()),
    CHANGE("insert by updating", plan.chart.UpdateNodeRecord(plan.newRecord())),
    CHANGE("end loading", plan.chart.EndLoading()),
    CHANGE("dates", plan.changeDates()),
    CHANGE("dates", plan.changeDates()),
    CHANGE("record", plan.updateRecord()),
    CHANGE("record", plan.updateRecord()),
    CHANGE("no end", plan.write(kEnd, {})),
    CHANGE("done", plan.write(kDone, plan.upTo(100))),
    CHANGE("name", plan.write(kName, std::string(plan.upTo(30), 'n'))),
    CHANGE("place", plan.write(kCode, plan.anyPlace())),
    CHANGE("indent", plan.anyNode().OutlineIndent()),
    CHANGE("outdent", plan.anyNode().OutlineOutdent()),
    CHANGE("delete", plan.anyNode().Delete()),
    CHANGE("link", plan.link()),
    CHANGE("drag", plan.drag()),
    CHANGE("drag", plan.drag()),
    CHANGE("paste", plan.paste()),
    CHANGE("cell", plan.typeIntoCell()),
    CHANGE("filter", plan.show("Milestones")),
    CHANGE("filter", plan.show("Open")),
    CHANGE("no filter", plan.chart.SetDataFilter({})),
    CHANGE("other filter", plan.chart.FilterCollection().FilterByName("Open").SubCondition(0)
                               .SetComparisonValueAsString(std::to_string(plan.upTo(100)))),
    CHANGE("histogram", plan.chart.HistogramCollection().HistogramByIndex(0).SetVisible(plan.heads())),
    CHANGE("suspend", plan.chart.SuspendUpdate(true)),
    CHANGE("resume", plan.chart.SuspendUpdate(false)),
    CHANGE("write directly", plan.chart.SetDirectDataWritingModeEnabled(plan.heads())),
    CHANGE("group", if (plan.isOutline) plan.chart.GroupNodes(false), plan.chart.GroupNodes(true)),
    CHANGE("draw", plan.chart.RenderPng()),
    CHANGE("day off", plan.chart.CalendarCollection().Active().AddNonWorkInterval(
                          march(plan.upTo(30)), march(31));
                      plan.chart.CalendarCollection().Active().Update()),
};
// clang-format on

// Each has dice of its own, so that it does about the same without the steps before it.
struct Step {
  const Change* change;
  uint32_t seed;
  enum Who { program, handler, refusal, correction } who;  // the others wait for the next question

  void take(Plan& plan) const {
    plan.dice.seed(seed);
    try {
      change->make(plan);
    } catch (const YcPrimaryKeyNotUniqueException&) {
    } catch (const YcOutOfRangeException&) {      // what was typed is no date
    } catch (const YcObjectDisposedException&) {  // a handler has deleted the node
    }
  }
};

void takeAll(Plan& plan, const std::vector<Step>& steps) {
  const auto waiting = std::make_shared<std::deque<Step>>();
  const auto answer = [&plan, waiting](auto& question) {
    if (waiting->empty()) return;
    const Step step = waiting->front();
    waiting->pop_front();
    if (step.who == Step::handler) return step.take(plan);
    if (step.who == Step::refusal) {
      question.ReturnStatus = YcReturnStatus::ycRetStatFalse;
    } else {
      question.Node.SetDataField(kEnd, march(step.seed % 40));
    }
  };
  plan.chart.SetEventsSecurityCheck(false);
  plan.chart.YcNodeModifying(answer);
  plan.chart.YcNodeCreating(answer);
  for (const Step& step : steps)
    step.who != Step::program ? waiting->push_back(step) : step.take(plan);
  waiting->clear();
}

std::string recordsOf(YcGantt& chart) {
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  return readBytes(folder / "plan.csv");
}

std::string loadOf(const YcGantt& chart) {
  const YcHistogram histogram = chart.HistogramCollection().HistogramByIndex(0);
  std::string values;
  for (int day = -5; histogram.Visible() && day < 60; ++day) {
    const auto load = histogram.CurveCollection().CurveByName("Load").GetValues(
        march(day) + std::chrono::hours(12));
    values += std::to_string(load ? load->LeftValue : 0) + ' ';
  }
  return values;
}

std::string scaleOf(const YcGantt& chart) {
  const auto dayOf = [](DateTime date) {
    return std::to_string((date - march(1)) / std::chrono::hours(24));
  };
  return dayOf(chart.VisibleProjectStart()) + " to " + dayOf(chart.VisibleProjectEnd());
}

std::string pictureOf(YcGantt& chart) {
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(false);
  for (const YcGroup& group : chart.GroupCollection()) group.SetMarked(false);
  chart.SetSize(900, 640);
  chart.ScrollToDate(march(5), YcHorizontalAlignment::ycLeftAligned);
  return chart.RenderPng();
}

// In what a chart differs from a new one with its configuration and its records.
std::string differencesOf(Plan& plan) {
  YcGantt& living = plan.chart;
  living.SuspendUpdate(false);
  living.EndLoading();
  if (!plan.isOutline) living.SortNodes();
  const YcFilter filter = living.DataFilter();

  const ScratchFolder folder;
  living.Save(folder / "plan.csv");
  YcGantt fresh(living.ConfigurationStorage());
  fresh.SetSize(900, 640);
  fresh.Open(folder / "plan.csv");
  std::string text;
  const auto compare = [&](const char* what, const auto& look) {
    const std::string ofLiving = look(living), ofFresh = look(fresh);
    if (ofLiving != ofFresh) text += std::string(what) + ":\n" + ofLiving + "\n" + ofFresh + "\n";
  };
  compare("records", recordsOf);
  if (filter) fresh.SetDataFilter(fresh.FilterCollection().FilterByName(filter.Name()));
  compare("load", loadOf);

  // The next loading fits the time scale, unless a filter hides something.
  FieldValues last = plan.newRecord();
  last[kCode] = plan.topPlace();
  for (YcGantt* const chart : {&living, &fresh}) {
    if (filter) chart->SetDataFilter({});
    chart->InsertNodeRecord(last);
    chart->EndLoading();
  }
  compare("load after loading", loadOf);
  compare("time scale", scaleOf);
  if (plan.savesOrder && pictureOf(living) != pictureOf(fresh)) text += "pictures\n";
  return text;
}

std::string differencesAfter(const Variant& variant, const std::vector<Step>& steps) {
  Plan plan(variant);
  takeAll(plan, steps);
  return differencesOf(plan);
}

// Leaves out every step without which the two still differ.
std::string explainFailure(const Variant& variant, std::vector<Step> steps) {
  for (std::size_t index = steps.size(); index-- > 0;) {
    std::vector<Step> fewer = steps;
    fewer.erase(fewer.begin() + index);
    if (!differencesAfter(variant, fewer).empty()) steps = fewer;
  }
  constexpr const char* kBy[] = {"", " in a handler", " refused", " corrected"};
  std::string text;
  for (const Step& step : steps)
    text += std::string(" <") + step.change->name + kBy[step.who] + '>';
  return text + '\n' + differencesAfter(variant, steps);
}

const std::string kBase =
    "[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n[HISTOGRAM_1]\nVisible=YES\n";
const std::string kOutline = kBase + "[Grouping]\nGroupingOn=YES\n";

const Variant kVariants[] = {
    {"Flat", kBase + "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
    {"Codes", kOutline},
    {"Parents", kOutline +
                    "[Parameter]\nStructureType=PARENT-CHILD\n"
                    "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n"},
    {"Levels", kOutline + "[Parameter]\nStructureType=LEVEL\n[EncryptedDataFieldIDs]\nIF_SC2=6\n"},
    {"Scheduled", kOutline + "[BarMenuItems]\nAutoSchedule=YES\n"
                             "[Scheduler]\nScheduleStart=01.03.2027;00:00:00;\n"},
    {"Teams", kBase + "[Grouping]\nGroupingOn=YES\nArrangement=1\n"
                      "[NodeLevel_1]\nSortGroupsBy=YES:0/A\n"},
};

class LivingChart : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(LivingChart, IsLikeANewOne) {
  constexpr int kRuns = 4;
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    std::mt19937 dice(seed);
    std::vector<Step> steps(25);
    for (Step& step : steps) {
      step = {&kChanges[dice() % std::size(kChanges)], uint32_t(dice()),
              dice() % 4 == 0 ? Step::Who(1 + dice() % 3) : Step::program};
      // What is refused or changed during a scheduling run waits for the next one.
      if (GetParam().has("AutoSchedule")) step.who = Step::program;
    }
    ASSERT_TRUE(differencesAfter(GetParam(), steps).empty())
        << "seed " << seed << explainFailure(GetParam(), steps);
  }
}

// What once did.
TEST(FormerFaults, MakeNoDifference) {
  const struct {
    const char* what;
    void (*change)(Plan& plan);
  } cases[] = {
      {"a task comes just before the histogram is shown",
       [](Plan& plan) {
         const YcHistogram histogram = plan.chart.HistogramCollection().HistogramByIndex(0);
         histogram.SetVisible(false);
         plan.insert();
         histogram.SetVisible(true);
       }},
      {"a handler shortens a task that is outdented",
       [](Plan& plan) {
         plan.chart.YcNodeModifying([](auto& event) { event.Node.SetDataField(kDuration, 1); });
         plan.chart.NodeByID("102").OutlineOutdent();
       }},
      {"a handler deletes the task that is stretched",
       [](Plan& plan) { plan.stretchAnd("102", [](auto& event) { event.Node.Delete(); }); }},
      {"a handler gives the task that is stretched another ID",
       [](Plan& plan) {
         plan.chart.UpdateLinkRecord({"102", "105"});
         plan.stretchAnd("102", [](auto& event) { event.Node.SetDataField(kId, "500"); });
       }},
      {"a handler gives it the ID of another task",
       [](Plan& plan) {
         plan.stretchAnd("102", [](auto& event) { event.Node.SetDataField(kId, "105"); });
       }},
      {"a handler lengthens another task, and refuses the stretching",
       [](Plan& plan) {
         plan.chart.UpdateLinkRecord({"102", "105"});
         plan.chart.EndLoading();
         plan.stretchAnd("108", [&plan](auto& event) {
           const YcNode other = plan.chart.NodeByID("102");
           other.SetDataField(kDuration, 9);
           other.Update();
           event.ReturnStatus = YcReturnStatus::ycRetStatFalse;
         });
         EXPECT_EQ(plan.chart.NodeByID("102").DataField(kDuration), FieldValue(9));
       }},
      {"a handler adds a task while others are pasted",
       [](Plan& plan) {
         plan.chart.YcNodeCreating([&plan, isFirst = true](auto&) mutable {
           if (std::exchange(isFirst, false)) plan.insert();
         });
         plan.chart.NodeByID("102").SetMarked(true);
         plan.press(kCopy);
         plan.press(kPaste);
         EXPECT_EQ(plan.chart.NodeCollection().Count(), 11);
       }},
  };
  for (const Variant& variant : kVariants) {
    for (const auto& [what, change] : cases) {
      SCOPED_TRACE(std::string(variant.name) + ": " + what);
      Plan plan(variant);
      change(plan);
      plan.chart.YcNodeModifying({});
      plan.chart.YcNodeCreating({});
      EXPECT_EQ(differencesOf(plan), "");
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Trust, LivingChart, testing::ValuesIn(kVariants),
                         [](const auto& info) { return info.param.name; });

}  // namespace
}  // namespace support
