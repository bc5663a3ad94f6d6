#pragma once

#include "app/appearance/boxes/box_handler.h"
#include "vocabulary/marking.h"

// What taking hold of a box, and pulling at it, comes to.
namespace app {

// The engine cuts a box into six rows and columns of regions, which count from 1; the outer ones
// are its edges.
HotRegion zoneOfRegion(int region);

// The part of a box that acts when this one is under the pointer: a box that can't be resized in
// some direction is moved there, if it can be moved at all.
HotRegion effectiveZone(HotRegion zone, int resizing, bool isMoveable);

// A box is a whole number of text lines high, from one to kMostBoxLines. All in one unit.
int linesForHeight(int32_t height, const BoxLimits& limits);

// The box when a zone at its edge has been pulled to the pointer. The opposite edges stay; beyond
// them it folds over.
BoxPlacement pullBox(const BoxArea& box, HotRegion zone, Point pointer, const BoxLimits& limits);

}  // namespace app
