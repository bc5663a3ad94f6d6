#include "gantt/printer.h"

#include <algorithm>
#include <climits>

#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/tools.h"
#include "control/base/conversions.h"
#include "control/base/property.h"
#include "control/gantt/session.h"
#include "control/print/print_control.h"

namespace gantt {

using namespace detail;

namespace {

// The kinds of print settings. Unlike those of elements they are written also when they read the
// same: until then, paper and margins follow the printer.

struct PrintFlag {
  PrintAttribute id;

  bool read(ActXBaseControl& control) const {
    return printControlOf(control).getPrintControlBoolAttribute(id);
  }
  void write(ActXBaseControl& control, bool flag) const {
    printControlOf(control).setPrintControlAttribute(id, flag);
  }
};

struct PrintNumber {
  PrintAttribute id;
  int least = INT_MIN;

  int read(ActXBaseControl& control) const {
    return printControlOf(control).getPrintControlLongAttribute(id);
  }
  void write(ActXBaseControl& control, auto number) const {
    printControlOf(control).setPrintControlAttribute(id, std::max(static_cast<int>(number), least));
  }
};

struct PrintReal {
  PrintAttribute id;
  double least = 0;
  double unit = 1;

  double read(ActXBaseControl& control) const {
    return printControlOf(control).getPrintControlDoubleAttribute(id) / unit;
  }
  void write(ActXBaseControl& control, double real) const {
    const double stored = real > least ? std::min<double>(real * unit, INT_MAX) : least;
    printControlOf(control).setPrintControlAttribute(id, stored);
  }
};

constexpr PrintReal inInches(PrintAttribute id) { return {.id = id, .unit = 2.5}; }

struct PrintText {
  PrintAttribute id;

  std::string read(ActXBaseControl& control) const {
    return toUtf8(printControlOf(control).getPrintControlStringAttribute(id));
  }
  void write(ActXBaseControl& control, const std::string& text) const {
    printControlOf(control).setPrintControlAttribute(id, fromUtf8(text));
  }
};

struct PrintTimeLimit {
  PrintAttribute id;

  DateTime read(ActXBaseControl& control) const {
    const Text text = printControlOf(control).getPrintControlStringAttribute(id);
    const double date = RyTool::convertYcTimeStringToDATE(text).value_or(0);
    return toDateTime(control, control.holder().getGfClient().DATE2Seconds(date));
  }
  void write(ActXBaseControl& control, DateTime date) const {
    const uint32_t seconds = toSeconds(control, date);
    const double days = control.holder().getGfClient().seconds2DATE(seconds);
    printControlOf(control).setPrintControlAttribute(
        id, seconds != 0 ? RyTool::convertDATEToYcTimeString(days) : Text());
  }
};

struct PrintFitsToPages {
  static constexpr PrintNumber scaling{PrintAttribute::fitToPage};

  bool read(ActXBaseControl& control) const {
    return PrintScaling{scaling.read(control)} == PrintScaling::fitToPages;
  }
  void write(ActXBaseControl& control, bool fit) const {
    scaling.write(control, fit ? PrintScaling::fitToPages : PrintScaling::zoomFactor);
  }
};

// Older configurations have a count in place of the list.
struct PrintedColumnRanges {
  static constexpr PrintNumber count{PrintAttribute::table};
  static constexpr PrintText list{PrintAttribute::tableColumnRange};

  static std::string ofFirst(int columns) {
    return columns < 0 ? "" : columns == 0 ? "0" : "1-" + std::to_string(columns);
  }
  std::string read(ActXBaseControl& control) const {
    const int columns = count.read(control);
    return columns >= 0 ? ofFirst(columns) : list.read(control);
  }
  void write(ActXBaseControl& control, const std::string& ranges) const {
    count.write(control, -1);
    list.write(control, ranges);
  }
};

struct PrintedColumnCount {
  static constexpr PrintedColumnRanges ranges{};

  int read(ActXBaseControl& control) const {
    const Text list = replaceAll(fromUtf8(ranges.read(control)), u" ", u"");
    const int last = list.starts_with(u"1-") ? toInt(list.substr(2)) : 0;
    return toUtf8(list) == ranges.ofFirst(last) ? last : -1;
  }
  void write(ActXBaseControl& control, int columns) const {
    checkRange(columns, INT16_MIN, INT16_MAX);
    ranges.write(control, ranges.ofFirst(columns));
  }
};

template <class Value>
Value askForPages(const YcPrinter& printer, Value (PrintActions::*query)()) {
  return call(printer, [&](Binding& bound) { return (printActionsOf(bound.control()).*query)(); });
}

}  // namespace

YcPrinter YcGantt::Printer() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcPrinter>(std::make_shared<Binding>(control));
  });
}

#define PRINT_SETTING(Name, Value, ...)                                                 \
  Value YcPrinter::Name() const {                                                       \
    return static_cast<Value>(                                                          \
        call(*this, [](Binding& bound) { return __VA_ARGS__.read(bound.control()); })); \
  }                                                                                     \
  void YcPrinter::Set##Name(Given<Value> value) const {                                 \
    call(*this, [&](Binding& bound) { __VA_ARGS__.write(bound.control(), value); });    \
  }

using Printed = PrintAttribute;

