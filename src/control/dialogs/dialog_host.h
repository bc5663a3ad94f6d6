#pragma once

#include "control/gantt/session.h"
#include "ui/controls/dialog/dialog.h"

namespace gantt::detail {

inline constexpr TextView kProductName = u"Gantt Control";

// What the dialogs of a YcGantt have in common. It outlasts a new configuration.
struct DialogHost {
  controls::Desktop desktop;
  std::filesystem::path fileFolder;
  std::string chartPicture;  // a PNG, while pages are printed; many may wait for their turn then
  Text knownClipboard;       // what the user's own has as well
};

// A member of YcGantt that opens a dialog is one of these. False at once without an input source.
bool callDialog(const YcGantt& gantt,
                const std::function<bool(ActXBaseControl&, const ui::DialogContext&)>& run);
bool hasInputSource(ActXBaseControl& control);
// The same within a call, for dialogs that the chart itself opens.
bool runDialog(ActXBaseControl& control,
               const std::function<bool(ActXBaseControl&, const ui::DialogContext&)>& run);

}  // namespace gantt::detail
