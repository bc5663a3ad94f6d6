/*
 * Holds the settings, background, scales and curves of one histogram, and puts it into a chart or
 * takes it out. What exists only while it is installed lives in inChart_, so a null pointer there
 * means that it is not installed. Installing makes the row first, then the scale in the cell to
 * its left, then the curves. removeFromChart takes all of this back, and also cleans up when the
 * scale can't be installed.
 */
#include "app/histograms/histogram.h"

#include "app/base/configuration/ini_file.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/time_scale_handler.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// clang-format off
constexpr Key kHistogramKeys[] = {
    {.slot = RyHistogram::kModificationAllowed, .name = u"ModificationAllowed", .fresh = u"YES"},
    {.slot = RyHistogram::kVisible, .name = u"Visible", .fresh = u"YES", .missing = u"YES",
     .keepsEmpty = true},
    {.slot = RyHistogram::kStartValue, .name = u"StartValue", .fresh = u"0", .keepsEmpty = true},
    {.slot = RyHistogram::kEndValue, .name = u"EndValue", .fresh = u"10", .ifEmpty = u"10",
     .keepsEmpty = true},
    {.slot = RyHistogram::kCalendarName, .name = u"CalendarName",
     .refersTo = ElementType::calendar},
    {.slot = RyHistogram::kCalendarGridVisible, .name = u"CalendarGridVisible", .fresh = u"NO",
     .missing = u"NO"},
    {.slot = RyHistogram::kMoveCurvePointMode, .name = u"MoveCurvePointMode"},
};
// clang-format on

const KeyTable& histogramKeys() {
  // Made on the first call and not destroyed, so histograms that go at program exit can still use
  // it.
  static const KeyTable& table = *new KeyTable(kHistogramKeys);
  return table;
}

}  // namespace

struct RyHistogram::InChart {
  explicit InChart(RyBarChart& owner)
      : chart(owner), cell(owner.getGfChart()), area(owner.getGfChart(), RectKind::cells) {}

  RyBarChart& chart;
  Cell cell;
  GfRect area;
};

RyHistogram::RyHistogram() : RyAttributeEx(histogramKeys()), scales_(*this), curves_(*this) {}

// inChart_ is left out, so a copy starts uninstalled even if the other one is in a chart. The
// handlers are copied with the new histogram as their owner.
RyHistogram::RyHistogram(const RyHistogram& other)
    : RyAttributeEx(other),
      background_(other.background_),
      scales_(*this, other.scales_),
      curves_(*this, other.curves_) {}

// The members are destroyed after this body, so the scales and curves still exist while they are
// taken out of the chart.
RyHistogram::~RyHistogram() { removeFromChart(); }

std::optional<PointMove> RyHistogram::getMoveCurvePointMode() const {
  return readPointMove(getString(kMoveCurvePointMode));
}

bool RyHistogram::setStartValueAndRescale(int value) {
  setInt(kStartValue, value);
  return rescaleTo({value, scales_.getStartEndValues().highest});
}

bool RyHistogram::setEndValueAndRescale(int value) {
  setInt(kEndValue, value);
  return rescaleTo({scales_.getStartEndValues().lowest, value});
}

// Without a chart this returns false, though the setters have stored their value by then. They
// pass the opposite end as the scale has it now, not as the settings hold it.
bool RyHistogram::rescaleTo(ValueRange range) {
  if (!inChart_ || !scales_.setStartEndValues(range)) return false;
  inChart_->chart.updates().updatePanes(PaneUpdate::histogramRows);
  return true;
}

void RyHistogram::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType);
  completeBackground();
  scales_.setCurrScaleName(scales_.addWithDefaults({}).getName());
  curves_.addWithDefaults({});
}

