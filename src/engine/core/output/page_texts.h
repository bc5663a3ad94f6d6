#pragma once

#include <string_view>

#include "engine/core/geometry.h"
#include "foundation/core/text.h"

namespace engine {

class YcChart;

// Replaces, for the page that the chart prints:
//
//   {PAGE} {NUMPAGES} {ROW} {COLUMN}   its number, the number of pages, its place among them
//   {DATE}                             today
//   {PAGEVAR3}                         that entry of YcChart::getPageVariables
KlString expandPagePlaceholders(YcChart& chart, std::u16string_view text);

// The line at the foot of a page without title and footers: its number, the description and the
// date, as far as the page layout asks for them.
KlString buildPageText(YcChart& chart);

}  // namespace engine
