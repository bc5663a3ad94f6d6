#pragma once

#include "engine/graph/graph_object.h"
#include "engine/raster/bands/band.h"

// What the kinds of band have in common in their dealings with objects.
namespace engine {

// Not so ports and free containers: they have places of their own, and cannot be told of a band.
bool canLieInBands(const YcGraphObject& object);

// Tells the object of its new band, which its place there depends on, and has `list` put it there.
// An object that a band doesn't list would never hear of the band's end.
template <class List>
void enter(YcBand& band, YcGraphObject& object, const List& list) {
  try {
    object.setBand(band);
    list();
  } catch (...) {
    object.clearBand(band);
    throw;
  }
}

// An object that a band holds, but neither draws nor finds: a frame, a link section that the chart
// draws by its priority, and a box or an area that lies in another band and only spans this one.
bool isGuestIn(const YcBand& band, const YcGraphObject& object);

Hit hitOf(YcGraphObject& object, const RectWd& rect);

// Draws an object of a band, if the view shows its cross band and it reaches into `painted`.
// `visible` runs along the band.
void drawIfVisible(YcView& view, YcBand& band, YcGraphObject& object, const RectWd& painted,
                   Span visible);

// A row of a table asks for no width of its columns. But if its format sizes them, it does so
// when its last column is measured, and undoes what other rows have done.
bool isTableRowIn(const YcBand& column, const YcGraphObject& object);
bool sizesColumnsFrom(const YcBand& column, const YcGraphObject& object);
void sizeColumnsBy(const YcGraphObject& tableRow);

// A column of a bar chart is about to get another width: the table rows that span it are fitted to
// that, since their texts may need other numbers of lines.
void refitTableRows(YcBand& column, int32_t width);

}  // namespace engine
