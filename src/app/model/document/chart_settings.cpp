/*
 * Carries a chart's configuration between a document and an ini file by handing the file to each
 * settings holder in turn. Reading also takes the layout group of the master settings, which
 * writing leaves out.
 */
#include "app/model/document/chart_settings.h"

#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/settings_data.h"

namespace app {

void readChartSettings(RyMultiProject& document, KlBAIniFile& ini) {
  RyGlobalDataHolder& holder = document.getGlobalDataHolder();
  document.getMenuItemData().readSettings(ini);
  holder.getSettingsData().readSettings(ini);
  document.getLayoutAttributesData().readSettings(ini);
  document.getTextPlotData().readSettings(ini);
  holder.getMasterSettingsData().readAll(ini, MasterSettingsGroup::layout);
  // Comes last, so that the chart finds all the settings above already read. A document without a
  // chart just takes the settings.
  if (RyBarChart* chart = document.getRyBarChart()) chart->updateColors();
}

void writeChartSettings(RyMultiProject& document, KlBAIniFile& ini) {
  document.getMenuItemData().writeSettings(ini);
  document.getGlobalDataHolder().getSettingsData().writeSettings(ini);
  document.getLayoutAttributesData().writeSettings(ini);
  document.getTextPlotData().writeSettings(ini);
}

}  // namespace app
