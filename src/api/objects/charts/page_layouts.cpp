/*
 * Makes page layouts and printers and answers their attributes from two tables, whose rows tie an
 * attribute to a setter, a getter or a fixed result. Device attributes go to the printer
 * properties that a layout inherits, while page attributes are fields of its PageSettings. Those
 * fields are changed through the layout as a whole, on a copy or by its set method, so that it
 * learns of the change. A printer is itself a page layout and shares the device helpers, but its
 * table is shorter and leaves the page fields out.
 */
#include <cmath>
#include <memory>

#include "api/commands/object_kind.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/views/view.h"
#include "engine/formats/format.h"
#include "engine/raster/rect.h"
#include "vocabulary/page_layout.h"

namespace api {
namespace {

// The parent and the kind number are ignored, since there is one sort of page layout and it is
// made on the client's system alone.
constexpr ObjectKind kPageLayoutKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcPageLayout>(&client.system());
    },
    .includes = is<YcPageLayout>,
};

// Unlike a page layout, a printer names the client as its parent in place of the default kind of
// parent.
constexpr ObjectKind kPrinterKind{
    .make = [](YcClient& client, KlObject&, int32_t) -> Ref<KlObject> {
      return make<YcPrinter>(&client.system());
    },
    .includes = is<YcPrinter>,
    .parent = ObjectKind::Parent::client,
};

// ---- The device

constexpr uint16_t kDevicePortrait = 1;
constexpr uint16_t kDeviceLandscape = 2;

// Layouts use this with takesPages true and so accept pngPagesOutput as well; printers use it with
// false and get outOfRange for that type. The type is stored only after it has passed both tests,
// so a refused call leaves the old one in place.
template <bool takesPages>
int chooseOutputType(YcPageLayout& layout, int32_t type) {
  constexpr int32_t withdrawn[] = {2, 4, 5, 6, 7, 8, 9, 10, 11, 21, 23};
  // Withdrawn types are looked for first because they have a result of their own. Type 5, for
  // example, gives outputTypeUnavailable even if it lies between the first and last known type.
  if (std::ranges::find(withdrawn, type) != std::end(withdrawn)) {
    return Result::outputTypeUnavailable;
  }
  const bool known = type >= printerOutput && type <= dualEmfOutput;
  if (!known && !(takesPages && type == pngPagesOutput)) return Result::outOfRange;
  layout.setOutputType(type);
  return Result::ok;
}

// Offers the sheet's orientation as a choice of two. The device may hold some other number, so the
// getter reports whatever is not portrait as landscape.
constexpr Attribute sheetOrientation(const auto& name) {
  const Attribute row = value(
      name, [](YcPageLayout& layout, uint16_t chosen) { layout.chooseOrientation(chosen); },
      [](YcPageLayout& layout) {
        return layout.getOrientation() == kDevicePortrait ? kDevicePortrait : kDeviceLandscape;
      });
  // The first two pairs translate the PageOrientation names, and the last two let the device's own
  // numbers 1 and 2 through unchanged, so a client may give either form. Other values end in
  // unknownAttribute.
  return row
      .map<PageOrientation::portrait, kDevicePortrait, PageOrientation::landscape, kDeviceLandscape,
           kDevicePortrait, kDevicePortrait, kDeviceLandscape, kDeviceLandscape>()
      .elseCode(Result::unknownAttribute);
}

// Builds a row from a setter and getter of the printer properties. The value type is taken from
// what the getter returns, without reference or const, so a getter that returns a const reference
// still gives a plain parameter. The setters used here need a second argument, which is false for
// each of these rows.
template <auto set, auto get>
constexpr Attribute deviceValue(const auto& name) {
  using Value = std::remove_cvref_t<std::invoke_result_t<decltype(get), YcPageLayout&>>;
  return value(
      name, [](YcPageLayout& layout, Value given) { (layout.*set)(given, false); },
      [](YcPageLayout& layout) { return (layout.*get)(); });
}

// Names are cut to 255 UTF-16 units without an error: of a name with 300 units the first 255 are
// kept. A shorter name passes whole, since substr stops at the end of the text.
void namePrinter(YcPageLayout& layout, std::u16string_view name) {
  constexpr std::size_t longestName = 255;
  layout.setPrinterName(KlString(name.substr(0, longestName)));
}

// A layout without a name of its own reports the default printer. The default is asked for at each
// read and not stored, so the answer follows a change of the default, and setting an empty name
// brings it back.
KlString printerInUse(const YcPageLayout& layout) {
  const KlString& name = layout.getPrinterName();
  return name.view().empty() ? KlPrinterProperties::getDefaultPrinterName() : name;
}

