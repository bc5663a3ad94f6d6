#pragma once

#include <cairo.h>

#include "platform/graphics/text/text_layout.h"

namespace platform {

// Draws a text with the context's colour and matrix. In documents it stays a text that can be
// searched and copied, in whichever direction it runs.
void showText(cairo_t* context, const TextLayout& layout);

}  // namespace platform
