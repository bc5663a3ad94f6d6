/*
 * Receives the pointer's inputs and turns them into offers, drags and clicks. A press chooses a
 * manager and may prepare a drag; hovering moves that drag once the pointer has gone far enough,
 * and the release either completes it or counts as a click. Drags without a press, such as a drop,
 * a new node or a key step, go straight to their release. Handlers of the application may call
 * back in the middle of this, so a flag marks a drag at work, and its object is destroyed after
 * the running step has returned.
 */
#include "app/interaction/mouse_handler.h"

#include <cstdlib>

#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_actions.h"
#include "app/interaction/bars/creating_drags.h"
#include "app/interaction/bars/info_text.h"
#include "app/interaction/bars/key_manager.h"
#include "app/interaction/clicks/marking.h"
#include "app/interaction/copying/bar_copier.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/managers.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "app/model/selection/selection.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/text_entries.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"

namespace app {

RyMouseHandler::RyMouseHandler(RyBarView& view)
    : view_(view),
      managers_(std::make_unique<Managers>(*this)),
      editor_(std::make_unique<RyInPlaceEditor>(view)),
      clipboards_(std::make_unique<Clipboards>(view.getChart())) {
  // The view learns of this object once its members exist, and the destructor withdraws it again.
  view_.setRunningInteraction(this);
}

RyMouseHandler::~RyMouseHandler() { view_.setRunningInteraction(nullptr); }

bool RyMouseHandler::getFlag(ParameterFlag flag) const {
  return view_.getChart().getParameterData().getFlag(flag);
}

void RyMouseHandler::setBasicMode(BasicMode mode) {
  // The drag is cancelled while the old mode still holds, since it was begun under that mode.
  // Setting the same mode again leaves it running.
  if (mode != mode_) cancelInteraction();
  mode_ = mode;
}

UpdateTrigger RyMouseHandler::getUpdateTrigger(UpdateContext context, TextView behaviorName) const {
  // Without a source that decides otherwise, updates wait for the mouse button to be released.
  return triggerSource_ ? triggerSource_(context, behaviorName) : UpdateTrigger::onMouseUp;
}

Cursor RyMouseHandler::getCursorAt(Point at) const {
  return managers_->choose(inputAt(at, {})).offer.getCursor();
}

std::optional<PhantomDescription> RyMouseHandler::getPhantomDescription() const { return phantom_; }

Text RyMouseHandler::getInfoText() const {
  if (!drag_ || !press_->hasLeft) return {};
  if (!view_.getChart().getLayoutAttributesData().getBarShowInfoWindow()) return {};
  const std::optional<DateSpan> dates = drag_->getBarDates();
  return dates ? writeInfoText(view_.getChart(), *dates) : Text();
}

// The frame of every input

void RyMouseHandler::takeInput(const std::function<void()>& work) {
  // An input that arrives while another is being handled, from a handler for instance, is dropped
  // and not queued. Both settings below return to their former values when the work is over.
  if (takingInput_) return;
  const Restore taking(takingInput_, true);
  const Restore asUser = view_.leaveApiMode();
  work();
}

void RyMouseHandler::takePointerInput(Point at, const std::function<void()>& work) {
  if (!getFlag(ParameterFlag::mouseProcessingEnabled)) return;
  takeInput([&] {
    // Kept beyond this input, because new nodes and key steps, which bring no point of their own,
    // use the last one.
    position_ = at;
    work();
  });
}

MouseInput RyMouseHandler::inputAt(Point at, KeyState keys) const {
  return {at, keys, identifyObjects(view_, at)};
}

// The remote mouse

void RyMouseHandler::hover(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    if (!press_) return showOffer(inputAt(at, keys));
    // Small movements leave the drag untouched. Beyond the threshold a press without a drag has no
    // effect, and no other offer is shown until it ends.
    if (!isDragThresholdExceeded(at) || !drag_) return;
    runDrag(&Drag::move, inputAt(at, keys));
    // The step may have been cancelled, and then the drag no longer exists.
    if (drag_) cursor_ = drag_->getDragCursor();
  });
}

