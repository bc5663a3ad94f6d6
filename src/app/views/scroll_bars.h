#pragma once

#include "wrapper/view.h"

namespace platform {
class Bitmap;
}

// Scroll bars are flat: a track and a thumb, without arrows.
namespace app {

// Within the bar's place. It stays long enough to be taken hold of.
wrapper::Edges getThumb(const wrapper::GfPane::ScrollBar& bar, vocabulary::ScrollAxis axis);

// Between the ends of a pane's two bars.
void drawScrollCorner(platform::Bitmap& picture, wrapper::Edges horizontalBar,
                      wrapper::Edges verticalBar);
void drawScrollBar(platform::Bitmap& picture, const wrapper::GfPane::ScrollBar& bar,
                   vocabulary::ScrollAxis axis);

}  // namespace app
