// What the keys do. In an open cell they type, which the page does itself: what it sends at Enter
// or Tab goes to RyInPlaceEditor.
#include "app/grouping/group.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/clicks/marking.h"
#include "app/interaction/clicks/node_clicks.h"
#include "app/interaction/copying/bar_copier.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/selection/selection.h"
#include "app/scales/grids/date_line.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

// Tells which keys have an effect at present, both for getFurtherKeys() and for the handlers of
// Enter, Escape and Insert below. The answer follows the settings, the grouping and the selection,
// so it can change from one call to the next. Keys without a case count as in use.
bool isKeyInUse(const RyMouseHandler& mouse, KeyCode key) {
  using enum ParameterFlag;
  switch (key) {
    case KeyCode::enter:
      // Either flag is enough, as goToCellBelow() moves the marking in both cases and opens a cell
      // only for the second.
      return mouse.getFlag(enterSelectsNextCellBelow) || mouse.getFlag(enterEditsNextCellBelow);
    case KeyCode::escape:
      return mouse.getFlag(escapeKeyDeselectsEverything);
    case KeyCode::space:
      return mouse.view().getChart().isGrouped();
    case KeyCode::insert:
      return mouse.getFlag(insertKeyCreatesNewTask) && mouse.getFlag(allowNewNodes);
    case KeyCode::pageUp:
    case KeyCode::pageDown:
      return canMoveSelection(mouse.view().getChart());
    default:
      return true;
  }
}

// The result says that the settings give this key to editing, not that a cell was opened. An
// editor that is already open stays as it is, and the key still counts as handled.
bool editMarkedField(RyMouseHandler& mouse, ParameterFlag key, RyInPlaceEditor::Fields which) {
  if (!mouse.getFlag(ParameterFlag::extendedEditingBehaviour) || !mouse.getFlag(key)) return false;
  if (!mouse.getInPlaceEditor().isOpen()) mouse.getInPlaceEditor().openOnMarkedField(which);
  return true;
}

// The marked nodes in the order of their rows.
std::vector<RyLogicNode*> markedFromTheTop(const RyBarChart& chart) {
  std::vector<RyLogicNode*> nodes = chart.selection().nodes();
  chart.placement().sortNodesByRowNumber(nodes);
  return nodes;
}

// What has been pasted is marked: it can be moved, deleted or pasted once more at once.
bool paste(RyBarView& view, RyBarCopier& copier, TreePlace place) {
  // The order matters here, since the target is taken from an end of the list. With nodes marked
  // in rows 3, 5 and 8, pasting before goes to row 3 and pasting after goes to row 8.
  const std::vector<RyLogicNode*> marked = markedFromTheTop(view.getChart());
  if (marked.empty() || copier.isEmpty()) return false;
  RyLogicNode& target = place == TreePlace::after ? *marked.back() : *marked.front();
  markNewNodes(view, copier.paste(target, place));
  return true;
}

// Each user name has its own clipboard, so one user's copy does not replace another's. Copying and
// cutting count as handled whatever is marked; pasting does so only with a marked node and a
// filled clipboard.
bool runEditCommand(RyMouseHandler& mouse, KeyCode code, KeyState keys, const std::string& user) {
  if (!keys.control || !mouse.getFlag(ParameterFlag::executeCtrlCXV)) return false;
  RyBarCopier& copier = mouse.clipboards().of(user);
  if (code == KeyCode::c) {
    copier.copyMarked();
  } else if (code == KeyCode::x) {
    copier.cut();
  } else {
    // This is V, as runKey() passes only C, V and X.
    return paste(mouse.view(), copier, keys.shift ? TreePlace::after : TreePlace::before);
  }
  return true;
}

// Where the settings want that, Enter goes on in the column, and may open its next cell at once.
bool goToCellBelow(RyMouseHandler& mouse) {
  const RyBarChart& chart = mouse.view().getChart();
  const RyLogicNode* const last = getLastSelected(chart);
  if (!last || !isKeyInUse(mouse, KeyCode::enter)) return false;
  markNextRow(mouse.view(), RowStep::down, {});
  // `last` was read before this step, so the comparison below shows whether the step reached
  // another node. Where it did not, no cell is opened, but Enter is still handled.
  if (mouse.getFlag(ParameterFlag::enterEditsNextCellBelow) && getLastSelected(chart) != last)
    mouse.getInPlaceEditor().openOnMarkedField(RyInPlaceEditor::Fields::texts);
  return true;
}

// False when nothing is selected or the last selected node heads no group, so that Space then
// stays unhandled.
bool toggleMarkedGroup(RyBarView& view) {
  const RyLogicNode* const last = getLastSelected(view.getChart());
  RyBarGroup* const group = last ? last->getHeadedGroup() : nullptr;
  if (group) toggleByUser(*group, view);
  return group != nullptr;
}

