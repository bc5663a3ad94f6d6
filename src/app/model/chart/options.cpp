/*
 * Reads and writes the chart-wide settings through two constant tables, one for the switches and
 * one for the measures. Each entry pairs the getter and setter of the place where the value is
 * kept with an optional function that shows a change. The public getters and setters look up the
 * entry, and its set() leaves an unchanged value alone. Otherwise it stores first, shows next and
 * updates the panes last; inInterruptions() relies on that, as it reads the stored value back. The
 * date format, the table of nodes and the overlap layer need steps of their own and bypass the
 * tables.
 */
#include "app/model/chart/options.h"

#include <algorithm>
#include <cmath>

#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/texts/text_entry_handler.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "app/settings/schedule_data.h"
#include "app/settings/settings_data.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using Layout = RyLayoutAttributesData;
using Graphics = RyGraphicAttributesData;

Graphics& graphicsOf(RyBarChart& chart) {
  return chart.getGlobalDataHolder().getGraphicAttributesData();
}

// Where a value is kept.

template <class Value>
struct Storage {
  // Plain function pointers, which lambdas without captures can fill, so that the tables below can
  // be constant expressions.
  Value (*read)(RyBarChart&);
  void (*write)(RyBarChart&, Value);
};

// The flag is a template argument because a lambda that captured it could not become a function
// pointer.
template <ParameterFlag flag>
constexpr Storage<bool> kFlag{
    [](RyBarChart& chart) { return chart.getParameterData().getFlag(flag); },
    [](RyBarChart& chart, bool on) { chart.getParameterData().setFlag(flag, on); }};

template <auto get, auto set>
constexpr Storage<bool> kLayoutFlag{
    [](RyBarChart& chart) { return (chart.getLayoutAttributesData().*get)(); },
    [](RyBarChart& chart, bool on) { (chart.getLayoutAttributesData().*set)(on); }};

// The getter's number is rounded to the nearest integer and not cut off, so 2.9999 reads as 3. As
// set() compares with what is read, setting 3 then writes nothing.
template <auto get, auto set>
constexpr Storage<int> kLayoutNumber{
    [](RyBarChart& chart) { return int(std::lround((chart.getLayoutAttributesData().*get)())); },
    [](RyBarChart& chart, int value) { (chart.getLayoutAttributesData().*set)(value); }};

// Kept in the opposite sense: both directions negate, so the switch is on while the flag for
// centred rows is off.
constexpr Storage<bool> kRowsNotCentered{
    [](RyBarChart& chart) { return !graphicsOf(chart).getCHARowCenteredFlag(); },
    [](RyBarChart& chart, bool on) { graphicsOf(chart).setCHARowCenteredFlag(!on); }};

constexpr Storage<bool> kFontAntiAliasing{
    [](RyBarChart& chart) { return graphicsOf(chart).getCLIFontAntiAliasing(); },
    [](RyBarChart& chart, bool on) { graphicsOf(chart).setCLIFontAntiAliasing(on); }};

// Any corners but rounded ones read as off, while switching off writes bevelled ones. Setting off
// again therefore leaves other corners as they are.
constexpr Storage<bool> kRoundedCorners{
    [](RyBarChart& chart) {
      return graphicsOf(chart).getCLIConnectionType() == LinkCorners::rounded;
    },
    [](RyBarChart& chart, bool on) {
      graphicsOf(chart).setCLIConnectionType(on ? LinkCorners::rounded : LinkCorners::bevelled);
    }};

constexpr Storage<bool> kTextsSupplied{
    [](RyBarChart& chart) {
      return chart.getGlobalDataHolder().getTextEntryHandler()->getEnableSupplyTextEventFlag();
    },
    [](RyBarChart& chart, bool on) { chart.getGlobalDataHolder().enableSupplyTextEvent(on); }};

// How a change is shown.

void inDrawing(RyBarChart& chart) {
  chart.getClient().updateAttributes();
  chart.getGfChart().update();
}

void inPacking(RyBarChart& chart) {
  chart.updateColors();
  relayoutAllNodes(chart);
}

void inRowMeasures(RyBarChart& chart) { chart.rows().updateRowMeasures(); }

void inRowCount(RyBarChart& chart) { chart.rows().topUpRows(); }

void inCalendars(RyBarChart& chart) { chart.getProject().nodeCalendars().changeAllNodeCalendars(); }

