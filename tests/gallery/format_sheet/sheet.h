#pragma once

#include <filesystem>

namespace format_sheet {

// Every shape in every style, and what fields can show.
void drawShapesAndFields(const std::filesystem::path& png);
// A table with a hierarchy and rows whose height follows their texts.
void drawTable(const std::filesystem::path& png);

}  // namespace format_sheet
