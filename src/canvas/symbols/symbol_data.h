#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace canvas {

// Figures of a built-in symbol, as grid codes (see SymbolGrid).
struct SymbolPart {
  std::span<const std::int32_t> codes;
  bool filled = false;
  bool small = false;  // at 60 percent, around the centre
};

struct SymbolParts {
  SymbolPart first;
  SymbolPart second{};  // of many symbols empty
  bool hasDigit = false;
};

// Nothing for an id without a symbol.
std::optional<SymbolParts> findSymbol(std::int32_t id);

// 1 for symbols that stand with a tip at their right at their place, −1 for one at the left, else
// 0.
int pointingSideOfSymbol(std::int32_t id);

}  // namespace canvas
