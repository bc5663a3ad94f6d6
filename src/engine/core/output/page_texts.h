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

// The line at the foot of a page without title and footers, as far as the page layout asks for it.
struct PageLine {
  KlString number;
  KlString description;
  KlString date;

  KlString text() const;
};
PageLine pageLineOf(YcChart& chart);

}  // namespace engine
