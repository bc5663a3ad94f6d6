#pragma once

#include <functional>
#include <optional>

#include "app/base/host_view.h"
#include "app/engine_names.h"
#include "vocabulary/client.h"

namespace app {

enum class PrintDialog { printerSetup = 1, print = 2, preview = 3, pageSetup = 4, exportGraphic = 5 };

// What the dialogs offer only when they are told to.
enum class PrintDialogOption {
  adjustTimeScale,
  tableColumnRange,
  timeColumnStartEnd,
  adoptTableWidthOfView,
  foldingMarks,
  previewZoomFactor,
};

// Builds titles and legend anew for pages of this width. It may be empty.
using LegendRefresh = std::function<void(int width)>;

struct PrintDialogContext {
  Text documentPath;
  Text caption;
  DialogFont font;
  LegendRefresh refreshLegend;
  std::function<void(int context)> showHelp;
  // The page's own text for one of the dialogs' texts; empty while the page supplies none.
  std::function<std::optional<Text>(int textId)> suppliedText;
};

// What prints for a control: it owns the page layout, fills it from the print settings, and runs
// outputs and dialogs. Results are the engine's codes, or negative ones of its own.
class PrintObject {
 public:
  struct DialogResult {
    int code = 0;
    bool changedSettings = false;
  };

  virtual ~PrintObject() = default;

  virtual GfPageLayout& pageLayout() = 0;

  // One line "key=value" for each setting, without quotes.
  virtual int setSettings(TextView lines) = 0;
  virtual Text getSettings() = 0;

  // Prints or exports, as the page layout says.
  virtual int print(GfChart& chart, const LegendRefresh& refreshLegend) = 0;
  // Between these two the chart has the page layout, and tells its pages and its zoom by it.
  virtual int selectChart(GfChart& chart, const LegendRefresh& refreshLegend) = 0;
  virtual void releaseChart(GfChart& chart) = 0;

  virtual void setLanguage(DateLanguage language) = 0;
  virtual void showOption(PrintDialogOption option) = 0;
  virtual DialogResult runDialog(GfChart& chart, PrintDialog dialog,
                                 const PrintDialogContext& context) = 0;
};

}  // namespace app
