#pragma once

#include <functional>
#include <span>

#include "app/base/elements/element_usage.h"

namespace app {

class RyHandler;
class RyMultiProject;

// Looks for a user of an element in all of a document, or renames every reference to it: in the
// nodes, the settings, the charts and the elements of all handlers. A check that finds one leaves
// the reason as the holder's last usage message, and shows it if asked to. Some handlers can be
// left out.
void handleRefElementUsage(RyMultiProject& project, KlBAElementUsageDescriptor& descriptor,
                           bool showMessage = false, std::span<const RyHandler* const> except = {});

// Meanwhile all references to fields are kept as "Table:Field", which can be looked for and
// renamed. Afterwards the ID of the nodes is made of the key that their table has then.
void withFieldsByName(RyMultiProject& project, const std::function<void()>& work);

}  // namespace app
