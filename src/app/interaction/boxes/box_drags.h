#pragma once

#include <memory>

#include "app/interaction/base/drag.h"
#include "vocabulary/marking.h"

// The drags of boxes. Each writes its change before the application is asked about it.
namespace app {

// A box that is not anchored stays within the diagram.
std::unique_ptr<Drag> beginBoxMove(RyMouseHandler& mouse, const MouseInput& press,
                                   RyObjectContainer& box);
std::unique_ptr<Drag> beginBoxResizing(RyMouseHandler& mouse, Action action,
                                       const MouseInput& press, RyObjectContainer& box,
                                       HotRegion zone);
// A release on a bar anchors the box to that node, where it stands; on its anchor it frees it.
std::unique_ptr<Drag> beginBoxAnchoring(RyMouseHandler& mouse, const MouseInput& press,
                                        RyObjectContainer& box);
std::unique_ptr<Drag> beginBoxCreation(RyMouseHandler& mouse, const MouseInput& press);

}  // namespace app
