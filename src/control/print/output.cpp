// The members of YcGantt that print and export.

#include <utility>

#include "app/base/messenger.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/views/bar_view.h"
#include "control/gantt/session.h"
#include "control/print/printing.h"
#include "vocabulary/output_type.h"

namespace gantt {

using namespace detail;

namespace {

// Looks the format up in a table because the two enums differ in names and meaning: ycWMF gives
// the placeable kind, and ycWMFWithEMFIncluded the one called wmfOutput. A format not listed here
// is refused with an exception, so a new one needs its row.
OutputType outputTypeOf(YcPrintOutputFormat format) {
  using enum YcPrintOutputFormat;
  constexpr std::pair<YcPrintOutputFormat, OutputType> types[] = {
      {ycZMF, zmfOutput},
      {ycWMF, placeableWmfOutput},
      {ycBMP, bmpOutput},
      {ycEPS, epsOutput},
      {ycGIF, gifOutput},
      {ycJPG, jpegOutput},
      {ycPNG, pngOutput},
      {ycTIF, tiffOutput},
      {ycEMF, emfOutput},
      {ycWMFWithEMFIncluded, wmfOutput},
      {ycEMFWithEMFPlusIncluded, dualEmfOutput},
      {ycEMFPlus, emfPlusOutput},
      {ycPNGObservingPageLayout, pngPagesOutput},
  };
  for (const auto& [known, type] : types) {
    if (known == format) return type;
  }
  refuse<YcOutOfRangeException>();
}

// Names the failures that a caller can tell apart. Every other code ends up as aborted by the
// driver.
YcPrintResultState printResultOf(int code) {
  switch (code) {
    case Result::ok:
      return YcPrintResultState::ycPrintingSucceeded;
    case QuoPrintControl::kNoPrinterInstalled:
      return YcPrintResultState::ycNoPrinterInstalled;
    case QuoPrintControl::kPrinterNotFound:
      return YcPrintResultState::ycPrinterNotFound;
    case Result::outputNotBegun:
      return YcPrintResultState::ycUnprintablePageLayout;
    default:
      return YcPrintResultState::ycPrintingAbortedByDriver;
  }
}

// The engine ends a name at a zero character, and takes an empty one for no file at all.
bool namesAFile(const std::string& file) { return !file.empty() && file.find('\0') == file.npos; }

bool namesAPdf(const std::string& file) { return file.ends_with(".pdf") || file.ends_with(".PDF"); }

// Shared by Print and PrintToPdf, which differ just in the name: an empty one means printing
// without a file.
YcPrintResultState printInto(const YcGantt& gantt, const std::string& file) {
  return printResultOf(call(gantt, [&](ActXBaseControl& control) {
    return printerOf(control).printWithoutDialog(fromUtf8(file));
  }));
}

}  // namespace

RyPrintControl& detail::printControlOf(ActXBaseControl& control) {
  return control.holder().getPrintControl();
}

// Changes must be finished before the chart is handed out, or output and page counts would miss
// them. The view component is requested for its effect alone; the result isn't used.
RyBarChart& detail::chartForOutput(ActXBaseControl& control) {
  control.finishChanges();
  control.view().getViewComponent(RyBarChartComponent::List);  // its width may be printed
  return control.chart();
}

// Each call finishes pending changes through chartForOutput, also when the caller just wants to
// count pages.
QuoPrintControl detail::printerOf(ActXBaseControl& control) {
  return {printControlOf(control), chartForOutput(control)};
}

YcPrintResultState YcGantt::Print() { return printInto(*this, {}); }

YcPrintResultState YcGantt::PrintToPdf(const std::string& file) {
  // Without this test an empty name would reach printInto and do what Print does, and a name with
  // a zero character in it would be cut short there.
  checkRange(namesAFile(file), u"no file name");
  return printInto(*this, file);
}

void YcGantt::ExportToFile(const std::string& file, YcPrintOutputFormat format, int width,
                           int height) {
  // Both sides are checked before they are narrowed to 16 bits, where a value such as 40000
  // wouldn't fit. Negative sizes pass this test.
  for (const int side : {width, height}) checkRange(side, INT16_MIN, INT16_MAX);
  // Building the request also checks the format, so an unknown format is refused before the file
  // name is looked at.
  const ExportRequest request{fromUtf8(file), outputTypeOf(format), static_cast<int16_t>(width),
                              static_cast<int16_t>(height)};
  if (!namesAFile(file)) refuse<YcExportGraphicsWriteException>();
  if (namesAPdf(file)) {
    refuseWith<YcExportGraphicsWriteException>(u"Pictures only; PDF files are for PrintToPdf.");
  }
  call(*this, [&](ActXBaseControl& control) {
    if (printerOf(control).exportToFile(request) == Result::ok) return;
    // The engine's last message tells why the export failed, and becomes the text of the
    // exception. With no message, the exception goes out without a text of its own.
    const Text reason = control.takeLastMessage();
    if (reason.empty()) refuse<YcExportGraphicsWriteException>();
    refuseWith<YcExportGraphicsWriteException>(reason);
  });
}

}  // namespace gantt
