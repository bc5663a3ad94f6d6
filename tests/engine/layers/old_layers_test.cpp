/*
 * Checks that layers can still be read from old files, whose list of numbers grew over the years.
 * The version date decides which numbers are expected; the layer is read from a made-up file and
 * its fields are compared. It also checks which old class numbers the factory accepts.
 */
#include <gtest/gtest.h>

#include "engine/layers/classes.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_object.h"
#include "foundation/core/error.h"
#include "foundation/core/factory.h"
#include "support/old_file.h"

namespace engine {
namespace {

TEST(OldLayers, HoldTheFieldsOfTheirDate) {
  constexpr auto date = Archive::encodeVersionDate;
  // What all files have since the middle of 1998: from the kind to the completion.
  const std::deque<int32_t> common{1, 300, -20, 4, 5, 2, 7, -1, 0, 900, 0, 250, 1, 112, 0, 0, 6, 1};
  // The first two dates are neighbours: from 1 October 1998 a number for the continuation follows,
  // and before that the layer leaves it to the chart. Later a 3 joins the start field 4, which
  // makes 3 * 10000 + 4 = 30004.
  const struct {
    int32_t date;
    std::deque<int32_t> further;
    Continuation continuation;
    int startDateField;
    LayerShape shape;
  } cases[] = {
      {date(30, 9, 1998), {}, Continuation::byChart, 4, LayerShape::rectangle},
      {date(1, 10, 1998), {1}, Continuation::on, 4, LayerShape::rectangle},
      {date(10, 12, 1998), {0, 3, 0, 0, 0}, Continuation::off, 30004, LayerShape::rectangle},
      {date(19, 7, 2000), {0, 0, 0, 0, 0, 1, 5}, Continuation::off, 4, LayerShape::triangleRight},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.date);
    support::OldFile file(c.date, common);
    file.numbers.insert(file.numbers.end(), c.further.begin(), c.further.end());
    Local<YcLayerDef> layer(nullptr);
    layer.readFrom(file);
    // No number may be left over, or whatever follows the layer in a file would be read from the
    // wrong place.
    EXPECT_TRUE(file.numbers.empty());
    EXPECT_EQ(layer.nonWorkShape, NonWorkShape::rectangle);
    EXPECT_EQ(layer.continuationSymbols, c.continuation);
    EXPECT_EQ(layer.startDateField.number(), c.startDateField);
    EXPECT_EQ(layer.shape, c.shape);
  }
}

TEST(OldLayers, HadAClassForEachKind) {
  ClassFactory factory;
  registerLayerClasses(factory);
  // Number 2303 now yields the common layer class, while 2311 is not registered and throws.
  EXPECT_EQ(factory.getNewObject(2303, nullptr)->isA(), YcLayerObj::classId);
  EXPECT_THROW(factory.getNewObject(2311, nullptr), KlError);
}

}  // namespace
}  // namespace engine
