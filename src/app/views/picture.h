#pragma once

#include <string>

namespace platform {
class Bitmap;
}

namespace app {

class RyBarView;

// The panes of a view with their scroll bars.
platform::Bitmap paintPicture(RyBarView& view);
std::string packPng(const platform::Bitmap& picture);  // the bytes of the file
std::string renderPng(RyBarView& view);                // both

}  // namespace app
