#pragma once

#include "app/settings/print/print_object.h"
#include "ui/controls/dialog/dialog.h"

namespace app {
class RyBarChart;
class RyPrintControl;
}  // namespace app

namespace ui {

// Opens one of the dialogs, and keeps in the configuration what the user has changed. It answers
// whether the settings were confirmed, or the chart was printed or exported. `print` must have a
// QuoPrintControl as its print object.
bool runPrintAction(const DialogContext& context, app::RyPrintControl& print,
                    app::RyBarChart& chart, app::PrintDialog dialog);

}  // namespace ui
