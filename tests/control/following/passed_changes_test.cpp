// Two people work on one plan, each with a control of his own: what one changes is passed on to the
// other as docs/deployment.md says. Then both have the same dates, and a value that somebody wrote
// is the one that is stored.

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

#include "control/dialogs/dialog_host.h"
#include "support/control/plans.h"
#include "support/ui/grids.h"

namespace support::passing {
namespace {

using namespace gantt;
using namespace std::chrono_literals;
using controls::Key;

// The flags combine. With isOutline some tasks are phases whose dates come from the tasks below
// them, and with hasHandler a handler may overwrite what a step has written, so in both cases
// faultAfter compares only the two controls and not the written values.
struct Variant {
  const char* name;
  bool isOutline = false;
  bool countsHours = false;
  bool hasHandler = false;
};

void PrintTo(const Variant& variant, std::ostream* out) { *out << variant.name; }

std::string textOf(const FieldValue& value) {
  if (const auto* const date = std::get_if<DateTime>(&value)) {
    // Whole hours since march(0), split into days and the rest: march(15) + 14h is 374 hours and
    // gives "15:14", while a date at midnight gives only the day.
    const auto hours = (*date - march(0)) / 1h;
    return std::to_string(hours / 24) + (hours % 24 ? ":" + std::to_string(hours % 24) : "");
  }
  const int* const number = std::get_if<int>(&value);
  return number                  ? std::to_string(*number)
         : value == FieldValue() ? "-"
                                 : std::get<std::string>(value);
}

// The steps change mine alone. The ids of changed and deleted tasks are gathered in changed_ and
// gone_, and passOn brings yours up to date from them. Then datesOf has to give the same text for
// both.
class SharedPlan {
 public:
  explicit SharedPlan(const Variant& variant)
      : mine(configurationOf(variant)), yours(configurationOf(variant)) {
    for (YcGantt* const chart : {&mine, &yours}) {
      chart->SetSize(1300, 500);
      const YcCalendar calendar = chart->CalendarCollection().Active();
      calendar.AddNonWorkInterval(march(16), march(18));
      calendar.Update();
      for (int i = 0; i < 8; ++i) chart->InsertNodeRecord(firstRecord(i));
      chart->EndLoading();
      chart->SetVisibleProjectStart(march(-20));
      chart->SetVisibleProjectEnd(march(70));
      if (variant.isOutline) chart->GroupNodes(true);
    }
    // Only the id is noted. The values are read from the task when passOn runs, so several changes
    // to it arrive as one record with its last state.
    mine.YcNodeModified([this](auto& event) { note(event.Node.ID()); });
    if (variant.hasHandler) {
      // In about one change of three the handler replaces a field by a random value, drawn from
      // the same dice as the step, so a seed repeats its part as well.
      mine.YcNodeModifying([this](auto& event) {
        const int field = oneOf({kStart, kEnd, kDuration, kName});
        if (upTo(2) == 0) event.Node.SetDataField(field, anyValue(field));
      });
    }
  }

  YcGantt mine, yours;

  // What the step has written for a task, by field. Empty where somebody else has a say.
  std::vector<std::pair<int, FieldValue>> written;
  // The id that choose found last. faultAfter looks up the stored values under it, so a step that
  // chooses two tasks must choose the one it writes last.
  std::string node;

  int upTo(int last) { return static_cast<int>(dice() % (last + 1)); }
  template <class T>
  T oneOf(std::initializer_list<T> values) {
    return values.begin()[dice() % values.size()];
  }
  // faultAfter seeds it anew for each step. So a step starts from the same numbers when others
  // before it are left out, on which explainFault relies.
  std::mt19937 dice;

  FieldValue anyValue(int field) {
    if (field == kName) return "Name " + std::to_string(upTo(9));
    if (upTo(5) == 0) return {};
    if (field == kDuration) return upTo(9);
    return march(1 + upTo(30)) + (upTo(2) ? 0h : std::chrono::hours(upTo(23)));
  }

  void writeFields(std::initializer_list<int> fields) {
    const YcNode task = choose();
    for (const int field : fields) {
      written.emplace_back(field, anyValue(field));
      task.SetDataField(field, written.back().second);
    }
    task.Update();
  }

