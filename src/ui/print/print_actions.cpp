/*
 * Opens the chosen print dialog within the printer's runDialog(), which supplies the host context
 * that the session is built from. The answer of the dialog comes back through a captured variable,
 * as the result of runDialog() is only compared with the code for a missing printer.
 */
#include "ui/print/print_actions.h"

#include "ui/print/output_dialogs.h"
#include "ui/print/page_setup_dialog.h"
#include "ui/print/preview_dialog.h"

namespace ui {
namespace {

bool openDialogOf(const PrintSession& session, app::PrintDialog dialog) {
  switch (dialog) {
    case app::PrintDialog::printerSetup:
      return setUpPrinter(session);
    case app::PrintDialog::print: {
      const std::optional<PrintChoice> choice = askWhatToPrint(session, PrintChoice::Scope::all);
      // Without a choice nothing is printed, and the answer is false.
      return choice && printPages(session, *choice);
    }
    case app::PrintDialog::preview: {
      PreviewDialog preview(session);
      preview.doModalWithFont();
      return preview.hasPrinted();
    }
    case app::PrintDialog::pageSetup:
      return PageSetupDialog(session).doModalWithFont();
    case app::PrintDialog::exportGraphic:
      // The export shares the return after the switch, so every path has an answer.
      break;
  }
  return exportChart(session, ExportTypes::all);
}

}  // namespace

bool runPrintAction(const DialogContext& context, app::QuoPrintControl printer,
                    app::PrintDialog dialog) {
  // It stays false if the callback is not run.
  bool done = false;
  const int result =
      printer.runDialog(dialog, context.view, [&](const app::PrintDialogContext& host) {
        done = openDialogOf({context, printer, printer.engineChart(), host}, dialog);
      });
  if (result == app::QuoPrintControl::kNoPrinterForDialog) {
    showMessage(context.desktop, PrintText::noPrinter.builtIn);
  }
  return done;
}

}  // namespace ui
