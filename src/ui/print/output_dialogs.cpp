#include "ui/print/output_dialogs.h"

#include <algorithm>

#include "app/base/texts/path_text.h"
#include "platform/ui/controls/common/file_dialog.h"
#include "ui/print/print_progress.h"
#include "vocabulary/output_type.h"
#include "wrapper/core/put_back.h"

namespace ui {
namespace {

using enum vocabulary::OutputType;

// The printer

std::optional<PrintChoice> askForPrinter(const PrintSession& session, const PrintOffer& offer,
                                         PrintChoice choice) {
  using Settings = platform::DeviceSettings;
  wrapper::GfPageLayout& layout = session.layout();
  const platform::Printers printers = platform::Printers::ofMachine();
  choice.printer = layout.get(PageLayoutAttr::printerName);
  choice.settings = {
      .orientation = static_cast<uint16_t>(layout.get(PageLayoutAttr::deviceOrientation)),
      .paper = static_cast<uint16_t>(layout.get(PageLayoutAttr::paperSize)),
      .colorMode = layout.get(PageLayoutAttr::colored) ? Settings::color : Settings::monochrome};
  const std::optional<PrintChoice> chosen =
      choosePrinter(session.dialogs.desktop, printers, offer, choice);
  if (!chosen) return {};

  const auto write = [&](const auto& name, const auto& to) {
    if (layout.get(name) != to) layout.set(name, to);
  };
  layout.set(PageLayoutAttr::updatesDeferred, true);
  write(PageLayoutAttr::printerName, chosen->printer);
  write(PageLayoutAttr::deviceOrientation, int{*chosen->settings.orientation});
  write(PageLayoutAttr::paperSize, int{*chosen->settings.paper});
  if (printers.find(chosen->printer)->canColor) {
    write(PageLayoutAttr::colored, chosen->settings.colorMode == Settings::color);
  }
  layout.set(PageLayoutAttr::updatesDeferred, false);
  return chosen;
}

// Files

std::optional<ChosenFile> askForFile(const PrintSession& session, TextView title,
                                     std::vector<FileType> types) {
  return chooseFile(session.dialogs.desktop,
                    {.folder = session.dialogs.fileFolder,
                     .purpose = FileRequest::Purpose::save,
                     .title = Text(title),
                     .types = std::move(types),
                     .name = app::fromPath(app::toPath(session.host.documentPath).stem())});
}

bool needsFile(const PrintSession& session) {
  const wrapper::GfPageLayout& layout = session.layout();
  if (!session.printer.goesToPrinter() || !layout.get(PageLayoutAttr::outputFile).empty() ||
      session.measure(ChartAttr::pageCount) == 0) {
    return false;
  }
  const platform::Printers printers = platform::Printers::ofMachine();
  const platform::Printer* const printer = printers.find(layout.get(PageLayoutAttr::printerName));
  return printer && printer->savesFiles;
}

struct ExportType {
  int output;
  TextView name;
  TextView extension;
};

constexpr ExportType kAllExportTypes[] = {
    {pngOutput, u"PNG (*.png)", u"png"},
    {emfPlusOutput, u"EMF+ (*.emf+)", u"emf+"},
    {dualEmfOutput, u"Enhanced Metafile incl. EMF+ (*.emf)", u"emf"},
    {emfOutput, u"Enhanced Metafile (*.emf)", u"emf"},
    {wmfOutput, u"Windows Metafile incl. EMF (*.wmf)", u"wmf"},
    {placeableWmfOutput, u"Windows Metafile (*.wmf)", u"wmf"},
    {gifOutput, u"GIF (*.gif)", u"gif"},
    {jpegOutput, u"JPEG (*.jpg)", u"jpg"},
    {tiffOutput, u"TIFF (*.tif)", u"tif"},
    {bmpOutput, u"Bitmap (*.bmp)", u"bmp"},
    {zmfOutput, u"Braxtor Viewer Metafile (*.zmf)", u"zmf"},
};

constexpr ExportType kSingleExportTypes[] = {
    {epsOutput, u"Encapsulated Postscript (*.EPS)", u"eps"},
    {placeableWmfOutput, u"Windows Metafile (*.WMF)", u"wmf"},
    {zmfOutput, u"Braxtor Viewer Metafile (*.ZMF)", u"zmf"},
    {jpegOutput, u"JPEG Metafile (*.JPG)", u"jpg"},
    {bmpOutput, u"BMP  Metafile (*.BMP)", u"bmp"},
    {gifOutput, u"GIF  Metafile (*.GIF)", u"gif"},
    {pngOutput, u"PNG  Metafile (*.PNG)", u"png"},
};

std::span<const ExportType> singleExportType(int output) {
  const auto* const found = std::ranges::find(kSingleExportTypes, output, &ExportType::output);
  return {found, found == std::end(kSingleExportTypes) ? 0u : 1u};
}

class OutputOptionsDialog final : public PrintSessionDialog {
 public:
  explicit OutputOptionsDialog(const PrintSession& session)
      : PrintSessionDialog(session, session.text(PrintText::options), DialogId::printPreview),
        output_(session.layout().get(PageLayoutAttr::outputType)) {
    if (!goesToFile() && output_ != clipboardOutput) output_ = printerOutput;
  }