void inSuppliedTexts(RyBarChart& chart) { chart.getProject().updateSuppliedTexts(); }

// The nodes carry the flag themselves, so each gets the new value before the layers are laid anew
// from it. Both steps share one suspension.
void inInterruptions(RyBarChart& chart) {
  const bool interrupted = chart.getLayoutAttributesData().getNodeCalendarInterruptionFlag();
  chart.updates().whileSuspended([&] {
    for (RyLogicNode* const node : chart.nodes().getAllNodes()) {
      node->set(NodeAttr::interruptible, interrupted);
    }
    chart.layers().relayerAllNodes();
  });
}

template <class Which, class Value>
struct Option {
  // The key by which optionFor() finds the entry.
  Which which;
  Storage<Value> storage;
  void (*show)(RyBarChart&) = nullptr;
  // Only reported by rangeOf(); set() stores the value as it comes.
  MeasureRange range{};

  void set(RyBarChart& chart, Value value) const {
    // Spares the functions that show a change, some of which go through all nodes.
    if (value == storage.read(chart)) return;
    storage.write(chart, value);
    if (show) show(chart);
    // Follows every change, so an entry without a function to show it still gets the panes
    // updated.
    chart.updates().updatePanes(PaneUpdate::tables | PaneUpdate::rows);
  }
};

const Option<ChartSwitch, bool>& optionFor(ChartSwitch which) {
  using enum ChartSwitch;
  using Flag = ParameterFlag;
  // Static, so that the reference returned stays valid. The entries are searched by key, which
  // leaves their order free.
  static constexpr Option<ChartSwitch, bool> switches[] = {
      {extendedDataTables, kFlag<Flag::extendedDataTables>},
      {directDataWriting, kFlag<Flag::directDataWriting>},
      {nodesUseCalendars,
       kLayoutFlag<&Layout::getAssignCalendarToNodeFlag, &Layout::setAssignCalendarToNodeFlag>,
       inCalendars},
      {layersWithNonWorkInterval,
       kLayoutFlag<&Layout::getNodeCalendarInterruptionFlag,
                   &Layout::setNodeCalendarInterruptionFlag>,
       inInterruptions},
      {rowHeightReduction, kRowsNotCentered, inPacking},
      {fontAntiAliasing, kFontAntiAliasing, inDrawing},
      {roundedLinkSlants, kRoundedCorners, inDrawing},
      {inPlaceEditingOnNodesInTable, kFlag<Flag::barShowInPlaceEditorOnTable>},
      {multipleBoxMarking, kFlag<Flag::allowMultipleObjectContainersMarking>},
      {timeScaleRescaling, kFlag<Flag::resizeBasicUnitWidth>},
      {selectedNodesMovingTogether, kFlag<Flag::moveAllSelectedNodes>},
      {allLayersMovingTogether, kFlag<Flag::moveNodeWhenMarked>},
      {allLayersMovingTogetherAlways, kFlag<Flag::moveNodeAlways>},
      {movingLayersAsNodeWithShiftKey, kFlag<Flag::moveAsNodeWithShift>},
      {verticalNodeMovement, kFlag<Flag::allowNodeRowChanges>},
      {verticalNodeMovementViaTable, kFlag<Flag::allowNodeRowChangesViaTable>},
      {snapTargetsInInteractions, kFlag<Flag::useNotchingOnInteractions>},
      {groupOptimizationOnInteractions, kFlag<Flag::optimizationOnInteractions>},
      {ajaxExtensions, kFlag<Flag::ajaxExtensionsEnabled>},
      {waitCursor, kFlag<Flag::waitCursorEnabled>},
      {toolTipTextSupplyingEvent, kFlag<Flag::showToolTip>},
      {textEntrySupplyingEvent, kTextsSupplied, inSuppliedTexts},
      {scrollEvents, kFlag<Flag::scrollEventsEnabled>},
      {inInteractionEvents, kFlag<Flag::inInteractionEventsEnabled>},
      {eventsSecurityCheck, kFlag<Flag::eventsSecurityCheck>},
  };
  // The result is dereferenced without a check, so each value of the enumeration needs its entry.
  // Whoever adds a switch has to add a line above too.
  return *std::ranges::find(switches, which, &Option<ChartSwitch, bool>::which);
}

