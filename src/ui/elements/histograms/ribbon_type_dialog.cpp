/*
 * Lets the user choose whether a ribbon shows numbers or texts, and edit those texts and the line
 * after it. The controls work on a copy, and commit() carries the edited slots to the real ribbon,
 * which stays untouched until then.
 */
#include "ui/elements/histograms/ribbon_type_dialog.h"

#include "platform/ui/controls/buttons.h"

namespace ui {
namespace {

using app::RyRibbon;

Value<bool> hasSeparationLine(RyRibbon& ribbon) {
  // Sets before as well. When the histogram dialog is confirmed with changed ribbons,
  // joinBorderlines derives before anew for all but the first ribbon.
  return {[&ribbon] { return ribbon.getBorderlines().after; },
          [&ribbon](bool on) { ribbon.setBorderlines({.before = true, .after = on}); }};
}

}  // namespace

RyRibbonTypeModify::RyRibbonTypeModify(EditContext& context, RyRibbon& ribbon)
    : KlBADialog(context.dialog, u"Select ribbon type", DialogId::ribbonType, {.help = true}),
      ribbon_(ribbon),
      copy_(ribbon) {}

Layout RyRibbonTypeModify::content() {
  std::vector<FormRow> texts;
  // The five labels get the items 1, 3, 5, 7 and 9.
  for (int item = 1; const TextView label : {u"10% from top", u"30% from top", u"50% from top",
                                             u"70% from top", u"90% from top"}) {
    texts.push_back({Text(label), edit(text(copy_, {RyRibbon::kAnnotationStrings, item}))});
    item += 2;  // the one between is its place
  }
  // The texts and the line depend on the type in the copy, so they follow the radio buttons at
  // once.
  return column(
      radios(symbol(copy_, RyRibbon::kType),
             std::vector<Choice<int>>{{u"Numerical", int(app::RibbonType::numeric)},
                                      {u"Textual", int(app::RibbonType::numericAnnotation)}}),
      column(form(std::move(texts)), check(u"Show separation line", hasSeparationLine(copy_)))
          .enabledIf([this] { return copy_.getType() == app::RibbonType::numericAnnotation; }));
}

bool RyRibbonTypeModify::commit() {
  // A control for a further slot needs that slot here too, or its change is lost.
  for (const app::Slot slot :
       {RyRibbon::kType, RyRibbon::kAnnotationStrings, RyRibbon::kBorderline}) {
    ribbon_.setString(slot, copy_.getString(slot));
  }
  return true;
}

}  // namespace ui
