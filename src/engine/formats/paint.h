#pragma once

#include <cstdint>
#include <span>

#include "engine/core/geometry.h"

namespace canvas {
class KlPainter;
}

namespace engine {

class DataRecord;
class YcFmtField;
class YcGraphObject;
class YcHilite;

// The background that one object gives to one field of its format: its own choice, or a mark.
struct FieldColor {
  const YcFmtField* field;
  int32_t color;
};

// One drawing of one object with a format. Many objects share a format: all that differs between
// them is here, and nothing of it stays in the format.
struct FormatPaint {
  KlPainter& painter;
  PointWd origin;  // the format's top left corner
  const YcHilite& hilite;
  const DataRecord* record = nullptr;
  YcGraphObject* object = nullptr;
  const RectWd* clip = nullptr;                  // limits texts on the left and on the right
  std::span<const FieldColor> fieldColors = {};  // of several for one field the last one holds
  // For YcFmtField::drawContents of a field that is being edited: the window that shows its text.
  int64_t editor = 0;
};

// What it took to fit a text into its field; the worst of several is their maximum.
enum class TextCut { none, wordBroken, textLost };

}  // namespace engine