void RyHistogram::completeBackground() {
  constexpr std::pair<Slot, TextView> kLook[] = {
      {RyHighlight::kPatternBackground, u"ARGB(0,255,255,255)"},
      {RyHighlight::kFillPattern, u"YC_NO_PATTERN"}};
  for (const auto& [slot, text] : kLook) {
    // Only empty slots are filled, so a look that was read from the configuration stays.
    if (background_.getString(slot).empty()) background_.setString(slot, text);
  }
}

// The configuration

std::vector<OwnedPart> RyHistogram::parts(TextView section) {
  return {{.list = &scales_, .section = Text(section) + u"NumericScale", .required = true},
          {.list = &curves_, .section = Text(section) + u"CURVE"},
          {.attribute = &background_, .section = Text(section)}};
}

// Older configurations keep the range of values with the scales.
void RyHistogram::readExtras(KlBAIniFile& ini) {
  if (getString(kMoveCurvePointMode) == kOlderNoPointMove) setString(kMoveCurvePointMode, u"YC_NO");
  if (ini.existsKey(u"StartValue")) return;
  // This leaves the file at the section of the scales, so nothing that needs the histogram's own
  // section may follow.
  ini.setSection(getSectionName() + u"NumericScale");
  setString(kStartValue, ini.readString(u"StartValue"));
  setString(kEndValue, ini.readString(u"EndValue", getString(kEndValue)));
}

void RyHistogram::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  const bool isOwnedByOne = descriptor.elementType == ElementType::curve ||
                            descriptor.elementType == ElementType::numericScale;
  // Names of curves and scales count only within their owner, so a usage that names another
  // histogram is not meant for this one. Without an owner's name, it is passed on.
  if (isOwnedByOne && !descriptor.ownerName.empty() && descriptor.ownerName != getName()) return;
  RyAttributeEx::handleRefElementUsage(descriptor);
}

// In the chart

RyBarChart* RyHistogram::getChart() const { return inChart_ ? &inChart_->chart : nullptr; }

// Points into inChart_, so it must not be kept beyond removeFromChart. The same goes for
// getCellRect.
const GfPosition* RyHistogram::getGfCellPosition() const {
  return inChart_ ? &inChart_->cell : nullptr;
}

const GfRect* RyHistogram::getCellRect() const { return inChart_ ? &inChart_->area : nullptr; }

bool RyHistogram::installIntoChart(RyBarChart& chart, int index) {
  if (inChart_ || !isVisible()) return false;
  // Has to be set before the steps below, since removeFromChart does nothing without it and could
  // not undo them.
  inChart_ = std::make_unique<InChart>(chart);
  Cell& cell = inChart_->cell;
  GfHighlight& look = background_.getOrCreateGfHighlight(chart.getGfChart());
  background_.setString(RyHighlight::kLineColor, {});
  modifyGfHighlight(chart.getClient(), look, background_);
  chart.areas().insertHistogramCell(cell, index, &look);
  inChart_->area.setPositions(cell, cell);

  const Cell leftOfIt(chart.getGfChart(), cell.column() - 1, cell.row());
  if (!scales_.installCurrentScaleIntoChart(chart, &leftOfIt, nullptr)) {
    // The curves are not installed yet at this point, so removeCurves also gets called for curves
    // that were never put in.
    removeFromChart();
    return false;
  }
  curves_.installCurves();
  return true;
}

bool RyHistogram::removeFromChart() {
  if (!inChart_) return false;
  RyBarChart& chart = inChart_->chart;
  curves_.removeCurves();
  chart.getTimeScaleHandler().updateHistogramGrids(false, *this);
  scales_.uninstall(RyScaleHandlerBase::Binding::dropped);
  // The cell goes with inChart_, so its row is read first. By the time the row is removed, the
  // histogram already counts as not installed.
  const int row = inChart_->cell.row();
  inChart_.reset();
  chart.areas().removeHistogramRow(row);
  // Comes last, as the row was inserted with this highlight and has to be gone before it is
  // released.
  background_.engine().releaseAll();
  return true;
}

}  // namespace app
