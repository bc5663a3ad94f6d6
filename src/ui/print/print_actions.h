#pragma once

#include "app/print/chart_printer.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {

// Opens one of the dialogs, and keeps in the configuration what the user has changed. It answers
// whether the settings were confirmed, or the chart was printed or exported.
bool runPrintAction(const DialogContext& context, app::QuoPrintControl printer,
                    app::PrintDialog dialog);

}  // namespace ui
