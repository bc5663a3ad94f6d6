#include "ui/print/print_texts.h"

#include <algorithm>

#include "app/base/texts/text.h"

namespace ui {
namespace {

struct BuiltInPrintText {
  PrintText id;
  TextView text;
};

constexpr BuiltInPrintText kEnglishPrintTexts[] = {
    {PrintText::ok, u"OK"},
    {PrintText::cancel, u"Cancel"},
    {PrintText::close, u"&Close"},
    {PrintText::previous, u"P&revious"},
    {PrintText::next, u"&Next"},
    {PrintText::overview, u"O&verview"},
    {PrintText::singlePage, u"Show &single page"},
    {PrintText::fitToSinglePage, u"&Fit to single page"},
    {PrintText::openPageSetup, u"Pa&ge setup..."},
    {PrintText::openPrinterSetup, u"Printer se&tup..."},
    {PrintText::print, u"&Print..."},
    {PrintText::openOptions, u"&Options..."},
    {PrintText::clipboard, u"Clip&board"},
    {PrintText::exportFile, u"E&xport..."},
    {PrintText::apply, u"&Apply"},
    {PrintText::printArea, u"&Print area..."},
    {PrintText::zoomItems, u"Auto|75%|100%|150%|200%"},
    {PrintText::printDirectly, u"&Print"},
    {PrintText::zoom, u"Zoom"},
    {PrintText::printingFailed, u"Printing canceled!"},
    {PrintText::outOfRange, u"Value out of range %1 to %2!"},
    {PrintText::noPrinter, u"No printer installed or printer not available."},
    {PrintText::unprintable,
     u"Current settings lead to an unprintable layout! Eventually you can reduce the margins or "
     u"the scaling factor,\r\nchange the paper format, increase the sheet count, or\r\n"
     u"uncheck the repetition of title and legend."},
    {PrintText::exportFailed, u"Export canceled"},
    {PrintText::wrongDates, u"The dates for time scale start and end are not correct!"},
    {PrintText::byZoom, u"Zoom factor"},
    {PrintText::byPageCounts, u"Fit to page counts"},
    {PrintText::percent, u"%"},
    {PrintText::maximumWidth, u"Maximum &width:"},
    {PrintText::maximumHeight, u"Maximum &height:"},
    {PrintText::repeatEdges, u"R&epeat title/table/time scale/legend"},
    {PrintText::cropMarks, u"Show &crop marks"},
    {PrintText::frame, u"Show &frame outside"},
    {PrintText::suppressEmptyPages, u"&Suppress empty pages"},
    {PrintText::pageNumbers, u"Page &numbering:"},
    {PrintText::top, u"T&op:"},
    {PrintText::left, u"&Left:"},
    {PrintText::bottom, u"&Bottom:"},
    {PrintText::right, u"&Right:"},
    {PrintText::alignment, u"Ali&gnment:"},
    {PrintText::scaling, u"Scaling"},
    {PrintText::options, u"Options"},
    {PrintText::margins, u"Sheet margins"},
    {PrintText::centimetres, u"cm"},
    {PrintText::pageSetup, u"Page Setup"},
    {PrintText::previewTitle, u" - Print Preview"},
    {PrintText::toPrinter, u"Output to printer"},
    {PrintText::toClipboard, u"Copy to clipboard"},
    {PrintText::toFile, u"Export as Metafile"},
    {PrintText::printerFormat, u"Windows printer"},
    {PrintText::eps, u"EPS metafile"},
    {PrintText::wmf, u"Windows metafile"},
    {PrintText::wayOfOutput, u"Way of output"},
    {PrintText::outputFormat, u"Output format"},
    {PrintText::printingPage, u"Printing page %1 of %2 on"},
    {PrintText::showTable, u"Show &table"},
    {PrintText::showDiagram, u"Show &diagram"},
    {PrintText::adjustTimeScale, u"Ad&just time scale to width of pages"},
    {PrintText::footerText, u"Te&xt:"},
    {PrintText::printDate, u"Add&itionally print current date"},
    {PrintText::columnCount, u"Table column count:"},
    {PrintText::exportTitle, u"Export"},
    {PrintText::exportingPage, u"Exporting page %1 of %2 to"},
    {PrintText::bmp, u"Windows bitmap"},
    {PrintText::gif, u"GIF bitmap"},
    {PrintText::jpeg, u"JPEG bitmap"},
    {PrintText::png, u"PNG bitmap"},
    {PrintText::zmf, u"MIROVANT metafile"},
    {PrintText::byZoomWithFit, u"Zoom with horizontal fit"},
    {PrintText::columnList, u"Table columns (e.g. 1-5;7):"},
    {PrintText::foldingMarks, u"Folding mar&ks (DIN 824):"},
    {PrintText::foldingItems, u"Form A|Form B|Form C|"},
    {PrintText::mode, u"&Mode:"},
    {PrintText::zoomFactor, u"&Zoom factor:"},
    {PrintText::pages, u"page(s)"},
    {PrintText::current, u"Current"},
    {PrintText::numberingItems, u"Row.Column|Column.Row|Page/Count"},
    {PrintText::alignmentItems,
     u"Top left|Top|Top right|Left|Centered|Right|Bottom left|Bottom|Bottom right"},
    {PrintText::footer, u"Footer line"},
    {PrintText::padPages, u"&Pad pages with space"},
    {PrintText::pageCounts, u"%1 pages in %2 rows and %3 columns"},
    {PrintText::selectedPage, u"Page %1 selected (in row %2, column %3)"},
    {PrintText::inches, u"in"},
    {PrintText::timeScaleStart, u"Time scale start:"},
    {PrintText::timeScaleEnd, u"Time scale end:"},
    {PrintText::adoptAppearance, u"Adopt appearance from &view on screen"},
};

}  // namespace

TextView builtInText(PrintText id) {
  const auto found = std::ranges::find(kEnglishPrintTexts, id, &BuiltInPrintText::id);
  return found == std::end(kEnglishPrintTexts) ? TextView() : found->text;
}

std::vector<Text> itemsOfList(TextView list) {
  std::vector<Text> items;
  while (!list.empty()) {
    items.emplace_back(list.substr(0, list.find(u'|')));
    list.remove_prefix(std::min(items.back().size() + 1, list.size()));
  }
  return items;
}

Text decimalText(double number, char16_t decimalSign) {
  Text text = app::toText(number, 6);
  while (text.ends_with(u'0') && !text.ends_with(u".0")) text.pop_back();
  std::ranges::replace(text, u'.', decimalSign);
  return text;
}

double readDecimal(Text text) {
  std::ranges::replace(text, u',', u'.');
  return app::toDouble(text);
}

}  // namespace ui
