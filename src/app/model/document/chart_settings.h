#pragma once

namespace app {

class KlBAIniFile;
class RyMultiProject;

// All of a configuration that belongs to a document's Gantt chart: its menu items, the settings
// record, the layout attributes and the border boxes. Reading also renews the chart's colours.
void readChartSettings(RyMultiProject& document, KlBAIniFile& ini);
// Not how a configuration is saved: RyMultiProject::dumpConfiguration does that.
void writeChartSettings(RyMultiProject& document, KlBAIniFile& ini);

}  // namespace app
