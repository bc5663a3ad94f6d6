// The hooks of mouse and keyboard, as public events.
#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/interaction/additional_views.h"
#include "control/base/bar_control.h"
#include "control/base/conversions.h"
#include "control/base/picture.h"
#include "control/data/collections.h"
#include "control/data/record_binding.h"
#include "control/grouping/groups.h"
#include "control/histograms/histogram_binding.h"
#include "control/interaction/sash_binding.h"
#include "gantt/interaction_events.h"

namespace gantt::detail {
namespace {

// Handles

template <class Public>
Public elementHandle(ActXBaseControl& control, RyAttribute* element, RyHandler* handler,
                     RyAttribute* owner = nullptr) {
  // A null element gives an empty handle. This has to come before the binding is made, since the
  // binding takes the element by reference. Callers can therefore pass on what a lookup returned
  // without testing it.
  if (!element) return {};
  return handleFor<Public>(std::make_shared<ElementBinding>(control, *element, handler, owner));
}

YcBox boxHandle(ActXBaseControl& control, RyObjectContainer* box) {
  return elementHandle<YcBox>(control, box, &control.project().getObjectContainerHandler());
}

YcDateLine dateLineHandle(ActXBaseControl& control, RyDateLine& line) {
  return elementHandle<YcDateLine>(control, &line, &control.chart().getDateLineHandler());
}

// The scale handler serves twice: it supplies the current scale and is stored as the handler of
// the binding. If there is no current scale, the handle is empty. The owner is needed for scales
// that belong to something else, as a numeric scale does to its histogram.
template <class Public>
Public currentScaleHandle(ActXBaseControl& control, RyScaleHandlerBase& scales,
                          RyAttribute* owner = nullptr) {
  return elementHandle<Public>(control, scales.getCurrRyScale(), &scales, owner);
}

// It is that of a section of the time scale, or one of those for rows and groups.
YcCalendarGrid calendarGridHandle(ActXBaseControl& control, RyGrid& grid) {
  // Without a current time scale the loop doesn't run, and the grid is taken for one of rows and
  // groups.
  const RyScale* const scale = control.chart().getTimeScaleHandler().getCurrRyScale();
  // The number of sections isn't asked for; the first index without a section ends the loop.
  for (int index = 0; scale && scale->getSection(index); ++index) {
    RySection* const section = scale->getSection(index);
    RyGridHandler* const grids = section->getGridHandler(GridKind::calendar);
    // A negative index means that the grid isn't in this handler. The section that has it becomes
    // the owner in the handle, which is how the grid can later be traced to its section.
    if (grids->indexOf(grid) >= 0)
      return elementHandle<YcCalendarGrid>(control, &grid, grids, section);
  }
  // Reached when no section has the grid. It isn't looked up in the grouping handler, so the
  // caller must pass a grid from one of these two places. Such a grid gets no owner.
  return elementHandle<YcCalendarGrid>(
      control, &grid,
      control.chart().getGroupHandler().getGroupingGridHandler(GridAndLineType::calendarGrid));
}

// A plain cast, so both enums must number the table sides alike.
YcTablePosition sideOf(RyTablePosition side) { return static_cast<YcTablePosition>(side); }

// Describes a field for the events of selecting and of in-place editing, which share these
// arguments. The field may belong to a box, a node or the row that heads a group.
YcFieldEventArgs describeField(ActXBaseControl& control, const FieldInView& field) {
  using enum YcObjectType;
  const RyBarGroup* const group = field.node ? field.node->getHeadedGroup() : nullptr;
  // A row counts as a node by the type of its record. A group's heading row is a RyLogicNode too,
  // but fails this test, so it is reported through Group and Node gets a null pointer.
  const bool isNode =
      field.node && field.node->getRecord()->getDRObjectType() == DRObjectType::node;
  const bool inTable = field.location == RyLocationEnum::table;
  const PictureMap picture = pictureOf(control);
  // Bound by position: the two rectangles of the field come first, then the two of the object. The
  // event lists the object's first, so swapping names here would silently mix them up.
  const auto [complete, visible, object, visibleObject] = field.rects;
  // A box wins over whatever else is set, and for it the location plays no part in the type. A
  // node's field in the table gives ycObjTypeNodeInTable, and the same field outside it
  // ycObjTypeNodeInDiagram. Whatever is neither box nor node is reported as a group.
  return {.ObjectType = field.box ? ycObjTypeBox
                        : isNode  ? (inTable ? ycObjTypeNodeInTable : ycObjTypeNodeInDiagram)
                                  : (inTable ? ycObjTypeGroupInTable : ycObjTypeGroupInDiagram),
          .Node = recordHandle<YcNode>(control, isNode ? field.node : nullptr),
          .Group = groupHandle(control, group),
          .Box = boxHandle(control, field.box),
          .FieldIndex = field.fieldIndex,
          .ObjRectComplete = describe(picture.inPicture(object)),
          .ObjRectVisible = describe(picture.inPicture(visibleObject)),
          .FldRectComplete = describe(picture.inPicture(complete)),
          .FldRectVisible = describe(picture.inPicture(visible))};
}

// Asking

template <class MakeArgs>
EventStatus askApplication(ActXBaseControl& control, const MakeArgs& makeArgs) {
  // Takes a function that makes the arguments, not the arguments themselves, so building handles
  // is left to raise.
  const auto args = control.raise(makeArgs);
  // If raise gives back no arguments, nobody has decided and the default behaviour applies.
  // Otherwise the status is cast, which needs the same numbers in both enums.
  return args ? static_cast<EventStatus>(args->ReturnStatus) : EventStatus::byDefault;
}

// Who has made the change is told when it is refused.
template <class MakeArgs>
EventStatus askAboutChange(ActXBaseControl& control, const MakeArgs& makeArgs) {
  // The status goes back unchanged, while the control is told just whether it accepts the change.
  // The note is made before returning, so it is in place by the time the caller acts on the
  // status.
  const EventStatus status = askApplication(control, makeArgs);
  control.noteDecision(accepts(status));
  return status;
}

// `describe` makes what the three events of one kind of object have in common.
template <class Left, class Right, class Double, class Describe>
EventStatus askAboutClick(ActXBaseControl& control, Click click, const Describe& describe) {
  // Handlers get the position in picture coordinates, so it is converted once here for all three
  // kinds.
  const PicturePoint pixel = pictureOf(control).inPicture(click.at);
  const YcClickEventArgs at{pixel.x, pixel.y};
  switch (click.type) {
    case RyClickType::left:
      return askApplication(control, [&] { return Left{describe(at)}; });
    case RyClickType::right:
      return askApplication(control, [&] { return Right{describe(at)}; });
    // Any type other than left and right is raised as a double click.
    default:
      return askApplication(control, [&] { return Double{describe(at)}; });
  }
}

}  // namespace

// Builds the names of the event types from the noun: YcNode leads to YcNodeLeftClickingEventArgs,
// its right and double counterparts, and YcNodeClickEventArgs for the shared part. It uses
// `control_` and `click` of the method around it, so both names must exist there. The further
// arguments fill the shared part in order after the position, and are evaluated inside the lambda,
// when the event is described.
#define ASK_ABOUT_CLICK(Noun, ...)                                                         \
  askAboutClick<Noun##LeftClickingEventArgs, Noun##RightClickingEventArgs,                 \
                Noun##DoubleClickingEventArgs>(control_, click, [&](YcClickEventArgs at) { \
    return Noun##ClickEventArgs{at, __VA_ARGS__};                                          \
  })