KlString defaultPrinter(const YcPageLayout&) {
  return KlPrinterProperties::getDefaultPrinterName();
}

using Device = KlPrinterProperties;
using platform::DeviceSettings;
using DeviceNames = std::vector<std::byte>;

// The address arrives as a plain number. Zero is refused, but the cast cannot check the type, so
// the client must pass the address of a live T.
template <class T>
T* handedIn(const Call& call) {
  if (call.pointer == 0) refuse(Result::noResultPointer);
  return reinterpret_cast<T*>(call.pointer);
}

// Takes over the client's object: the unique_ptr deletes it on return and also when
// setDeviceSettings throws. It must therefore come from new, as the one from handOutDeviceSettings
// does, and the client must not use it afterwards.
void takeDeviceSettings(YcPageLayout& layout, Call& call) {
  const std::unique_ptr<DeviceSettings> settings(handedIn<DeviceSettings>(call));
  layout.setDeviceSettings(*settings);
}

// The caller gets a copy of its own and has to dispose of it, for instance by handing it back
// through takeDeviceSettings. Null means that the layout has no device settings.
DeviceSettings* handOutDeviceSettings(YcPageLayout& layout) {
  const std::optional<DeviceSettings> settings = layout.getDeviceSettings();
  return settings ? new DeviceSettings(*settings) : nullptr;
}

// A context of 0 is refused with the same result as a missing pointer, and the handle already
// stored stays.
void takeDeviceContext(YcPageLayout& layout, int64_t context) {
  if (context == 0) refuse(Result::noResultPointer);
  layout.setPrinterHandle(context);
}

// ---- The pages

template <Side side>
constexpr Attribute printableMargin(const auto& name) {
  // The two directions use different members: a margin is set on the printable area, while the
  // read gives the canvas margin of the same side. The number read may therefore differ from the
  // one set.
  return value(
      name,
      [](YcPageLayout& layout, int32_t margin) { layout.setPrintableAreaMargin(side, margin); },
      [](YcPageLayout& layout) { return layout.getCanvasMarginWd(side); });
}

// Changes a copy of the settings, so that outputs start anew only when it differs.
void changePages(YcPageLayout& layout, auto change) {
  PageSettings settings = layout.settings();
  // The callback edits the copy in place; the layout sees nothing of it until setSettings.
  change(settings);
  layout.setSettings(settings);
}

// Follows a chain of member pointers from left to right. The path pageRanges, row, first gives
// settings.pageRanges.row.first. The parentheses around the fold make the result a reference to
// the field itself, so the same function serves for writing and, with const settings, for reading.
template <auto... path>
constexpr auto& partOf(auto& settings) {
  return (settings.*....*path);
}

// One row for a field at any depth of the settings. The value type is worked out from the path, so
// maxPages followed by row takes an int32_t without naming it. A field that needs checks or
// conversion has to add them to the row, as annotationFormat does with noneIs.
template <auto... path>
constexpr Attribute pageSetting(const auto& name) {
  using Value = std::remove_cvref_t<decltype(partOf<path...>(std::declval<PageSettings&>()))>;
  return value(
      name,
      [](YcPageLayout& layout, Value given) {
        changePages(layout, [&](PageSettings& settings) { partOf<path...>(settings) = given; });
      },
      [](YcPageLayout& layout) { return partOf<path...>(layout.settings()); });
}

// Like pageSetting, but for one of several footers. The index is used as it comes, so the range
// that belongs to the attribute has to match the size of footers.
template <auto part>
constexpr Attribute footerSetting(const auto& name) {
  using Value = std::remove_cvref_t<decltype(PageText().*part)>;
  return value(
      name,
      [](YcPageLayout& layout, RangeIndex at, Value given) {
        changePages(layout, [&](PageSettings& pages) { pages.footers[at.value].*part = given; });
      },
      [](YcPageLayout& layout, RangeIndex at) {
        return layout.settings().footers[at.value].*part;
      });
}

// full is the client's number for a zoom of 1.0. With 100, a client's 75 is stored as 0.75; the
// division is done in double, as whole numbers would give 0.
template <int32_t full>
constexpr Attribute pageZoom(const auto& name) {
  return value(
      name,
      [](YcPageLayout& layout, int32_t zoom) {
        layout.set(&PageSettings::zoom, double(zoom) / full);
      },
      [](YcPageLayout& layout) { return truncToInt32(std::round(layout.settings().zoom * full)); });
}

