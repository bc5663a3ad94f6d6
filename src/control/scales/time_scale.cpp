/*
 * Implements the public handles for time scales and their sections. A getter or setter finds the
 * bound element through its handle and then works through a property row, which reads, checks,
 * writes and shows the value. Plain values stay in the section's own slots, while looks are passed
 * down to the ribbons or grids, and the start date and the name also involve the time scale
 * handler, because it knows which scale is current.
 */
#include "gantt/time_scale.h"

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"

#include "control/gantt/session.h"
#include "control/scales/grid_rows.h"
#include "control/scales/scale_rows.h"
#include "foundation/core/format_number.h"

namespace gantt {

using namespace detail;

namespace {

constexpr auto kUnitOfSection =
    kOfSection.row(Symbol{{RySection::kBasicUnit}},
                   OneOf<YcInvalidSectionBasicUnitException, YcTimeUnit::ycDay, YcTimeUnit::ycHour,
                         YcTimeUnit::ycMinute, YcTimeUnit::ycSecond>{});

// Shares its slot with the whole-number width, but keeps the fraction. An empty slot reads as 1.
struct RealUnitWidth {
  using Bound = ElementBinding;
  static constexpr Place at{RySection::kBasicUnitWidth};

  double read(Bound& section) const { return section.object().getDoubleWithDefault(at.slot, 1); }
  void write(Bound& section, double width) const {
    // The slot holds text, and %f leaves six decimals, so 1.23456789 is kept as 1.234568.
    at.write(section, fromUtf8(foundation::formatNumber("%f", width)));
  }
};

// The upper limit is there because the same slot is also read as an int. NaN fails both
// comparisons and is refused.
void checkUnitWidth(Binding&, double width) { checkRange(width >= 0 && width <= INT_MAX); }

// The first section begins with the scale. The others make way for one that is moved.
struct StartOfSection : Date {
  DateTime read(Bound& section) const {
    // Only for the first section of the current scale does the handler's scale start count. In a
    // scale that is not current, the first section reads its own slot like the others.
    const RyTimeScaleHandler& scales = section.chart().getTimeScaleHandler();
    const RyScale* const shown = scales.getCurrRyScale();
    return shown && shown->getSection(0) == &section.object()
               ? toDateTime(section.control(), static_cast<uint32_t>(scales.getScaleStart()))
               : Date::read(section);
  }
  void write(Bound& section, DateTime date) const {
    // The date must be stored first, since the call below reads the slot again to hand the new
    // start to the scale.
    Date::write(section, date);
    static_cast<RyScale*>(section.owner())
        ->setStartDateForCurrentAndCheckOtherSections(section.control().holder().getGfClient(),
                                                      section.as<RySection>(), at.read(section));
  }
};

// Read from the first grid of the first section, and set for those of all.
struct GridsVisible {
  using Bound = ElementBinding;
  GridKind kind;

  bool read(Bound& scale) const {
    RySection* const first = scale.as<RyScale>().getSection(0);
    return first && first->getGridsVisible(kind);
  }
  bool holds(Bound&, bool) const { return false; }  // each grid sees to that
  void write(Bound& scale, bool visible) const {
    scale.chart().updates().whileSuspended(
        [&] {
          // Both loops end at the first null Part, so no counts are needed. Updates wait until the
          // last grid is set, instead of following each one.
          for (int i = 0; const Part section = sectionOf(scale, i); ++i) {
            for (int j = 0; const Part grid = gridOf(*section, kind, j); ++j) {
              setProperty(kGridVisible, *grid, visible);
            }
          }
        },
        Hold::updatesOnly);
  }
};

}  // namespace

// Sections

GANTT_PROPERTY(YcSection, TimeUnit, YcTimeUnit, kUnitOfSection)
GANTT_PROPERTY(YcSection, UnitWidth, int, kWholeUnitWidth)
GANTT_PROPERTY(YcSection, UnitWidthEx, double, kOfSection.row(RealUnitWidth{}, &checkUnitWidth))
GANTT_PROPERTY(YcSection, StartDate, DateTime,
               kOfSection.row(StartOfSection{{{RySection::kStartDate}}}))
GANTT_PROPERTY(YcSection, NonWorkIntervalsCollapsed, bool, kOfSection.yesNo(RySection::kCollapse))
GANTT_READ_ONLY(YcSection, LineColor, Argb, ofParts(ribbonsOf, kRibbonLook.lineColor()))

void YcSection::SetLineColor(Argb color) const {
  call(*this, [&](ElementBinding& section) {
    // Whether ticks follow is decided ribbon by ribbon, so one ribbon's ticks may change while
    // those of the next keep their own colour.
    for (const Part& ribbon : ribbonsOf(section))
      setColorWithTicks(*ribbon, kRibbonLook.lineColor(), kRibbonTickColor, color);
  });
}

YcRibbon YcSection::Ribbon(int index) const {
  return handleFor<YcRibbon>(
      call(*this, [&](ElementBinding& section) { return ribbonOf(section, index); }));
}

YcDateLineGrid YcSection::DateLineGrid(int index) const {
  return handleFor<YcDateLineGrid>(call(
      *this, [&](ElementBinding& section) { return gridOf(section, GridKind::dateLines, index); }));
}

YcCalendarGrid YcSection::CalendarGrid(int index) const {
  return handleFor<YcCalendarGrid>(call(
      *this, [&](ElementBinding& section) { return gridOf(section, GridKind::calendar, index); }));
}

// Scales

std::string YcTimeScale::Name() const { return getElementName(*this); }

void YcTimeScale::SetName(const std::string& name) const {
  call(*this, [&](ElementBinding& scale) {
    RyTimeScaleHandler& scales = scale.chart().getTimeScaleHandler();
    // The handler is told the current scale by name, so this has to be asked before the name
    // changes, and the new name passed on afterwards.
    const bool isActive = scales.getCurrRyScale() == &scale.object();
    scale.rename(fromUtf8(name));
    if (isActive) scales.setCurrScaleName(scale.object().getName());
  });
}

YcSection YcTimeScale::Section(int index) const {
  return handleFor<YcSection>(
      call(*this, [&](ElementBinding& scale) { return sectionOf(scale, index); }));
}

YcRibbon YcTimeScale::Ribbon(int sectionIndex, int ribbonIndex) const {
  // An index without a section gives an empty handle, which must not be asked for a ribbon.
  const YcSection section = Section(sectionIndex);
  return section ? section.Ribbon(ribbonIndex) : YcRibbon();
}

// These looks, and the font colour below, concern the ribbons of the first section only, whereas
// the two grid properties reach all sections.
GANTT_SCALE_LOOK(YcTimeScale)
GANTT_PROPERTY(YcTimeScale, FontColor, Argb, scaleWide(kRibbonFontColor))
GANTT_PROPERTY(YcTimeScale, DateGridsVisible, bool, Property{GridsVisible{GridKind::dateLines}})
GANTT_PROPERTY(YcTimeScale, CalendarGridsVisible, bool, Property{GridsVisible{GridKind::calendar}})

GANTT_ELEMENTS(YcTimeScaleCollection, YcTimeScale, TimeScale)
GANTT_ACTIVE(YcTimeScaleCollection, YcTimeScale)
GANTT_ADMIN(YcTimeScaleCollection)

YcTimeScaleCollection YcGantt::TimeScaleCollection() const {
  return handleFor<YcTimeScaleCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<ScaleList>(control, control.chart().getTimeScaleHandler());
  }));
}

}  // namespace gantt
