/*
 * Fills a class factory with the means to create format objects by class id. Plain classes go in
 * under their own id through addFormatClasses, some go in under an id named here, and shapes whose
 * id depends on their form go through addShapes. Nothing is created for keeps.
 */
#include "engine/formats/classes.h"

#include "engine/formats/combined_highlight.h"
#include "engine/formats/fields/legend_field.h"
#include "engine/formats/fields/symbol_field.h"
#include "engine/formats/fields/text_field.h"
#include "engine/formats/shapes/rectangular.h"
#include "engine/formats/shapes/rounded.h"
#include "engine/formats/shapes/triangles.h"
#include "engine/formats/shared_format.h"
#include "engine/formats/table_format.h"

namespace engine {
namespace {

template <class... Classes>
void addFormatClasses(ClassFactory& factory) {
  (factory.add<Classes>(), ...);
}

// For the classes whose id also tells their form or direction.
template <FrameShape... types>
void addShapes(ClassFactory& factory) {
  (factory.add(createFrameShape(types)->isA(),
               [](KlSystem*) -> Ref<KlObject> { return createFrameShape(types); }),
   ...);
}

}  // namespace

void registerFormatClasses(ClassFactory& factory) {
  addFormatClasses<YcHilite, YcCombiHilite>(factory);
  addFormatClasses<YcNodeFormat, YcBoxFormat, YcTableFormat>(factory);
  addFormatClasses<YcFormatTemplate, YcFormatInstance, YcFormatDCChangeFunctor>(factory);
  // These two name their storedId, so they do not go through addFormatClasses.
  factory.add<YcNodeFormatOriginal>(YcNodeFormatOriginal::storedId);
  factory.add<YcNodeFormatCopy>(YcNodeFormatCopy::storedId);
  // A second entry for a class added above, so that its old id leads to it as well.
  factory.add<YcFormatDCChangeFunctor>(YcFormatDCChangeFunctor::oldClassId);

  addFormatClasses<YcFmtContainer, YcFramePartition, YcFmtFiller>(factory);
  addFormatClasses<YcTextField, YcSymbolField, YcGaugeField, YcLegendNodeField>(factory);

  addFormatClasses<YcNoShape, YcRectShape, YcFileShape, YcListingShape, YcRhombusShape>(factory);
  addFormatClasses<YcRoundedShape, YcArc, YcIfShape, YcParallelogram, YcTriangleLeft>(factory);
  using enum FrameShape;
  // One sample of each shape is made just to ask for its id. The creator captures nothing, since
  // the form is a template argument, and makes a new shape on each call.
  addShapes<circle, ellipse, arrowLeft, arrowRight>(factory);
  addShapes<triangleUp, triangleDown, triangleLeft, triangleRight>(factory);
}

}  // namespace engine