// To the next bar of a row, or else so many lines. Some modes keep these keys for moving bars.
bool stepSideways(RyMouseHandler& mouse, int lines, KeyState keys) {
  // Masks for single bits of the mode. 384 covers the bits 128 and 256, and either of them is
  // enough to move the marked nodes.
  constexpr int kResizeOrMoveNode = 384, kJumpToSnapTarget = 512;
  RyBarView& view = mouse.view();
  const int mode = view.getChart().getParameterData().getArrowKeyMode();
  if (mode & kResizeOrMoveNode) mouse.stepMarkedNodes(lines, keys);
  // With any of these bits set, neither the marking nor the scroll position is touched below.
  if (mode & (kResizeOrMoveNode | kJumpToSnapTarget)) return true;
  // The next cell goes first, then the next bar; scrolling is left for when neither could be
  // marked.
  if (mouse.getFlag(ParameterFlag::cursorLeftSelectsNextCell) && markNextCell(view, lines))
    return true;
  if (markNextBar(view, lines)) return true;
  const RyBarChartComponent pane = view.getTimeComponent();
  if (const std::optional<ScrollRange> range = getScrollRange(view, pane, ScrollAxis::horizontal)) {
    // At position 100 with a line step of 20, Left asks for 80 and Right for 120, before the
    // limits are applied.
    scrollToPixel(view, pane, ScrollAxis::horizontal,
                  range->withinLimits(range->position + lines * range->lineStep()));
  }
  return true;
}

// Brings one date line after the other into the middle of the diagram.
bool showNextDateLine(RyBarView& view, int direction) {
  constexpr double kMiddle = 0.5;
  // Without a next date the view stays where it is, and the key still counts as handled.
  if (const auto date = view.getChart().getDateLineHandler().takeNextDateLineDate(direction))
    scrollToDate(view, *date, kMiddle);
  return true;
}

// The result goes back through key() and tells its caller whether the key was used here. Tab and
// all codes without a case are left unhandled.
bool runKey(RyMouseHandler& mouse, KeyCode code, KeyState keys, const std::string& user) {
  using Fields = RyInPlaceEditor::Fields;
  switch (code) {
    case KeyCode::tab:
      return false;
    case KeyCode::escape:
      // Closing does not depend on the setting, which decides only whether the marking goes as
      // well.
      mouse.getInPlaceEditor().close();
      if (isKeyInUse(mouse, code)) unmarkAll(mouse.view());
      return true;
    case KeyCode::enter:
      return goToCellBelow(mouse);
    case KeyCode::space:
      return toggleMarkedGroup(mouse.view());
    case KeyCode::insert:
      if (isKeyInUse(mouse, code)) mouse.insertNewNode();
      return true;
    case KeyCode::up:
    case KeyCode::down:
      // Unlike the page keys below, these pass on whether a row could be marked.
      return markNextRow(mouse.view(), code == KeyCode::up ? RowStep::up : RowStep::down, keys);
    case KeyCode::pageUp:
    case KeyCode::pageDown:
      markNextPage(mouse.view(), code == KeyCode::pageUp ? RowStep::up : RowStep::down, keys);
      return true;
    case KeyCode::left:
    case KeyCode::right: {
      const int direction = code == KeyCode::left ? -1 : 1;
      return keys.control ? showNextDateLine(mouse.view(), direction)
                          : stepSideways(mouse, direction, keys);
    }
    case KeyCode::c:
    case KeyCode::v:
    case KeyCode::x:
      return runEditCommand(mouse, code, keys, user);
    case KeyCode::f2:
      // Together with Shift, F2 and F4 are left unhandled. F2 opens any field, F4 only dates.
      return !keys.shift &&
             editMarkedField(mouse, ParameterFlag::functionKeyF2InvokesInplaceEditor, Fields::any);
    case KeyCode::f4:
      return !keys.shift && editMarkedField(mouse, ParameterFlag::functionKeyF4InvokesInplaceEditor,
                                            Fields::datesOnly);
  }
  return false;
}

}  // namespace

// Covers only keys whose use depends on settings or on the chart's state. The list is built anew
// at each call, as grouping or selecting can change it.
std::vector<KeyCode> RyMouseHandler::getFurtherKeys() const {
  std::vector<KeyCode> keys{KeyCode::enter,  KeyCode::escape,   KeyCode::space,
                            KeyCode::pageUp, KeyCode::pageDown, KeyCode::insert};
  std::erase_if(keys, [this](KeyCode key) { return !isKeyInUse(*this, key); });
  return keys;
}

// While the button is down, only Escape counts.
bool RyMouseHandler::key(KeyCode code, KeyState keys, const std::string& user) {
  // Set inside the lambda and read after takeInput() has returned, so the lambda has to run within
  // that call.
  bool handled = false;
  takeInput([&] {
    // Has to come before `press_` is read: if cancelling ends the press, the same Escape goes on
    // to runKey() and closes the editor, too.
    if (code == KeyCode::escape) cancelInteraction();
    handled = !press_ && runKey(*this, code, keys, user);
  });
  return handled;
}

}  // namespace app
