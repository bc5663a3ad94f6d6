/*
 * Edits the attributes of a legend on a copy, which the controls read and write while the dialog
 * is open. Only commit() writes the copy back, so the caller's legend keeps its values until then.
 * Most controls also carry a number under which the application may supply another text. The
 * title's controls depend on its visibility, and the two counts on the chosen arrangement.
 */
#include "ui/elements/boxes/legend_dialog.h"

#include "app/settings/text_entries.h"
#include "platform/ui/controls/edit.h"
#include "ui/controls/dialog/spin.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/pickers/font_dialogs.h"

namespace ui {
namespace {

using app::RyLegendData;
using Arrangement = app::LegendArrangement;

// The texts that the application may replace.
enum LegendText {
  // The three arrangements take 15074 to 15076, directly below kMargins, so a fourth one would run
  // into its number.
  kTitleVisible = 14779,
  kTitleFont = 14780,
  kElementsFont = 14781,
  kRows = 14782,
  kColumns = 14783,
  kElements = 15072,
  kArrangement = 15073,
  kFirstArrangement = 15074,  // and the two behind it
  kMargins = 15077,
  kTopMargin = 15078,
  kBottomMargin = 15079,
};

const KlBASpinControlInfo kLegendCount{.minimum = 1, .maximum = 1000};
// Hundredths of a millimetre: the maximum of 1000 is 10 mm, and a step of 10 is 0.1 mm.
const KlBASpinControlInfo kLegendMargin{
    .format = u"%4.1f mm", .factor = 100, .step = 10, .maximum = 1000};

}  // namespace

// The legend is held by reference for commit(), so it must outlive the dialog.
RyLegendDialog::RyLegendDialog(const DialogContext& context, RyLegendData& legend)
    : KlBADialog(context, u"Legend Attributes", DialogId::legend,
                 {.textCategory = app::TextContext::legendDialog}),
      legend_(legend),
      edited_(legend) {}

Layout RyLegendDialog::content() {
  const Value<int> top =
      property(edited_, &RyLegendData::getTopMargin, &RyLegendData::setTopMargin);
  const Value<int> bottom =
      property(edited_, &RyLegendData::getBottomMargin, &RyLegendData::setBottomMargin);
  const auto chooseFont = [this] { KlBAFontDialog(edited_.getLegendFont()).run(home()); };
  return column(
      titleRow(), arrangementGroup(),
      group(u"Legend elements", row(button(u"Font...", chooseFont).suppliedAs(kElementsFont)))
          .suppliedAs(kElements),
      group(u"Margins",
            form({{u"Top margin:", spin(top, kLegendMargin).suppliedAs(kTopMargin)},
                  {u"Bottom margin:", spin(bottom, kLegendMargin).suppliedAs(kBottomMargin)}}))
          .suppliedAs(kMargins));
}

// The title and its font button are enabled by the same getter that the check box shows, so they
// follow it without state of their own.
Layout RyLegendDialog::titleRow() {
  const Value<bool> isVisible =
      property(edited_, &RyLegendData::isLegendTitleVisible, &RyLegendData::setLegendTitleVisible);
  const Value<Text> title =
      property(edited_, &RyLegendData::getLegendTitle, &RyLegendData::setLegendTitle);
  const auto chooseFont = [this] { KlBAFontDialog(edited_.getLegendTitleFont()).run(home()); };
  return column(check(u"Legend title visible", isVisible).suppliedAs(kTitleVisible),
                row(edit(title).grow(), button(u"Font ...", chooseFont).suppliedAs(kTitleFont))
                    .enabledIf(isVisible.get));
}

// The combined arrangement counts as fixed to either one. With fixedToRows only the rows can be
// edited, with fixedToColumns only the columns, and with fixedToRowsAndColumns both.
bool RyLegendDialog::isFixedTo(Arrangement single) const {
  const Arrangement arrangement = edited_.getArrangement();
  return arrangement == single || arrangement == Arrangement::fixedToRowsAndColumns;
}

Layout RyLegendDialog::arrangementGroup() {
  const Value<Arrangement> arrangement =
      property(edited_, &RyLegendData::getArrangement, &RyLegendData::setArrangement);
  const Value<int> rows = property(edited_, &RyLegendData::getMaxRows, &RyLegendData::setMaxRows);
  const Value<int> columns =
      property(edited_, &RyLegendData::getMaxColumns, &RyLegendData::setMaxColumns);
  const Layout choices =
      radios(arrangement, std::vector<Choice<Arrangement>>{
                              {u"Fixed to rows", Arrangement::fixedToRows},
                              {u"Fixed to columns", Arrangement::fixedToColumns},
                              {u"Fixed to rows and columns", Arrangement::fixedToRowsAndColumns}});
  // Numbers go out in the order of the choices above: rows get 15074, columns 15075 and both
  // 15076. Reordering the choices would give them each other's texts.
  for (int id = kFirstArrangement; const auto& choice : choices.control()->children())
    choice->suppliedId = id++;
  return group(
             u"Arrangement", choices,
             form({{u"Rows:", spin(rows, kLegendCount).suppliedAs(kRows).enabledIf([this] {
                      return isFixedTo(Arrangement::fixedToRows);
                    })},
                   {u"Columns:", spin(columns, kLegendCount).suppliedAs(kColumns).enabledIf([this] {
                      return isFixedTo(Arrangement::fixedToColumns);
                    })}}))
      .suppliedAs(kArrangement);
}

// Replaces the whole legend at once. Nothing is checked here, as the spin controls already limit
// the numbers.
bool RyLegendDialog::commit() {
  legend_ = edited_;
  return true;
}

}  // namespace ui
