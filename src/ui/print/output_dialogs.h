#pragma once

#include "platform/ui/controls/common/print_dialog.h"
#include "ui/print/print_session.h"

// The ways of a chart to a printer or into a file. Whatever fails is told in a message box.
namespace ui {

// False after Cancel. The extended print dialog has no such form, and answers that at once.
bool setUpPrinter(const PrintSession& session);

// The print dialog, which starts with that scope; the extended one offers the marked pages. The
// chosen printer is written to the layout. The answer has ranges only for the scope `pages`.
std::optional<PrintChoice> askWhatToPrint(const PrintSession& session, PrintChoice::Scope scope,
                                          const std::vector<PageRange>& marked = {});
// The chosen pages, or else all, and as many copies. The layout knows the rest of the choice.
bool printPages(const PrintSession& session, const PrintChoice& choice);

enum class ExportTypes { all, thatOfTheLayout };
// Asks for a file, and writes it. Only an integrating host keeps its type as the layout's output.
bool exportChart(const PrintSession& session, ExportTypes offered);

// The choice between printer, clipboard and files, for an integrating host.
bool chooseOutput(const PrintSession& session);

}  // namespace ui
