#include "app/interaction/bars/key_manager.h"

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_actions.h"
#include "app/interaction/bars/node_drag.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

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
    std::erase_if(nodes, [](const RyLogicNode* node) { return node->getHeadedGroup() != nullptr; });
    const BarPart part = getAction() == Action::resizeRight ? BarPart::end : BarPart::whole;
    return {.nodes = std::move(nodes),
            .modification = traitsOf(getAction()).modification,
            .writeDates = [this, part](RyLogicNode& node) {
              return chart().dates().shiftLayers(node, nullptr, part, unitsInSight(node, part),
                                                 step_.unit);
            }};
  }

  // It goes on until the bar has moved in the picture, over all that the time scale leaves out.
  int unitsInSight(const RyLogicNode& node, BarPart part) const {
    const auto isLeftOut = [&](int units) {
      const auto dates = chart().dates().getShiftedDates(node, nullptr, part, units, step_.unit);
      return dates &&
             chart().timeRange().isLeftOut(part == BarPart::end ? dates->end - 1 : dates->start);
    };
    int units = step_.units;
    while (units != 0 && isLeftOut(units)) units += step_.units;
    return units;
  }

  Watched<RyLogicNode> node_;
  Step step_;
};

}  // namespace

std::optional<Offer> RyBarNodeKeyInteractionManager::determineAction(const MouseInput& input) {
  const RyLogicNode* const node = input.hit.node;
  if (input.hit.type != ObjectType::node || !node) return {};
  if (input.keys.shift && movesAllMarkedNodes(chart(), *node)) return Offer{};
  return Offer{determineKeyAction(chart(), *node, input.keys.shift)};
}

std::unique_ptr<Drag> RyBarNodeKeyInteractionManager::beginDrag(Action action,
                                                                const MouseInput& press) {
  return std::make_unique<KeyStepDrag>(mouse(), action, press, step_);
}

}  // namespace app
