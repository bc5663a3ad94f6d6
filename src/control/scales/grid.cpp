/*
 * Ties the members of date line grids and calendar grids to slots of one element class, RyGrid,
 * and finds the calendar interval at a point of the picture. Rows made from kOfGrid and kGridLook
 * read, check and write the slots; local kinds serve where several members share a slot or where
 * the stored form differs from the public one. Both collections come from the group handler, which
 * keeps a separate grid handler for each of the two types.
 */
#include "gantt/grid.h"

#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/scales/grids/grid.h"
#include "app/views/pointing.h"
#include "control/base/picture.h"
#include "control/calendars/calendar_binding.h"
#include "control/gantt/session.h"
#include "control/scales/grid_rows.h"
#include "control/scales/scale_rows.h"

namespace gantt {

using namespace detail;

namespace {

// Accepts the units from year to second by comparing enumerators, so it relies on their order: a
// unit declared outside these two ends is refused. The number itself goes into the exception as
// text.
void checkGridUnit(Binding&, int unit) {
  using enum YcGridUnit;
  if (YcGridUnit{unit} < ycGridUnitYear || YcGridUnit{unit} > ycGridUnitSecond) {
    refuse<YcInvalidGridUnitException>({toText(unit)});
  }
}

// Whether a line has the label at its top, in its middle or at its bottom.
struct LabelSwitch {
  using Bound = ElementBinding;
  static constexpr Place at{RyGrid::kVerPositions};
  // The enumerator is the index into the slot's yes/no string: top is 0, center 1 and bottom 2.
  // Changing the order would make the members read and write each other's labels.
  enum Label { top, center, bottom } label;

  // The three annotation members share one slot and differ only in this index, so a grid can have
  // several labels at once.
  bool read(Bound& grid) const { return grid.object().evaluateYesNoString(at.slot, label); }
  void write(Bound& grid, bool on) const { grid.object().setYesNoString(at.slot, on, label); }
};

// It is stored as one of nine points, of which only the column counts.
struct LabelSide {
  using Bound = ElementBinding;
  static constexpr Place at{RyGrid::kHorAlignment};
  // Reads and writes the slot as a plain number, which the methods below turn into a point and
  // back.
  static constexpr Symbol kPoint{at};
  // Indexed by columnOf, so the order has to stay left, center, right.
  static constexpr YcHorizontalAlignment kByColumn[] = {YcHorizontalAlignment::ycLeftAligned,
                                                        YcHorizontalAlignment::ycHorCenterAligned,
                                                        YcHorizontalAlignment::ycRightAligned};

