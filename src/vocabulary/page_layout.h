#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/page_kinds.h"

namespace vocabulary {

// Lengths are 1/100 mm, and ranges of four run left, top, right, bottom.
struct PageLayoutAttr : Names<PageLayoutAttr, ObjectAttr> {
  // Changes wait, and outputs that use the layout start anew once, when it is switched off.
  static constexpr Set<bool> updatesDeferred{1754};
  static constexpr Set<> reset{1763};
  static constexpr Get<bool, PageLayoutAttr> equals{1780};

  // The device.
  static constexpr Both<int> outputType{1740};  // an OutputType
  static constexpr Both<Chars> outputFile{24};
  static constexpr Both<Chars> printerName{1741};
  static constexpr Get<Chars> secondPrinterText{1742};
  static constexpr Get<Chars> defaultPrinterName{1762};
  static constexpr Both<Chars> documentName{1610};
  static constexpr Both<bool> colored{18};
  static constexpr Both<bool> showsProgress{1744};
  // Of picture files, in pixels; −1: by the chart. A width below −50 is a resolution.
  static constexpr Both<int> bitmapWidth{1512};
  static constexpr Both<int> bitmapHeight{1513};
  // A new platform::DeviceSettings, and a new std::vector<std::byte> with the names.
  // Whoever receives one deletes it; the layout copies the names and takes the settings over.
  static constexpr Both<Pointer> deviceSettings{1734};
  static constexpr Both<Pointer> deviceNames{1735};
  static constexpr Both<Pointer> deviceContext{1743};

  // The sheet.
  static constexpr Both<PageOrientation> orientation{43, 1162};
  static constexpr Both<int> deviceOrientation{1508};  // 1 portrait, 2 landscape
  static constexpr Both<int> paperSize{1509};
  static constexpr Both<int> sheetHeight{6, 29};  // setting these two changes nothing
  static constexpr Both<int> sheetWidth{7, 30};
  static constexpr Both<int> margin{1736, Through{1739}};  // from the edges of the sheet
  static constexpr Get<int> unprintableMargin{1757, Through{1760}};
  // From where the printer starts to print.
  static constexpr Both<int> printableTopMargin{2, 1184};
  static constexpr Both<int> printableLeftMargin{3, 1185};
  static constexpr Both<int> printableRightMargin{4, 1186};
  static constexpr Both<int> printableBottomMargin{5, 1187};

  // Scaling and cutting.
  static constexpr Both<Scaling> scaling{1733};
  static constexpr Both<bool> fitsToPages{19};
  static constexpr Both<int> zoomPercent{10};
  static constexpr Both<int> zoom{1873};  // in 1/100000
  static constexpr Both<int> maxPagesDown{15};
  static constexpr Both<int> maxPagesAcross{16};
  static constexpr Both<PageRepeat> repeat{57};
  static constexpr Both<NinePoint> alignment{123};
  static constexpr Both<bool> padsPages{1761};
  static constexpr Both<int> frame{1745};  // 0 or 1; 255: as the chart has it

  // What is printed.
  static constexpr Both<int> firstPageRow{59};
  static constexpr Both<int> lastPageRow{60};
  static constexpr Both<int> firstPageColumn{61};
  static constexpr Both<int> lastPageColumn{62};
  static constexpr Both<int> firstPage{78};
  static constexpr Both<int> lastPage{79};
  static constexpr Both<EmptyPages> emptyPages{77};
  static constexpr Set<RectAttr> printSection{1016};  // fills the page; 0: none
  static constexpr Get<Filled<RectAttr>> getPrintSection{1016};
  static constexpr Set<RectAttr> printRange{1798};  // bands outside of it are left out
  static constexpr Get<Filled<RectAttr>> getPrintRange{1798};

  // Bar charts.
  static constexpr Both<bool> printsDiagram{1389};
  static constexpr Both<int> tableColumns{1390};  // the first so many; below 0 the list in the text
  static constexpr Both<bool> adoptsTableWidth{1841};
  static constexpr Both<bool> fitsTimeScale{1401};
  static constexpr Both<bool> repacksRows{1703};
  static constexpr Both<uint32_t> startTime{50};
  static constexpr Both<uint32_t> endTime{51};

  // The margins of each page.
  static constexpr Both<bool> cropMarks{32};
  static constexpr Both<int> foldingMarks{1725};  // 0, 'A', 'B' or 'C'
  static constexpr Both<bool> showsPageNumbers{72};
  static constexpr Both<PageNumbering> numbering{1595};
  static constexpr Both<bool> showsDescription{76};
  static constexpr Both<Chars> description{75};
  static constexpr Both<bool> showsDate{1444};
  static constexpr Both<Chars> dateLine{1823};  // "%1" is the date
  // These take the place of the above. Footers: two lines, each left, centre and right. A style is
  // one more than the bits of a font.
  static constexpr Get<bool> hasPageTexts{1753};
  static constexpr Both<Chars> titleText{1644};
  static constexpr Both<Chars> titleFontName{1656};
  static constexpr Both<int> titleFontStyle{1668};
  static constexpr Both<int> titleFontSize{1680};
  static constexpr Both<Chars> footerText{1649, Through{1654}};
  static constexpr Both<Chars> footerFontName{1661, Through{1666}};
  static constexpr Both<int> footerFontStyle{1673, Through{1678}};
  static constexpr Both<int> footerFontSize{1685, Through{1690}};

  // Without effect.
  static constexpr Both<FormatAttr> annotationFormat{73};
  static constexpr Both<Chars> annotationField{74};
  static constexpr Both<int> stored1482{1482};
  static constexpr Both<int> repeatsTimeScale{1756};
  static constexpr Both<int> ignored39{39, 40, 71};
  static constexpr Both<int> ignored63{63, Through{69}};
  static constexpr Set<int> ignored1579{1579};
  static constexpr Both<int> unsupported9{9, 11, 12, 31};
  static constexpr Both<int> unsupported20{20, Through{23}};
  static constexpr Both<int> unsupported25{25, Through{28}};
  static constexpr Both<int> unsupported33{33, Through{37}};
};

// The attributes of a printer's own functions. As a page layout it has those above too.
struct PrinterAttr : Names<PrinterAttr, ObjectAttr> {
  static constexpr Both<int> outputType{1740, 27};
  static constexpr Both<Chars> outputFile{24};
  static constexpr Both<Chars> printerName{1741, 25};
  static constexpr Both<Chars> secondPrinterText{1742, 26};  // reads as empty
  static constexpr Get<Chars> defaultPrinterName{1762};
  static constexpr Both<Chars> documentName{1610};
  static constexpr Both<bool> showsProgress{1744, 36};
  static constexpr Both<PageOrientation> orientation{43, 1162};
  static constexpr Both<int> deviceOrientation{1508};
  static constexpr Both<int> paperSize{1509};
  static constexpr Set<int> bitmapWidth{1512};
  static constexpr Set<int> bitmapHeight{1513};

  // Without effect.
  static constexpr Both<int> six18{18};
  static constexpr Both<int> one38{38};
  static constexpr Both<int> ignored22{22, 23, 34, 35};
  static constexpr Both<int> ignored44{44};
  static constexpr Set<int> ignored2408{2408};
  static constexpr Both<int> unavailable33{33, 1743};
};

}  // namespace vocabulary