  // All three values are those of another task, which agree.
  void writeRecord() {
    const YcNode other = choose();
    const YcNode task = choose();
    FieldValues values = task.AllData();
    // The two draws are equal in three of nine cases, and then the whole set comes from the other
    // task. Otherwise two fields get random values and the third is sent as it was: with kStart
    // and kDuration drawn, the former end goes along although it may not fit.
    const int one = oneOf({kStart, kEnd, kDuration}), two = oneOf({kStart, kEnd, kDuration});
    for (const int field : {kStart, kEnd, kDuration}) {
      const FieldValue former = values[field];
      if (one == two) {
        values[field] = other.DataField(field);
      } else if (field == one || field == two) {
        values[field] = anyValue(field);
      }
      // A value that is sent unchanged does not count as written, so the control may work it out
      // anew from the other two.
      if (values[field] != former) written.emplace_back(field, values[field]);
    }
    upTo(1) ? task.SetAllData(values) : void(mine.UpdateNodeRecord(values));
  }

  void typeIntoCell() {
    const auto [column, field] =
        oneOf<std::pair<int, int>>({{230, kStart}, {300, kEnd}, {370, kDuration}});
    // Nothing is added to written here, nor in the dialog or by a drag, so these steps are checked
    // only by comparing both controls.
    const int y = at(choose(), YcNodeReferencePoint::ycNRPCenterCenter).Y;
    for (int click = 0; click < 2; ++click) post("click", column, y);
    mine.HandleRequest({{"gantt.cmd", "refresh"}, {"gantt.value", typed(field)}});
  }

  // What is refused keeps the dialog open until the user gives up: an end before the start, and
  // some of what the handler makes of a change. The dates of a phase can't be edited there.
  void editInDialog() {
    const YcNode task = choose();
    controls::Desktop& desktop = detail::DnSessionContent::of(mine)->dialogHost().desktop;
    Script user(desktop);
    const int field = oneOf({kStart, kEnd, kDuration});
    const int row = field == kStart ? 6 : field == kEnd ? 3 : 2;  // they are sorted by name
    user.clickAt(cellUnder(desktop, u"Values", row)).key(controls::keyOf('A'), {.control = true});
    // The fixed end lies after each start that typed can give, of which the latest is 28 March. It
    // is used three times in four; a random end may come before the start and be refused.
    const std::string text = field == kEnd && upTo(3) ? "20.05.27" : typed(field);
    if (text.empty()) user.key(Key::remove);
    user.type(app::fromUtf8(text)).click(u"OK").leave();
    mine.EditNode(task);
    user.play();
  }

  void drag() {
    using enum YcNodeReferencePoint;
    const YcPoint bar = at(choose(), oneOf({ycNRPCenterLeft, ycNRPCenterCenter, ycNRPCenterRight}));
    post("mouseldown", bar.X, bar.Y);
    post("mouselup", bar.X + upTo(120) - 60, bar.Y);
  }

  void step(bool indents) { indents ? choose().OutlineIndent() : choose().OutlineOutdent(); }

  // What the program itself deletes and inserts raises no events.
  void comeOrGo() {
    // The index runs from 1 to 7, so task "1" is never deleted here and choose finds at least that
    // one.
    const int index = 1 + upTo(6);
    const std::string id = std::to_string(index + 1);
    if (const YcNode task = mine.NodeByID(id)) {
      if (task.Delete()) gone_.push_back(id);
      return;
    }
    mine.UpdateNodeRecord(firstRecord(index));
    mine.EndLoading();
    note(id);
  }

  void passOn() {
    yours.SuspendUpdate(true);
    // Deletions go first. A task that was deleted and inserted again since the last call is in
    // both lists, and in the other order it would be lost from yours.
    for (const std::string& id : std::exchange(gone_, {})) {
      if (const YcNode task = yours.NodeByID(id)) task.Delete();
    }
    for (const std::string& id : std::exchange(changed_, {})) {
      if (const YcNode task = mine.NodeByID(id)) yours.UpdateNodeRecord(task.AllData());
    }
    yours.SuspendUpdate(false);
  }

  std::string datesOf(const YcGantt& chart) const {
    std::string text;
    for (int i = 0; i < 8; ++i) {
      const YcNode task = chart.NodeByID(std::to_string(i + 1));
      // A missing task has no line, so the texts also differ when only one control has it.
      if (!task) continue;
      const FieldValues values = task.AllData();
      for (const int field : {kId, kStart, kEnd, kDuration, kCode})
        text += textOf(values[field]) + (field == kCode ? "\n" : " ");
    }
    return text;
  }

 private:
  static YcConfigurationStorage configurationOf(const Variant& variant) {
    return testLookWith(std::string("[Parameter]\nBARShowInPlaceEditorOnTable=YES\n"
                                    "[Table_1_Format_2]\nFields=1,2,3,4\n") +
                        (variant.countsHours ? "[ProjectData]\nTimeUnit=YC_HOUR\n" : ""));
  }

