#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>

#include "support/control/plans.h"

// Several visitors look at one plan, each in a control of his own: what one changes is passed on to
// the others.
namespace support {
namespace {

using namespace gantt;

using Records = std::map<std::string, FieldValues>;

Records recordsOf(const YcGantt& chart) {
  Records records;
  for (const YcNode& node : chart.NodeCollection()) records[node.ID()] = node.AllData();
  return records;
}

std::string outlineOf(const YcGantt& chart) {
  std::map<std::string, std::string> codes;
  for (const auto& [id, values] : recordsOf(chart))
    codes[id] = std::get<std::string>(values[kCode]);
  std::string text;
  for (const auto& [id, code] : codes) text += id + "=" + code + " ";
  return text;
}

YcGantt plan() {
  YcGantt chart(builtInWith("[Grouping]\nGroupingOn=YES\n"));
  constexpr const char* kCodes[] = {"1", "1.1", "1.2", "1.2.1", "2", "3", "3.1", "3.2", "4"};
  for (int id = 10; const char* code : kCodes) {
    chart.InsertNodeRecord({std::to_string(id), "", march(id), march(id + 2), 2, 0, code, ""});
    ++id;
  }
  chart.EndLoading();
  return chart;
}

class Visitor {
 public:
  explicit Visitor(unsigned seed) : random_(seed) {}

  YcGantt chart = plan();

  void change() {
    const YcNode node = any();
    switch (random_() % 6) {
      case 0:
        node.OutlineIndent();
        break;
      case 1:
        node.OutlineOutdent();
        break;
      case 2:
        node.Delete();
        break;
      case 3:
        node.SetDataField(kCode, any().DataField(kCode));
        node.Update();
        break;
      default:
        chart.UpdateNodeRecord(
            {std::to_string(++lastId_), "", march(1), march(3), 2, 0, any().DataField(kCode), ""});
        chart.EndLoading();
    }
  }

  // In any order, as they come from the net.
  void passOn(const Records& before, YcGantt& other) {
    std::vector<std::pair<std::string, FieldValues>> changed;
    const Records now = recordsOf(chart);
    for (const auto& [id, values] : before) {
      if (!now.contains(id)) changed.push_back({id, {}});
    }
    for (const auto& [id, values] : now) {
      if (!before.contains(id) || before.at(id) != values) changed.push_back({id, values});
    }
    std::ranges::shuffle(changed, random_);
    other.SuspendUpdate(true);
    for (const auto& [id, values] : changed)
      values.empty() ? void(other.DeleteNodeRecord({id})) : void(other.UpdateNodeRecord(values));
    other.SuspendUpdate(false);
  }

 private:
  YcNode any() {
    const YcNodeCollection nodes = chart.NodeCollection();
    return *std::next(nodes.begin(), random_() % nodes.Count());
  }

  std::mt19937 random_;
  int lastId_ = 50;
};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST(PassedChanges, OfAnOutlineGiveTheSameOutlineInEveryControl) {
  constexpr int kRuns = 20;
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    Visitor visitor(seed);
    YcGantt other = plan();
    for (int round = 0; round < 8; ++round) {
      const Records before = recordsOf(visitor.chart);
      for (int step = 0; step <= round % 3; ++step) visitor.change();
      visitor.passOn(before, other);
      ASSERT_EQ(outlineOf(other), outlineOf(visitor.chart))
          << "seed " << seed << " round " << round;
    }
  }
}

TEST(PassedChanges, TakeTheChildrenOfAParentAlong) {
  YcGantt chart = plan();
  chart.SuspendUpdate(true);
  const YcNode first = chart.NodeByID("10");
  first.SetDataField(kCode, "4.1");
  first.Update();
  chart.SuspendUpdate(false);
  EXPECT_EQ(outlineOf(chart), "10=3.1 11=3.1.1 12=3.1.2 13=3.1.2.1 14=1 15=2 16=2.1 17=2.2 18=3 ");
}

}  // namespace
}  // namespace support