// Scaling has more than two values, but this switch knows just on and off. Turning it on keeps a
// scaling that already differs from zoom, so that a more specific choice is not overwritten. Any
// number other than 1 goes back to zoom.
void fitToPages(YcPageLayout& layout, int on) {
  if (on == 1 && layout.settings().scaling != Scaling::zoom) return;
  layout.set(&PageSettings::scaling, on == 1 ? Scaling::fitToPages : Scaling::zoom);
}

// No rectangle clears the region to a default RectWd. Otherwise the coordinates are copied, and
// later changes to the client's rectangle do not reach the layout.
template <RectWd PageSettings::*region>
void setRegion(YcPageLayout& layout, YcRect* rect) {
  layout.set(region, rect ? rect->getRect() : RectWd{});
}

// The answer is written into a rectangle that the client supplies; no new object is made.
template <RectWd PageSettings::*region>
void getRegion(YcPageLayout& layout, YcRect& rect) {
  rect.setRect(layout.settings().*region);
}

using Pages = PageSettings;
using PageAttr = PageLayoutAttr;

// One row used in both tables, so that layouts and printers keep the user's number in the same
// way.
constexpr Attribute kLayoutUserValue =
    value<&KlRObj::setUserNumber, &KlRObj::getUserNumber>(ObjectAttr::userValue).numberForm();