// The last two measures have no function of their own to show them: the update of the panes in
// set() is all they need. The braces at the end of an entry are its least and greatest value, as 0
// and 2000 for the initial row count.
const Option<ChartMeasure, int>& optionFor(ChartMeasure which) {
  using enum ChartMeasure;
  // clang-format off
  static constexpr Option<ChartMeasure, int> measures[] = {
      {initialRowCount,
       kLayoutNumber<&Layout::getBarNoOfInitialRows, &Layout::setBarNoOfInitialRows>,
       inRowCount, {0, 2000}},
      {minimumRowHeight,
       kLayoutNumber<&Layout::getBarRowHeight, &Layout::setBarRowHeight>,
       inRowMeasures, {2, 32767}},
      {rowMargins,
       kLayoutNumber<&Layout::getBarRowMargins, &Layout::setBarRowMargins>,
       inRowMeasures, {0, 10000}},
      {subRowMargins,
       kLayoutNumber<&Layout::getBarSepDistance, &Layout::setBarSepDistance>,
       inPacking, {0, 10000}},
      {leftTableDiagramWidthRatio,
       kLayoutNumber<&Layout::getTableDiagramWidthRatio, &Layout::setTableDiagramWidthRatio>,
       nullptr, {-1, 100}},
      {diagramHistogramHeightRatio,
       kLayoutNumber<&Layout::getBarDiagramHistogramHeightRatio,
                     &Layout::setBarDiagramHistogramHeightRatio>,
       nullptr, {-1, 1000}},
  };
  // clang-format on
  return *std::ranges::find(measures, which, &Option<ChartMeasure, int>::which);
}

}  // namespace

bool getOption(RyBarChart& chart, ChartSwitch which) {
  return optionFor(which).storage.read(chart);
}
void setOption(RyBarChart& chart, ChartSwitch which, bool on) { optionFor(which).set(chart, on); }

MeasureRange rangeOf(ChartMeasure which) { return optionFor(which).range; }

int getOption(RyBarChart& chart, ChartMeasure which) {
  return optionFor(which).storage.read(chart);
}

// The value has to lie within rangeOf(which) already, for minimumRowHeight from 2 to 32767.
void setOption(RyBarChart& chart, ChartMeasure which, int value) {
  optionFor(which).set(chart, value);
}

void setDateOutputFormat(RyBarChart& chart, TextView format) {
  // The new format is stored before the decoration and the tables are told to renew what they
  // show.
  chart.getGlobalDataHolder().getSettingsData().setDateOutputFormat(format);
  chart.decoration().updateDateFormat();
  // Dates in the tables may need other lines now.
  for (const RyTablePosition side : kTablePositions) chart.getTableHandler().updateTable(side);
  chart.changes().allChanged(Shared::labels);
}

void setTableOfNodes(RyBarChart& chart, const RyDataTable& table) {
  RyMultiProject& project = chart.getProject();
  RyParameterData& parameters = project.getParameterData();
  // The parameters and the interface both keep the index of a table, so they are set together.
  // What the parameters and the layout hold for this kind is reset in the same step, since it
  // belonged to the former table.
  const auto assign = [&](TableKind kind, int index) {
    parameters.setDataTableYcDCIndex(kind, index);
    project.getInterface().setDataTableYcDCIndex(kind, index);
    parameters.resetEncryptedYcDCEntries(kind, project.getDataTableHandler());
    project.getLayoutAttributesData().resetEncryptedYcDCEntries(kind);
  };
  // One table cannot serve as both. If the new table of nodes held the relations until now, it
  // gives up that role first, and the chart is left without a table for them.
  if (&table == project.getRyDataTableByContext(TableKind::relation))
    assign(TableKind::relation, kNoTable);
  // Has to be read before assign() overwrites it, as the schedule data needs the former index
  // afterwards.
  const int former = parameters.getDataTableYcDCIndex(TableKind::mainData);
  assign(TableKind::mainData, table.getYcDCIndex());
  project.getScheduleData().leaveTableOfNodes(former);
  project.getInterface().noteStructureChange();
  chart.getGroupHandler().setHierarchyBy(kNoField);
}

void setOverlapLayerName(RyBarChart& chart, TextView name) {
  // The layer is removed while the old name still holds, and the layers are updated only once the
  // new name is stored. In another order the removal would meet the new name.
  chart.layers().removeOverlapLayer();
  chart.getParameterData().setOverlapLayerName(name);
  chart.layers().updateLayers();
}

}  // namespace app
