/*
 * Gives the print settings of a control their public getters and setters. Each property is tied by
 * PRINT_SETTING to a small accessor with a read and a write, which converts between the public
 * value and the one in PrintSettings, and brings many values into range on the way in. The handle
 * holds no settings: its binding leads to the control, whose print control stores them. Paper
 * margins and orientation can also come from the printer while nobody has set them. The current
 * zoom and page counts aren't stored settings, but are worked out from the finished chart.
 */
#include "gantt/printer.h"

#include <algorithm>
#include <climits>

#include "control/base/conversions.h"
#include "control/base/property.h"
#include "control/gantt/session.h"
#include "control/print/printing.h"

namespace gantt {

using namespace detail;

namespace {

using S = PrintSettings;

// The kinds of print settings. Unlike those of elements they are written also when they read the
// same: until then, paper and margins follow the printer.

template <class T>
struct Plain {
  PrintSetting<T> S::*setting;

  // Reads what is stored and doesn't ask the printer; readOfSheet is for settings that should.
  T read(ActXBaseControl& control) const {
    return (printControlOf(control).stored().*setting).value;
  }
  void write(ActXBaseControl& control, auto value) const {
    // The cast lets a public enum go into a setting of the inner type, so the two have to share
    // their numbers.
    printControlOf(control).set(setting, static_cast<T>(value));
  }
};

struct PrintText {
  PrintSetting<Text> S::*setting;

  std::string read(ActXBaseControl& control) const { return toUtf8(Plain{setting}.read(control)); }
  void write(ActXBaseControl& control, const std::string& text) const {
    Plain{setting}.write(control, fromUtf8(text));
  }
};

// At least one page is stored, so 0 or a negative count becomes 1.
struct PageCount {
  PrintSetting<int> S::*setting;

  int read(ActXBaseControl& control) const { return Plain{setting}.read(control); }
  void write(ActXBaseControl& control, int count) const {
    Plain{setting}.write(control, std::max(count, 1));
  }
};

// Keeps a number between `least` and INT_MAX. The comparison is written so that a NaN fails it and
// becomes `least` too; atLeast(-3, 0) gives 0.
double atLeast(double number, double least) {
  return number > least ? std::min<double>(number, INT_MAX) : least;
}

// The lower bound keeps the zoom above zero, however small the given percentage is.
struct Zoom {
  double read(ActXBaseControl& control) const { return Plain{&S::zoom}.read(control); }
  void write(ActXBaseControl& control, double percent) const {
    Plain{&S::zoom}.write(control, atLeast(percent, 0.0001));
  }
};

// The zoom as a whole number, on the same setting as Zoom. Fractions are cut off when reading, so
// 62.7 reads as 62, while the stored zoom keeps them.
struct WholeZoom {
  int read(ActXBaseControl& control) const {
    // Bounded first, because converting a double beyond the range of int is undefined.
    const double percent = std::min<double>(Zoom().read(control), INT_MAX);
    return percent < 1 ? 100 : static_cast<int>(percent);
  }
  void write(ActXBaseControl& control, int percent) const {
    Zoom().write(control, std::max(percent, 1));
  }
};

// Asks the printer as long as nobody has given it.
template <class T>
T readOfSheet(ActXBaseControl& control, PrintSetting<T> S::*setting) {
  return (printControlOf(control).storedOrOfPrinter().*setting).value;
}

// `unit` is the factor from the public margin to the stored one: writing multiplies, reading
// divides. Negative margins are stored as 0.
struct Margin {
  PrintSetting<double> S::*setting;
  double unit = 1;

  double read(ActXBaseControl& control) const { return readOfSheet(control, setting) / unit; }
  void write(ActXBaseControl& control, double margin) const {
    Plain{setting}.write(control, atLeast(margin * unit, 0));
  }
};

constexpr Margin inInches(PrintSetting<double> S::*setting) { return {setting, 2.5}; }

// The whole-number margins have settings of their own, apart from those that Margin uses. Negative
// ones become 0 as well.
struct PrintableMargin {
  PrintSetting<int> S::*setting;

