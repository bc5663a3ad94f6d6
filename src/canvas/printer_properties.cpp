/*
 * Answers what drawing needs to know about an output: its margins side by side, and whether its
 * type takes transparency or gradients. The canvas margin is derived from the total margin, and
 * gradient support from alpha support, so a change to either of these two also reaches the answer
 * built on it.
 */
#include "canvas/printer_properties.h"

#include <algorithm>

#include "platform/print/printer.h"

namespace canvas {

KlPrinterProperties::KlPrinterProperties(foundation::KlSystem* system, std::int32_t outputType,
                                         const foundation::KlString& outputFileName)
    : system_(system), outputType_(outputType), outputFileName_(outputFileName) {}

KlPrinterProperties::~KlPrinterProperties() noexcept = default;

void KlPrinterProperties::resetToDefaults() {}

bool KlPrinterProperties::isEqual(const KlObject* other) const { return other == this; }

std::int32_t KlPrinterProperties::getTotalMarginWd(Side side, bool mirrored) {
  Side taken = side;
  // Only the chosen margin changes sides; the unprintable and reserved strips stay where the paper
  // has them.
  if (mirrored && side == Side::left) taken = Side::right;
  if (mirrored && side == Side::right) taken = Side::left;
  return std::max(unprintableMargins_[side] + reservedMargins_[side], margins_[taken]);
}

// With 500 unprintable, 200 reserved and a margin of 1500, the total is 1500 and the canvas keeps
// 1000.
std::int32_t KlPrinterProperties::getCanvasMarginWd(Side side, bool mirrored) {
  return std::max(reservedMargins_[side],
                  getTotalMarginWd(side, mirrored) - unprintableMargins_[side]);
}

std::int32_t KlPrinterProperties::getSheetWidthWd() { return 0; }
std::int32_t KlPrinterProperties::getSheetHeightWd() { return 0; }

bool KlPrinterProperties::isMonochrome() { return false; }

bool KlPrinterProperties::supportsAlpha() {
  constexpr std::int32_t types[] = {jpegOutput, bmpOutput, tiffOutput,    gifOutput,
                                    pngOutput,  emfOutput, emfPlusOutput, dualEmfOutput};
  return std::find(std::begin(types), std::end(types), outputType_) != std::end(types);
}

bool KlPrinterProperties::supportsGradients() {
  return supportsAlpha() && outputType_ != emfOutput && outputType_ != dualEmfOutput;
}

}  // namespace canvas
