#include "app/settings/print/print_control.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/number_text.h"
#include "app/settings/global_data.h"
#include "app/settings/print/picker_format.h"
#include "app/settings/print/print_object.h"
#include "app/settings/tools.h"
#include "wrapper/printing.h"

namespace app {
namespace {

using enum printControlAttributesEnum;

constexpr TextView kPrintSection = u"PrinterSettings";
// Older configurations have one section for each kind of chart, and one for all.
constexpr TextView kOlderPrintSection = u"BarOutputSettings";
constexpr TextView kOlderCommonSection = u"OutputSettings";

constexpr TextView kFitKey = u"FitToPage";
constexpr TextView kCombinedFitKey = u"CombinedFitToPage";
constexpr TextView kOrientationKey = u"Orientation";
constexpr TextView kOwnDateFormatKey = u"DateTimePickerYCFormat";
constexpr int kStoredLandscape = 2;
constexpr int kStoredPortrait = 1;
constexpr int kPaperA4 = 9;
constexpr int kThousandths = 1000;

enum Form { kFlag = 1, kNumber = 2, kReal = 4, kText = 8 };

// An attribute that is one key, as it stands.
struct PrintKey {
  enum Rule {
    plain,
    positive,  // any other value counts as missing
    onlyRead,
    onlySet,
  };

