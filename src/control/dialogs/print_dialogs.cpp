// The members of YcGantt that open the dialogs for printing and export.

#include "control/dialogs/dialog_host.h"
#include "control/print/printing.h"
#include "ui/print/print_actions.h"

namespace gantt {

using namespace detail;

namespace {

// The way of all the members below, which differ only in the dialog they name. The lambda may
// capture by reference because callDialog runs it before returning. The answer is that of the
// print action, or false without an input source.
bool openForPrinting(const YcGantt& gantt, app::PrintDialog dialog) {
  return callDialog(gantt, [&](ActXBaseControl& control, const ui::DialogContext& context) {
    return ui::runPrintAction(context, printerOf(control), dialog);
  });
}

}  // namespace

bool YcGantt::OpenPrinterSetup() { return openForPrinting(*this, app::PrintDialog::printerSetup); }
bool YcGantt::OpenPageSetup() { return openForPrinting(*this, app::PrintDialog::pageSetup); }
bool YcGantt::OpenPrintDialog() { return openForPrinting(*this, app::PrintDialog::print); }
bool YcGantt::OpenPrintPreview() { return openForPrinting(*this, app::PrintDialog::preview); }
bool YcGantt::OpenExportDialog() { return openForPrinting(*this, app::PrintDialog::exportGraphic); }

}  // namespace gantt
