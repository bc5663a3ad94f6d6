/*
 * Edits one box around a printed chart, working on a copy of the whole set of boxes. The kind of
 * contents decides which groups are enabled: text lines, picture, size or legend attributes.
 * refresh() remembers the line that had the focus, which the font button and the placeholder
 * button then work on. Both need the control pointers that content() stores while it builds the
 * layout. commit() checks the picture and copies the set back.
 */
#include "ui/elements/boxes/text_plot_dialog.h"

#include <algorithm>

#include "app/base/elements/named_list.h"
#include "app/base/files/dir_manager.h"
#include "app/base/files/file_tools.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface.h"
#include "app/settings/global_data.h"
#include "platform/ui/controls/combo_box.h"
#include "ui/controls/dialog/sides.h"
#include "ui/controls/dialog/spin.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/pickers/font_dialogs.h"
#include "ui/controls/pickers/graphics_file.h"
#include "ui/elements/boxes/legend_dialog.h"

namespace ui {
namespace {

using app::RyTextPlotEditData;
using Alignment = app::TextPlotAlignment;
using Contents = app::TextPlotContents;

// Whole millimetres.
const KlBASpinControlInfo kLargestSize{.factor = 100, .step = 100, .maximum = 100000};

Text fontCaption(int line) { return Text(u"Font for &line ") + app::toText(line + 1); }

// Accepts the name of an image resource, a valid URL or an existing file. The file comes last,
// with its path made absolute first. An empty name is turned down before that, as it names no
// picture.
bool isPicture(app::RyGlobalDataHolder& holder, Text name) {
  if (name.empty()) return false;
  return holder.isImageResource(name) || app::KlBATool::isValidURL(name) ||
         app::KlBADirManager::checkFileExistence(
             holder.getAbsoluteFilePath(name, app::RyGlobalDataHolder::FileCheck::none));
}

}  // namespace

// Contents::empty has no case of its own and gets its word from the default, as does a value that
// isn't listed.
TextView contentsText(Contents contents) {
  switch (contents) {
    case Contents::text:
      return app::loadString(15098);
    case Contents::graphics:
      return app::loadString(15099);
    case Contents::legend:
      return app::loadString(15100);
    case Contents::textWithGraphics:
      return app::loadString(15109);
    case Contents::title:
      return app::loadString(15170);
    default:
      return u"Empty";
  }
}

RyTextPlotEditDialog::RyTextPlotEditDialog(const DialogContext& context, app::RyTextPlotData& boxes,
                                           int box)
    : KlBADialog(context, u"Specification of Texts, Graphics and Legend", DialogId::textPlotBox,
                 {.help = true}),
      boxes_(boxes),
      edited_(context.holder),
      index_(box) {
  // Takes all boxes and not just the edited one, since commit() copies the whole set back.
  edited_.copy(boxes);
}

// Text with graphics counts here and in showsPicture() too, so such a box has both its lines and
// its picture enabled.
bool RyTextPlotEditDialog::showsText() {
  const Contents contents = box().getContents();
  return contents == Contents::text || contents == Contents::textWithGraphics;
}

bool RyTextPlotEditDialog::showsPicture() {
  const Contents contents = box().getContents();
  return contents == Contents::graphics || contents == Contents::textWithGraphics;
}

// The content

Layout RyTextPlotEditDialog::content() {
  return column(row(contentsGroup(), placeGroup().grow()), pictureRow(), linesGroup());
}

// Two kinds are only offered to a box that has them.
Layout RyTextPlotEditDialog::contentsGroup() {
  std::vector<Choice<Contents>> kinds;
  for (const Contents kind :
       {Contents::empty, Contents::text, Contents::graphics, Contents::legend}) {
    kinds.push_back({Text(contentsText(kind)), kind});
  }
  const Contents present = box().getContents();
  // Text with graphics and title are missing from the list above. A box that has one of them when
  // the dialog is built gets it as a fifth choice, and can return to it after trying another.
  if (!std::ranges::count(kinds, present, &Choice<Contents>::value))
    kinds.push_back({Text(contentsText(present)), present});

  // The legend dialog commits into the copy held here, so its changes reach the caller only when
  // this dialog commits too.
  const auto editLegend = [this] {
    RyLegendDialog(context(), edited_.getLegendData()).doModalWithFont();
  };
  return group(
      u"Type of contents",
      radios(property(box(), &RyTextPlotEditData::getContents, &RyTextPlotEditData::setContents),
             kinds),
      button(u"Legend attributes...", editLegend).enabledIf([this] {
        return box().getContents() == Contents::legend;
      }));
}

Layout RyTextPlotEditDialog::placeGroup() {
  // Sizes are held in hundredths of a millimetre: a step of 100 is 1 mm, and the maximum of 100000
  // is 1000 mm.
  const auto size = [this](auto get, auto set) {
    return spin(property(box(), get, set), kLargestSize);
  };
  // Text and pictures have an alignment and a width, but the height below is only for pictures. A
  // legend or an empty box uses none of them.
  const auto isPlaced = [this] { return showsText() || showsPicture(); };
  return group(
      u"Alignment",
      radios(property(box(), &RyTextPlotEditData::getAlignment, &RyTextPlotEditData::setAlignment),
             sidesAsSeen<Alignment>({{u"Left", Alignment::left},
                                     {u"Centered", Alignment::centered},
                                     {u"Right", Alignment::right}},
                                    isMirrored()))
          .enabledIf(isPlaced),
      form({{u"Max. Width (mm):",
             size(&RyTextPlotEditData::getObjectWidth, &RyTextPlotEditData::setObjectWidth)
                 .enabledIf(isPlaced)},
            {u"Max. Height (mm):",
             size(&RyTextPlotEditData::getObjectHeight, &RyTextPlotEditData::setObjectHeight)
                 .enabledIf([this] { return showsPicture(); })}}));
}

// Shared by the field and the Browse button, so a chosen file goes where the field reads it.
Value<Text> RyTextPlotEditDialog::picture() {
  return property(box(), &RyTextPlotEditData::getGraphicsFile,
                  &RyTextPlotEditData::setGraphicsFile);
}

// A path that is typed could name any file of the server.
Layout RyTextPlotEditDialog::pictureRow() {
  const Layout field = edit(picture(), {.readOnly = true});
  // Kept so that commit() can put the focus here when the picture is missing. The pointer doesn't
  // own the control.
  pictureField_ = field.control().get();
  return form({{u"Graphics file",
                row(field.grow(),
                    button(u"Browse...", [this] { chooseGraphicsFile(context(), picture()); }))}})
      .enabledIf([this] { return showsPicture(); });
}

Layout RyTextPlotEditDialog::linesGroup() {
  std::vector<FormRow> rows;
  for (int line = 0; line < RyTextPlotEditData::kLines; ++line) {
    // The line number is copied into both functions because they run long after the loop variable
    // is gone.
    const Layout field =
        edit(Value<Text>{[=, this] { return box().getTextLinesText(line); },
                         [=, this](const Text& text) { box().changeTextLinesText(line, text); }});
    lines_[line] = static_cast<Edit*>(field.control().get());
    rows.push_back({app::toText(line + 1) + u'.', field});
  }
  // The caption starts with line_ at 0, and refresh() renews it through the pointer stored below.
  const Layout fontOfLine = button(fontCaption(line_), [this] { chooseFontOfLine(); });
  fontOfLine_ = fontOfLine.control().get();
  return group(u"Lines of text", form(rows),
               row(button(u"Font for &all lines...", [this] { chooseFontOfAllLines(); }),
                   fontOfLine, button(u"&Clear all texts", [this] { clearLines(); })),
               placeholderRow())
      .enabledIf([this] { return showsText(); });
}

Layout RyTextPlotEditDialog::placeholderRow() {
  std::vector<Choice<Text>> placeholders =
      choicesOf(context().holder.getSavedInterface()->getPlaceholderList());
  // Only the shown text loses its leading spaces. The value stays as it is, because
  // addPlaceholder() looks the placeholder up by it.
  for (Choice<Text>& one : placeholders) one.text = app::trimLeft(one.text);
  const Value<Text> chosen = property(box(), &RyTextPlotEditData::getProjectDetails,
                                      &RyTextPlotEditData::setProjectDetails);
  return form({{u"&Project details", row(combo(chosen, placeholders).grow(),
                                         button(u"A&dd", [this] { addPlaceholder(); }))}});
}

void RyTextPlotEditDialog::refresh() {
  const auto focused = std::ranges::find_if(lines_, &Edit::hasFocus);
  if (focused != lines_.end()) line_ = static_cast<int>(focused - lines_.begin());
  fontOfLine_->caption = fontCaption(line_);
}

// Its buttons

void RyTextPlotEditDialog::chooseFontOfLine() {
  KlBAFontDialog(*box().getFontData(line_)).run(home());
}

void RyTextPlotEditDialog::chooseFontOfAllLines() {
  // The dialog works on the font of the first line. Unless it is confirmed, the other lines keep
  // their fonts.
  if (!KlBAFontDialog(*box().getFontData(0)).run(home())) return;
  for (int line = 1; line < RyTextPlotEditData::kLines; ++line)
    *box().getFontData(line) = *box().getFontData(0);
}

void RyTextPlotEditDialog::clearLines() {
  // Empties the texts only; the fonts of the lines stay.
  for (int line = 0; line < RyTextPlotEditData::kLines; ++line) box().changeTextLinesText(line, {});
}

// Behind what is selected in the line.
void RyTextPlotEditDialog::addPlaceholder() {
  const app::KlBAListItemObject* const chosen =
      context().holder.getSavedInterface()->getPlaceholderList().getObjectByIDString(
          box().getProjectDetails());
  // Without a chosen placeholder, or with one that the list no longer has, the line stays
  // unchanged.
  if (!chosen) return;
  const TextView added = app::trimLeft(chosen->getName());
  Edit& field = *lines_[line_];
  // Read before setText(), which replaces the contents of the field. Selected text is kept, as the
  // placeholder goes in behind it: with the selection ending at 5 and a placeholder of 6
  // characters, the caret ends up at 11.
  const std::size_t place = field.buffer().selectionEnd();
  box().changeTextLinesText(line_, Text(field.text()).insert(place, added));
  // Shows what the box has stored and not the text put together above, so field and box agree.
  field.setText(box().getTextLinesText(line_));
  field.focus();
  field.buffer().moveCaret(place + added.size());
}

bool RyTextPlotEditDialog::commit() {
  // The file matters only while the contents show a picture, so a name left over from an earlier
  // choice doesn't block a text box. On failure the caller's boxes are still untouched.
  if (showsPicture() && !isPicture(context().holder, box().getGraphicsFile())) {
    pictureField_->focus();
    showMessage(home(), u"Graphics file not specified or not existent.");
    return false;
  }
  // Copies back the whole set, with the legend attributes changed from here.
  boxes_.copy(edited_);
  return true;
}

}  // namespace ui
