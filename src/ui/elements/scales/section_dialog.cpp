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

app::RyHandler& gridsOf(RySection& section, vocabulary::GridKind kind) {
  return *section.getGridHandler(kind);
}

}  // namespace

RyRibbonGridAssignmentDialog::Part::Part(EditContext& context, ElementKind kind, RySection& section,
                                         std::function<app::RyHandler&(RySection&)> listOf)
    : list(
          context, std::move(kind), [&section] { return &section; },
          [listOf](app::RyAttribute& owner) -> app::RyHandler& {
            return listOf(static_cast<RySection&>(owner));
          }),
      pane(list) {}

RyRibbonGridAssignmentDialog::RyRibbonGridAssignmentDialog(EditContext& context, RySection& section)
    : KlBADialog(context.dialog, app::formatText(kSectionCaption, {section.getName()}),
                 DialogId::section, {.help = true}),
      section_(section),
      ribbons_(context, timeRibbons(), section,
               [](RySection& own) -> app::RyHandler& { return own.getRibbonHandler(); }),
      lineGrids_(context, dateLineGrids(), section,
                 [](RySection& own) -> app::RyHandler& {
                   return gridsOf(own, vocabulary::GridKind::dateLines);
                 }),
      calendarGrids_(context, calendarGrids(), section, [](RySection& own) -> app::RyHandler& {
        return gridsOf(own, vocabulary::GridKind::calendar);
      }) {}

Layout RyRibbonGridAssignmentDialog::content() {
  return column(
      row(form({{u"Width per time unit:",
                 spin(number(section_, RySection::kBasicUnitWidth, kUsualUnitWidth),
                      [this] { return widthPerTimeUnit(section_); })}}),
          check(u"Collapse workfree periods", yesNo(section_, RySection::kCollapse)),
          check(u"3D effect", Value<bool>{[this] { return section_.getRibbons3DEffect(); },
                                          [this](bool on) { section_.setRibbons3DEffect(on); }})),
      tabs({{u"Time ribbons", ribbons_.pane.content()},
            {u"Line grids", lineGrids_.pane.content()},
            {u"Calendar grids", calendarGrids_.pane.content()}})
          .grow());
}

}  // namespace ui