// An attribute may have separate rows for setting and getting, as fitsToPages and tableColumns do.
// updatesDeferred is the reverse of the layout's automatic update, so switching it on calls
// setAutoUpdate(false). The sheet's height and width have setters that do nothing: setting them is
// accepted, and the size still comes from the layout.
constexpr AttributeRows kPageLayoutRows = attributes({
    kLayoutUserValue,
    sets(PageAttr::updatesDeferred,
         [](YcPageLayout& layout, bool on) { layout.setAutoUpdate(!on); }),
    sets<&YcPageLayout::resetToDefaults>(PageAttr::reset),
    gets(PageAttr::equals,
         [](YcPageLayout& layout, YcPageLayout& other) { return layout.isEqual(&other); }),

    value<chooseOutputType<true>, &Device::getOutputType>(PageAttr::outputType),
    deviceValue<&Device::setOutputFileName, &Device::getOutputFileName>(PageAttr::outputFile),
    value<namePrinter, printerInUse>(PageAttr::printerName),
    gets<&Device::getAuxiliaryText>(PageAttr::secondPrinterText),
    gets<defaultPrinter>(PageAttr::defaultPrinterName),
    value<&Device::documentName>(PageAttr::documentName),
    value(
        PageAttr::colored, [](YcPageLayout& layout, int on) { layout.setColored(on == 1); },
        [](YcPageLayout& layout) { return layout.isColored(); }),
    value<&YcPageLayout::showsProgress>(PageAttr::showsProgress),
    member<&Device::bitmapSize, &SizeDv::width>(PageAttr::bitmapWidth),
    member<&Device::bitmapSize, &SizeDv::height>(PageAttr::bitmapHeight),
    value<takeDeviceSettings, handOutDeviceSettings>(PageAttr::deviceSettings),
    value(
        PageAttr::deviceNames,
        [](YcPageLayout& layout, Call& call) {
          // Unlike the device settings, the names handed in are not deleted here and stay with the
          // client. The getter makes a new vector each time, and that one belongs to the caller.
          layout.setDeviceNames(*handedIn<DeviceNames>(call));
        },
        [](YcPageLayout& layout) { return new DeviceNames(layout.makeDeviceNames()); }),
    value<takeDeviceContext, &Device::getPrinterHandle>(PageAttr::deviceContext),

    sheetOrientation(PageAttr::orientation),
    deviceValue<&Device::setOrientation, &Device::getOrientation>(PageAttr::deviceOrientation),
    deviceValue<&Device::setPaperSize, &Device::getPaperSize>(PageAttr::paperSize),
    value(
        PageAttr::sheetHeight, [](YcPageLayout&) {},
        [](YcPageLayout& layout) { return layout.getSheetHeightWd(); }),
    value(
        PageAttr::sheetWidth, [](YcPageLayout&) {},
        [](YcPageLayout& layout) { return layout.getSheetWidthWd(); }),
    value(
        PageAttr::margin,
        [](YcPageLayout& layout, RangeIndex side, int32_t margin) {
          // The client's index goes through allSides, so the order of that list decides which
          // number means which side. The two readers below depend on the same order.
          layout.setMargin(allSides[side.value], margin);
        },
        [](YcPageLayout& layout, RangeIndex side) {
          return layout.getMargin(allSides[side.value]);
        }),
    gets(PageAttr::unprintableMargin,
         [](YcPageLayout& layout, RangeIndex side) {
           return layout.getUnprintableMargin(allSides[side.value]);
         }),
    printableMargin<Side::top>(PageAttr::printableTopMargin),
    printableMargin<Side::left>(PageAttr::printableLeftMargin),
    printableMargin<Side::right>(PageAttr::printableRightMargin),
    printableMargin<Side::bottom>(PageAttr::printableBottomMargin),

    pageSetting<&Pages::scaling>(PageAttr::scaling),
    sets<fitToPages>(PageAttr::fitsToPages),
    gets(PageAttr::fitsToPages,
         [](YcPageLayout& layout) { return layout.settings().scaling != Scaling::zoom; }),
    pageZoom<100>(PageAttr::zoomPercent),
    pageZoom<kFullZoom>(PageAttr::zoom),
    pageSetting<&Pages::maxPages, &PerAxis<int32_t>::row>(PageAttr::maxPagesDown),
    pageSetting<&Pages::maxPages, &PerAxis<int32_t>::column>(PageAttr::maxPagesAcross),
    value(
        PageAttr::repeat,
        [](YcPageLayout& layout, PageRepeat repeat) {
          // The settings keep just a yes or no, so any choice other than edges is stored as no
          // repeat and read back as nothing.
          layout.set(&Pages::repeatsEdges, repeat == PageRepeat::edges);
        },
        [](YcPageLayout& layout) {
          return layout.settings().repeatsEdges ? PageRepeat::edges : PageRepeat::nothing;
        }),
    pageSetting<&Pages::alignment>(PageAttr::alignment),
    pageSetting<&Pages::alignsByBands>(PageAttr::padsPages),
    pageSetting<&Pages::frame>(PageAttr::frame),

    pageSetting<&Pages::pageRanges, &PerAxis<PageRange>::row, &PageRange::first>(
        PageAttr::firstPageRow),
    pageSetting<&Pages::pageRanges, &PerAxis<PageRange>::row, &PageRange::last>(
        PageAttr::lastPageRow),
    pageSetting<&Pages::pageRanges, &PerAxis<PageRange>::column, &PageRange::first>(
        PageAttr::firstPageColumn),
    pageSetting<&Pages::pageRanges, &PerAxis<PageRange>::column, &PageRange::last>(
        PageAttr::lastPageColumn),
    pageSetting<&Pages::pages, &PageRange::first>(PageAttr::firstPage),
    pageSetting<&Pages::pages, &PageRange::last>(PageAttr::lastPage),
    pageSetting<&Pages::emptyPages>(PageAttr::emptyPages),
    sets<setRegion<&Pages::printSection>>(PageAttr::printSection),
    gets<getRegion<&Pages::printSection>>(PageAttr::getPrintSection),
    sets<setRegion<&Pages::printRange>>(PageAttr::printRange),
    gets<getRegion<&Pages::printRange>>(PageAttr::getPrintRange),

    pageSetting<&Pages::printsDiagram>(PageAttr::printsDiagram),
    sets<&YcPageLayout::setTableColumns>(PageAttr::tableColumns),
    gets(PageAttr::tableColumns,
         [](YcPageLayout& layout, Call& call) {
           // One read gives two answers: the list of columns as text through the call, and the
           // tableColumns value as the result.
           call.answerText(layout.settings().tableColumnList);
           return layout.settings().tableColumns;
         }),
    pageSetting<&Pages::adoptsTableWidth>(PageAttr::adoptsTableWidth),
    pageSetting<&Pages::fitsTimeScale>(PageAttr::fitsTimeScale),
    pageSetting<&Pages::repacksRows>(PageAttr::repacksRows),
    pageSetting<&Pages::startTime>(PageAttr::startTime),
    pageSetting<&Pages::endTime>(PageAttr::endTime),

    pageSetting<&Pages::showsCropMarks>(PageAttr::cropMarks),
    pageSetting<&Pages::foldingMarks>(PageAttr::foldingMarks),
    pageSetting<&Pages::showsPageNumbers>(PageAttr::showsPageNumbers),
    pageSetting<&Pages::numbering>(PageAttr::numbering),
    pageSetting<&Pages::showsDescription>(PageAttr::showsDescription),
    pageSetting<&Pages::description>(PageAttr::description),
    pageSetting<&Pages::showsDate>(PageAttr::showsDate),
    pageSetting<&Pages::dateLine>(PageAttr::dateLine),
    gets(PageAttr::hasPageTexts,
         [](YcPageLayout& layout) { return layout.settings().hasPageText(); }),
    pageSetting<&Pages::title, &PageText::text>(PageAttr::titleText),
    pageSetting<&Pages::title, &PageText::fontName>(PageAttr::titleFontName),
    pageSetting<&Pages::title, &PageText::fontStyle>(PageAttr::titleFontStyle),
    pageSetting<&Pages::title, &PageText::fontSize>(PageAttr::titleFontSize),
    footerSetting<&PageText::text>(PageAttr::footerText),
    footerSetting<&PageText::fontName>(PageAttr::footerFontName),
    footerSetting<&PageText::fontStyle>(PageAttr::footerFontStyle),
    footerSetting<&PageText::fontSize>(PageAttr::footerFontSize),

    pageSetting<&Pages::annotationFormat>(PageAttr::annotationFormat).noneIs(Result::noFormat),
    pageSetting<&Pages::annotationField>(PageAttr::annotationField),
    pageSetting<&Pages::stored1482>(PageAttr::stored1482),
    pageSetting<&Pages::repeatsTimeScale>(PageAttr::repeatsTimeScale),
    answers<Result::ok>(PageAttr::ignored39),
    answers<Result::ok>(PageAttr::ignored63),
    answers<Result::ok>(PageAttr::ignored1579),
    answers<Result::notSupported>(PageAttr::unsupported9),
    answers<Result::notSupported>(PageAttr::unsupported20),
    answers<Result::notSupported>(PageAttr::unsupported25),
    answers<Result::notSupported>(PageAttr::unsupported33),
});

