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

  expectReadings(layer, {{/*drawingPriority*/ 1, 0},
                         {/*symbol*/ 2, 1},
                         {/*hilite*/ 3, 0},
                         {/*startDateField*/ 8, -1},
                         {/*kind*/ 10, 1},
                         {/*legendSampleWidth*/ 12, 1000},
                         {/*zeroLength*/ 14, 1},
                         {/*nonWorkShape*/ 15, 1},
                         {/*hotRegionWidth*/ 56, 300},
                         {/*completionInWorkTime*/ 1324, 1},
                         {/*continuationSymbols*/ 1396, -9999},
                         {/*snapToWorkTime*/ 1546, 0},
                         {/*shape*/ 1561, 2}});
  expectReadings(symbolLayer, {{/*kind*/ 10, 3}, {/*nonWorkShape*/ 15, 2}});
  // clang-format off
  expectAttributes(layer, {{/*drawingPriority*/ 1, -5}, {/*drawingPriority*/ 1, 300, 0, 44}, {/*symbol*/ 2, 40}, {/*symbol*/ 2, 100001}, {/*symbol*/ 2, 77, 0, 100001}, {/*hilite*/ 3, look}, {/*hilite*/ 3, 0}, {/*nonWorkHilite*/ 16, look}, {/*blinkHilite*/ 1448, look}, {/*nonWorkBlinkHilite*/ 1602, look}, {/*labelFormat*/ 4, newLabel(gantt, u"[[$a]]")}, {/*labelFormat*/ 4, gantt.tableFormat, Result::wrongClass}, {/*labelFormat*/ 4, 0}, {/*height*/ 6, 250}, {/*height*/ 6, -1, refused}, {/*verticalOffset*/ 7, -40}, {/*verticalOffset*/ 1028, 30}, {/*startDateField*/ 8, 30012}, {/*endDateField*/ 9, 2}, {/*durationField*/ 11, 10000}, {/*completionField*/ 1323, 4}, {/*minimumStartDateField*/ 1837, 5}, {/*maximumEndDateField*/ 1838, 20006}, {/*endDateIsLastUnit*/ 1941, 1}, {/*startDateField*/ 8, -1}, {/*kind*/ 10, 2}, {/*legendSampleWidth*/ 12, 800}, {/*legendOffsetX*/ 13, -20}, {/*hotRegionWidth*/ 56, 100}, {/*zeroLength*/ 14, 2}, {/*zeroLength*/ 14, 0, refused}, {/*nonWorkShape*/ 15, 112}, {/*nonWorkShape*/ 15, 3, refused}, {/*userSymbol*/ 17, symbol}, {/*graphic*/ 1026, symbol}, {/*graphic*/ 1026, look, Result::wrongObject}, {/*graphic*/ 1026, 0}, {/*horizontalOffsetPercent*/ 1027, -50}, {/*horizontalOffsetPercent*/ 1027, 51, refused}, {/*completionInWorkTime*/ 1324, 0}, {/*completionInWorkTime*/ 1324, 2, refused}, {/*leftContinuationLayer*/ 1394, symbolLayer}, {/*rightContinuationLayer*/ 1395, symbolLayer}, {/*rightContinuationLayer*/ 1395, gantt.layer, Result::wrongClass}, {/*continuationSymbols*/ 1396, 1}, {/*continuationSymbols*/ 1396, 2, refused}, {/*snapToWorkTime*/ 1546, 1}, {/*noColourMarking*/ 1624, 1}, {/*applicationDrawing*/ 1635, 7, 0, 1}, {/*shape*/ 1561, 10}, {/*shape*/ 1561, 1566}, {/*shape*/ 1561, 1861}, {/*shape*/ 1561, 1567, refused}, {/*startInset*/ 1729, 10}, {/*endInset*/ 1730, 20}, {/*endInset*/ 1730, -1, refused}, {/*roundCorners*/ 1835, 21, 0, 5}, {/*cornerRadius*/ 1836, 90}, {/*leftNotched*/ 1899, 1}, {/*rightNotched*/ 1900, 1}, {/*rightNotched*/ 1900, 2, refused}, {5, 0, Result::unknownAttribute}});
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
