/*
 * Offers one button for each kind of element that can be administered, and leaves opening the
 * dialog and enabling the button to the base class; the page stages no settings itself.
 */
#include "ui/dialogs/pages/chart_pages.h"

namespace ui {
namespace {

constexpr int kObjectsCaption = 18063;

}  // namespace

KlAutoElementPPG::KlAutoElementPPG(const PageContext& context)
    : RyBasePPGDialog(kObjectsCaption, DialogId::objectsPage, context) {}

Layout KlAutoElementPPG::content() {
  using enum app::ElementType;
  // The using-declaration brings the enumerator table into this scope, where it hides the function
  // of that name. That is why the layout below is built with ui:: in front.
  constexpr struct {
    TextView caption;
    app::ElementType kind;
  } kKinds[] = {{u"D&ata tables...", dataTable},
                {u"&Filters...", filter},
                {u"&Maps...", map},
                {u"&Calendars...", calendar},
                {u"Calendar &profiles...", calendarProfile},
                {u"&Grouping...", hierarchy},
                {u"&Layers...", layer},
                {u"&Tables...", table},
                {u"Time &scales...", timeScale},
                {u"&Boxes...", app::ElementType::box},
                {u"Bo&x formats...", boxFormat},
                {u"&Date lines...", dateLine},
                {u"L&ine formats...", lineFormat},
                {u"Li&nk appearances...", linkAppearance}};
  std::vector<Layout> buttons;
  for (const auto& [caption, kind] : kKinds)
    buttons.push_back(elementsButton(caption, kind).grow());
  return ui::column(ui::table(2, buttons), space());
}

}  // namespace ui