void RyMouseHandler::press(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    // A press whose release never came is ended before the new one begins.
    cancelInteraction();
    const MouseInput input = inputAt(at, keys);
    const auto [manager, offer] = managers_->choose(input);
    // Recorded even if no drag follows, because the release needs it to recognise a click.
    press_ = Press{at, keys, input.hit.object, input.hit.node};
    cursor_ = offer.getCursor();
    if (!isDragAction(offer.action)) return;

    std::unique_ptr<Drag> drag = manager->beginDrag(offer.action, input);
    if (!drag || !press_) return;  // a handler may have deleted what was pressed
    phantom_ = drag->describePhantom();
    drag_ = std::move(drag);
  });
}

void RyMouseHandler::release(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    // A release without a press can be the end of a drag that came from elsewhere, if something is
    // offered for dropping.
    if (!press_ && dropList_.isOffered()) return drop(inputAt(at, keys));
    if (!press_) return;
    if (isDragThresholdExceeded(at)) {
      // The press ends on leaving this block, whether or not there was a drag to release.
      const OnExit over([this] { endPress(); });
      if (drag_) runDrag(&Drag::release, inputAt(at, keys));
      return;
    }
    // Copied first, because cancelling clears the press. A prepared drag that never passed the
    // threshold is given up here, and the click takes its place.
    const Press press = *press_;
    cancelInteraction();
    // What has come to lie there since the press was not meant.
    const MouseInput input = inputAt(press.at, press.keys);
    // The click uses the place and keys of the press, not those of the release, and is dropped if
    // another object is found there now.
    if (input.hit.object == press.object) handleClick(RyClickType::left, input);
  });
}

void RyMouseHandler::click(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    cancelInteraction();
    handleClick(RyClickType::left, inputAt(at, keys));
  });
}

void RyMouseHandler::rightClick(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    // Read before cancelling, which clears the drag. A right click during a drag just cancels it
    // and is not handled as a click.
    const bool wasDragging = drag_ != nullptr;
    cancelInteraction();
    if (!wasDragging) handleClick(RyClickType::right, inputAt(at, keys));
  });
}

void RyMouseHandler::doubleClick(Point at, KeyState keys) {
  takePointerInput(at, [&] {
    cancelInteraction();
    handleClick(RyClickType::twice, inputAt(at, keys));
  });
}

void RyMouseHandler::showOffer(const MouseInput& input) {
  const Offer offer = managers_->choose(input).offer;
  cursor_ = offer.getCursor();
  Text line = offer.statusLine;
  // A text number takes effect over the offer's own line; zero means there is no text to load.
  if (offer.statusText != 0) {
    view_.getGlobalDataHolder().getTextEntryHandler()->loadText(TextContext::infoWindow,
                                                                offer.statusText, line);
  }
  // What the former place has told goes, too.
  if (!line.empty() || !statusLine_.empty()) view_.writeStatusLine(line, 0);
  statusLine_ = line;
}

void RyMouseHandler::handleClick(RyClickType type, const MouseInput& input) {
  const auto [manager, offer] = managers_->choose(input);
  cursor_ = offer.getCursor();
  // The manager gets the click even if its offer holds no action.
  if (manager) return manager->handleClick(type, offer.action, input);
  using enum RyBarChartComponent;
  const RyBarChartComponent pane = input.hit.component;
  const bool isOnEmptyRows = pane == Diagram || pane == List || pane == RightList;
  // A plain left click that no manager wanted removes the marks; with a key held down they stay.
  if (isOnEmptyRows && type == RyClickType::left && !input.keys.any()) unmarkAll(view_);
}

// Drags

bool RyMouseHandler::isDragThresholdExceeded(Point at) {
  constexpr int64_t kThreshold = 4;
  // Once left, the place counts as left even if the pointer returns, so a drag cannot turn back
  // into a click. From a press at 100, pixel 104 is still within and 105 is beyond. The wider type
  // keeps the difference of far apart coordinates from overflowing.
  press_->hasLeft = press_->hasLeft || std::abs(int64_t{at.x} - press_->at.x) > kThreshold ||
                    std::abs(int64_t{at.y} - press_->at.y) > kThreshold;
  return press_->hasLeft;
}

void RyMouseHandler::runDrag(void (Drag::*step)(const MouseInput&), const MouseInput& input) {
  // Declared before the flag's guard and so run after it: the flag is already down when a
  // cancelled drag is destroyed. In the other order the queries below could find the flag up and
  // no drag.
  const OnExit endIfCancelled([this] {
    if (drag_->isCancelled()) endPress();
  });
  const Restore atWork(dragAtWork_, true);
  (*drag_.*step)(input);
}