  int read(ActXBaseControl& control) const { return readOfSheet(control, setting); }
  void write(ActXBaseControl& control, int margin) const {
    Plain{setting}.write(control, std::max(margin, 0));
  }
};

struct SheetOrientation {
  YcOrientation read(ActXBaseControl& control) const {
    return readOfSheet(control, &S::isLandscape) ? YcOrientation::ycLandscape
                                                 : YcOrientation::ycPortrait;
  }
  void write(ActXBaseControl& control, YcOrientation orientation) const {
    // Everything but portrait is stored as landscape.
    Plain{&S::isLandscape}.write(control, orientation != YcOrientation::ycPortrait);
  }
};

// The limit is stored as text. The date is first brought within the control's time base and then
// converted, so the stored text never holds the date as given if that lies outside.
struct TimeLimit {
  PrintSetting<Text> S::*setting;

  DateTime read(ActXBaseControl& control) const {
    return fromStoredDate(Plain{setting}.read(control));
  }
  void write(ActXBaseControl& control, DateTime date) const {
    Plain{setting}.write(control, toStoredDate(withinTimeBase(control, date)));
  }
};

// Translates by table instead of by cast, so the two enums needn't share their numbers.
struct ChosenScaling {
  static constexpr std::pair<YcScalingMode, Scaling> kModes[] = {
      {YcScalingMode::ycZoomFactor, Scaling::zoom},
      {YcScalingMode::ycFitToPageCount, Scaling::fitToPages},
      {YcScalingMode::ycZoomWithHorizontalFit, Scaling::zoomWithHorizontalFit},
  };

  YcScalingMode read(ActXBaseControl& control) const {
    const Scaling scaling = Plain{&S::scaling}.read(control);
    // The hit is used without a test for the end, so the table must list each Scaling that can be
    // stored.
    return std::ranges::find(kModes, scaling, &std::pair<YcScalingMode, Scaling>::second)->first;
  }
  void write(ActXBaseControl& control, YcScalingMode mode) const {
    const auto* const known =
        std::ranges::find(kModes, mode, &std::pair<YcScalingMode, Scaling>::first);
    // An unknown mode is ignored, and the scaling stays as it was.
    if (known != std::end(kModes)) Plain{&S::scaling}.write(control, known->second);
  }
};

// A two-way view of the setting behind ChosenScaling. False is stored as zoom, so it also replaces
// zoomWithHorizontalFit, which reads as false here.
struct FitsToPages {
  static constexpr Plain scaling{&S::scaling};

  bool read(ActXBaseControl& control) const { return scaling.read(control) == Scaling::fitToPages; }
  void write(ActXBaseControl& control, bool fit) const {
    scaling.write(control, fit ? Scaling::fitToPages : Scaling::zoom);
  }
};

// Reads as true just for PageRepeat::edges; writing false stores PageRepeat::nothing, whatever was
// there before.
struct RepeatedEdges {
  static constexpr Plain repeat{&S::repeat};

  bool read(ActXBaseControl& control) const { return repeat.read(control) == PageRepeat::edges; }
  void write(ActXBaseControl& control, bool on) const {
    repeat.write(control, on ? PageRepeat::edges : PageRepeat::nothing);
  }
};

// The columns to print are kept either as a count of the first ones or as a list in text; this
// shows both as text.
struct ColumnRanges {
  static std::string ofFirst(int columns) {
    // 3 gives "1-3", 0 gives "0", and a negative count gives an empty text.
    return columns < 0 ? "" : columns == 0 ? "0" : "1-" + std::to_string(columns);
  }
  std::string read(ActXBaseControl& control) const {
    const int columns = Plain{&S::tableColumns}.read(control);
    // A count of 0 or more takes precedence over the text, which is read just when the count is
    // negative.
    return columns >= 0 ? ofFirst(columns) : PrintText{&S::columnList}.read(control);
  }
  void write(ActXBaseControl& control, const std::string& ranges) const {
    // The count has to be marked as listed along with the new text, or an earlier count would go
    // on hiding it.
    Plain{&S::tableColumns}.write(control, S::kListedColumns);
    PrintText{&S::columnList}.write(control, ranges);
  }
};

// Shows the column ranges as a number where they amount to the first columns, and as -1 where they
// don't.
struct ColumnCount {
  static constexpr ColumnRanges ranges{};

