#pragma once

#include <cstdint>

#include "engine/formats/highlight.h"
#include "engine/formats/paint.h"
#include "vocabulary/format.h"

namespace canvas {
class KlCanvas;
class KlFreeObject;
}  // namespace canvas

namespace engine {

// The symbol that collapses or expands a row.
struct StateSymbol {
  StateSymbol();
  StateSymbol(const StateSymbol&);
  StateSymbol& operator=(const StateSymbol&);
  ~StateSymbol();

  bool byDefault = true;  // the client's
  Ref<KlFreeObject> own;  // otherwise; may be null
};

// How a field of a table shows the place of its row in a hierarchy.
struct Hierarchy {
  static constexpr int deepestLevel = 10'000;

  int32_t levelField = -1;    // the data field that holds the level
  int32_t levelOffset = 0;    // taken from it
  int32_t indentWidth = 300;  // for each level; below 1 there are no levels

  bool showsTree = false;   // lines and state symbols in the indentation
  bool keepsFrame = false;  // its edges are drawn though they cut these lines
  int32_t symbolSize = -1;  // below 0: the field decides
  StateSymbol expandedSymbol;
  StateSymbol collapsedSymbol;
  StateSymbolMode stateMode = StateSymbolMode::withChildren;
  HiliteSlot treeLineHilite;

  int getLevel(const DataRecord* record) const;  // −1 when it has none
  int32_t getIndent(int level) const;
  bool hidesEdges() const { return showsTree && !keepsFrame; }
  KlFreeObject* getStateSymbol(bool collapsed, KlSystem* system) const;
  void fields(Fields& fields);  // but for the level field
};

// Where the lines of one row go, in world coordinates.
struct TreeLinePlace {
  Span across;         // from the left end of the indentation to the right end of the field
  int32_t middle;      // of the row's own line
  int32_t contentEnd;  // below this the line to its children begins
  int32_t reach;       // by how much the own line is longer than up to the content
};

// Both do something only for a field that shows a tree, in a table of a bar chart.
void drawTreeLines(const YcFmtField& field, const FormatPaint& paint, const TreeLinePlace& place);
// The rectangle counts from the field's corner, like the start of the indentation.
KlFreeObject* identifyStateSymbol(const YcFmtField& field, const KlCanvas* canvas,
                                  const DataRecord* record, const RectWd& rect,
                                  YcGraphObject* object, int32_t start);

}  // namespace engine
