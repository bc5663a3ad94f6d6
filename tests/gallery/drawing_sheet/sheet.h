#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "canvas/painter.h"

namespace sheet {

using namespace canvas;

constexpr SizeWd size{42000, 29700};  // A3, in 1/100 mm

constexpr SizeWd sizeOf(const RectWd& rect) { return {rect.x2 - rect.x1, rect.y2 - rect.y1}; }

// Hands out room for one thing after the other, in rows, and writes each one's name below it.
class Cells {
 public:
  // From `top` on, under a title.
  Cells(KlPainter& painter, std::int32_t top, SizeWd cell, const std::string& title);

  RectWd next(const std::string& name);
  // Where the next part of the sheet can start.
  std::int32_t bottom() const;

 private:
  KlPainter& painter_;
  SizeWd cell_;
  std::int32_t x_;
  std::int32_t y_;
};

// Frame lines and raised borders, as views have them. They show when the drawing ends.
void frameSheet(KlPainter& painter);

// The parts of the sheet. Each starts at `top` and answers where it ends.
std::int32_t drawFigures(KlPainter& painter, std::int32_t top);
std::int32_t drawLines(KlPainter& painter, std::int32_t top);
std::int32_t drawFills(KlPainter& painter, std::int32_t top);
std::int32_t drawTexts(KlPainter& painter, std::int32_t top);
std::int32_t drawRegions(KlPainter& painter, std::int32_t top);
std::int32_t drawSymbols(KlPainter& painter, std::int32_t top);

// Needs files to show, which it writes into a folder.
class Pictures {
 public:
  explicit Pictures(const std::filesystem::path& folder);
  std::int32_t draw(KlPainter& painter, std::int32_t top) const;

 private:
  std::filesystem::path folder_;
};

}  // namespace sheet
