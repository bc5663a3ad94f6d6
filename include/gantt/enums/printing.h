#pragma once

#include <cstdint>

// The enumerations for printing and export.
namespace gantt {

// The kinds of picture files.
enum class YcPrintOutputFormat : std::int32_t {
  ycZMF = 0,
  ycWMF = 1,
  ycBMP = 2,
  ycEPS = 3,
  ycGIF = 4,
  ycJPG = 5,
  ycPNG = 7,
  ycTIF = 8,
  ycEMF = 9,
  ycWMFWithEMFIncluded = 10,
  ycEMFWithEMFPlusIncluded = 11,
  ycEMFPlus = 12,
  ycPNGObservingPageLayout = 13,
};

// How printing has ended.
enum class YcPrintResultState : std::int32_t {
  ycPrintingSucceeded = 0,
  ycNoPrinterInstalled = 1,
  ycPrintingAbortedByDriver = 3,
  ycUnprintablePageLayout = 4,
  ycPrinterNotFound = 5,
};

// The sizes of paper.
enum class YcPaperSize : std::int32_t {
  ycUS_LETTER = 1,
  ycUS_LEGAL = 5,
  ycDIN_A3 = 8,
  ycDIN_A4 = 9,
  ycISO_C = 24,
  ycISO_D = 25,
  ycISO_E = 26,
  ycDIN_A2 = 66,
  ycPrinterSheet = 256,  // a sheet of its own, which the list of printers gives a plotter
  ycDIN_A1 = 257,
  ycDIN_A0 = 258,
};

// Where the chart lies on the paper.
enum class YcPrinterAlignment : std::int32_t {
  ycPTopLeft = 21,
  ycPTopCenter = 22,
  ycPTopRight = 23,
  ycPCenterLeft = 24,
  ycPCenterCenter = 25,
  ycPCenterRight = 26,
  ycPBottomLeft = 27,
  ycPBottomCenter = 28,
  ycPBottomRight = 29,
};

// Of a printout.
enum class YcColorMode : std::int32_t {
  ycGrayShade = 0,
  ycColor = 6,
  ycBlackAndWhite = 15,
};

// How pages are numbered.
enum class YcPageNumberMode : std::int32_t {
  ycPColumnRow = 2,
  ycPRowColumn = 1596,
  ycPageNOfM = 1597,
};

// The marks for folding a large sheet.
enum class YcFoldingMarksType : std::int32_t {
  ycFMTNone = 0,
  ycFMTDIN824FormA = 65,
  ycFMTDIN824FormB = 66,
  ycFMTDIN824FormC = 67,
};

// What decides the size of a printed chart.
enum class YcScalingMode : std::int32_t {
  ycZoomFactor = 0,
  ycFitToPageCount = 1,
  ycZoomWithHorizontalFit = 2,
};

// Whether groups begin new pages.
enum class YcPagebreakMode : std::int32_t {
  ycPagebreakNone = 0,
  ycPagebreakAfterEachGroup = 1,
  ycPagebreakOnPageFull = 2,
};

}  // namespace gantt