 private:
  bool goesToFile() const { return !singleExportType(output_).empty(); }

  Layout content() override {
    // A way is named by the output that it starts with.
    const Value<int> way{[this] { return goesToFile() ? placeableWmfOutput : output_; },
                         value(output_).set};
    const Value<int> format{
        [this] { return output_ == clipboardOutput ? placeableWmfOutput : output_; },
        [this](int to) { output_ = goesToFile() ? to : output_; }};
    const auto choice = [this](const SuppliedText& text, int output) {
      return Choice<int>{textOf(text), output};
    };
    return row(
        column(group(textOf(PrintText::wayOfOutput),
                     radios(way, {choice(PrintText::toPrinter, printerOutput),
                                  choice(PrintText::toClipboard, clipboardOutput),
                                  choice(PrintText::toFile, placeableWmfOutput)})),
               space()),
        group(
            textOf(PrintText::outputFormat),
            radios(format, {choice(PrintText::printerFormat, printerOutput)}).enabledIf([this] {
              return output_ == printerOutput;
            }),
            radios(format, {choice(PrintText::wmf, placeableWmfOutput)}).enabledIf([this] {
              return output_ != printerOutput;
            }),
            radios(format, {choice(PrintText::bmp, bmpOutput), choice(PrintText::gif, gifOutput),
                            choice(PrintText::jpeg, jpegOutput), choice(PrintText::png, pngOutput),
                            choice(PrintText::zmf, zmfOutput), choice(PrintText::eps, epsOutput)})
                .enabledIf([this] { return goesToFile(); })));
  }

  bool commit() override {
    return session_.layout().set(PageLayoutAttr::outputType, output_) == vocabulary::Result::ok;
  }

