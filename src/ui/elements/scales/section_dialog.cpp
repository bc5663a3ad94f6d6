/*
 * Builds the dialog for one time scale section: its width per time unit, two switches, and a tab
 * each for ribbons, line grids and calendar grids. Each tab is a pane that reaches its elements
 * through two callbacks, one for the owning section and one that picks the handler inside it.
 * Everything writes straight to the same section_.
 */
#include "ui/elements/scales/section_dialog.h"

#include "app/base/texts/resource_text.h"
#include "app/scales/section.h"
#include "platform/ui/controls/tabs.h"
#include "ui/elements/scales/section_lists.h"
#include "ui/elements/scales/sections.h"
#include "ui/elements/scales/texts.h"

namespace ui {
namespace {

using app::RySection;
using vocabulary::GridKind;

RySection& asSection(app::RyAttribute& owner) { return static_cast<RySection&>(owner); }

template <GridKind kind>
app::RyHandler& gridsOf(app::RyAttribute& owner) {
  // The kind is a template argument, so that each instance is a plain function from owner to
  // handler. The section must have a handler of that kind, since the pointer is dereferenced at
  // once.
  return *asSection(owner).getGridHandler(kind);
}

app::RyHandler& ribbonsOf(app::RyAttribute& owner) { return asSection(owner).getRibbonHandler(); }

}  // namespace

RyRibbonGridAssignmentDialog::RyRibbonGridAssignmentDialog(EditContext& context, RySection& section)
    : KlBADialog(context.dialog,
                 app::formatText(u"Edit Time Scale Section \"%s\"", {section.getName()}),
                 DialogId::section, {.help = true}),
      editing_(context),
      section_(section),
      ribbons_(
          context, timeRibbons(), [this] { return &section_; }, ribbonsOf),
      lineGrids_(
          context, dateLineGrids(), [this] { return &section_; }, gridsOf<GridKind::dateLines>),
      calendarGrids_(
          context, calendarGrids(), [this] { return &section_; }, gridsOf<GridKind::calendar>) {}

Layout RyRibbonGridAssignmentDialog::content() {
  // The limits of the width come from a callback, since they depend on the time unit and on the
  // axis.
  return column(
      row(form({{u"Width per time unit:",
                 spin(number(section_, RySection::kBasicUnitWidth),
                      [this] { return widthPerTimeUnit(editing_, section_); })}}),
          check(u"Collapse workfree periods", yesNo(section_, RySection::kCollapse)),
          check(u"3D effect", Value<bool>{[this] { return section_.getRibbons3DEffect(); },
                                          [this](bool on) { section_.setRibbons3DEffect(on); }})),
      tabs({{u"Time ribbons", ribbons_.content()},
            {u"Line grids", lineGrids_.content()},
            {u"Calendar grids", calendarGrids_.content()}})
          .grow());
}

}  // namespace ui
