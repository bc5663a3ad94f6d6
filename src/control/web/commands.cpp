#include "control/web/commands.h"

#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/document/control_project.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "app/views/scroll_bars.h"
#include "app/views/scrolling.h"
#include "app/views/world/world_view.h"
#include "control/data/record_binding.h"
#include "control/grouping/groups.h"
#include "control/web/mirroring.h"

namespace gantt::detail {
namespace {

// Scrolling

YcComponentType publicNameOf(RyBarChartComponent leader) {
  using enum YcComponentType;
  switch (leader) {
    case RyBarChartComponent::Diagram:
      return ycDiagramComponent;
    case RyBarChartComponent::List:
      return ycListComponent;
    case RyBarChartComponent::RightList:
      return ycRightListComponent;
    default:
      return ycHistogramComponent;
  }
}

struct Scroller {
  ActXBaseControl& control;
  RyBarChartComponent pane;
  ScrollAxis axis;

  void toPosition(int position) const {
    scroll(YcScrollAction::ycScrollActionSBThumbPosition, [&](ScrollRange) { return position; });
  }
  void byLines(int64_t lines) const {
    scroll(lines < 0 ? YcScrollAction::ycScrollActionSBLineUp
                     : YcScrollAction::ycScrollActionSBLineDown,
           [&](ScrollRange range) { return range.position + lines * range.lineStep(); });
  }
  void byPages(int64_t pages) const {
    scroll(pages < 0 ? YcScrollAction::ycScrollActionSBPageUp
                     : YcScrollAction::ycScrollActionSBPageDown,
           [&](ScrollRange range) { return range.position + pages * range.page; });
  }

