#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"

namespace vocabulary {

enum class LinkCorners : int32_t;
enum class SpaceDistribution : int32_t;

// How a Moment crosses the interface.
enum class TimeMode {
  text = 1084,   // in the text argument, by the client's date format
  seconds = 2,   // in the value argument
  object = 144,  // the value is the handle of a time object, which is read or filled
};

enum class DateFormatMode {
  dateAndTime = 1,  // "DD.MM.YYYY;hh:mm:ss;"
  monthName = 2,    // "DDMMMYY"
  yearFirst = 3,    // "YY/MM/DD"
};

enum class DateLanguage { english = 1, german = 2 };

enum class FirstWeek { withFirstDay = 0, full = 1, withFourDays = 2 };

enum class FileFormat { text = 1, binary = 2, compressedText = 3, compressedBinary = 4 };

// What stands where links merge.
enum class JoinMark { none = 1, point = 120 };

// Where the mouse's feedback is drawn.
enum class PhantomDrawing {
  byDefault = -1,  // of a phantom: as its client says
  byPainter = 0,
  flipsPixels = 1,
  flipsPixelsWhenRemote = 2,  // no display is a remote one
};

// From this `ClientAttr::interfaceVersion` on, commands behave as they do today.
inline constexpr int kCurrentInterface = 5301;

// Lengths are 1/100 mm, colours indices into the palette.
struct ClientAttr : Names<ClientAttr, ObjectAttr> {
  static constexpr Both<int> interfaceVersion{1820};
  static constexpr Both<Pointer> errorHandler{11};
  static constexpr Both<bool> reportsAllErrors{11};  // else the handler sees only lack of memory
  static constexpr Both<FileFormat> fileFormat{21};

  // Dates and numbers.
  static constexpr Both<TimeMode> timeMode{14};
  static constexpr Both<int> originYear{1443};  // of the seconds; 1901 to 9999
  static constexpr Both<Chars> dateFormat{33};  // of texts that cross the interface
  static constexpr Both<DateFormatMode> dateFormatMode{13};
  static constexpr Both<Chars> shownDateFormat{34};
  static constexpr Both<bool> variableDateParsing{35};
  static constexpr Both<DateLanguage> language{17};
  static constexpr Set<DataContainerAttr> setCalendarTexts{1391};  // none: those of the language
  static constexpr Get<Filled<DataContainerAttr>> calendarTexts{1391};
  static constexpr Both<int> firstDayOfWeek{1782};  // 1 Monday to 7 Sunday
  static constexpr Both<FirstWeek> firstWeek{1783};
  static constexpr Both<Chars> numberFormat{1693};
  static constexpr Both<Chars> shownNumberFormat{1694};

  // Daylight saving. Biases are minutes.
  static constexpr Both<bool> daylightSaving{32};
  static constexpr Both<bool> usesSystemTimeZone{1764};
  static constexpr Both<int> daylightBias{1765};
  static constexpr Both<int> timeZoneBias{1766};
  // Month, week of the month (5: the last), weekday, hour and minute.
  static constexpr Both<int> daylightStartRule{1767, Through{1771}};
  static constexpr Both<int> daylightEndRule{1772, Through{1776}};
  static constexpr Set<Moment> setDaylightStart{30};  // of that moment's year alone
  static constexpr Set<Moment> setDaylightEnd{31};
  static constexpr Get<Chars, int> daylightStart{30};  // of a year
  static constexpr Get<Chars, int> daylightEnd{31};

  // Colours, as ARGB.
  static constexpr Set<uint32_t> setPaletteColor{0x10000000, Through{0x10000000 + 10000}};
  static constexpr Get<uint32_t> paletteColor{0x10000000, Through{0x1000FFFF}};
  // The first index from [start] on that has a colour; a new colour is added.
  static constexpr Get<int, uint32_t> findColor{0x10010000, Through{0x1001FFFF}};
  static constexpr Get<int> paletteSize{44};
  static constexpr Both<int> sharesPalette{1642};  // with other clients; for good

