/*
 * Copies page settings between a layout and a plain PageSetup value, and cuts margins back when
 * they leave too little of the sheet. One list pairs members with layout attributes, and both
 * load() and store() walk it, so the two directions can't drift apart. The table columns stay
 * outside that list, because their number and text share one attribute.
 */
#include "ui/print/page_setup.h"

#include <algorithm>
#include <functional>

#include "wrapper/printing.h"

namespace ui {
namespace {

using vocabulary::PageLayoutAttr;

// `visit(member, name)`, where std::invoke(member, setup) is the value.
void forEachPageSetting(const auto& visit) {
  visit(&PageSetup::scaling, PageLayoutAttr::scaling);
  visit(&PageSetup::zoom, PageLayoutAttr::zoom);
  visit(&PageSetup::pagesAcross, PageLayoutAttr::maxPagesAcross);
  visit(&PageSetup::pagesDown, PageLayoutAttr::maxPagesDown);
  visit(&PageSetup::repeat, PageLayoutAttr::repeat);
  visit(&PageSetup::adoptsTableWidth, PageLayoutAttr::adoptsTableWidth);
  visit(&PageSetup::printsDiagram, PageLayoutAttr::printsDiagram);
  visit(&PageSetup::fitsTimeScale, PageLayoutAttr::fitsTimeScale);
  visit(&PageSetup::startTime, PageLayoutAttr::startTime);
  visit(&PageSetup::endTime, PageLayoutAttr::endTime);
  visit(&PageSetup::emptyPages, PageLayoutAttr::emptyPages);
  visit(&PageSetup::padsPages, PageLayoutAttr::padsPages);
  visit(&PageSetup::frame, PageLayoutAttr::frame);
  visit(&PageSetup::alignment, PageLayoutAttr::alignment);
  visit(&PageSetup::cropMarks, PageLayoutAttr::cropMarks);
  visit(&PageSetup::foldingMarks, PageLayoutAttr::foldingMarks);
  visit(&PageSetup::showsPageNumbers, PageLayoutAttr::showsPageNumbers);
  visit(&PageSetup::numbering, PageLayoutAttr::numbering);
  visit(&PageSetup::showsDescription, PageLayoutAttr::showsDescription);
  visit(&PageSetup::description, PageLayoutAttr::description);
  visit(&PageSetup::showsDate, PageLayoutAttr::showsDate);
  // A margin is an array element, so a lambda takes the place of a member pointer; std::invoke
  // accepts both. The numbering of Side must match the index of PageLayoutAttr::margin.
  for (int side = PageSetup::left; side <= PageSetup::bottom; ++side) {
    const auto margin = [side](auto& setup) -> auto& { return setup.margins[side]; };
    visit(margin, PageLayoutAttr::margin[side]);
  }
}

}  // namespace

PageSetup PageSetup::load(const wrapper::GfPageLayout& layout) {
  PageSetup setup;
  forEachPageSetting(
      [&](const auto& member, const auto& name) { std::invoke(member, setup) = layout.get(name); });
  const auto columns = layout.getWithText(PageLayoutAttr::tableColumns);
  setup.tableColumns = columns.value;
  setup.columnList = columns.text;
  return setup;
}

void PageSetup::store(wrapper::GfPageLayout& layout, const PageSetup& former) const {
  // An early return between here and the last line would leave updates deferred.
  layout.set(PageLayoutAttr::updatesDeferred, true);
  forEachPageSetting([&](const auto& member, const auto& name) {
    const auto& value = std::invoke(member, *this);
    if (value != std::invoke(member, former)) layout.set(name, value);
  });
  if (tableColumns != former.tableColumns || columnList != former.columnList) {
    layout.setWithText(PageLayoutAttr::tableColumns, tableColumns, columnList);
  }
  layout.set(PageLayoutAttr::updatesDeferred, false);
}

PageSetup::Margins marginsWithRoom(PageSetup::Margins margins, PageSetup::Side side, Size sheet,
                                   const PageSetup::Margins& unprintable) {
  constexpr int kLeastRoom = 100;
  // Sides run left 0, top 1, right 2, bottom 3, so top (1) gives 3 and bottom (3) gives 1.
  const int opposite = (side + 2) % 4;
  const int length =
      side == PageSetup::left || side == PageSetup::right ? sheet.width : sheet.height;
  // With a width of 21000 and 500 unprintable on both sides, 19900 remain for the two margins.
  // Left 15000 beside right 8000 then becomes 11900.
  const int forBoth = length - unprintable[side] - unprintable[opposite] - kLeastRoom;
  const auto reduce = [&](int one, int other) {
    const int most = forBoth - margins[other];
    if (margins[one] > most) margins[one] = std::max(most, unprintable[one]);
  };
  // The given side yields first. The opposite one shrinks only if the first was stopped at its
  // unprintable margin.
  reduce(side, opposite);
  reduce(opposite, side);
  return margins;
}

}  // namespace ui
