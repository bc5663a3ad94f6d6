/*
 * Asks for a printer, its settings and the pages to print, and converts page ranges from and to
 * text. choosePrinter gives up when there is no default printer, because PrintDialog falls back on
 * it, and otherwise runs the dialog on its own copy of the choice. The controls write into
 * choice_, where a setting that the user hasn't touched stays empty; the selected printer fills
 * such gaps, both for display and in result(). Typed pages have to pass readPageRanges before they
 * are stored, and writePageRanges shows them again.
 */
#include "platform/ui/controls/common/print_dialog.h"

#include <charconv>
#include <sstream>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/dialog.h"
#include "platform/ui/controls/spin_edit.h"
#include "platform/utf8.h"

namespace controls {
namespace {

using platform::DeviceSettings;
using Scope = PrintChoice::Scope;
using Setting = std::optional<std::uint16_t> DeviceSettings::*;

Text pageText(int page) { return platform::fromUtf8(std::to_string(page)); }

// 0 for what is no number.
int pageNumberOf(std::string_view text) {
  // For blanks alone the search finds nothing and returns the largest number, which min() cuts to
  // the length, as remove_prefix must not go beyond it.
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  // If nothing is found, npos + 1 wraps to 0 and leaves an empty text.
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  int page = 0;
  const char* const end = text.data() + text.size();
  // The number has to reach the end, so "3x" gives 0. A number too large for int leaves page at
  // its 0.
  return std::from_chars(text.data(), end, page).ptr == end ? page : 0;
}

class PrintDialog final : public Dialog {
 public:
  PrintDialog(Desktop& desktop, const platform::Printers& printers, const PrintOffer& offer,
              PrintChoice choice)
      : Dialog(desktop,
               desktop.textOf(offer.pageCount > 0 ? CommonText::print : CommonText::printerSetup)),
        printers_(printers),
        offer_(offer),
        choice_(std::move(choice)) {
    // From here on choice_.printer names a known printer, which printer() relies on when it
    // dereferences the result of find(). The default printer must exist; choosePrinter checks that
    // before.
    if (!printers.find(choice_.printer)) choice_.printer = printers.defaultPrinter()->name;
    if (choice_.pages.empty() && offer.pageCount > 0) choice_.pages = {{1, offer.pageCount}};
  }

  PrintChoice result() const {
    PrintChoice all = choice_;
    // Only the answer has the gaps filled; choice_ keeps them, so the settings can still follow
    // another printer.
    all.settings = printer().resolve(choice_.settings);
    return all;
  }

 private:
  const platform::Printer& printer() const { return *printers_.find(choice_.printer); }
  Text textOf(const SuppliedText& text) const { return home().textOf(text); }

  // What the user has left alone follows the printer.
  Value<int> setting(Setting which) {
    // Reading goes through resolve(), so an untouched setting changes with the printer; writing
    // fixes this one setting. The dereference needs resolve() to fill it.
    return {[=, this] { return int{*(printer().resolve(choice_.settings).*which)}; },
            [=, this](int to) { choice_.settings.*which = static_cast<std::uint16_t>(to); }};
  }

  Layout content() override {
    std::vector<Choice<Text>> names;
    for (const platform::Printer& one : printers_.all()) names.push_back({one.name, one.name});
    std::vector<Choice<int>> papers;
    for (const platform::Paper& one : platform::Paper::all())
      papers.push_back({platform::fromUtf8(one.name), one.number});
    // Asked of all printers, since papers is filled here and the user may still pick another
    // printer.
    if (std::ranges::any_of(printers_.all(), &platform::Printer::hasOwnSheet))
      papers.push_back({textOf(CommonText::ownSheet), platform::Paper::ownSheet});
    const auto way = [this](const SuppliedText& text, int number) {
      return Choice<int>{textOf(text), number};
    };
    const Layout orientations =
        radios(setting(&DeviceSettings::orientation),
               std::vector{way(CommonText::portrait, DeviceSettings::portrait),
                           way(CommonText::landscape, DeviceSettings::landscape)});
    const Layout colorModes =
        radios(setting(&DeviceSettings::colorMode),
               std::vector{way(CommonText::color, DeviceSettings::color),
                           way(CommonText::blackAndWhite, DeviceSettings::monochrome)});
    const Layout device =
        column(form({{textOf(CommonText::printer), combo(value(choice_.printer), names)},
                     {textOf(CommonText::paper), combo(setting(&DeviceSettings::paper), papers)}}),
               row(group(textOf(CommonText::orientation), orientations).grow(),
                   group(textOf(CommonText::colors), colorModes).grow().enabledIf([this] {
                     return printer().canColor;
                   })));
    // Setting up a printer ends here, without pages or copies.
    if (offer_.pageCount == 0) return device;
    constexpr int kMostCopies = 999;
    const Layout copies =
        integerSpin(home(), value(choice_.settings.copies), 1, kMostCopies).enabledIf([this] {
          return !printer().savesFiles;
        });
    return column(device, pageChoice(), form({{textOf(CommonText::copies), copies}}));
  }