// Clicks

EventStatus ActXBarControl::eventNodeClick(Click click, RyLogicNode& node,
                                           RyLocationEnum location) {
  return ASK_ABOUT_CLICK(YcNode, recordHandle<YcNode>(control_, &node),
                         static_cast<YcLocation>(location));
}

EventStatus ActXBarControl::eventGroupClick(Click click, RyBarGroup& group) {
  return ASK_ABOUT_CLICK(YcGroup, groupHandle(control_, &group));
}

// A click can hit several links at once; they go out together in one event, not in one event each.
EventStatus ActXBarControl::eventLinkClickCltn(Click click, std::span<RyLink* const> links) {
  return ASK_ABOUT_CLICK(YcLink, theseLinks(control_, {links.begin(), links.end()}));
}

EventStatus ActXBarControl::eventObjectContainerClick(Click click, RyObjectContainer& box) {
  return ASK_ABOUT_CLICK(YcBox, boxHandle(control_, &box));
}

// Columns count from 0 inside and from 1 in public, so the first column is reported as 1. If that
// side has no current table, the table handle is empty, but side and column are still given.
EventStatus ActXBarControl::eventTableCaptionClick(Click click, RyTablePosition side, int column) {
  RyTableHandler& tables = getChart().getTableHandler();
  return ASK_ABOUT_CLICK(YcTableCaption,
                         elementHandle<YcTable>(control_, tables.getCurrentTable(side), &tables),
                         sideOf(side), column + 1);
}

