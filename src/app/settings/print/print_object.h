#pragma once

#include <functional>
#include <optional>

#include "app/base/host_view.h"
#include "app/chart_types.h"
#include "app/engine_names.h"
#include "vocabulary/client.h"

namespace app {

enum class PrintDialog {
  printerSetup = 1,
  print = 2,
  preview = 3,
  pageSetup = 4,
  exportGraphic = 5
};

// What the dialogs offer only when they are told to.
enum class PrintDialogOption {
  adjustTimeScale,
  tableColumnRange,
  timeColumnStartEnd,
  adoptTableWidthOfView,
  foldingMarks,
  previewZoomFactor,
};

// Builds titles and legend anew for a chart of this width, and has the diagram go on as far as
// everything on paper needs. Where each page repeats the table, the width is that of a page, and so
// many of them lie beside each other. It ends the output that has told that. It may be empty.
using LegendRefresh = std::function<void(int width, int pages)>;

struct PrintDialogContext {
  Text documentPath;
  Text caption;
  DialogFont font;
  DateSpan projectTimes;  // on paper the time scale goes on as far as labels reach
  LegendRefresh refreshLegend;
  std::function<void(int context)> showHelp;
  // Lets the application write its own text over a built-in one of the dialogs.
  std::function<void(int textId, Text& text)> supplyText;
  // Has that run before the application changes the chart, which it may do while a dialog waits.
  std::function<void(std::function<void()> prepare)> setBeforeChanges = [](auto) {};
  // On the screen the time scale has another end than on paper. What this answers gives it back the
  // one that it has now, before a further page is painted.
  std::function<std::function<void()>()> keepEndOfScale = [] { return [] {}; };
};

// "key=value" and a line feed. Line breaks in the value become blanks, or they would set other
// keys.
Text settingLine(TextView key, Text value);

// What prints for a control: it owns the page layout, fills it from the print settings, and runs
// outputs and dialogs. Results are the engine's codes, or negative ones of its own.
class PrintObject {
 public:
  struct DialogResult {
    int code = 0;
    bool changedSettings = false;
  };

  static constexpr int kNoPrinterForDialog = -1;
  static constexpr int kNoPrinterInstalled = -3;
  static constexpr int kPrinterNotFound = -4;

  virtual ~PrintObject() = default;

  virtual GfPageLayout& pageLayout() = 0;

  // A settingLine for each; the first one of a key counts. The layout starts from its defaults.
  virtual void setSettings(TextView lines) = 0;
  virtual Text getSettings() = 0;

  // Prints or exports, as the page layout says. After a failure the chart's status tells why.
  virtual int pcPrintChart(GfChart& chart, const LegendRefresh& refreshLegend) = 0;
  // During `ask` the chart tells the pages and the zoom that it would be printed with.
  virtual void measurePages(GfChart& chart, const LegendRefresh& refreshLegend,
                            const std::function<void()>& ask) = 0;

  virtual void setLanguage(DateLanguage language) = 0;
  virtual void showOption(PrintDialogOption option) = 0;
  virtual DialogResult pcExecuteAction(GfChart& chart, PrintDialog dialog,
                                       const PrintDialogContext& context) = 0;
};

}  // namespace app
