/*
 * Edits a working copy of the page settings and writes it to the layout on commit. The controls
 * are bound to setup_, while stored_ keeps what the layout is known to hold; their difference
 * tells whether there is anything to write, and what. A commit first settles margins and dates,
 * then stores, and for a preview takes everything back if no page would result. Column count,
 * folding form and time limits have a second field each, because switching them off overwrites the
 * setting itself with 0.
 */
#include "ui/print/page_setup_dialog.h"

#include <algorithm>
#include <cmath>

#include "app/base/texts/number_format.h"
#include "app/base/texts/number_text.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/common/print_dialog.h"
#include "platform/ui/controls/label.h"
#include "platform/ui/controls/spin_edit.h"
#include "ui/controls/pickers/date_time_ctrl.h"

namespace ui {
namespace {

using vocabulary::PageRepeat;
using vocabulary::Scaling;

constexpr int kPerPercent = 1000;
constexpr int kPerCentimetre = 1000;
constexpr int kPerInch = 2500;
constexpr int kMostColumns = 99;

// The shown number is the stored one divided by `factor`; the others are meant as they are shown.
struct ShownRange {
  double least;
  double most;
  int factor = 1;
  double step = 1;
  char16_t decimalSign = u'.';

  // Clamping comes before scaling, so the product stays well within an int for the ranges used
  // here. A typed 12.34 with factor 1000 is stored as 12340, and a zoom of 0 becomes 1 percent,
  // stored as 1000.
  int stored(double shown) const {
    return static_cast<int>(std::lround(std::clamp(shown, least, most) * factor));
  }
  Text text(int stored) const {
    return factor == 1 ? digitsOf(stored)
                       : decimalText(static_cast<double>(stored) / factor, decimalSign);
  }
};

// It never refuses: at each key a number out of range becomes the nearest bound, and is selected.
Layout selfCorrectingSpin(Value<int> number, ShownRange range) {
  const TypedValue typed{
      [=] { return range.text(number.get()); },
      [=](const Text& text) { return number.set(range.stored(readDecimal(text))), Refusal(); }};
  // The value is first brought to the nearest whole step and then moved. With step 0.1 and factor
  // 1000, a stored 1234 is 12.34 steps, rounds to 12, and one step up gives 1300. At a bound the
  // number stays there.
  const auto step = [=](int count) {
    const double steps = std::round(number.get() / (range.step * range.factor)) + count;
    return number.set(range.stored(steps * range.step)), true;
  };
  const auto field =
      std::make_shared<SpinEdit>(typed, step, EditOptions{.characters = 7, .longest = 14});
  // The control is captured by reference. A copy of the shared pointer would make the control own
  // itself, and it would never be freed.
  field->onTyping = [=, &field = *field] {
    const double shown = readDecimal(field.text());
    // Text within the range is left as typed. An empty field goes on to the correction below, like
    // a number out of range.
    if (!field.text().empty() && shown >= range.least && shown <= range.most) return;
    number.set(range.stored(shown));
    // show() reads the number back, so the field displays what was really stored. In a page count
    // field a typed 0 turns into a selected 1, which the next digit replaces.
    field.setText(typed.show());
    field.buffer().selectAll();
  };
  return field;
}

// A check for a setting that is `off`, or else `on`.
template <class T>
Value<bool> switchOf(T& setting, T off, T on) {
  // Both functions keep a reference to the setting, which must outlive the control; here the
  // settings are members of the dialog. Any value other than `off` counts as on, so a frame of 3
  // shows as checked and stays 3 until the check is used.
  return {[&setting, off] { return setting != off; },
          [&setting, off, on](bool isOn) { setting = isOn ? on : off; }};
}

}  // namespace

PageSetupDialog::PageSetupDialog(const PrintSession& session, std::function<void()> onApplied)
    : PrintSessionDialog(session, session.text(PrintText::pageSetup), DialogId::pageSetup),
      onApplied_(std::move(onApplied)) {
  reload();
}

// The working copy

void PageSetupDialog::reload() {
  // The fields are emptied before setup_ is loaded, so that anything this might write into the old
  // copy is overwritten.
  for (Control* const control : descendants()) {
    if (auto* const field = dynamic_cast<Edit*>(control)) field->setText({});
  }
  // Both copies start out equal. The margin corrections below change setup_ alone, so a layout
  // whose margins don't fit counts as modified from the start.
  setup_ = stored_ = PageSetup::load(session_.layout());
  // With no table (0) or a column list (-1) there is no count to show, and that of the chart is
  // taken, up to 99.
  columnCount_ = std::min(
      setup_.tableColumns > 0 ? setup_.tableColumns : session_.measure(ChartAttr::tableColumnCount),
      kMostColumns);
  // 0 is less than any letter, so without folding marks the form offered first is A.
  foldingForm_ = std::max<int>(setup_.foldingMarks, 'A');

  // The first date that isn't 0 wins: that of the layout, then the one used last, then that of the
  // project. The result is kept within the chart's times. It is only the date to offer; setup_
  // keeps its 0 for a limit that is off.
  const auto limit = [](uint32_t set, uint32_t last, uint32_t ofProject) {
    return set != 0 ? set : last != 0 ? last : ofProject;
  };
  const app::PrintSettings& options = session_.settings();
  const app::DateSpan project = session_.host.projectTimes;
  start_.date = std::max(limit(setup_.startTime, options.lastStartTime, project.start),
                         session_.chart.get(ChartAttr::startTime));
  end_.date = std::min(limit(setup_.endTime, options.lastEndTime, project.end),
                       session_.chart.get(ChartAttr::endTime));

  // A call covers the opposite side as well, so left and top are enough for all four margins.
  correctMargin(PageSetup::left);
  correctMargin(PageSetup::top);
  measurePages();
}

void PageSetupDialog::reloadScaling() {
  // stored_ takes the layout as it is now, so that a later commit compares with the present state.
  // A number that moved in the layout since the last look replaces the edited one: if the zoom
  // went from 100000 to 80000, setup_ gets 80000. A number that didn't move keeps the user's edit.
  const PageSetup former = std::exchange(stored_, PageSetup::load(session_.layout()));
  for (int PageSetup::*number :
       {&PageSetup::zoom, &PageSetup::pagesAcross, &PageSetup::pagesDown}) {
    if (stored_.*number != former.*number) setup_.*number = stored_.*number;
  }
  measurePages();
}

// These figures are measured after loading and storing, and not while the user edits, so the group
// of current values describes the layout and not the working copy.
void PageSetupDialog::measurePages() {
  currentZoom_ = session_.measure(ChartAttr::outputZoom);
  currentPages_ = {session_.measure(ChartAttr::pageColumns), session_.measure(ChartAttr::pageRows)};
}

bool PageSetupDialog::correctMargin(PageSetup::Side side) {
  const wrapper::GfPageLayout& layout = session_.layout();
  PageSetup::Margins unprintable{};
  for (int one = PageSetup::left; one <= PageSetup::bottom; ++one) {
    unprintable[one] = layout.get(PageLayoutAttr::unprintableMargin[one]);
  }
  // A printer measures its sheet in pixels, which leaves odd hundredths of a millimetre.
  const auto rounded = [&](const auto& length) { return (layout.get(length) + 5) / 10 * 10; };
  // The rounding goes to the nearest tenth of a millimetre: 20997 becomes 21000, and 29704 becomes
  // 29700.
  const Size sheet{rounded(PageLayoutAttr::sheetWidth), rounded(PageLayoutAttr::sheetHeight)};
  const PageSetup::Margins allowed = marginsWithRoom(setup_.margins, side, sheet, unprintable);
  // The exchange writes the allowed margins and compares the former ones with them in one step;
  // equal means there was nothing to correct.
  if (std::exchange(setup_.margins, allowed) == allowed) return false;
  // The constructor also gets here through reload(), when there are no margin fields yet.
  if (isOpen()) marginFields_[side]->focus();
  // An assignment on purpose: it notes the correction for commit(), until refresh() clears it, and
  // returns true.
  return justCorrected_ = true;
}

bool PageSetupDialog::commit() {
  // A margin corrected by the same input stops the commit, so that the user sees the new number
  // before it is used. If left is corrected here, top is not looked at until the next attempt.
  if (justCorrected_ || correctMargin(PageSetup::left) || correctMargin(PageSetup::top))
    return false;
  // The picker exists only if the rows for the time limits were built; without them the user
  // couldn't mend the dates. A start of 0 never exceeds the end, and equal dates pass.
  if (start_.picker && setup_.endTime != 0 && setup_.startTime > setup_.endTime) {
    start_.picker->focus();
    showMessage(home(), textOf(PrintText::wrongDates), caption);
    return false;
  }
  if (!isModified()) return true;

  // The layout is refreshed after each store, because the page count below is measured from what
  // was written.
  const auto replace = [this](const PageSetup& former, const PageSetup& setup) {
    setup.store(session_.layout(), former);
    session_.refreshLayout();
  };
  replace(stored_, setup_);
  if (onApplied_ && session_.measure(ChartAttr::pageCount) == 0) {
    // With the arguments swapped, exactly the settings just written go back to their former
    // values. setup_ and stored_ are untouched, so the edits remain on screen and still count as
    // modified.
    replace(setup_, stored_);
    showMessage(home(), textOf(PrintText::unprintable), caption);
    return false;
  }
  stored_ = setup_;
  // The dates are remembered for reload(), which offers them where a layout has no limits. A limit
  // that is off leaves the remembered date alone.
  if (setup_.startTime != 0) session_.settings().lastStartTime = setup_.startTime;
  if (setup_.endTime != 0) session_.settings().lastEndTime = setup_.endTime;
  measurePages();
  if (onApplied_) onApplied_();
  return true;
}

// Either the table or the diagram is always printed.
void PageSetupDialog::showTable(bool shown) {
  const bool listed = session_.settings().showsTableColumnRange;
  // The count can be 0 after the user has stepped it down to nothing. Without this line, switching
  // the table on would store 0, which means no table.
  if (shown) columnCount_ = std::max(columnCount_, 1);
  setup_.tableColumns = !shown ? 0 : listed ? PageSetup::kListedColumns : columnCount_;
  if (!shown) setup_.printsDiagram = true;
}

char16_t PageSetupDialog::decimalSign() const {
  return app::NumberFormat(context().holder.getSettingsData().getDoubleOutputFormat())
      .decimalSign();
}

bool PageSetupDialog::canAlign() const {
  // The alignment is locked only if pages are padded, something is repeated, and the scaling isn't
  // a fit to 1 by 1 page.
  const bool fitsOnePage =
      scalesBy(Scaling::fitToPages) && setup_.pagesAcross == 1 && setup_.pagesDown == 1;
  return !setup_.padsPages || setup_.repeat == PageRepeat::nothing || fitsOnePage;
}

// The content

Layout PageSetupDialog::content() {
  return row(column(scalingGroup(), currentGroup(), space()), sample({8, 1}, [](auto&, auto&) {}),
             column(optionsGroup(), footerGroup(), marginsGroup(), space()));
}

std::vector<Layout> PageSetupDialog::buttons() {
  std::vector<Layout> all = PrintSessionDialog::buttons();
  if (!onApplied_) return all;
  // isModified() looks at setup_ alone, so a field still being typed in has to enable the button
  // by itself.
  all.push_back(button(textOf(PrintText::apply), [this] { commit(); }).enabledIf([this] {
    return isModified() || isTyping();
  }));
  return all;
}

template <class T>
std::vector<Choice<T>> PageSetupDialog::choicesOf(const SuppliedText& list,
                                                  const std::vector<T>& values) const {
  // Texts and values are paired by position, and the number of choices made so far is the index of
  // the next value. A list with four texts for three values gives three choices; with two texts
  // the third value can't be chosen.
  std::vector<Choice<T>> choices;
  for (const Text& item : itemsOfList(textOf(list))) {
    if (choices.size() < values.size()) choices.push_back({item, values[choices.size()]});
  }
  return choices;
}

Layout PageSetupDialog::pageCountField(int& count) {
  return row(selfCorrectingSpin(value(count), {1, 999}), label(textOf(PrintText::pages)));
}

Layout PageSetupDialog::scalingGroup() {
  const std::vector<Choice<Scaling>> modes{
      {plainCaption(textOf(PrintText::byZoom)), Scaling::zoom},
      {plainCaption(textOf(PrintText::byPageCounts)), Scaling::fitToPages},
      {plainCaption(textOf(PrintText::byZoomWithFit)), Scaling::zoomWithHorizontalFit}};
  const Layout zoom =
      row(selfCorrectingSpin(value(setup_.zoom), {1, 9999, kPerPercent, 1, decimalSign()}),
          label(textOf(PrintText::percent)));
  return group(
      textOf(PrintText::scaling),
      form({{textOf(PrintText::mode), combo(value(setup_.scaling), modes)},
            {textOf(PrintText::zoomFactor),
             zoom.enabledIf([this] { return !scalesBy(Scaling::fitToPages); })},
            {textOf(PrintText::maximumWidth), pageCountField(setup_.pagesAcross).enabledIf([this] {
               return !scalesBy(Scaling::zoom);
             })},
            {textOf(PrintText::maximumHeight), pageCountField(setup_.pagesDown).enabledIf([this] {
               return scalesBy(Scaling::fitToPages);
             })}}),
      check(textOf(PrintText::repeatEdges),
            switchOf(setup_.repeat, PageRepeat::nothing, PageRepeat::edges)),
      tableSettings(), diagramSettings());
}

Layout PageSetupDialog::tableSettings() {
  // This has to stay a reference. Lambdas below capture it by reference and can run after this
  // method has returned, when a local copy would be gone.
  const app::PrintSettings& options = session_.settings();
  const auto hasTable = [this] { return setup_.tableColumns != 0; };
  const auto adopts = [&] { return options.showsAdoptTableWidth && setup_.adoptsTableWidth; };
  // Reading is plain, but writing also switches the table: 0 turns it off, and thereby the diagram
  // on. Ticking the table again then starts with one column.
  const Value<int> count{value(columnCount_).get, [this](int to) {
                           columnCount_ = to;
                           showTable(to > 0);
                         }};
  const TypedValue list{[this] { return setup_.columnList; },
                        [this](const Text& typed) { return takeColumnList(typed); }};
  // An edit of the list calls showTable(), which sets the column number to kListedColumns, so that
  // the list takes the place of a plain count.
  const FormRow columns =
      options.showsTableColumnRange
          ? FormRow{textOf(PrintText::columnList),
                    edit(list, {.characters = 12}).onChange([this] { showTable(true); })}
          : FormRow{textOf(PrintText::columnCount), selfCorrectingSpin(count, {0, kMostColumns})};
  return column(
      check(textOf(PrintText::showTable), {hasTable, [this](bool shown) { showTable(shown); }}),
      check(textOf(PrintText::adoptAppearance), value(setup_.adoptsTableWidth))
          .enabledIf(hasTable)
          .shownIf([&] { return options.showsAdoptTableWidth; }),
      form({columns}).enabledIf([=] { return hasTable() && !adopts(); }));
}

// All columns for an empty text.
Refusal PageSetupDialog::takeColumnList(const Text& typed) {
  const int count = session_.measure(ChartAttr::tableColumnCount);
  // Semicolons count as commas for the check only; the text is kept as typed. The numbers must lie
  // between 1 and the chart's column count.
  if (!typed.empty() && !readPageRanges(app::replaceAll(typed, u";", u","), count)) {
    return fillPlaces(textOf(PrintText::outOfRange), {app::toText(1), app::toText(count)});
  }
  setup_.columnList = typed;
  return {};
}

std::vector<Layout> PageSetupDialog::timeLimitRow(const SuppliedText& caption, TimeLimit& limit) {
  // `setting` and `limit` refer to members of the dialog, so the lambdas may keep them by
  // reference after the return.
  uint32_t& setting = setup_.*limit.setting;
  const Value<uint32_t> date{[&] { return limit.date; },
                             [&](uint32_t to) {
                               // A 0 from the picker is ignored, since it would switch the limit
                               // off. Other dates go to both places, so that the date survives
                               // switching off.
                               if (to != 0) setting = limit.date = to;
                             }};
  const auto picker =
      std::make_shared<RyDateTimeCtrl>(context().holder, asDate(context().holder, date));
  picker->setRangeNumber(session_.chart.get(ChartAttr::startTime),
                         session_.chart.get(ChartAttr::endTime));
  const Text& format = session_.settings().dateTimePickerFormat;
  if (!format.empty()) picker->setDisplayLayout(format);
  // The layout shares ownership of the picker; this pointer is for commit(), to set the focus and
  // to know that the row exists.
  limit.picker = picker.get();

  // Switching on brings back the kept date, switching off writes just the 0.
  const Value<bool> isOn{[&] { return setting != 0; },
                         [&](bool on) { setting = on ? limit.date : 0; }};
  return {check(textOf(caption), isOn), Layout(picker).enabledIf(isOn.get)};
}

Layout PageSetupDialog::diagramSettings() {
  const auto hasDiagram = value(setup_.printsDiagram).get;
  std::vector<Layout> items{
      check(textOf(PrintText::showDiagram), value(setup_.printsDiagram)).onChange([this] {
        // The counterpart of showTable(): whoever switches off the last of the two gets the other
        // one back. The calls can't go round in circles, as showTable(true) leaves the diagram
        // alone.
        if (!setup_.printsDiagram && setup_.tableColumns == 0) showTable(true);
      })};
  if (session_.settings().showsTimeColumnStartEnd) {
    std::vector<Layout> limits = timeLimitRow(PrintText::timeScaleStart, start_);
    for (const Layout& item : timeLimitRow(PrintText::timeScaleEnd, end_)) limits.push_back(item);
    items.push_back(table(2, limits).enabledIf(hasDiagram));
  }
  if (session_.settings().showsAdjustTimeScale) {
    items.push_back(
        check(textOf(PrintText::adjustTimeScale), value(setup_.fitsTimeScale)).enabledIf([this] {
          return setup_.printsDiagram && !scalesBy(Scaling::zoomWithHorizontalFit);
        }));
  }
  return column(items);
}

Layout PageSetupDialog::optionsGroup() {
  using enum vocabulary::NinePoint;
  using vocabulary::EmptyPages;
  const app::PrintSettings& options = session_.settings();
  // Only `skipped` shows as checked, so the getter of switchOf(), which takes everything but
  // `printed` as on, is replaced.
  const Value<bool> skipsEmpty{
      [this] { return setup_.emptyPages == EmptyPages::skipped; },
      switchOf(setup_.emptyPages, EmptyPages::printed, EmptyPages::skipped).set};
  // foldingForm_ keeps the letter while the marks are off. The combo box below changes that letter
  // alone, so its onChange sets `folds` again to carry the letter into setup_.
  const Value<bool> folds{[this] { return setup_.foldingMarks != 0; },
                          [this](bool on) { setup_.foldingMarks = on ? foldingForm_ : 0; }};
  const auto alignments = choicesOf(
      PrintText::alignmentItems,
      std::vector{topLeft, top, topRight, left, center, right, bottomLeft, bottom, bottomRight});
  // Crop marks and folding marks exclude each other. One that is on can always be switched off.
  return group(
      textOf(PrintText::options),
      check(textOf(PrintText::suppressEmptyPages), skipsEmpty).shownIf([&] {
        return options.showsSuppressEmptyPages;
      }),
      check(textOf(PrintText::padPages), value(setup_.padsPages)),
      check(textOf(PrintText::frame), switchOf(setup_.frame, 0, 1)),
      form({{textOf(PrintText::alignment),
             combo(value(setup_.alignment), alignments).enabledIf([this] { return canAlign(); })}}),
      check(textOf(PrintText::cropMarks), value(setup_.cropMarks)).enabledIf([&] {
        // Where the folding marks are hidden they don't block the crop marks, since the user would
        // have no way to switch them off.
        return setup_.cropMarks || setup_.foldingMarks == 0 || !options.showsFoldingMarks;
      }),
      row(check(textOf(PrintText::foldingMarks), folds),
          combo(value(foldingForm_), choicesOf<int>(PrintText::foldingItems, {'A', 'B', 'C'}))
              .onChange([folds] { folds.set(true); })
              .enabledIf(folds.get))
          .enabledIf([this] { return setup_.foldingMarks != 0 || !setup_.cropMarks; })
          .shownIf([&] { return options.showsFoldingMarks; }));
}

Layout PageSetupDialog::footerGroup() {
  using enum vocabulary::PageNumbering;
  // The values must stand in the same order as the texts of the list, because choicesOf() pairs
  // them by position.
  const auto numberings =
      choicesOf(PrintText::numberingItems, std::vector{rowAndColumn, columnAndRow, pageOfPages});
  // Read once while the content is built; a later change in the layout doesn't show or hide this
  // group.
  const bool hasOwnTexts = session_.layout().get(PageLayoutAttr::hasPageTexts);
  return group(
             textOf(PrintText::footer),
             table(2,
                   {check(textOf(PrintText::pageNumbers), value(setup_.showsPageNumbers)),
                    combo(value(setup_.numbering), numberings)
                        .enabledIf(value(setup_.showsPageNumbers).get),
                    check(textOf(PrintText::footerText), value(setup_.showsDescription)),
                    edit(value(setup_.description)).enabledIf(value(setup_.showsDescription).get)}),
             check(textOf(PrintText::printDate), value(setup_.showsDate)))
      .shownIf([=] { return !hasOwnTexts; });
}

Layout PageSetupDialog::marginField(PageSetup::Side side) {
  const bool inches = session_.settings().showsMarginsInInches;
  // The edited side is the first to give way in the correction, so a margin that is too large is
  // itself reduced before its opposite is touched.
  const Layout field =
      selfCorrectingSpin(value(setup_.margins[side]),
                         {0, 9999.9, inches ? kPerInch : kPerCentimetre, 0.1, decimalSign()})
          .onChange([=, this] { correctMargin(side); });
  // Kept so that correctMargin() can put the focus on the side it was called for.
  marginFields_[side] = field.control().get();
  return row(field, label(textOf(inches ? PrintText::inches : PrintText::centimetres)));
}

Layout PageSetupDialog::marginsGroup() {
  return group(textOf(PrintText::margins),
               row(form({{textOf(PrintText::left), marginField(PageSetup::left)},
                         {textOf(PrintText::right), marginField(PageSetup::right)}}),
                   space(),
                   form({{textOf(PrintText::top), marginField(PageSetup::top)},
                         {textOf(PrintText::bottom), marginField(PageSetup::bottom)}})));
}

Layout PageSetupDialog::currentGroup() {
  return group(
      textOf(PrintText::current), label([this] {
        return decimalText(static_cast<double>(currentZoom_) / kPerPercent, decimalSign()) + u' ' +
               textOf(PrintText::percent) + u",  " + digitsOf(currentPages_.width) + u" \u00D7 " +
               digitsOf(currentPages_.height) + u' ' + textOf(PrintText::pages);
      }));
}

}  // namespace ui
