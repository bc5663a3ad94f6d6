#pragma once

#include <vector>

#include "ui/names.h"

namespace ui {

// The texts of the print dialogs, by the ids under which the application may replace them.
enum class PrintText {
  ok = 1,
  cancel = 2,
  close = 3,
  previous = 4,
  next = 5,
  overview = 6,
  singlePage = 7,
  fitToSinglePage = 8,
  openPageSetup = 11,
  openPrinterSetup = 12,
  print = 13,
  openOptions = 14,
  clipboard = 16,
  exportFile = 17,
  apply = 18,
  printArea = 19,
  zoomItems = 21,
  printDirectly = 22,
  zoom = 23,
  printingFailed = 102,
  outOfRange = 104,
  noPrinter = 111,
  unprintable = 113,
  exportFailed = 115,
  wrongDates = 138,
  byZoom = 207,
  byPageCounts = 208,
  percent = 209,
  maximumWidth = 210,
  maximumHeight = 211,
  repeatEdges = 213,
  cropMarks = 214,
  frame = 215,
  suppressEmptyPages = 217,
  pageNumbers = 218,
  top = 219,
  left = 220,
  bottom = 221,
  right = 222,
  alignment = 226,
  scaling = 227,
  options = 228,
  margins = 229,
  centimetres = 230,
  pageSetup = 232,
  previewTitle = 233,
  toPrinter = 243,
  toClipboard = 245,
  toFile = 246,
  printerFormat = 247,
  eps = 250,
  wmf = 252,
  wayOfOutput = 253,
  outputFormat = 254,
  printingPage = 256,
  showTable = 258,
  showDiagram = 259,
  adjustTimeScale = 260,
  footerText = 262,
  printDate = 264,
  columnCount = 266,
  exportTitle = 267,
  exportingPage = 268,
  bmp = 269,
  gif = 270,
  jpeg = 271,
  png = 272,
  zmf = 273,
  byZoomWithFit = 274,
  columnList = 275,
  foldingMarks = 276,
  foldingItems = 277,
  mode = 278,
  zoomFactor = 279,
  pages = 280,
  current = 281,
  numberingItems = 282,
  alignmentItems = 283,
  footer = 284,
  padPages = 285,
  pageCounts = 286,
  selectedPage = 287,
  inches = 288,
  timeScaleStart = 289,
  timeScaleEnd = 290,
  adoptAppearance = 291,
};

TextView builtInText(PrintText id);

// The pieces between the "|" of a list.
std::vector<Text> itemsOfList(TextView list);

// With at least one digit behind the decimal sign.
Text decimalText(double number, char16_t decimalSign);
// With a point or a comma; 0 for what is no number.
double readDecimal(Text text);

}  // namespace ui