PRINT_SETTING(PrinterName, std::string, PrintText{Printed::printerName})
PRINT_SETTING(DocumentName, std::string, PrintText{Printed::documentName})
PRINT_SETTING(PaperSize, YcPaperSize, PrintNumber{Printed::paperSize})
PRINT_SETTING(Orientation, YcOrientation, PrintNumber{Printed::orientation})
PRINT_SETTING(ColorMode, YcColorMode, PrintNumber{Printed::colorMode})

PRINT_SETTING(AbsoluteLeftMarginInCM, double, PrintReal{Printed::absoluteLeftMargin})
PRINT_SETTING(AbsoluteTopMarginInCM, double, PrintReal{Printed::absoluteTopMargin})
PRINT_SETTING(AbsoluteRightMarginInCM, double, PrintReal{Printed::absoluteRightMargin})
PRINT_SETTING(AbsoluteBottomMarginInCM, double, PrintReal{Printed::absoluteBottomMargin})
PRINT_SETTING(AbsoluteLeftMarginInInches, double, inInches(Printed::absoluteLeftMargin))
PRINT_SETTING(AbsoluteTopMarginInInches, double, inInches(Printed::absoluteTopMargin))
PRINT_SETTING(AbsoluteRightMarginInInches, double, inInches(Printed::absoluteRightMargin))
PRINT_SETTING(AbsoluteBottomMarginInInches, double, inInches(Printed::absoluteBottomMargin))
PRINT_SETTING(LeftMargin, int, PrintNumber{Printed::leftMargin, 0})
PRINT_SETTING(TopMargin, int, PrintNumber{Printed::topMargin, 0})
PRINT_SETTING(RightMargin, int, PrintNumber{Printed::rightMargin, 0})
PRINT_SETTING(BottomMargin, int, PrintNumber{Printed::bottomMargin, 0})

PRINT_SETTING(ScalingMode, YcScalingMode, PrintNumber{Printed::fitToPage})
PRINT_SETTING(FitToPage, bool, PrintFitsToPages{})
PRINT_SETTING(ZoomFactor, int, PrintNumber{Printed::zoomFactor, 1})
PRINT_SETTING(ZoomFactorAsDouble, double, PrintReal{Printed::zoomFactor, 0.0001})
PRINT_SETTING(MaxHorizontalPagesCount, int, PrintNumber{Printed::widthPages, 1})
PRINT_SETTING(MaxVerticalPagesCount, int, PrintNumber{Printed::heightPages, 1})
PRINT_SETTING(TimeScaleAdjustment, bool, PrintFlag{Printed::adjustTimeScale})
PRINT_SETTING(ReOptimizeNodesInGroupsEnabled, bool, PrintFlag{Printed::solveOverlaps})

PRINT_SETTING(TableTimeScaleOnAllPages, bool, PrintFlag{Printed::repeatTable})
PRINT_SETTING(TableColumnRanges, std::string, PrintedColumnRanges{})
PRINT_SETTING(TableColumnCount, int, PrintedColumnCount{})
PRINT_SETTING(TableWidthAdoptionFromViewOnScreen, bool, PrintFlag{Printed::adoptTableWidthOfView})
PRINT_SETTING(DiagramEnabled, bool, PrintFlag{Printed::diagram})
PRINT_SETTING(TimeColumnStartDate, DateTime, PrintTimeLimit{Printed::timeColumnStartDate})
PRINT_SETTING(TimeColumnEndDate, DateTime, PrintTimeLimit{Printed::timeColumnEndDate})

PRINT_SETTING(Alignment, YcPrinterAlignment, PrintNumber{Printed::alignment})
PRINT_SETTING(PageFrame, bool, PrintFlag{Printed::pageFrame})
PRINT_SETTING(PagePaddingEnabled, bool, PrintFlag{Printed::fillPages})
PRINT_SETTING(CuttingMarks, bool, PrintFlag{Printed::cuttingMarks})
PRINT_SETTING(FoldingMarksType, YcFoldingMarksType, PrintNumber{Printed::foldingMarks})
PRINT_SETTING(PageNumbers, bool, PrintFlag{Printed::pageNumbers})
PRINT_SETTING(PageNumberMode, YcPageNumberMode, PrintNumber{Printed::pageNumberMode})
PRINT_SETTING(PageDescription, bool, PrintFlag{Printed::pageDescription})
PRINT_SETTING(PageDescriptionString, std::string, PrintText{Printed::pageDescriptionString})
PRINT_SETTING(PrintDate, bool, PrintFlag{Printed::printDate})

PRINT_SETTING(PrintPreviewWithFirstPage, bool, PrintFlag{Printed::startUpWithSinglePage})
PRINT_SETTING(MarginsShownInInches, bool, PrintFlag{Printed::showMarginsInInches})
PRINT_SETTING(DateFormat, std::string, PrintText{Printed::dateFormat})

#undef PRINT_SETTING

std::string YcPrinter::DefaultPrinterName() const {
  return call(*this, [](Binding& bound) {
    return PrintText{Printed::defaultPrinterName}.read(bound.control());
  });
}

double YcPrinter::CurrentZoomFactor() const {
  return askForPages(*this, &PrintActions::getCurrentZoomFactor);
}

int YcPrinter::CurrentHorizontalPagesCount() const {
  return askForPages(*this, &PrintActions::getCurrentHorizontalPageCount);
}

int YcPrinter::CurrentVerticalPagesCount() const {
  return askForPages(*this, &PrintActions::getCurrentVerticalPageCount);
}

}  // namespace gantt
