#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "canvas/geometry.h"
#include "canvas/output_type.h"
#include "foundation/core/object.h"
#include "foundation/core/text.h"
#include "platform/device_settings.h"

namespace foundation {
class KlSystem;
}

namespace platform {
class PrinterContext;
}

namespace canvas {

constexpr bool isBitmapOutput(std::int32_t type) {
  return (type >= jpegOutput && type <= gifOutput) || type == pngOutput;
}

// Where an output goes and on which sheets: printer, orientation, paper, margins, file. The page
// layout of a chart derives from it.
//
// Setters that change something call settingsChanged(), unless `quiet`; while automatic update is
// off, once for all of them. Nothing here throws: failures leave a message and answer 0, null or
// false. Lengths are in 1/100 mm of paper.
class KlPrinterProperties : public foundation::KlObject {
  KL_CLASS(1200, 1200)

 public:
  KlPrinterProperties(foundation::KlSystem* system, std::int32_t outputType,
                      const foundation::KlString& outputFileName = {});
  ~KlPrinterProperties() noexcept override;
  KlPrinterProperties(const KlPrinterProperties&) = delete;
  KlPrinterProperties& operator=(const KlPrinterProperties&) = delete;

  virtual void settingsChanged() {}
  virtual void resetToDefaults();
  bool isEqual(const foundation::KlObject* other) const override;
  void copyTo(KlPrinterProperties& target, bool quiet = false, bool marginsOnly = false) const;

  void setAutoUpdate(bool on);
  bool getAutoUpdate() const { return autoUpdate_; }
  void requestUpdate();

  foundation::KlSystem* getSystem() const { return system_; }
  std::int32_t getOutputType() const { return outputType_; }
  void setOutputType(std::int32_t type, bool quiet = false);
  static foundation::KlString getDefaultPrinterName();  // empty when there is no printer
  // Empty: the default printer.
  const foundation::KlString& getPrinterName() const { return printerName_; }
  void setPrinterName(const foundation::KlString& name, bool quiet = false);
  const foundation::KlString& getOutputFileName() const { return outputFileName_; }
  void setOutputFileName(const foundation::KlString& name, bool quiet = false);
  const foundation::KlString& getAuxiliaryText() const { return auxiliaryText_; }
  void setAuxiliaryText(const foundation::KlString& text, bool quiet = false);
  foundation::KlString documentName = "MIROVANT";  // of the print job
  // The size of bitmap files in pixels; −1: by the chart. A width below −50 is a resolution.
  SizeDv bitmapSize{-1, -1};

  static constexpr std::uint16_t byDriver = 65535;
  std::uint16_t getOrientation() const { return orientation_; }
  void setOrientation(std::uint16_t orientation, bool quiet = false);
  std::uint16_t getPaperSize() const { return paperSize_; }
  void setPaperSize(std::uint16_t paper, bool quiet = false);
  bool isColored() const { return colored_; }
  void setColored(bool on, bool quiet = false);
  int getCopies() const { return copies_; }  // of a print job

  // The printer, found on first use: null when there is none, or none is needed for this output.
  platform::PrinterContext* getPrinterDC();
  // The same as callers have it: by its handle, 0 for none. One that is handed in stays theirs.
  std::int64_t getPrinterHandle();
  void setPrinterHandle(std::int64_t handle);

  // What print dialogs exchange with the properties: the settings of the printer in use, nothing
  // without one, and its name with that of the output file, empty without one. A setting that is
  // left open is the printer's own.
  std::optional<platform::DeviceSettings> getDeviceSettings();
  void setDeviceSettings(const platform::DeviceSettings& settings, bool quiet = false);
  std::vector<std::byte> makeDeviceNames();
  void setDeviceNames(std::span<const std::byte> block, bool quiet = false);

  std::int32_t getMargin(Side side) const { return margins_[side]; }
  void setMargin(Side side, std::int32_t margin, bool quiet = false);
  // Beyond what the printer cannot print on.
  void setPrintableAreaMargin(Side side, std::int32_t margin, bool quiet = false);
  // Room for the texts of the page.
  void setReservedMargins(const Sides<std::int32_t>& margins) { reservedMargins_ = margins; }
  std::int32_t getUnprintableMargin(Side side);
  // From the edge of the sheet to the drawing, and from where the printer starts to print.
  std::int32_t getTotalMarginWd(Side side, bool mirrored = false);
  std::int32_t getCanvasMarginWd(Side side, bool mirrored = false);
  std::int32_t getSheetWidthWd();
  std::int32_t getSheetHeightWd();

  // Of the printer in use, or of the kind of file.
  bool isMonochrome() const;
  bool supportsAlpha() const;
  bool supportsGradients() const;

  const foundation::KlString& getErrorMessage() const { return errorMessage_; }

 protected:
  // For the settings of derived classes too.
  template <class T>
  void setValue(T& value, const T& newValue, bool quiet) {
    if (value == newValue) return;
    value = newValue;
    if (!quiet) requestUpdate();
  }

 private:
  struct Direction;  // across or down the sheet
  static const Direction across;
  static const Direction down;

  // For what the printer depends on.
  template <class T>
  void setDeviceValue(T& value, const T& newValue, bool quiet) {
    if (value == newValue) return;
    value = newValue;
    dropPrinter();
    if (!quiet) requestUpdate();
  }
  void dropPrinter();
  platform::PrinterContext* currentPrinter() const;
  void openPrinter();
  bool reportsFalseValues(const platform::PrinterContext& printer);
  bool hasPrintableArea(const platform::PrinterContext& printer);
  std::int32_t sheetLengthWd(const Direction& direction);
  Sides<std::int32_t> unprintableMargins(const platform::PrinterContext* printer) const;

  foundation::KlSystem* const system_;  // not held
  std::int32_t outputType_;
  foundation::KlString outputFileName_;
  foundation::KlString auxiliaryText_;
  foundation::KlString printerName_;
  std::uint16_t orientation_ = byDriver;
  std::uint16_t paperSize_ = byDriver;
  bool colored_ = true;
  int copies_ = 1;
  std::unique_ptr<platform::PrinterContext> ownPrinter_;
  std::int64_t outsidePrinter_ = 0;
  Sides<std::int32_t> reservedMargins_;
  static constexpr Sides<std::int32_t> defaultMargins{1500, 1000, 1000, 1000};
  Sides<std::int32_t> margins_ = defaultMargins;
  bool autoUpdate_ = true;
  bool updatePending_ = false;
  foundation::KlString errorMessage_;
};

}  // namespace canvas
