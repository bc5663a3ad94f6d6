#pragma once

#include "app/base/texts/text.h"

// The settings that hold for a whole chart, whichever record keeps them. A setter stores the value
// for the next saving of the configuration, and shows it in the rows that there are.
namespace app {

class RyBarChart;
class RyDataTable;

enum class ChartSwitch {
  // Data.
  extendedDataTables,
  directDataWriting,
  nodesUseCalendars,
  // The look.
  layersWithNonWorkInterval,
  rowHeightReduction,
  fontAntiAliasing,
  roundedLinkSlants,
  // What the user may do.
  inPlaceEditingOnNodesInTable,
  multipleBoxMarking,
  timeScaleRescaling,
  selectedNodesMovingTogether,
  allLayersMovingTogether,
  allLayersMovingTogetherAlways,
  movingLayersAsNodeWithShiftKey,
  verticalNodeMovement,
  verticalNodeMovementViaTable,
  snapTargetsInInteractions,
  groupOptimizationOnInteractions,
  ajaxExtensions,
  waitCursor,
  // Events.
  toolTipTextSupplyingEvent,
  textEntrySupplyingEvent,
  scrollEvents,
  inInteractionEvents,
  eventsSecurityCheck,
};

bool getOption(RyBarChart& chart, ChartSwitch which);
void setOption(RyBarChart& chart, ChartSwitch which, bool on);

enum class ChartMeasure {
  initialRowCount,
  // In 1/100 mm.
  minimumRowHeight,
  rowMargins,
  subRowMargins,
  // In percent; −1 leaves it to the view.
  leftTableDiagramWidthRatio,
  diagramHistogramHeightRatio,
};

struct MeasureRange {
  int least;
  int most;
};
MeasureRange rangeOf(ChartMeasure which);

int getOption(RyBarChart& chart, ChartMeasure which);
void setOption(RyBarChart& chart, ChartMeasure which, int value);  // one within its range

void setDateOutputFormat(RyBarChart& chart, TextView format);
// While no table has a record. The roles of the former table's fields go, and so does the outline
// by one of them.
void setTableOfNodes(RyBarChart& chart, const RyDataTable& table);
// The layer of that name no longer belongs to the bars, but marks where they overlap.
void setOverlapLayerName(RyBarChart& chart, TextView name);

}  // namespace app
