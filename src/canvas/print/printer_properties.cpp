/*
 * Finds the printer for an output and derives sheet size and margins from what its driver reports.
 * No printer is opened until getPrinterDC() needs one; it is then kept, as an own context or as a
 * handle from outside, until dropPrinter() gives it up because a setting has changed. Two tables,
 * one for each direction of the sheet, let the same code work out widths and heights. Failed
 * checks leave their text in errorMessage_, which dropPrinter() clears before the next lookup.
 */
#include "canvas/print/printer_properties.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>
#include <string>
#include <tuple>
#include <utility>

#include "foundation/core/format_number.h"
#include "foundation/core/rounding.h"
#include "platform/print/device_names.h"
#include "platform/print/printer.h"

namespace canvas {
namespace {

using foundation::KlString;
using platform::Capability;
using platform::DeviceSettings;
using platform::PrinterContext;

constexpr const char* defaultDocumentName = "MIROVANT";

std::string millimetres(double lengthWd) { return foundation::formatNumber("%f", lengthWd / 100); }

// What lies between the edge of the sheet and the dots, in whole millimetres.
std::int32_t marginWd(int dots, int dpi) {
  // Rounded up, so that the margin covers the whole strip: 100 dots at 600 dpi are 4.23 mm, which
  // become 5 mm or 500.
  return foundation::truncToInt32(std::ceil(dots * 25.4 / dpi) * 100);
}

}  // namespace

// What the calculations need to know about one direction: which capabilities to ask for, which two
// sides bound it, and the words for its messages.
struct KlPrinterProperties::Direction {
  Capability page;
  Capability printable;
  Capability offset;
  Capability dpi;
  Side first;
  Side second;
  // Parts of the error messages.
  const char* pageName;
  const char* dpiName;
  const char* sheetLength;
  const char* marginsTooHigh;
  const char* margins;
  const char* nothingPrintable;
  const char* firstMargin;
  const char* secondMargin;
};

const KlPrinterProperties::Direction KlPrinterProperties::across{
    Capability::pageWidth,
    Capability::widthPixels,
    Capability::pageOffsetX,
    Capability::dpiX,
    Side::left,
    Side::right,
    " PHYSICALWIDTH=",
    " LOGPIXELSX=",
    " -> sheet width: ",
    "Horizontal margins too high: sheet width: ",
    " mm, horizontal margins: ",
    "Printer has negative inner sheet width: SheetWidthWd=",
    " mm, UnprintableLeftMarginWd=",
    " mm, UnprintableRightMarginWd="};

const KlPrinterProperties::Direction KlPrinterProperties::down{
    Capability::pageHeight,
    Capability::heightPixels,
    Capability::pageOffsetY,
    Capability::dpiY,
    Side::top,
    Side::bottom,
    " PHYSICALHEIGHT=",
    " LOGPIXELSY=",
    " -> Sheet height: ",
    "Vertical margins too high: sheet height: ",
    " mm, vertical margins: ",
    "Printer has negative inner sheet height: SheetHeightWd=",
    " mm, UnprintableTopMarginWd=",
    " mm, UnprintableBottomMarginWd="};

KlPrinterProperties::KlPrinterProperties(foundation::KlSystem* system, std::int32_t outputType,
                                         const KlString& outputFileName)
    : documentName(defaultDocumentName),
      system_(system),
      outputType_(outputType),
      outputFileName_(outputFileName) {}

// Defined here because destroying ownPrinter_ needs the complete PrinterContext, which the header
// only declares.
KlPrinterProperties::~KlPrinterProperties() noexcept = default;

// Writes the fields directly and not through the setters, so settingsChanged() is not called.
void KlPrinterProperties::resetToDefaults() {
  dropPrinter();
  outputType_ = printerOutput;
  for (KlString* const text : {&outputFileName_, &auxiliaryText_, &printerName_}) text->clear();
  documentName = defaultDocumentName;
  bitmapSize = {-1, -1};
  orientation_ = paperSize_ = byDriver;
  colored_ = true;
  copies_ = 1;
  reservedMargins_ = {};
  margins_ = defaultMargins;
  autoUpdate_ = true;
}

bool KlPrinterProperties::isEqual(const KlObject* other) const {
  const auto* const properties = dynamic_cast<const KlPrinterProperties*>(other);
  const auto settings = [](const KlPrinterProperties& p) {
    // Number of copies, auxiliary text, reserved margins and a handle from outside do not count.
    // Orientation and paper may differ merely because one object has already opened its printer,
    // which replaces byDriver by actual values.
    return std::tie(p.outputType_, p.printerName_, p.outputFileName_, p.documentName,
                    p.orientation_, p.paperSize_, p.colored_, p.bitmapSize, p.margins_);
  };
  return properties && settings(*this) == settings(*properties);
}

void KlPrinterProperties::copyTo(KlPrinterProperties& target, bool quiet, bool marginsOnly) const {
  if (!marginsOnly) {
    target.setOutputType(outputType_, quiet);
    target.setPrinterName(printerName_, quiet);
    target.setOutputFileName(outputFileName_, quiet);
    target.documentName = documentName;
    target.setOrientation(orientation_, quiet);
    target.setPaperSize(paperSize_, quiet);
    target.setColored(colored_, quiet);
    target.copies_ = copies_;
    target.bitmapSize = bitmapSize;
    // This has to follow the setters, since one that changes a device value drops the target's
    // printer and sets its handle to 0. Without a handle here, the target keeps what it has.
    if (outsidePrinter_ != 0) target.outsidePrinter_ = outsidePrinter_;
  }
  for (const Side side : allSides) target.setMargin(side, margins_[side], quiet);
}

// Updates

void KlPrinterProperties::setAutoUpdate(bool on) {
  // With three changes made while updates were off, switching them on calls settingsChanged()
  // once. autoUpdate_ is still false during that call, so a setter used inside it only notes a
  // pending update and does not call it again.
  if (on && !autoUpdate_ && std::exchange(updatePending_, false)) settingsChanged();
  autoUpdate_ = on;
}

void KlPrinterProperties::requestUpdate() {
  if (autoUpdate_) {
    settingsChanged();
  } else {
    updatePending_ = true;
  }
}

// Settings

void KlPrinterProperties::setOutputType(std::int32_t type, bool quiet) {
  if (type == outputType_) return;
  outputType_ = type;
  // A handle from outside is forgotten here too; going back to the printer does not restore it.
  if (type != printerOutput) dropPrinter();
  if (!quiet) requestUpdate();
}

void KlPrinterProperties::setPrinterName(const KlString& name, bool quiet) {
  // An equal name leaves the printer open; a new one drops it, and the next getPrinterDC() looks
  // for it.
  setDeviceValue(printerName_, name, quiet);
}

void KlPrinterProperties::setOutputFileName(const KlString& name, bool quiet) {
  setDeviceValue(outputFileName_, name, quiet);
}

void KlPrinterProperties::setAuxiliaryText(const KlString& text, bool quiet) {
  setDeviceValue(auxiliaryText_, text, quiet);
}

void KlPrinterProperties::setOrientation(std::uint16_t orientation, bool quiet) {
  setDeviceValue(orientation_, orientation, quiet);
}

void KlPrinterProperties::setPaperSize(std::uint16_t paper, bool quiet) {
  setDeviceValue(paperSize_, paper, quiet);
}

void KlPrinterProperties::setColored(bool on, bool quiet) { setDeviceValue(colored_, on, quiet); }

std::optional<DeviceSettings> KlPrinterProperties::getDeviceSettings() {
  const PrinterContext* const printer = getPrinterDC();
  if (!printer) return std::nullopt;
  DeviceSettings settings = printer->settings();
  // The copies are added here because openPrinter() does not pass them to the context.
  settings.copies = copies_;
  return settings;
}

void KlPrinterProperties::setDeviceSettings(const DeviceSettings& settings, bool quiet) {
  // Set before the comparison, so that a change in copies alone neither drops the printer nor asks
  // for an update.
  copies_ = settings.copies;
  if (getDeviceSettings() == settings) return;
  dropPrinter();
  // Open settings become byDriver, and the next openPrinter() fills them in. An open colour mode
  // leaves colored_ as it was.
  orientation_ = settings.orientation.value_or(byDriver);
  paperSize_ = settings.paper.value_or(byDriver);
  if (settings.colorMode) colored_ = settings.colorMode == DeviceSettings::color;
  if (!quiet) requestUpdate();
}

std::vector<std::byte> KlPrinterProperties::makeDeviceNames() {
  const PrinterContext* const printer = outputType_ == printerOutput ? getPrinterDC() : nullptr;
  if (!printer) return {};
  // The name is that of the printer found, so the default printer appears by name even if
  // printerName_ is empty.
  return platform::DeviceNames{printer->printer().name, std::u16string(outputFileName_)}.encode();
}

void KlPrinterProperties::setDeviceNames(std::span<const std::byte> block, bool quiet) {
  const platform::DeviceNames names = platform::DeviceNames::decode(block);
  // The texts are assigned directly, which makes one drop and at most one update for both. Unlike
  // in the setters, equal names drop the printer as well.
  dropPrinter();
  printerName_.assign(names.device);
  outputFileName_.assign(names.output);
  if (!quiet) requestUpdate();
}

// The printer

KlString KlPrinterProperties::getDefaultPrinterName() {
  try {
    const platform::Printers printers = platform::Printers::ofMachine();
    const platform::Printer* const printer = printers.defaultPrinter();
    return printer ? KlString(printer->name) : KlString();
  } catch (const std::runtime_error&) {
    return {};
  }
}

void KlPrinterProperties::dropPrinter() {
  errorMessage_.clear();
  // Pointers that getPrinterDC() gave out for an own printer are invalid after this. A printer
  // from outside is only forgotten, not closed.
  ownPrinter_.reset();
  outsidePrinter_ = 0;
}

PrinterContext* KlPrinterProperties::currentPrinter() const {
  if (outsidePrinter_ == 0) return ownPrinter_.get();
  // The handle is looked up on each call. If it no longer belongs to a printer the result is null,
  // and getPrinterDC() goes on to open an own one.
  return dynamic_cast<PrinterContext*>(platform::DeviceContext::find(outsidePrinter_));
}

PrinterContext* KlPrinterProperties::getPrinterDC() {
  if (PrinterContext* const printer = currentPrinter()) return printer;
  // A printer already at hand is returned above for any output type; this line only decides
  // whether to look for one.
  if (outputType_ != printerOutput && !(outputType_ & pageMode)) return nullptr;
  dropPrinter();
  try {
    openPrinter();
  } catch (const std::runtime_error& error) {
    errorMessage_ = KlString(error.what());
  }
  // The check comes back to getPrinterDC() through sheetLengthWd(). That ends at once because
  // ownPrinter_ is already set, so the printer must be stored before it is checked. A rejected one
  // leaves its message, and the next call tries again.
  if (ownPrinter_ && !hasPrintableArea(*ownPrinter_)) ownPrinter_.reset();
  return ownPrinter_.get();
}

void KlPrinterProperties::openPrinter() {
  const platform::Printers printers = platform::Printers::ofMachine();
  const platform::Printer* printer = printers.find(printerName_.view());
  // Pages that go into files only need some sheet.
  if (!printer && (printerName_.isEmpty() || outputType_ & pageMode)) {
    printer = printers.defaultPrinter();
  }
  if (!printer) {
    errorMessage_ = KlString("Printer not available: \"" + printerName_.toUtf8() + "\"!");
    return;
  }

  DeviceSettings wishes;
  if (orientation_ != byDriver) wishes.orientation = orientation_;
  if (paperSize_ != byDriver) wishes.paper = paperSize_;
  wishes.colorMode = colored_ ? DeviceSettings::color : DeviceSettings::monochrome;
  ownPrinter_ = std::make_unique<PrinterContext>(*printer, wishes);
  // The driver's choice is stored, so the getters then give actual values. It also stays as a wish
  // when another printer is chosen later.
  if (orientation_ == byDriver) orientation_ = *ownPrinter_->settings().orientation;
  if (paperSize_ == byDriver) paperSize_ = *ownPrinter_->settings().paper;
}

std::int64_t KlPrinterProperties::getPrinterHandle() {
  const PrinterContext* const printer = getPrinterDC();
  return printer ? printer->handle() : 0;
}

void KlPrinterProperties::setPrinterHandle(std::int64_t handle) {
  dropPrinter();
  // Stored before the check, since hasPrintableArea() gets at the printer through getPrinterDC().
  // If the handle is refused, 0 lets the next use find an own printer.
  outsidePrinter_ = handle;
  const PrinterContext* const printer = currentPrinter();
  if (!printer || !hasPrintableArea(*printer)) outsidePrinter_ = 0;
  requestUpdate();
}

// The sheet

bool KlPrinterProperties::reportsFalseValues(const PrinterContext& printer) {
  std::string values;
  // All four values are tested before answering, so one message names every bad one, such as "
  // PHYSICALWIDTH=0 LOGPIXELSX=0". Callers rely on this before they divide by the resolution.
  for (const Direction* const d : {&across, &down}) {
    for (const auto& [name, capability] : {std::pair(d->pageName, d->page), {d->dpiName, d->dpi}}) {
      const int value = printer.capability(capability);
      if (value < 1) values += name + std::to_string(value);
    }
  }
  if (!values.empty()) errorMessage_ = KlString("Printer driver returns false values:" + values);
  return !values.empty();
}

Sides<std::int32_t> KlPrinterProperties::unprintableMargins(const PrinterContext* printer) const {
  if (outputType_ == epsOutput) return {100, 0, 0, 100};
  Sides<std::int32_t> margins;
  if (!printer || outputType_ & pageMode) return margins;
  for (const Direction* const d : {&across, &down}) {
    const int offset = printer->capability(d->offset);
    // What remains at the far side: a page of 4960 dots with 4760 printable and an offset of 100
    // leaves 100.
    const int rest = printer->capability(d->page) - printer->capability(d->printable) - offset;
    const int dpi = printer->capability(d->dpi);
    margins[d->first] = marginWd(offset, dpi);
    margins[d->second] = marginWd(rest, dpi);
  }
  return margins;
}

bool KlPrinterProperties::hasPrintableArea(const PrinterContext& printer) {
  if (outputType_ & pageMode) return true;
  // Must come before the margins, which are divided by the resolution.
  if (reportsFalseValues(printer)) return false;
  const Sides<std::int32_t> unprintable = unprintableMargins(&printer);
  for (const Direction* const d : {&down, &across}) {
    const std::int32_t length = sheetLengthWd(*d);
    const std::int32_t first = unprintable[d->first];
    const std::int32_t second = unprintable[d->second];
    // Both margins together must leave at least 1/100 mm. The height is tested first, and the
    // first direction that fails supplies the message.
    if (length - first - second > 0) continue;
    errorMessage_ = KlString(d->nothingPrintable + millimetres(length) + d->firstMargin +
                             millimetres(first) + d->secondMargin + millimetres(second) + " mm!");
    return false;
  }
  return true;
}

std::int32_t KlPrinterProperties::sheetLengthWd(const Direction& d) {
  const PrinterContext* const printer = getPrinterDC();
  if (!printer || reportsFalseValues(*printer)) return 0;
  const int page = printer->capability(d.page);
  const int dpi = printer->capability(d.dpi);
  // An inch has 2540 units: 4960 dots at 600 dpi make 20997.3, returned as 20997.
  const double length = page * 2540.0 / dpi;
  const std::int32_t margins = margins_[d.first] + margins_[d.second];
  if (length < 1) {
    errorMessage_ = KlString(std::string("Printer resolution too high:") + d.pageName +
                             std::to_string(page) + d.dpiName + std::to_string(dpi) +
                             d.sheetLength + millimetres(length) + " mm < 0.01 mm!");
  } else if (length < margins) {
    errorMessage_ = KlString(d.marginsTooHigh + millimetres(std::trunc(length)) + d.margins +
                             millimetres(margins) + " mm!");
  }
  return foundation::truncToInt32(length);
}

std::int32_t KlPrinterProperties::getSheetWidthWd() { return sheetLengthWd(across); }
std::int32_t KlPrinterProperties::getSheetHeightWd() { return sheetLengthWd(down); }

// Margins

void KlPrinterProperties::setMargin(Side side, std::int32_t margin, bool quiet) {
  // Margins do not affect the printer, so it stays open.
  setValue(margins_[side], margin, quiet);
}

void KlPrinterProperties::setPrintableAreaMargin(Side side, std::int32_t margin, bool quiet) {
  // The sum is stored: 500 unprintable and 300 wanted give a margin of 800, which stays when
  // another printer with other edges is chosen.
  setMargin(side, getUnprintableMargin(side) + margin, quiet);
}

std::int32_t KlPrinterProperties::getUnprintableMargin(Side side) {
  return unprintableMargins(getPrinterDC())[side];
}

std::int32_t KlPrinterProperties::getTotalMarginWd(Side side, bool mirrored) {
  Side taken = side;
  if (mirrored && side == Side::left) taken = Side::right;
  if (mirrored && side == Side::right) taken = Side::left;
  // Mirroring swaps only the margins that were set; the unprintable edge and the reserved room
  // stay with their side. With 500 unprintable, 700 reserved and margins of 1500 left and 1000
  // right, the left total is 1500, but mirrored max(1200, 1000) = 1200.
  return std::max(getUnprintableMargin(side) + reservedMargins_[side], margins_[taken]);
}

std::int32_t KlPrinterProperties::getCanvasMarginWd(Side side, bool mirrored) {
  // The same figures, measured from where printing starts: 1500 - 500 = 1000, or mirrored 1200 -
  // 500 = 700.
  return std::max(reservedMargins_[side],
                  getTotalMarginWd(side, mirrored) - getUnprintableMargin(side));
}

// Capabilities

bool KlPrinterProperties::isMonochrome() const {
  // currentPrinter() does not open anything, so the answer is false until a printer is in use. The
  // setting colored_ has no influence.
  const PrinterContext* const printer = outputType_ == printerOutput ? currentPrinter() : nullptr;
  return printer && printer->capability(Capability::planes) == 1 &&
         printer->capability(Capability::bitsPerPixel) == 1 &&
         printer->capability(Capability::colors) == 2;
}

bool KlPrinterProperties::supportsAlpha() const {
  constexpr int alphaOfPixels = 2;
  if (outputType_ == printerOutput) {
    const PrinterContext* const printer = currentPrinter();
    return printer && printer->capability(Capability::blending) & alphaOfPixels;
  }
  constexpr std::array metafiles{emfOutput, dualEmfOutput, wmfOutput, placeableWmfOutput};
  // pageMode is masked out, so paged output counts like the plain type. Types with gradients count
  // as having alpha too.
  return supportsGradients() || std::ranges::count(metafiles, outputType_ & ~pageMode) > 0;
}

bool KlPrinterProperties::supportsGradients() const {
  constexpr int gradients = 16;
  if (outputType_ == printerOutput) {
    const PrinterContext* const printer = currentPrinter();
    return printer && printer->capability(Capability::blending) & gradients;
  }
  constexpr std::array types{jpegOutput, bmpOutput, tiffOutput,
                             gifOutput,  pngOutput, emfPlusOutput};
  return std::ranges::count(types, outputType_ & ~pageMode) > 0;
}

}  // namespace canvas