  int read(ActXBaseControl& control) const {
    // Blanks are dropped first, so "1 - 4" is understood like "1-4".
    const Text list = replaceAll(fromUtf8(ranges.read(control)), u" ", u"");
    const int last = list.starts_with(u"1-") ? toInt(list.substr(2)) : 0;
    // The number is turned back into text and compared, which rules out lists that merely begin
    // alike. "1-4" gives 4 and matches. "2-4" gives 0, whose text "0" doesn't match, so the result
    // is -1; "1-3,5" fails in the same way.
    return toUtf8(list) == ranges.ofFirst(last) ? last : -1;
  }
  void write(ActXBaseControl& control, int columns) const {
    // A negative count within the range is accepted: it empties the list, and reads back as -1.
    checkRange(columns, INT16_MIN, INT16_MAX);
    ranges.write(control, ranges.ofFirst(columns));
  }
};

// The job's name is a member of the print control itself, not one of the PrintSettings, so Plain
// can't reach it.
struct NameOfJob {
  std::string read(ActXBaseControl& control) const {
    return toUtf8(printControlOf(control).documentName);
  }
  void write(ActXBaseControl& control, const std::string& name) const {
    printControlOf(control).documentName = fromUtf8(name);
  }
};

struct FormatOfDates {
  std::string read(ActXBaseControl& control) const {
    return toUtf8(printControlOf(control).getDateFormat());
  }
  void write(ActXBaseControl& control, const std::string& format) const {
    printControlOf(control).setDateFormat(fromUtf8(format));
  }
};

// Builds a new QuoPrintControl for each query, which finishes pending changes first. Reading a
// page count can therefore set off work in the control.
template <class Value>
Value askForPages(const YcPrinter& printer, Value (QuoPrintControl::*query)()) {
  return call(printer, [&](Binding& bound) { return (printerOf(bound.control()).*query)(); });
}

}  // namespace

// The binding holds nothing but the control, so all printer handles of one control work on the
// same settings.
YcPrinter YcGantt::Printer() const {
  return call(*this, [](ActXBaseControl& control) {
    return handleFor<YcPrinter>(std::make_shared<Binding>(control));
  });
}

// Makes the getter and the setter of one property from an accessor. The accessor comes last and is
// variadic, so commas in it do no harm. The getter's cast turns stored enums into public ones and
// does nothing where the types already agree.
#define PRINT_SETTING(Name, Value, ...)                                                 \
  Value YcPrinter::Name() const {                                                       \
    return static_cast<Value>(                                                          \
        call(*this, [](Binding& bound) { return __VA_ARGS__.read(bound.control()); })); \
  }                                                                                     \
  void YcPrinter::Set##Name(Given<Value> value) const {                                 \
    call(*this, [&](Binding& bound) { __VA_ARGS__.write(bound.control(), value); });    \
  }

// Several properties below share one setting, so writing one changes what the others read: margins
// in centimetres and inches, both zoom factors, ScalingMode and FitToPage, TableColumnRanges and
// TableColumnCount.
PRINT_SETTING(PrinterName, std::string, PrintText{&S::printerName})
PRINT_SETTING(DocumentName, std::string, NameOfJob{})
PRINT_SETTING(PaperSize, YcPaperSize, Plain{&S::paperSize})
PRINT_SETTING(Orientation, YcOrientation, SheetOrientation{})
PRINT_SETTING(ColorMode, YcColorMode, Plain{&S::colors})

PRINT_SETTING(AbsoluteLeftMarginInCM, double, Margin{&S::leftMargin})
PRINT_SETTING(AbsoluteTopMarginInCM, double, Margin{&S::topMargin})
PRINT_SETTING(AbsoluteRightMarginInCM, double, Margin{&S::rightMargin})
PRINT_SETTING(AbsoluteBottomMarginInCM, double, Margin{&S::bottomMargin})
PRINT_SETTING(AbsoluteLeftMarginInInches, double, inInches(&S::leftMargin))
PRINT_SETTING(AbsoluteTopMarginInInches, double, inInches(&S::topMargin))
PRINT_SETTING(AbsoluteRightMarginInInches, double, inInches(&S::rightMargin))
PRINT_SETTING(AbsoluteBottomMarginInInches, double, inInches(&S::bottomMargin))
PRINT_SETTING(LeftMargin, int, PrintableMargin{&S::printableLeftMargin})
PRINT_SETTING(TopMargin, int, PrintableMargin{&S::printableTopMargin})
PRINT_SETTING(RightMargin, int, PrintableMargin{&S::printableRightMargin})
PRINT_SETTING(BottomMargin, int, PrintableMargin{&S::printableBottomMargin})

