/*
 * Builds the dialog for one histogram: one tab with its curves, another with its numeric scales
 * above the ribbons of the scale that is current in the list. The lists work directly on the
 * histogram that the caller passes. On confirmation commit() goes through the scales once more and
 * brings the lines between ribbons and the grid into step with what the ribbons now say.
 */
#include "ui/elements/histograms/histogram_dialog.h"

#include "app/histograms/histogram.h"
#include "platform/ui/controls/tabs.h"
#include "ui/elements/histograms/curves.h"
#include "ui/elements/histograms/numeric_scales.h"
#include "ui/elements/histograms/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyHistogram;
using app::RyRibbon;
using app::RySection;

// The cast is unchecked, so the owner function that is paired with this one has to deliver a
// histogram.
app::RyHandler& scalesOf(app::RyAttribute& histogram) {
  return static_cast<RyHistogram&>(histogram).getNumericScaleHandler();
}
app::RyHandler& curvesOf(app::RyAttribute& histogram) {
  return static_cast<RyHistogram&>(histogram).getCurveHandler();
}
// The list shows the ribbons of the first section, while commit() goes through all sections. A
// scale without a section must not get here.
app::RyHandler& ribbonsOfScale(app::RyAttribute& scale) {
  return static_cast<app::RyScale&>(scale).getSection(0)->getRibbonHandler();
}

// Between two ribbons there is one line, or none: the first says which, and the second follows.
void joinBorderlines(app::RyRibbonHandler& ribbons) {
  for (int i = 1; i < ribbons.size(); ++i) {
    const RyRibbon& before = *ribbons.at(i - 1);
    // A numeric ribbon is followed by a line in any case, a textual one decides by its own flag.
    // After a textual ribbon with after = false, the next one gets before = false.
    const bool hasLine =
        before.getType() != app::RibbonType::numericAnnotation || before.getBorderlines().after;
    // The ribbon's own after is kept, because the next round reads it.
    ribbons.at(i)->setBorderlines({hasLine, ribbons.at(i)->getBorderlines().after});
  }
}

// The lines across the histogram follow the major ticks of the innermost ribbon.
void alignGrid(RySection& section) {
  const app::RyRibbonHandler& ribbons = section.getRibbonHandler();
  app::RyGridHandler& grids = *section.getGridHandler(vocabulary::GridKind::numericLines);
  if (ribbons.isEmpty() || grids.isEmpty()) return;
  const RyRibbon& last = *ribbons.at(ribbons.size() - 1);
  // Without major ticks there is nothing to follow, and the grid keeps its unit.
  if (last.getString(RyRibbon::kMajorTicks).empty()) return;
  // The unit is stored times its divisor, so both are copied: 5000 with divisor 1000 means 5, but
  // would mean 5000 beside a divisor of 1.
  grids.at(0)->setString(app::RyGrid::kUnit, last.getString(RyRibbon::kMajorTicks));
  grids.at(0)->setString(app::RyGrid::kLongDoubleDivisor,
                         last.getString(RyRibbon::kLongDoubleDivisor));
}

}  // namespace

// The owner of the ribbons is looked up through scales_, which is therefore declared, and so
// built, before ribbons_.
RyCurveNumericScaleAssignmentDialog::RyCurveNumericScaleAssignmentDialog(EditContext& context,
                                                                         RyHistogram& histogram)
    : KlBADialog(context.dialog,
                 context.textOf(kEditElement, ElementType::histogram, {histogram.getName()}),
                 DialogId::histogram, {.help = true}),
      editing_(context),
      histogram_(histogram),
      scales_(
          context, numericScales(), [this] { return &histogram_; }, scalesOf),
      ribbons_(
          context, numericRibbons(), [this] { return scales_.pane.getCurrent(); }, ribbonsOfScale),
      curves_(
          context, curves(), [this] { return &histogram_; }, curvesOf) {}

Layout RyCurveNumericScaleAssignmentDialog::content() {
  const auto title = [this](ElementType type) { return editing_.textOf(kElements, type); };
  return tabs({{title(ElementType::curve), curves_.content()},
               {title(ElementType::numericScale),
                column(scales_.content().grow(),
                       group(title(ElementType::ribbon), ribbons_.content().grow()).grow())}})
      .grow();
}

bool RyCurveNumericScaleAssignmentDialog::commit() {
  // Curves are not counted, since neither step below depends on them.
  if (scales_.list.revision() + ribbons_.list.revision() == 0) return true;
  for (const app::RyScale& scale : histogram_.getNumericScaleHandler()) {
    for (RySection& section : scale.getSectionHandler()) {
      joinBorderlines(section.getRibbonHandler());
      alignGrid(section);
    }
  }
  return true;
}

}  // namespace ui
