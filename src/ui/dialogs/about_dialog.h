/*
 * Declares a dialog that shows the product texts its caller passes in, and whose only button is
 * OK.
 */
#pragma once

#include "ui/controls/dialog/dialog.h"

namespace ui {

class KlBAAboutDialog final : public KlBADialog {
 public:
  struct Product {
    Text name;
    Text version;
    Text description;
  };
  KlBAAboutDialog(const DialogContext& context, Product product);

 private:
  Layout content() override;
  std::vector<Layout> buttons() override { return {okButton()}; }

  Product product_;
};

}  // namespace ui
