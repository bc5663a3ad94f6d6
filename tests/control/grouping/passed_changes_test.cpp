#include <gtest/gtest.h>

#include <algorithm>
#include <array>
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
  std::string text;
  for (const auto& [id, values] : recordsOf(chart)) {
    const auto* const value = std::get_if<std::string>(&values[kCode]);
    text += id + "=" + (value ? *value : "") + " ";
  }
  return text;
}

// How the data tell who is below whom: by codes such as "1.2", or by the IDs of parents.
struct Structure {
  const char* settings;
  std::array<const char*, 9> values;  // of the nodes "10" to "18"
  bool namesParents;
};
constexpr Structure kStructures[] = {
    {"", {"1", "1.1", "1.2", "1.2.1", "2", "3", "3.1", "3.2", "4"}, false},
    {"[Parameter]\nStructureType=PARENT-CHILD\n"
     "[EncryptedDataFieldIDs]\nWBSParentNodeFieldID=6\nWBSChildNodeFieldID=0\n",
     {"", "10", "10", "12", "", "", "15", "15", ""},
     true},
};

YcGantt plan(const Structure& structure = kStructures[0]) {
  YcGantt chart(testLookWith(std::string("[Grouping]\nGroupingOn=YES\n") + structure.settings));
  for (int id = 10; const char* value : structure.values) {
    chart.InsertNodeRecord({std::to_string(id), "", march(id), march(id + 2), 2, 0, value, ""});
    ++id;
  }
  chart.EndLoading();
  return chart;
}

class Visitor {
 public:
  Visitor(const Structure& structure, unsigned seed)
      : chart(plan(structure)), structure_(structure), random_(seed) {}

  YcGantt chart{testLook()};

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
        node.SetDataField(kCode, anyValue());
        node.Update();
        break;
      default:
        chart.UpdateNodeRecord(
            {std::to_string(++lastId_), "", march(1), march(3), 2, 0, anyValue(), ""});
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
  FieldValue anyValue() { return structure_.namesParents ? any().ID() : any().DataField(kCode); }
  YcNode any() {
    const YcNodeCollection nodes = chart.NodeCollection();
    return *std::next(nodes.begin(), random_() % nodes.Count());
  }

  const Structure& structure_;
  std::mt19937 random_;
  int lastId_ = 50;
};

// For other steps: --gtest_shuffle --gtest_repeat=100.
TEST(PassedChanges, OfAnOutlineGiveTheSameOutlineInEveryControl) {
  constexpr int kRuns = 20;
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  for (int seed = first * kRuns; seed < (first + 1) * kRuns; ++seed) {
    const Structure& structure = kStructures[seed % std::size(kStructures)];
    Visitor visitor(structure, seed);
    YcGantt other = plan(structure);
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
  EXPECT_EQ(outlineOf(chart), "10=4.1 11=4.1.1 12=4.1.2 13=4.1.2.1 14=2 15=3 16=3.1 17=3.2 18=4 ");
}

}  // namespace
}  // namespace support