  // Drawing.
  static constexpr Both<int> screenDiagonal{1193};  // inches; below 0: dots per inch
  static constexpr Get<int> pixelHeight{1719};
  static constexpr Both<int> rightToLeft{1728};  // −1 until it is set
  static constexpr Both<int> cornerRadius{1836};
  static constexpr Both<int> gradientDarkening{1867};
  static constexpr Both<int> gradientLightening{1868};
  static constexpr Both<PhantomDrawing> phantomDrawing{1876};

  // Texts.
  static constexpr Both<int> codePage{1392};
  static constexpr Both<bool> lineSpacingFonts{1377};  // point sizes count the whole line spacing
  static constexpr Both<bool> exactFontHeights{1819};  // of labels of bars
  static constexpr Both<bool> antialiasedTexts{1700};
  static constexpr Both<int> minTextHeight{9};  // pixels; smaller texts are left out
  static constexpr Both<bool> outputRepaintsWhole{1721};
  static constexpr Get<int, Chars> fontHeight{1720};  // of 12 points of a face, in 1/10000 pixels
  static constexpr Both<SpaceDistribution> spaceDistribution{1408};
  static constexpr Get<SymbolAttr> expandedSymbol{1433};
  static constexpr Get<SymbolAttr> collapsedSymbol{1434};

  // For all charts that have no value of their own.
  static constexpr Both<bool> layoutOn{1527, 10};  // also switches the charts that are there
  static constexpr Both<LinkCorners> linkCorners{5};
  static constexpr Both<JoinMark> joinMark{6};
  static constexpr Set<int> joinMarkSize{7};
  static constexpr Both<int> linkTrackWidth{8};
  static constexpr Both<int> portSymbolSize{1731, 16};
  static constexpr Both<int> markingColor{1621, 18};
  static constexpr Both<int> secondMarkingColor{1200};
  static constexpr Both<int> markingLineColor{1592};
  static constexpr Set<bool> dropsLeastBandWidth{36};
  static constexpr Set<bool> hidesEmptyColumns{46};
  static constexpr Both<bool> overlapBarsCountTexts{1397};
  static constexpr Both<bool> rowOverlapsCountTexts{1481};
  static constexpr Both<int> overlapCompareMode{37};  // 1: bars at one place go by a second key
  static constexpr Both<bool> ticksInFontColor{1826};
  static constexpr Both<int> netOrientation{1162, 43};  // 1 or 3
  static constexpr Both<int> neighbourSearchLimit{45};
  static constexpr Both<int> layoutProgressStep{25};
  static constexpr Set<> cancelOutput{12};  // while it runs
  static constexpr Get<bool> isOutputCancelled{12};

  // Functions of the application; their types stand with the services that call them.
  static constexpr Both<Pointer> entryCallback{3};
  static constexpr Both<Pointer> recordCallback{4};
  static constexpr Both<Pointer> nodeProgressCallback{15};
  static constexpr Both<Pointer> linkProgressCallback{16};
  static constexpr Both<Pointer> stopLayoutCallback{1147};
  static constexpr Both<Pointer> pageProgressCallback{1153};
  static constexpr Both<Pointer> cancelPageCallback{1747};
  static constexpr Both<Pointer> cancelPageData{1748};
  static constexpr Both<Pointer> rankTitleCallback{1195};
  static constexpr Both<Pointer> extentCallback{1198};
  static constexpr Both<Pointer> drawCallback{1636};
  static constexpr Both<Pointer> scaledDrawCallback{1793};
  static constexpr Both<Pointer> transformedDrawCallback{1818};

  // Without any effect.
  static constexpr Both<Pointer> graphicsCallback{12};
  static constexpr Both<int> remoteDoubleBuffering{1714};
  static constexpr Both<int> stored4{4};
  static constexpr Both<int> stored15{15};
  static constexpr Set<bool> stored19{19};
  static constexpr Set<bool> stored23{23};
  static constexpr Both<bool> stored24{24};
  static constexpr Set<bool> stored38{38};
  static constexpr Both<int> stored1046{1046};
  static constexpr Set<bool> stored1325{1325};
  static constexpr Both<int> stored1493{1493};
  static constexpr Both<int> stored1641{1641};
  static constexpr Both<bool> stored1704{1704};
  static constexpr Both<bool> stored1834{1834};
  static constexpr Get<int> alwaysZero{1626};
  static constexpr Get<int> alwaysOne{1699};
};

}  // namespace vocabulary
