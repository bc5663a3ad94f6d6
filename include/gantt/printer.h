#pragma once

#include <string>

#include "gantt/enums/control.h"
#include "gantt/enums/printing.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// How the chart is cut into pages: for YcGantt::Print, PrintToPdf, and the export as
// ycPNGObservingPageLayout. Single EMF and WMF pictures obey columns, diagram and time range too.
//
//   const YcPrinter printer = chart.Printer();
//   printer.SetScalingMode(YcScalingMode::ycFitToPageCount);  // all on one page,
//   printer.SetTimeScaleAdjustment(true);  // with texts as large as the rows allow
//   printer.SetPageNumbers(true);
//   chart.PrintToPdf("plan.pdf");
//
// The settings are saved with the configuration, but for DocumentName and DateFormat. They change
// nothing in RenderPng. A number that is too small counts as the smallest.
class YcPrinter : public Handle {
 public:
  // ---- The device

  // Printers are listed in the file that GANTT_PRINTERS names in the environment, or in
  // /etc/gantt-printers. Without either there is one, "PDF", with A4. Empty: the default printer.
  std::string PrinterName() const;
  void SetPrinterName(const std::string& name) const;
  std::string DefaultPrinterName() const;  // empty when there is none
  // Of the print job, and the title of a PDF.
  std::string DocumentName() const;
  void SetDocumentName(const std::string& name) const;
  // Until they are set these two are the printer's own, though the size then reads ycDIN_A4.
  YcPaperSize PaperSize() const;
  void SetPaperSize(YcPaperSize size) const;
  YcOrientation Orientation() const;
  void SetOrientation(YcOrientation orientation) const;
  // Both modes without colour ask the printer for monochrome.
  YcColorMode ColorMode() const;
  void SetColorMode(YcColorMode mode) const;

  // ---- Margins. Each side has one, which can be given in three ways.

  // From the edge of the sheet; at first 1.5 cm on the left and 1 cm elsewhere.
  double AbsoluteLeftMarginInCM() const;
  void SetAbsoluteLeftMarginInCM(double margin) const;
  double AbsoluteTopMarginInCM() const;
  void SetAbsoluteTopMarginInCM(double margin) const;
  double AbsoluteRightMarginInCM() const;
  void SetAbsoluteRightMarginInCM(double margin) const;
  double AbsoluteBottomMarginInCM() const;
  void SetAbsoluteBottomMarginInCM(double margin) const;
  // The same, where an inch is 2.5 cm, not 2.54.
  double AbsoluteLeftMarginInInches() const;
  void SetAbsoluteLeftMarginInInches(double margin) const;
  double AbsoluteTopMarginInInches() const;
  void SetAbsoluteTopMarginInInches(double margin) const;
  double AbsoluteRightMarginInInches() const;
  void SetAbsoluteRightMarginInInches(double margin) const;
  double AbsoluteBottomMarginInInches() const;
  void SetAbsoluteBottomMarginInInches(double margin) const;
  // From where the printer starts to print: below 100 centimetres, from 100 on thousandths of one,
  // rounded to millimetres. So 1500 is 1.5 cm, and 2000 reads back as 2.
  int LeftMargin() const;
  void SetLeftMargin(int margin) const;
  int TopMargin() const;
  void SetTopMargin(int margin) const;
  int RightMargin() const;
  void SetRightMargin(int margin) const;
  int BottomMargin() const;
  void SetBottomMargin(int margin) const;

  // ---- Size on paper

