#include "control/web/commands.h"

#include "app/base/texts/refusal_text.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_phantom.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/interaction/clicks/field_clicks.h"
#include "app/interaction/clicks/marking.h"
#include "app/interaction/clicks/node_clicks.h"
#include "app/interaction/editing/field_texts.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/editing/row_name.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "app/views/scroll_bars.h"
#include "app/views/scrolling.h"
#include "app/views/world/world_view.h"
#include "control/base/picture.h"
#include "control/data/record_binding.h"
#include "control/grouping/groups.h"
#include "control/web/scroller.h"

namespace gantt::detail {
namespace {

// Tooltips

YcObjectType publicTypeOf(const Hit& hit) {
  using enum YcObjectType;
  const bool inDiagram = hit.component == RyBarChartComponent::Diagram ||
                         hit.component == RyBarChartComponent::AdditionalDiagram;
  if (hit.group) return inDiagram ? ycObjTypeGroupInDiagram : ycObjTypeGroupInTable;
  return inDiagram ? ycObjTypeNodeInDiagram : ycObjTypeNodeInTable;
}

Text tooltipAt(ActXBaseControl& control, Point pixel, PicturePoint seen) {
  const Hit hit = identifyObjects(control.view(), pixel);
  if (!hit.node) return {};
  const int field =
      control.project().getInterface().getEncryptedYcDCEntry(app::PseudoField::tooltipText);
  Text own = hit.node->readEntry(field).value_or(Text());
  if (own.empty()) {
    if (const auto shown = findClickedField(control.chart(), hit, pixel))
      own = readCutText(control.view(), shown->field);
  }
  if (!control.getFlag(ParameterFlag::showToolTip)) return own;

  const auto answer = control.raise([&] {
    const bool isRecord = hit.node->getRecord()->getDRObjectType() == DRObjectType::node;
    return YcToolTipTextSupplyingEventArgs{
        publicTypeOf(hit),
        isRecord ? recordHandle<YcNode>(control, hit.node) : YcNode(),
        groupHandle(control, hit.group),
        seen.x,
        seen.y,
        toUtf8(own)};
  });
  if (!answer) return own;
  return answer->ReturnStatus == YcReturnStatus::ycRetStatFalse ? Text() : fromUtf8(answer->Text);
}

// The place in the view, of which a page shows an earlier picture.
Point pointedAt(const Gesture& gesture, const OpenPage& page, ActXBaseControl& control) {
  const SeenPicture* const seen = gesture.picture ? page.pictures.find(*gesture.picture) : nullptr;
  return (seen ? seen->places->map : pictureOf(control)).inView(gesture.at);
}

// A fingertip covers more than the sign that folds a group, and has to hit only its row.
Point signUnderFinger(Point at, RyBarView& view) {
  const RyBarGroup* const group = identifyObjects(view, at).group;
  if (!group) return at;
  for (const int down : {0, -5, 5, -10, 10, -15, 15}) {
    for (const int across : {0, -5, 5}) {
      const Point near = {at.x + across, at.y + down};
      const Hit hit = identifyObjects(view, near);
      if (hit.group == group && isOnCollapseSign(hit, view)) return near;
    }
  }
  return at;
}

Point cornerOfDiagram(RyBarView& view) {
  const PixelArea area = view.getViewComponent(RyBarChartComponent::Diagram).getViewRect().inner;
  return {area.x, area.y};
}

// Of the end that he holds, or of the start, while the diagram shows the task; in pixels.
std::optional<Point> placeOf(const Press::Grip& grip, RyBarView& view) {
  RyLogicNode* const node = findRow(view.getChart(), grip.task);
  const bool isEnd = partOf(grip.action) == BarPart::end;
  const auto inDiagram = node ? getPositionInView(view, *node, NinePoint::topLeft,
                                                  isEnd ? NinePoint::topRight : NinePoint::topLeft)
                              : std::nullopt;
  if (!inDiagram) return std::nullopt;
  const Point corner = cornerOfDiagram(view);
  return Point{corner.x + inDiagram->x, corner.y + inDiagram->y};
}

// How far others have moved on the screen what he holds. Nothing for a task that has gone.
std::optional<Point> wayOf(const Press& press, RyBarView& view) {
  if (!press.place) return Point();
  const std::optional<Point> place = placeOf(press.grip, view);
  if (!place) return std::nullopt;
  const bool isInDiagram = press.pane == RyBarChartComponent::Diagram;
  return Point{isInDiagram ? place->x - press.place->x : 0, place->y - press.place->y};
}

// Whether the pointer is still in the row of the press, which has moved by that way.
bool isInRow(const Press& press, Point way, Point pointer, RyBarView& view) {
  const auto rowOf = [&](int32_t y) {
    const std::optional<PointedRow> at = rowAt(view, press.pane, {0, y + way.y});
    return at ? at->row : 0;
  };
  return !press.scrollsRows && rowOf(pointer.y) == rowOf(press.pixel.y);
}

// What another page drags stays where it is.
Outcome hover(ActXBaseControl& control, const Request& request, const OpenPage& page,
              bool hasTurn) {
  RyMouseHandler& mouse = control.mouse();
  const Point at = pointedAt(request.gesture, page, control);
  const bool movesMouse = hasTurn || !mouse.isPressed();
  if (movesMouse) mouse.hover(at, request.gesture.keys);
  if (movesMouse && mouse.getRunningAction() != Action::none)
    return {.tooltip = mouse.getInfoText()};
  const bool isFree = !identifyScrollBar(control.view(), at);
  return {.cursor = movesMouse ? mouse.getCursor() : mouse.getCursorAt(at),
          .tooltip = isFree ? tooltipAt(control, at, request.gesture.at) : Text()};
}

// For a pointer that stays where it has clicked.
Text tooltipAfterClick(ActXBaseControl& control, const Request& request, const OpenPage& page) {
  using enum Request::Command;
  const bool isClick = request.command == click || request.command == release;
  if (!isClick || !control.getFlag(ParameterFlag::tooltipShowAfterClick)) return {};
  return tooltipAt(control, pointedAt(request.gesture, page, control), request.gesture.at);
}

// The commands

// Each event may delete its group.
void unfoldAround(const RyLogicNode& node, RyBarView& view) {
  const RyBarGroup* const own = node.getHeadedGroup();
  Watched<RyBarGroup> group(own ? own->getParent()
                                : view.getChart().getGroupHandler().getMappedGroupForNode(&node));
  while (group.get()) {
    if (group.get()->isCollapsed()) toggleByUser(*group.get(), view);
    group = Watched<RyBarGroup>(group.get() ? group.get()->getParent() : nullptr);
  }
}

// To the cell in which the visitor types. Another page may have used the editor since, or has
// folded the row for which there is a text. Or the editor has gone on to the next cell, and the
// reply that told so got lost.
void returnTo(RyInPlaceEditor& editor, const Request& request, RyBarView& view) {
  const std::optional<ShownField> field = ShownField::find(view.getChart(), *request.cell);
  if (field && field->getNode() && !field->getGfFormat() && request.value)
    unfoldAround(*field->getNode(), view);
  if (editor.getField() && editor.getField()->getLastingName() == *request.cell) return;
  editor.close();
  if (field) editor.reopen(*field);
}

// Tab leaves it open, on another field, and F2 as it is. The wheel turns beside whoever is typing.
Text finishEditing(RyInPlaceEditor& editor, const Request& request) {
  using enum Request::Command;
  using enum RyInPlaceEditor::Direction;
  const bool turnsWheel =
      (request.command == scroll && !request.scroll.position) || request.command == zoom;
  if (turnsWheel && !request.value) return {};
  const bool asksForIt = request.command == key && KeyCode{request.key} == KeyCode::f2;
  if (asksForIt && !request.value && editor.isOpen()) return {};
  bool goesOn = false;
  const OnExit close([&] {
    if (!goesOn) editor.close();
  });
  if (!editor.isOpen() || request.command == none) return {};
  if (request.value && !editor.setCurrentFieldText(*request.value, request.former))
    return editor.getMessage();
  goesOn = request.command == key && KeyCode{request.key} == KeyCode::tab;
  if (goesOn) editor.changeEditField(request.gesture.keys.shift ? previous : next);
  return {};
}

// Neither takes anything from another page, whatever that is doing.
bool onlyLooks(const Request& request) {
  return request.command == Request::Command::paint || request.command == Request::Command::tooltip;
}

// A page that does something in the chart. The steps of the mouse and the keyboard answer whether
// they have found what the visitor meant.
class Visit {
 public:
  Visit(ActXBaseControl& control, OpenPage& page, WebPage& web)
      : control_(control), mouse_(control.mouse()), page_(page), web_(web) {}