  static FieldValues firstRecord(int i) {
    // For i = 7 this gives march(22), a length of 60 hours, which is no whole number of days, and
    // the code "3.1", so task "8" lies below task "7", whose code is "3".
    const DateTime start = march(1 + 7 * (i % 4));
    const std::string code = std::to_string(i / 3 + 1) + (i % 3 ? "." + std::to_string(i % 3) : "");
    return {std::to_string(i + 1), "Task", start, start + (i % 4 == 3 ? 60h : 96h), {}, {}, code};
  }

  void note(const std::string& id) {
    std::erase(changed_, id);
    changed_.push_back(id);
  }

  YcNode choose() {
    do node = std::to_string(1 + upTo(7));
    while (!mine.NodeByID(node));
    return mine.NodeByID(node);
  }

  YcPoint at(const YcNode& task, YcNodeReferencePoint point) const {
    // The place of a task counts from the corner of the diagram, while the requests take points of
    // the whole control, so the corner is added. Without a place the point is 0, 0.
    const YcRect diagram = mine.ComponentRect(YcComponentType::ycDiagramComponent);
    const auto place = task.GetPositionInView(YcViewReferencePoint::ycVRPTopLeft, point);
    return place ? YcPoint{diagram.Left + place->X, diagram.Top + place->Y} : YcPoint{};
  }

  std::string typed(int field) {
    if (upTo(5) == 0) return {};
    return field == kDuration ? std::to_string(upTo(9)) : std::to_string(1 + upTo(28)) + ".03.27";
  }

  void post(const char* command, int x, int y) {
    mine.HandleRequest(
        {{"gantt.cmd", command}, {"gantt.x", std::to_string(x)}, {"gantt.y", std::to_string(y)}});
  }

