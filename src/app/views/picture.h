#pragma once

#include <string>

#include "app/views/pane_layout.h"
#include "platform/graphics/bitmap.h"
#include "platform/graphics/graphics.h"

namespace app {

class RyBarView;

// A chart that runs from right to left is laid out as any other, and its pictures are mirrored.
bool isMirrored(const RyBarView& view);
// Turns left and right round in an area.
void mirrorWithin(platform::Graphics& graphics, const PixelArea& area);

// A black one with the view's pixel ratio, or a smaller one for a side that would get too long.
platform::Bitmap makePicture(const RyBarView& view, PixelSize size);
// The panes of a view with their scroll bars. A world view that floats over them is a window, which
// not every picture has.
enum class Windows { leftOut, shown };
platform::Bitmap paintPicture(RyBarView& view, Windows windows);
// The bytes of the file. The part lies within the picture.
std::string packPng(const platform::Bitmap& picture, const platform::Rect& part);
std::string renderPng(RyBarView& view, Windows windows);  // both

}  // namespace app
