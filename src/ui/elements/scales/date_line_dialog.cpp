/*
 * Lets the user edit one date line through pairs of getters and setters that work directly on the
 * line, which the preview reads as well. The text and the place of the label are bound together:
 * labelPosition supplies a text when a place is chosen, and labelOfDateLine sets or removes the
 * place when the text changes. The font is the exception, as it is chosen in a dialog of its own
 * and written back in one go.
 */
#include "ui/elements/scales/date_line_dialog.h"

#include "app/base/texts/resource_text.h"
#include "app/scales/grids/date_line.h"
#include "ui/controls/dialog/sides.h"
#include "ui/controls/pickers/color_picker.h"
#include "ui/controls/pickers/font_dialogs.h"
#include "ui/controls/samples/sample_combos.h"
#include "ui/elements/scales/texts.h"

namespace ui {
namespace {

using app::RyDateLine;
using app::RyHighlight;

constexpr int kNoPlace = 0;

bool hasLabel(const RyDateLine& line) {
  return line.getYCValue(RyDateLine::kTextPosition) != kNoPlace;
}

// A label without a text says the name of the line.
Value<int> labelPosition(RyDateLine& line) {
  return {[&line] { return line.getYCValue(RyDateLine::kTextPosition); },
          [&line](int place) {
            // The place is written first, since hasLabel reads it back. Choosing no label leaves
            // the text alone, so that a later choice of a place brings it back instead of the
            // name.
            line.setYCDefineString(RyDateLine::kTextPosition, place);
            if (hasLabel(line) && line.getString(RyDateLine::kText).empty()) {
              line.setString(RyDateLine::kText, line.getName());
            }
          }};
}

}  // namespace

// Emptying the text removes the place. A first text goes to the top right, while a label that
// already has a place keeps it.
Value<Text> labelOfDateLine(RyDateLine& line) {
  return {[&line] { return line.getString(RyDateLine::kText); },
          [&line](const Text& label) {
            line.setString(RyDateLine::kText, label);
            if (label.empty()) {
              line.setYCDefineString(RyDateLine::kTextPosition, kNoPlace);
            } else if (!hasLabel(line)) {
              line.setYCDefineString(RyDateLine::kTextPosition, vocabulary::NinePoint::topRight);
            }
          }};
}

// The context and the line are held by reference, also by the preview's callback, and have to
// outlive the dialog.
RyDateLineModify::RyDateLineModify(EditContext& context, RyDateLine& line)
    : KlBADialog(context.dialog, app::formatText(u"Edit Date Line \"%s\"", {line.getName()}),
                 DialogId::editDateLine, {.help = true}),
      editing_(context),
      line_(line),
      painter_(context.holder()),
      preview_(context.chart, [&line] { return RyDateLinePreview::Lines{&line}; }) {}

Layout RyDateLineModify::content() {
  return row(column(lineFields(), labelFields()), group(u"Preview", place(preview_).grow()).grow());
}

Layout RyDateLineModify::lineFields() {
  // The line must have a highlight, and the same one for as long as the dialog is open, because
  // the getters and setters below refer to it.
  RyHighlight& look = *line_.getHighlight();
  const Value<int> type{[&look] { return look.getLineType(); },
                        [&look](int to) { look.setLineType(to); }};
  const Value<int> thickness{[&look] { return look.getLineThickness(); },
                             [&look](int to) { look.setLineThickness(to); }};
  return group(
      u"Line",
      form({{u"&Type:",
             sampleCombo(painter_, usualLineTypes(NoLine::leftOut), &LineLook::type, type)},
            {u"T&hickness:",
             sampleCombo(painter_, usualThicknesses(), &LineLook::thickness, thickness)},
            {u"&Color:", colorPicker(editing_.holder(), color(look, RyHighlight::kLineColor))}}));
}

Layout RyDateLineModify::labelFields() {
  // The entry without a label is added by hand in front of the places. The sides are then arranged
  // for a mirrored window.
  std::vector<Choice<int>> places{{u"no label", kNoPlace}};
  for (const Choice<int>& place : numberChoices(kLabelPlaces).list()) places.push_back(place);
  // Asked anew through the line, so the font and the rotation follow the label. The text stays
  // enabled without one, because typing there is a way to create it.
  const auto isShown = [this] { return hasLabel(line_); };
  return group(
      u"Label",
      form({{u"&Position:", combo(labelPosition(line_), sidesAsSeen(places, isMirrored()))},
            {u"Te&xt:", edit(labelOfDateLine(line_))},
            {u"Font:", row(button(u"&Font...", [this] { editFont(); }),
                           colorPicker(editing_.holder(), color(line_, RyDateLine::kFontColor)))
                           .enabledIf(isShown)}}),
      check(u"Turning &annotation by 90 degrees", yesNo(line_, RyDateLine::kTextRotate))
          .enabledIf(isShown));
}

void RyDateLineModify::editFont() {
  const Value<FontValue> font = ui::font({RyDateLine::kFontName, RyDateLine::kFontBody,
                                          RyDateLine::kFontSize, RyDateLine::kFontColor})(line_);
  // The font dialog is given no colour, so the present one is remembered here and written back
  // with the chosen font. Cancelling leaves the line as it was.
  FontValue present = font.get();
  RyFontDialogCaller dialog(editing_.dialog.desktop, {present.face, present.size, present.style});
  if (!dialog.run()) return;
  const app::RyTool::FontAttributes& chosen = dialog.getFont();
  font.set({chosen.name, chosen.size, chosen.style, present.textColor});
}

}  // namespace ui
