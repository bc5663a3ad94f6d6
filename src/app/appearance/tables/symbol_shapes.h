#pragma once

#include <array>
#include <memory>
#include <vector>

#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class RyMultiProject;

enum class SymbolShape { plus = 0, minus = 1, blank = 2 };

// The points of the sign of a collapsed or expanded group, as the engine takes them; kClosePolygon
// ends a figure. From section "Settings", else a box with the sign in it.
inline constexpr int kClosePolygon = 10000;
std::vector<int> readSymbolPoints(KlBAIniFile& ini, SymbolShape shape);

// The signs that a document's tables show beside groups, each made when it is first asked for.
class SymbolShapes {
 public:
  explicit SymbolShapes(RyMultiProject& project);
  ~SymbolShapes();

  GfSymbol& getSymbolShape(SymbolShape shape);
  // A chart that has given them its highlights is about to go.
  void removeHighlights();

 private:
  RyMultiProject& project_;
  std::array<std::unique_ptr<GfSymbol>, 3> shapes_;
};

}  // namespace app
