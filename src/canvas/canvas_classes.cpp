/*
 * Adds KlFont, KlInclGraphic and KlUserSymbol to the factory it is given and keeps no state
 * itself.
 */
#include "canvas/canvas_classes.h"

#include "canvas/font.h"
#include "canvas/pictures/included_graphic.h"
#include "canvas/symbols/user_symbol.h"

namespace canvas {

void registerCanvasClasses(foundation::ClassFactory& factory) {
  factory.add<KlFont>();
  factory.add<KlInclGraphic>();
  factory.add<KlUserSymbol>();
}

}  // namespace canvas
