#pragma once

#include "app/base/elements/element_usage.h"
#include "app/elements/engine_copies.h"

namespace app {

// What a map turns the text of a data field into. All but the first are the subtypes of maps.
enum class MapKind {
  colorWithAlpha = -2,  // through a colour map too
  color = 1,            // opaque
  layerSymbol = 2,
  pattern = 3,
  symbol = 5,
  text = 6,
  graphicsFile = 7,
  font = 8,
  millimeter = 9,
  number = 10,
};

// One property of an engine object that comes from a field of each record.
struct DataBinding {
  enum class Source {
    mappedField,
    mappedFieldOrItsText,   // where the map gives nothing
    mappedFieldOrOpenText,  // the same, but only the name of a picture that visitors may see
    groupTitle,             // the number of the field that holds it; there is no map
  };

  MapKind kind;
  ElementReferencingStruct map;  // where the attribute names the map
  EngineProperty property;
  Source source = Source::mappedField;
  int dataField = -1;
};

}  // namespace app
