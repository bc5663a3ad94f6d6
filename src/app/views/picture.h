#pragma once

#include <string>

namespace app {

class RyBarView;

// The panes of a view with their scroll bars, as the bytes of a PNG file.
std::string renderPng(RyBarView& view);

}  // namespace app
