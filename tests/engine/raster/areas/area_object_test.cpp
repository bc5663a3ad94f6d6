#include "engine/raster/areas/area_object.h"

#include <gtest/gtest.h>

#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/annotation.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "foundation/error_code.h"
#include "support/grid_scene.h"

namespace engine {
namespace {

struct AreaObjectTest : testing::Test, support::GridScene {
  KlSystem* const system = &client.system();
  YcRaster& raster = chart.getRaster();
  YcAreaObject& cell = *addNode(1, 1).getCompoundObject();  // from (1300, 1400) to (1700, 1600)
  YcHilite& hilite = client.engineObject<YcHilite>(handle.create<HighlightAttr>());

  uint32_t colorOfCell() { return paint().rgbAt(1500 / pixel, 1480 / pixel); }
};

TEST_F(AreaObjectTest, ACellLiesAtTheCrossingOfItsBands) {
  EXPECT_EQ(cell.getBoundingBox(), (RectWd{1300, 1400, 1700, 1600}));
  cell.setOwner(&hilite);
  EXPECT_TRUE(cell.identify({1700, 1600, 1800, 1700})) << "touching is enough";

  static_cast<YcGraphObjBand*>(rows[1])->setAlignment(BandAlignment::start);
  EXPECT_EQ(cell.getHalfExtents(), (Sides<int32_t>{200, 0, 200, 200}));
  cell.setSuppressed(true);
  EXPECT_EQ(cell.getBoundingBox(), (RectWd{1498, 1498, 1502, 1502}));
  columns[1]->setOccupancy(Occupancy::hidden);
  EXPECT_EQ(cell.getBoundingBox(), (RectWd{0, 1498, 0, 1502}));
}

TEST_F(AreaObjectTest, FieldsKeepColoursAndMarksUntilTheFormatChanges) {
  cell.setFieldColor(cell.getHilite()->getFillColor(0), u"00");
  EXPECT_EQ(cell.getFieldColor(u"00"), 0) << "it has that colour anyway";
  cell.setFieldColor(Color::red, u"00");
  EXPECT_EQ(colorOfCell(), 0xFF0000u);
  EXPECT_EQ(errorOf([&] { cell.setFieldColor(Color::red, u"01"); }), Result::unknownField);
  EXPECT_EQ(errorOf([&] { cell.setActiveField(MarkType::halo, u"00"); }), Result::outOfRange);

  cell.setActiveField(MarkType::byFormat, u"00");
  EXPECT_EQ(cell.getActiveFieldMark().type, cell.getFormat()->getField(u"00")->markType);
  cell.getFormat()->setLayoutDef(u"[[$01]]");
  EXPECT_EQ(cell.getActiveField(), nullptr);
  paint();

  cell.setFormat(&format(FormatKind::node, 400, 200), true);
  EXPECT_EQ(cell.getFieldColor(u"00"), Color::red);
  cell.setFormat(&format(FormatKind::node, 400, 200));
  EXPECT_EQ(cell.getFieldColor(u"00"), 0);
  EXPECT_EQ(cell.getFieldMarkType(u"00"), MarkType::none);
}

TEST_F(AreaObjectTest, MarksChangeColoursForOneDrawing) {
  cell.addHilite(&hilite);
  cell.setFieldMarkType(MarkType::shaded, u"00");
  for (const auto& [fill, shade] :
       {std::pair(Color::black, 0x3E3E3Eu), {Color::white, 0xDBDBDBu}}) {
    hilite.values.fill[0].index = fill;
    EXPECT_EQ(colorOfCell(), shade);
  }
  cell.setFieldMarkType(MarkType::none, u"00");
  chart.settings.markingColor = Color::blue;
  cell.setMarkType(MarkType::color);
  EXPECT_EQ(colorOfCell(), 0x0000FFu);
  EXPECT_EQ(hilite.values.fill[0].index, Color::white);
}

TEST_F(AreaObjectTest, AHighlightIsThereOnceAndABlinkingOneLeavesNothingBehind) {
  cell.addHilite(&hilite);
  EXPECT_EQ(errorOf([&] { cell.addHilite(&hilite); }), Result::highlightAssigned);
  const auto blinking = make<YcHilite>(system);
  EXPECT_EQ(errorOf([&] { cell.removeHilite(blinking.get()); }), Result::highlightNotAssigned);

  cell.setBlinkHilite(blinking.get());
  cell.blinkOn();
  cell.blinkOn();
  EXPECT_TRUE(cell.getHilite()->containsComponent(blinking.get()));
  cell.setBlinkHilite(make<YcHilite>(system).get());
  EXPECT_EQ(cell.getHilite(), &hilite);
  EXPECT_FALSE(blinking->isUsed());
}

TEST_F(AreaObjectTest, ABandObjectSpansItsBandsOrWhatItsFormatNeeds) {
  const auto object = make<YcBandObj>(system, columns[1], columns[1]);
  object->setFormat(&format(FormatKind::box, 1500, 300));
  raster.insertGraphObject(*object, rows[2]);
  EXPECT_EQ(object->getBoundingBox(), (RectWd{1000, 2350, 2500, 2650}));
  object->widthLimit = 1200;
  EXPECT_EQ(object->getBoundingBox().x2, 2200);
  object->widthLimit = 0;
  object->setSpan(columns[1], columns[3]);
  object->fitFormatToBox(false);
  EXPECT_EQ(object->getFormat()->getTotalWidth(), 3000);
  object->setSpan(columns[1], columns[1]);
  EXPECT_EQ(object->getBoundingBox().x2, 2500) << "it shrinks again";

  object->setFormat(&format(FormatKind::table, 500, 300));
  EXPECT_EQ(object->getBoundingBox(), (RectWd{1000, 2000, 2000, 3000}));
  rows[2]->setOccupancy(Occupancy::hidden);
  EXPECT_EQ(object->getBoundingBox(), RectWd{});
}

TEST_F(AreaObjectTest, AnAnnotationHangsAtItsAnchorWithinItsLimits) {
  const struct {
    NinePoint anchor;
    bool turned;
    Sides<int32_t> limits;
    RectWd box;
  } cases[] = {
      {NinePoint::center, false, {-1, -1, -1, -1}, {950, 1975, 1050, 2026}},
      {NinePoint::bottomRight, false, {-1, -1, -1, -1}, {901, 1950, 1001, 2001}},
      {NinePoint::center, true, {-1, -1, -1, -1}, {975, 1950, 1026, 2050}},
      {NinePoint::topLeft, true, {-1, -1, -1, -1}, {1000, 2000, 1051, 2100}},
      {NinePoint::center, false, {980, 2000, -1, -1}, {980, 2000, 1080, 2051}},
      {NinePoint::center, false, {980, -1, 1060, 2000}, {960, 1949, 1060, 2000}},
  };
  Local<YcFreeAnnotation> annotation(system);
  annotation.setFormat(&format(FormatKind::node, 100, 51));
  annotation.point = {1000, 2000};
  for (const auto& c : cases) {
    annotation.anchor = c.anchor;
    annotation.turned = c.turned;
    annotation.limits = c.limits;
    EXPECT_EQ(annotation.getBoundingBox(), c.box) << &c - cases;
  }
}

TEST_F(AreaObjectTest, ATurnedAnnotationIsDrawnIntoItsBox) {
  const auto annotation = make<YcFreeAnnotation>(system);
  annotation->setFormat(&format(FormatKind::node, 1100, 440));
  annotation->setFieldColor(Color::red, u"00");
  annotation->point = {2200, 3300};
  annotation->turned = true;
  chart.setObjectPriority(*annotation, 1);
  const support::Picture::Box red = *paint().boxOf(0xFF0000);
  EXPECT_NEAR(red.left, 100, 2);
  EXPECT_NEAR(red.right, 120, 2);
  EXPECT_NEAR(red.top, 150, 2);
  EXPECT_NEAR(red.bottom, 200, 2);
}

}  // namespace
}  // namespace engine
