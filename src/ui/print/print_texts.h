/*
 * Pairs the captions and messages of the print dialogs with numbers and built-in English wordings,
 * and declares the helpers that cut list texts and convert decimal numbers. PrintSession::text
 * starts from the built-in wording and passes the number to the host's supplyText, if there is
 * one, so that the application can put in its own. The numbers are thus an agreement with
 * applications: whoever changes one makes a host's wording appear in the wrong place.
 */
#pragma once

#include <vector>

#include "platform/ui/controls/common_texts.h"
#include "ui/names.h"

namespace ui {

// The texts of the print dialogs.
struct PrintText {
  // A host tells the texts apart by number alone, so no number may occur twice. Gaps do no harm,
  // as nothing here counts through them.
  static constexpr SuppliedText ok{1, u"OK"};
  static constexpr SuppliedText cancel{2, u"Cancel"};
  // The "&" precedes the access key, as is usual in Windows. Controls that are shown together need
  // different letters, which is why "P&revious" leaves the P to "&Print...".
  static constexpr SuppliedText close{3, u"&Close"};
  static constexpr SuppliedText previous{4, u"P&revious"};
  static constexpr SuppliedText next{5, u"&Next"};
  static constexpr SuppliedText overview{6, u"O&verview"};
  static constexpr SuppliedText singlePage{7, u"Show &single page"};
  static constexpr SuppliedText fitToSinglePage{8, u"&Fit to single page"};
  static constexpr SuppliedText openPageSetup{11, u"Pa&ge setup..."};
  static constexpr SuppliedText openPrinterSetup{12, u"Printer se&tup..."};
  static constexpr SuppliedText print{13, u"&Print..."};
  static constexpr SuppliedText openOptions{14, u"&Options..."};
  static constexpr SuppliedText clipboard{16, u"Clip&board"};
  static constexpr SuppliedText exportFile{17, u"E&xport..."};
  static constexpr SuppliedText apply{18, u"&Apply"};
  static constexpr SuppliedText printArea{19, u"&Print area..."};
  // itemsOfList makes five items of this, from "Auto" to "200%". A host's wording needs the same
  // "|" between them.
  static constexpr SuppliedText zoomItems{21, u"Auto|75%|100%|150%|200%"};
  // Has no dots, unlike `print`: by convention "..." announces that a dialog follows.
  static constexpr SuppliedText printDirectly{22, u"&Print"};
  static constexpr SuppliedText zoom{23, u"Zoom"};
  static constexpr SuppliedText printingFailed{102, u"Printing canceled!"};
  // %1 and %2 are the places for the lower and the upper limit, so a translation has to keep both.
  static constexpr SuppliedText outOfRange{104, u"Value out of range %1 to %2!"};
  static constexpr SuppliedText noPrinter{111, u"No printer installed or printer not available."};
  // The compiler joins the three literals into one text. It breaks only at the two "\r\n"; where
  // the first literal ends, the text just goes on.
  static constexpr SuppliedText unprintable{
      113,
      u"Current settings lead to an unprintable layout! Eventually you can reduce the margins or "
      u"the scaling factor,\r\nchange the paper format, increase the sheet count, or\r\n"
      u"uncheck the repetition of title and legend."};
  static constexpr SuppliedText exportFailed{115, u"Export canceled"};
  static constexpr SuppliedText wrongDates{
      138, u"The dates for time scale start and end are not correct!"};
  static constexpr SuppliedText byZoom{207, u"Zoom factor"};
  static constexpr SuppliedText byPageCounts{208, u"Fit to page counts"};
  static constexpr SuppliedText percent{209, u"%"};
  static constexpr SuppliedText maximumWidth{210, u"Maximum &width:"};
  static constexpr SuppliedText maximumHeight{211, u"Maximum &height:"};
  static constexpr SuppliedText repeatEdges{213, u"R&epeat title/table/time scale/legend"};
  static constexpr SuppliedText cropMarks{214, u"Show &crop marks"};
  static constexpr SuppliedText frame{215, u"Show &frame outside"};
  static constexpr SuppliedText suppressEmptyPages{217, u"&Suppress empty pages"};
  static constexpr SuppliedText pageNumbers{218, u"Page &numbering:"};
  static constexpr SuppliedText top{219, u"T&op:"};
  static constexpr SuppliedText left{220, u"&Left:"};
  static constexpr SuppliedText bottom{221, u"&Bottom:"};
  static constexpr SuppliedText right{222, u"&Right:"};
  static constexpr SuppliedText alignment{226, u"Ali&gnment:"};
  static constexpr SuppliedText scaling{227, u"Scaling"};
  static constexpr SuppliedText options{228, u"Options"};
  static constexpr SuppliedText margins{229, u"Sheet margins"};
  static constexpr SuppliedText centimetres{230, u"cm"};
  static constexpr SuppliedText pageSetup{232, u"Page Setup"};
  // Begins with a blank and a dash because it is meant to follow other text in a title.
  static constexpr SuppliedText previewTitle{233, u" - Print Preview"};
  static constexpr SuppliedText toPrinter{243, u"Output to printer"};
  static constexpr SuppliedText toClipboard{245, u"Copy to clipboard"};
  static constexpr SuppliedText toFile{246, u"Export as Metafile"};
  static constexpr SuppliedText printerFormat{247, u"Windows printer"};
  static constexpr SuppliedText eps{250, u"EPS metafile"};
  static constexpr SuppliedText wmf{252, u"Windows metafile"};
  static constexpr SuppliedText wayOfOutput{253, u"Way of output"};
  static constexpr SuppliedText outputFormat{254, u"Output format"};
  // %1 is the page and %2 the number of pages. The sentence stays open after "on", for the target
  // to follow.
  static constexpr SuppliedText printingPage{256, u"Printing page %1 of %2 on"};
  static constexpr SuppliedText showTable{258, u"Show &table"};
  static constexpr SuppliedText showDiagram{259, u"Show &diagram"};
  static constexpr SuppliedText adjustTimeScale{260, u"Ad&just time scale to width of pages"};
  static constexpr SuppliedText footerText{262, u"Te&xt:"};
  static constexpr SuppliedText printDate{264, u"Add&itionally print current date"};
  static constexpr SuppliedText columnCount{266, u"Table column count:"};
  static constexpr SuppliedText exportTitle{267, u"Export"};
  static constexpr SuppliedText exportingPage{268, u"Exporting page %1 of %2 to"};
  static constexpr SuppliedText bmp{269, u"Windows bitmap"};
  static constexpr SuppliedText gif{270, u"GIF bitmap"};
  static constexpr SuppliedText jpeg{271, u"JPEG bitmap"};
  static constexpr SuppliedText png{272, u"PNG bitmap"};
  static constexpr SuppliedText zmf{273, u"MIROVANT metafile"};
  static constexpr SuppliedText byZoomWithFit{274, u"Zoom with horizontal fit"};
  static constexpr SuppliedText columnList{275, u"Table columns (e.g. 1-5;7):"};
  static constexpr SuppliedText foldingMarks{276, u"Folding mar&ks (DIN 824):"};
  // The "|" at the end adds no fourth item: after "Form C" itemsOfList removes 7 characters, the
  // list is empty and the loop stops.
  static constexpr SuppliedText foldingItems{277, u"Form A|Form B|Form C|"};
  static constexpr SuppliedText mode{278, u"&Mode:"};
  static constexpr SuppliedText zoomFactor{279, u"&Zoom factor:"};
  static constexpr SuppliedText pages{280, u"page(s)"};
  static constexpr SuppliedText current{281, u"Current"};
  static constexpr SuppliedText numberingItems{282, u"Row.Column|Column.Row|Page/Count"};
  // Nine places, from left to right and then downwards. Counted from 0, "Centered" is 4 and
  // "Bottom left" is 6, so a new order would change what an index means.
  static constexpr SuppliedText alignmentItems{
      283, u"Top left|Top|Top right|Left|Centered|Right|Bottom left|Bottom|Bottom right"};
  static constexpr SuppliedText footer{284, u"Footer line"};
  static constexpr SuppliedText padPages{285, u"&Pad pages with space"};
  // %1 is the product of the other two, as in Printout::count(): 2 rows and 3 columns make 6
  // pages.
  static constexpr SuppliedText pageCounts{286, u"%1 pages in %2 rows and %3 columns"};
  // Pages run row by row, so with 3 columns page 5 is in row 2, column 2.
  static constexpr SuppliedText selectedPage{287, u"Page %1 selected (in row %2, column %3)"};
  static constexpr SuppliedText inches{288, u"in"};
  static constexpr SuppliedText timeScaleStart{289, u"Time scale start:"};
  static constexpr SuppliedText timeScaleEnd{290, u"Time scale end:"};
  static constexpr SuppliedText adoptAppearance{291, u"Adopt appearance from &view on screen"};
};

// The pieces between the "|" of a list.
std::vector<Text> itemsOfList(TextView list);

// With at least one digit behind the decimal sign.
Text decimalText(double number, char16_t decimalSign);
// With a point or a comma; 0 for what is no number.
double readDecimal(Text text);

}  // namespace ui
