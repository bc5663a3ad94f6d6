#pragma once

namespace app {

// The print settings, each with the forms in which it can be read and set.
enum class printControlAttributesEnum {
  pageFrame = 0,    // flag; as a number −1 while it isn't set
  zoomFactor = 1,   // number or real, in percent
  heightPages = 2,  // number
  widthPages = 3,   // number
  alignment = 4,    // number: a NinePoint

  // Numbers, from where the printer starts to print: below 100 centimetres, else thousandths.
  topMargin = 5,
  bottomMargin = 6,
  leftMargin = 7,
  rightMargin = 8,

  fitToPage = 9,  // number: a PrintScaling

  // Flags.
  cuttingMarks = 10,
  pageNumbers = 12,
  printDate = 13,
  pageDescription = 14,
  repeatTimeScale = 15,
  repeatTable = 16,

  pageDescriptionString = 17,   // text
  pageFrameToo = 18,            // flag, only set
  table = 19,                   // number of columns; −1 leaves it to the range
  diagram = 20,                 // flag
  adjustTimeScale = 21,         // flag
  orientation = 22,             // number: a PageOrientation
  paperSize = 23,               // number
  colorMode = 24,               // number: a PrintColors
  startUpWithSinglePage = 25,   // flag
  pageNumberMode = 26,          // number: a PageNumbering
  printerName = 27,             // text
  documentName = 28,            // text, not stored
  multiChart = 29,              // flag
  solveOverlaps = 30,           // flag
  tableColumnRange = 31,        // text
  useExtendedPrintDialog = 35,  // flag
  foldingMarks = 36,            // number
  defaultPrinterName = 37,      // text, only read

  // Reals: centimetres from the edge of the sheet.
  absoluteTopMargin = 38,
  absoluteBottomMargin = 39,
  absoluteLeftMargin = 40,
  absoluteRightMargin = 41,

  fillPages = 42,  // flag

  // Texts, only read.
  showAdjustTimeScale = 43,
  showTableColumnRange = 44,
  showFoldingMarks = 45,
  showPreviewZoomFactor = 46,
  suppressEmptyPagesOption = 47,
  showTimeColumnStartEnd = 52,
  showAdoptTableWidthOfView = 53,

  showMarginsInInches = 48,             // flag
  timeColumnStartDate = 49,             // text, in the default date format
  timeColumnEndDate = 50,               // the same
  dateFormat = 51,                      // text: for the dates in the dialogs
  adoptTableWidthOfView = 54,           // flag
  showAllBorderBoxesOnMultiChart = 55,  // flag
};
using PrintAttribute = printControlAttributesEnum;

enum class PrintScaling { zoomFactor = 0, fitToPages = 1, zoomWithHorizontalFit = 2 };
enum class PrintColors { grey = 0, color = 6, blackAndWhite = 15 };

}  // namespace app
