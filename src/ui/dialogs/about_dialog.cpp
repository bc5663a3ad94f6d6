/*
 * Shows a product's name, version and description one below the other.
 */
#include "ui/dialogs/about_dialog.h"

#include "platform/ui/controls/label.h"

namespace ui {

// The base is initialized first, so the caption is built before `product` is moved from.
KlBAAboutDialog::KlBAAboutDialog(const DialogContext& context, Product product)
    : KlBADialog(context, u"About " + product.name + u' ' + product.version, DialogId::about),
      product_(std::move(product)) {}

Layout KlBAAboutDialog::content() {
  return column(heading(product_.name), label(u"Version " + product_.version),
                label(product_.description));
}

}  // namespace ui
