#include "platform/ui/controls/common/print_dialog.h"

#include <charconv>
#include <sstream>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/dialog.h"
#include "platform/utf8.h"

namespace controls {
namespace {

using platform::PrintSettings;
using Scope = PrintChoice::Scope;
using Setting = std::optional<std::uint16_t> PrintSettings::*;

Text pageText(int page) { return platform::fromUtf8(std::to_string(page)); }

// 0 for what is no number.
int pageNumberOf(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  int page = 0;
  const char* const end = text.data() + text.size();
  return std::from_chars(text.data(), end, page).ptr == end ? page : 0;
}

class PrintDialog final : public Dialog {
 public:
  PrintDialog(Desktop& desktop, const platform::Printers& printers, const PrintOffer& offer,
              PrintChoice choice)
      : Dialog(desktop, offer.pageCount > 0 ? u"Print" : u"Printer Setup"),
        printers_(printers),
        offer_(offer),
        choice_(std::move(choice)) {
    if (!printers.find(choice_.printer)) choice_.printer = printers.defaultPrinter()->name;
    if (choice_.pages.empty() && offer.pageCount > 0) choice_.pages = {{1, offer.pageCount}};
  }

  PrintChoice result() const {
    PrintChoice all = choice_;
    all.settings = printer().resolve(choice_.settings);
    return all;
  }

 private:
  const platform::Printer& printer() const { return *printers_.find(choice_.printer); }

  // What the user has left alone follows the printer.
  Value<int> setting(Setting which) {
    return {[=, this] { return int{*(printer().resolve(choice_.settings).*which)}; },
            [=, this](int to) { choice_.settings.*which = static_cast<std::uint16_t>(to); }};
  }

  Layout content() override {
    std::vector<Choice<Text>> names;
    for (const platform::Printer& one : printers_.all()) names.push_back({one.name, one.name});
    std::vector<Choice<int>> papers;
    for (const platform::Paper& one : platform::Paper::all())
      papers.push_back({platform::fromUtf8(one.name), one.number});
    if (std::ranges::any_of(printers_.all(), &platform::Printer::hasOwnSheet))
      papers.push_back({u"Sheet of the printer", platform::Paper::ownSheet});
    const Layout device =
        column(form({{u"P&rinter:", combo(value(choice_.printer), names)},
                     {u"Pa&per:", combo(setting(&PrintSettings::paper), papers)}}),
               row(group(u"Orientation", radios<int>(setting(&PrintSettings::orientation),
                                                     {{u"Por&trait", PrintSettings::portrait},
                                                      {u"&Landscape", PrintSettings::landscape}}))
                       .grow(),
                   group(u"Colors", radios<int>(setting(&PrintSettings::colorMode),
                                                {{u"&Color", PrintSettings::color},
                                                 {u"&Black and white", PrintSettings::monochrome}}))
                       .grow()
                       .enabledIf([this] { return printer().canColor; })));
    return offer_.pageCount > 0 ? column(device, pageChoice()) : device;
  }

  Layout pageChoice() {
    std::vector<Choice<Scope>> scopes{{u"&All", Scope::all}};
    if (offer_.currentPage) scopes.push_back({u"C&urrent page", Scope::currentPage});
    if (offer_.selection) scopes.push_back({u"&Selection", Scope::selection});
    scopes.push_back({u"Pa&ges", Scope::pages});
    const TypedValue pages{[this] { return writePageRanges(choice_.pages); },
                           [this](const Text& typed) { return takePages(typed); }};
    return group(u"Print range", radios(value(choice_.scope), scopes),
                 edit(pages).toolTip(u"Page numbers").enabledIf([this] {
                   return choice_.scope == Scope::pages;
                 }));
  }

  Refusal takePages(const Text& typed) {
    const auto ranges = readPageRanges(typed, offer_.pageCount);
    if (!ranges)
      return u"Please enter pages from 1 to " + pageText(offer_.pageCount) + u", such as \"1-3\".";
    if (std::ssize(*ranges) > offer_.mostRanges) {
      return u"The number of page ranges is limited to " + pageText(offer_.mostRanges) + u'.';
    }
    choice_.pages = *ranges;
    return {};
  }

  std::vector<Layout> buttons() override {
    return {okButton(offer_.pageCount > 0 ? u"Print" : u"OK"), cancelButton()};
  }

  const platform::Printers& printers_;
  PrintOffer offer_;
  PrintChoice choice_;
};

}  // namespace

std::optional<std::vector<PageRange>> readPageRanges(TextView text, int pageCount) {
  std::vector<PageRange> ranges;
  std::istringstream items(platform::toUtf8(text) + ',');
  for (std::string item; std::getline(items, item, ',');) {
    const std::size_t dash = item.find('-');
    const PageRange range{pageNumberOf(item.substr(0, dash)), pageNumberOf(item.substr(dash + 1))};
    if (range.first < 1 || range.last < range.first || range.last > pageCount) return {};
    ranges.push_back(range);
  }
  return ranges;
}

Text writePageRanges(const std::vector<PageRange>& ranges) {
  Text text;
  for (const auto [first, last] : ranges) {
    text += (text.empty() ? u"" : u", ") + pageText(first) +
            (last > first ? u'-' + pageText(last) : u"");
  }
  return text;
}

std::optional<PrintChoice> choosePrinter(Desktop& desktop, const platform::Printers& printers,
                                         const PrintOffer& offer, PrintChoice choice) {
  if (!printers.defaultPrinter())
    return showMessage(desktop, u"No printer is installed."), std::nullopt;
  PrintDialog dialog(desktop, printers, offer, std::move(choice));
  return dialog.run() ? std::optional(dialog.result()) : std::nullopt;
}

}  // namespace controls
