#pragma once

#include "app/interaction/lines/line_drag.h"

// The drags on scales. Each function answers null where there is no section to be changed.
namespace app {

struct HistogramInView;

// The start stays between those of its neighbours.
std::unique_ptr<Drag> beginSectionStartDrag(RyMouseHandler& mouse, const MouseInput& press,
                                            const GfSection& section);

// The date under the press follows the pointer. The start of its section stays where it is, or if
// that is out of sight, the date at the left edge of the pane.
std::unique_ptr<Drag> beginTimeUnitDrag(RyMouseHandler& mouse, const MouseInput& press);

// The same for a value, with the histogram's bottom staying. The actions at the two ends of the
// scale only ask the application, and change nothing.
std::unique_ptr<Drag> beginNumericUnitDrag(RyMouseHandler& mouse, Action action,
                                           const MouseInput& press, const HistogramInView& shown);

}  // namespace app
