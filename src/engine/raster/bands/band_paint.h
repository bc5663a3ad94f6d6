#pragma once

#include "engine/raster/bands/band.h"

// What is painted of a band itself, across the whole raster.
namespace engine {

constexpr int32_t widestUnfilledBand = 2;  // an empty band may be this wide

// `alternate`: in the colour of every second row.
void drawBackground(YcView& view, const YcBand& band, bool alternate);
void drawSeparators(YcView& view, const YcBand& band);
// These two are for screens only.
void drawMarking(YcView& view, const YcBand& band);
void drawPageBreak(YcView& view, const YcBand& band);
// Its outline and its margins, for finding faults.
void drawDebugFrame(YcView& view, const YcBand& band);

}  // namespace engine