EventStatus ActXBarControl::eventTimeScaleClick(Click click) {
  return ASK_ABOUT_CLICK(
      YcTimeScale, currentScaleHandle<YcTimeScale>(control_, getChart().getTimeScaleHandler()));
}

// The scale's handle gets the histogram as its owner, because each histogram has a numeric scale
// handler of its own. The histogram is also given as a separate argument.
EventStatus ActXBarControl::eventNumericScaleClick(Click click, RyHistogram& histogram) {
  return ASK_ABOUT_CLICK(
      YcNumericScale, histogramHandle(control_, histogram),
      currentScaleHandle<YcNumericScale>(control_, histogram.getNumericScaleHandler(), &histogram));
}

// Curves are kept by their histogram's curve handler, so the binding needs that handler and the
// histogram as owner.
EventStatus ActXBarControl::eventCurveClick(Click click, RyHistogram& histogram, RyCurve& curve) {
  return ASK_ABOUT_CLICK(
      YcCurve, elementHandle<YcCurve>(control_, &curve, &histogram.getCurveHandler(), &histogram));
}

EventStatus ActXBarControl::eventDateLineClick(Click click, RyDateLine& line) {
  return ASK_ABOUT_CLICK(YcDateLine, dateLineHandle(control_, line));
}

// The grid arrives without its place, so calendarGridHandle has to find out which section it
// belongs to, if any.
EventStatus ActXBarControl::eventCalendarGridClick(Click click, RyGrid& grid) {
  return ASK_ABOUT_CLICK(YcCalendarGrid, calendarGridHandle(control_, grid));
}

#undef ASK_ABOUT_CLICK

// Only reports the button; the arguments that raise gives back aren't looked at, so a handler
// can't refuse anything here.
void ActXBarControl::eventSashButtonClick(RySashType sash, int button) {
  if (sash == RySashType::additional) return;  // the public classes don't know it
  control_.raise([&] {
    return YcSashButtonClickedEventArgs{
        handleFor<YcSash>(std::make_shared<SashBinding>(control_, sash)), button};
  });
}

void ActXBarControl::eventAdditionalViewClosed(AdditionalViewType type) {
  if (type != AdditionalViewType::world) return;  // the public classes know no other
  control_.raise([] { return YcWorldViewClosedEventArgs{}; });
}

void ActXBarControl::eventZoomFactorChanged() {
  control_.raise([] { return YcZoomFactorChangedEventArgs{}; });
}

// Fields

EventStatus ActXBarControl::eventSelectField(const FieldInView& field) {
  return askApplication(control_,
                        [&] { return YcFieldSelectingEventArgs{describeField(control_, field)}; });
}

EventStatus ActXBarControl::eventShowInPlaceEditor(const FieldInView& field) {
  return askApplication(
      control_, [&] { return YcInPlaceEditorShowingEventArgs{describeField(control_, field)}; });
}

// Nodes, groups, boxes and date lines

void ActXBarControl::eventNodeResizeStart(RyLogicNode& node, RyLayerBase& layer, bool atStart) {
  control_.raise([&] {
    return YcNodeResizeStartingEventArgs{
        recordHandle<YcNode>(control_, &node),
        elementHandle<YcLayer>(control_, &layer, &getChart().getLayerHandler()), atStart};
  });
}

// Asked before the change. The kind of modification is cast, so a value added to GroupModification
// needs the same number in the public enum.
EventStatus ActXBarControl::eventGroupModify(RyBarGroup& group, GroupModification how) {
  return askAboutChange(control_, [&] {
    return YcGroupModifyingEventArgs{groupHandle(control_, &group),
                                     static_cast<YcGroupModificationTypes>(how)};
  });
}

// The event wants corners where the area has a size. An area at x 10 and y 20 that is 30 wide and
// 5 high becomes 10, 20, 40, 25.
EventStatus ActXBarControl::eventObjectContainerCreate(RyObjectContainer& box, PixelArea area) {
  return askAboutChange(control_, [&] {
    return YcBoxCreatingEventArgs{boxHandle(control_, &box),
                                  {area.x, area.y, area.x + area.width, area.y + area.height}};
  });
}

// The counterpart of eventObjectContainerCreate once the box exists; it carries no area and can't
// be refused.
void ActXBarControl::eventObjectContainerCreateComplete(RyObjectContainer& box) {
  control_.raise([&] { return YcBoxCreatedEventArgs{boxHandle(control_, &box)}; });
}

