#pragma once

#include "gantt/box.h"
#include "gantt/date_line.h"
#include "gantt/enums/control.h"
#include "gantt/enums/layers.h"
#include "gantt/grid.h"
#include "gantt/group.h"
#include "gantt/histogram.h"
#include "gantt/layer.h"
#include "gantt/node.h"
#include "gantt/numeric_scale.h"
#include "gantt/table.h"
#include "gantt/time_scale.h"
#include "gantt/values.h"

// The events of mouse and keyboard. What gantt/events.h says holds for them too. A drag that is
// refused leaves records, configuration and picture as they were, and raises no event in -ed.
//
// Some gestures wait for a key of the section [BarParameter] in the configuration, each "YC_ON":
//
//   SortNodesViaTableTitle               a click on a caption sorts
//   AllowTableColumnWidthOptimization    YcColumnWidthOptimizing
//   ModifySectionStartDate               YcTimeScaleSectionStartModifying, and -Modified
//   ResizeNumericBasicUnitWidth          YcNumericScaleRescaling, and -Rescaled
namespace gantt {

// ---- Clicks

// A refusal keeps the click from marking, sorting and editing. A right click marks its node or
// group for a context menu, unless the answer is ycRetStatNoPopup; for a bar that was not marked,
// YcNodeLeftClicking follows.
struct YcClickEventArgs {
  int X;  // in pixels of the picture
  int Y;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};

struct YcNodeClickEventArgs : YcClickEventArgs {
  YcNode Node;
  YcLocation Location;
};
struct YcNodeLeftClickingEventArgs : YcNodeClickEventArgs {};
struct YcNodeRightClickingEventArgs : YcNodeClickEventArgs {};
struct YcNodeDoubleClickingEventArgs : YcNodeClickEventArgs {};

struct YcGroupClickEventArgs : YcClickEventArgs {
  YcGroup Group;
};
struct YcGroupLeftClickingEventArgs : YcGroupClickEventArgs {};
struct YcGroupRightClickingEventArgs : YcGroupClickEventArgs {};
struct YcGroupDoubleClickingEventArgs : YcGroupClickEventArgs {};

struct YcLinkClickEventArgs : YcClickEventArgs {
  YcLinkCollection LinkCollection;  // the nearest ones, up to four pixels off
};
struct YcLinkLeftClickingEventArgs : YcLinkClickEventArgs {};
struct YcLinkRightClickingEventArgs : YcLinkClickEventArgs {};
struct YcLinkDoubleClickingEventArgs : YcLinkClickEventArgs {};

struct YcBoxClickEventArgs : YcClickEventArgs {
  YcBox Box;
};
struct YcBoxLeftClickingEventArgs : YcBoxClickEventArgs {};
struct YcBoxRightClickingEventArgs : YcBoxClickEventArgs {};
struct YcBoxDoubleClickingEventArgs : YcBoxClickEventArgs {};

struct YcTableCaptionClickEventArgs : YcClickEventArgs {
  YcTable Table;
  YcTablePosition TablePosition;
  int ColumnIndex;  // from 1
};
struct YcTableCaptionLeftClickingEventArgs : YcTableCaptionClickEventArgs {};
struct YcTableCaptionRightClickingEventArgs : YcTableCaptionClickEventArgs {};
struct YcTableCaptionDoubleClickingEventArgs : YcTableCaptionClickEventArgs {};

struct YcTimeScaleClickEventArgs : YcClickEventArgs {
  YcTimeScale TimeScale;
};
struct YcTimeScaleLeftClickingEventArgs : YcTimeScaleClickEventArgs {};
struct YcTimeScaleRightClickingEventArgs : YcTimeScaleClickEventArgs {};
struct YcTimeScaleDoubleClickingEventArgs : YcTimeScaleClickEventArgs {};

struct YcNumericScaleClickEventArgs : YcClickEventArgs {
  YcHistogram Histogram;
  YcNumericScale NumericScale;
};
struct YcNumericScaleLeftClickingEventArgs : YcNumericScaleClickEventArgs {};
struct YcNumericScaleRightClickingEventArgs : YcNumericScaleClickEventArgs {};
struct YcNumericScaleDoubleClickingEventArgs : YcNumericScaleClickEventArgs {};

struct YcCurveClickEventArgs : YcClickEventArgs {
  YcCurve Curve;
};
struct YcCurveLeftClickingEventArgs : YcCurveClickEventArgs {};
struct YcCurveRightClickingEventArgs : YcCurveClickEventArgs {};
struct YcCurveDoubleClickingEventArgs : YcCurveClickEventArgs {};

struct YcDateLineClickEventArgs : YcClickEventArgs {
  YcDateLine DateLine;
};
struct YcDateLineLeftClickingEventArgs : YcDateLineClickEventArgs {};
struct YcDateLineRightClickingEventArgs : YcDateLineClickEventArgs {};
struct YcDateLineDoubleClickingEventArgs : YcDateLineClickEventArgs {};

struct YcCalendarGridClickEventArgs : YcClickEventArgs {
  YcCalendarGrid CalendarGrid;
};
struct YcCalendarGridLeftClickingEventArgs : YcCalendarGridClickEventArgs {};
struct YcCalendarGridRightClickingEventArgs : YcCalendarGridClickEventArgs {};
struct YcCalendarGridDoubleClickingEventArgs : YcCalendarGridClickEventArgs {};

// The line between two panes.
class YcSash : public Handle {
 public:
  YcSashType Type() const;
  int Thickness() const;  // in pixels
};
// It never comes, since these lines have no buttons.
struct YcSashButtonClickedEventArgs {
  YcSash Sash;
  int ButtonIndex;  // 0 or 1
};

// The visitor has closed its window.
struct YcWorldViewClosedEventArgs {};
// The visitor has zoomed by resizing the frame in the world view.
struct YcZoomFactorChangedEventArgs {};

// ---- Fields

// The rectangles are pixels of the picture; the visible ones are cut to their pane.
struct YcFieldEventArgs {
  YcObjectType ObjectType;  // a node or group in the table or the diagram, or a box
  YcNode Node;              // of these three, those are empty that the object is not
  YcGroup Group;
  YcBox Box;
  int FieldIndex;  // in the object's format
  YcRect ObjRectComplete;
  YcRect ObjRectVisible;
  YcRect FldRectComplete;
  YcRect FldRectVisible;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcFieldSelectingEventArgs : YcFieldEventArgs {};
struct YcInPlaceEditorShowingEventArgs : YcFieldEventArgs {};

// ---- Drags

// The user has taken hold of one end of a bar.
struct YcNodeResizeStartingEventArgs {
  YcNode Node;
  YcLayer Layer;
  bool AtStart;
};
struct YcGroupModifyingEventArgs {
  YcGroup Group;
  YcGroupModificationTypes ModificationType;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};

// In the events in -ing, box and date line read their new values already.
struct YcBoxCreatingEventArgs {
  YcBox Box;
  YcRect Rect;  // in 1/100 mm of the whole chart
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcBoxCreatedEventArgs {
  YcBox Box;
};
struct YcBoxModifyingEventArgs {
  YcBox Box;
  YcBoxModificationTypes ModificationType;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcBoxModifiedEventArgs {
  YcBox Box;
  YcBoxModificationTypes ModificationType;
};
struct YcDateLineModifyingEventArgs {
  YcDateLine DateLine;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcDateLineModifiedEventArgs {
  YcDateLine DateLine;
};

// Columns count from 1, as in YcTable, and their widths in 1/100 mm.
struct YcColumnWidthResizingEventArgs {
  YcTablePosition TablePosition;
  int ColumnIndex;
  int Width;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcColumnWidthResizedEventArgs {
  YcTablePosition TablePosition;
  int ColumnIndex;
  int Width;
};
struct YcColumnWidthOptimizingEventArgs {
  YcTablePosition TablePosition;
  int ColumnIndex;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};

// The ratios are those of YcGantt::LeftTableDiagramWidthRatio and DiagramHistogramHeightRatio.
struct YcTableWidthResizingEventArgs {
  YcTablePosition TablePosition;
  double Ratio;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcTableWidthResizedEventArgs {
  YcTablePosition TablePosition;
  double Ratio;
};
struct YcHistogramsHeightResizingEventArgs {
  double Ratio;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcHistogramsHeightResizedEventArgs {
  double Ratio;
};

// Of the active time scale.
struct YcTimeScaleSectionStartModifyingEventArgs {
  int SectionIndex;
  DateTime StartDate;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcTimeScaleSectionStartModifiedEventArgs {
  int SectionIndex;
  DateTime StartDate;
};
struct YcTimeScaleSectionRescalingEventArgs {
  int SectionIndex;
  double UnitWidth;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcTimeScaleSectionRescaledEventArgs {
  int SectionIndex;
  double UnitWidth;
};

struct YcNumericScaleRescalingEventArgs {
  YcHistogram Histogram;
  int UnitWidth;
  YcReturnStatus ReturnStatus = YcReturnStatus::ycRetStatDefault;
};
struct YcNumericScaleRescaledEventArgs {
  YcHistogram Histogram;
  int UnitWidth;
};

}  // namespace gantt