// There is no base table to fall back on, so the rows above are all that a layout knows. An
// unknown pointer attribute is answered with ok, not with an error.
constexpr Attributes kPageLayout{.rows = kPageLayoutRows,
                                 .base = nullptr,
                                 .otherForm = Result::notAvailable,
                                 .unknownPointer = Result::ok};

// Repeats the device rows that a printer shares with a layout, since neither table is the base of
// the other. The second printer text differs: here it can be set but is not read back, while a
// layout offers it for reading alone. Rows with readsAs give a fixed number and touch no state.
constexpr AttributeRows kPrinterRows = attributes({
    kLayoutUserValue,
    value<chooseOutputType<false>, &Device::getOutputType>(PrinterAttr::outputType),
    deviceValue<&Device::setOutputFileName, &Device::getOutputFileName>(PrinterAttr::outputFile),
    value<namePrinter, printerInUse>(PrinterAttr::printerName),
    value(
        PrinterAttr::secondPrinterText,
        [](YcPrinter& printer, KlString text) { printer.setAuxiliaryText(text); },
        [](YcPrinter&) { return std::u16string_view(); }),
    gets<defaultPrinter>(PrinterAttr::defaultPrinterName),
    value<&Device::documentName>(PrinterAttr::documentName),
    value<&YcPageLayout::showsProgress>(PrinterAttr::showsProgress),
    sheetOrientation(PrinterAttr::orientation),
    deviceValue<&Device::setOrientation, &Device::getOrientation>(PrinterAttr::deviceOrientation),
    deviceValue<&Device::setPaperSize, &Device::getPaperSize>(PrinterAttr::paperSize),
    member<&Device::bitmapSize, &SizeDv::width>(PrinterAttr::bitmapWidth),
    member<&Device::bitmapSize, &SizeDv::height>(PrinterAttr::bitmapHeight),

    readsAs<6>(PrinterAttr::six18),
    readsAs<1>(PrinterAttr::one38),
    answers<Result::ok>(PrinterAttr::ignored22),
    answers<Result::ok>(PrinterAttr::ignored44),
    answers<Result::ok>(PrinterAttr::ignored2408),
    answers<Result::notAvailable>(PrinterAttr::unavailable33),
});

constexpr Attributes kPrinter{.rows = kPrinterRows, .base = nullptr};

}  // namespace
}  // namespace api

// The layout also gets pointer functions, which its rows for device settings and device names
// need; the printer has no such rows and does without.
YC_LIFE_FUNCTIONS(PageLayout, api::kPageLayoutKind)
YC_ATTRIBUTE_FUNCTIONS(PageLayout, api::only<engine::YcPageLayout, api::kPageLayout>)
YC_POINTER_FUNCTIONS(PageLayout, api::only<engine::YcPageLayout, api::kPageLayout>)

YC_LIFE_FUNCTIONS(Printer, api::kPrinterKind)
YC_ATTRIBUTE_FUNCTIONS(Printer, api::only<engine::YcPrinter, api::kPrinter>)
