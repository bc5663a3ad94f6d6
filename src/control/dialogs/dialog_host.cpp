/*
 * Runs the chart's dialogs on a desktop of its own, which is painted into a picture and fed by the
 * application's input source. SetInputSource wraps that source into the desktop, and callDialog or
 * runDialog hand the desktop to a dialog. While the dialog waits, the source may call back into
 * the chart, for example for RenderDesktopPng or DialogReply, which paint the chart and the open
 * windows over it. The parts share the DialogHost of the session, which the control finds through
 * a weak link. SetInputSource therefore has to come before a dialog is opened, or that call
 * answers false.
 */
#include "control/dialogs/dialog_host.h"

#include <algorithm>
#include <span>
#include <utility>

#include "app/base/message_boxes.h"
#include "app/settings/global_data.h"
#include "app/settings/text_entries.h"
#include "app/views/bar_view.h"
#include "app/views/picture.h"
#include "control/base/picture.h"
#include "control/web/reply.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "platform/ui/controls/buttons.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/label.h"
#include "platform/ui/controls/popup.h"
#include "ui/controls/grid/grid.h"
#include "ui/dialogs/about_dialog.h"
#include "ui/print/print_progress.h"

namespace gantt {

using namespace detail;

namespace {

// Translates an input of the application into one of the desktop. The kind is checked against the
// range of the enum before it is cast.
controls::Input desktopInputOf(const YcInput& input) {
  using Kind = controls::Input::Kind;
  // The cast below goes by number, and this compares only the last kinds. Whoever adds a kind has
  // to put it at the same place in both enums.
  static_assert(static_cast<int>(Kind::text) == static_cast<int>(YcInputKind::ycText));
  checkRange(input.Kind >= YcInputKind::ycIdle && input.Kind <= YcInputKind::ycText);
  // Keeps positions and notches within 16 bits, so that sums of them cannot overflow an int: 40000
  // becomes 32767.
  const auto bounded = [](int number) { return std::clamp<int>(number, INT16_MIN, INT16_MAX); };
  return {.kind = static_cast<Kind>(input.Kind),
          .at = {bounded(input.X), bounded(input.Y)},
          .held = {input.Shift, input.Control, input.Alt},
          .key = controls::Key{input.Key},
          .notches = bounded(input.Notches),
          .text = fromUtf8(input.Text)};
}

// True only if a single window contains the whole desktop; two that cover it just together do not
// count. paintGround then need not paint the chart.
bool isCovered(const controls::Desktop& desktop) {
  const controls::Rect all{0, 0, desktop.size.width, desktop.size.height};
  return std::ranges::any_of(desktop.windows(), [&](const controls::TopWindow* window) {
    return platform::intersection(window->bounds(), all) == all;
  });
}

// The source may call the chart. Errors are then thrown as usual, since a message box would need
// the source itself. If it destroys or reopens the chart, the dialogs have nothing left to edit.
std::optional<controls::Input> askForInput(
    ActXBaseControl& control, const YcInputSource& source,
    std::optional<controls::Desktop::Clock::time_point> until) {
  if (!control.isOpen()) return {};
  // Keeps the control alive through the call of the source. Without it, isOpen() below could be
  // asked of a destroyed object.
  const std::shared_ptr<ActXBaseControl> held = control.shared_from_this();
  const MessageBoxScope noBoxes({});
  const std::optional<YcInput> input = source(until);
  // An input that arrives after the chart was closed is dropped.
  return input && held->isOpen() ? std::optional(desktopInputOf(*input)) : std::nullopt;
}

// What lies under the dialogs: the chart, and the ground beside it where they need more room.
platform::Bitmap paintGround(RyBarView& view, DialogHost& host) {
  const controls::Desktop& desktop = host.desktop;
  const controls::Size extent = desktop.extent();
  // Painting the chart ends its output: whoever prints or previews it has to cut it into pages
  // anew.
  const bool isPrinting = ui::PrintProgress::isOpenOn(desktop);
  // The kept PNG is moved out here and stored again below. Once nothing is printed any more, an
  // empty string is stored, which frees it.
  std::string printed = isPrinting ? std::move(host.chartPicture) : std::string();
  platform::Bitmap chart;
  if (!isCovered(desktop)) {
    chart = printed.empty() ? paintPicture(view, Windows::shown)
                            : platform::decodeImage(std::as_bytes(std::span(printed)));
  }
  // The first uncovered painting during printing makes the PNG, and later ones decode it. If a
  // window covers everything, the chart stays empty and what was kept so far is kept on.
  if (isPrinting && printed.empty() && !chart.empty()) printed = packPng(chart, chart.bounds());
  host.chartPicture = std::move(printed);
  // Without printing and without need for more room, the chart itself is the ground, and the
  // second bitmap is spared.
  if (!chart.empty() && !isPrinting && extent == desktop.size) return chart;

  platform::Bitmap all = makePicture(view, {extent.width, extent.height});
  all.clear(controls::Theme::kGround);
  if (!chart.empty()) {
    // The source rectangle is in units, not pixels: a chart 1600 pixels wide with a ratio of 2 is
    // 800 wide. It fills the desktop's size, and the rest of the extent keeps the ground colour.
    const double ratio = chart.pixelRatio();
    platform::BitmapContext(all).graphics()->drawImage(
        chart, {0, 0, double(desktop.size.width), double(desktop.size.height)},
        {0, 0, chart.width() / ratio, chart.height() / ratio});
  }
  return all;
}

platform::Bitmap paintDesktop(const YcGantt& gantt) {
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(gantt);
  return call(gantt, [&](ActXBaseControl& control) {
    // Pending changes come first, then the size, then the update of the windows. The ground and
    // the windows are painted after that, so both show the same state.
    control.finishChanges();
    DialogHost& host = session->dialogHost();
    const PixelSize picture = control.view().getPictureSize();
    host.desktop.size = {picture.width, picture.height};
    host.desktop.update();  // a preview follows the changes
    platform::Bitmap all = paintGround(control.view(), host);
    platform::BitmapContext context(all);
    host.desktop.paint(*context.graphics());
    return all;
  });
}

// Gives the caret only for an edit field that can be typed into. Without a focus the cast yields
// null, and so nothing.
std::optional<platform::Rect> caretOf(const controls::Desktop& desktop) {
  const auto* const field = dynamic_cast<const controls::Edit*>(desktop.getFocus());
  return field && !field->isReadOnly() ? std::optional(field->caretOnDesktop()) : std::nullopt;
}

// Of a grid, the cell.
std::optional<platform::Rect> placeOf(const controls::Control* focus) {
  if (!focus) return {};
  platform::Rect place = focus->boundsOnDesktop();
  const auto* const grid = dynamic_cast<const ui::KlBAGridCtrl*>(focus);
  if (!grid || !grid->isValidCell(grid->getCurrentCell())) return place;
  const platform::Rect cell = grid->getVisibleCellRect(grid->getCurrentCell());
  // The cell is relative to its grid: a grid at 100, 50 with a cell at 20, 30 gives 120, 80.
  return platform::Rect{place.x + cell.x, place.y + cell.y, cell.width, cell.height};
}

// "Mode: Zoom", but "Page Setup, Scaling".
Text joined(const Text& first, const Text& second) {
  // An empty part brings no separator, so callers can start with an empty text and join in a loop.
  const Text joint = first.empty() || second.empty() ? u"" : first.ends_with(u':') ? u" " : u", ";
  return first + joint + second;
}

// Beside its fields: the question of a message box, or how far the printing is.
Text saidIn(controls::Control& window) {
  Text text;
  for (const controls::Control* const one : window.descendants()) {
    // Only shown labels whose text comes from a source function count; the others are skipped.
    const auto* const label = dynamic_cast<const controls::Label*>(one);
    if (label && label->source && label->isShown()) text = joined(text, label->source());
  }
  return text;
}

// The entry that the keys have reached in an open list.
Text readOpenList(const controls::Desktop& desktop) {
  const auto& windows = desktop.windows();
  // Only the last window is looked at. If it is no popup, the answer is empty and describeFocus
  // goes on with the focus.
  auto* const list = windows.empty() ? nullptr : dynamic_cast<controls::Popup*>(windows.back());
  Text entry;
  if (!list) return entry;
  for (const controls::Control* const one : list->descendants())
    entry = joined(entry, one->shownValue());
  return entry;
}

// "Border, Line, Width: 3": the dialog, its part, the field and its value. A button comes with what
// the dialog says: "Question, Delete the filter?, Yes".
Text describeFocus(const controls::Desktop& desktop) {
  controls::Control* const focus = desktop.getFocus();
  Text said = readOpenList(desktop);
  if (!said.empty()) return said;
  // Goes from the focus up to its window and puts each caption in front. For the example above,
  // the text grows from "3" to "Width: 3", then "Line, Width: 3", then "Border, Line, Width: 3".
  // Without a focus it stays empty.
  for (controls::Control* control = focus; control; control = control->parent()) {
    // The labels are added at the window, before its own caption, so they stand between the title
    // and the button.
    const bool isAsked = control == focus->window() && dynamic_cast<controls::Button*>(focus);
    if (isAsked) said = joined(saidIn(*control), said);
    // What is typed into a grid is part of its cell.
    if (const Text value = control->shownValue(); !value.empty()) said = value;
    // Only the focus itself falls back on its tool tip. A container without a caption adds
    // nothing.
    const bool isIcon = control == focus && control->caption.empty();
    said = joined(controls::plainCaption(isIcon ? control->toolTip : control->caption), said);
  }
  return said;
}

// Answers a copied text once: it is remembered as known, and the next call gives nothing until the
// clipboard differs again.
std::optional<Text> takeCopied(DialogHost& host) {
  const Text& text = host.desktop.clipboard;
  if (text == host.knownClipboard) return {};
  return host.knownClipboard = text;
}

}  // namespace

DialogHost& DnSessionContent::dialogHost() {
  if (!dialogHost_) dialogHost_ = std::make_shared<DialogHost>();
  // The link is renewed at each call, as hasInputSource and runDialog reach the session only
  // through it. Being weak, it does not keep the session alive.
  control_->dialogSession() = weak_from_this();
  return *dialogHost_;
}

// For calls from outside: enters the chart through call() and ends loading before the dialog can
// see the data. Loading ends even if there is no input source.
bool detail::callDialog(
    const YcGantt& gantt,
    const std::function<bool(ActXBaseControl&, const ui::DialogContext&)>& run) {
  return call(gantt, [&](ActXBaseControl& control) {
    control.endLoading();
    return runDialog(control, run);
  });
}

bool detail::hasInputSource(ActXBaseControl& control) {
  const std::shared_ptr<DnSessionContent> session = control.dialogSession().lock();
  return session && session->dialogHost().desktop.source;
}

// Sets up the desktop from the current picture and runs the dialog to its end. The local session
// pointer keeps the host alive meanwhile, even if the source lets go of the chart.
bool detail::runDialog(ActXBaseControl& control,
                       const std::function<bool(ActXBaseControl&, const ui::DialogContext&)>& run) {
  if (!hasInputSource(control)) return false;
  const std::shared_ptr<DnSessionContent> session = control.dialogSession().lock();
  DialogHost& host = session->dialogHost();
  const PixelSize picture = control.view().getPictureSize();
  host.desktop.size = {picture.width, picture.height};
  host.desktop.rightToLeft = pictureOf(control).isMirrored();
  // Captures a plain reference, since the session owns the desktop that holds this function. A
  // shared pointer would be a cycle that never frees either.
  host.desktop.supplyText = [&session = *session](int number, Text& text) {
    if (!session.control().isOpen()) return;
    session.control().holder().getTextEntryHandler()->retrieveSuppliedText(TextContext::common,
                                                                           number, text);
  };
  const auto tell = [&page = session->webPage()](const Text& message) { page.tell(message); };
  return run(control, {host.desktop, control.holder(), &control.view(), host.fileFolder, tell});
}

void YcGantt::SetInputSource(YcInputSource source) {
  DnSessionContent& session = *DnSessionContent::of(*this);
  controls::Desktop::InputSource& own = session.dialogHost().desktop.source;
  // The former source goes first. With an empty new one it stays that way, and dialogs answer
  // false from then on.
  own = nullptr;
  if (!source) return;
  own = [&session, source = std::make_shared<YcInputSource>(std::move(source))](auto until) {
    const std::optional<controls::Input> input = askForInput(session.control(), *source, until);
    if (input && input->kind == controls::Input::Kind::keyDown && !input->text.empty()) {
      DialogHost& host = session.dialogHost();
      // A key that comes with a text brings the clipboard along, set before the desktop handles
      // the key. It is marked as known too, or takeCopied would send it back as newly copied.
      host.desktop.clipboard = host.knownClipboard = input->text;
    }
    return input;
  };
  session.control().view().offerAdditionalViews();
}

void YcGantt::SetDialogFolder(const std::string& folder) {
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
  session->dialogHost().fileFolder = folder;
  session->control().holder().setVisitorFolder(folder);
}

// Packs the whole picture and leaves the state of the web page alone, so it does not disturb the
// differences that DialogReply works out.
std::string YcGantt::RenderDesktopPng() {
  const platform::Bitmap picture = paintDesktop(*this);
  return packPng(picture, picture.bounds());
}

std::string YcGantt::DialogReply(std::optional<std::chrono::steady_clock::time_point> until,
                                 const YcRequest& request) {
  using namespace std::chrono;
  std::optional<int64_t> idleIn;
  if (until) {
    // Rounded up, so that the page does not come back too early: 0.4 ms become 1. A time that has
    // passed gives 0, and no time at all gives no number.
    idleIn = std::max<int64_t>(ceil<milliseconds>(*until - steady_clock::now()).count(), 0);
  }
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
  WebPage& page = session->webPage();
  const auto seen = request.find(page.id + ".seen");
  const std::string valueName = page.id + ".value";  // or that with a number
  // The keys are sorted, so the first one not below the name is also the first that starts with
  // it, if there is one.
  const auto value = request.lower_bound(valueName);
  const bool hasValue = value != request.end() && value->first.starts_with(valueName);
  // The flag is reset with each reply. If it was not set although the request carries a value, the
  // page is told that the value was lost.
  const bool hasLostValue = !std::exchange(page.isHandlingRequest, false) && hasValue;
  const platform::Bitmap picture = paintDesktop(*this);
  const std::string shown = seen == request.end() ? std::string() : seen->second;
  // Compares with the picture that the page says it has. Without such a statement the reply is
  // marked as a full one.
  const std::vector<platform::Rect> changes = page.keepDialogPicture(PictureSums(picture), shown);
  return writeDialogReply(
      session->control(), page, {picture, changes, shown.empty()},
      {idleIn, caretOf(session->dialogHost().desktop), takeCopied(session->dialogHost()),
       describeFocus(session->dialogHost().desktop),
       placeOf(session->dialogHost().desktop.getFocus()), page.takeMessage(), hasLostValue});
}

bool YcGantt::OpenAboutBox() {
  return callDialog(*this, [](ActXBaseControl&, const ui::DialogContext& context) {
    // The empty u"" turns the macros into UTF-16 by joining literals, so they have to be string
    // literals themselves.
    return ui::KlBAAboutDialog(context,
                               {Text(kProductName), u"" GANTT_VERSION, u"" GANTT_DESCRIPTION})
        .doModalWithFont();
  });
}

}  // namespace gantt
