/*
 * Runs 600 random steps on an EntryList and on plain vectors side by side, then compares position,
 * number, neighbour and row totals of every entry after each step. The vectors spell out what the
 * list has to answer, so a wrong sum or position shows at the first step that differs.
 */
#include "app/grouping/tree/entry_list.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "app/grouping/rows/logic_node.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(EntryList, CountsLikeAVectorThroughRandomInsertionsAndRemovals) {
  support::ChartFixture plan;
  plan.load({{u"any"}});
  EntryList list;
  std::vector<GroupEntry*> expected;
  std::vector<int> extraRows, numbers;
  std::mt19937 random(1);

  for (int step = 0; step < 600; ++step) {
    // An empty list has nothing to remove, and the modulo in the other branch needs a size above
    // zero.
    if (expected.empty() || random() % 3 > 0) {
      const int index = random() % (expected.size() + 1);
      GroupEntry& entry = list.insert(index, std::make_unique<GroupEntry>(plan.node(u"any")));
      expected.insert(expected.begin() + index, &entry);
      // A new entry takes over the number before it, or 0 at the front, and the others keep
      // theirs: 1, 2, 3 with an insertion at index 1 becomes 1, 1, 2, 3.
      numbers.insert(numbers.begin() + index, index > 0 ? numbers[index - 1] : 0);
      const int rows = *extraRows.insert(extraRows.begin() + index, random() % 3);
      list.setOwnTotals(entry, {.entries = 1, .subgroupRows = rows});
    } else {
      const int index = random() % expected.size();
      list.remove(*expected[index]);
      expected.erase(expected.begin() + index);
      extraRows.erase(extraRows.begin() + index);
      numbers.erase(numbers.begin() + index);
    }
    if (!expected.empty() && random() % 8 == 0) {
      const int first = random() % expected.size();
      list.count(*expected[first]);
      // Counting goes from the chosen entry to the end, so 1, 1, 2, 3 counted from index 1 becomes
      // 1, 2, 3, 4. Numbers before it may stay outdated.
      std::iota(numbers.begin() + first, numbers.end(), first + 1);
    }

    int index = 0, row = 0;
    for (GroupEntry& entry : list) {
      ASSERT_EQ(&entry, expected[index]);
      ASSERT_EQ(entry.index(), index);
      ASSERT_EQ(entry.number(), numbers[index]);
      ASSERT_EQ(entry.previous(), list.at(index - 1));
      ASSERT_EQ(entry.totalsBefore().rows(false), row);
      // An entry with no subgroup rows is passed over by atRow(), although its own totals hold one
      // entry.
      for (int own = 0; own < extraRows[index]; ++own) ASSERT_EQ(list.atRow(row++, false), &entry);
      ++index;
    }
    ASSERT_EQ(index, std::ssize(expected));
    ASSERT_EQ(list.atRow(row, false), nullptr);
  }
}

}  // namespace
}  // namespace app
