#pragma once

#include <string>

namespace platform {
class Bitmap;
}

namespace app {

class RyBarView;

// The panes of a view with their scroll bars. A world view that floats over them is a window, which
// not every picture has.
enum class Windows { leftOut, shown };
platform::Bitmap paintPicture(RyBarView& view, Windows windows);
std::string packPng(const platform::Bitmap& picture);     // the bytes of the file
std::string renderPng(RyBarView& view, Windows windows);  // both

}  // namespace app
