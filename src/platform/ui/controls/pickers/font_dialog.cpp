/*
 * Builds a dialog whose controls edit one FontChoice in place: the family, the size, the style
 * bits and, if one was given, the colour. The sample reads the same choice whenever it is painted,
 * so there is no separate copy to keep in step.
 */
#include "platform/ui/controls/pickers/font_dialog.h"

#include <set>

#include "platform/graphics/text/font_file.h"
#include "platform/ui/controls/label.h"
#include "platform/ui/controls/list_box.h"
#include "platform/ui/controls/pickers/color_dialog.h"
#include "platform/ui/controls/spin_edit.h"

namespace controls {

platform::Font FontChoice::onScreen() const {
  // The division drops the fraction: 10 points give 960 / 72 = 13 pixels. The wide type keeps the
  // product from overflowing, and the result is at least 1.
  const long long pixels = points * 96LL / 72;
  return platform::Font::make(family, static_cast<double>(std::max(pixels, 1LL)), style);
}

Value<bool> FontDialog::style(int bit) {
  // Setting a bit leaves the others alone, so each check box works on the shared number
  // independently.
  return {[=, this] { return (font_.style & bit) != 0; },
          [=, this](bool on) { font_.style = on ? font_.style | bit : font_.style & ~bit; }};
}

// Arial can always be drawn.
Layout FontDialog::familyList() {
  // The set sorts the names and drops duplicates, so adding a family that is installed does no
  // harm.
  std::set<Text> families = platform::installedFontFamilies();
  families.insert({u"Arial", font_.family});
  std::vector<Choice<Text>> choices;
  for (const Text& family : families) {
    if (!family.empty()) choices.push_back({family, family});
  }
  const Layout made = list(Entries::of(choices), indexAmong(value(font_.family), choices), 6);
  made.control()->caption = u"&Font:";
  return made;
}

// Needs a colour to be present, which holds because its button is shown only then. The colour
// dialog is opened without transparency, so an accepted colour is opaque.
void FontDialog::editColor() {
  ColorDialog dialog(home(), *font_.color);
  if (dialog.run()) font_.color = dialog.getColor();
}

Layout FontDialog::content() {
  constexpr int kMostPoints = 999;
  const auto paintSample = [this](Graphics& graphics, const Rect& area) {
    theme().drawBox(graphics, area, Theme::kPanel, Theme::kLines);
    drawText(graphics, u"AaBbYyZz", inset(area, 2, 2),
             {font_.onScreen(), font_.color.value_or(Theme::kInk), Align::center});
  };
  return column(
      row(column(label(u"&Font:"), familyList().grow()).grow(),
          column(form({{u"&Size:", integerSpin(home(), value(font_.points), 1, kMostPoints)}}),
                 check(u"&Bold", style(FontChoice::kBold)),
                 check(u"&Italic", style(FontChoice::kItalic)),
                 check(u"&Underline", style(FontChoice::kUnderlined)),
                 check(u"Stri&keout", style(FontChoice::kStruckOut)),
                 button(u"&Color ...", [this] { editColor(); }).shownIf([this] {
                   return font_.color.has_value();
                 }))),
      sample({360, 72}, paintSample));
}

}  // namespace controls