  bool hasTurn() const { return page_.id == web_.activePage; }
  bool takeTurn(const Request& request);
  bool run(const Request& request);

 private:
  bool scroll(const Request::Scroll& scroll);
  bool turnPage(const Request& request, const ScrollBarHit& bar);
  void zoom(const Request& request);
  void pressKey(const Request& request);
  bool point(Request::Command command, const Gesture& gesture);
  bool press(const Gesture& gesture);
  Press::Grip takeHold(Point pixel, KeyState keys);
  bool pressAgain(const Press& press, Point way);
  bool release(const Gesture& gesture);
  bool drop(const Request& request);
  void endPress();
  bool miss();
  bool missPress();
  bool isStillThere(const Gesture& gesture, Step step);
  Point at(const Gesture& gesture) const {
    const Point at = pointedAt(gesture, page_, control_);
    return gesture.byFinger ? signUnderFinger(at, control_.view()) : at;
  }

  ActXBaseControl& control_;
  RyMouseHandler& mouse_;
  OpenPage& page_;
  WebPage& web_;
};

// For a page that wasn't the last to do something. What the other one had begun is interrupted, and
// what it had begun itself goes on. False when it can't mean what is there, as it knows nothing of
// the drag that is under way.
bool Visit::takeTurn(const Request& request) {
  using enum Request::Command;
  const auto isOneOf = [&](auto... commands) { return ((request.command == commands) || ...); };
  if (isOneOf(cancel)) page_.press.reset();
  if (isOneOf(none)) page_.edit.reset();
  if (isOneOf(none, cancel, paint, tooltip) || (isOneOf(release) && !page_.press)) return false;
  RyInPlaceEditor& editor = mouse_.getInPlaceEditor();
  if (OpenPage* const other = web_.pages.find(web_.activePage)) {
    if (editor.isOpen()) other->edit = *editor.getField();
  }
  mouse_.cancelInteraction();
  editor.close();
  web_.activePage = page_.id;
  if (page_.edit) editor.resume(*std::exchange(page_.edit, {}));
  return true;
}

bool Visit::run(const Request& request) {
  switch (request.command) {
    using enum Request::Command;
    case cancel:
      endPress();
      return true;
    case scroll:
      return this->scroll(request.scroll);
    case zoom:
      this->zoom(request);
      return true;
    case key:
      pressKey(request);
      return true;
    case release:
      return this->release(request.gesture);
    case drop:
      return this->drop(request);
    case click:
    case rightClick:
    case doubleClick:
    case press: {
      const std::optional<ScrollBarHit> bar =
          identifyScrollBar(control_.view(), at(request.gesture));
      return bar ? turnPage(request, *bar) : point(request.command, request.gesture);
    }
    default:
      return true;
  }
}

bool Visit::scroll(const Request::Scroll& scroll) {
  const Scroller scroller{control_, scroll.pane, scroll.axis};
  scroll.position ? scroller.toPosition(*scroll.position) : scroller.byLines(scroll.lines);
  if (page_.press) page_.press->scrollsRows |= scroll.axis == ScrollAxis::vertical;
  return true;
}

void Visit::zoom(const Request& request) {
  if (request.zoomSteps == 0 || !control_.getFlag(ParameterFlag::allowZoomingPerMouseWheel)) return;
  const bool isInverted = control_.getFlag(ParameterFlag::invertZoomingPerMouseWheel);
  zoomAround(control_.view(), at(request.gesture),
             isInverted ? -request.zoomSteps : request.zoomSteps);
  control_.view().eventZoomFactorChanged();
}

bool Visit::turnPage(const Request& request, const ScrollBarHit& bar) {
  endPress();
  if (request.command == Request::Command::click) {
    const bool isAcross = bar.axis == ScrollAxis::horizontal;
    Scroller{control_, bar.pane, bar.axis}.byPages(
        isAcross ? pictureOf(control_).turned(bar.sideOfThumb) : bar.sideOfThumb);
  }
  return true;
}

void Visit::pressKey(const Request& request) {
  KeyCode key{request.key};
  if (key == KeyCode::left || key == KeyCode::right) {
    const bool turns = pictureOf(control_).isMirrored();
    key = (key == KeyCode::left) != turns ? KeyCode::left : KeyCode::right;
  }
  if (key == KeyCode::escape) endPress();
  const RyInPlaceEditor& editor = mouse_.getInPlaceEditor();
  const bool isVain = key == KeyCode::f2 && editor.takesLetters() == false &&
                      !editor.findMarkedField(RyInPlaceEditor::Fields::any);
  if (isVain) web_.tell(control_.holder().getText(RefusalText::notForTyping));
  const bool isUsed = mouse_.key(key, request.gesture.keys, page_.visitor);
  if (!isUsed && key == KeyCode::v && control_.getFlag(ParameterFlag::executeCtrlCXV))
    web_.tell(control_.holder().getText(RefusalText::nothingToPaste));
}

bool Visit::point(Request::Command command, const Gesture& gesture) {
  using enum Request::Command;
  page_.press.reset();
  if (command == press) page_.hasPressed = true;
  if (!isStillThere(gesture, Step::press)) return missPress();
  if (command == press) return this->press(gesture);
  const auto use = command == click        ? &RyMouseHandler::click
                   : command == rightClick ? &RyMouseHandler::rightClick
                                           : &RyMouseHandler::doubleClick;
  (mouse_.*use)(at(gesture), gesture.keys);
  return true;
}

bool Visit::press(const Gesture& gesture) {
  Press press{gesture, at(gesture)};
  press.pane = control_.view().getViewComponent(press.pixel);
  press.corner = cornerOfDiagram(control_.view());
  press.grip = takeHold(press.pixel, gesture.keys);
  press.place = placeOf(press.grip, control_.view());
  press.leftDate = control_.view().getPlace().chosen.leftDate;
  if (mouse_.isPressed()) page_.press = press;
  return true;
}

Press::Grip Visit::takeHold(Point pixel, KeyState keys) {
  const Hit hit = identifyObjects(control_.view(), pixel);
  const Text task = hit.node ? rowNameOf(*hit.node) : Text();
  const bool isOther = !hit.node && hit.type != ObjectType::grid;
  mouse_.press(pixel, keys);
  return {mouse_.getBasicMode(), mouse_.getRunningAction(), task, isOther ? hit.object : nullptr};
}

// At the same place of a bar that was moved by that way.
bool Visit::pressAgain(const Press& press, Point way) {
  const Gesture& gesture = press.gesture;
  const Point pixel{press.pixel.x + way.x, press.pixel.y + way.y};
  if (press.grip.mode) return takeHold(pixel, gesture.keys) == press.grip || missPress();
  if (!isStillThere(gesture, Step::press) || !isStillThere(gesture, Step::release))
    return missPress();
  takeHold(at(gesture), gesture.keys);
  return true;
}

// Others may have moved a bar, or interrupted its drag. It goes as far as its visitor has dragged
// it, and stays in its row unless he has left that. All else goes by what he sees, and so does a
// bar once he has scrolled.
bool Visit::release(const Gesture& gesture) {
  const std::optional<Press> press = std::exchange(page_.press, {});
  Point to = at(gesture);
  std::optional<Step> step = Step::release;
  if (press) {
    const std::optional<Point> way = wayOf(*press, control_.view());
    if (!way) return missPress();
    const Action action = press->grip.action;
    const uint32_t leftDate = control_.view().getPlace().chosen.leftDate;
    const bool hasScrolled = press->scrollsRows || press->leftDate != leftDate;
    // A new bar begins where he has pressed, also when the rows above have changed.
    const bool isInPlace = *way == Point() && press->corner == cornerOfDiagram(control_.view());
    const bool isHeld = hasScrolled || (isInPlace && action != Action::createNode);
    if (!(isHeld && mouse_.isPressed()) && !pressAgain(*press, *way)) return false;
    if (press->place && action != Action::createLink) {
      const bool staysInRow = isInRow(*press, *way, to, control_.view());
      if (!hasScrolled) step = staysInRow ? std::nullopt : std::optional(Step::changeRow);
      const int dragged = pictureOf(control_).turned(gesture.at.x - press->gesture.at.x);
      to = {hasScrolled ? to.x : press->pixel.x + way->x + dragged,
            to.y + (staysInRow ? way->y : 0)};
    }
  }
  if (!mouse_.isPressed() && !mouse_.dropList().isOffered()) return true;  // the press has missed
  if (step && !isStillThere(gesture, *step)) return miss();
  mouse_.release(to, gesture.keys);
  return true;
}

bool Visit::drop(const Request& request) {
  endPress();
  if (!isStillThere(request.gesture, Step::release)) return miss();
  const OnExit taken([this] { mouse_.dropList() = {}; });
  mouse_.dropList() = {request.records, DropList::Effect::copy};
  mouse_.release(at(request.gesture), request.gesture.keys);
  return true;
}

// For good.
void Visit::endPress() {
  page_.press.reset();
  mouse_.cancelInteraction();
}

bool Visit::miss() {
  endPress();
  return false;
}

bool Visit::missPress() {
  unmarkAll(control_.view());  // the next key is for what he has clicked
  return miss();
}

// Folding and unfolding destroy nothing, so they go by the latest picture, however new it is.
bool Visit::isStillThere(const Gesture& gesture, Step step) {
  if (!gesture.picture && !gesture.there) return true;
  RyBarView& view = control_.view();
  const Point pixel = at(gesture);
  SeenPicture* const seen = gesture.picture ? page_.pictures.find(*gesture.picture) : nullptr;
  if (seen && step == Step::press && !seen->pressLink(pixel, view)) return false;
  const std::optional<Spot> then = gesture.there || !seen ? gesture.there : seen->places->at(pixel);
  const Spot now = SeenPlaces::of(view).at(pixel);
  return (then && isSame(*then, now, step)) ||
         (gesture.latest && isSame(*gesture.latest, now, step) &&
          isOnCollapseSign(identifyObjects(view, pixel), view));
}

}  // namespace

Outcome runRequest(ActXBaseControl& control, const Request& request, OpenPage& page, WebPage& web) {
  using enum Request::Command;
  control.finishChanges();
  const Restore byVisitor = control.view().leaveApiMode();
  RyMouseHandler& mouse = control.mouse();
  if (request.press && !page.hasPressed) page.press = Press{*request.press};
  Visit visit(control, page, web);
  const bool hasTurn = visit.hasTurn() || visit.takeTurn(request);
  // Another mode takes back what is pressed.
  const bool mayDisturb = hasTurn && !onlyLooks(request);
  if (request.mode && (mayDisturb || !mouse.isPressed())) mouse.setBasicMode(*request.mode);
  if (request.command == paint) return {.cell = request.cell};
  if (request.command == tooltip) return hover(control, request, page, hasTurn);
  const bool hasValue = request.value && request.command != none;
  if (!hasTurn) return {.hasLostValue = hasValue};

  if (request.command == scroll) {
    const RyBarChartComponent pane = request.scroll.pane;
    checkRange(pane == kWorldViewPane ? control.view().getWorldView() != nullptr
                                      : control.view().getComponentArea(pane).has_value());
  }
  RyInPlaceEditor& editor = mouse.getInPlaceEditor();
  if (request.cell) returnTo(editor, request, control.view());
  const bool losesValue = hasValue && !editor.isOpen();
  control.takeDecisions();
  Text message = finishEditing(editor, request);
  const bool refusesValue = !message.empty();
  // Who has ended a text by Enter goes on only once that is stored.
  const bool staysThere = (refusesValue || losesValue) && request.command == key &&
                          KeyCode{request.key} == KeyCode::enter;
  const bool hasFound = staysThere || visit.run(request);
  if (message.empty()) message = editor.getMessage();
  if (message.empty() && control.view().lastError().error != DataError::none)
    message = takeReasonOfRefusal(control.view());
  const auto [accepted, refused] = control.takeDecisions();
  if (refused && message.empty()) {
    message =
        control.holder().getText(accepted ? RefusalText::partlyAccepted : RefusalText::notAccepted);
  }
  return {.tooltip = tooltipAfterClick(control, request, page),
          .message = message,
          .missed = hasFound ? std::vector<int>() : std::vector{request.number},
          .hasLostValue = losesValue,
          .hasRefusedValue = refusesValue};
}

}  // namespace gantt::detail
