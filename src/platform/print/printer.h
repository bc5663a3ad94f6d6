#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/graphics/device_context.h"

namespace platform {

// What a printer is told about a job. A value that is not set leaves the choice to the printer.
struct PrintSettings {
  enum Orientation : std::uint16_t { portrait = 1, landscape = 2 };
  enum Color : std::uint16_t { monochrome = 1, color = 2 };

  std::optional<std::uint16_t> orientation;
  std::optional<std::uint16_t> paper;  // by the numbers that callers use: 9 is A4, 1 is Letter
  std::optional<std::uint16_t> colorMode;

  bool operator==(const PrintSettings&) const = default;
};

// A printer of this machine.
struct Printer {
  std::u16string name;
  PrintSettings defaults;
  double dpi = 600;
  int unprintableMargin = 0;  // on each side, in 1/100 mm
  bool canColor = true;
  bool canBlend = true;  // alpha and gradients

  // `defaults`, changed by what is set in `wishes`; everything in the result is set.
  PrintSettings resolve(const PrintSettings& wishes) const;
};

// The printers of a configuration file; the first is the default. Without the file there is one
// printer, "PDF".
class Printers {
 public:
  explicit Printers(std::vector<Printer> printers) : printers_(std::move(printers)) {}
  // Throws std::runtime_error with the line that cannot be read.
  static Printers read(const std::filesystem::path& configuration);

  const std::vector<Printer>& all() const { return printers_; }
  const Printer* find(std::u16string_view name) const;  // null when unknown
  const Printer* defaultPrinter() const;                // null when there is none

 private:
  std::vector<Printer> printers_;
};

// A printer with the settings of a job. Drawing needs a PrintJob.
class PrinterContext final : public DeviceContext {
 public:
  PrinterContext(const Printer& printer, const PrintSettings& settings);

  const Printer& printer() const { return printer_; }
  const PrintSettings& settings() const { return settings_; }
  // In 1/100 mm, turned for landscape.
  Size sheet() const;

  Graphics* graphics() override { return graphics_; }
  int capability(Capability what) const override;

 private:
  friend class PrintJob;
  Printer printer_;
  PrintSettings settings_;
  Graphics* graphics_ = nullptr;  // of the running job
};

}  // namespace platform
