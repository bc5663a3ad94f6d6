/*
 * Implements the settings of YcGantt. Most are a getter and a setter generated by macros, which
 * pass an enumerator of ChartSwitch or ChartMeasure to optionOf or setOptionOf; these enter the
 * control through call and read or write the option on its chart. Settings that need a check of
 * their own, such as the date format and the overlap layer, are written out below the macros.
 * There the checks come before the assignment, so a refused value leaves the former one in force.
 */
#include "app/appearance/layers/layer_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/options.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "control/base/conversions.h"
#include "control/base/date_formats.h"
#include "control/base/element.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

namespace {

// `which` is generic so that one function serves both enumerations: getOption returns bool for a
// switch and int for a measure, as the generated getters need.
auto optionOf(const YcGantt& gantt, auto which) {
  return call(gantt, [&](ActXBaseControl& control) { return getOption(control.chart(), which); });
}

void setOptionOf(YcGantt& gantt, ChartSwitch which, bool on) {
  call(gantt, [&](ActXBaseControl& control) { setOption(control.chart(), which, on); });
}

// The overload is chosen by the type of the enumerator. A measure is checked against its own
// range, with both ends taken from rangeOf, before the control is entered.
void setOptionOf(YcGantt& gantt, ChartMeasure which, int value) {
  const MeasureRange range = rangeOf(which);
  checkRange(value, range.least, range.most);
  call(gantt, [&](ActXBaseControl& control) { setOption(control.chart(), which, value); });
}

}  // namespace

// Defines a pair of members. GANTT_SWITCH(WaitCursorEnabled, waitCursor) gives bool
// WaitCursorEnabled() const and void SetWaitCursorEnabled(bool), both working on
// ChartSwitch::waitCursor. The definitions are complete, so the lines that use the macros have no
// semicolon.
#define GANTT_OPTION(Name, Value, which)                         \
  Value YcGantt::Name() const { return optionOf(*this, which); } \
  void YcGantt::Set##Name(Value value) { setOptionOf(*this, which, value); }
#define GANTT_SWITCH(Name, which) GANTT_OPTION(Name, bool, ChartSwitch::which)
#define GANTT_MEASURE(Name, which) GANTT_OPTION(Name, int, ChartMeasure::which)

// The first argument is the public name and must match the declarations in YcGantt; the second is
// the enumerator, which often lacks endings such as Enabled or Allowed. A new entry needs both to
// exist.
GANTT_SWITCH(DirectDataWritingModeEnabled, directDataWriting)
GANTT_SWITCH(NodesUseCalendars, nodesUseCalendars)
GANTT_SWITCH(LayersWithNonWorkInterval, layersWithNonWorkInterval)
GANTT_SWITCH(RowHeightReductionEnabled, rowHeightReduction)
GANTT_SWITCH(FontAntiAliasingEnabled, fontAntiAliasing)
GANTT_SWITCH(RoundedLinkSlantsEnabled, roundedLinkSlants)
GANTT_SWITCH(InPlaceEditingOnNodesInTableEnabled, inPlaceEditingOnNodesInTable)
GANTT_SWITCH(MultipleBoxMarkingAllowed, multipleBoxMarking)
GANTT_SWITCH(TimeScaleRescalingAllowed, timeScaleRescaling)
GANTT_SWITCH(SelectedNodesMovingTogether, selectedNodesMovingTogether)
GANTT_SWITCH(AllLayersMovingTogether, allLayersMovingTogether)
GANTT_SWITCH(AllLayersMovingTogetherAlways, allLayersMovingTogetherAlways)
GANTT_SWITCH(MovingLayersAsNodeWithShiftKeyAllowed, movingLayersAsNodeWithShiftKey)
GANTT_SWITCH(VerticalNodeMovementAllowed, verticalNodeMovement)
GANTT_SWITCH(VerticalNodeMovementViaTableAllowed, verticalNodeMovementViaTable)
GANTT_SWITCH(UseSnapTargetsInInteractions, snapTargetsInInteractions)
GANTT_SWITCH(GroupOptimizationOnInteractionsEnabled, groupOptimizationOnInteractions)
GANTT_SWITCH(AjaxExtensionsEnabled, ajaxExtensions)
GANTT_SWITCH(WaitCursorEnabled, waitCursor)
GANTT_SWITCH(ToolTipTextSupplyingEventEnabled, toolTipTextSupplyingEvent)
GANTT_SWITCH(TextEntrySupplyingEventEnabled, textEntrySupplyingEvent)
GANTT_SWITCH(ScrollEventsEnabled, scrollEvents)
GANTT_SWITCH(InInteractionEventsEnabled, inInteractionEvents)
GANTT_SWITCH(EventsSecurityCheck, eventsSecurityCheck)

GANTT_MEASURE(InitialRowCount, initialRowCount)
GANTT_MEASURE(MinimumRowHeight, minimumRowHeight)
GANTT_MEASURE(RowMargins, rowMargins)
GANTT_MEASURE(SubRowMargins, subRowMargins)
GANTT_MEASURE(LeftTableDiagramWidthRatio, leftTableDiagramWidthRatio)
GANTT_MEASURE(DiagramHistogramHeightRatio, diagramHistogramHeightRatio)

bool YcGantt::ExtendedDataTablesEnabled() const {
  return optionOf(*this, ChartSwitch::extendedDataTables);
}

// Written out instead of generated because checkForInitializing has to come before the option is
// changed.
void YcGantt::SetExtendedDataTablesEnabled(bool on) {
  call(*this, [&](ActXBaseControl& control) {
    control.checkForInitializing();
    setOption(control.chart(), ChartSwitch::extendedDataTables, on);
  });
}

std::string YcGantt::DateOutputFormat() const {
  return call(*this, [](ActXBaseControl& control) {
    return toUtf8(control.holder().getSettingsData().getDateOutputFormat());
  });
}

void YcGantt::SetDateOutputFormat(const std::string& format) {
  call(*this, [&](ActXBaseControl& control) {
    const Text text = fromUtf8(format);
    // The converted text is checked before it is stored, since it decides how dates are shown.
    checkShownDates(text);
    setDateOutputFormat(control.chart(), text);
  });
}

std::string YcGantt::OverlapLayerName() const {
  return call(*this, [](ActXBaseControl& control) {
    return toUtf8(control.chart().getParameterData().getOverlapLayerName());
  });
}

void YcGantt::SetOverlapLayerName(const std::string& name) {
  call(*this, [&](ActXBaseControl& control) {
    const Text text = fromUtf8(name);
    // An empty name skips the checks and is stored as it is, so the setting can be cleared. Any
    // other name must belong to an existing layer, and that layer must be a rectangle; the two
    // cases are refused with different exceptions.
    if (!text.empty()) {
      const RyLayerBase* const layer = control.chart().getLayerHandler().find(text);
      if (!layer) refuseElement<YcElementNotExistsException>(control, ElementType::layer, text);
      if (layer->getLayerType() != LayerKind::rectangle)
        refuse<YcInvalidOverlapLayerTypeException>();
    }
    setOverlapLayerName(control.chart(), text);
  });
}

}  // namespace gantt
