#include "ui/print/page_setup.h"

#include <algorithm>

#include "wrapper/printing.h"

namespace ui {
namespace {

using vocabulary::PageLayoutAttr;

void forEachPageSetting(auto& setup, const auto& visit) {
  visit(setup.scaling, PageLayoutAttr::scaling);
  visit(setup.zoom, PageLayoutAttr::zoom);
  visit(setup.pagesAcross, PageLayoutAttr::maxPagesAcross);
  visit(setup.pagesDown, PageLayoutAttr::maxPagesDown);
  visit(setup.repeat, PageLayoutAttr::repeat);
  visit(setup.adoptsTableWidth, PageLayoutAttr::adoptsTableWidth);
  visit(setup.printsDiagram, PageLayoutAttr::printsDiagram);
  visit(setup.fitsTimeScale, PageLayoutAttr::fitsTimeScale);
  visit(setup.startTime, PageLayoutAttr::startTime);
  visit(setup.endTime, PageLayoutAttr::endTime);
  visit(setup.emptyPages, PageLayoutAttr::emptyPages);
  visit(setup.padsPages, PageLayoutAttr::padsPages);
  visit(setup.frame, PageLayoutAttr::frame);
  visit(setup.alignment, PageLayoutAttr::alignment);
  visit(setup.cropMarks, PageLayoutAttr::cropMarks);
  visit(setup.foldingMarks, PageLayoutAttr::foldingMarks);
  visit(setup.showsPageNumbers, PageLayoutAttr::showsPageNumbers);
  visit(setup.numbering, PageLayoutAttr::numbering);
  visit(setup.showsDescription, PageLayoutAttr::showsDescription);
  visit(setup.description, PageLayoutAttr::description);
  visit(setup.showsDate, PageLayoutAttr::showsDate);
  for (int side = PageSetup::left; side <= PageSetup::bottom; ++side) {
    visit(setup.margins[side], PageLayoutAttr::margin[side]);
  }
}

}  // namespace

PageSetup PageSetup::load(const wrapper::GfPageLayout& layout) {
  PageSetup setup;
  forEachPageSetting(setup, [&](auto& member, const auto& name) { member = layout.get(name); });
  const auto columns = layout.getWithText(PageLayoutAttr::tableColumns);
  setup.tableColumns = columns.value;
  setup.columnList = columns.text;
  return setup;
}

void PageSetup::store(wrapper::GfPageLayout& layout) const {
  layout.set(PageLayoutAttr::updatesDeferred, true);
  forEachPageSetting(*this, [&](const auto& member, const auto& name) {
    if (layout.get(name) != member) layout.set(name, member);
  });
  const auto columns = layout.getWithText(PageLayoutAttr::tableColumns);
  if (columns.value != tableColumns || columns.text != columnList) {
    layout.setWithText(PageLayoutAttr::tableColumns, tableColumns, columnList);
  }
  layout.set(PageLayoutAttr::updatesDeferred, false);
}

PageSetup::Margins marginsWithRoom(PageSetup::Margins margins, PageSetup::Side side, Size sheet,
                                   const PageSetup::Margins& unprintable) {
  constexpr int kLeastRoom = 100;
  const int opposite = (side + 2) % 4;
  const int length =
      side == PageSetup::left || side == PageSetup::right ? sheet.width : sheet.height;
  const int forBoth = length - unprintable[side] - unprintable[opposite] - kLeastRoom;
  const auto reduce = [&](int one, int other) {
    const int most = forBoth - margins[other];
    if (margins[one] > most) margins[one] = std::max(most, unprintable[one]);
  };
  reduce(side, opposite);
  reduce(opposite, side);
  return margins;
}

}  // namespace ui