  void scroll(YcScrollAction action, const std::function<int64_t(ScrollRange)>& target) const {
    const std::optional<ScrollRange> range = getScrollRange(control.view(), pane, axis);
    if (!range) return;
    const int position = range->withinLimits(target(*range));
    if (position == range->position) return;

    if (range->leader == RyBarChartComponent::None) {
      return scrollToPixel(control.view(), pane, axis, position);
    }

    const YcComponentType component = publicNameOf(range->leader);
    const YcScrollOrientation orientation = axis == ScrollAxis::horizontal
                                                ? YcScrollOrientation::ycHorizontal
                                                : YcScrollOrientation::ycVertical;
    const bool tells = control.getFlag(ParameterFlag::scrollEventsEnabled);
    if (tells) {
      const auto answer = control.raise([&] {
        return YcScrollingEventArgs{component, orientation, action, position};
      });
      if (answer && answer->ReturnStatus == YcReturnStatus::ycRetStatFalse) return;
    }
    scrollToPixel(control.view(), pane, axis, position);
    if (tells)
      control.raise([&] { return YcScrolledEventArgs{component, orientation, action, position}; });
  }
};

// Tooltips

YcObjectType publicTypeOf(const Hit& hit) {
  using enum YcObjectType;
  const bool inDiagram = hit.component == RyBarChartComponent::Diagram ||
                         hit.component == RyBarChartComponent::AdditionalDiagram;
  if (hit.group) return inDiagram ? ycObjTypeGroupInDiagram : ycObjTypeGroupInTable;
  return inDiagram ? ycObjTypeNodeInDiagram : ycObjTypeNodeInTable;
}

Text tooltipAt(ActXBaseControl& control, Point pixel) {
  const Hit hit = identifyObjects(control.view(), pixel);
  if (!hit.node) return {};
  const int field =
      control.project().getInterface().getEncryptedYcDCEntry(app::PseudoField::tooltipText);
  const Text own = hit.node->readEntry(field).value_or(Text());
  if (!control.getFlag(ParameterFlag::showToolTip)) return own;

  const auto answer = control.raise([&] {
    const bool isRecord = hit.node->getRecord()->getDRObjectType() == DRObjectType::node;
    return YcToolTipTextSupplyingEventArgs{
        publicTypeOf(hit),
        isRecord ? recordHandle<YcNode>(control, hit.node) : YcNode(),
        groupHandle(control, hit.group),
        pixel.x,
        pixel.y,
        toUtf8(own)};
  });
  if (!answer) return own;
  return answer->ReturnStatus == YcReturnStatus::ycRetStatFalse ? Text() : fromUtf8(answer->Text);
}

// The commands

// To the cell in which the visitor types. Another page may have used the editor since, or it has
// gone on to the next cell, and the reply that told so got lost.
void returnTo(RyInPlaceEditor& editor, const ShownField* cell) {
  if (cell && editor.getField() == *cell) return;
  editor.close();
  if (cell) editor.resume(*cell);
}

// Tab leaves it open, on another field. The wheel turns beside whoever is typing.
Text finishEditing(RyInPlaceEditor& editor, const Request& request) {
  using enum Request::Command;
  using enum RyInPlaceEditor::Direction;
  if (request.command == scroll && !request.scroll.position && !request.value) return {};
  bool goesOn = false;
  const OnExit close([&] {
    if (!goesOn) editor.close();
  });
  if (!editor.isOpen() || request.command == none) return {};
  if (request.value && !editor.setCurrentFieldText(*request.value)) return editor.getMessage();
  goesOn = request.command == key && KeyCode{request.key} == KeyCode::tab;
  if (goesOn) editor.changeEditField(request.keys.shift ? previous : next);
  return {};
}

bool cutsOrPastes(const Request& request) {
  const KeyCode key{request.key};
  return request.keys.control && (key == KeyCode::x || key == KeyCode::v);
}

// It means what is marked, which the visitor has yet to see.
bool isBlindKey(const Request& request, const WebPage& page) {
  const KeyCode key{request.key};
  const bool meansMarked = cutsOrPastes(request) || key == KeyCode::f2 || key == KeyCode::f4;
  if (!meansMarked || !request.picture) return false;
  return page.hasRefusedClick ||
         (!page.oldestWithMarks.empty() &&
          page.seenPictures().isOlder(*request.picture, page.oldestWithMarks));
}

void runCommand(ActXBaseControl& control, const Request& request, WebPage& page) {
  using enum Request::Command;
  using Step = SeenPictures::Step;
  RyMouseHandler& mouse = control.mouse();
  const auto& [command, at, picture, keys, keyCode, wanted, cell, value] = request;
  const auto refuses = [&](SeenPictures::Step step) {
    if (!picture || page.seenPictures().isSameNow(*picture, step, at, control.view())) return false;
    page.hasRefusedClick = true;
    mouse.cancelInteraction();
    return true;
  };
  switch (command) {
    case cancel:
      return mouse.cancelInteraction();
    case key:
      if (!isBlindKey(request, page)) mouse.key(KeyCode{keyCode}, keys);
      return;
    case release:
      if (!refuses(Step::release)) mouse.release(at, keys);
      return;
    case scroll: {
      const Scroller scroller{control, wanted.pane, wanted.axis};
      return wanted.position ? scroller.toPosition(*wanted.position)
                             : scroller.byLines(wanted.lines);
    }
    case click:
    case rightClick:
    case doubleClick:
    case press:
      if (const std::optional<ScrollBarHit> bar = identifyScrollBar(control.view(), at)) {
        mouse.cancelInteraction();
        if (command == click) Scroller{control, bar->pane, bar->axis}.byPages(bar->sideOfThumb);
        return;
      }
      if (refuses(Step::press)) return;
      page.hasRefusedClick = false;
      page.oldestWithMarks.clear();
      if (command == click) return mouse.click(at, keys);
      if (command == press) return mouse.press(at, keys);
      return command == rightClick ? mouse.rightClick(at, keys) : mouse.doubleClick(at, keys);
    default:
      return;
  }
}

// For a page that wasn't the last to do something. False when it can't mean what is there: it knows
// neither of the drag that is under way, nor what is marked by now.
bool takeTurn(ActXBaseControl& control, const Request& request, const std::string& pageId,
              WebPage& page) {
  using enum Request::Command;
  RyMouseHandler& mouse = control.mouse();
  const auto isOneOf = [&](auto... commands) { return ((request.command == commands) || ...); };
  if (isOneOf(paint)) return true;
  if (isOneOf(tooltip)) return mouse.getRunningAction() == Action::none;
  if (isOneOf(release, cancel, none)) return false;
  mouse.cancelInteraction();
  RyInPlaceEditor& editor = mouse.getInPlaceEditor();
  if (editor.isOpen()) page.keepEdit(*editor.getField());
  editor.close();
  page.activePage = pageId;
  page.oldestWithMarks = page.getPictureName();
  if (const std::optional<ShownField> own = page.takeEdit(pageId)) editor.resume(*own);
  return !isOneOf(key) || !cutsOrPastes(request) || request.picture;
}

}  // namespace

Outcome runRequest(ActXBaseControl& control, const Request& posted, const std::string& pageId,
                   WebPage& page) {
  control.finishChanges();
  const Request request = isMirrored(control) ? mirrored(posted, control) : posted;
  const bool hasValue = request.value && request.command != Request::Command::none;
  if (pageId != page.activePage && !takeTurn(control, request, pageId, page)) {
    return {.hasLostValue = hasValue};
  }
  if (request.command == Request::Command::paint) return {};
  if (request.command == Request::Command::tooltip) {
    control.mouse().hover(request.at, request.keys);
    if (control.mouse().getRunningAction() != Action::none) {
      return {.tooltip = control.mouse().getInfoText()};
    }
    const bool isFree = !identifyScrollBar(control.view(), request.at);
    return {.tooltip = isFree ? tooltipAt(control, request.at) : Text()};
  }
  if (request.command == Request::Command::scroll) {
    const RyBarChartComponent pane = request.scroll.pane;
    checkRange(pane == kWorldViewPane ? control.view().getWorldView() != nullptr
                                      : control.view().getComponentArea(pane).has_value());
  }
  RyInPlaceEditor& editor = control.mouse().getInPlaceEditor();
  if (request.cell) returnTo(editor, page.findCell(*request.cell));
  const bool losesValue = hasValue && !editor.isOpen();
  const Text message = finishEditing(editor, request);
  runCommand(control, request, page);
  return {.message = message.empty() ? editor.getMessage() : message, .hasLostValue = losesValue};
}

}  // namespace gantt::detail
