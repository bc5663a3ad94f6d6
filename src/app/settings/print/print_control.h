#pragma once

#include <optional>
#include <type_traits>

#include "app/engine_names.h"
#include "app/settings/print/print_settings.h"
#include "wrapper/printing.h"

namespace app {

class RyGlobalDataHolder;

// The print settings of a control. They live in the configuration; a page layout gets them before
// something is printed, and gives back what a dialog has changed there.
class RyPrintControl {
 public:
  static constexpr TextView kDefaultFile = u"ycprint.ini";
  static constexpr TextView kDefaultSection = u"ycprint";

  explicit RyPrintControl(RyGlobalDataHolder& holder);
  ~RyPrintControl();

  // As the configuration has them now; options of the dialogs for which it has no key are as the
  // user left them. The second one asks the printer for margins and orientation that nobody has
  // given.
  PrintSettings stored();
  PrintSettings storedOrOfPrinter();
  template <class T>
  void set(PrintSetting<T> PrintSettings::*setting, const std::type_identity_t<T>& value) {
    PrintSettings given;
    given.*setting = {value, true};
    store(given);
  }

  // For the dates in the dialogs, such as "DD.MM.YYYY".
  const Text& getDateFormat() const { return dateFormat_; }
  void setDateFormat(TextView format);
  Text documentName;  // of what is printed; empty for the caption of the control

  // What is printed with now. A dialog changes both, and the chart has the layout meanwhile.
  PrintSettings& settings() { return settings_; }
  GfPageLayout& pageLayout() { return device().layout; }
  GfPrinter& printer() { return device().printer; }

  // Brings these up to date, unless a dialog is open, which has what the user has changed.
  void synchronizeSettings();
  // The next time nothing counts as up to date: printers come and go.
  void expectOtherDevice() { isUpToDate_ = false; }
  // Stores them in place of those of the configuration.
  void takeOverSettings();
  [[nodiscard]] Restore<bool> openDialog() { return Restore(isInDialog_, true); }
  bool isInDialog() const { return isInDialog_; }
  // While pages are laid out or printed, whatever changes the chart belongs to that.
  [[nodiscard]] Restore<bool> beginWork() { return Restore(isAtWork_, true); }
  bool isAtWork() const { return isAtWork_; }

  // The same for a host, as a settingLine for each key or in a file of its own. Without that file
  // or section, the layout has its defaults afterwards. Writing answers Result::deviceFailed, and
  // leaves the file as it was, when it can't be written.
  void setSettings(TextView lines);
  Text getSettings();
  void pcReadSettings(TextView file = kDefaultFile, TextView section = kDefaultSection);
  int pcWriteSettings(TextView file = kDefaultFile, TextView section = kDefaultSection);

 private:
  // One object of the engine: only as a page layout it takes all attributes.
  struct Device {
    explicit Device(GfClient& client) : printer(client), layout(client, printer.getHandle()) {}
    GfPrinter printer;
    GfPageLayout layout;
  };

  Device& device();
  void store(const PrintSettings& given);
  void bringOntoPage();

  RyGlobalDataHolder& holder_;
  std::optional<Device> device_;  // only a control that prints gets one
  PrintSettings settings_;
  Text dateFormat_;
  bool isUpToDate_ = false;
  bool isInDialog_ = false;
  bool isAtWork_ = false;
};

}  // namespace app
