/*
 * Creates links by dragging with the pencil, deletes them with the scissors, and reports other
 * clicks on them. While dragging, the node under the pointer is kept as successor and a phantom
 * link shows the result; a real link comes into being as a NewLink in the preparing step, is put
 * to the application, and is entered in the chart last. Ends are held as watched references, since
 * handlers may delete nodes in between.
 */
#include "app/interaction/links/link_manager.h"

#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/clicks/node_clicks.h"
#include "app/interaction/links/new_link.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/places.h"

namespace app {
namespace {

RyLogicNode* linkableNodeOf(const Hit& hit) {
  // A node that was hit together with a group is not linkable.
  return hit.type == ObjectType::node && !hit.group ? hit.node : nullptr;
}

class LinkDrag final : public Drag {
 public:
  LinkDrag(RyMouseHandler& mouse, const MouseInput& press)
      : Drag(mouse, Action::createLink, press), predecessor_(press.hit.node) {
    // The predecessor's update behavior decides when the successor is updated live, and also the
    // scheduling of nodes if the project schedules automatically.
    const Text& behavior = press.hit.node->getUpdateBehaviorName();
    registerUpdateContext(UpdateContext::linkSuccessor, behavior);
    if (chart().getProject().scheduling().getAutoSchedule()) {
      registerUpdateContext(UpdateContext::nodeScheduling, behavior);
    }
  }

  bool hasItsObjects() const override { return predecessor_.get() != nullptr; }
  bool isObjectInInteraction(const GfDCUser& object) const override {
    // The successor counts as part of the drag just as long as a phantom link points to it; the
    // predecessor counts throughout.
    return &object == predecessor_.get() || (phantomLink_ && &object == successor_.get());
  }

 private:
  void follow(const MouseInput& input) override {
    RyLogicNode* const node = linkableNodeOf(input.hit);
    // Going back to the predecessor, or off the nodes, clears the successor, so a release there
    // creates nothing.
    successor_ = node == predecessor_.get() ? nullptr : node;
  }

  bool prepare() override {
    if (!successor_.get()) return false;
    link_.emplace(chart(), *predecessor_.get(), *successor_.get());
    // The note keeps its own copy of the NewLink, which already knows whether a number was taken
    // for it. It can be made before the test because drop does nothing where there is no link.
    undo().note([link = *link_] { link.drop(); });
    if (!link_->get()) return false;
    return !mouse().getFlag(ParameterFlag::editNewLink) || link_->editByUser();
  }

  EventStatus ask() override {
    return link_->isAccepted() ? EventStatus::ok : EventStatus::refused;
  }

  void apply() override {
    // Entering can still fail, and then the link has been dropped and the rows stay as they are.
    if (link_->enter()) view().handlePaneUpdate(PaneUpdate::rows);
  }

  // A live drag shows a link that has no record.
  void updateLive() override {
    if (!successor_.get()) return;
    // Needs both ends, so without a successor nothing is shown. The assignment frees a phantom
    // left from an earlier step.
    phantomLink_ = std::make_unique<GfLink>(chart().getGfProject());
    phantomLink_->set(LinkAttr::predecessor, predecessor_.get());
    phantomLink_->set(LinkAttr::successor, successor_.get());
    chart().links().showPhantomLink(*phantomLink_);
  }
  void takeBackLiveChange() override { phantomLink_ = nullptr; }
  void removeFeedback() override { phantomLink_ = nullptr; }

  Watched<RyLogicNode> predecessor_;
  Watched<RyLogicNode> successor_;
  std::optional<NewLink> link_;
  std::unique_ptr<GfLink> phantomLink_;
};

}  // namespace

std::optional<Offer> RyLinkInteractionManager::determineAction(const MouseInput& input) {
  const BasicMode mode = mouse().getBasicMode();
  if (input.hit.type == ObjectType::node && mode == BasicMode::pencil) {
    // With the pencil a node that cannot be linked still gets an answer, with no action, so that
    // the bar manager, which comes later, does not offer to move it.
    return Offer{linkableNodeOf(input.hit) ? Action::createLink : Action::none};
  }
  // The stamp passes over links, which leaves the place to the managers that follow.
  if (input.hit.type != ObjectType::link || mode == BasicMode::stamp) return {};
  return Offer{mode == BasicMode::scissor ? Action::deleteLink : Action::none};
}

std::unique_ptr<Drag> RyLinkInteractionManager::beginDrag(Action, const MouseInput& press) {
  return std::make_unique<LinkDrag>(mouse(), press);
}

void RyLinkInteractionManager::handleClick(RyClickType type, Action action,
                                           const MouseInput& input) {
  if (input.hit.type == ObjectType::node) return handleNodeClick(mouse(), type, action, input);
  auto* const link = dynamic_cast<RyLink*>(input.hit.object);
  if (!link) return;
  // With the scissors a right click is reported like other clicks, a left click deletes, and a
  // double click meets neither branch and does nothing.
  if (action != Action::deleteLink || type == RyClickType::right) {
    std::vector<RyLink*> links = getLinksAtPoint(chart(), *input.hit.view, input.at);
    // The search around the pixel may come back empty although a link was hit; the application is
    // then told of that one.
    if (links.empty()) links.push_back(link);
    // The handler of the event may delete the link, so it is looked at again before the dialog
    // opens.
    const Watched<RyLink> clicked = link;
    const EventStatus status = view().eventLinkClickCltn({type, input.at}, links);
    if (type != RyClickType::twice || !accepts(status) || !clicked.get()) return;
    if (chart().getParameterData().getLinkEditDialogCaller()) editLink(chart(), *clicked.get());
  } else if (type == RyClickType::left) {
    chart().getProject().records().deleteLink(*link, /*ask=*/true);
    view().handlePaneUpdate(PaneUpdate::widths);
  }
}

std::vector<RyLink*> getLinksAtPoint(RyBarChart& chart, const GfView& pane, Point pixel) {
  constexpr int kGreatestRadius = 4;
  GfPointPosition from(chart.getGfChart()), to(chart.getGfChart());
  GfRect square(chart.getGfChart());
  GfObjectSelector touching(chart.getGfProject());
  GfOrderedCollection found(chart.getGfProject());
  // The square grows until it touches a link: pixel 50 alone, then 49 to 51, and at last 46 to 54.
  // A link two pixels off therefore hides one that is four pixels off, while links first touched
  // at the same radius are returned together.
  for (int radius = 0; radius <= kGreatestRadius; ++radius) {
    from.setViaDeviceCoordinates(pane, {pixel.x - radius, pixel.y - radius});
    to.setViaDeviceCoordinates(pane, {pixel.x + radius, pixel.y + radius});
    square.setPositions(from, to);
    touching.lookIn(SelectorSource::touchingRect, &square);
    touching.select(Criterion::links);
    if (found.add(touching) > 0) break;
  }
  return found.items<RyLink>();
}

}  // namespace app
