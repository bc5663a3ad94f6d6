/*
 * Makes the symbols that stand beside groups and keeps one of each shape for the whole document.
 * The points come from the settings or from a built-in box, and getSymbolShape passes them to the
 * engine one by one when a shape is first asked for. Later calls get the same symbol, so a changed
 * setting no longer reaches it.
 */
#include "app/appearance/tables/symbol_shapes.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/comma_list.h"
#include "app/base/texts/number_text.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr int kBlankSymbol = 101000;
// Keeps points below kClosePolygon, so a number in the settings can't be taken for the end of a
// figure.
constexpr int kLargestPoint = 9999;
constexpr std::size_t kMostPoints = 100;

std::vector<int> boxWithSign(SymbolShape shape, bool filled) {
  // Filled, the box is closed as a figure of its own before the sign begins.
  std::vector<int> points{-101, 9901, 9999, 199, filled ? kClosePolygon : 101, -2550, 7550};
  if (shape == SymbolShape::plus) points.insert(points.end(), {-5025, 5075});
  return points;
}

}  // namespace

std::vector<int> readSymbolPoints(KlBAIniFile& ini, SymbolShape shape) {
  ini.setSection(u"Settings");
  const Text list =
      ini.readString(shape == SymbolShape::plus ? u"PlusSymbolPoints" : u"MinusSymbolPoints");
  if (list.empty()) return boxWithSign(shape, ini.readBool(u"BGColorOnUserSymbols", false));

  std::vector<int> points;
  // Reading stops at the first item that is neither CP nor a number in range, and keeps what came
  // before: "10,-20,CP,x,30" gives 10, -20 and the end of a figure. It also stops at the largest
  // number of points.
  for (int position = 0; points.size() < kMostPoints;) {
    const Text item(trim(KlBATool::getNextSubString(list, position)));
    const int point = toInt(item);
    if (item == u"CP") {
      points.push_back(kClosePolygon);
    } else if (KlBATool::isNumericString(item, false) && point >= -kLargestPoint &&
               point <= kLargestPoint) {
      points.push_back(point);
    } else {
      break;
    }
  }
  return points;
}

SymbolShapes::SymbolShapes(RyMultiProject& project) : project_(project) {}
SymbolShapes::~SymbolShapes() = default;

GfSymbol& SymbolShapes::getSymbolShape(SymbolShape shape) {
  // The shape's number is its place in the array, so the enum and the array's size have to change
  // together.
  std::unique_ptr<GfSymbol>& symbol = shapes_.at(static_cast<std::size_t>(shape));
  if (symbol) return *symbol;
  if (shape == SymbolShape::blank) {
    return *(symbol = std::make_unique<GfSymbol>(project_, kBlankSymbol));
  }

  symbol = std::make_unique<GfSymbol>(project_);
  KlBAIniFile ini(project_.getGlobalDataHolder());
  for (const int point : readSymbolPoints(ini, shape)) {
    if (point == kClosePolygon) {
      symbol->set(SymbolAttr::closeFigure);
    } else {
      symbol->set(SymbolAttr::addPoint, point);
    }
  }
  return *symbol;
}

void SymbolShapes::removeHighlights() {
  // The symbols themselves stay, and so do references to them; they only let go of highlights that
  // belong to the chart.
  for (const auto& symbol : shapes_) {
    if (symbol && symbol->get(SymbolAttr::hilite)) symbol->set(SymbolAttr::hilite, nullptr);
  }
}

}  // namespace app
