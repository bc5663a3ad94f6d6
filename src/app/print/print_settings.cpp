#include "app/print/print_settings.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <unordered_map>

#include "app/base/texts/number_text.h"
#include "app/print/setting_lines.h"
#include "app/settings/client.h"
#include "app/settings/print/print_attributes.h"
#include "app/settings/print/print_object.h"
#include "app/settings/tools.h"
#include "wrapper/printing.h"

namespace app {
namespace {

using Subject = PrintSettings::Subject;
using Page = PageLayoutAttr;

// The kinds of values

// How a value gets from its text into the subject, and back.
struct ValueKind {
  enum Place {
    layout,
    layoutText,  // may be empty
    device,      // comes first: margins count from where this printer starts on this paper
    option,
  };

  std::function<void(const Subject&, TextView)> read;
  std::function<Text(const Subject&)> write;  // empty for a key that is only read
  Place place = layout;
};

ValueKind onlyRead(ValueKind kind) { return {kind.read, {}, kind.place}; }
ValueKind ofDevice(ValueKind kind) { return {kind.read, kind.write, ValueKind::device}; }

Text flagText(bool flag) { return flag ? u"1" : u"0"; }

template <class Value>
ValueKind integer(Page::Both<Value> name) {
  return {[=](const Subject& to, TextView text) { to.layout.set(name, Value{toInt(text)}); },
          [=](const Subject& from) { return toText(from.layout.getCode(name)); }};
}

// Whether the attribute has this value. Without `off`, a "0" leaves it alone.
template <class Value>
ValueKind choice(Page::Both<Value> name, Value on, std::optional<std::type_identity_t<Value>> off) {
  return {[=](const Subject& to, TextView text) {
            if (const auto value = toInt(text) != 0 ? on : off) to.layout.set(name, *value);
          },
          [=](const Subject& from) { return flagText(from.layout.get(name) == on); }};
}

template <class Value>
ValueKind yesNo(Page::Both<Value> name) {
  return {[=](const Subject& to, TextView text) { to.layout.set(name, Value{toInt(text) != 0}); },
          [=](const Subject& from) { return flagText(from.layout.get(name)); }};
}

ValueKind plainText(Page::Both<Chars> name) {
  return {[=](const Subject& to, TextView text) { to.layout.set(name, text); },
          [=](const Subject& from) { return from.layout.get(name); }, ValueKind::layoutText};
}

constexpr int kPerUnit = 1000;
constexpr int kUnsetDecimal = INT_MAX;

int thousandthsOf(TextView text, int least, int most) {
  return static_cast<int>(std::clamp<double>(std::round(toDouble(text) * kPerUnit), least, most));
}

Text decimalText(int thousandths) {
  return thousandths == kUnsetDecimal ? Text()
                                      : KlBATool::convertDToA(thousandths / double{kPerUnit});
}

ValueKind zoomInPercent() {
  constexpr int kSmallestZoom = 10;
  return {[](const Subject& to, TextView text) {
            to.layout.set(Page::zoom, thousandthsOf(text, kSmallestZoom, kUnsetDecimal - 1));
          },
          [](const Subject& from) {
            const int zoom = from.layout.get(Page::zoom);
            return from.options.integrationMode ? toText(zoom / kPerUnit) : decimalText(zoom);
          }};
}

// In centimetres. A host that integrates the print object gets margins back as it gives them.
ValueKind margin(Page::Both<int> name, Page::Both<int> forHost) {
  static constexpr int kWidest = INT_MAX / 4;  // the engine adds them up
  return {[=](const Subject& to, TextView text) {
            to.layout.set(name, thousandthsOf(text, -kWidest, kWidest));
          },
          [=](const Subject& from) {
            return decimalText(from.layout.get(from.options.integrationMode ? forHost : name));
          }};
}

ValueKind printableMargin(Page::Both<int> name) { return onlyRead(margin(name, name)); }

// What is no date for the engine sets no limit.
ValueKind timeLimit(Page::Both<uint32_t> name) {
  return {[=](const Subject& to, TextView text) {
            const double date = RyTool::convertYcTimeStringToDATE(text).value_or(0);
            to.layout.set(name, to.client.DATE2Seconds(date));
          },
          [=](const Subject& from) {
            const uint32_t seconds = from.layout.get(name);
            if (seconds == 0) return Text();
            return RyTool::convertDATEToYcTimeString(from.client.seconds2DATE(seconds));
          }};
}

// The number of the columns and their list are one attribute.
WithText<int> columnsOf(const Subject& subject) {
  return subject.layout.getWithText(Page::tableColumns);
}

ValueKind columnCount() {
  return {[](const Subject& to, TextView text) {
            to.layout.setWithText(Page::tableColumns, toInt(text), columnsOf(to).text);
          },
          [](const Subject& from) { return toText(columnsOf(from).value); }};
}

ValueKind columnList() {
  return {[](const Subject& to, TextView text) {
            to.layout.setWithText(Page::tableColumns, columnsOf(to).value, text);
          },
          [](const Subject& from) { return columnsOf(from).text; }};
}

ValueKind colorMode() {
  return {[](const Subject& to, TextView text) {
            const PrintColors colors{toInt(text)};
            to.layout.set(Page::colored,
                          colors != PrintColors::grey && colors != PrintColors::blackAndWhite);
          },
          {}};
}

ValueKind ownYesNo(bool PrintOptions::*flag) {
  return {[=](const Subject& to, TextView text) { to.options.*flag = toInt(text) != 0; },
          [=](const Subject& from) { return flagText(from.options.*flag); }, ValueKind::option};
}

ValueKind previewZoom() {
  return {[](const Subject& to, TextView text) {
            constexpr int kGreatest = 1000;
            const int percent = toInt(text);
            to.options.previewZoomFactor = percent > 0 && percent <= kGreatest ? percent : 0;
          },
          [](const Subject& from) { return toText(from.options.previewZoomFactor); },
          ValueKind::option};
}

ValueKind pickerFormat() {
  return {[](const Subject& to, TextView text) { to.options.dateTimePickerFormat = text; },
          [](const Subject& from) { return from.options.dateTimePickerFormat; }, ValueKind::option};
}

// The keys

struct PrintSettingKey {
  Text name;
  ValueKind kind;
};
using PrintSettingKeys = std::vector<PrintSettingKey>;

PrintSettingKeys keysOfThePage() {
  return {
      {u"ZoomFactor", zoomInPercent()},
      {u"HeightPages", integer(Page::maxPagesDown)},
      {u"WidthPages", integer(Page::maxPagesAcross)},
      {u"Alignment", integer(Page::alignment)},
      {u"LeftMargin", printableMargin(Page::printableLeftMargin)},
      {u"TopMargin", printableMargin(Page::printableTopMargin)},
      {u"RightMargin", printableMargin(Page::printableRightMargin)},
      {u"BottomMargin", printableMargin(Page::printableBottomMargin)},
      {u"AbsoluteLeftMargin", margin(Page::margin[0], Page::printableLeftMargin)},
      {u"AbsoluteTopMargin", margin(Page::margin[1], Page::printableTopMargin)},
      {u"AbsoluteRightMargin", margin(Page::margin[2], Page::printableRightMargin)},
      {u"AbsoluteBottomMargin", margin(Page::margin[3], Page::printableBottomMargin)},
      {u"FitToPage", choice(Page::scaling, Scaling::fitToPages, Scaling::zoom)},
      {u"CuttingMarks", yesNo(Page::cropMarks)},
      {u"Paging", integer(Page::repeat)},
      {u"RepeatTimeScale", integer(Page::stored1756)},
      {u"RepeatTable", choice(Page::repeat, PageRepeat::edges, PageRepeat::nothing)},
      {u"PageNums", yesNo(Page::showsPageNumbers)},
      {u"PrintDate", yesNo(Page::showsDate)},
      {u"PageDescription", yesNo(Page::showsDescription)},
      {u"PageDescriptionString", plainText(Page::description)},
      {u"PageFrame", yesNo(Page::frame)},
      {u"Table", columnCount()},
      {u"TableColumnRange", columnList()},
      {u"Diagram", yesNo(Page::printsDiagram)},
      {u"AdjustTimescale", yesNo(Page::fitsTimeScale)},
      {u"Orientation", ofDevice(integer(Page::deviceOrientation))},
      {u"PaperSize", ofDevice(integer(Page::paperSize))},
      {u"PrinterName", ofDevice(plainText(Page::printerName))},
      {u"ColorMode", colorMode()},
      {u"DocumentName", plainText(Page::documentName)},
      {u"PrintPageNumberMode", integer(Page::numbering)},
      {u"CombinedFitToPage", choice(Page::scaling, Scaling::zoomWithHorizontalFit, {})},
      {u"FoldingMarks", integer(Page::foldingMarks)},
  };
}

PrintSettingKeys keysOfHeaderAndFooters() {
  PrintSettingKeys keys;
  const auto add = [&](Text start, Text place, auto text, auto font, auto style, auto size) {
    keys.push_back({start + place, plainText(text)});
    keys.push_back({start + u"FontName" + place, plainText(font)});
    keys.push_back({start + u"FontBody" + place, integer(style)});
    keys.push_back({start + u"FontSize" + place, integer(size)});
  };
  add(u"HeaderText", u"1C", Page::titleText, Page::titleFontName, Page::titleFontStyle,
      Page::titleFontSize);
  for (int at = 0; const char16_t* place : {u"1L", u"1C", u"1R", u"2L", u"2C", u"2R"}) {
    add(u"FooterText", place, Page::footerText[at], Page::footerFontName[at],
        Page::footerFontStyle[at], Page::footerFontSize[at]);
    ++at;
  }
  return keys;
}

PrintSettingKeys keysOfTheOptions() {
  using Own = PrintOptions;
  return {
      {u"SolveOverlaps", yesNo(Page::repacksRows)},
      {u"StartUpWithSinglePage", ownYesNo(&Own::startsWithSinglePage)},
      {u"UsePrintDlgExFunction", ownYesNo(&Own::usesExtendedPrintDialog)},
      {u"FillPages", yesNo(Page::padsPages)},
      {u"SuppressEmptyPagesOption", ownYesNo(&Own::showsSuppressEmptyPages)},
      {u"PreviewZoomFactor", previewZoom()},
      {u"DragRectCompatibility", ownYesNo(&Own::dragRectCompatibility)},
      {u"ShowAdjustTimeScale", ownYesNo(&Own::showsAdjustTimeScale)},
      {u"ShowTableColumnRange", ownYesNo(&Own::showsTableColumnRange)},
      {u"ShowDIN824FoldingMarks", ownYesNo(&Own::showsFoldingMarks)},
      {u"ShowPreviewZoomFactor", ownYesNo(&Own::showsPreviewZoomFactor)},
      {u"ShowMarginsInInches", ownYesNo(&Own::showsMarginsInInches)},
      {u"TimeColumnStartDate", timeLimit(Page::startTime)},
      {u"TimeColumnEndDate", timeLimit(Page::endTime)},
      {u"DateTimePickerFormat", pickerFormat()},
      {u"ShowTimeColumnStartEnd", ownYesNo(&Own::showsTimeColumnStartEnd)},
      {u"AdoptTableWidthOfView", yesNo(Page::adoptsTableWidth)},
      {u"ShowAdoptTableWidthOfView", ownYesNo(&Own::showsAdoptTableWidth)},
      {u"DirectPrintingFromPagePreviewDialog", ownYesNo(&Own::printsDirectlyFromPreview)},
      {u"ShowAbortDialogOnDirectPrint", ownYesNo(&Own::showsAbortDialog)},
  };
}

// In the order of writing. Of two keys for one attribute the later one wins.
const PrintSettingKeys& printSettingKeys() {
  static const PrintSettingKeys& all = [] {
    auto& keys = *new PrintSettingKeys;
    for (const auto& part : {keysOfThePage(), keysOfHeaderAndFooters(), keysOfTheOptions()}) {
      keys.insert(keys.end(), part.begin(), part.end());
    }
    return std::ref(keys);
  }();
  return all;
}

}  // namespace

PrintSettings::PrintSettings(RyClient& client, GfPageLayout& layout, PrintOptions& options)
    : subject_{client, layout, options}, wasRead_(printSettingKeys().size()) {}

void PrintSettings::read(TextView text) {
  std::unordered_map<TextView, TextView, IgnoringCase, IgnoringCase> values;
  for (const auto& [key, value] : splitSettingLines(text)) values.emplace(key, value);

  const QuietErrors quiet(subject_.client);
  subject_.layout.set(Page::reset);  // would end the deferring
  subject_.layout.set(Page::updatesDeferred, true);
  const OnExit update([&] { subject_.layout.set(Page::updatesDeferred, false); });

  for (const bool deviceKeys : {true, false}) {
    for (std::size_t index = 0; index < wasRead_.size(); ++index) {
      const auto& [name, kind] = printSettingKeys()[index];
      if ((kind.place == ValueKind::device) != deviceKeys) continue;
      const auto found = values.find(name);
      wasRead_[index] =
          found != values.end() && (kind.place == ValueKind::layoutText || !found->second.empty());
      if (wasRead_[index]) kind.read(subject_, found->second);
    }
  }
}

Text PrintSettings::write() const {
  subject_.layout.get(Page::deviceContext);  // the printer fills in the paper that was left to it
  Text text;
  for (std::size_t index = 0; index < wasRead_.size(); ++index) {
    const auto& [name, kind] = printSettingKeys()[index];
    if (!kind.write) continue;
    const bool isLeftOpen = kind.place == ValueKind::option && !wasRead_[index];
    text += settingLine(name, isLeftOpen ? Text() : kind.write(subject_));
  }
  return text;
}

}  // namespace app
