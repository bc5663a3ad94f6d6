#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/metafile/emf/emf_file.h"
#include "platform/graphics/metafile/gdi_player.h"

namespace platform {

// The bitmap of a record, of which `places` tells where its head and its pixels lie. Empty when
// there is none. `alpha`: its colours are multiplied by it.
Bitmap readEmfPicture(const EmfEntry& record, ByteReader& places, bool alpha = false);

// Draws the bitmap of a record, or what stands for one.
void drawEmfPicture(const EmfEntry& record, GdiPlayer& player);

}  // namespace platform
