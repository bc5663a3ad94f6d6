#pragma once

#include <functional>
#include <span>

#include "app/base/host_view.h"
#include "app/chart_types.h"
#include "app/settings/print/print_control.h"
#include "wrapper/chart.h"

namespace app {

class RyBarChart;

enum class PrintDialog { printerSetup, print, preview, pageSetup, exportGraphic };

struct ExportRequest {
  Text fileName;
  int format;  // as PageLayoutAttr::outputType
  int16_t width = -1;
  int16_t height = -1;
};

// What a dialog about printing needs of its host.
struct PrintDialogContext {
  Text documentPath;
  Text caption;
  DialogFont font;
  DateSpan projectTimes;  // on paper the time scale goes on as far as labels reach
  std::function<void(int context)> showHelp;
  // Lets the application write its own text over a built-in one of the dialogs.
  std::function<void(int textId, Text& text)> supplyText;
  // Has that run before the application changes the chart, which it may do while a dialog waits.
  std::function<void(std::function<void()> prepare)> setBeforeChanges = [](auto) {};
  // On the screen the time scale has another end than on paper. What this answers gives it back the
  // one that it has now, before a further page is painted.
  std::function<std::function<void()>()> keepEndOfScale = [] { return [] {}; };
};

// Prints and exports a chart as the settings of its control say. Each action answers a Result or
// one of its own codes, and leaves chart and views as they were.
class QuoPrintControl {
 public:
  static constexpr int kNoPrinterForDialog = -1;
  static constexpr int kNoPrinterInstalled = -3;
  static constexpr int kPrinterNotFound = -4;

  QuoPrintControl(RyPrintControl& control, RyBarChart& chart);

  // These two tell the view why they have failed. With a file, the pages go into a PDF.
  int printWithoutDialog(TextView file = {});
  int exportToFile(const ExportRequest& request);
  // These answer what the chart would be printed with.
  double getCurrentZoomFactor();  // percent
  int getCurrentHorizontalPageCount();
  int getCurrentVerticalPageCount();

  // While `show` runs the dialog, the chart has the page layout. What it changes there is stored.
  int runDialog(PrintDialog dialog, HostView* view,
                const std::function<void(const PrintDialogContext&)>& show);

  // The steps of an action, for its dialog.

  RyPrintControl& control() const { return control_; }
  GfPageLayout& pageLayout() const { return control_.pageLayout(); }
  GfChart& engineChart() const;
  bool goesToPrinter() const;
  // Titles and legend need the width of the pages, and change the zoom that gives it: this goes
  // back and forth until the zoom stands.
  void refreshLayout();
  // To the printer or into a file, as the layout says. Without ranges, all pages.
  int runPrint(std::span<const PageRange> pages = {});
  // During `work` an integrating host's picture has only the layout's columns and diagram.
  void withPrintedContents(const std::function<void()>& work);

 private:
  void prepareLayout();
  bool hasDiagram() const;
  int onPaper(const std::function<int()>& action);
  int print();
  int directIntoFile(const ExportRequest& request);
  int reportFailure(int result, TextView reason);
  void storeChangesOf(const std::function<void()>& dialog);
  int queryPages(const Attr<ChartAttr, kGet, int>& what);
  bool lacksPrinter() const;
  bool findPrinter();

  RyPrintControl& control_;
  RyBarChart& chart_;
};

// Lays out for a width and a number of pages beside each other, until the zoom that results has
// been there before.
void layOutUntilZoomStands(GfChart& chart, bool repeatsTable,
                           const std::function<void(int width, int pages)>& layOut);

}  // namespace app
