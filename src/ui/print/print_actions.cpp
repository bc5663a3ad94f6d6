#include "ui/print/print_actions.h"

#include "app/print/print_actions.h"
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
      break;
  }
  return exportChart(session, ExportTypes::all);
}

}  // namespace

bool runPrintAction(const DialogContext& context, app::RyPrintControl& print,
                    app::RyBarChart& chart, app::PrintDialog dialog) {
  auto& printer = dynamic_cast<app::QuoPrintControl&>(*print.getPrintObject());
  const auto isColored = [&] { return printer.pageLayout().get(PageLayoutAttr::colored); };
  bool done = false;
  std::optional<app::PrintColors> chosenColors;  // the settings that are taken over lack them

  const app::Restore former(printer.showDialog);
  printer.showDialog = [&](wrapper::GfChart& engineChart, app::PrintDialog which,
                           const app::PrintDialogContext& host) {
    const bool wasColored = isColored();
    done = openDialogOf({context, printer, engineChart, host}, which);
    if (isColored() == wasColored) return;
    chosenColors = wasColored ? app::PrintColors::blackAndWhite : app::PrintColors::color;
  };
  const int result = app::PrintActions(print, chart).runDialog(dialog, context.view);
  if (result == app::PrintObject::kNoPrinterForDialog) {
    showMessage(context.desktop, PrintText::noPrinter.builtIn);
  }
  if (chosenColors) {
    print.setPrintControlAttribute(app::PrintAttribute::colorMode, static_cast<int>(*chosenColors));
  }
  return done;
}

}  // namespace ui