  // A stored number that is no valid point reads as right aligned, which is also what write takes
  // for a side that is neither left nor center.
  YcHorizontalAlignment read(Bound& grid) const {
    const NinePoint point{kPoint.read(grid)};
    return isValid(point) ? kByColumn[columnOf(point)] : YcHorizontalAlignment::ycRightAligned;
  }
  // The row of a point is not kept: if the slot held a point in the left column of another row,
  // writing the left side stores NinePoint::left. Reading gives the same side for both, since only
  // the column is looked up.
  void write(Bound& grid, YcHorizontalAlignment side) const {
    const NinePoint point = side == YcHorizontalAlignment::ycLeftAligned        ? NinePoint::left
                            : side == YcHorizontalAlignment::ycHorCenterAligned ? NinePoint::center
                                                                                : NinePoint::right;
    kPoint.write(grid, static_cast<int>(point));
  }
};

// Shared by both collections, which differ only in the handle class and in the type of grid asked
// for. The group handler must have a grid handler for that type, as the pointer is dereferenced at
// once.
template <class Collection>
Collection gridsOfGroups(const YcGantt& gantt, GridAndLineType type) {
  return handleFor<Collection>(call(gantt, [type](ActXBaseControl& control) {
    RyGridHandler& grids = *control.chart().getGroupHandler().getGroupingGridHandler(type);
    return std::make_shared<ElementList>(control, grids);
  }));
}

}  // namespace

// Lines

GANTT_GRID_OR_LINE(YcDateLineGrid)
GANTT_SPECIFICATION(YcDateLineGrid)
GANTT_MAPPED(YcDateLineGrid, LineColor, kGridLook, kMappedLineColor)
GANTT_PROPERTY(YcDateLineGrid, SnapTarget, bool, kOfGrid.yesNo(RyGrid::kCenterNotched))

GANTT_PROPERTY(YcDateLineGrid, Unit, YcGridUnit,
               kOfGrid.row(Symbol{{RyGrid::kUnit}}, &checkGridUnit))
GANTT_PROPERTY(YcDateLineGrid, Period, int, kOfGrid.number(RyGrid::kPeriod))
GANTT_PROPERTY(YcDateLineGrid, ReferenceDate, DateTime, kOfGrid.row(Date{{RyGrid::kReferenceDate}}))
GANTT_PROPERTY(YcDateLineGrid, UseReferenceDate, bool, kOfGrid.yesNo(RyGrid::kUseReferenceDate))
GANTT_PROPERTY(YcDateLineGrid, AdjustToReferenceDate, bool,
               kOfGrid.yesNo(RyGrid::kAdjustToReferenceDate))
GANTT_PROPERTY(YcDateLineGrid, ObserveDST, YcDateLineGridObserveDST,
               observeDST(kOfGrid, RyGrid::kObserveDST))

GANTT_PROPERTY(YcDateLineGrid, FormatName, std::string,
               kOfGrid.reference(RyGrid::kFormatName, ElementType::lineFormat))
GANTT_PROPERTY(YcDateLineGrid, AnnotationAtTop, bool, kOfGrid.row(LabelSwitch{LabelSwitch::top}))
GANTT_PROPERTY(YcDateLineGrid, AnnotationAtCenter, bool,
               kOfGrid.row(LabelSwitch{LabelSwitch::center}))
GANTT_PROPERTY(YcDateLineGrid, AnnotationAtBottom, bool,
               kOfGrid.row(LabelSwitch{LabelSwitch::bottom}))
GANTT_PROPERTY(YcDateLineGrid, HorAlignment, YcHorizontalAlignment, kOfGrid.row(LabelSide{}))
GANTT_PROPERTY(YcDateLineGrid, TurningAnnotationEnabled, bool, kOfGrid.yesNo(RyGrid::kTextRotate))

GANTT_GRIDS_OR_LINES(DateLineGrid)

YcDateLineGridCollection YcGantt::DateLineGridCollection() const {
  // The class of the collection and the type have to match: both grid classes use RyGrid elements,
  // so the compiler would not notice the wrong type here.
  return gridsOfGroups<YcDateLineGridCollection>(*this, GridAndLineType::lineGrid);
}

// Shadings

GANTT_GRID_OR_LINE(YcCalendarGrid)
GANTT_SPECIFICATION(YcCalendarGrid)
GANTT_MAPPED(YcCalendarGrid, LineColor, kGridLook, kMappedLineColor)
GANTT_PROPERTY(YcCalendarGrid, StartSnapTarget, bool, kOfGrid.yesNo(RyGrid::kLeftNotched))
GANTT_PROPERTY(YcCalendarGrid, EndSnapTarget, bool, kOfGrid.yesNo(RyGrid::kRightNotched))
GANTT_PROPERTY(YcCalendarGrid, Identifiable, bool, kOfGrid.yesNo(RyGrid::kIdentifiable))

GANTT_PROPERTY(YcCalendarGrid, CalendarName, std::string,
               kOfGrid.reference(RyGrid::kCalendarName, ElementType::calendar))
GANTT_PROPERTY(YcCalendarGrid, CalendarNameDataFieldIndex, int,
               kOfGrid.dataField(RyGrid::kCalendarNameField))
GANTT_PROPERTY(YcCalendarGrid, CalendarNameMapName, std::string,
               kOfGrid.reference(RyGrid::kCalendarNameFieldMap, ElementType::map))
GANTT_PROPERTY(YcCalendarGrid, UseGraphicalAttributesOfIntervals, bool,
               kOfGrid.yesNo(RyGrid::kUseHighlight))

GANTT_PROPERTY(YcCalendarGrid, Color, Argb, kGridLook.backgroundColor(ColorValue::opaque))
GANTT_PROPERTY(YcCalendarGrid, BackgroundColor, Argb, kGridLook.backgroundColor())
GANTT_MAPPED(YcCalendarGrid, BackgroundColor, kGridLook, kMappedBackgroundColor)
GANTT_PROPERTY(YcCalendarGrid, Pattern, YcFillPattern, kGridLook.pattern())
GANTT_MAPPED(YcCalendarGrid, Pattern, kGridLook, kMappedPattern)
GANTT_PROPERTY(YcCalendarGrid, PatternColor, Argb, kGridLook.patternColor())
GANTT_MAPPED(YcCalendarGrid, PatternColor, kGridLook, kMappedPatternColor)

std::optional<YcIntervalHit> YcCalendarGrid::IdentifyInterval(int x, int y) const {
  // Works in three steps: the point is converted from picture to view coordinates, the view is
  // searched for an interval of this grid there, and the result is turned into public types.
  // Without the conversion the search would look at the wrong place whenever the two systems
  // differ.
  return call(*this, [&](ElementBinding& grid) -> std::optional<YcIntervalHit> {
    ActXBaseControl& control = grid.control();
    const auto found = identifyInterval(control.view(), grid.as<RyGrid>(),
                                        pictureOf(control).inView(PicturePoint{x, y}));
    // An empty result means that the point hits no interval of this grid; it is not an error.
    if (!found) return {};
    // Start and end are taken from the hit itself and converted by the control, not read back
    // through the interval's handle.
    return YcIntervalHit{intervalHandle(control, found->interval),
                         toDateTime(control, found->start), toDateTime(control, found->end)};
  });
}

GANTT_GRIDS_OR_LINES(CalendarGrid)

YcCalendarGridCollection YcGantt::CalendarGridCollection() const {
  // Differs from the line grids in the type alone, which picks the handler that holds the
  // shadings.
  return gridsOfGroups<YcCalendarGridCollection>(*this, GridAndLineType::calendarGrid);
}

}  // namespace gantt
