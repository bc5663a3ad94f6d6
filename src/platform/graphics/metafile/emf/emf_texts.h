#pragma once

#include "platform/graphics/metafile/emf/emf_file.h"
#include "platform/graphics/metafile/gdi_player.h"

namespace platform {

// Draws the text of a record `textOut`, `textOutAnsi` or `smallTextOut`.
void drawEmfText(const EmfEntry& record, GdiPlayer& player);

}  // namespace platform