  PrintAttribute id;
  TextView key;
  int forms;
  int missing = 0;
  Rule rule = plain;
};

constexpr PrintKey kPrintKeys[] = {
    {pageFrame, u"PageFrame", kFlag | kNumber, -1},
    {pageFrameToo, u"PageFrame", kFlag, 0, PrintKey::onlySet},
    {zoomFactor, u"ZoomFactor", kNumber | kReal, 100, PrintKey::positive},
    {heightPages, u"HeightPages", kNumber, 1, PrintKey::positive},
    {widthPages, u"WidthPages", kNumber, 1, PrintKey::positive},
    {alignment, u"Alignment", kNumber, static_cast<int>(NinePoint::center), PrintKey::positive},
    {cuttingMarks, u"CuttingMarks", kFlag},
    {pageNumbers, u"PageNums", kFlag},
    {printDate, u"PrintDate", kFlag},
    {pageDescription, u"PageDescription", kFlag},
    {repeatTimeScale, u"RepeatTimeScale", kFlag},
    {repeatTable, u"RepeatTable", kFlag},
    {pageDescriptionString, u"PageDescriptionString", kText},
    {table, u"Table", kNumber, -1},
    {diagram, u"Diagram", kFlag, true},
    {adjustTimeScale, u"AdjustTimescale", kFlag},
    {paperSize, u"PaperSize", kNumber, kPaperA4},
    {colorMode, u"ColorMode", kNumber, static_cast<int>(PrintColors::color)},
    {startUpWithSinglePage, u"StartUpWithSinglePage", kFlag},
    {pageNumberMode, u"PrintPageNumberMode", kNumber,
     static_cast<int>(PageNumbering::rowAndColumn)},
    {printerName, u"PrinterName", kText},
    {multiChart, u"MultiChart", kFlag},
    {solveOverlaps, u"SolveOverlaps", kFlag},
    {tableColumnRange, u"TableColumnRange", kText},
    {useExtendedPrintDialog, u"UsePrintDlgExFunction", kFlag},
    {foldingMarks, u"FoldingMarks", kNumber},
    {fillPages, u"FillPages", kFlag, true},
    {showAdjustTimeScale, u"ShowAdjustTimeScale", kText, 0, PrintKey::onlyRead},
    {showTableColumnRange, u"ShowTableColumnRange", kText, 0, PrintKey::onlyRead},
    {showFoldingMarks, u"ShowDIN824FoldingMarks", kText, 0, PrintKey::onlyRead},
    {showPreviewZoomFactor, u"ShowPreviewZoomFactor", kText, 0, PrintKey::onlyRead},
    {suppressEmptyPagesOption, u"SuppressEmptyPagesOption", kText, 0, PrintKey::onlyRead},
    {showTimeColumnStartEnd, u"ShowTimeColumnStartEnd", kText, 0, PrintKey::onlyRead},
    {showAdoptTableWidthOfView, u"ShowAdoptTableWidthOfView", kText, 0, PrintKey::onlyRead},
    {showMarginsInInches, u"ShowMarginsInInches", kFlag},
    {timeColumnStartDate, u"TimeColumnStartDate", kText},
    {timeColumnEndDate, u"TimeColumnEndDate", kText},
    {adoptTableWidthOfView, u"AdoptTableWidthOfView", kFlag},
    {showAllBorderBoxesOnMultiChart, u"ShowAllBorderBoxesOnMultiChart", kFlag},
};

const PrintKey* findPrintKey(PrintAttribute id, Form form, PrintKey::Rule excluded) {
  const PrintKey* key = std::ranges::find(kPrintKeys, id, &PrintKey::id);
  return key != std::end(kPrintKeys) && (key->forms & form) && key->rule != excluded ? key
                                                                                     : nullptr;
}
const PrintKey* keyToRead(PrintAttribute id, Form form) {
  return findPrintKey(id, form, PrintKey::onlySet);
}
const PrintKey* keyToSet(PrintAttribute id, Form form) {
  return findPrintKey(id, form, PrintKey::onlyRead);
}

template <class Number>
Number valueOrMissing(const PrintKey& key, TextView text, Number value) {
  return text.empty() || (key.rule == PrintKey::positive && value <= 0) ? key.missing : value;
}

// Each side has two keys, of which one is set at most.
struct PrintMargin {
  PrintAttribute relativeId;
  PrintAttribute absoluteId;
  TextView relativeKey;
  TextView absoluteKey;
  PageLayoutAttr::Both<int> relative;
  PageLayoutAttr::Both<int> absolute;
};

constexpr PrintMargin kPrintMargins[] = {
    {leftMargin, absoluteLeftMargin, u"LeftMargin", u"AbsoluteLeftMargin",
     PageLayoutAttr::printableLeftMargin, PageLayoutAttr::margin[0]},
    {topMargin, absoluteTopMargin, u"TopMargin", u"AbsoluteTopMargin",
     PageLayoutAttr::printableTopMargin, PageLayoutAttr::margin[1]},
    {rightMargin, absoluteRightMargin, u"RightMargin", u"AbsoluteRightMargin",
     PageLayoutAttr::printableRightMargin, PageLayoutAttr::margin[2]},
    {bottomMargin, absoluteBottomMargin, u"BottomMargin", u"AbsoluteBottomMargin",
     PageLayoutAttr::printableBottomMargin, PageLayoutAttr::margin[3]},
};

const PrintMargin* findMargin(PrintAttribute id, PrintAttribute PrintMargin::*which) {
  const PrintMargin* margin = std::ranges::find(kPrintMargins, id, which);
  return margin == std::end(kPrintMargins) ? nullptr : margin;
}

// Whole centimetres as such, as long as they can be told from thousandths.
int marginOfThousandths(int thousandths) {
  const bool isWhole = thousandths % kThousandths == 0 && thousandths / kThousandths < 100;
  if (isWhole) return std::max(thousandths / kThousandths, 0);
  return thousandths < 100 ? 0 : thousandths;
}

constexpr std::pair<PrintAttribute, PrintDialogOption> kOptionsShownByDefault[] = {
    {showAdjustTimeScale, PrintDialogOption::adjustTimeScale},
    {showTableColumnRange, PrintDialogOption::tableColumnRange},
    {showTimeColumnStartEnd, PrintDialogOption::timeColumnStartEnd},
    {showAdoptTableWidthOfView, PrintDialogOption::adoptTableWidthOfView},
    {showFoldingMarks, PrintDialogOption::foldingMarks},
    {showPreviewZoomFactor, PrintDialogOption::previewZoomFactor},
};

TextView sectionForReading(KlBAIniFile& ini) {
  return ini.existsSection(kOlderPrintSection) ? kOlderPrintSection : kPrintSection;
}

// The keys of the older section move over first.
void selectSectionForWriting(KlBAIniFile& ini) {
  if (ini.existsSection(kOlderPrintSection)) {
    const auto entries = ini.readAll();
    ini.deleteSection(kOlderPrintSection);
    ini.deleteSection(kOlderCommonSection);
    ini.setSection(kPrintSection);
    for (const IniEntry& entry : entries) ini.writeString(entry.key, entry.value);
  }
  ini.setSection(kPrintSection);
}

}  // namespace

Text settingLine(TextView key, Text value) {
  std::ranges::replace_if(
      value, [](char16_t unit) { return unit == u'\n' || unit == u'\r'; }, u' ');
  return Text(key) + u'=' + value + u'\n';
}

RyPrintControl::RyPrintControl(RyGlobalDataHolder& holder) : holder_(holder) {}
RyPrintControl::~RyPrintControl() = default;

void RyPrintControl::attach(std::unique_ptr<PrintObject> printObject) {
  printObject_ = std::move(printObject);
  settingsChanged_ = true;
  if (printObject_) printObject_->setLanguage(RyTool::getLanguage());
}

// The section

Text RyPrintControl::read(TextView key) {
  KlBAIniFile ini(holder_);
  ini.setSection(sectionForReading(ini));
  return ini.readString(key);
}

void RyPrintControl::write(TextView key, TextView value) {
  KlBAIniFile ini(holder_);
  selectSectionForWriting(ini);
  ini.writeString(key, value);
}

void RyPrintControl::remove(TextView key) {
  KlBAIniFile ini(holder_);
  selectSectionForWriting(ini);
  ini.deleteKey(key);
}

// Reading

Text RyPrintControl::getPrintControlStringAttribute(PrintAttribute id) {
  if (id == documentName) return documentName_;
  if (id == dateFormat) return dateFormat_;
  if (id == defaultPrinterName && printObject_) {
    return printObject_->pageLayout().get(PageLayoutAttr::defaultPrinterName);
  }
  const PrintKey* key = keyToRead(id, kText);
  return key ? read(key->key) : Text();
}

bool RyPrintControl::getPrintControlBoolAttribute(PrintAttribute id) {
  const PrintKey* key = keyToRead(id, kFlag);
  if (!key) return false;
  const Text text = read(key->key);
  return valueOrMissing(*key, text, toInt(text)) != 0;
}

int RyPrintControl::getPrintControlLongAttribute(PrintAttribute id) {
  if (id == fitToPage) return static_cast<int>(getScaling());
  if (id == orientation) return static_cast<int>(getOrientation());
  if (const PrintMargin* margin = findMargin(id, &PrintMargin::relativeId)) {
    if (const Text text = read(margin->relativeKey); !text.empty()) return textToMargin(text);
    const GfPageLayout* layout = currentPageLayout();
    return layout ? marginOfThousandths(layout->get(margin->relative)) : 0;
  }
  const PrintKey* key = keyToRead(id, kNumber);
  if (!key) return 0;
  const Text text = read(key->key);
  return valueOrMissing(*key, text, toInt(text));
}

double RyPrintControl::getPrintControlDoubleAttribute(PrintAttribute id) {
  if (const PrintMargin* margin = findMargin(id, &PrintMargin::absoluteId)) {
    if (const Text text = read(margin->absoluteKey); !text.empty()) return toDouble(text);
    const GfPageLayout* layout = currentPageLayout();
    return layout ? layout->get(margin->absolute) / double{kThousandths} : 0;
  }
  const PrintKey* key = keyToRead(id, kReal);
  if (!key) return 0;
  const Text text = read(key->key);
  return valueOrMissing(*key, text, toDouble(text));
}

PrintScaling RyPrintControl::getScaling() {
  if (toInt(read(kCombinedFitKey)) != 0) return PrintScaling::zoomWithHorizontalFit;
  const Text fit = read(kFitKey);
  return fit.empty() ? PrintScaling::fitToPages : PrintScaling{toInt(fit)};
}

PageOrientation RyPrintControl::getOrientation() {
  if (const Text stored = read(kOrientationKey); !stored.empty()) {
    return toInt(stored) == kStoredLandscape ? PageOrientation::landscape
                                             : PageOrientation::portrait;
  }
  const GfPageLayout* layout = currentPageLayout();
  // The layout learns the printer's orientation when it looks for the printer.
  const bool hasPrinter = layout && layout->get(PageLayoutAttr::deviceContext) != 0;
  return hasPrinter ? layout->get(PageLayoutAttr::orientation) : PageOrientation::portrait;
}

GfPageLayout* RyPrintControl::currentPageLayout() {
  synchronizeSettings();
  return printObject_ ? &printObject_->pageLayout() : nullptr;
}

// Setting

void RyPrintControl::setPrintControlAttribute(PrintAttribute id, TextView text) {
  settingsChanged_ = true;
  if (id == documentName) {
    documentName_ = text;
  } else if (id == dateFormat) {
    dateFormat_ = text;
    write(u"DateTimePickerFormat", convertToPickerFormat(text));
  } else if (const PrintKey* key = keyToSet(id, kText)) {
    write(key->key, text);
  }
}

void RyPrintControl::setPrintControlAttribute(PrintAttribute id, bool flag) {
  settingsChanged_ = true;
  if (const PrintKey* key = keyToSet(id, kFlag)) write(key->key, flag ? u"1" : u"0");
}

void RyPrintControl::setPrintControlAttribute(PrintAttribute id, int number) {
  settingsChanged_ = true;
  if (id == fitToPage) {
    const bool combined = PrintScaling{number} >= PrintScaling::zoomWithHorizontalFit;
    write(kCombinedFitKey, combined ? u"1" : u"0");
    write(kFitKey, toText(combined ? 0 : number));
  } else if (id == orientation) {
    const bool portrait = PageOrientation{number} == PageOrientation::portrait;
    write(kOrientationKey, toText(portrait ? kStoredPortrait : kStoredLandscape));
  } else if (const PrintMargin* margin = findMargin(id, &PrintMargin::relativeId)) {
    write(margin->relativeKey, marginToText(number));
    remove(margin->absoluteKey);
  } else if (const PrintKey* key = keyToSet(id, kNumber)) {
    write(key->key, (key->forms & kReal) ? KlBATool::convertDToA(number) : toText(number));
  }
}

void RyPrintControl::setPrintControlAttribute(PrintAttribute id, double real) {
  settingsChanged_ = true;
  if (const PrintMargin* margin = findMargin(id, &PrintMargin::absoluteId)) {
    write(margin->absoluteKey, KlBATool::convertDToA(real));
    remove(margin->relativeKey);
  } else if (const PrintKey* key = keyToSet(id, kReal)) {
    write(key->key, KlBATool::convertDToA(real));
  }
}

Text RyPrintControl::marginToText(int margin) {
  return margin < 100 ? toText(margin) : toText(margin / double{kThousandths}, 1);
}

int RyPrintControl::textToMargin(TextView text) {
  const double thousandths = std::round(toDouble(text) * kThousandths);
  if (!(thousandths > 0)) return 0;
  return marginOfThousandths(
      static_cast<int>(std::min<double>(thousandths, std::numeric_limits<int>::max())));
}

// To and from the print object

void RyPrintControl::synchronizeSettings() {
  if (!settingsChanged_ || !printObject_) return;
  settingsChanged_ = false;
  for (const auto& [id, option] : kOptionsShownByDefault) {
    if (getPrintControlStringAttribute(id).empty()) printObject_->showOption(option);
  }
  printObject_->setSettings(valuesAsTheyRead() + settingsAsLines());
}

// What is missing or out of range prints as it reads. Only the sheet is left to the printer.
Text RyPrintControl::valuesAsTheyRead() {
  Text lines;
  // Older configurations count the columns; the dialogs only know their list.
  if (const int count = getPrintControlLongAttribute(table); count > 0) {
    lines = u"Table=-1\n" + settingLine(u"TableColumnRange", u"1-" + toText(count));
  }
  for (const PrintKey& key : kPrintKeys) {
    if (key.id == paperSize || key.rule == PrintKey::onlySet || key.forms == kText) continue;
    lines += settingLine(
        key.key, key.forms & kReal   ? KlBATool::convertDToA(getPrintControlDoubleAttribute(key.id))
                 : key.forms & kFlag ? toText(getPrintControlBoolAttribute(key.id))
                                     : toText(getPrintControlLongAttribute(key.id)));
  }
  for (const PrintMargin& margin : kPrintMargins) {
    const Text stored = read(margin.relativeKey);
    if (!stored.empty() && textToMargin(stored) == 0)
      lines += settingLine(margin.relativeKey, u"0");
  }
  return lines;
}

Text RyPrintControl::settingsAsLines() {
  KlBAIniFile ini(holder_);
  ini.setSection(sectionForReading(ini));
  Text lines;
  for (const IniEntry& entry : ini.readAll()) lines += settingLine(entry.key, entry.value);
  return lines;
}

void RyPrintControl::takeOverSettings() {
  if (!printObject_) return;
  const Text lines = printObject_->getSettings();
  // The print object doesn't hand these back.
  const int colors = getPrintControlLongAttribute(colorMode);
  const bool wasMultiChart = getPrintControlBoolAttribute(multiChart);
  const bool showedAllBoxes = getPrintControlBoolAttribute(showAllBorderBoxesOnMultiChart);
  if (const Text stored = read(kOwnDateFormatKey); dateFormat_.empty()) dateFormat_ = stored;

  KlBAIniFile ini(holder_);
  selectSectionForWriting(ini);
  Text stored;
  for (TextView rest = lines; !rest.empty();) {
    const TextView line = takeLine(rest);
    if (const std::size_t sign = line.find(u'='); sign != line.npos) {
      const Text value = toStoredValue(line.substr(sign + 1));
      stored.append(trim(line.substr(0, sign))).append(u"=").append(value).append(u"\n");
    }
  }
  holder_.replaceSectionContentsByMemoryStream(ini.getFileName(), kPrintSection, stored);
  setPrintControlAttribute(colorMode, colors);
  setPrintControlAttribute(multiChart, wasMultiChart);
  setPrintControlAttribute(showAllBorderBoxesOnMultiChart, showedAllBoxes);
  ini.writeString(kOwnDateFormatKey, dateFormat_);
}

}  // namespace app