  std::vector<std::string> gone_, changed_;
};

struct Change {
  const char* name;
  void (*make)(SharedPlan&);
};

// clang-format off
constexpr Change kChanges[] = {
    {"start", [](SharedPlan& plan) { plan.writeFields({kStart}); }},
    {"end", [](SharedPlan& plan) { plan.writeFields({kEnd}); }},
    {"duration", [](SharedPlan& plan) { plan.writeFields({kDuration}); }},
    {"start and end", [](SharedPlan& plan) { plan.writeFields({kStart, kEnd}); }},
    {"start and duration", [](SharedPlan& plan) { plan.writeFields({kStart, kDuration}); }},
    {"end and duration", [](SharedPlan& plan) { plan.writeFields({kEnd, kDuration}); }},
    {"name", [](SharedPlan& plan) { plan.writeFields({kName}); }},
    {"record", [](SharedPlan& plan) { plan.writeRecord(); }},
    {"record", [](SharedPlan& plan) { plan.writeRecord(); }},
    {"cell", [](SharedPlan& plan) { plan.typeIntoCell(); }},
    {"cell", [](SharedPlan& plan) { plan.typeIntoCell(); }},
    {"dialog", [](SharedPlan& plan) { plan.editInDialog(); }},
    {"drag", [](SharedPlan& plan) { plan.drag(); }},
    {"drag", [](SharedPlan& plan) { plan.drag(); }},
    {"task", [](SharedPlan& plan) { plan.comeOrGo(); }},
    {"indent", [](SharedPlan& plan) { plan.step(true); }},
    {"outdent", [](SharedPlan& plan) { plan.step(false); }},
};
// clang-format on

// Some come in runs, and are passed on together.
struct Step {
  const Change* change;
  uint32_t seed;
  bool endsRun;
};

// What is wrong after these steps; empty when all is well.
std::string faultAfter(const Variant& variant, const std::vector<Step>& steps) {
  SharedPlan plan(variant);
  bool isInRun = false;
  for (const Step& step : steps) {
    plan.dice.seed(step.seed);
    plan.written.clear();
    // Only the first step of a run suspends. With endsRun false, false, true, the first does so,
    // the second finds isInRun set, and the third still changes its task before the updates go on.
    // A single step that ends its own run is never suspended.
    if (!step.endsRun && !std::exchange(isInRun, true)) plan.mine.SuspendUpdate(true);
    bool isRefused = false;
    try {
      step.change->make(plan);
    } catch (const YcOutOfRangeException&) {  // such as an end before the start
      isRefused = true;
    }
    if (!variant.isOutline && !variant.hasHandler && !isRefused) {
      for (const auto& [field, value] : plan.written) {
        const FieldValue stored = plan.mine.NodeByID(plan.node).DataField(field);
        if (stored != value) return "written " + textOf(value) + ", stored " + textOf(stored);
      }
    }
    if (!step.endsRun) continue;
    // The suspended updates must take effect before passOn reads the values of mine.
    if (std::exchange(isInRun, false)) plan.mine.SuspendUpdate(false);
    try {
      plan.passOn();
    } catch (const YcOutOfRangeException& refusal) {
      // What mine has accepted, yours must accept as well, so a refusal here is a fault, unlike
      // one of the step itself.
      return plan.datesOf(plan.mine) + "is refused: " + refusal.what();
    }
    const std::string ofMine = plan.datesOf(plan.mine), ofYours = plan.datesOf(plan.yours);
    if (ofMine != ofYours) return ofMine + "passed on:\n" + ofYours;
  }
  return {};
}

std::string explainFault(const Variant& variant, std::vector<Step> steps) {
  // Going from the end keeps the lower indices valid after a step is dropped. Each step is left
  // out once and stays out if there is still a fault, be it another one than before.
  for (std::size_t index = steps.size(); index-- > 0;) {
    std::vector<Step> fewer = steps;
    fewer.erase(fewer.begin() + index);
    if (!faultAfter(variant, fewer).empty()) steps = fewer;
  }
  std::string text;
  for (const Step& step : steps)
    text += std::string(" <") + step.change->name + (step.endsRun ? ">" : ">,");
  return text + '\n' + faultAfter(variant, steps);
}

class RandomChanges : public testing::TestWithParam<Variant> {};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST_P(RandomChanges, LeadToTheSameDates) {
  constexpr int kRuns = 5, kSteps = 20;
  // Without shuffling the seeds are 0 to 4. With a random seed of 7 they are 35 to 39, so repeated
  // runs with other random seeds do not overlap.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    std::mt19937 dice(seed);
    std::vector<Step> steps(kSteps);
    for (Step& step : steps)
      step = {&kChanges[dice() % std::size(kChanges)], uint32_t(dice()), dice() % 4 != 0};
    ASSERT_TRUE(faultAfter(GetParam(), steps).empty())
        << "seed " << seed << explainFault(GetParam(), steps);
  }
}

INSTANTIATE_TEST_SUITE_P(PassedChanges, RandomChanges,
                         testing::Values(Variant{.name = "Days"},
                                         Variant{.name = "Hours", .countsHours = true},
                                         Variant{.name = "Handler", .hasHandler = true},
                                         Variant{.name = "Outline", .isOutline = true},
                                         Variant{.name = "OutlineInHours",
                                                 .isOutline = true,
                                                 .countsHours = true,
                                                 .hasHandler = true}),
                         [](const auto& info) { return std::string(info.param.name); });

// What came to light only once in thousands of steps.
TEST(PassedChanges, TellAllThatTheOtherCannotKnow) {
  struct Step {
    const char* id;
    std::vector<std::pair<int, FieldValue>> fields;  // without any it is outdented
  };
  const struct {
    const char* what;
    bool isOutline;
    std::vector<Step> steps;
  } cases[] = {
      {"a phase without tasks, whose own dates are those that it showed",
       true,
       {{"7", {{kStart, march(8)}, {kEnd, march(12)}}},
        {"8", {{kStart, march(8)}, {kEnd, march(12)}}},
        {"8", {}}}},
      {"a phase whose only task loses its start",
       true,
       {{"7", {{kStart, march(8)}}}, {"8", {{kStart, {}}}}}},
      {"a milestone that gets an earlier start, and its own end anew",
       false,
       {{"1", {{kStart, march(15) + 14h}, {kEnd, march(15) + 14h}, {kDuration, 0}}},
        {"1", {{kStart, march(13)}, {kEnd, march(15) + 14h}}}}},
  };
  // Tasks "7" and "8" form the last phase of the plan. In the first case "8" is outdented, and "7"
  // then stands on its own dates, equal to those it showed as a phase, so a look at its dates
  // would not reveal that anything has changed.
  for (const auto& c : cases) {
    SharedPlan plan({.name = c.what, .isOutline = c.isOutline});
    for (const Step& step : c.steps) {
      const YcNode node = plan.mine.NodeByID(step.id);
      for (const auto& [field, value] : step.fields) node.SetDataField(field, value);
      step.fields.empty() ? node.OutlineOutdent() : node.Update();
      plan.passOn();
    }
    EXPECT_EQ(plan.datesOf(plan.yours), plan.datesOf(plan.mine)) << c.what;
  }
}

}  // namespace
}  // namespace support::passing
