#include "api/objects/appearance/format_changes.h"

#include "engine/core/chart/chart.h"
#include "engine/raster/raster.h"

namespace api {

using namespace engine;

FormatChange::FormatChange(YcFormat& format)
    : format_(format),
      before_{format.getTotalWidth(), format.getTotalHeight()},
      wasWaiting_(format.isRelayoutPending()) {}

void FormatChange::finish() const {
  if (format_.isLayoutSuspended()) return;
  if (format_.isRelayoutPending()) format_.requestRelayout();
  YcChart* const chart = format_.getChart();
  if (!chart || !format_.isUsed() || chart->isSuspended(Updates::formatRelayout)) return;

  chart->advanceChangeStamp();
  if (!chart->isLayoutSuspended()) {
    // The size of a label says nothing about the bars that have it.
    const bool anySize = wasWaiting_ || format_.getKind() == FormatKind::layer;
    // Nor does the height of a table format, which was that of the last row that it was fitted to.
    const bool anyHeight = anySize || format_.getKind() == FormatKind::table;
    const PerAxis<bool> changed{.row = anyHeight || format_.getTotalHeight() != before_.height,
                                .column = anySize || format_.getTotalWidth() != before_.width};
    for (const Axis axis : {Axis::column, Axis::row}) {
      if (!changed[axis]) continue;
      chart->getRaster().recalcBands(axis);
      chart->getRaster().recalcLayout(axis);
    }
    if (format_.getKind() == FormatKind::box) chart->relayoutBorderBoxes();
  }
  repaint();
}

void FormatChange::repaint() const {
  YcChart* const chart = format_.getChart();
  if (chart && format_.isUsed()) chart->invalidateAll();
}

StateSymbolMode stateSymbolModeOf(int32_t value) {
  const bool isMode = value & static_cast<int32_t>(StateSymbolMode::withoutChildLine);
  return static_cast<StateSymbolMode>(isMode ? value : value != 0);
}

}  // namespace api
