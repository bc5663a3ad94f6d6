#pragma once

#include <cstdint>
#include <memory>

#include "app/engine_names.h"
#include "app/settings/print/print_attributes.h"
#include "vocabulary/page_kinds.h"

namespace app {

class HostView;
class PrintObject;
class RyBarChart;
class RyGlobalDataHolder;
enum class PrintDialog;

struct ExportRequest {
  Text fileName;
  int format;  // as PageLayoutAttr::outputType
  int16_t width = -1;
  int16_t height = -1;
};

// The print settings of a control, and the actions that use them. The settings live in the
// configuration and nowhere else; the print object gets them when they have changed.
class RyPrintControl {
 public:
  static constexpr int kNoPrintObject = -1;

  explicit RyPrintControl(RyGlobalDataHolder& holder);
  ~RyPrintControl();

  // In place of the former one; null for none.
  void attach(std::unique_ptr<PrintObject> printObject);
  PrintObject* getPrintObject() const { return printObject_.get(); }

  // In a form that it doesn't have, an attribute reads as empty or 0 and isn't set. Margins and
  // orientation that aren't set are the printer's; without a print object 0 and portrait.
  Text getPrintControlStringAttribute(PrintAttribute id);
  bool getPrintControlBoolAttribute(PrintAttribute id);
  int getPrintControlLongAttribute(PrintAttribute id);
  double getPrintControlDoubleAttribute(PrintAttribute id);
  void setPrintControlAttribute(PrintAttribute id, TextView text);
  void setPrintControlAttribute(PrintAttribute id, const char16_t* text) {
    setPrintControlAttribute(id, TextView(text));
  }
  void setPrintControlAttribute(PrintAttribute id, bool flag);
  void setPrintControlAttribute(PrintAttribute id, int number);
  void setPrintControlAttribute(PrintAttribute id, double real);

  // Hands the settings to the print object as they read here, if they have changed.
  void synchronizeSettings();
  // Stores the print object's settings in place of those of the configuration.
  void takeOverSettings();

  // The actions. Each brings the print object up to date first, answers its code, and leaves chart
  // and views as they were. Without a print object they answer kNoPrintObject.
  int runDialog(RyBarChart& chart, PrintDialog dialog, HostView* view);
  // These two tell the view why they have failed. With a file, the pages go into a PDF.
  int printWithoutDialog(RyBarChart& chart, TextView file = {});
  int exportToFile(RyBarChart& chart, const ExportRequest& request);
  // These answer what the chart would be printed with.
  double getCurrentZoomFactor(RyBarChart& chart);  // percent
  int getCurrentHorizontalPageCount(RyBarChart& chart);
  int getCurrentVerticalPageCount(RyBarChart& chart);

  // A margin as a number and as its stored text, which has one decimal at most.
  static Text marginToText(int margin);
  static int textToMargin(TextView text);

 private:
  Text read(TextView key);
  void write(TextView key, TextView value);
  void remove(TextView key);
  Text settingsAsLines();
  Text valuesAsTheyRead();
  GfPageLayout* currentPageLayout();
  PrintScaling getScaling();
  PageOrientation getOrientation();

  void prepareLayout(RyBarChart& chart);
  int directIntoFile(const ExportRequest& request);
  int reportFailure(int result, TextView reason);
  int output(RyBarChart& chart);
  int queryPages(RyBarChart& chart, const Attr<ChartAttr, kGet, int>& what);

  RyGlobalDataHolder& holder_;
  std::unique_ptr<PrintObject> printObject_;
  Text documentName_;
  Text dateFormat_;
  bool settingsChanged_ = true;
  bool isInDialog_ = false;
};

}  // namespace app
