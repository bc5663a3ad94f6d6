#pragma once

#include <array>
#include <cstdint>

#include "ui/names.h"
#include "vocabulary/page_layout.h"
#include "wrapper/fwd.h"

namespace ui {

// What the page setup edits of a page layout. Lengths are 1/100 mm.
struct PageSetup {
  enum Side { left, top, right, bottom };
  using Margins = std::array<int, 4>;  // by Side
  static constexpr int kListedColumns = -1;

  vocabulary::Scaling scaling{};
  int zoom = 0;  // in 1/1000 percent
  int pagesAcross = 0;
  int pagesDown = 0;
  vocabulary::PageRepeat repeat{};

  int tableColumns = 0;  // the first so many, or kListedColumns; 0 for no table
  Text columnList;
  bool adoptsTableWidth = false;
  bool printsDiagram = false;
  bool fitsTimeScale = false;
  uint32_t startTime = 0;  // 0 for that of the chart
  uint32_t endTime = 0;

  vocabulary::EmptyPages emptyPages{};
  bool padsPages = false;
  int frame = 0;
  vocabulary::NinePoint alignment{};
  bool cropMarks = false;
  int foldingMarks = 0;  // the letter of the form, or 0

  bool showsPageNumbers = false;
  vocabulary::PageNumbering numbering{};
  bool showsDescription = false;
  Text description;
  bool showsDate = false;

  Margins margins{};

  static PageSetup load(const wrapper::GfPageLayout& layout);
  // Writes only what differs, so that a margin which follows the printer goes on doing so.
  void store(wrapper::GfPageLayout& layout) const { store(layout, load(layout)); }
  // Only what differs from `former`: what the program has written meanwhile stays.
  void store(wrapper::GfPageLayout& layout, const PageSetup& former) const;
  bool operator==(const PageSetup&) const = default;
};

// Reduces the margin of one side, and if need be the opposite one, until a millimetre of the sheet
// is left between them.
PageSetup::Margins marginsWithRoom(PageSetup::Margins margins, PageSetup::Side side, Size sheet,
                                   const PageSetup::Margins& unprintable);

}  // namespace ui
