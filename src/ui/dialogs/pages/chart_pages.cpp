/*
 * Creates the property pages of a chart on one shared context and hands them to the caller, who
 * owns them; the order of the calls fixes the order of the pages.
 */
#include "ui/dialogs/pages/chart_pages.h"

namespace ui {

std::vector<std::unique_ptr<RyBasePPGDialog>> makeChartPages(const PageContext& context) {
  std::vector<std::unique_ptr<RyBasePPGDialog>> pages;
  pages.push_back(std::make_unique<ActXGeneralPropPage>(context));
  pages.push_back(std::make_unique<KlAutoBarLayoutPPG>(context));
  pages.push_back(std::make_unique<KlAutoElementPPG>(context));
  pages.push_back(std::make_unique<KlAutoLayoutPPG>(context));
  pages.push_back(std::make_unique<KlAutoLinkPPG>(context));
  pages.push_back(std::make_unique<KlAutoSchedulePPG>(context));
  pages.push_back(std::make_unique<RyTextPlotDialog>(context));
  return pages;
}

}  // namespace ui
