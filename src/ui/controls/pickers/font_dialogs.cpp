/*
 * Runs the font dialog for two kinds of stored font and writes the choice back only after OK. Tool
 * fonts keep their style as a code one above the dialog's bits, so choiceOf takes one off and
 * RyFontDialogCaller::run adds it again.
 */
#include "ui/controls/pickers/font_dialogs.h"

#include <algorithm>
#include <utility>

#include "app/settings/font_data.h"
#include "platform/ui/controls/pickers/font_dialog.h"

namespace ui {
namespace {

// A style's code is one more than its bits.
FontChoice choiceOf(const app::RyTool::FontAttributes& font) {
  constexpr int kUsualPoints = 10;
  // Style codes 0 and 1 both become 0, the regular style, and 4 becomes 3.
  return {font.name.empty() ? u"Arial" : font.name, font.size < 1 ? kUsualPoints : font.size,
          std::max(font.style, 1) - 1};
}

}  // namespace

platform::Font fillLogFont(const app::RyTool::FontAttributes& font) {
  return choiceOf(font).onScreen();
}

bool KlBAFontDialog::run(Desktop& desktop) {
  constexpr Argb kOpaque = 0xFF000000;
  // The opaque bits are added because the stored colour may come without them: 0x00112233 is shown
  // as 0xFF112233.
  FontDialog dialog(desktop, {font_.getFaceName(), font_.getPointSize(), font_.getBody(),
                              font_.getColor() | kOpaque});
  if (!dialog.run()) return false;
  const FontChoice& chosen = dialog.getFont();
  font_.setFaceName(chosen.family);
  font_.setPointSize(chosen.points);
  font_.setBody(chosen.style);
  font_.setColor(*chosen.color);
  return true;
}

RyFontDialogCaller::Changes RyFontDialogCaller::run() {
  FontDialog dialog(desktop_, choiceOf(font_));
  if (!dialog.run()) return {};
  const FontChoice& chosen = dialog.getFont();
  // The former font is compared as it was stored, not as it was shown. A style code of 0 comes
  // back as 1 and so counts as changed.
  const app::RyTool::FontAttributes before =
      std::exchange(font_, {chosen.family, chosen.points, chosen.style + 1});
  return {font_.name != before.name, font_.size != before.size, font_.style != before.style};
}

}  // namespace ui
