/*
 * Turns a key press into a drag of one step that moves bars or their right ends. The manager picks
 * the action and hands its step to the drag, which describes the change for the pressed node or
 * for all marked ones. Where the time scale leaves out a stretch, the step is enlarged until the
 * bar comes out behind it.
 */
#include "app/interaction/bars/key_manager.h"

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_actions.h"
#include "app/interaction/bars/node_drag.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/document/project.h"
#include "app/model/selection/selection.h"
#include "app/settings/project_data.h"

namespace app {
namespace {

// The pointer plays no part here: the step alone gives the distance.
class KeyStepDrag final : public NodeDrag {
 public:
  using Step = RyBarNodeKeyInteractionManager::Step;

  KeyStepDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, Step step)
      : NodeDrag(mouse, action, press), node_(press.hit.node), step_(step) {}

  bool hasItsObjects() const override { return node_.get() != nullptr; }

 private:
  void follow(const MouseInput&) override {}

  NodeChange getChange() override {
    std::vector<RyLogicNode*> nodes{node_.get()};
    if (movesAllMarkedNodes(chart(), *node_.get())) nodes = chart().selection().nodesWithFolded();
    // Nodes that head a group are not moved by keys, so the list can end up empty.
    std::erase_if(nodes, [](const RyLogicNode* node) { return node->getHeadedGroup() != nullptr; });
    const BarPart part = getAction() == Action::resizeRight ? BarPart::end : BarPart::whole;
    return {.nodes = std::move(nodes),
            .modification = traitsOf(getAction()).modification,
            .writeDates = [this, part](RyLogicNode& node) {
              const NodeDates& dates = chart().dates();
              // Worked out for each node by itself, since one bar may meet a gap where another
              // doesn't.
              const int units = unitsInSight(node, part);
              const auto shifted = dates.getShiftedDates(node, nullptr, part, units, step_.unit);
              // Tested on computed dates before anything is written: an end that would reach the
              // start rules the node out.
              if (part == BarPart::end && shifted && shifted->end <= shifted->start) return false;
              return chart().dates().shiftLayers(node, nullptr, part, units, step_.unit);
            }};
  }

  // So many that the bar moves in the picture, over all that the time scale leaves out. None when
  // nothing more is shown on that side.
  int unitsInSight(const RyLogicNode& node, BarPart part) const {
    constexpr int kMostSteps = 1 << 20;
    const auto dateAfter = [&](int steps) -> std::optional<uint32_t> {
      const auto dates =
          chart().dates().getShiftedDates(node, nullptr, part, steps * step_.units, step_.unit);
      if (!dates) return {};
      // The end is the first second after the bar, so the last one that belongs to it is tested.
      return part == BarPart::end ? dates->end - 1 : dates->start;
    };
    const std::optional<uint32_t> date = dateAfter(1);
    const std::optional<DateSpan> gap = date ? leftOutAround(chart(), *date) : std::nullopt;
    // The usual case: one step lands on a date that is shown, so it is enough.
    if (!gap || step_.units == 0) return step_.units;
    const RyProjectData& shown = chart().getProject().getProjectData();
    // The gap reaches the edge of the visible project, so there is nothing behind it to come out
    // at.
    if (step_.units > 0 ? gap->end >= shown.getUnifiedVisibleProjectEnd()
                        : gap->start <= shown.getUnifiedVisibleProjectStart()) {
      return 0;
    }
    const auto isBeyond = [&](int steps) {
      const std::optional<uint32_t> there = dateAfter(steps);
      return there && (step_.units > 0 ? *there >= gap->end : *there < gap->start);
    };
    // Example with steps of one day, of which the first five end in the gap: 2 and 4 are still
    // inside, 8 is beyond. Halving between 4 and 8 tries 6, which is beyond, and 5, which isn't,
    // so the answer is 6. If the doubling passes the limit, the bar stays.
    int most = 2;
    while (!isBeyond(most))
      if ((most *= 2) > kMostSteps) return 0;
    int least = most / 2;  // is still within the gap
    // Throughout, least is within the gap and most is beyond it, so most ends as the smallest
    // count that leaves it.
    while (most - least > 1) {
      const int middle = (least + most) / 2;
      (isBeyond(middle) ? most : least) = middle;
    }
    return most * step_.units;
  }

  Watched<RyLogicNode> node_;
  Step step_;
};

}  // namespace

std::optional<Offer> RyBarNodeKeyInteractionManager::determineAction(const MouseInput& input) {
  const RyLogicNode* const node = input.hit.node;
  if (input.hit.type != ObjectType::node || !node) return {};
  // With shift and all marked nodes concerned, the offer is there but names no action, unlike the
  // missing offer above for what is no node.
  if (input.keys.shift && movesAllMarkedNodes(chart(), *node)) return Offer{};
  return Offer{determineKeyAction(chart(), *node, input.keys.shift)};
}

std::unique_ptr<Drag> RyBarNodeKeyInteractionManager::beginDrag(Action action,
                                                                const MouseInput& press) {
  // The drag keeps its own copy of the step, so a later key doesn't change one that is under way.
  return std::make_unique<KeyStepDrag>(mouse(), action, press, step_);
}

}  // namespace app