// A drag that no press has begun.
void RyMouseHandler::runAtOnce(std::unique_ptr<Drag> drag, const MouseInput& input) {
  // Ends the drag also when it was not cancelled, which runDrag alone would leave standing.
  const OnExit over([this] { endPress(); });
  drag_ = std::move(drag);
  runDrag(&Drag::release, input);
}

void RyMouseHandler::drop(const MouseInput& input) {
  const auto [manager, offer] = managers_->choose(input);
  // The list is cleared after the drop even if no manager offered to take it.
  const OnExit over([this] { dropList_ = {}; });
  if (offer.action == Action::dragDropNode)
    runAtOnce(manager->beginDrag(offer.action, input), input);
}

void RyMouseHandler::insertNewNode() {
  if (!getFlag(ParameterFlag::allowNewNodes)) return;
  // The input carries the last known point but no hit, so the row does not depend on an object
  // under the pointer.
  const MouseInput input{position_, {}, {}};
  runAtOnce(std::make_unique<RowDrag>(*this, input), input);
  if (RyLogicNode* const node = getLastSelected(view_.getChart())) scrollRowIntoView(view_, *node);
  markCell(view_);
}

void RyMouseHandler::stepMarkedNodes(int steps, KeyState keys) {
  const RyProjectData& data = view_.getChart().getProject().getProjectData();
  RyBarNodeKeyInteractionManager manager(*this);
  // The sign of the steps gives the direction: -2 steps of 5 units make a step of -10 units.
  manager.setKeyStep({steps * data.getNoOfTimeUnitsPerStep(), data.getTimeStepUnit()});
  // The marked nodes are copied to a list of watched references, since the drags below run
  // handlers that may change the selection or delete nodes.
  std::vector<Watched<RyLogicNode>> marked;
  for (RyLogicNode* const node : view_.getChart().selection().nodes()) marked.emplace_back(node);
  for (const Watched<RyLogicNode>& node : marked) {
    if (!node.get()) continue;  // a handler has deleted it
    // Asked before the drag, while the node surely exists. If one drag moves the marked nodes
    // together, going on would move them again.
    const bool movesAll = movesAllMarkedNodes(view_.getChart(), *node.get());
    const MouseInput input{position_, keys, {.type = ObjectType::node, .node = node.get()}};
    const Action action = manager.determineAction(input)->action;
    if (isDragAction(action)) runAtOnce(manager.beginDrag(action, input), input);
    if (movesAll) return;
  }
}

void RyMouseHandler::cancelInteraction() {
  // Destroying the drag here would pull it away from under its own running method, so it is just
  // told to cancel.
  if (dragAtWork_) return drag_->cancel();  // whoever runs it ends it
  const OnExit over([this] { endPress(); });
  // Cancelling counts as work of the drag, so a call back into this method meets the branch above.
  // The flag is restored before the press is ended.
  const Restore atWork(dragAtWork_, drag_ != nullptr);
  if (drag_) drag_->cancel();
}

void RyMouseHandler::endPress() {
  press_.reset();
  phantom_.reset();
  drag_ = nullptr;
  cursor_ = Cursor::arrow;
  // Comes last, when the drag is gone and can no longer hold back the chart's changes.
  view_.getChart().changes().catchUpAfterDrag();
}

// What the view passes on

bool RyMouseHandler::isInteractionRunning() const {
  // A drag that waits between two inputs holds nothing back; it does so just while one of its
  // steps runs.
  return dragAtWork_ && drag_->holdsBackUpdates();
}

bool RyMouseHandler::isPutOffByInteraction(Update kind) const {
  return dragAtWork_ && drag_->putsOff(kind);
}

void RyMouseHandler::terminateInteractionsOnObject(GfDCUser& object) {
  const bool wasPressed = press_ && (press_->object == &object || press_->node == &object);
  // Without a drag, losing the pressed object or node ends the press. With one, the drag says
  // whether the object matters to it, and the pressed object counts besides that only between
  // steps, as a running step may itself remove it.
  if (drag_ ? drag_->isObjectInInteraction(object) || (wasPressed && !dragAtWork_) : wasPressed) {
    cancelInteraction();
  }
  // A drag that goes on, or is cancelled but still running its step, must not keep hold of the
  // object.
  if (drag_) drag_->letGoOf(object);
}

void RyMouseHandler::cancelInPlaceEditing() { editor_->close(); }

}  // namespace app