PRINT_SETTING(ScalingMode, YcScalingMode, ChosenScaling{})
PRINT_SETTING(FitToPage, bool, FitsToPages{})
PRINT_SETTING(ZoomFactor, int, WholeZoom{})
PRINT_SETTING(ZoomFactorAsDouble, double, Zoom{})
PRINT_SETTING(MaxHorizontalPagesCount, int, PageCount{&S::pagesAcross})
PRINT_SETTING(MaxVerticalPagesCount, int, PageCount{&S::pagesDown})
PRINT_SETTING(TimeScaleAdjustment, bool, Plain{&S::fitsTimeScale})
PRINT_SETTING(ReOptimizeNodesInGroupsEnabled, bool, Plain{&S::repacksRows})

PRINT_SETTING(TableTimeScaleOnAllPages, bool, RepeatedEdges{})
PRINT_SETTING(TableColumnRanges, std::string, ColumnRanges{})
PRINT_SETTING(TableColumnCount, int, ColumnCount{})
PRINT_SETTING(TableWidthAdoptionFromViewOnScreen, bool, Plain{&S::adoptsTableWidth})
PRINT_SETTING(DiagramEnabled, bool, Plain{&S::printsDiagram})
PRINT_SETTING(TimeColumnStartDate, DateTime, TimeLimit{&S::startTime})
PRINT_SETTING(TimeColumnEndDate, DateTime, TimeLimit{&S::endTime})

PRINT_SETTING(Alignment, YcPrinterAlignment, Plain{&S::alignment})
PRINT_SETTING(PageFrame, bool, Plain{&S::frame})
PRINT_SETTING(PagePaddingEnabled, bool, Plain{&S::padsPages})
PRINT_SETTING(CuttingMarks, bool, Plain{&S::cropMarks})
PRINT_SETTING(FoldingMarksType, YcFoldingMarksType, Plain{&S::foldingMarks})
PRINT_SETTING(PageNumbers, bool, Plain{&S::showsPageNumbers})
PRINT_SETTING(PageNumberMode, YcPageNumberMode, Plain{&S::numbering})
PRINT_SETTING(PageDescription, bool, Plain{&S::showsDescription})
PRINT_SETTING(PageDescriptionString, std::string, PrintText{&S::description})
PRINT_SETTING(PrintDate, bool, Plain{&S::showsDate})

PRINT_SETTING(PrintPreviewWithFirstPage, bool, Plain{&S::startsWithSinglePage})
PRINT_SETTING(MarginsShownInInches, bool, Plain{&S::showsMarginsInInches})
PRINT_SETTING(DateFormat, std::string, FormatOfDates{})

#undef PRINT_SETTING

std::string YcPrinter::DefaultPrinterName() const {
  return call(*this, [](Binding& bound) {
    const GfPageLayout& layout = printControlOf(bound.control()).pageLayout();
    return toUtf8(layout.get(PageLayoutAttr::defaultPrinterName));
  });
}

// The zoom that the printer control works out for the current chart, whereas ZoomFactorAsDouble
// gives the one that was set.
double YcPrinter::CurrentZoomFactor() const {
  return askForPages(*this, &QuoPrintControl::getCurrentZoomFactor);
}

int YcPrinter::CurrentHorizontalPagesCount() const {
  return askForPages(*this, &QuoPrintControl::getCurrentHorizontalPageCount);
}

int YcPrinter::CurrentVerticalPagesCount() const {
  return askForPages(*this, &QuoPrintControl::getCurrentVerticalPageCount);
}

}  // namespace gantt
