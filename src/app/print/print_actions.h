#pragma once

#include <cstdint>
#include <functional>

#include "app/settings/print/print_control.h"
#include "app/settings/print/print_object.h"

namespace app {

class HostView;
class RyBarChart;
enum class PrintDialog;

struct ExportRequest {
  Text fileName;
  int format;  // as PageLayoutAttr::outputType
  int16_t width = -1;
  int16_t height = -1;
};

// What the print settings of a control do with a chart. Each action brings the print object up to
// date first, answers its code, and leaves chart and views as they were. Without a print object
// they answer kNoPrintObject.
class PrintActions {
 public:
  static constexpr int kNoPrintObject = -1;

  PrintActions(RyPrintControl& settings, RyBarChart& chart);

  int runDialog(PrintDialog dialog, HostView* view);
  // These two tell the view why they have failed. With a file, the pages go into a PDF.
  int printWithoutDialog(TextView file = {});
  int exportToFile(const ExportRequest& request);
  // These answer what the chart would be printed with.
  double getCurrentZoomFactor();  // percent
  int getCurrentHorizontalPageCount();
  int getCurrentVerticalPageCount();

 private:
  enum class ActionNeeds { settingsOnly, pages };

  void prepareLayout();
  // Runs an action with the chart as it looks on paper, and hands it the way to lay that out.
  int onPaper(ActionNeeds needs, const std::function<int(const LegendRefresh&)>& action);
  int directIntoFile(const ExportRequest& request);
  int reportFailure(int result, TextView reason);
  int output();
  int queryPages(const Attr<ChartAttr, kGet, int>& what);

  RyPrintControl& settings_;
  PrintObject* printObject_;
  RyBarChart& chart_;
};

}  // namespace app
