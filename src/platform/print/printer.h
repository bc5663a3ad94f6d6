#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/device_settings.h"
#include "platform/graphics/device_context.h"

namespace platform {

// A kind of sheet, by the number that callers use and by the name that spoolers know.
struct Paper {
  std::uint16_t number;
  std::string_view name;
  Size size;  // upright, in 1/100 mm

  static constexpr std::uint16_t ownSheet = 256;  // of a printer: not among these

  static std::span<const Paper> all();
  static const Paper* find(std::uint16_t number);  // null when unknown
  static const Paper* find(std::string_view name);
};

// A printer of this machine.
struct Printer {
  std::u16string name = {};
  DeviceSettings defaults{DeviceSettings::portrait, 9, DeviceSettings::color};
  double dpi = 600;
  int unprintableMargin = 0;  // on each side, in 1/100 mm
  Size ownSheet = {};         // of a plotter; upright, in 1/100 mm
  bool canColor = true;
  bool canBlend = true;     // alpha and gradients
  bool savesFiles = false;  // a dialog asks for the file

  // `defaults`, changed by those wishes that the printer can fulfil; everything is set.
  DeviceSettings resolve(const DeviceSettings& wishes) const;
  bool hasOwnSheet() const { return ownSheet != Size(); }
  // A paper as this printer has it; nothing for a number that it lacks.
  std::optional<Size> sheetOf(std::uint16_t paper) const;
  // What the spooler calls it: "A3", or "Custom.914x1500mm".
  std::string mediaOf(std::uint16_t paper) const;
};

// The printers of a configuration file; the first is the default. Each has a section:
//
//   [Plotter 2nd floor]
//   paper = A3                (A4; a sheet of its own as "914 x 1500", in millimetres)
//   orientation = landscape   (portrait)
//   color = no                (yes)
//   blending = no             (yes)
//   dpi = 1200                (600)
//   margin = 4.2              (0; on each side, in millimetres)
//
// Without the file there is one printer, "PDF", which saves files.
class Printers {
 public:
  explicit Printers(std::vector<Printer> printers) : printers_(std::move(printers)) {}
  // Throws std::runtime_error with the line that cannot be read.
  static Printers read(const std::filesystem::path& configuration);
  // Those of this machine: reads the file that GANTT_PRINTERS names in the environment, without it
  // /etc/gantt-printers.
  static Printers ofMachine();

  const std::vector<Printer>& all() const { return printers_; }
  const Printer* find(std::u16string_view name) const;  // null when unknown
  const Printer* defaultPrinter() const;                // null when there is none

 private:
  std::vector<Printer> printers_;
};

// A printer with the settings of a job. Drawing needs a PrintJob.
class PrinterContext final : public DeviceContext {
 public:
  PrinterContext(const Printer& printer, const DeviceSettings& settings);

  const Printer& printer() const { return printer_; }
  const DeviceSettings& settings() const { return settings_; }  // all are set
  Size sheet() const;                                           // in 1/100 mm, turned for landscape

  Graphics* graphics() override { return graphics_; }
  int capability(Capability what) const override;

 private:
  friend class PrintJob;
  Printer printer_;
  DeviceSettings settings_;
  Graphics* graphics_ = nullptr;  // of the running job
};

}  // namespace platform
