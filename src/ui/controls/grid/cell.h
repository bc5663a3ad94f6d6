#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <variant>

#include "platform/ui/controls/icons.h"
#include "ui/controls/samples/layer_painter.h"
#include "vocabulary/nine_point.h"

// What a cell of a grid holds. An Argb of 0 is no colour.
namespace ui {

struct CellPosition {
  static constexpr int kHeading = -2;  // as a row

  int column = -1;
  int row = -1;
  bool operator==(const CellPosition&) const = default;
};

struct ColorValue {
  Argb color = 0;
  bool operator==(const ColorValue&) const = default;
};

struct FontValue {
  Text face = u"Arial";
  int size = 10;  // in points
  int style = 1;  // as in the configuration: 1, plus 1 bold, 2 italic, 4 underlined, 8 struck out
  Argb textColor = 0;
  Argb backgroundColor = 0;
  bool operator==(const FontValue&) const = default;
};

// A highlight in a cell is never changed, only replaced: cells may share it.
using HighlightValue = std::shared_ptr<const app::RyHighlight>;

struct SymbolValue {
  int code = 0;
  bool operator==(const SymbolValue&) const = default;
};

using CellValue = std::variant<std::monostate, ColorValue, FontValue, LineLook, FillLook,
                               HighlightValue, LayerForm, vocabulary::NinePoint, SymbolValue>;

// The map from which a cell gets its value, beside the one that it has without.
struct MapValue {
  int index = -1;  // negative without a map
  Text name = {};
  int type = 0;
  bool operator==(const MapValue&) const = default;
};

struct KlBAGridCell {
  Text text;
  CellValue value;
  MapValue map;
  bool checked = false;
  bool enabled = true;

  std::int64_t itemData = 0;  // the owner's own, and never shown

  Argb bkColor = 0;
  Argb frameColor = 0;
  Argb textColor = 0;
  bool bold = false;
  bool italic = false;
  std::optional<platform::Font> font;  // in the place of those two
  Align alignment = Align::near;
  Icon icon = Icon::none;                           // before the text
  std::shared_ptr<const platform::Bitmap> picture;  // likewise, and whole in the tool tip
  Icon buttonIcon = Icon::more;                     // of its icon button
};

}  // namespace ui
