/*
 * Shows the pages as they would be printed, and sends them to the printer, the clipboard or a
 * file. The buttons work on pages_ or open further dialogs; a change of the layout made there is
 * passed on through layoutChanged(), which updates both the pages and an existing page setup.
 * refresh() brings the captions in line with the state. print() splits by the kind of output:
 * paper goes through a choice of pages, the rest through exportChart().
 */
#include "ui/print/preview_dialog.h"

#include <algorithm>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/label.h"
#include "ui/print/output_dialogs.h"
#include "vocabulary/output_type.h"

namespace ui {
namespace {

// The first item stands for a zoom that fits, so an application can't leave out all of them.
std::vector<Text> zoomItemsOf(const PrintSession& session) {
  std::vector<Text> items = itemsOfList(session.text(PrintText::zoomItems));
  return items.empty() ? itemsOfList(PrintText::zoomItems.builtIn) : items;
}

}  // namespace

PreviewDialog::PreviewDialog(const PrintSession& session)
    : PrintSessionDialog(session, session.host.caption + session.text(PrintText::previewTitle),
                         DialogId::printPreview),
      pages_(session),
      zoomItems_(zoomItemsOf(session)) {
  pages_.onRightClick = [this] { openPageSetup(); };
  // A zoom typed in an earlier preview may be missing from the list, which is built anew for each
  // dialog. The first item, stored as 0, is used then.
  if (std::ranges::count(zoomItems_, zoomText()) == 0) pages_.setZoom(0);
}

// The content

Size PreviewDialog::naturalSize() const {
  const Size needed = PrintSessionDialog::naturalSize();
  return {std::max(needed.width, home().size.width), std::max(needed.height, home().size.height)};
}

Layout PreviewDialog::content() {
  return column(buttonRow(), place(pages_).grow(),
                row(label([this] { return selectionText(); }), space(),
                    label([this] { return countText(); })));
}

Layout PreviewDialog::buttonRow() {
  // Must remain a reference, as the conditions below capture it by reference and outlast this
  // method.
  const app::PrintSettings& options = session_.settings();
  const auto count = [this] { return pages_.printout().count(); };
  const auto turn = [=, this](const SuppliedText& caption, int by) {
    // The page can be dereferenced without a check, because the button is disabled while no page
    // is selected.
    return button(textOf(caption), [=, this] { pages_.select(*pages_.selected() + by); })
        .enabledIf([=, this] {
          const std::optional<int> page = pages_.selected();
          return page && *page + by >= 0 && *page + by < count();
        });
  };
  const auto changing = [this](const SuppliedText& caption, std::function<bool()> change) {
    return button(textOf(caption), [=, this] {
      // `change` tells whether something was done; after Cancel in the printer setup the pages
      // stay as they are.
      if (change()) layoutChanged();
    });
  };
  // This button and the one for printing have no caption here. refresh() sets them through the
  // pointers kept below, so the content must be built before it runs.
  const Layout toggle =
      button({}, [this] { toggleOverview(); }).enabledIf([=] { return count() > 1; });
  const Layout output = button({}, [this] { print(); }).enabledIf([this] {
    return !pageSetup_ || !pageSetup_->isOpen();
  });
  toggleButton_ = toggle.control().get();
  printButton_ = output.control().get();

  return row(
      cancelButton(textOf(PrintText::close)), turn(PrintText::previous, -1),
      turn(PrintText::next, 1), toggle,
      changing(PrintText::fitToSinglePage, [this] { return pages_.printout().fitOnePage(), true; })
          .enabledIf([this] { return pages_.printout().canFitOnePage(); }),
      zoomBox().shownIf([&] { return options.showsPreviewZoomFactor; }), space(),
      button(textOf(PrintText::openPageSetup), [this] { openPageSetup(); }).enabledIf([this] {
        return canSetUpPages();
      }),
      changing(PrintText::openPrinterSetup, [this] { return setUpPrinter(session_); })
          .enabledIf([this] { return session_.printer.goesToPrinter(); })
          .shownIf([&] { return !options.usesExtendedPrintDialog; }),
      output, changing(PrintText::openOptions, [this] {
                return chooseOutput(session_);
              }).shownIf([&] { return options.integrationMode; }));
}

void PreviewDialog::refresh() {
  pages_.followChart();  // the buttons go by the number of pages
  toggleButton_->caption = textOf(pages_.selected() ? PrintText::overview : PrintText::singlePage);
  printButton_->caption = textOf(printCaption());
}

const SuppliedText& PreviewDialog::printCaption() {
  // The first case that fits decides. In integration mode, for instance, a print area doesn't
  // change the caption.
  if (!session_.printer.goesToPrinter()) {
    const int output = session_.layout().get(PageLayoutAttr::outputType);
    return output == vocabulary::clipboardOutput ? PrintText::clipboard : PrintText::exportFile;
  }
  if (session_.settings().integrationMode) return PrintText::print;
  if (pages_.printout().hasPrintArea()) return PrintText::printArea;
  return session_.settings().printsDirectlyFromPreview ? PrintText::printDirectly
                                                       : PrintText::print;
}

Text PreviewDialog::selectionText() {
  const std::optional<int> page = pages_.selected();
  const int columns = pages_.printout().columns();
  if (!page) return {};
  // Pages are numbered from 0 row by row, and shown from 1. With 3 columns, page 7 appears as page
  // 8 in row 3 (7 / 3 + 1) and column 2 (7 % 3 + 1).
  return fillPlaces(
      textOf(PrintText::selectedPage),
      {digitsOf(*page + 1), digitsOf(*page / columns + 1), digitsOf(*page % columns + 1)});
}

Text PreviewDialog::countText() {
  const Printout& all = pages_.printout();
  if (all.count() <= 1) return {};
  return fillPlaces(textOf(PrintText::pageCounts),
                    {digitsOf(all.count()), digitsOf(all.rows()), digitsOf(all.columns())});
}

// The zoom

Layout PreviewDialog::zoomBox() {
  const TypedValue zoom{[this] { return zoomText(); },
                        [this](const Text& typed) { return takeZoom(typed), Refusal(); }};
  // The entries are read from zoomItems_ on demand, so a zoom added by takeZoom() needs no further
  // step to be offered.
  const Entries items{[this] { return static_cast<int>(zoomItems_.size()); },
                      [this](int index) { return zoomItems_[index]; }};
  const auto longest = std::ranges::max(zoomItems_, {}, std::ranges::size).size();
  return editableCombo(zoom, items, {.characters = std::max(6, static_cast<int>(longest))})
      .toolTip(textOf(PrintText::zoom))
      .enabledIf([this] { return pages_.showsOnePage(); });
}

Text PreviewDialog::zoomText() const {
  const int percent = session_.settings().previewZoomFactor;
  return percent > 0 ? digitsOf(percent) + u'%' : zoomItems_.front();
}

void PreviewDialog::takeZoom(const Text& typed) {
  if (app::equalIgnoringCase(typed, zoomItems_.front())) return pages_.setZoom(0);
  // Text without a positive number counts as 100 percent, so nothing typed is refused.
  const int percent = app::toInt(typed) > 0 ? app::toInt(typed) : 100;
  pages_.setZoom(percent);
  if (std::ranges::count(zoomItems_, zoomText()) != 0) return;
  // The search starts behind the first item, which has to stay in front as the one for a zoom that
  // fits. The rest is taken to be ascending: 85 goes between 75% and 100%.
  const auto larger = std::find_if(zoomItems_.begin() + 1, zoomItems_.end(),
                                   [=](const Text& item) { return app::toInt(item) > percent; });
  zoomItems_.insert(larger, zoomText());
}

// Keys and wheel

bool PreviewDialog::keyDown(const Input& input) {
  constexpr Modifiers kAllThree{true, true, true};
  // printOnPaper() needs the modifiers, but a button's action isn't given any, so they are noted
  // at each key.
  held_ = input.held;
  if (input.key == Key::enter) {
    storeAll();
  } else if (input.held == kAllThree && input.key == keyOf('O')) {
    // This makes the button for the output options appear, which is shown in integration mode
    // only.
    session_.settings().integrationMode = true;
  } else if (input.held == kAllThree && input.key == keyOf('E')) {
    exportChart(session_, ExportTypes::all);
    layoutChanged();
  } else if (input.key == Key::f2 && input.held.alt && !input.held.control) {
    showProgress(input.held.shift);
  } else {
    return PrintSessionDialog::keyDown(input);
  }
  return true;
}

// Off only for what is printed from here.
void PreviewDialog::showProgress(bool shows) {
  // The holder is emptied first, so that whatever its end does to the option happens before the
  // new value is written.
  hidesProgress_.reset();
  bool& option = session_.settings().showsProgress;
  shows ? void(option = true) : void(hidesProgress_.emplace(option, false));
  layoutChanged();
}

bool PreviewDialog::keyUp(const Input& input) {
  held_ = input.held;
  return false;
}

bool PreviewDialog::wheel(const Input& input) {
  Input overPages = input;
  // The position is moved to the middle of the pages, so the wheel reaches them wherever the
  // pointer is in the dialog.
  overPages.at = {pages_.bounds().width / 2, pages_.bounds().height / 2};
  return pages_.wheel(overPages);
}

// The buttons

void PreviewDialog::toggleOverview() {
  if (!pages_.selected()) return pages_.select(0);
  // With a print area, the first click only removes the area and keeps the page; the next one
  // leads to the overview.
  pages_.printout().hasPrintArea() ? pages_.removePrintArea() : pages_.select({});
}

bool PreviewDialog::canSetUpPages() const {
  return session_.printer.goesToPrinter() && !(pageSetup_ && pageSetup_->isOpen());
}

void PreviewDialog::openPageSetup() {
  // A right click on the pages comes here without passing the button, so its condition is checked
  // again.
  if (!canSetUpPages()) return;
  if (pageSetup_) {
    // The dialog is kept after closing, and may still hold edits that were cancelled.
    pageSetup_->reload();
  } else {
    // The callback updates the pages alone. The method layoutChanged() of this class would also
    // call reloadScaling() on the page setup, in the middle of its commit.
    pageSetup_.emplace(session_, [this] { pages_.layoutChanged(); });
  }
  pageSetup_->show();
}

void PreviewDialog::layoutChanged() {
  pages_.layoutChanged();
  if (pageSetup_) pageSetup_->reloadScaling();
}

void PreviewDialog::print() {
  if (session_.printer.goesToPrinter()) return printOnPaper();
  // Without a finished export the preview stays open, and is brought up to date with the layout.
  if (!exportChart(session_, ExportTypes::thatOfTheLayout)) return layoutChanged();
  printed_ = true;
  end(true);
}

void PreviewDialog::printOnPaper() {
  using Scope = PrintChoice::Scope;
  const std::optional<int> page = pages_.selected();
  // A print area goes before a selected page, and that before all pages. The print dialog starts
  // with this scope, or it is printed directly.
  PrintChoice choice{.scope = pages_.printout().hasPrintArea() ? Scope::selection
                              : page                           ? Scope::currentPage
                                                               : Scope::all};
  // Taken before the print dialog can change the printer, for the comparison at the end.
  const Text settings = session_.printer.control().getSettings();
  // The keys are cleared at once, because their release may go to another window and never arrive
  // here.
  const bool otherWay = std::exchange(held_, {}) == Modifiers{.shift = true, .control = true};
  // Shift and Ctrl together reverse the setting. The dialog appears if direct printing is off and
  // the keys are up, or if it is on and they are held.
  if (session_.settings().printsDirectlyFromPreview == otherWay) {
    // The numbers are shown while the user chooses pages, and the former state returns at the end
    // of the block, also after Cancel.
    const app::Restore numbered(pages_.showsPageNumbers, true);
    const auto asked = askWhatToPrint(session_, choice.scope, rangesOfMarks(pages_.marks()));
    if (!asked) return;
    choice = *asked;
  }

  const bool printsWhatIsShown =
      choice.scope == Scope::selection || choice.scope == Scope::currentPage;
  // A scope other than the selection must not be cut down to the area, so the area goes before
  // printing starts.
  if (choice.scope != Scope::selection && pages_.printout().hasPrintArea())
    pages_.removePrintArea();
  // Ranges count from 1: the page with index 4 becomes 5 to 5.
  if (printsWhatIsShown && page) choice.pages = {{*page + 1, *page + 1}};
  const bool done = printPages(session_, choice);
  // A later failure or Cancel doesn't undo the record of an earlier success.
  printed_ |= done;
  if (done && session_.settings().integrationMode) return end(true);
  if (session_.printer.control().getSettings() != settings) layoutChanged();
}

}  // namespace ui
