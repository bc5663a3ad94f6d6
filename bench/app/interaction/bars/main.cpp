// Dragging bars: one costs the same in a chart of any size, and many grow with their number.
#include <cstdio>
#include <string>

#include "../../../control/plans.h"
#include "../../../growth.h"
#include "support/interaction/user.h"

namespace {

using namespace gantt;

enum class Rows { plain, inGroupsOfTen };

// The bars are linked to the next, and the one in the middle is in sight.
support::User userOf(int count, Rows rows) {
  YcGantt chart = bench::screenOf();
  for (int number = 0; number < count; ++number) {
    FieldValues values = bench::activity(number, count);
    // Bars 20 to 29 belong to "Team 100002". Starting at 100,000 keeps all the numbers at six
    // digits, so their order as text is also their order as numbers.
    values[support::kTeam] = "Team " + std::to_string(100'000 + number / 10);
    chart.InsertNodeRecord(values);
    // Inserted after the record, so both ends of the link exist.
    if (number > 0) chart.InsertLinkRecord({std::to_string(number - 1), std::to_string(number)});
  }
  chart.EndLoading();
  if (rows == Rows::inGroupsOfTen) chart.GroupNodes(true);
  // Comes last because grouping changes which rows there are to scroll to.
  bench::scrollTo(chart, count / 2 + 2);
  return support::User(std::move(chart));
}

// A point 16 to the right of the bar's start, on its row. It is worked out from the current date
// and row, so it has to be asked for again once the bar may have moved.
app::Point gripOf(support::User& user, const std::string& id) {
  const auto start = std::get<DateTime>(user.chart.NodeByID(id).DataField(support::kStart));
  return {user.xOf(start) + 16, user.yOf(id)};
}

void answerWith(YcGantt& chart, YcReturnStatus status, int& asked) {
  // The handler keeps a reference to asked, so the counter must live as long as drags can call it.
  chart.YcNodeModifying([status, &asked](YcNodeModifyingEventArgs& e) {
    e.ReturnStatus = status;
    ++asked;
  });
}

// A week on and two rows down, and back again.
void moveOneBar(int count, Rows rows) {
  constexpr int kDrags = 100;
  support::User user = userOf(count, rows);
  const std::string id = std::to_string(count / 2 + 3);
  for (const YcReturnStatus status :
       {YcReturnStatus::ycRetStatFalse, YcReturnStatus::ycRetStatOK}) {
    int asked = 0;
    answerWith(user.chart, status, asked);
    bench::Times times;
    for (int drag = 0; drag < kDrags; ++drag) {
      // Found outside the timed part, so only the drag itself counts.
      const app::Point from = gripOf(user, id);
      // Even drags go forth and odd ones back, so an accepted bar returns after every second drag
      // and does not wander out of sight.
      const int way = drag % 2 ? -1 : 1;
      times.seconds.push_back(bench::secondsOf([&] {
        user.drag(from, {from.x + 77 * way, from.y + 40 * way});
      }));
    }
    const std::string title = "one of " + std::to_string(count) +
                              (rows == Rows::plain ? "" : " in groups") +
                              (status == YcReturnStatus::ycRetStatOK ? ", accepted" : ", refused");
    times.print(title.c_str());
    // A drag that misses its bar asks nothing and costs little; the count shows when the times are
    // not those of real moves.
    if (asked != kDrags) std::printf("  only %d of the drags were asked about\n", asked);
  }
}

void moveAllMarked(const char* title, Rows rows, YcReturnStatus status, int down) {
  // Declared outside the preparing lambda because the handlers refer to it after that has
  // returned; it adds up over all runs.
  int asked = 0;
  bench::growth(
      title, 4000,
      [&](int count) {
        auto user = std::make_shared<support::User>(userOf(count + 10, rows));
        user->chart.SetSelectedNodesMovingTogether(true);
        const int target = count / 2 + 9;
        for (int number = 0; number < count; ++number) {
          // Marks all but one: for 4,000, bar 2009 stays unmarked and bar 2008 before it is the
          // one gripped, taking the other marked bars along. The ten extra bars are not marked
          // either.
          user->chart.NodeByID(std::to_string(number)).SetMarked(number != target);
        }
        answerWith(user->chart, status, asked);
        const app::Point from = gripOf(*user, std::to_string(target - 1));
        return [=] { user->drag(from, {from.x + 77, from.y + down}); };
      },
      3);
  if (asked == 0) std::printf("  no node was asked about\n");
}

}  // namespace

int main() {
  for (const Rows rows : {Rows::plain, Rows::inGroupsOfTen}) {
    // Both sizes should show about the same times, since only one bar moves.
    for (const int count : {1000, 60'000}) moveOneBar(count, rows);
  }
  moveAllMarked("marked bars, refused", Rows::plain, YcReturnStatus::ycRetStatFalse, 0);
  moveAllMarked("marked bars, accepted", Rows::plain, YcReturnStatus::ycRetStatOK, 0);
  moveAllMarked("marked bars to other rows", Rows::plain, YcReturnStatus::ycRetStatOK, 40);
  moveAllMarked("marked bars into one group", Rows::inGroupsOfTen, YcReturnStatus::ycRetStatOK, 40);
}
