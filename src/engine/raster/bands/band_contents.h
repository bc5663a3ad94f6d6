#pragma once

#include "engine/raster/bands/band.h"

// What the kinds of band have in common in their dealings with objects.
namespace engine {

// A box or an area that lies in another band, and only spans this one.
bool isGuestIn(const YcBand& band, const YcGraphObject& object);

Hit hitOf(YcGraphObject& object, const RectWd& rect);

// Draws an object of a band, if the view shows its cross band and it reaches into `painted`.
// `visible` runs along the band.
void drawIfVisible(YcView& view, YcBand& band, YcGraphObject& object, const RectWd& painted,
                   Span visible);

// A row of a table asks for no width itself. Its last column lets it size all of them, if its
// format is one that does. False for all other objects.
bool sizeColumnsByTableRow(YcBand& column, const YcGraphObject& object);

// A column of a bar chart is about to get another width: the table rows that span it are fitted to
// that, since their texts may need other numbers of lines.
void refitTableRows(YcBand& column, int32_t width);

}  // namespace engine