  int output_;
};

// Printing

void tell(const PrintSession& session, TextView message) {
  showMessage(session.dialogs.desktop, message, session.host.caption);
}

void tellFailure(const PrintSession& session, int result) {
  const bool toPrinter = session.printer.goesToPrinter();
  if (result == vocabulary::Result::outputNotBegun && toPrinter) {
    return tell(session, session.text(PrintText::unprintable));
  }
  const Text reason = session.chart.getWithText(ChartAttr::outputStatus).text;
  tell(session, session.text(toPrinter ? PrintText::printingFailed : PrintText::exportFailed) +
                    u'\n' + (reason.empty() ? u"Error " + app::toText(result) : reason));
}

// Pages are chosen before the paper, which may leave fewer.
bool stillHas(const PrintSession& session, const std::vector<PageRange>& pages) {
  if (pages.empty()) return true;
  session.refreshLayout();
  const int count = session.measure(ChartAttr::pageCount);
  if (count == 0 || std::ranges::max(pages, {}, &PageRange::last).last <= count) return true;
  tell(session, fillPlaces(session.text(PrintText::outOfRange), {u"1", digitsOf(count)}));
  return false;
}

void setCopies(wrapper::GfPageLayout& layout, int copies) {
  using Settings = platform::DeviceSettings;
  std::unique_ptr<Settings> settings(
      reinterpret_cast<Settings*>(layout.get(PageLayoutAttr::deviceSettings)));
  if (!settings || settings->copies == copies) return;
  settings->copies = copies;
  layout.set(PageLayoutAttr::deviceSettings, reinterpret_cast<int64_t>(settings.release()));
}

}  // namespace

bool setUpPrinter(const PrintSession& session) {
  return !session.settings().usesExtendedPrintDialog && askForPrinter(session, {}, {});
}

std::optional<PrintChoice> askWhatToPrint(const PrintSession& session, PrintChoice::Scope scope,
                                          const std::vector<PageRange>& marked) {
  using Scope = PrintChoice::Scope;
  constexpr int kMostRanges = 200;
  const bool extended = session.settings().usesExtendedPrintDialog;
  session.refreshLayout();
  const PrintOffer offer{
      .pageCount = std::max(session.measure(ChartAttr::pageCount), 1),
      .mostRanges = extended ? std::max(kMostRanges, static_cast<int>(marked.size())) : 1,
      .currentPage = extended && scope != Scope::all,
      .selection = scope == Scope::selection || (!extended && scope == Scope::currentPage)};

  PrintChoice start{.scope = offer.selection ? Scope::selection : scope};
  if (extended && !marked.empty() && marked != std::vector<PageRange>{{1, offer.pageCount}}) {
    start.pages = marked;
    if (scope == Scope::all) start.scope = Scope::pages;
  }
  std::optional<PrintChoice> choice = askForPrinter(session, offer, start);
  if (choice && choice->scope != Scope::pages) choice->pages.clear();
  return choice;
}

bool printPages(const PrintSession& session, const PrintChoice& choice) {
  using vocabulary::Result;
  if (!stillHas(session, choice.pages)) return false;
  wrapper::GfPageLayout& layout = session.layout();
  const bool saves = needsFile(session);
  const app::OnExit restore([&] {
    wrapper::putBack([&] {
      if (saves) layout.set(PageLayoutAttr::outputFile, u"");
      setCopies(layout, 1);  // the next job is another one
    });
  });
  if (saves) {
    const Text title = session.dialogs.desktop.textOf(CommonText::printIntoFile);
    const auto file = askForFile(session, title, {{u"PDF (*.pdf)", {u"pdf"}}});
    if (!file) return false;
    layout.set(PageLayoutAttr::outputFile, app::fromPath(file->path));
  }

  setCopies(layout, choice.settings.copies);
  std::vector<app::PageRange> ranges;
  for (const auto [first, last] : choice.pages) ranges.push_back({first, last});
  const int result =
      PrintProgress(session).runDuring([&] { return session.printer.runPrint(ranges); });
  if (result != Result::ok && result != Result::cancelled) tellFailure(session, result);
  return result == Result::ok;
}

bool exportChart(const PrintSession& session, ExportTypes offered) {
  wrapper::GfPageLayout& layout = session.layout();
  const int formerOutput = layout.get(PageLayoutAttr::outputType);
  std::span<const ExportType> types = singleExportType(formerOutput);
  if (offered == ExportTypes::all || types.empty()) types = kAllExportTypes;

  std::vector<FileType> fileTypes;
  for (const ExportType& type : types) {
    fileTypes.push_back({Text(type.name), {Text(type.extension)}});
  }
  const std::optional<ChosenFile> file =
      askForFile(session, session.text(PrintText::exportTitle), std::move(fileTypes));
  if (!file) return false;

  // A printer with a file would print into that.
  const Text formerFile = layout.get(PageLayoutAttr::outputFile);
  const app::OnExit restore([&] {
    wrapper::putBack([&] {
      layout.set(PageLayoutAttr::outputFile, formerFile);
      if (!session.settings().integrationMode) layout.set(PageLayoutAttr::outputType, formerOutput);
    });
  });
  layout.set(PageLayoutAttr::outputFile, app::fromPath(file->path));
  layout.set(PageLayoutAttr::outputType, types[file->type].output);
  return printPages(session, {});
}

bool chooseOutput(const PrintSession& session) {
  return OutputOptionsDialog(session).doModalWithFont();
}

}  // namespace ui
