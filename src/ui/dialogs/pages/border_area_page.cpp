/*
 * Shows the boxes above and below a chart as buttons and lets the user edit their contents and
 * three switches. All edits go into `edited_`, a copy of the project's data, while `former_` keeps
 * the state they are compared with. The project itself changes in `apply`.
 */
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "platform/ui/controls/label.h"
#include "ui/controls/dialog/values.h"
#include "ui/dialogs/pages/chart_pages.h"
#include "ui/dialogs/pages/property_sheet.h"
#include "ui/elements/boxes/text_plot_dialog.h"

namespace ui {
namespace {

constexpr int kBorderAreaCaption = 18064;
constexpr int kBoxesInRow = 3;

}  // namespace

RyTextPlotDialog::RyTextPlotDialog(const PageContext& context)
    : RyBasePPGDialog(kBorderAreaCaption, DialogId::borderAreaPage, context),
      edited_(holder()),
      former_(holder()) {
  edited_.copy(project().getTextPlotData());
  // Both copies start out equal, so the page counts as unmodified until something is edited.
  former_.copy(edited_);
}

Layout RyTextPlotDialog::content() {
  std::vector<Layout> above, below;
  // Boxes 0 to 2 go into the row above the chart, the others below it.
  for (int box = 0; box < app::RyTextPlotData::kBoxes; ++box) {
    const Layout place = button(u"", [=, this] { editBox(box); });
    boxes_[box] = place.control().get();
    (box < kBoxesInRow ? above : below).push_back(place.grow());
  }
  // Has to follow the loop, as it writes the captions through the pointers stored there.
  nameBoxes();
  const auto paintChart = [this](Graphics& graphics, const Rect& area) {
    const Theme& theme = sheet().theme();
    theme.drawBox(graphics, area, Theme::kPanel, Theme::kLines);
    drawText(graphics, u"Chart", area, {theme.font, Theme::kSoftInk, Align::center});
  };
  using Boxes = app::RyTextPlotData;
  const auto option = [this](TextView caption, auto get, auto set) {
    return check(caption, property(edited_, get, set));
  };
  return column(
      group(u"Possible positions", table(kBoxesInRow, above), sample({400, 120}, paintChart),
            table(kBoxesInRow, below)),
      option(u"Vertical separation lines", &Boxes::getVerticalSeparators,
             &Boxes::setVerticalSeparators),
      option(u"Observe box positions", &Boxes::getUseFillerFields, &Boxes::setUseFillerFields),
      option(u"Observe box sizes", &Boxes::getUseBoxWidth, &Boxes::setUseBoxWidth), space());
}

void RyTextPlotDialog::editBox(int box) {
  RyTextPlotEditDialog(sheet().context(), edited_, box).doModalWithFont();
  // The dialog works on `edited_` directly, so the captions are read again afterwards.
  nameBoxes();
}

void RyTextPlotDialog::nameBoxes() {
  for (int box = 0; box < app::RyTextPlotData::kBoxes; ++box) {
    const app::TextPlotContents contents = edited_.getTextPlotEditData(box)->getContents();
    boxes_[box]->caption =
        contents == app::TextPlotContents::empty ? u"..." : contentsText(contents);
  }
}

bool RyTextPlotDialog::isModified() const { return !former_.hasSameValues(edited_); }

void RyTextPlotDialog::apply() {
  if (!isModified()) return;
  app::RyTextPlotData& live = project().getTextPlotData();
  // Needs the live data as it still is, hence before the copy overwrites it. `former_` comes last,
  // so that a second `apply` finds nothing to do.
  edited_.followChanges(former_, live);
  live.copy(edited_);
  former_.copy(edited_);
}

}  // namespace ui
