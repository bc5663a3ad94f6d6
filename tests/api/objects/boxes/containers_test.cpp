#include <gtest/gtest.h>

#include <array>

#include "engine/raster/areas/free_container.h"
#include "scratch_folder.h"
#include "support/attribute_cases.h"
#include "support/gantt.h"
#include "vocabulary/container.h"

namespace support {
namespace {

using canvas::RectWd;

struct Containers : testing::Test {
  const Gantt gantt;
  const Object<ContainerAttr> container = gantt.chart.create<ContainerAttr>(112);
  engine::YcFreeRectOC& inEngine = gantt.client.engineObject<engine::YcFreeRectOC>(container);

  void place(ContainerValues mode, int x, int y, int width, int height) const {
    check(ycSetOCValues(gantt.client, container, int(mode), x, y, width, height));
  }
  std::array<int, 4> values(int mode, int result = Result::ok) const {
    std::array<int, 4> v{};
    EXPECT_EQ(ycGetOCValues(gantt.client, container, mode, &v[0], &v[1], &v[2], &v[3]), result);
    return v;
  }
};

TEST_F(Containers, Attributes) {
  const auto node = gantt.addBar(2, 1, 2);
  expectReadings(container, {{/*kind*/ 1048, 112},
                             {/*referenceObject*/ 1071, 0},
                             {/*referencePoint*/ 1061, 21},
                             {/*hotRegionMargin*/ 56, 100},
                             {/*identifiable*/ 1881, 1},
                             {/*showingUnpainted*/ 1842, 0, 4}});
  expectAttributes(container, {{/*markType*/ 1, 3},
                               {/*markType*/ 1182, 5, 5},
                               {/*hilite*/ 3, gantt.look(0)},
                               {/*hilite*/ 3, 0},
                               {/*showing*/ 25, 1000, 0, 0},
                               {/*showing*/ 25, 1},
                               {/*showing*/ 25, 2, 5},
                               {/*hotRegionMargin*/ 56, 0},
                               {/*hotRegionMargin*/ 56, -1, 5},
                               {/*priority*/ 60, -1000},
                               {/*priority*/ 60, 1001, 5},
                               {/*extentRule*/ 1001, 1050},
                               {/*extentRule*/ 1001, 2, 5},
                               {/*object*/ 1026, node},
                               {/*object*/ 1026, gantt.layer, 2},
                               {/*object*/ 1026, 0},
                               {/*referencePoint*/ 1061, 25},
                               {/*origin*/ 1062, 29},
                               {/*connectToReference*/ 1724, 1},
                               {/*connectToReference*/ 1724, 2, 5},
                               {/*clipToBox*/ 1875, 9, 0, 1},
                               {/*identifiable*/ 1881, 0},
                               {/*kind*/ 1048, 1, 4}});
  Object<ContainerAttr> none;
  EXPECT_EQ(gantt.chart.tryCreate(1, none), 651);
  EXPECT_EQ(values(112), (std::array{0, 0, 1000, 1000}));
  EXPECT_EQ(values(7, 8), (std::array{-1, -1, -1, -1}));
  EXPECT_EQ(ycRemoveOC(gantt.client, container), 0);
  EXPECT_EQ(container.get(ContainerAttr::markType), MarkType::handles) << "it was not inserted";
}

TEST_F(Containers, AnAttachedOneFollowsAPointOfItsObject) {
  const auto box = gantt.addTableRow(2, u"");  // from (2, 664) to (2202, 1324)
  box.set(BoxAttr::attachContainer, container);
  EXPECT_EQ(container.get(ContainerAttr::referenceObject), box);
  container.set(ContainerAttr::referencePoint, NinePoint::center);
  place(ContainerValues::offsets, 8, 1, 41, 20);
  EXPECT_EQ(inEngine.getBoundingBox(), (RectWd{1110, 995, 1151, 1015}));
  container.set(ContainerAttr::origin, NinePoint::bottom);
  EXPECT_EQ(inEngine.getBoundingBox(), (RectWd{1090, 975, 1131, 995}));
  EXPECT_EQ(values(1069), (std::array{1110, 995, 41, 20}));

  place(ContainerValues::world, 1000, 1000, 40, 20);
  EXPECT_EQ(values(1068), (std::array{-102, 6, 40, 20}));
  gantt.cell(1, 1).as<BandAttr>().set(BandAttr::rowHeight, 1660);
  EXPECT_EQ(values(112), (std::array{1000, 2000, 40, 20}));
  check(box.remove());
  EXPECT_EQ(container.get(ContainerAttr::referenceObject), 0);
}

TEST_F(Containers, IsDrawnAndHitWithinItsClipWhileItIsInserted) {
  constexpr uint32_t orange = 0xFF8000;
  container.set(ContainerAttr::hilite, gantt.look(orange));
  place(ContainerValues::world, 2200, 880, 1100, 440);
  EXPECT_EQ(gantt.paint().count(orange), 0);
  check(ycInsertOC(gantt.client, container));
  EXPECT_EQ(gantt.paint().boxOf(orange), (Picture::Box{99, 39, 149, 59}));

  inEngine.setClipRect({0, 0, 2640, 5000});
  EXPECT_NEAR(gantt.paint().boxOf(orange)->right, 118, 1);  // its whole edge is seen
  EXPECT_TRUE(inEngine.identify({2600, 900, 2700, 910}));
  EXPECT_FALSE(inEngine.identify({2640, 900, 2700, 910}));
  container.set(ContainerAttr::identifiable, false);
  EXPECT_FALSE(inEngine.identify({2600, 900, 2700, 910}));
  check(ycRemoveOC(gantt.client, container));
  EXPECT_EQ(gantt.paint().count(orange), 0);
}

TEST_F(Containers, APictureKeepsItsProportions) {
  const ScratchFolder folder;
  gantt.paint().save(folder / "picture.png");
  const auto graphic = gantt.project.create<GraphicAttr>();
  const std::u16string file = std::filesystem::path(folder / "picture.png").u16string();
  expectAttributes(graphic, {{/*fileName*/ 30, u"missing.png", 641},
                             {/*transparentColor*/ 1383, 255255255},
                             {/*transparentColor*/ 1383, 256000000, 5},
                             {/*transparentColor*/ 1383, 1384},
                             {/*fileName*/ 30, file},
                             {/*withdrawn1318*/ 1318, 1, 32}});
  EXPECT_EQ(graphic.get(GraphicAttr::transparentColor), 1385);
  EXPECT_EQ(ycSetInclGraphicPtrAttr(gantt.client, graphic, 1891, 12345), 11);

  container.set(ContainerAttr::object, graphic).set(ContainerAttr::extentRule, 1003);
  place(ContainerValues::world, 0, 0, 10 * gantt.width, 1);
  EXPECT_EQ(values(112)[3], 10 * gantt.height);
  EXPECT_EQ(graphic.remove(), Result::stillInUse);
}

}  // namespace
}  // namespace support
