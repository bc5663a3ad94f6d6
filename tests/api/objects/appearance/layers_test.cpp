#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/bars.h"
#include "vocabulary/symbol.h"

namespace support {
namespace {

TEST(Layers, HaveTheseAttributes) {
  const Gantt gantt;
  const auto layer = gantt.chart.create<LayerAttr>(LayerKind::rectangle);
  const auto symbolLayer = gantt.chart.create<LayerAttr>(LayerKind::symbol);
  const auto look = gantt.look(0x123456);
  const auto symbol = gantt.project.create<SymbolAttr>(kEmptySymbol);
  constexpr int refused = Result::outOfRange;

  expectReadings(layer, {{1, 0}, {2, 1}, {3, 0}, {8, -1}, {10, 1}, {12, 1000}, {14, 1}, {15, 1},
                         {56, 300}, {1324, 1}, {1396, -9999}, {1546, 0}, {1561, 2}});
  expectReadings(symbolLayer, {{10, 3}, {15, 2}});
  // clang-format off
  expectAttributes(layer, {
      {1, -5}, {1, 300, 0, 44}, {2, 40}, {2, 100001}, {2, 77, 0, 100001},
      {3, look}, {3, 0}, {16, look}, {1448, look}, {1602, look},
      {4, newLabel(gantt, u"[[$a]]")}, {4, gantt.tableFormat, Result::wrongClass}, {4, 0},
      {6, 250}, {6, -1, refused}, {7, -40}, {1028, 30},
      {8, 30012}, {9, 2}, {11, 10000}, {1323, 4}, {1837, 5}, {1838, 20006}, {8, -1},
      {10, 2}, {12, 800}, {13, -20}, {56, 100},
      {14, 2}, {14, 0, refused}, {15, 112}, {15, 3, refused},
      {17, symbol}, {1026, symbol}, {1026, look, Result::wrongObject}, {1026, 0},
      {1027, -50}, {1027, 51, refused}, {1324, 0}, {1324, 2, refused},
      {1394, symbolLayer}, {1395, symbolLayer}, {1395, gantt.layer, Result::wrongClass},
      {1396, 1}, {1396, 2, refused}, {1546, 1}, {1624, 1}, {1635, 7, 0, 1},
      {1561, 10}, {1561, 1566}, {1561, 1861}, {1561, 1567, refused},
      {1729, 10}, {1730, 20}, {1730, -1, refused}, {1835, 21, 0, 5}, {1836, 90},
      {1899, 1}, {1900, 1}, {1900, 2, refused}, {5, 0, Result::unknownAttribute}});
  // clang-format on
}

TEST(Layers, FindUserSymbolsByNumberAndDropThemForBuiltInOnes) {
  const Gantt gantt;
  const auto symbol = gantt.project.create<SymbolAttr>(kEmptySymbol);
  auto& object = gantt.client.engineObject<foundation::KlRObj>(symbol);
  foundation::KlObject* const same = &gantt.client.engineObject<foundation::KlObject>(symbol);
  object.getTableManager()->getTable(same->isA()).table->addObjectWithID(same, {77, {}});

  EXPECT_EQ(gantt.layer.set(LayerAttr::symbol, 77).get(LayerAttr::userSymbol), symbol);
  EXPECT_EQ(gantt.layer.set(LayerAttr::symbol, 5).get(LayerAttr::userSymbol), 0);
}

TEST(Layers, AreOfThreeKindsAndStayWhileANodeShowsThem) {
  const Gantt gantt;
  Object<LayerAttr> layer;
  EXPECT_EQ(gantt.chart.tryCreate(4, layer), Result::unknownLayerKind);
  const auto node = gantt.addBar(2, 1, 5);
  EXPECT_EQ(gantt.layer.remove(), Result::stillInUse);
  node.set(ChartNodeAttr::removeAllLayers);
  EXPECT_EQ(gantt.layer.remove(), Result::ok);
}

}  // namespace
}  // namespace support
