#pragma once

#include <cstdint>

// The enumerations for the control, interaction and events.
namespace gantt {

// What lies at a point, or what an event is about.
enum class YcObjectType : std::int32_t {
  ycObjTypeNone = 0,
  ycObjTypeNodeInTable = 1,
  ycObjTypeNodeInDiagram = 2,
  ycObjTypeLinkCollection = 3,
  ycObjTypeTable = 4,
  ycObjTypeTableCaption = 5,
  ycObjTypeTimeScale = 6,
  ycObjTypeGroup = 7,
  ycObjTypeGroupInTable = 7,
  ycObjTypeLayer = 8,
  ycObjTypeDateLine = 9,
  ycObjTypeNumericScale = 10,
  ycObjTypeGroupInDiagram = 11,
  ycObjTypeCurve = 12,
  ycObjTypeHistogram = 13,
  ycObjTypeSummaryNode = 14,
  ycObjTypeBox = 15,
  ycObjTypeNodeInLegend = 17,
  ycObjTypeCalendarGrid = 18,
  ycObjTypeSash = 19,
};

// What the arrow keys do: "ArrowKeyMode" in the configuration.
enum class YcArrowKeyMode : std::int32_t {
  ycStandard = 127,
  ycResizeOrMoveNode = 384,
  ycNodeJumpToSnapTarget = 512,
};

// What a press or click of the mouse does.
enum class YcInteractionMode : std::int32_t {
  ycArrow = 0,    // selects, moves and resizes
  ycStamp = 2,    // creates nodes
  ycHammer = 3,   // deletes them
  ycPencil = 4,   // creates links
  ycScissor = 5,  // deletes them
  ycInsertCurvePoint = 31,
  ycCreateBox = 36,
};

// The drag that is under way: "interaction" in gantt/web.h.
enum class YcInInteractionMode : std::int32_t {
  ycIIMUnKnown = -1,
  ycIIMMoveNode = 1001,
  ycIIMMoveNodeInRow = 1002,
  ycIIMMoveNodeVertical = 1003,
  ycIIMMoveLayer = 1004,
  ycIIMResizeLeftX = 1005,
  ycIIMResizeRightX = 1006,
  ycIIMCopyNode = 1007,
  ycIIMMoveNodeInTable = 1008,
  ycIIMMoveGroupInTable = 1009,
  ycIIMCreateNodeResizeRightX = 1012,
  ycIIMCopyMoveNode = 1014,
  ycIIMDragDropNode = 1018,
  ycIIMDragDropNodeInTable = 1019,
  ycIIMMoveSash = 1026,
  ycIIMMoveHorValueLine = 1031,
  ycIIMycIIMResizeLeftTableColumnWidth = 1041,
  ycIIMycIIMResizeRightTableColumnWidth = 1042,
  ycIIMMoveCurvePointXandY = 1051,
  ycIIMMoveCurvePointX = 1052,
  ycIIMMoveCurvePointY = 1053,
  ycIIMModifySectionStartDate = 1061,
  ycIIMResizeBasicUnitWidth = 1062,
  ycIIMResizeNumericBasicUnitWidth = 1063,
  ycIIMCreateResizeObjectContainerWidthHight = 1072,
  ycIIMMoveObjectContainer = 1073,
  ycIIMResizeObjectContainerWidth = 1074,
  ycIIMResizeObjectContainerHeight = 1075,
  ycIIMResizeObjectContainerWidthHeight = 1076,
  ycIIMMoveGroupInDiagram = 1100,
  ycIIMCreateLinkChangeSuccessor = 1101,
};

// The answer of an event's handler: `ycRetStatFalse` refuses what was about to happen.
enum class YcReturnStatus : std::int32_t {
  ycRetStatFalse = 0,
  ycRetStatOK = 1,
  ycRetStatDefault = 2,
  ycRetStatNoPopup = 4,
};

// What `YcGantt::Reset` clears.
enum class YcResetAction : std::int32_t {
  ycRemoveGroups = 0,
  ycRemoveNodes = 1,
  ycReloadConfiguration = 2,
  ycEmptyAllDataTables = 4,
};

// The panes of the picture.
enum class YcComponentType : std::int32_t {
  ycListComponent = 0,
  ycAdditionalListComponent = 1,
  ycListTitleComponent = 2,
  ycTimeScaleComponent = 3,
  ycDiagramComponent = 4,
  ycRightListComponent = 5,
  ycHistogramVerScaleComponent = 7,
  ycHistogramComponent = 8,
  ycLegendComponent = 10,
  ycTopTitleComponent = 11,
  ycBottomListTitleComponent = 14,
  ycBottomTimeScaleComponent = 15,
  ycRightListTitleComponent = 16,
  ycBottomRightListTitleComponent = 17,
};

// From 1/100 mm to pixels and back. For programs to use: no member takes it.
enum class YcDistanceConversionType : std::int32_t {
  ycXCentiMillimetersToPixels = 1,
  ycYCentiMillimetersToPixels = 2,
  ycXPixelsToCentiMillimeters = 3,
  ycYPixelsToCentiMillimeters = 4,
};

// The direction of scrolling.
enum class YcScrollOrientation : std::int32_t {
  ycHorizontal = 1,
  ycVertical = 2,
};

// What has caused a scroll.
enum class YcScrollAction : std::int32_t {
  ycScrollActionSBNothing = -1,
  ycScrollActionSBLineUp = 0,
  ycScrollActionSBLineLeft = 0,
  ycScrollActionSBLineDown = 1,
  ycScrollActionSBLineRight = 1,
  ycScrollActionSBPageUp = 2,
  ycScrollActionSBPageLeft = 2,
  ycScrollActionSBPageDown = 3,
  ycScrollActionSBPageRight = 3,
  ycScrollActionSBThumbPosition = 4,
  ycScrollActionSBThumbTrack = 5,
  ycScrollActionAutoscrollLeft = 101,
  ycScrollActionAutoscrollUp = 101,
  ycScrollActionAutoscrollRight = 102,
  ycScrollActionAutoscrollDown = 102,
  ycScrollActionScrollHome = 103,
  ycScrollActionScrollEnd = 104,
  ycScrollActionMouseWheelLeft = 105,
  ycScrollActionMouseWheelUp = 105,
  ycScrollActionMouseWheelRight = 106,
  ycScrollActionMouseWheelDown = 106,
  ycScrollActionThumbTrackLeft = 107,
  ycScrollActionThumbTrackUp = 107,
  ycScrollActionThumbTrackRight = 108,
  ycScrollActionThumbTrackDown = 108,
};

// The dialogs of the control.
enum class YcDialogType : std::int32_t {
  ycPrintPreviewDialog = 4096,
  ycPageSetupDialog = 4097,
  ycEditDataRecordDialog = 5400,
  ycEditTimeScaleDialog = 5409,
  ycEditLinkRecordDialog = 5521,
};

// The lines between panes.
enum class YcSashType : std::int32_t {
  ycLeftTableDiagramSash = 1,
  ycRightTableDiagramSash = 2,
  ycDiagramHistogramSash = 3,
};

// Of text files. For programs to use: no member takes it.
enum class YcEncoding : std::int32_t {
  ycANSIEncoding = 1,
  ycUnicodeEncoding = 2,
};

// Which extent of the chart is fitted into the picture. For programs to use: no member takes it.
enum class YcFitMode : std::int32_t {
  ycFitHeight = 23,
  ycFitWidth = 24,
  ycFitMaximumOfWidthAndHeight = 1051,
  ycFitMinimumOfWidthAndHeight = 1052,
  ycUseLargerZoomFactor = 1053,
  ycUseSmallerZoomFactor = 1054,
};

// Whether nodes are grouped by the values of fields, or form an outline.
enum class YcArrangementType : std::int32_t {
  ycArrangementTypeGroupwise = 1,
  ycArrangementTypeHierarchical = 2,
};

// The directions in which a user may drag a node.
enum class YcNodeMoveMode : std::int32_t {
  ycNodeMoveModeNoMove = 0,
  ycNodeMoveModeX = 1,
  ycNodeMoveModeY = 2,
  ycNodeMoveModeXY = 3,
};

// What was created, and by whom.
enum class YcCreationType : std::int32_t {
  ycNodeCreated = 1,  // also the assignments that resource scheduling creates
  ycLinkCreated = 2,
  ycDataRecordCreatedByResourceScheduling = 5,  // no event has it
  ycDataRecordCreated = 6,
};

// What has changed of a node or record; several are combined bit by bit.
enum class YcModificationTypes : std::int32_t {
  ycNothing = 0,
  ycAnything = 1,
  ycStartModified = 2,
  ycEndModified = 4,
  ycMoved = 8,
  ycChangedGroup = 16,
  ycModifiedBySchedule = 32,
  ycHierarchyModified = 64,
  ycModifiedByResourceScheduling = 128,
};

// What has changed of a box; several are combined bit by bit.
enum class YcBoxModificationTypes : std::int32_t {
  ycBMTNothing = 0,
  ycBMTAnything = 1,
  ycBMTXYOffsetModified = 2,
  ycBMTTextModified = 4,
  ycBMTSizeModified = 8,
  ycBMTAnchoringModified = 16,
};

// What has changed of a group; several are combined bit by bit.
enum class YcGroupModificationTypes : std::int32_t {
  ycGMTNothing = 0,
  ycGMTAnything = 1,
  ycGMTMinusPressed = 2,
  ycGMTPlusPressed = 4,
  ycGMTStartModified = 8,
  ycGMTEndModified = 16,
  ycGMTMoved = 32,
};

// Which nodes or links a collection holds.
enum class YcSelectionType : std::int32_t {
  ycAll = 0,
  ycAllVisible = 1,
  ycSelected = 2,
  ycAllLinksInCycles = 6,
  ycAllLinksCausingCycles = 7,
};

// Which groups a collection holds.
enum class YcGroupSelectionType : std::int32_t {
  ycAllGroups = 0,
  ycCollapsedGroups = 1,
  ycExpandedGroups = 2,
  ycSelectedGroups = 3,
  ycVisibleGroups = 4,
  ycInvisibleGroups = 5,
};

// The point of the diagram's visible area from which pixels are counted.
enum class YcViewReferencePoint : std::int32_t {
  ycVRPTopLeft = 21,
  ycVRPTopCenter = 22,
  ycVRPTopRight = 23,
  ycVRPCenterLeft = 24,
  ycVRPCenterCenter = 25,
  ycVRPCenterRight = 26,
  ycVRPBottomLeft = 27,
  ycVRPBottomCenter = 28,
  ycVRPBottomRight = 29,
};

// The point of a node to which pixels are counted.
enum class YcNodeReferencePoint : std::int32_t {
  ycNRPTopLeft = 21,
  ycNRPTopCenter = 22,
  ycNRPTopRight = 23,
  ycNRPCenterLeft = 24,
  ycNRPCenterCenter = 25,
  ycNRPCenterRight = 26,
  ycNRPBottomLeft = 27,
  ycNRPBottomCenter = 28,
  ycNRPBottomRight = 29,
};

// The table or the diagram.
enum class YcLocation : std::int32_t {
  ycInTable = 0,
  ycInDiagram = 1,
};

// Of paper.
enum class YcOrientation : std::int32_t {
  ycPortrait = 41,
  ycLandscape = 42,
};

}  // namespace gantt
