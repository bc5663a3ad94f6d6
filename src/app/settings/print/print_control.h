#pragma once

#include <cstdint>
#include <memory>

#include "app/engine_names.h"
#include "app/settings/print/print_attributes.h"
#include "vocabulary/page_kinds.h"

namespace app {

class PrintObject;
class RyGlobalDataHolder;

// The print settings of a control; app/print/print_actions.h uses them. They live in the
// configuration and nowhere else; the print object gets them when they have changed.
class RyPrintControl {
 public:
  explicit RyPrintControl(RyGlobalDataHolder& holder);
  ~RyPrintControl();

  // In place of the former one; null for none.
  void attach(std::unique_ptr<PrintObject> printObject);
  PrintObject* getPrintObject() const { return printObject_.get(); }

  // In a form that it doesn't have, an attribute reads as empty or 0 and isn't set. Margins and
  // orientation that aren't set are the printer's; without a print object 0 and portrait.
  Text getPrintControlStringAttribute(PrintAttribute id);
  bool getPrintControlBoolAttribute(PrintAttribute id);
  int getPrintControlLongAttribute(PrintAttribute id);
  double getPrintControlDoubleAttribute(PrintAttribute id);
  void setPrintControlAttribute(PrintAttribute id, TextView text);
  void setPrintControlAttribute(PrintAttribute id, const char16_t* text) {
    setPrintControlAttribute(id, TextView(text));
  }
  void setPrintControlAttribute(PrintAttribute id, bool flag);
  void setPrintControlAttribute(PrintAttribute id, int number);
  void setPrintControlAttribute(PrintAttribute id, double real);

  // Hands the settings to the print object as they read here, if they have changed.
  void synchronizeSettings();
  // The next time they count as changed: the print object has got another device.
  void expectOtherDevice() { settingsChanged_ = true; }
  // Stores the print object's settings in place of those of the configuration.
  void takeOverSettings();
  // While the answer lives, a dialog is open, and the print object has what the user has changed.
  [[nodiscard]] Restore<bool> openDialog() { return Restore(isInDialog_, true); }
  bool isInDialog() const { return isInDialog_; }

  // A margin as a number and as its stored text, which has one decimal at most.
  static Text marginToText(int margin);
  static int textToMargin(TextView text);

 private:
  Text read(TextView key);
  void write(TextView key, TextView value);
  void remove(TextView key);
  Text settingsAsLines();
  Text valuesAsTheyRead();
  GfPageLayout* currentPageLayout();
  PrintScaling getScaling();
  PageOrientation getOrientation();

  RyGlobalDataHolder& holder_;
  std::unique_ptr<PrintObject> printObject_;
  Text documentName_;
  Text dateFormat_;
  bool settingsChanged_ = true;
  bool isInDialog_ = false;
};

}  // namespace app