  // At first the chart is as wide as one page, and takes as many downwards as it needs. A table
  // that leaves no room for the diagram is printed only with SetFitToPage(true).
  YcScalingMode ScalingMode() const;
  void SetScalingMode(YcScalingMode mode) const;
  // Whether the mode is ycFitToPageCount; false sets ycZoomFactor.
  bool FitToPage() const;
  void SetFitToPage(bool fit) const;
  // In percent, from 1. It reads 100 while the exact one is below that.
  int ZoomFactor() const;
  void SetZoomFactor(int percent) const;
  // From 0.0001; less than 0.01 prints as that.
  double ZoomFactorAsDouble() const;
  void SetZoomFactorAsDouble(double percent) const;
  // What the chart is fitted to; from 1.
  int MaxHorizontalPagesCount() const;
  void SetMaxHorizontalPagesCount(int count) const;
  int MaxVerticalPagesCount() const;
  void SetMaxVerticalPagesCount(int count) const;
  // Stretches or squeezes the time scale to the width of the pages. ycZoomWithHorizontalFit always
  // does. With ycFitToPageCount, few rows get letters that are too large for their bars.
  bool TimeScaleAdjustment() const;
  void SetTimeScaleAdjustment(bool adjust) const;
  // Packs the bars of groups anew for the scale as it is adjusted.
  bool ReOptimizeNodesInGroupsEnabled() const;
  void SetReOptimizeNodesInGroupsEnabled(bool enabled) const;

  // What printing would give now; 0 when it would fail for its printer or layout. Like printing
  // they end loading and suspension, and take time in proportion to the rows.
  double CurrentZoomFactor() const;  // percent
  int CurrentHorizontalPagesCount() const;
  int CurrentVerticalPagesCount() const;

  // ---- What is printed

  // Pages end between rows, and each has table, time scale, titles and legend. Printing then fails
  // while a histogram is taller than the room that they leave. Without it they are the sheets of a
  // poster, to be glued together, and end wherever the paper does.
  bool TableTimeScaleOnAllPages() const;
  void SetTableTimeScaleOnAllPages(bool repeat) const;
  // Columns count from 1, as in "1-5;7". Empty is all of them, "0" none.
  std::string TableColumnRanges() const;
  void SetTableColumnRanges(const std::string& ranges) const;
  // The same as the first so many, up to 32,767, beyond which it throws. −1 sets all, and reads for
  // any other choice.
  int TableColumnCount() const;
  void SetTableColumnCount(int count) const;
  // Cuts the table off where the picture of RenderPng does, whichever columns are chosen.
  bool TableWidthAdoptionFromViewOnScreen() const;
  void SetTableWidthAdoptionFromViewOnScreen(bool adopt) const;
  bool DiagramEnabled() const;
  void SetDiagramEnabled(bool enabled) const;
  // The part of the time scale; kNoDate is no limit. A date outside of the control's time base
  // throws YcOutOfRangeException, and printing fails while the end lies before the start.
  DateTime TimeColumnStartDate() const;
  void SetTimeColumnStartDate(DateTime date) const;
  DateTime TimeColumnEndDate() const;
  void SetTimeColumnEndDate(DateTime date) const;

  // ---- Around the chart

  YcPrinterAlignment Alignment() const;
  void SetAlignment(YcPrinterAlignment alignment) const;
  bool PageFrame() const;
  void SetPageFrame(bool shown) const;
  // The frame goes round the whole page, not just round the chart.
  bool PagePaddingEnabled() const;
  void SetPagePaddingEnabled(bool enabled) const;
  bool CuttingMarks() const;
  void SetCuttingMarks(bool shown) const;
  // They take the place of the cutting marks.
  YcFoldingMarksType FoldingMarksType() const;
  void SetFoldingMarksType(YcFoldingMarksType type) const;

  // The footer: number, description and today's date.
  bool PageNumbers() const;
  void SetPageNumbers(bool shown) const;
  YcPageNumberMode PageNumberMode() const;
  void SetPageNumberMode(YcPageNumberMode mode) const;
  bool PageDescription() const;
  void SetPageDescription(bool shown) const;
  // One line, which may hold {PAGE}, {NUMPAGES}, {ROW}, {COLUMN} and {DATE}.
  std::string PageDescriptionString() const;
  void SetPageDescriptionString(const std::string& text) const;
  // Today's, as the locale of the process writes it. "&[System date]" in a text of the border area
  // has the form of the chart's dates.
  bool PrintDate() const;
  void SetPrintDate(bool shown) const;

  // ---- Only for the print dialogs

  bool PrintPreviewWithFirstPage() const;
  void SetPrintPreviewWithFirstPage(bool single) const;
  bool MarginsShownInInches() const;
  void SetMarginsShownInInches(bool inches) const;
  std::string DateFormat() const;
  void SetDateFormat(const std::string& format) const;
};

}  // namespace gantt