EventStatus ActXBarControl::eventObjectContainerModify(RyObjectContainer& box,
                                                       BoxModification how) {
  return askAboutChange(control_, [&] {
    return YcBoxModifyingEventArgs{boxHandle(control_, &box),
                                   static_cast<YcBoxModificationTypes>(how)};
  });
}

// Takes a Modification, whereas the question before it takes a BoxModification. Both are cast to
// the same public enum, so the numbers of both have to agree with it.
void ActXBarControl::eventObjectContainerModifyComplete(RyObjectContainer& box, Modification how) {
  control_.raise([&] {
    return YcBoxModifiedEventArgs{boxHandle(control_, &box),
                                  static_cast<YcBoxModificationTypes>(how)};
  });
}

// The event carries just the line and no date, neither here nor in the notice that follows.
EventStatus ActXBarControl::eventDateLineModify(RyDateLine& line) {
  return askAboutChange(
      control_, [&] { return YcDateLineModifyingEventArgs{dateLineHandle(control_, line)}; });
}

void ActXBarControl::eventDateLineModifyComplete(RyDateLine& line) {
  control_.raise([&] { return YcDateLineModifiedEventArgs{dateLineHandle(control_, line)}; });
}

// Columns and sashes

EventStatus ActXBarControl::eventResizeColumnWidth(RyTablePosition side, int column, int width) {
  return askAboutChange(control_, [&] {
    return YcColumnWidthResizingEventArgs{sideOf(side), column + 1, width};
  });
}

void ActXBarControl::eventResizeColumnWidthComplete(RyTablePosition side, int column, int width) {
  control_.raise([&] { return YcColumnWidthResizedEventArgs{sideOf(side), column + 1, width}; });
}

// Unlike the resizing event this one has no width to offer, just the side and the column.
EventStatus ActXBarControl::eventOptimizeTableColumnWidth(RyTablePosition side, int column) {
  return askAboutChange(control_, [&] {
    return YcColumnWidthOptimizingEventArgs{sideOf(side), column + 1};
  });
}

// Whole tables are resized by a ratio, where single columns are given a width as an integer.
EventStatus ActXBarControl::eventResizeTableWidth(RyTablePosition side, double ratio) {
  return askAboutChange(control_, [&] {
    return YcTableWidthResizingEventArgs{sideOf(side), ratio};
  });
}

void ActXBarControl::eventResizeTableWidthComplete(RyTablePosition side, double ratio) {
  control_.raise([&] { return YcTableWidthResizedEventArgs{sideOf(side), ratio}; });
}

EventStatus ActXBarControl::eventResizeHistogramsHeight(double ratio) {
  return askAboutChange(control_, [&] { return YcHistogramsHeightResizingEventArgs{ratio}; });
}

void ActXBarControl::eventResizeHistogramsHeightChanged(double ratio) {
  control_.raise([&] { return YcHistogramsHeightResizedEventArgs{ratio}; });
}

// Scales

EventStatus ActXBarControl::eventTimeScaleSectionStartModify(int section, uint32_t start) {
  return askAboutChange(control_, [&] {
    return YcTimeScaleSectionStartModifyingEventArgs{section, toDateTime(control_, start)};
  });
}

void ActXBarControl::eventTimeScaleSectionStartModifyComplete(int section, uint32_t start) {
  control_.raise([&] {
    return YcTimeScaleSectionStartModifiedEventArgs{section, toDateTime(control_, start)};
  });
}

// The new scale is given as the width of a unit and, other than for numeric scales, may have a
// fraction.
EventStatus ActXBarControl::eventTimeScaleSectionRescale(int section, double unitWidth) {
  return askAboutChange(control_, [&] {
    return YcTimeScaleSectionRescalingEventArgs{section, unitWidth};
  });
}

void ActXBarControl::eventTimeScaleSectionRescaleComplete(int section, double unitWidth) {
  control_.raise([&] { return YcTimeScaleSectionRescaledEventArgs{section, unitWidth}; });
}

// The histogram stands for its numeric scale in this event and in the notice after it, so no
// handle for the scale itself is made.
EventStatus ActXBarControl::eventNumericScaleRescale(RyHistogram& histogram, int unitWidth) {
  return askAboutChange(control_, [&] {
    return YcNumericScaleRescalingEventArgs{histogramHandle(control_, histogram), unitWidth};
  });
}

void ActXBarControl::eventNumericScaleRescaleComplete(RyHistogram& histogram, int unitWidth) {
  control_.raise([&] {
    return YcNumericScaleRescaledEventArgs{histogramHandle(control_, histogram), unitWidth};
  });
}

}  // namespace gantt::detail
