/*
 * Supplies charts under test with six maps that share two keys, and with small square pictures
 * drawn by the chart control itself. addMaps passes a type and a value setter per map to one
 * helper, and the picture map's setter calls pictureFile for its path.
 */
#include "looks.h"

namespace gantt {
namespace {

void addMapOfNames(YcGantt& chart, const std::string& name, YcMapType type,
                   void (*fill)(const YcMapEntry&)) {
  const YcMap map = chart.MapCollection().Add(name);
  // The type comes before the entries because a map ignores values of another type.
  map.SetType(type);
  for (const char* const key : {"Foundations", "Handover"}) {
    const YcMapEntry entry = map.CreateEntry();
    fill(entry);
    entry.SetDataFieldValue(key);
  }
}

}  // namespace

std::string pictureFile(int pixels) {
  // Being static, the folder outlives the call, so a size is rendered once: 16 gives "16.png",
  // which later calls find.
  static const support::ScratchFolder folder;
  const std::string file = folder / (std::to_string(pixels) + ".png");
  if (!std::filesystem::exists(file)) {
    YcGantt corner(support::testLook());
    corner.SetSize(pixels, pixels);
    support::writeBytes(file, corner.RenderPng());
  }
  return file;
}

void addMaps(YcGantt& chart) {
  using enum YcMapType;
  using Entry = const YcMapEntry&;
  addMapOfNames(chart, "Colors", ycColorMap, [](Entry it) { it.SetColor(0xFFC00000); });
  addMapOfNames(chart, "Patterns", ycPatternMap,
                [](Entry it) { it.SetPattern(YcFillPattern::ycDiagCrossPattern); });
  addMapOfNames(chart, "Lengths", ycMillimeterMap, [](Entry it) { it.SetMillimeter(900); });
  addMapOfNames(chart, "Fonts", ycFontMap, [](Entry it) { it.SetFontSize(20); });
  addMapOfNames(chart, "Numbers", ycNumberMap, [](Entry it) { it.SetNumber(3); });
  addMapOfNames(chart, "Pictures", ycGraphicsFileMap,
                [](Entry it) { it.SetGraphicsFileName(pictureFile()); });
}

}  // namespace gantt
