#pragma once

#include "app/base/elements/element_usage.h"

namespace app {

class RyMultiProject;

// Looks for a user of an element in all of a document, or renames every reference to it: in the
// nodes, the settings, the charts and the elements of all handlers. A check that finds one leaves
// the reason as the holder's last usage message, and shows it if asked to.
void handleRefElementUsage(RyMultiProject& project, KlBAElementUsageDescriptor& descriptor,
                           bool showMessage = false);

}  // namespace app