  Layout pageChoice() {
    std::vector<Choice<Scope>> scopes{{textOf(CommonText::allPages), Scope::all}};
    if (offer_.currentPage) scopes.push_back({textOf(CommonText::currentPage), Scope::currentPage});
    if (offer_.selection) scopes.push_back({textOf(CommonText::selection), Scope::selection});
    scopes.push_back({textOf(CommonText::pages), Scope::pages});
    // What is shown is written from the stored ranges, so "1-3,7" reads "1-3, 7" afterwards.
    const TypedValue pages{[this] { return writePageRanges(choice_.pages); },
                           [this](const Text& typed) { return takePages(typed); }};
    return group(textOf(CommonText::printRange), radios(value(choice_.scope), scopes),
                 edit(pages).toolTip(textOf(CommonText::pageNumbers)).enabledIf([this] {
                   return choice_.scope == Scope::pages;
                 }));
  }

  // An empty answer accepts the text. With a refusal the earlier ranges stay as they were, because
  // choice_.pages is set only after both checks.
  Refusal takePages(const Text& typed) {
    const auto ranges = readPageRanges(typed, offer_.pageCount);
    if (!ranges) {
      return fillPlaces(textOf(CommonText::wrongPages), {pageText(offer_.pageCount)});
    }
    if (std::ssize(*ranges) > offer_.mostRanges) {
      return fillPlaces(textOf(CommonText::tooManyRanges), {pageText(offer_.mostRanges)});
    }
    choice_.pages = *ranges;
    return {};
  }

  std::vector<Layout> buttons() override {
    return {offer_.pageCount > 0 ? okButton(textOf(CommonText::print)) : okButton(),
            cancelButton()};
  }

  // Only a reference, so the printers have to outlive the dialog.
  const platform::Printers& printers_;
  PrintOffer offer_;
  PrintChoice choice_;
};

}  // namespace

std::optional<std::vector<PageRange>> readPageRanges(TextView text, int pageCount) {
  std::vector<PageRange> ranges;
  // The added comma makes getline deliver an empty last item. An empty text or "1-3," thus has an
  // item that is no number and is refused; without the comma both would pass.
  std::istringstream items(platform::toUtf8(text) + ',');
  for (std::string item; std::getline(items, item, ',');) {
    const std::size_t dash = item.find('-');
    // Without a dash, find() returns npos and npos + 1 is 0, so both parts are the whole item: "7"
    // gives 7 to 7.
    const PageRange range{pageNumberOf(item.substr(0, dash)), pageNumberOf(item.substr(dash + 1))};
    // Also catches the 0 that stands for no number. Of 12 pages, "5-3" and "10-13" are refused;
    // ranges that overlap or repeat are kept as typed.
    if (range.first < 1 || range.last < range.first || range.last > pageCount) return {};
    ranges.push_back(range);
  }
  return ranges;
}

Text writePageRanges(const std::vector<PageRange>& ranges) {
  Text text;
  for (const auto [first, last] : ranges) {
    // A range of one page is written as a single number: 1 to 3 and 7 to 7 give "1-3, 7".
    text += (text.empty() ? u"" : u", ") + pageText(first) +
            (last > first ? u'-' + pageText(last) : u"");
  }
  return text;
}

std::optional<PrintChoice> choosePrinter(Desktop& desktop, const platform::Printers& printers,
                                         const PrintOffer& offer, PrintChoice choice) {
  if (!printers.defaultPrinter())
    return showMessage(desktop, desktop.textOf(CommonText::noPrinter)), std::nullopt;
  PrintDialog dialog(desktop, printers, offer, std::move(choice));
  return dialog.run() ? std::optional(dialog.result()) : std::nullopt;
}

}  // namespace controls
