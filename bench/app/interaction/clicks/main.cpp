// What a hover, a click and a paste cost. The first two should not depend on the size of the chart.

#include "bench/control/plans.h"
#include "bench/growth.h"
#include "support/interaction/user.h"

namespace {

using support::User;

User atPlanOf(int nodes) {
  gantt::YcGantt chart = bench::screenOf();
  bench::load(chart, nodes, bench::Links::all);
  return User(std::move(chart));
}

void point(int nodes) {
  User user = atPlanOf(nodes);
  // Aims at the middle of the plan: with 1,000 nodes it scrolls to 500 and points at bars 501 and
  // 502.
  const int first = nodes / 2;
  bench::scrollTo(user.chart, first);
  user.chart.RenderPng();
  std::vector<User::Point> bars;
  for (const int number : {first + 1, first + 2}) {
    const std::string id = std::to_string(number);
    // The X found here counts from the left edge of the diagram, so the diagram's own left edge is
    // added below to get a point in the whole control.
    const gantt::YcPoint inPane = *user.chart.NodeByID(id).GetPositionInView(
        gantt::YcViewReferencePoint::ycVRPTopLeft, gantt::YcNodeReferencePoint::ycNRPCenterCenter);
    const int left = user.chart.ComponentRect(gantt::YcComponentType::ycDiagramComponent).Left;
    bars.push_back({left + inPane.X, user.yOf(id)});
  }
  const auto measure = [&](const char* what, const auto& input) {
    const double seconds = bench::secondsOf([&] {
      // Taking the two bars in turn makes each input land on another bar than the one before, so
      // no hover or click repeats its predecessor.
      for (int i = 0; i < 1'000; ++i) input(bars[i % 2]);
    });
    std::printf("1,000 %-38s %9d %10.3f ms\n", what, nodes, seconds * 1e3);
  };
  measure("hovers", [&](User::Point at) { user.hover(at); });
  // A drag that ends where it began is a press and a release without a move.
  measure("presses and releases on bars", [&](User::Point at) { user.drag(at, at); });
  // The last of the 1,000 inputs has i = 999 and goes to bars[1], which is node first + 2, so that
  // node must be marked at the end.
  if (!user.chart.NodeByID(std::to_string(first + 2)).Marked())
    std::puts("The clicks have missed.");
}

// An empty arrangement leaves the rows ungrouped. The shared pointer keeps the user and its chart
// alive in the returned work after this function has ended.
auto copyAndPaste(int nodes, std::optional<gantt::YcArrangementType> arrangement) {
  const auto user = std::make_shared<User>(atPlanOf(nodes));
  if (arrangement) {
    user->chart.SetArrangement(*arrangement);
    user->chart.SetGroupingField(0, support::kTeam);
    user->chart.GroupNodes(true);
  }
  for (const gantt::YcNode& node : user->chart.NodeCollection()) node.SetMarked(true);
  return [user, nodes] {
    user->key(app::KeyCode::c, User::kControl);
    user->click({100, 93});
    user->key(app::KeyCode::v, User::kControl);
    user->chart.RenderPng();
    // Looks for a node from the middle of the copies: for 2,000 nodes it is number 3,000, which
    // lies beyond the loaded ones.
    if (!user->chart.NodeByID(std::to_string(nodes * 3 / 2))) std::puts("Nothing was pasted.");
  };
}

}  // namespace

int main() {
  for (const int nodes : {1'000, 60'000}) point(nodes);
  using enum gantt::YcArrangementType;
  const std::pair<const char*, std::optional<gantt::YcArrangementType>> pastes[] = {
      {"copy and paste linked nodes", {}},
      {"the same into a group", ycArrangementTypeGroupwise},
      {"the same into the outline", ycArrangementTypeHierarchical}};
  for (const auto& paste : pastes) {
    bench::growth(
        paste.first, 2'000, [&](int nodes) { return copyAndPaste(nodes, paste.second); }, 3);
  }
}
