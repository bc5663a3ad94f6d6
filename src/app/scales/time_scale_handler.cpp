/*
 * Runs the time scale of a chart: it supplies the axis range and the engine's scales, and keeps
 * section starts, unit widths, calendars and grids in step with the engine. New widths are worked
 * out on a copy of the engine's values, checked together and only then stored. Moving a bound,
 * changing widths and installing all end in makeRoomForUnits, which may shorten the axis so that
 * the units keep their set width. uncutAxis_ remembers the full axis in the meantime. Most methods
 * do nothing or return false while no scale is installed.
 */
#include "app/scales/time_scale_handler.h"

#include <algorithm>
#include <utility>

#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_grids.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_steps.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/document/project.h"
#include "app/scales/scale_math.h"
#include "app/settings/project_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"
#include "wrapper/scales.h"

namespace app {

// A draft of one section's unit and width, so that a change can be tried on all sections before
// the engine or the settings see it.
struct RyTimeScaleHandler::SectionWidth {
  GfSection* section;
  UnitWidth scale;
};

RyTimeScaleHandler::RyTimeScaleHandler(RyGlobalDataHolder& holder)
    : RyScaleHandlerBase(
          ScaleKind::time,
          {.type = ElementType::timeScale, .baseName = u"TimeScale", .registers = true}, &holder) {}

bool RyTimeScaleHandler::readSettings(KlBAIniFile& ini) {
  // Selects the section that the reads below refer to, so it has to come first.
  ini.setSection(getSectionBaseName());
  lineGridInHistogram_ = ini.readBool(u"LineGridInHistogram", true);
  calendarGridInHistogram_ = ini.readBool(u"CalendarGridInHistogram", true);
  // Any other text, also a missing one, means the mouse.
  viewPosition_ = ini.readString(u"ScaleChangedViewPosition") == u"RY_AT_DATELINE"
                      ? ScaleChangedViewPosition::atDateLine
                      : ScaleChangedViewPosition::atMouse;
  return RyScaleHandlerBase::readSettings(ini);
}

bool RyTimeScaleHandler::isEqualHandler(const RyScaleHandlerBase& other) const {
  const auto* const that = dynamic_cast<const RyTimeScaleHandler*>(&other);
  return that && RyScaleHandlerBase::isEqualHandler(other) &&
         lineGridInHistogram_ == that->lineGridInHistogram_ &&
         calendarGridInHistogram_ == that->calendarGridInHistogram_ &&
         viewPosition_ == that->viewPosition_;
}

// Installing

// Places are rounded from the start of the axis on. An automatic start is at first the present
// moment, on which no picture should depend.
RyScaleHandlerBase::Range RyTimeScaleHandler::getAxisRange() const {
  const RyProjectData& project = getChart()->getProject().getProjectData();
  // An automatic start goes down to a whole day, so 200000 becomes 172800, while a step of 1
  // leaves a fixed start as it is. The end is not rounded.
  const int64_t step = project.getAutoProjectStartFlag() ? RyTool::secondsOf(TimeUnit::day) : 1;
  return {roundToStep(project.getUnifiedProjectStart(), step, Rounding::down),
          project.getUnifiedProjectEnd()};
}

RyScaleHandlerBase::Range RyTimeScaleHandler::getShownRange() const {
  const RyProjectData& project = getChart()->getProject().getProjectData();
  return {project.getUnifiedVisibleProjectStart(), project.getUnifiedVisibleProjectEnd()};
}

Text RyTimeScaleHandler::chooseAutomatically(const std::vector<Text>& rules) const {
  const Range project = getAxisRange();
  // The thresholds of the rules count hours: a project of 172800 seconds still meets a threshold
  // of 48, one second more does not.
  return app::chooseScale(rules, project.end - project.start, RyTool::secondsOf(TimeUnit::hour));
}

std::unique_ptr<GfScale> RyTimeScaleHandler::createEngineScale(ScalePlace place) const {
  using enum RyBarChartComponent;
  const RyBarChartComponent component = place == ScalePlace::top      ? TimeScale
                                        : place == ScalePlace::bottom ? BottomTimeScale
                                                                      : HistogramHorScale;
  // Null tells the caller that this place is off in the chart.
  if (!getChart()->components().hasComponent(component)) return nullptr;
  auto scale = std::make_unique<GfTimeScale>(getChart()->getGfChart());
  scale->set(ScaleAttr::stretchesRibbons, true);
  return scale;
}

void RyTimeScaleHandler::afterInstalling() {
  RyBarChart& chart = *getChart();
  const RyScale& scale = *getInstalledScale();
  if (chart.components().hasComponent(RyBarChartComponent::ListTitle)) {
    chart.getTableHandler().positionTableBoxes(TableBox::header,
                                               scale.hasRibbonAt(ScalePlace::top));
  }
  if (chart.components().hasComponent(RyBarChartComponent::BottomListTitle)) {
    chart.getTableHandler().positionTableBoxes(TableBox::footer,
                                               scale.hasRibbonAt(ScalePlace::bottom));
  }
  // The sections are in the engine by now, so it shows whether their units were narrowed.
  makeRoomForUnits();
  // The exchange returns the former value, so the first installation ends here. Each later one has
  // to renew the copies of the grids and report the zoom as changed.
  if (!std::exchange(hasBeenInstalled_, true)) return;
  renewGridCopies(chart);
  chart.changes().allChanged(Shared::zoom);
}

void RyTimeScaleHandler::beforeUninstalling() {
  removeGridAndLineBases(getChart()->getGroupHandler());
}

// The time that is shown

bool RyTimeScaleHandler::setStartDate(uint32_t time, bool force) {
  // A time of 0 is no time and is refused. After a move, the axis may have to be cut differently,
  // or not at all.
  if (time == 0 || !moveBound(Bound::start, time, force)) return false;
  makeRoomForUnits();
  return true;
}

bool RyTimeScaleHandler::setEndDate(uint32_t time, bool force) {
  if (time == 0 || !moveBound(Bound::end, time, force)) return false;
  makeRoomForUnits();
  return true;
}

void RyTimeScaleHandler::distributeSectionStarts(RyScale& scale) {
  const RyMultiProject& project = getChart()->getProject();
  const RyProjectData& data = project.getProjectData();
  std::vector<WantedSectionStart> wanted;
  for (const RySection& section : scale.getSectionHandler()) {
    // The size before the push is the index of this section, which picks its configured start.
    wanted.push_back({section.getStartTime(project), data.getStartSectionDate(int(wanted.size()))});
  }
  const SectionRoom room{.axisStart = getGfAxis()->get(AxisAttr::startTime),
                         .visibleStart = data.getUnifiedVisibleProjectStart(),
                         .visibleEnd = data.getUnifiedVisibleProjectEnd()};
  int index = 0;
  for (const uint32_t start : spreadSectionStarts(wanted, room)) {
    // This only stores the starts; the engine follows when refreshSectionStartDates applies them.
    scale.getSection(index++)->setStartTime(project, start);
  }
}

// No section may pass its neighbour: those that move to the right go from the last one on.
void RyTimeScaleHandler::refreshSectionStartDates(Starts starts) {
  RyScale* const scale = getInstalledScale();
  if (!scale) return;
  if (starts == Starts::redistributed) distributeSectionStarts(*scale);
  const int count = scale->getSectionHandler().size();
  // If sections 1 and 2 go from 100 and 200 to 300 and 400, section 2 has to move first, or
  // section 1 would pass it. The first section is left alone in both loops.
  for (int i = count - 1; i > 0; --i) {
    RySection& section = *scale->getSection(i);
    const GfSection* const shown = section.getGfSection();
    if (shown && section.getStartTime(*shown) > shown->get(SectionAttr::startTime)) {
      section.apply(*getChart(), RySection::kStartDate);
    }
  }
  // The ones that move to the left go from front to back for the same reason. Those moved above
  // just get the same start once more.
  for (int i = 1; i < count; ++i) scale->getSection(i)->apply(*getChart(), RySection::kStartDate);
}

uint32_t RyTimeScaleHandler::setSectionStart(GfSection& section, uint32_t time) {
  const uint32_t before = section.get(SectionAttr::startTime);
  RySection* const owner = getSectionOf(section);
  // The engine decides first, and the setting follows only if it accepts the time. The former
  // start is returned in either case, so a caller can compare or go back.
  if (owner && time != before && section.set(SectionAttr::startTime, time) == Result::ok) {
    owner->setStartTime(section, time);
    noteChangeByUser();
  }
  return before;
}

// The widths of units

void RyTimeScaleHandler::makeRoomForUnits() {
  RyScale* const scale = getInstalledScale();
  if (!scale) return;
  RySectionHandler& sections = scale->getSectionHandler();
  const auto isAnyNarrowed = [&] { return std::ranges::any_of(sections, &RySection::isNarrowed); };
  // Each section hands over its set width again after the bounds have moved, because the engine
  // may still hold a narrowed one.
  const auto cutAxis = [&](Range range) {
    setAxisBound(Bound::start, range.start);
    setAxisBound(Bound::end, range.end);
    for (RySection& section : sections) section.apply(*getChart(), RySection::kBasicUnitWidth);
  };
  // With a full axis and no narrowed unit there is nothing to cut or to give back.
  if (!uncutAxis_ && !isAnyNarrowed()) return;
  Range all{getAxisBound(Bound::start), getAxisBound(Bound::end)};
  if (uncutAxis_) {
    // The axis first returns to its full length, and bounds that were moved further out since the
    // cut are kept as well.
    all = {std::min(all.start, uncutAxis_->start), std::max(all.end, uncutAxis_->end)};
    cutAxis(all);
  }
  uncutAxis_.reset();
  // Checked again on the full axis: if every unit fits now, it stays uncut and uncutAxis_ stays
  // empty.
  if (!isAnyNarrowed()) return;
  uncutAxis_ = all;
  // The last section must still start within the axis. If the scale covers 300 to 500 and that
  // section starts at 600, the axis is cut to 300 to 600.
  const int64_t lastSection = getRangeOf(*getEngineSections().back()).start;
  cutAxis({getScaleStart(), std::max(getScaleEnd(), lastSection)});
}

std::vector<RyTimeScaleHandler::SectionWidth> RyTimeScaleHandler::getSectionWidths() const {
  std::vector<SectionWidth> widths;
  for (GfSection* const section : getEngineSections()) {
    // Read from the engine and not from the settings, so a narrowed unit counts with its present
    // width.
    widths.push_back(
        {section, {section->get(SectionAttr::timeUnit), section->getBasicUnitWidth()}});
  }
  return widths;
}

bool RyTimeScaleHandler::fitsAxis(const std::vector<SectionWidth>& widths) const {
  double sum = 0;
  for (const auto& [section, scale] : widths) {
    // Written this way round, the test refuses not only 0 and negative widths but also a width
    // that is not a number.
    if (!(scale.width > 0)) return false;
    const Range range = getRangeOf(*section);
    const int64_t start = std::max(range.start, getScaleStart());
    const int64_t end = std::min(range.end, getScaleEnd());
    // Only the part of a section within the scale counts. At 100 for a day, ten days of which two
    // lie in the scale add 200. If no section has such a part, the sum stays 0 and the widths are
    // refused.
    if (start < end) sum += widthOfTime(static_cast<uint32_t>(end - start), scale);
  }
  return sum > 0 && sum < kWidthLimit;
}

bool RyTimeScaleHandler::isValidUnitWidth(const GfSection& section, double width) const {
  std::vector<SectionWidth> widths = getSectionWidths();
  for (SectionWidth& one : widths) {
    // The width is taken in the section's present unit and tried on the draft alone; nothing
    // changes in the engine.
    if (one.section == &section) one.scale.width = width;
  }
  return fitsAxis(widths);
}

bool RyTimeScaleHandler::setSectionWidths(std::vector<SectionWidth> widths) {
  // A day of 4,800,000,000 is beyond kWidthLimit, but as an hour of 200,000,000 it fits. So the
  // units are refined before the check, which would refuse the width otherwise.
  for (SectionWidth& one : widths) one.scale = refineUnit(one.scale);
  // All or nothing: one width that does not fit leaves every section as it was.
  if (!fitsAxis(widths)) return false;
  for (const auto& [section, scale] : widths) {
    // The width goes first: with the finer unit, the former width would be beyond all limits.
    storeUnitWidth(*section, scale.width);
    if (scale.unit == section->get(SectionAttr::timeUnit)) continue;
    RySection& owner = *getSectionOf(*section);
    owner.setYCDefineString(RySection::kBasicUnit, scale.unit);
    // A change of the unit makes the section hand over its width again too, now measured in the
    // new unit.
    owner.apply(*getChart(), RySection::kBasicUnit);
    noteChangeByUser();
  }
  makeRoomForUnits();
  return true;
}

bool RyTimeScaleHandler::setSectionUnitWidth(GfSection& section, double width) {
  std::vector<SectionWidth> widths = getSectionWidths();
  const auto one = std::ranges::find(widths, &section, &SectionWidth::section);
  // A section that does not belong to this scale is refused.
  if (one == widths.end()) return false;
  one->scale.width = width;
  return setSectionWidths(std::move(widths));
}

bool RyTimeScaleHandler::scaleAllSectionWidths(double factor) {
  std::vector<SectionWidth> widths = getSectionWidths();
  // One factor for all keeps the proportions between sections. With 0 or a negative factor,
  // fitsAxis refuses the result.
  for (SectionWidth& one : widths) one.scale.width *= factor;
  return setSectionWidths(std::move(widths));
}

// Calendars and grids

void RyTimeScaleHandler::reassignRyCalendar(CalendarUser user, RyCalendar* given) {
  if (RyScale* const scale = getInstalledScale()) {
    for (RySection& section : scale->getSectionHandler()) {
      section.reassignCalendar(user, *getChart(), given);
    }
  }
}

void RyTimeScaleHandler::reassignAllCalendars() {
  if (!isInstalled()) return;
  for (const CalendarUser user : kCalendarUsers) reassignRyCalendar(user);
  // The copies come last, when the grids of the sections already have their new calendars.
  renewGridCopies(*getChart());
}

void RyTimeScaleHandler::notifyCalendar(CalendarUser user, const GfCalendar* removed) {
  if (RyScale* const scale = getInstalledScale()) {
    for (RySection& section : scale->getSectionHandler()) section.notifyCalendar(user, removed);
  }
}

std::vector<const GfRect*> RyTimeScaleHandler::getGridAreas(GridKind kind) const {
  // Calendar grids and lines have separate switches for reaching into the histograms.
  const bool inHistograms =
      kind == GridKind::calendar ? calendarGridInHistogram_ : lineGridInHistogram_;
  return areasOfGrids(*getChart(), inHistograms);
}

// Each section shades its own time, after its own pattern.
void RyTimeScaleHandler::updateHistogramGrids(bool show, const RyHistogram& histogram) {
  RyScale* const scale = getInstalledScale();
  if (!scale) return;
  for (RySection& section : scale->getSectionHandler()) {
    // The list can be used without a check for null, since a section of time has one for calendar
    // grids even when it is empty.
    RyGridHandler& grids = *section.getGridHandler(GridKind::calendar);
    RyGrid* const proxy = show ? grids.getProxyGrid(GridUser::histograms) : nullptr;
    // A section that is to show nothing, has no proxy or is not in the engine drops what it had in
    // this histogram.
    if (proxy && section.getGfSection()) {
      proxy->showInHistogram(*getChart(), histogram, *section.getGfSection());
    } else {
      grids.forgetHistogram(histogram);
    }
  }
}

void RyTimeScaleHandler::setGridVisibility(const GfSection& section, GridKind kind, bool visible) {
  RySection* const owner = getSectionOf(section);
  const RyGridHandler* const grids = owner ? owner->getGridHandler(kind) : nullptr;
  if (!grids) return;
  for (const RyGrid& grid : *grids) {
    // Only the engine's grid is switched. The kVisible setting stays as it is, and a grid that is
    // not in the engine is skipped.
    if (GfGrid* const shown = grid.getGfGrid()) shown->set(GridAttr::visible, visible);
  }
}

}  // namespace app
